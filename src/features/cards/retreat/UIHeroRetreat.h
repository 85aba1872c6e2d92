#pragma once

#include <memory>
#include <string>
#include <vector>

#include "features/cards/UIBaseFilterView.h"
#include "features/cards/retreat/RetreatRules.h"
#include "ui/core/UIScreenController.h"
#include "ui/core/UIScreenView.h"
#include "ui/lists/RowList.h"
#include "ui/widgets/CardKinds.h"
#include "ui/widgets/UICardItemView.h"
#include "ui/widgets/UIListGoodsView.h"

namespace platform {
class Button;
class Image;
class Label;
class RecyclingList;
class Toggle;
}  // namespace platform

namespace VelmorGames {

// The gate: heroes begin anew, retire to the village, or give back those who helped them.
class UIHeroRetreatViewModel : public UIScreenViewModel {
    VELMOR_CLASS(UIHeroRetreatViewModel);
    using UIScreenViewModel::UIScreenViewModel;

    enum class ShowTypeEnum { Retreat = 0, Retire = 1, Reset = 2 };

    // Those who may be chosen now, and of them those whom the filter lets through.
    Cards Choosable() const;
    Cards ListHeroes() const;
    bool IsRetreatOpen() const;
    bool IsChosen(int localId) const;
    // Another one takes the place of the one who is chosen, but several may retire.
    void Choose(int localId);
    void Drop(int localId) { std::erase(HeroIndexes, localId); }
    // Null for none, and while several may be chosen.
    std::shared_ptr<Card> TempCard() const;

    Command<> HeroResetCmd, HeroRetireCmd, HeroRetreatCmd;
    Command<bool> HeroRetireAutoCmd;
    Command<> DataReloadCmd;  // heroes have changed

    ShowTypeEnum Type = ShowTypeEnum::Reset;  // what is done to them
    CardFilter ListFilter;
    bool IsEquipBack = true;       // a reset takes the hero's gear off, too
    std::vector<int> HeroIndexes;  // local ids of the chosen ones, in the order of choosing
    std::vector<int> KeptHeroes;   // the best ones of when it was opened: they never retire
};

class UIHeroRetreatController : public UIScreenControllerOf<UIHeroRetreatViewModel> {
    VELMOR_CLASS(UIHeroRetreatController);

    void Wire(UIHeroRetreatViewModel& model) override;
    void OnResetHero();
    void OnDecomposeHero();
    void OnRetreatHero();
    void OnDecomposeHeroAuto(bool isOpen);

private:
    // Asks for the gems first.
    void AskToGoBack(int price, std::function<void(int localId)> send);
    void OnDone();
};

// A hero in the list, or on his way out.
class UIHeroRetreatHeroItemView : public Component {
    VELMOR_CLASS(UIHeroRetreatHeroItemView);

    std::function<void(const std::shared_ptr<Card>&)> OnItemClick;

    // Null is an empty place.
    void SetData(const std::shared_ptr<Card>& card, bool isSelected);
    void SetSelected(bool isSelected);
    void SetEmpty() { SetData(nullptr, false); }
    void Describe(Description& d) override;
    void OnCreated() override;

private:
    Link<UICardItemView> itemCardView;
};

class UIHeroRetreatView : public UIScreenView<UIHeroRetreatViewModel>, public ICardFilterHost {
    VELMOR_CLASS(UIHeroRetreatView);

    using ShowType = UIHeroRetreatViewModel::ShowTypeEnum;

    void RefreshLoopScrollView(bool isFilterFaction, int filterID) override;

    // For the template's tabs and buttons
    void OnToggleReset(bool isOn) { ChooseTab(isOn, ShowType::Reset); }
    void OnToggleRetire(bool isOn) { ChooseTab(isOn, ShowType::Retire); }
    void OnToggleRetreat(bool isOn) { ChooseTab(isOn, ShowType::Retreat); }
    void OnToggleRetreatHelp();
    void OnResetClick() { Model()->HeroResetCmd.Execute(); }
    void OnRetireClick() { Model()->HeroRetireCmd.Execute(); }
    void OnRetreatClick() { Model()->HeroRetreatCmd.Execute(); }
    void OnRetireFilling();
    // Of a switch that the screen doesn't offer now.
    void OnToggleResetEquipBack(bool isOn);
    void OnToggleAutomaticRetire(bool isOn) { Model()->HeroRetireAutoCmd.Execute(isOn); }
    void Describe(Description& d) override;
    void Refresh() override;

protected:
    void Bind() override;

private:
    // One of the three things that can be done.
    struct Mode {
        Mode(ShowType type, const char* speechKey) : m_type(type), m_speechKey(speechKey) {}

        ShowType m_type;
        const char* m_speechKey;
        Link<platform::Toggle> m_tab;
        Link<SceneObject> m_view, m_list;  // its panel, and what of that shows only with a hero
        Link<platform::Button> m_button;
        Link<platform::Image> m_on, m_off;
        Link<platform::Label> m_word;
        // Where one hero is chosen:
        Link<SceneObject> m_heroRoot, m_givesRoot, m_hint;
        Link<platform::Label> m_cost;
        RowList<UICardItemView> m_hero;
        RowList<UIListGoodsView> m_gives;
    };
    void ChooseTab(bool isOn, ShowType type);
    void OnItemClicked(const std::shared_ptr<Card>& card);
    void ShowMode(Mode& mode);
    int SlotCount() const { return static_cast<int>(retireSlots.size()); }

    Mode m_reset{ShowType::Reset, "UI_HERO_RETREAT_MSG_RESET"},
        m_retire{ShowType::Retire, "UI_HERO_RETREAT_MSG_RETIRE"},
        m_retreat{ShowType::Retreat, "UI_HERO_RETREAT_MSG_RETREAT"};
    Link<SceneObject> objSpeaker, btnRetreatHelp, objEmpty;
    Link<platform::Label> textSpeak, textEmpty;
    Link<platform::Toggle> tglAutomaticRetire;
    Colour textDisableColor;
    std::vector<Link<UIHeroRetreatHeroItemView>> retireSlots;
    Link<UIListGoodsView> objRewardItem;
    Link<UICardItemView> objHero;
    Link<platform::RecyclingList> list;
    Cards m_shown;
    bool m_isNewList = true;  // shown from its top
};

}  // namespace VelmorGames
