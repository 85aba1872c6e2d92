/*
 * Draws a hero's tile and puts marks, a dark tint and a glow on it. Bind, SetData, ShowItem and
 * SetMissionBonusData all come down to the two-argument SetBaseData, which stores the card, draws
 * it and resets the selection and mission marks, so a caller sets its own marks after that call.
 * The glow is loaded when first wanted and then kept, hidden or shown. Because it may arrive late,
 * m_isHintWanted records whether it is still wanted.
 */
#include "ui/widgets/UICardItemView.h"

#include "framework/kernel/GameDefines.h"
#include "framework/services/AssetManager.h"
#include "platform/ui/Image.h"
#include "platform/ui/Label.h"
#include "session/model/Me.h"
#include "ui/core/Links.h"
#include "ui/widgets/HintEffect.h"
#include "ui/widgets/Pictures.h"
#include "ui/widgets/StageBonus.h"

namespace VelmorGames {
namespace {

// Over a card that can't be used.
constexpr Colour BLACK_MASK{0.35f, 0.35f, 0.35f, 1};
// SetColorToBlack and ResetColor compare whole colours, alpha included, with these two constants
// to tell what state an image is in.
constexpr Colour UNTINTED{1, 1, 1, 1};

}  // namespace

// labelLevel and rawImgRole are used further down without a null test, so a template has to have
// them.
void UICardItemView::Describe(Description& d) {
    VELMOR_LINKS(d, labelLevel, imgProfession, imgFaction);
    VELMOR_LINKS(d, imgFrame, imgQuality, rawImgRole);
    d.Link("textLevel", textLevel, Optional).Link("textName", textName, Optional);
    d.Link("imgThumb", imgThumb, Optional)
        .Link("rectMask", rectMask, Optional)
        .Link("objLock", objLock, Optional);
    d.Link("objHaveRole", objHaveRole, Optional).Link("objSelected", objSelected, Optional);
    d.Link("objSelect", objSelect, Optional).Link("objIsElite", objIsElite, Optional);
    d.Link("objLevel", objLevel, Optional).Link("objHot", objHot, Optional);
    d.Link("objScaleRoot", objScaleRoot, Optional).Link("imgThreeStars", imgThreeStars, Optional);
    d.Link("imgTagRaid", imgTagRaid, Optional).Link("imgComplete", imgComplete, Optional);
    d.Field("m_sprBian", m_sprBian).Field("m_sprHui", m_sprHui).Handler("OnClick", &UICardItemView::OnClick);
}

void UICardItemView::Bind() {
    // SetBaseData touches this mark only when there is a card, so a tile bound without one needs
    // it hidden first.
    SetShown(objIsElite, false);
    // Read only here, so it has to be set before the model is bound. Even then SetBaseData takes
    // over the property's value at each redraw.
    if (!Model()->NonuseSelectedProperty) {
        Model()
            ->IsSelectedProperty.Subscribe([this](bool isSelected) { SetSelected(isSelected); })
            .EndWith(Bindings());
    }
    SetBaseData();
}

void UICardItemView::OnClick() {
    if (OnItemClicked && Model()) OnItemClicked(*Model());
    if (OnItemClickedAsView) OnItemClickedAsView(*this);
}

// --- The card

void UICardItemView::SetBaseData() {
    // The glow belongs to the hero drawn before. Whoever wants it for this one has to call
    // PlayAdvancedTipEffect after the redraw.
    StopAndHideAdvancedTipEffect();
    SetBaseData(Model() ? Model()->Card : nullptr, true);
    if (Model()) SetShown(objHot, Model()->ShowNewNotice());
}

void UICardItemView::SetBaseData(const std::shared_ptr<Card>& shown, bool isShowMindlinkLevel) {
    card = shown;
    // Without a card or a model the tile ends up with the empty frame.
    if (!card && Model()) card = Me::Instance()->GetCardByLocalId(Model()->CardLocalId);
    if (card) DrawCard(isShowMindlinkLevel);

    SetShown(objSelect, false);
    ShowMissionMarks(false, false, false);
    if (card) SetShown(objIsElite, LookOf(card->Quality()).m_isAdvanced);
    // A redraw takes the selection from the model, so one set by hand with SetSelected doesn't
    // outlast it. Without a model the tile is unselected.
    SetSelected(Model() && Model()->IsSelectedProperty.Value());
    ShowFrame(card != nullptr);
}

void UICardItemView::DrawCard(bool isShowMindlinkLevel) {
    labelLevel->SetText(LevelText(*card, isShowMindlinkLevel));
    if (textName) textName->SetText(card->Name());
    ShowCardSigns(*card, imgProfession, imgFaction);
    ShowSprite(imgQuality, ATLAS_NAME_CARD, LookOf(card->Quality()).m_background);
    ShowTexture(rawImgRole, card->Template() ? card->Template()->Icon : "");
}

void UICardItemView::ShowFrame(bool hasCard) {
    ShowSprite(imgFrame, ATLAS_NAME_CARD, hasCard ? m_sprBian : m_sprHui);
    SetShown(objHaveRole, hasCard);
    SetShown(rawImgRole, hasCard);
    // The card is tested besides hasCard because SetFrameMode goes by the model's flag, which can
    // be true while no card is stored. An empty background name hides the picture.
    SetShown(imgQuality, hasCard && card && *LookOf(card->Quality()).m_background);
}

void UICardItemView::SetData(InUIState state) {
    m_inUIState = state;
    SetBaseData();
    // The frame follows the model's isHaveCard here, not the card that was found: a hero found
    // only by its id still gets the empty frame.
    SetFrameMode(!Model() || !Model()->isHaveCard);
}

void UICardItemView::SetFrameMode(bool isHide) {
    // False shows the hero only if the model has a card; otherwise the frame stays empty.
    ShowFrame(!isHide && Model() && Model()->isHaveCard);
}

void UICardItemView::ShowItem(const std::shared_ptr<Item>& item) {
    // An item that isn't a card becomes null in the cast, and the tile then falls back on the
    // model's card.
    SetBaseData(std::dynamic_pointer_cast<Card>(item), true);
}

// --- Marks

void UICardItemView::ShowMissionMarks(bool isRaid, bool hasStars, bool isComplete) {
    SetShown(imgTagRaid, isRaid);
    SetShown(imgThreeStars, hasStars);
    SetShown(imgComplete, isComplete);
}

void UICardItemView::SetMissionBonusData(const std::shared_ptr<Card>& shown, const StageBonus& bonus) {
    // This has to come first, since it switches all mission marks off.
    SetBaseData(shown, true);
    ShowMissionMarks(bonus.m_isOfRaid, bonus.m_isForThirdStar, bonus.IsCollected());
}

void UICardItemView::SetSelected(bool isSelected) {
    SetShown(objSelected, isSelected);
}

void UICardItemView::SetLocked(bool isLocked) {
    SetShown(objLock, isLocked);
}

void UICardItemView::ShowLevel(bool isShown) {
    SetShown(objLevel, isShown);
}

void UICardItemView::SetScale(const Vec3& scale, const Vec3& position) {
    if (!objScaleRoot) return;
    objScaleRoot->SetLocalScale(scale);
    objScaleRoot->SetLocalPosition(position);
}

void UICardItemView::SetColorToBlack(SceneObject* root, bool isForceSetBlack) {
    for (Image* const image : (root ? root : Object())->InChildren<Image>(true)) {
        const Colour colour = image->GetColour();
        // Unless forced, a plain white image only turns half transparent, {1, 1, 1, 1} to {1, 1,
        // 1, 0.5}, while a tinted one takes the mask.
        image->SetColour(colour == UNTINTED && !isForceSetBlack ? colour.WithAlpha(0.5f) : BLACK_MASK);
    }
    // The portrait gets the mask in either case, also when it lies outside the given root.
    rawImgRole->SetColour(BLACK_MASK);
}

void UICardItemView::ResetColor(SceneObject* root, bool isForceResetToWhite) {
    for (Image* const image : (root ? root : Object())->InChildren<Image>(true)) {
        const Colour colour = image->GetColour();
        // Undoes both changes: the mask goes back to white, and a half transparent white gets its
        // alpha of 1 again.
        image->SetColour(colour == BLACK_MASK || isForceResetToWhite ? UNTINTED : colour.WithAlpha(1));
    }
    rawImgRole->SetColour(UNTINTED);
}

// --- The glow

void UICardItemView::PlayAdvancedTipEffect(UiRect* mask, int addOrdetLayer) {
    m_isHintWanted = true;
    if (IHintEffect* const effect = m_hint ? m_hint->Get<IHintEffect>() : nullptr) {
        if (mask) effect->ClipTo(mask);
        m_hint->SetActive(true);
        effect->PlayHint();
        return;
    }
    // A glow without an IHintEffect can't be played, and loading it again would only add a second
    // one.
    if (m_hint) return;
    AssetManager::Instance()->LoadObjectAsync<SceneObject>(
        GameDefines::UI_EFFECT_ADVANCED_TIP_PATH,
        [self = Ref<UICardItemView>(this), mask = Ref<UiRect>(mask), addOrdetLayer](
            bool, const std::string&, const std::shared_ptr<SceneObject>& original) {
            // Calls made before the first load has ended each start another. The first to arrive
            // becomes the glow and the rest stop here, as does a load whose tile is gone.
            if (!self || !original || self->m_hint) return;
            SceneObject* const object = Clone(original, self->Object());
            object->SetLocalPosition({1, 1, 1});
            object->SetLocalScale({1, 1, 1});
            self->m_hint = object;
            // The tile may show another hero by now.
            object->SetActive(self->m_isHintWanted);
            IHintEffect* const effect = object->Get<IHintEffect>();
            if (!effect) return;
            if (mask) effect->ClipTo(mask.Get());
            // Done once, when the glow is made: the layer given in later calls has no effect.
            effect->RaiseOrder(addOrdetLayer);
            if (self->m_isHintWanted) effect->PlayHint();
        });
}

void UICardItemView::StopAndHideAdvancedTipEffect() {
    // Cleared before the test for a glow, so that one still being loaded is added hidden and isn't
    // played.
    m_isHintWanted = false;
    if (!m_hint) return;
    if (IHintEffect* const effect = m_hint->Get<IHintEffect>()) effect->StopHint();
    m_hint->SetActive(false);
}

}  // namespace VelmorGames
