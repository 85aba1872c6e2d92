#pragma once

#include <memory>
#include <vector>

#include "features/cards/UIBaseFilterView.h"
#include "features/cards/UIPopupPackAdd.h"
#include "platform/rx/Collection.h"
#include "ui/core/UIScreenController.h"
#include "ui/core/UIScreenView.h"
#include "ui/widgets/UICardItemViewModel.h"

namespace platform {
class RecyclingList;
class Toggle;
}  // namespace platform

namespace VelmorGames {

class UICardIconComponent;

// All heroes of the player, the album, and his saved teams.
class UIPackViewModel : public UIScreenViewModel, public ISlide {
    VELMOR_CLASS(UIPackViewModel);
    using Hero = std::shared_ptr<UICardItemViewModel>;

    enum class TabTypeEnum { Formation = 0, Hero = 1, Illustrated = 2 };
    friend std::span<const platform::EnumName<TabTypeEnum>> EnumNames(TabTypeEnum);
    enum class UIType { kCardPack = 1, kAdvanced = 2 };

    explicit UIPackViewModel(MessageBroker& aggregator);

    // Best first, by level; the mind link counts.
    static bool CardCompare(const Hero& x, const Hero& y);
    void List(const CardFilter& filter);

    std::vector<Hero> AllCardItems;
    Collection<Hero> CardItemCollection;  // those that the filter lets pass
    Command<> UpdateCmd;                  // the list starts anew
    Command<> AddPlacesCmd;               // buys more places
    Property<TabTypeEnum> ActionTypeProperty;
    std::vector<TabTypeEnum>
        ActiveTabs;  // that the player may see, in the order in which one is chosen at first
    UIType uiType = UIType::kCardPack;  // kAdvanced: heroes are only looked at

private:
    friend class UIPackController;
    CardFilter m_filter;
};

class UIPackController : public UIScreenControllerOf<UIPackViewModel> {
    VELMOR_CLASS(UIPackController);
    UIPackController() { m_isSlidePanel = true; }

    void Wire(UIPackViewModel& model) override;
    void OnGetToForeground(UIScreenViewModel* viewModel) override;

private:
    static void OnCardChanged(UIPackViewModel& model, const std::shared_ptr<Card>& old,
                              const std::shared_ptr<Card>& card);
    void BackpackCapacity();
};

class UIPackView : public UIScreenView<UIPackViewModel>, public ICardFilterHost {
    VELMOR_CLASS(UIPackView);
    UIPackView() { m_sortingLayerName = "Background"; }

    struct TabObject {
        UIPackViewModel::TabTypeEnum Type{};
        Link<platform::Toggle> objTab;
        void Describe(Description& d);
    };

    void RefreshLoopScrollView(bool isFilterFaction, int filterID) override;
    void OnItemClicked(UICardIconComponent& icon);

    // --- For the template's buttons
    void OnTabFormationActive(bool isOn) { Choose(isOn, UIPackViewModel::TabTypeEnum::Formation); }
    void OnTabHeroActive(bool isOn) { Choose(isOn, UIPackViewModel::TabTypeEnum::Hero); }
    void OnTabIllustratedActive(bool isOn) { Choose(isOn, UIPackViewModel::TabTypeEnum::Illustrated); }
    void AddPackCount();

    void Describe(Description& d) override;
    void OnCreated() override;
    void Refresh() override;

protected:
    void Bind() override;
    void OnHidden() override;

private:
    void Choose(bool isOn, UIPackViewModel::TabTypeEnum tab);
    void ChangeTab(UIPackViewModel::TabTypeEnum tab);
    void RefreshTabsContent();
    void SetPackItemData(SceneObject* cell, int index);

    Link<platform::Label> textCurNum, textMaxNum;
    Link<platform::RecyclingList> list;
    Link<UIBaseFilterView> filterControl;
    Link<SceneObject> objFormationView, objHeroView, objIllustratedView, objEmpty;
    std::vector<TabObject> arrayTab;
    Link<UIPopupPackAddView> popupPackAddUI;  // optional: asks on the screen itself
};

// One place of a bag that hides itself.
class UIPackItemViewModel : public ViewModel {
    VELMOR_CLASS(UIPackItemViewModel);
    Property<bool> IsHideProperty;
};
class UIPackItemView : public SampleView<UIPackItemViewModel>, public IPointerClick {
    VELMOR_CLASS(UIPackItemView);
    std::function<void(UIPackItemViewModel&)> OnItemClicked;
    void OnPointerClick(const PointerEvent& event) override;

protected:
    void Bind() override;
};

}  // namespace VelmorGames
