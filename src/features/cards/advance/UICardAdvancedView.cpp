/*
 * Turns taps on heroes into calls on the view model and draws what comes of them. The first tap
 * sets the hero who advances, later ones fill or empty the helpers' places, and the model's
 * signals lead back to Refresh. The advance itself goes through the preview:
 * GoAdvancedPreviewClick keeps a copy of the hero, TrueAdvanced executes the model's command, and
 * when UpdateCmd fires, ControlCommand shows that copy in the success view. m_advancedPrevCard is
 * what these steps share; while it is null, ControlCommand only closes the preview.
 */
#include "features/cards/advance/UICardAdvancedView.h"

#include "config/ConfigManager.h"
#include "platform/ui/Button.h"
#include "session/model/Me.h"
#include "ui/core/Links.h"
#include "ui/core/Screens.h"
#include "ui/effects/ParticleaCtrl.h"
#include "ui/widgets/LabelTextX.h"
#include "ui/widgets/Pictures.h"
#include "ui/widgets/UICardModelComponent.h"
#include "ui/widgets/UIFilterControl.h"

namespace VelmorGames {
namespace {

constexpr int TEXT_ADVANCE = 101000069;

}  // namespace

void UICardAdvancedView::Describe(Description& d) {
    UIScreenView::Describe(d);
    VELMOR_LINKS(d, uiCardAdvanceList, filterControl, btnAdvacned, btnAutoAdvacned, objRoot, objEmpty,
                 objNobody, effectEmpty, effectHasCharacter, cardModel, objTitle, advancedPreview,
                 advancedSuccessView, iconSelectedTopCard, textTips, textNobody);
    d.Field("uiCardItemMaterialList", uiCardItemMaterialList)
        .Link("m_particleaCtrl", m_particleaCtrl, Optional);
    m_signs.Describe(d);
    VELMOR_HANDLERS(d, GoAdvancedPreviewClick, OnAutoClick, MainItemClicked, ShowHelp);
}

void UICardAdvancedView::OnCreated() {
    UIScreenView::OnCreated();
    uiCardAdvanceList->OnItemClicked = [this](UIAdvancedCardIcon& icon) {
        OnItemClicked(std::static_pointer_cast<UICardItemViewModel>(icon.ViewModelObject()));
    };
    iconSelectedTopCard->IsMainIcon = true;
    iconSelectedTopCard->OnItemClicked = [this](UIAdvancedCardIcon&) { MainItemClicked(); };
    // An entry may be an empty link, so each is tested here and again in ShowPlaces.
    for (const auto& place : uiCardItemMaterialList)
        if (place) place->OnItemClick = [this](CardAdvancedMaterial& tapped) { MaterialItemClicked(tapped); };
    advancedPreview->action = [this] { TrueAdvanced(); };
    // GoAdvancedPreviewClick hides the hero's model; without this it would stay hidden after the
    // preview has closed.
    advancedPreview->closeAction = [this] { cardModel->SetVisiable(true); };
    advancedSuccessView->closeAction = [this] {
        // The exchange hands the gains over and leaves the list empty, so closing the view again
        // can't show the same ones twice.
        UIScreenController::ShowPopupBonus(std::exchange(Model()->Gains, {}));
    };
}

void UICardAdvancedView::Bind() {
    UIScreenView::Bind();
    UICardAdvancedViewModel& model = *Model();
    btnAdvacned->SetText(LanguageManager::GetText(TEXT_ADVANCE));
    filterControl->SetFilterProfession(0);
    // Each choice makes a new CardFilter with one field set, so picking a faction drops the
    // profession picked before, and the other way round.
    filterControl->FilterCallback = [this](bool isFaction, int id) {
        Model()->List(isFaction ? CardFilter{.m_faction = id} : CardFilter{.m_profession = id});
    };
    uiCardAdvanceList->Bind(model.CardItemCollection);
    model.UpdateCmd.Subscribe([this] { ControlCommand(); }).EndWith(Bindings());
    // Refresh reads its state from the model, so whatever changes that state must be named here.
    // Places is a plain vector without a signal of its own; ChosenCmd speaks for it.
    RefreshOn(model.ChosenCmd, model.HasSmartAdvanced, model.AdvancedCardProperty, model.CardItemCollection);
}

// --- Choosing

void UICardAdvancedView::OnItemClicked(const UICardAdvancedViewModel::Hero& hero) {
    // Held by value, so it remains the hero who was chosen before this tap even when a call below
    // changes the property.
    const UICardAdvancedViewModel::Hero main = Model()->AdvancedCardProperty.Value();
    if (!main) {
        if (!Model()->ChooseHero(hero)) ShowPrompt("TEXT_CARD_ADVANCE_MAX_QUALITY");
    } else if (hero == main) {
        // The main hero is told apart before the selected flag is looked at: his tap clears the
        // whole choice, while a selected helper's tap gives up just that helper.
        MainItemClicked();
    } else if (hero->IsSelectedProperty.Value()) {
        Model()->Release(hero);
    } else {
        Model()->AddHelper(hero);
    }
    // Whoever can be tapped next may stand further down.
    const auto& heroes = Model()->CardItemCollection.Items();
    // Searched after the choice above, for the first tile with PlayEffect set. If only the third
    // tile has it, Reveal gets 2; if none has it, the list stays where it is.
    const auto next =
        std::ranges::find_if(heroes, [](const auto& tile) { return tile->PlayEffectProperty.Value(); });
    if (next != heroes.end()) uiCardAdvanceList->Reveal(static_cast<int>(next - heroes.begin()));
}
void UICardAdvancedView::MaterialItemClicked(const CardAdvancedMaterial& place) {
    // The place hands over only a local id, and the model finds the tile for it, so this ends in
    // the same Release as a tap in the list.
    Model()->Release(Model()->Find(place.LocalId()));
}

// --- What is seen

void UICardAdvancedView::Refresh() {
    UIScreenView::Refresh();
    const UICardAdvancedViewModel::Hero& main = Model()->AdvancedCardProperty.Value();
    btnAutoAdvacned->Object()->SetActive(!Model()->AutoCardItems.empty());
    btnAutoAdvacned->SetText(LanguageManager::GetText(
        Model()->HasSmartAdvanced.Value() ? "UI_EQUIP_ADVANCED_SMART" : "UI_EQUIP_ADVANCED_AUTO"));
    objNobody->SetActive(Model()->CardItemCollection.Count() == 0);
    // An empty list has two causes. AllCardItmes is everybody, CardItemCollection only those whom
    // the filter lets pass, so the second text appears when there are heroes but none of the
    // chosen kind.
    LabelTextX::SetTextKey(
        textNobody, Model()->AllCardItmes.empty() ? "UI_CARD_ADVANCE_NOBODY" : "UI_HEROES_NOBODY_OF_KIND");
    objRoot->SetActive(main != nullptr);
    objEmpty->SetActive(!main);
    effectEmpty->SetActive(!main);
    effectHasCharacter->SetActive(main != nullptr);
    SetShown(objTitle.Get(), main != nullptr);
    if (!main && advancedPreview->Object()->IsActiveSelf())
        advancedPreview->Close();  // he is gone, or has risen
    ShowHero(main ? main->Card : nullptr);
    // ShowPlaces reads the chosen hero's card without a test, so it must not run while nobody is
    // chosen.
    if (main) ShowPlaces();
    btnAdvacned->SetInteractable(Model()->HasAllHelpers(), "UI_MSG_NOT_ENOUGH");
}

void UICardAdvancedView::ShowHero(const std::shared_ptr<Card>& card) {
    cardModel->SetData(card);
    // With nobody chosen only the model and the tip are set. The title and the signs below need a
    // card; Refresh has already hidden objTitle.
    if (!card) return LabelTextX::SetTextKey(textTips, "UI__DEFAULT_ADVANCE_TIP");
    // The tip comes from the quality one above his own: a hero of quality 4 looks up 5. If there
    // is no such template, 0 goes in as the text's id.
    const auto* const next = ConfigManager::Instance().FindHeroClassTemplate(card->Quality() + 1);
    LabelTextX::SetLanguageText(
        textTips,
        next ? (card->IsHighOrderHero() ? next->SpeciallDescriptionText : next->NormalDescriptionText) : 0);
    // A tile model of its own for the same card, so this icon doesn't share the flags of his tile
    // in the list.
    iconSelectedTopCard->SetViewModelObject(std::make_shared<UICardItemViewModel>(card));
    objTitle->SetData(*card);
    m_signs.Show(*card);
}

void UICardAdvancedView::ShowPlaces() {
    const std::vector<UICardAdvancedViewModel::Place>& places = Model()->Places;
    for (size_t i = 0; i < uiCardItemMaterialList.size(); ++i) {
        CardAdvancedMaterial* const slot = uiCardItemMaterialList[i].Get();
        // The template's places and the model's may differ in number: with three widgets and two
        // Places the third widget is hidden.
        SetShown(slot, i < places.size());
        if (!slot || i >= places.size()) continue;
        if (places[i].Helper) {
            slot->SetSelectedMaterialData(*places[i].Helper->Card);
        } else {
            slot->SetMaterialCardData(places[i].Rule, *Model()->AdvancedCardProperty.Value()->Card);
        }
    }
}

// --- Advancing

void UICardAdvancedView::GoAdvancedPreviewClick() {
    const UICardAdvancedViewModel::Hero& main = Model()->AdvancedCardProperty.Value();
    // The loop below reads place.Helper->Card without a test and relies on this check that no
    // place is empty.
    if (!main || !Model()->HasAllHelpers()) return;
    Cards helpers;
    for (const auto& place : Model()->Places)
        helpers.push_back(place.Helper->Card);
    cardModel->SetVisiable(false);
    // Copied now, because ControlCommand runs after the advance, when the hero's own card may
    // already have changed.
    m_advancedPrevCard = Card::CreatePreview(*main->Card, 0);
    advancedPreview->SetData(*m_advancedPrevCard, helpers, CardAdvancedPreview::State::kAdvancedPreview);
}

// A preview that was closed without advancing leaves its copy behind. If it were not dropped here,
// the UpdateCmd after several advances would open the success view for that hero.
void UICardAdvancedView::OnAutoClick() {
    m_advancedPrevCard = nullptr;  // several at once have a notice of their own
    Model()->AutoAdvancedCmd.Execute();
}

void UICardAdvancedView::ControlCommand() {
    advancedPreview->Close();
    // Taken and cleared in one step: an UpdateCmd without a new preview before it finds null and
    // stops at the next line.
    const std::shared_ptr<Card> before = std::exchange(m_advancedPrevCard, nullptr);
    if (!before) return;
    advancedSuccessView->SetData(*before, {}, CardAdvancedPreview::State::kAdvancedSuccess);
    // Describe links it as Optional, so a template may come without it.
    if (m_particleaCtrl) m_particleaCtrl->PlayHint();
}

void UICardAdvancedView::DoOnscreen() {
    UIScreenView::DoOnscreen();
    cardModel->Resorting();
}

}  // namespace VelmorGames
