/*
 * Builds the pieces that bounty popups are put together from: conditions, places for heroes and
 * hero tiles. The view models keep their changing state in properties, and the views bind to these
 * and redraw in Refresh. A tap on a place goes from the view to its model, which empties the place
 * and passes the news on through commands. ShowHeroes draws the heroes and is open to other bounty
 * popups as well.
 */
#include "features/bounty/BountyParts.h"

#include <algorithm>

#include "config/ConfigManager.h"
#include "platform/ui/Button.h"
#include "platform/ui/Image.h"
#include "platform/ui/Label.h"
#include "ui/core/Links.h"
#include "ui/core/Tips.h"
#include "ui/widgets/CardKinds.h"
#include "ui/widgets/LabelTextX.h"
#include "ui/widgets/Pictures.h"

namespace VelmorGames {
namespace {

const Colour INK = Colour::Hex(0x4A2A0E);  // on honey

}  // namespace

// --- Conditions

std::vector<std::shared_ptr<UIBountyConditionItemViewModel>> UIBountyConditionItemViewModel::CreateAll(
    const BountyQuest& quest) {
    std::vector<std::shared_ptr<UIBountyConditionItemViewModel>> all;
    for (const auto& condition : quest.HeroConditions) {
        const bool isQuality = condition.Type == BountyConditionType::Quality;
        // A quality starts at its full number and so gives one model, while a profession counts up
        // from 1. Three heroes of a quality make one entry with Num 3; three of a profession make
        // entries with Num 1, 2 and 3.
        for (int num = isQuality ? condition.Num : 1; num <= condition.Num; ++num)
            all.push_back(
                std::make_shared<UIBountyConditionItemViewModel>(condition.Type, condition.Param, num));
    }
    return all;
}

void UIBountyConditionItemViewModel::Count(const Cards& heroes) {
    // Each model counts all fitting heroes, and IsMatch compares that with its own Num. With two
    // fitting heroes, the profession entries 1 and 2 match and entry 3 doesn't.
    CountProperty.Set(CountFitting(heroes, {.Type = Type, .Param = Param, .Num = Num}));
}

void UIBountyConditionItemView::Describe(Description& d) {
    VELMOR_LINKS(d, textCounter, imgQuality, imgProfession, objMatch);
    VELMOR_HANDLERS(d, OnClick);
}
void UIBountyConditionItemView::Bind() {
    SampleView::Bind();
    RefreshOn(Model()->CountProperty);
}
void UIBountyConditionItemView::Refresh() {
    const UIBountyConditionItemViewModel& condition = *Model();
    SetShown(textCounter.Get(), condition.IsQuality());
    SetShown(imgQuality.Get(), condition.IsQuality());
    SetShown(imgProfession.Get(), !condition.IsQuality());
    LabelTextX::SetTextValue(textCounter, "{0}/{1}", condition.CountProperty.Value(), condition.Num);
    if (condition.IsQuality()) {
        // Param is raised to at least 1, so a smaller value still gets the look of quality 1.
        ShowSprite(imgQuality, ATLAS_NAME_CARD, LookOf(std::max(condition.Param, 1)).m_background);
    } else {
        ShowSprite(imgProfession, "small_profession", ProfessionSprite(condition.Param));
    }
    objMatch->SetActive(condition.IsMatch());
    textCounter->SetColour(condition.IsMatch() ? INK : OWN_COLOUR);
}
void UIBountyConditionItemView::OnClick() {
    const UIBountyConditionItemViewModel& condition = *Model();
    // Stays empty for a profession without a record; the prompt comes up all the same.
    std::string name;
    if (condition.IsQuality()) {
        name = LanguageManager::GetText(Format("UI_BOUNTY_TASK_QUALITY_{0}", condition.Param));
    } else if (const auto* const profession =
                   ConfigManager::Instance().FindProfessionTemplate(condition.Param)) {
        name = LanguageManager::GetText(profession->NameText);
    }
    ShowPrompt("UI_BOUNTY_MSG_CONDITION_TIPS", condition.Num, name);
}

// --- Places

void UIBountyLineupItemViewModel::OnSlotClick() {
    // Holds its own pointer, not a reference to the property: Card() refers to the very value that
    // Set(nullptr) clears, and LinedownCmd still needs the hero.
    if (const std::shared_ptr<VelmorGames::Card> card = Card()) {
        CardProperty.Set(nullptr);
        LinedownCmd.Execute(card);
    }
    // Runs for an empty place too, and after the removal, so listeners choose their list with the
    // hero already out.
    ChangeListModeCmd.Execute(IsMercenary);
}

void UIBountyLineupItemView::Describe(Description& d) {
    VELMOR_LINKS(d, objHeroRoot, textMercenary);
    VELMOR_HANDLERS(d, OnSlotClick);
    d.Template("objHeroInit", objHeroInit);
}
void UIBountyLineupItemView::Bind() {
    SampleView::Bind();
    RefreshOn(Model()->CardProperty);
}
void UIBountyLineupItemView::Refresh() {
    textMercenary->SetActive(Model()->IsMercenary);
    // A list of one or none, so an emptied place also loses its tile.
    ShowHeroes(m_hero, objHeroInit.Get(), objHeroRoot.Get(),
               Model()->Card() ? Cards{Model()->Card()} : Cards());
}

void ShowHeroes(RowList<UiRect>& tiles, UiRect* tile, SceneObject* parent, const Cards& heroes) {
    tiles.Fill(tile, parent, heroes, [](UiRect& copy, const std::shared_ptr<Card>& hero) {
        UICardItemView* const view = copy.Object()->FirstInChildren<UICardItemView>(true);
        // The copy's own button would otherwise take the tap meant for what lies beneath it.
        view->Object()->Get<platform::Button>()->SetTakesTouches(false);
        view->SetBaseData(hero, true);
    });
}

// --- Tiles

void UIBountyHeroTile::Bind() {
    SampleView::Bind();
    // The inner card shares this tile's view model, so both show the same hero and the same lock.
    tile->SetViewModelObject(std::static_pointer_cast<UICardItemViewModel>(ViewModelObject()));
    tile->OnItemClicked = [this](UICardItemViewModel& model) {
        // Checked at the tap and not while binding, so the owner may set the callback later.
        if (OnItemClicked) OnItemClicked(model);
    };
    RefreshOn(Model()->IsLockProperty);
}
void UIBountyHeroTile::Refresh() {
    tile->SetLocked(Model()->IsLockProperty.Value());
    objAway->SetActive(Model()->ListState == CardStateEnum::PerformingBountyTask);
}

}  // namespace VelmorGames
