/*
 * Shows a hero's skills in three ways: as a small place with picture and level, as a tooltip, and
 * as a before-and-after panel for the next step. A press on a SkillItemView goes to the callback
 * of whoever filled it, which can hand the place to SkillOverlay::Explain; the overlay loads one
 * TooltipView and fills it again for each later skill. SkillStepParts holds the contents shared by
 * the popup and the screen panel that ask before a step. Pictures and tooltips load
 * asynchronously, so their callbacks check that the view still exists.
 */
#include "features/cards/SkillViews.h"

#include <algorithm>

#include "config/ConfigManager.h"
#include "framework/kernel/GameDefines.h"
#include "framework/services/AssetManager.h"
#include "framework/util/DelegateX.h"
#include "platform/object/UiRect.h"
#include "platform/ui/Button.h"
#include "platform/ui/Image.h"
#include "platform/ui/Label.h"
#include "session/model/Card.h"
#include "ui/core/Links.h"
#include "ui/effects/ParticleaCtrl.h"
#include "ui/widgets/LabelTextX.h"
#include "ui/widgets/Pictures.h"

namespace VelmorGames {
namespace {

constexpr const char* TOOLTIP = "UI/SkillTooltip";
constexpr const char* NAME_AND_LEVEL = "{0} (Lv.{1})";
constexpr Colour LOCKED = Colour::Hex(0xA9A294), OPEN = Colour::Hex(0x49BBFD);
constexpr int TEXT_TITLE = 101000067;
constexpr float HALF_WIDTH = 410;
constexpr int RANGE_SLOT = 1;  // only the skill that is used has a range of its own

// Hidden when it is 0.
void ShowNumber(SceneObject* box, Label* label, int32_t number) {
    SetShown(box, number != 0);
    LabelTextX::SetNumber(label, number);
}

// Empty when there is no hero or no further level for the skill; ShowLocked hides its tip by that.
std::string GrowsAt(const Skill& skill, const Card* card) {
    const int32_t level = card ? card->GetNextSkillLevelUnlock4CardLevel(skill) : 0;
    return level > 0 ? LanguageManager::GetText("TEXT_UNLOCK_LEVEL", level) : "";
}

// Of the hero at the level that brings the skill's next step.
int32_t PowerAfter(const Card& card, const Skill& skill) {
    // The level is raised on a preview, so the real hero stays as he is.
    const std::shared_ptr<Card> risen = Card::CreatePreview(card, 0);
    // The maximum keeps him from sinking when no further level is found: at level 40, a next level
    // of 60 gives 60, and 0 gives 40.
    risen->SetLevel(std::max(card.Level(), card.GetNextSkillLevelUnlock4CardLevel(skill)));
    return risen->GetPowerValue();
}

}  // namespace

// --- A skill

void SkillItemView::Describe(Description& d) {
    d.Link("objHaveSkill", objHaveSkill, Optional).Link("objLock", objLock, Optional);
    d.Link("textLevel", textLevel, Optional)
        .Link("textName", textName, Optional)
        .Link("imageSkill", imageSkill);
}

// Can be called again for another skill, so it sets the lock and the open part both ways. A skill
// of level 0 counts as open only with isUnlock.
void SkillItemView::SetData(std::shared_ptr<Skill> skill, OnDown onDown, bool isUnlock) {
    m_skill = std::move(skill);
    m_onDown = std::move(onDown);
    const bool isOpen = m_skill && (m_skill->Level() > 0 || isUnlock);
    SetShown(objLock, !isOpen);
    SetShown(objHaveSkill, isOpen);
    // Hidden first so that the former skill's picture doesn't linger. A skill in state kUnLock
    // skips the call below and waits for PlayHeroSkillEffect to bring its picture.
    SetShown(imageSkill.Get(), false);
    if (!m_skill) return;
    if (isOpen && m_skill->state != Skill::State::kUnLock) UnlockAfterSetRawImg();
    // A skill that isn't open yet has level 0 and is shown with 1, the level it would open at.
    LabelTextX::SetNumber(textLevel, std::max(m_skill->Level(), 1));
    if (m_skill->Template()) LabelTextX::SetLanguageText(textName, m_skill->Template()->NameText);
}

void SkillItemView::UnlockAfterSetRawImg() const {
    if (m_skill && m_skill->Template()) ShowTexture(imageSkill, m_skill->Template()->Icon);
}

void SkillItemView::PlayHeroSkillEffect() {
    if (!m_skill || m_skill->state != Skill::State::kUnLock) return;
    // Changed before the load begins, so a second call while the light is loading returns at the
    // check above and doesn't play it twice.
    m_skill->SetState(Skill::State::kUnlocked);
    AssetManager::Instance()->LoadObjectAsync<SceneObject>(
        GameDefines::UI_EFFECT_UNLOCK_SKILL_PATH,
        [self = Ref<SkillItemView>(this)](bool, const std::string&,
                                          const std::shared_ptr<SceneObject>& original) {
            if (self) self->LoadEffectComplated(original.get());
        });
}

void SkillItemView::LoadEffectComplated(SceneObject* original) {
    SceneObject* const light = original ? Clone(original, Object()) : nullptr;
    ParticleaCtrl* const effect = light ? light->Get<ParticleaCtrl>() : nullptr;
    // Without the light the picture must come at once, else the place would stay open but blank.
    if (!effect) return UnlockAfterSetRawImg();
    // The picture follows when the particles have run their length; the maximum guards against a
    // negative delay.
    After(this, std::max(effect->ParticleSystemLength(), 0.0f), [this] { UnlockAfterSetRawImg(); });
    effect->Play(true);
}

void SkillItemView::OnPointerDown(const PointerEvent& /*event*/) {
    if (m_skill) DelegateX::InvokeSafely(m_onDown, *this, m_skill);
}

// --- The tooltip

void TooltipView::Describe(Description& d) {
    VELMOR_LINKS(d, bgLeft, bgRight, textName, textDesc);
    VELMOR_LINKS(d, objTPoint, textTPoint, objCost, textCost);
    VELMOR_LINKS(d, objTime, textTime, objRange, imgRange);
    VELMOR_LINKS(d, textUnlockTips, imgTips1, tmpSkillTag1);
    VELMOR_LINKS(d, tmpSkillTag2, objNextLevel, textNextLevelName);
    VELMOR_LINKS(d, textNextLevelDesc, textNextLevelCost);
    VELMOR_LINKS(d, textNextLevelTime, textNextLevelPoint);
    d.Link("textUnlockLvDesc", textUnlockLvDesc);
}

void TooltipView::SetData(const Skill& skill, float x, const Card* card) {
    // Both halves together are always 820 wide and their seam lies at x. For x = 100 the left is
    // 510 and the right 310; beyond 410 either way one half shrinks to 0 and the other takes it
    // all.
    const float half = std::clamp(x, -HALF_WIDTH, HALF_WIDTH);
    bgLeft->Rect()->SetSize({HALF_WIDTH + half, bgLeft->Rect()->Size().y});
    bgRight->Rect()->SetSize({HALF_WIDTH - half, bgRight->Rect()->Size().y});
    const Template::SkillTemplate* const record = skill.Template();
    if (!record) return;
    // Held in a shared pointer for the whole call, because card may point to this owner until
    // ShowLevel or ShowLocked is done.
    const std::shared_ptr<Card> owner = skill.Owner.lock();
    if (!card) card = owner.get();

    // The sprite number runs against the value: an EnergyRecover of 1 takes biaoqian_3, and 3
    // takes biaoqian_1.
    ShowSprite(imgTips1, ATLAS_NAME_COMMON,
               record->EnergyRecover != 0 ? "biaoqian_" + std::to_string(4 - record->EnergyRecover) : "");
    if (record->EnergyRecover != 0)
        LabelTextX::SetTextKey(tmpSkillTag1, "TEXT_ENERGY_RECOVERY_" + std::to_string(record->EnergyRecover));
    LabelTextX::SetTextKey(tmpSkillTag2, "ABILITY_USE_MODE_" + std::to_string(record->Launch));
    // ShowLevel reads LevelTemplate without a check, so a skill without that record must go to
    // ShowLocked even if its level is above 0.
    skill.Level() > 0 && skill.LevelTemplate() ? ShowLevel(skill, card) : ShowLocked(skill, card);
}

void TooltipView::ShowLevel(const Skill& skill, const Card* card) const {
    const std::string name = LanguageManager::GetText(skill.Template()->NameText);
    const Template::SkillLevelTemplate& now = *skill.LevelTemplate();
    SetShown(textUnlockTips.Get(), false);
    LabelTextX::SetTextValue(textName, NAME_AND_LEVEL, name, now.Level);
    LabelTextX::SetLanguageText(textDesc, now.DescriptionText);
    textDesc->SetColour(OPEN);
    ShowNumber(objTPoint, textTPoint, now.DefaultEnergetic);
    ShowNumber(objCost, textCost, now.EnergeticCost);
    ShowNumber(objTime, textTime, now.LastTime);
    objRange->SetActive(skill.Slot() == RANGE_SLOT);
    ShowSprite(imgRange, GameDefines::ATLAS_ADDRESS_ABILITY_USE_RANGE,
               "range_" + std::to_string(skill.Template()->UseRange));

    const Template::SkillLevelTemplate* const next = skill.NextLevelTemplate();
    objNextLevel->SetActive(next != nullptr);
    // At the last level the lower part is hidden, so its old texts can stay.
    if (!next) return;
    LabelTextX::SetTextValue(textNextLevelName, NAME_AND_LEVEL, name, next->Level);
    LabelTextX::SetLanguageText(textNextLevelDesc, next->DescriptionText);
    LabelTextX::SetTextValue(textUnlockLvDesc, GrowsAt(skill, card));
    ShowNumber(textNextLevelTime->Object(), textNextLevelTime, next->LastTime);
    // Points and cost are shown by the present level's value, unlike the time above: 2 now and 0
    // next still shows the 0.
    textNextLevelPoint->Object()->SetActive(now.DefaultEnergetic != 0);
    LabelTextX::SetNumber(textNextLevelPoint, next->DefaultEnergetic);
    textNextLevelCost->Object()->SetActive(now.EnergeticCost != 0);
    LabelTextX::SetNumber(textNextLevelCost, next->EnergeticCost);
}

void TooltipView::ShowLocked(const Skill& skill, const Card* card) const {
    LabelTextX::SetTextValue(textName, NAME_AND_LEVEL, LanguageManager::GetText(skill.Template()->NameText),
                             1);
    // A locked skill has no level record of its own to describe, so the text is that of level 1.
    if (const auto* const first = ConfigManager::Instance().FindSkillLevelTemplate(skill.Id, 1))
        LabelTextX::SetLanguageText(textDesc, first->DescriptionText);
    textDesc->SetColour(LOCKED);
    const std::string opens = GrowsAt(skill, card);
    SetShown(textUnlockTips.Get(), !opens.empty());
    LabelTextX::SetTextValue(textUnlockTips, opens);
    // The tooltip is used again for other skills, so whatever ShowLevel may have switched on has
    // to be switched off here.
    for (SceneObject* const number :
         {objTPoint.Get(), objCost.Get(), objTime.Get(), objRange.Get(), objNextLevel.Get()})
        SetShown(number, false);
}

// --- The layer below it

SkillOverlay& SkillOverlay::GetOverlayCanvas(SceneObject* screen) {
    // Only direct children are searched. The layer made below is one of them, so the next call for
    // the same screen finds it and makes no second one.
    for (SceneObject* const child : screen->Children())
        if (SkillOverlay* const overlay = child->Get<SkillOverlay>()) return *overlay;
    SceneObject* const layer = SceneObject::CreateUi("OverlayCanvas", screen);
    layer->Rect()->Stretch();
    // Stays off until Explain opens it; an active layer would catch the taps meant for the screen.
    layer->SetActive(false);
    SkillOverlay* const overlay = layer->Add<SkillOverlay>();
    platform::Button* const anywhere = layer->Add<platform::Button>();
    anywhere->SetStyle("none");
    anywhere->SetBack(true);
    // The button lies on the same object as the overlay, so the captured pointer lasts as long as
    // the button does.
    anywhere->Clicked.Subscribe([overlay] { overlay->Close(); }).ForGood();
    return *overlay;
}

void SkillOverlay::Explain(const SkillItemView& place, const std::shared_ptr<Skill>& skill,
                           const std::shared_ptr<Card>& card) {
    // Children added to the screen after the layer would otherwise lie above it.
    Object()->MoveLast();
    OpenPanel(Object());  // from now on a tap anywhere closes it, also while it loads
    // Keeps the latest request only. If a second skill is pressed while the tooltip loads, this
    // replaces the first, and the finished load shows the second. The position is read now, since
    // the place may have moved or gone by then.
    m_fill = [this, skill, card, pressed = place.Object()->Position()] {
        m_tooltip->SetData(*skill, Object()->ToLocal(pressed).x, card.get());
        m_tooltip->Show();
    };
    if (m_tooltip) return m_fill();
    // Lets one load run at a time; a later press has already left its wish in m_fill.
    if (std::exchange(m_isLoading, true)) return;
    AssetManager::Instance()->InstantiateAsync(
        TOOLTIP, Object(), [self = Ref<SkillOverlay>(this)](bool, SceneObject* tooltip) {
            if (!self) return;
            self->m_isLoading = false;
            self->m_tooltip = tooltip ? tooltip->Get<TooltipView>() : nullptr;
            // After a failed load the layer must close, or it would lie empty over the screen.
            // Both m_tooltip and m_isLoading are then clear, so the next press tries again.
            self->m_tooltip ? self->m_fill() : self->Close();
        });
}

// --- Its next step

void SkillStepParts::Describe(Description& d) {
    VELMOR_LINKS(d, objUnlockMode, objUpgradeMode);
    VELMOR_LINKS(d, unlockSkillItem, curSkillItem, nextSkilItem);
    d.Link("unlockSkillName", unlockSkillName, Optional)
        .Link("curSkillName", curSkillName, Optional)
        .Link("nextSkillName", nextSkillName, Optional);
    VELMOR_LINKS(d, curPower, upgradedPower);
    d.Field("cardMaterialViewList", cardMaterialViewList);
}

void SkillStepParts::Show(const std::shared_ptr<Skill>& skill, std::shared_ptr<Card> hero,
                          const std::vector<MaterialCost>& costs) const {
    // Rows beyond the costs get an empty cost, which clears what an earlier skill left: with four
    // rows and two costs, the last two are emptied. Costs beyond the rows aren't shown.
    for (size_t i = 0; i < cardMaterialViewList.size(); ++i)
        if (cardMaterialViewList[i])
            cardMaterialViewList[i]->Show(i < costs.size() ? costs[i] : MaterialCost());
    if (!skill) return;
    const bool isNew = skill->Level() < 1;
    SetShown(objUnlockMode, isNew);
    SetShown(objUpgradeMode, !isNew);
    // A separate Skill one level higher stands for the result, so the hero's own isn't touched.
    // From level 0 it has level 1 and therefore shows as open, not locked.
    const auto next = std::make_shared<Skill>(skill->Id, skill->Level() + 1, false);
    if (isNew) {
        unlockSkillItem->SetData(next);
    } else {
        curSkillItem->SetData(skill);
        nextSkilItem->SetData(next);
    }
    if (skill->Template()) {
        for (Label* const name : {unlockSkillName.Get(), curSkillName.Get(), nextSkillName.Get()})
            LabelTextX::SetLanguageText(name, skill->Template()->NameText);
    }
    // Comes after the skill check because it reads the skill's owner. If he is gone too, both
    // powers show 0.
    if (!hero) hero = skill->Owner.lock();
    LabelTextX::SetNumber(curPower, hero ? hero->GetPowerValue() : 0);
    LabelTextX::SetNumber(upgradedPower, hero ? PowerAfter(*hero, *skill) : 0);
}

void UIPopupSkillUpgradeDetailView::Describe(Description& d) {
    d.Link("textTitle", textTitle);
    m_parts.Describe(d);
    VELMOR_HANDLERS(d, OnClick_Confirm, OnClickCancel);
}
void UIPopupSkillUpgradeDetailView::Bind() {
    UIPopupViewBase::Bind();
    LabelTextX::SetLanguageText(textTitle, TEXT_TITLE);
    // Read once, when the popup is bound, so the model has to be filled before that.
    m_parts.Show(Model()->Skill, Model()->Hero, Model()->Materials);
}

void SkillUpgradeView::Describe(Description& d) {
    m_parts.Describe(d);
    VELMOR_HANDLERS(d, Sure, Close);
}
// Hides the panel before the action runs, so an action that opens it again for a further step
// isn't undone. Close keeps the same order.
void SkillUpgradeView::Sure() {
    Object()->SetActive(false);
    DelegateX::InvokeSafely(sureAction);
}
void SkillUpgradeView::Close() {
    Object()->SetActive(false);
    DelegateX::InvokeSafely(cancelAction);
}

}  // namespace VelmorGames
