/*
 * Draws the parts of the advance screen: the heroes in the list, the places for helpers, and the
 * panel that compares a hero before and after. The list cells follow the flags of their view
 * models and redraw when one changes. A helper place switches between a ghost of its rule and a
 * chosen hero, with m_localId telling which. The comparison panel builds both sides from previews,
 * and its State decides whether helpers are shown or the sound of success is played.
 */
#include "features/cards/advance/AdvanceViews.h"

#include <algorithm>
#include <array>
#include <cmath>

#include "config/ConfigManager.h"
#include "config/Kinds.h"
#include "framework/services/AudioManager.h"
#include "framework/util/DelegateX.h"
#include "platform/motion/Tween.h"
#include "platform/ui/Canvas.h"
#include "platform/ui/Image.h"
#include "platform/ui/Label.h"
#include "session/model/Card.h"
#include "ui/core/Links.h"
#include "ui/effects/ParticleaCtrl.h"
#include "ui/widgets/CardKinds.h"
#include "ui/widgets/LabelTextX.h"
#include "ui/widgets/Pictures.h"
#include "ui/widgets/UICardIconComponent.h"
#include "ui/widgets/UICardItemView.h"

namespace VelmorGames {
namespace {

constexpr float GHOST_ALPHA = 0.7f, HELPER_SCALE = 0.8f, GLIDE_SECONDS = 0.35f;
constexpr Colour RISES = Colour::Hex(0x9BE88A);

}  // namespace

// --- In the list

void UIAdvancedCardIcon::Describe(Description& d) {
    VELMOR_LINKS(d, cardIcon, objMax, objMainSelected, m_particleaCtrl);
}

void UIAdvancedCardIcon::OnCreated() {
    SampleView::OnCreated();
    // The lock is read at the moment of the click, so the handler set once here stays right when
    // the flags or the model change.
    cardIcon->OnIconClicked = [this](UICardIconComponent&) {
        if (Model() && !Model()->IsLockProperty.Value()) DelegateX::InvokeSafely(OnItemClicked, *this);
    };
}

void UIAdvancedCardIcon::Bind() {
    SampleView::Bind();
    const UICardItemViewModel& hero = *Model();
    // These are the flags that Refresh reads. One that is read there but not listed here would
    // change without the cell being redrawn.
    RefreshOn(hero.IsLockProperty, hero.IsSelectedProperty, hero.IsMaterialProperty, hero.PlayEffectProperty,
              hero.NewNoticeProperty);
}

void UIAdvancedCardIcon::Refresh() {
    const UICardItemViewModel& hero = *Model();
    cardIcon->SetData(hero.Card, std::static_pointer_cast<UICardItemViewModel>(ViewModelObject()));
    // The icon above the list ignores the lock, selection, notice and effect flags, which are
    // meant for the cells of the list.
    const bool isLocked = !IsMainIcon && hero.IsLockProperty.Value();
    const bool isSelected = !IsMainIcon && hero.IsSelectedProperty.Value();
    const bool isAtTheTop = hero.Card->QualityIsMax();
    objMax->SetActive(isAtTheTop);
    // A hero of the highest quality is grey because he can't advance himself. Once he counts as
    // possible material, only the lock makes him grey.
    cardIcon->SetGray(isLocked || (isAtTheTop && !hero.IsMaterialProperty.Value()));
    isLocked ? cardIcon->Lock() : cardIcon->Unlock();
    cardIcon->SetHot(!IsMainIcon && hero.ShowNewNotice() && !isSelected && !hero.IsMaterialProperty.Value());
    cardIcon->SetSelected(isSelected);
    // The hero who advances and his helpers are both selected; IsMaterialProperty is what tells
    // them apart.
    objMainSelected->SetActive(isSelected && !hero.IsMaterialProperty.Value());
    !IsMainIcon&& hero.PlayEffectProperty.Value() ? m_particleaCtrl->PlayHint() : m_particleaCtrl->StopHint();
}

void UICardAdvanceList::Show(UIAdvancedCardIcon& cell, const std::shared_ptr<UICardItemViewModel>& hero) {
    // Handed over at each showing, so a cell always calls the list's present handler.
    cell.OnItemClicked = OnItemClicked;
    UIWrapList::Show(cell, hero);
}

// The scroll position runs from 1 at the top to 0 at the bottom, so it is turned into a distance
// from the top. With a window of 600 and content of 1600, `hidden` is 1000 and position 0.75 means
// 250 is scrolled away. A row that begins at 200 is then partly out of sight, and the glide ends
// at 1 - 200 / 1000 = 0.8.
void UICardAdvanceList::Reveal(int index) {
    ScrollView* const scroll = Scroll();
    const float window = scroll->Viewport()->Size().y, hidden = scroll->Content()->Size().y - window;
    // Everything is in sight already, and the division by `hidden` below needs it above zero.
    if (hidden <= 0) return;
    const float place = static_cast<float>(index / ConstraintCount * cell_y);
    const float start = scroll->VerticalPosition(), seen = (1 - start) * hidden;
    if (place >= seen && place + static_cast<float>(cell_y) <= seen + window) return;
    scroll->StopMovement();
    platform::Tween::Run(Object(), GLIDE_SECONDS,
                         [scroll, start, end = std::max(1 - place / hidden, 0.0f)](float share) {
                             scroll->SetVerticalPosition(std::lerp(start, end, share));
                         });
}

// --- A place for a helper

void CardAdvancedMaterial::Describe(Description& d) {
    VELMOR_LINKS(d, imgQuality, imgMaterialFaction, imgMaterialProfession, imgProfession, imgFaction,
                 rawImgRole, objIsElite, objHaveRole, objAdd);
}

void CardAdvancedMaterial::SetMaterialCardData(const CardMaterial& rule, const Card& main) {
    // Back to 0, the mark of an empty place, so that a tap on the ghost is not passed on.
    m_localId = 0;
    ShowQuality(rule.Id);
    const bool isFaction = rule.Type == HelperKind::SameElement,
               isProfession = rule.Type == HelperKind::SameProfession;
    ShowSprite(imgMaterialFaction, "faction_atlas",
               isFaction ? FactionSprite(main.Template()->Elemental) : "");
    ShowSprite(imgMaterialProfession, ATLAS_NAME_CARD,
               isProfession ? ProfessionSprite(main.Profession()) : "");
    objHaveRole->SetActive(rule.Type == HelperKind::SameHero);
    // Copies of the hero are asked for, so his own portrait serves as the ghost.
    if (rule.Type == HelperKind::SameHero) ShowPortrait(main);
    SetGhost(true);
}

void CardAdvancedMaterial::SetSelectedMaterialData(const Card& helper) {
    m_localId = helper.LocalId;
    ShowQuality(helper.Quality());
    SetShown(imgMaterialFaction.Get(), false);
    SetShown(imgMaterialProfession.Get(), false);
    // Must be switched on again, because a ghost of any other kind than SameHero has hidden it.
    objHaveRole->SetActive(true);
    ShowPortrait(helper);
    SetGhost(false);
}

void CardAdvancedMaterial::ShowQuality(int quality) const {
    ShowSprite(imgQuality, ATLAS_NAME_CARD, LookOf(quality).m_background);
    objIsElite->SetActive(LookOf(quality).m_isAdvanced);
}
void CardAdvancedMaterial::ShowPortrait(const Card& card) const {
    ShowCardSigns(card, imgProfession, imgFaction);
    // A card without a template leaves the former picture in place.
    if (card.Template()) ShowTexture(rawImgRole, card.Template()->Icon);
}
void CardAdvancedMaterial::SetGhost(bool isGhost) {
    Object()->GetOrAdd<platform::CanvasGroup>()->SetAlpha(isGhost ? GHOST_ALPHA : 1);
    objAdd->SetActive(isGhost);
}

void CardAdvancedMaterial::OnPointerClick(const PointerEvent& /*event*/) {
    if (m_localId != 0) DelegateX::InvokeSafely(OnItemClick, *this);
}

// --- Before and after

void CardAdvancedPreview::Describe(Description& d) {
    VELMOR_LINKS(d, objCurCardRoot, objNextCardRoot);
    d.Field("textCurValueList", textCurValueList).Field("textNextValueList", textNextValueList);
    d.Field("objMaterialList", objMaterialList).Template("objPackItem", objPackItem);
    d.Link("textConstMaxLevel", textConstMaxLevel, Optional).Link("textConstHp", textConstHp, Optional);
    d.Link("textConstAttack", textConstAttack, Optional).Link("textConstDefence", textConstDefence, Optional);
    d.Link("textConstTitle", textConstTitle, Optional).Link("textConstDesc", textConstDesc, Optional);
    d.Link("textConstCancel", textConstCancel, Optional).Link("textConstSure", textConstSure, Optional);
    d.Link("textConstSpaceClick", textConstSpaceClick, Optional)
        .Link("particleaCtrl", particleaCtrl, Optional);
    d.Link("textCurQuality", textCurQuality, Optional).Link("textNextQuality", textNextQuality, Optional);
    // Close has two overloads, and the cast picks the one without an argument, which also runs
    // closeAction.
    d.Handler("Sure", &CardAdvancedPreview::Sure)
        .Handler("Close", static_cast<void (CardAdvancedPreview::*)()>(&CardAdvancedPreview::Close));
}

void CardAdvancedPreview::SetData(const Card& card, const Cards& helpers, State state) {
    // The right side is one quality above `card`: a hero of quality 4 is shown going from 4 to 5.
    // Given the hero after his advance, the panel would show a step too far.
    const std::shared_ptr<Card> now = Card::CreatePreview(card, 0),
                                next = Card::CreatePreview(card, card.Quality() + 1);
    const auto show = [this](Ref<UICardItemView>& tile, const Link<SceneObject>& place,
                             const std::shared_ptr<Card>& of) {
        // Both tiles are made at the first opening and kept; later calls just fill them with other
        // heroes.
        if (!tile) tile = Clone(objPackItem.Get(), place.Get());
        tile->Object()->SetActive(true);
        tile->SetBaseData(of, true);
    };
    show(m_now, objCurCardRoot, now);
    show(m_next, objNextCardRoot, next);
    ShowNumbers(*now, *next);
    ShowQualities(card.Quality());
    if (state == State::kAdvancedPreview) ShowHelpers(helpers);

    const struct {
        Label* m_label;
        int m_text;
    } CAPTIONS[] = {
        {textConstMaxLevel, 101000062}, {textConstHp, 101000063},    {textConstAttack, 101000064},
        {textConstDefence, 101000065},  {textConstTitle, 101000067}, {textConstDesc, 101000066},
        {textConstCancel, 101000059},   {textConstSure, 101000069},  {textConstSpaceClick, 101000068}};
    for (const auto& caption : CAPTIONS)
        LabelTextX::SetLocalText(caption.m_label, caption.m_text);
    Open();
    if (particleaCtrl) particleaCtrl->PlayHint();
    if (state == State::kAdvancedSuccess) AudioManager::Instance()->PlaySound("Play_audio_ui_heroupgrade");
}

void CardAdvancedPreview::ShowNumbers(const Card& now, const Card& next) const {
    const auto numbers = [](const Card& card) {
        // The order is a contract with the layout, whose two lists of labels must run the same
        // way: power, highest level, health, attack, defence.
        return std::array<int64_t, 5>{
            card.GetPowerValue(), card.MaxLevel(), card.GetPropertieValue(PropertyType::Hp),
            card.GetPropertieValue(PropertyType::Attack), card.GetPropertieValue(PropertyType::Defence)};
    };
    const auto before = numbers(now), after = numbers(next);
    // Ends with the shortest of the three lists, so a layout with fewer labels shows the first
    // numbers and leaves out the rest.
    for (size_t i = 0; i < before.size() && i < textCurValueList.size() && i < textNextValueList.size();
         ++i) {
        LabelTextX::SetShortNumber(textCurValueList[i], before[i]);
        LabelTextX::SetShortNumber(textNextValueList[i], after[i]);
        // The power at index 0 keeps the colour of the layout. For the others a rise from 1200 to
        // 1500 gets the RISES colour, and an unchanged value gets the default back, since the
        // label may still be coloured from an earlier hero.
        if (i > 0 && textNextValueList[i])
            textNextValueList[i]->SetColour(after[i] > before[i] ? RISES : Colour{});
    }
}

void CardAdvancedPreview::ShowQualities(int quality) const {
    const auto show = [](Label* label, int of) {
        const auto* const row = ConfigManager::Instance().FindHeroClassTemplate(of);
        // Without a label or a table row nothing is written, so the label keeps its former text.
        if (!label || !row) return;
        LabelTextX::SetLanguageText(label, row->TextId);
        if (const auto colour = Colour::Parse(row->Colour)) label->SetColour(*colour);
    };
    show(textCurQuality, quality);
    show(textNextQuality, quality + 1);
}

void CardAdvancedPreview::ShowHelpers(const Cards& helpers) {
    // The tiles of the last showing go first, or they would pile up in the same places. The member
    // is emptied before the loop, ready for the new ones.
    for (const Ref<SceneObject>& former : std::exchange(m_helpers, {}))
        if (former) former->Destroy();
    for (size_t i = 0; i < objMaterialList.size(); ++i) {
        // With five places and two helpers the first two are shown and the other three hidden.
        // Helpers beyond the number of places get no tile.
        SetShown(objMaterialList[i], i < helpers.size());
        if (i >= helpers.size() || !objMaterialList[i]) continue;
        UICardItemView* const tile = Clone(objPackItem.Get(), objMaterialList[i].Get());
        tile->Object()->SetActive(true);
        tile->Object()->SetLocalScale({HELPER_SCALE, HELPER_SCALE, 1});
        tile->SetBaseData(helpers[i], true);
        m_helpers.push_back(tile->Object());
    }
}

void CardAdvancedPreview::Close(bool isExecuteAction) {
    // Hidden before the action runs, so an action that opens the panel again is not undone.
    Object()->SetActive(false);
    if (isExecuteAction) DelegateX::InvokeSafely(closeAction);
}
void CardAdvancedPreview::Sure() {
    // The panel stays open unless the action closes it.
    DelegateX::InvokeSafely(action);
}

}  // namespace VelmorGames
