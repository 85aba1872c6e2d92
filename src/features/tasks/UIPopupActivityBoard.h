#pragma once

#include <map>
#include <memory>
#include <string>
#include <vector>

#include "features/shop/UIShopView.h"
#include "features/tasks/EventRow.h"
#include "platform/content/Content.h"
#include "protocol/draws_tasks.h"
#include "protocol/shop.h"
#include "ui/core/GainScreens.h"
#include "ui/core/UIPopupView.h"
#include "ui/widgets/ICardViewModel.h"

namespace VelmorGames {

// The board on which each event has its page. Pages ask the board for all that needs the server.
class UIPopupActivityBoardViewModel : public UIMessageBoxContentViewModel,
                                      public ICardViewModel,
                                      public ActivityBoardRequest {
    VELMOR_CLASS(UIPopupActivityBoardViewModel);

    Property<std::shared_ptr<Card>> ReactivePropertyCard;  // who stands on the page
    Property<std::shared_ptr<Card>>& GetCardProperty() override { return ReactivePropertyCard; }

    Command<DialogResult> CloseCmd;  // OK: the event is done with
    Command<bool> OverlayCmd;

    int TaskItemId = 0;  // what is collected next
    Command<Protocol::OperateTypeEnum> PickCmd;
    Command<> NetRespCmd;  // it was collected, or the order of ShopTemplate is open
    bool AllLoginRewardsPicked = false;

    const Template::ShopTemplateX* ShopTemplate = nullptr;  // what is sold
    Command<> PurchaseCmd;
    Command<> HasOldOrderCmd;  // an earlier order is still open
    std::map<std::string, std::vector<std::shared_ptr<Item>>> PurchaseRewards;  // by pay id
    Command<> PopupCacheRewardsCmd;                                             // shows those of ShopTemplate
};

class UIPopupActivityBoardView : public UIPopupViewBase<UIPopupActivityBoardViewModel> {
    VELMOR_CLASS(UIPopupActivityBoardView);

    struct ActivityTemplate {
        UIActivityTypeEnum activityType{};
        std::string assetReference;
        void Describe(Description& d) {
            d.Field("activityType", activityType).Field("assetReference", assetReference);
        }
    };

    void Describe(Description& d) override;
    void OnEnabled() override;

protected:
    void Bind() override;

private:
    void LoadActivity(UIActivityTypeEnum type);
    void ClosePopupView(DialogResult result);
    void OnTaskItemPickClick(Protocol::OperateTypeEnum type);
    void OnPicked(Protocol::OperateTypeEnum type, const Protocol::S2CActivityRewardPickAck& reply);
    void OnShopBuy();
    void OnBought(const Template::ShopTemplateX& goods, const Protocol::S2CShopBuyAck& reply);
    void OnPopupRewards();

    Link<SceneObject> objOverlay, objViewRoot;
    std::vector<ActivityTemplate> templates;
    platform::LoadHandle<SceneObject> m_page;
    bool isNeedToClose = false;  // once it can be seen again
};

// A page of the board.
class ActivityPage : public UIShopComponentBase {
public:
    void OnCloseClick() { Board()->CloseCmd.Execute(DialogResult::Close); }
    void Describe(Description& d) override;

protected:
    // Of the view above, or of the popup's frame. Null where neither shows a board.
    UIPopupActivityBoardViewModel* Board() const;
};

// The hero whom an event brings: his name, his faction and his stars. Without one they stay empty.
class HeroSign {
public:
    void Describe(Description& d);
    void Show(const Card* card);

private:
    Link<Label> textName, textFaction;  // the faction is optional
    std::vector<Link<SceneObject>> stars;
};

}  // namespace VelmorGames
