#pragma once

#include <functional>

#include "features/shop/UIShopController.h"
#include "framework/mvvm/ViewComponentOf.h"
#include "ui/core/Ask.h"
#include "ui/lists/RowList.h"

namespace platform {
class Button;
}

namespace VelmorGames {

class UIUpdateTimerUTC;

// A page below a strip of tabs or in a popup: its template is loaded into a view that is bound already, and
// it is told once it stands there. Pages of the shop derive from it, and others that are built alike.
class UIShopComponentBase : public ViewComponentOf<ViewModel> {
public:
    UIShopSubTypeEnum Type = UIShopSubTypeEnum::None;

    virtual void ShowView() {}
    virtual void ShowHelp() {}
    void Describe(Description& d) override;

protected:
    void Bind() override;
    // The shop that the page belongs to; null in other views.
    UIShopViewModel* Shop() const { return dynamic_cast<UIShopViewModel*>(Model()); }
    // A tap on an offer of the shop.
    virtual void OnItemClicked(const ShopItem& item) { Shop()->ShowGoodsDetailCmd.Execute(item); }
    // Offers as copies of a row or card, all at once or one in each frame.
    template <class View>
    void ShowOffers(RowList<View>& rows, View* row, SceneObject* parent, const std::vector<ShopItem>& offers,
                    bool isItemByItem) {
        const auto show = [this](View& view, const ShopItem& item) { ShowOffer(view, item); };
        isItemByItem ? rows.FillOneByOne(row, parent, offers, show) : rows.Fill(row, parent, offers, show);
    }
    template <class View>
    void ShowOffer(View& view, const ShopItem& item) {
        view.OnItemClicked = [this](const ShopItem& tapped) { OnItemClicked(tapped); };
        view.SetViewModelObject(item);
    }

    // Days and hours, from the last two days on hours, minutes and seconds.
    static void CountDown(UIUpdateTimerUTC& timer, int64_t end, std::function<void()> ended);
    // Rows that come in together appear one after another.
    template <class View>
    void AppearOneAfterAnother(const std::vector<View*>& rows) {
        for (View* const row : rows) {
            row->Object()->SetActive(false);
            OneAfterAnother([row = Ref<View>(row)] {
                if (row) row->Object()->SetActive(true);
            });
        }
    }
    // Calls `make` when the next one has its turn.
    void OneAfterAnother(std::function<void()> make);
    // As the Ask of all screens, but refusals wait for the player's OK.
    template <class Request, class Done>
    static void Ask(const Request& request, std::span<const ReplyTip> tips, Done done,
                    std::function<void(const typename Request::Reply&)> refused = nullptr) {
        VelmorGames::Ask(request, InNotices(tips), std::move(done), std::move(refused));
    }

    Link<platform::Button> btnHelp;

private:
    platform::TimeSpan m_lastTime;  // when the last one has its turn, in real time
};

}  // namespace VelmorGames
