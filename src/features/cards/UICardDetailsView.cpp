/*
 * Shows one hero and trains him. Each level gained while the button is held exists only in this
 * view, as a level and a purse of what would be left, and is drawn from a throwaway copy of the
 * card. Letting go sends the level reached as a single request through the view model's command;
 * the reply replaces the card, and that redraws the screen. A level that improves a skill stops
 * the run and is sent only after the player has agreed to it. Leaving the hero or the screen has
 * to end the hold first, while he is still the one shown.
 */
#include "features/cards/UICardDetailsView.h"

#include <cmath>
#include <numbers>

#include "config/ConfigManager.h"
#include "features/cards/BetterGear.h"
#include "features/cards/advance/UICardAdvanced.h"
#include "features/cards/gear/EquipDetailsView.h"
#include "features/cards/gear/UIEquipmentEquipComponent.h"
#include "features/cards/gear/UIHeroEquipmentBack.h"
#include "platform/audio/Audio.h"
#include "platform/motion/Tween.h"
#include "platform/time/Time.h"
#include "platform/ui/Button.h"
#include "session/model/Me.h"
#include "session/net/NetManager.h"
#include "ui/core/Links.h"
#include "ui/core/Screens.h"
#include "ui/core/Tips.h"
#include "ui/effects/ParticleaCtrl.h"
#include "ui/popups/UIPopupConfirm.h"
#include "ui/widgets/LabelTextX.h"
#include "ui/widgets/Pictures.h"
#include "ui/widgets/UICardModelComponent.h"

namespace VelmorGames {
namespace {

// Time between two levels while the button is held. The first one also comes only after this wait,
// which is what tells a hold from a tap.
constexpr TimeSpan STEP = TimeSpan::FromMs(200);
constexpr int TEXT_TRAIN = 101000003;
constexpr float POP = 0.16f, POP_SECONDS = 0.16f;

void Pop(SceneObject* sign) {
    platform::Tween::Run(sign, POP_SECONDS, [sign](float share) {
        // Half a sine wave: the scale is 1 at the start, 1.16 halfway and 1 again at the end. It
        // is set outright and not multiplied onto the present scale, so pops that overlap don't
        // add up.
        const float scale = 1 + POP * std::sin(share * std::numbers::pi_v<float>);
        sign->SetLocalScale({scale, scale, 1});
    }).SetEase(platform::Ease::Linear);
}

// Several can burn at once. They stay behind what the effect itself is behind.
void PlayCopy(ParticleaCtrl* effect) {
    if (!effect) return;
    // The linked effect is only the pattern; what plays is a copy beside it, so a new level
    // doesn't cut off the effect of the one before.
    ParticleaCtrl* const copy = Clone(effect, effect->Object()->Parent());
    copy->Object()->SetSiblingIndex(effect->Object()->SiblingIndex());
    copy->Object()->SetActive(true);
    copy->Play(true);
}

}  // namespace

void HoldArea::OnPointerDown(const PointerEvent& event) {
    // A second finger, or another button than the first, changes nothing while one finger holds
    // the area.
    if (m_finger || event.button != 0) return;
    m_finger = event.finger;
    OnDown();
}
void HoldArea::OnPointerUp(const PointerEvent& event) {
    // Only the finger that began the hold can end it. With no hold the optional is empty and
    // equals no finger, so a stray release ends here too.
    if (m_finger != event.finger || event.button != 0) return;
    m_finger.reset();
    OnUp();
}

void UICardDetailsView::Describe(Description& d) {
    UIScreenView::Describe(d);
    m_page.Describe(d);
    VELMOR_LINKS(d, textConstUpgrade, textAdvancedDesc, objBtnInterfity, btnAdvanced, objMaterials,
                 btnNextCard, btnPrevCard, objEquipHot, particleaCtrl1, particleaCtrl2, attrUp,
                 intensifySkillSuccessView, modelComponent, equipDetailsView);
    d.Field("cardMaterialViewList", cardMaterialViewList).Field("equipComponents", equipComponents);
    VELMOR_HANDLERS(d, OnClick_AutoEquip, OnClick_AutoRemove, NextCard, PrevCard, OnCardAdvancedClick,
                    OnEquipBackClick, OpenHelpView, OnUpgrade_PointerDown, OnUpgrade_PointerUp,
                    OnUpgrade_Click, OnPointDown, OnPointUp);
}

void UICardDetailsView::OnCreated() {
    UIScreenView::OnCreated();
    HoldArea* const hold = objBtnInterfity->Object()->GetOrAdd<HoldArea>();
    hold->OnDown = [this] { OnUpgrade_PointerDown(); };
    hold->OnUp = [this] { OnUpgrade_PointerUp(); };
    if (m_page.btnHelp) m_page.btnHelp->Clicked.Subscribe([this] { OpenHelpView(); }).ForGood();
    const auto showGear = [this](const std::shared_ptr<Equip>& worn) { equipDetailsView->SetData(worn); };
    for (const auto& place : equipComponents)
        if (place) place->OnClickEquip = showGear;
    // Runs when the success view calls for it, and goes through the skill items as they are at
    // that time.
    intensifySkillSuccessView->action = [this] {
        for (const auto& skill : m_page.skillItemViewList)
            if (skill) skill->PlayHeroSkillEffect();
    };
}

void UICardDetailsView::Bind() {
    UIScreenView::Bind();
    LabelTextX::SetLocalText(textConstUpgrade, TEXT_TRAIN);
    const Me& me = *Me::Instance();
    Model()->IntensifyResCmd.Subscribe([this] { OnRaised(); }).EndWith(Bindings());
    // A reply that replaces the card leads to Refresh this way. The three currencies are here
    // because the costs are shown against what the player owns.
    RefreshOn(Model()->ReactivePropertyCard, me.OnCardChanged, me.PlayerInfo->OnGoldChanged,
              me.PlayerInfo->OnHeroExpChanged, me.PlayerInfo->OnMagicCrystalChanged);
}

// --- What is seen

void UICardDetailsView::Refresh() {
    UIScreenView::Refresh();
    // During a hold the purse and the level belong to the training. Reading them anew here would
    // throw away the levels already shown, for instance when gold changes in the middle of it.
    if (!IsTraining()) m_purse = LevelPurse::Of(*Me::Instance());
    btnAdvanced->Object()->SetActive(false);
    const std::shared_ptr<Card> card = ShownCard();
    if (!card) return;
    if (!IsTraining()) m_level = card->Level();

    const Me& me = *Me::Instance();
    const int index = me.GetCardIndex(card.get());
    // With three heroes, index 0 has no way back and index 2 has no way on, since 2 + 1 is not
    // below 3.
    btnPrevCard->SetActive(index > 0);
    btnNextCard->SetActive(index + 1 < me.CardList().Count());
    m_page.topQualityView->SetData(*card);
    m_page.Signs.Show(*card);
    m_page.ShowSkills(card, Object());
    objEquipHot->SetActive(!FindBetterEquip(*card, me).empty());
    ShowPreview(*card, m_level);
    ShowTraining(*card);
}

void UICardDetailsView::ShowTraining(const Card& card) {
    // Below the highest level the training button and the materials show; at that level, the way
    // to advance takes their place. A hero whose quality is also at its highest keeps that button,
    // but it can't be used.
    const bool canRise = card.Level() < card.MaxLevel();
    objBtnInterfity->Object()->SetActive(canRise);
    objMaterials->SetActive(canRise);
    btnAdvanced->Object()->SetActive(!canRise);
    btnAdvanced->SetInteractable(!card.QualityIsMax(), "UI_HERO_QUALITY_MAX_TEXT");
    SetShown(textAdvancedDesc.Get(), !canRise);
    LabelTextX::SetTextKey(textAdvancedDesc,
                           card.QualityIsMax() ? "UI_HERO_QUALITY_MAX_TEXT" : "UI_LEVEL_LIMIT_TEXT");
}

void UICardDetailsView::ShowPreview(const Card& card, int level) {
    // The level is changed on a copy, because the real card must keep the level that the server
    // knows: SyncToServer compares with it. The values are worked out again after the level is
    // set, so that the numbers belong to it.
    const std::shared_ptr<Card> preview = Card::CreatePreview(card, 0);
    preview->SetLevel(level);
    preview->RefreshPropertyData();
    m_page.Numbers.Show(*preview);
    // The costs are those of the step after the level shown: with level 12 on the screen, those of
    // 13. If there is no such level the list is empty and the rows keep what they had.
    const std::vector<MaterialCost> costs = CostsOf(level + 1);
    for (size_t i = 0; i < costs.size() && i < cardMaterialViewList.size(); ++i)
        if (cardMaterialViewList[i]) cardMaterialViewList[i]->Show(costs[i]);
    // Gains show only for a level above the real one, so a plain redraw of the hero doesn't bring
    // them up.
    if (level > card.Level()) attrUp->SetData(GrowingValues(*preview), GrowingValues(card));
}

// Empty when there is no such level.
std::vector<MaterialCost> UICardDetailsView::CostsOf(int level) const {
    const auto* const row = ConfigManager::Instance().FindHeroLevelTemplate(level);
    if (!row) return {};
    // The order must match cardMaterialViewList, as ShowPreview pairs the two by index. The second
    // number is what is left after the levels shown, not what the player owns.
    return {{row->GoldCost, m_purse.Gold},
            {row->ExpCost, m_purse.HeroExp},
            {row->LevelCrystalCost, m_purse.MagicCrystal}};
}

void UICardDetailsView::OpenHelpView() {
    if (ShownCard()) m_page.OpenHelpView(*ShownCard());
}

// --- Training

void UICardDetailsView::OnUpgrade_PointerDown() {
    if (!ShownCard()) return;
    // Remembers for whom the press is. If another card with the same local id takes his place the
    // hold goes on; with another hero it is over.
    m_pupil = ShownCard()->LocalId;
    m_isPointDown = true;
    m_hasAsked = false;
    m_level = ShownCard()->Level();
    m_purse = LevelPurse::Of(*Me::Instance());
    m_lastStep = Time::Unscaled();
}

void UICardDetailsView::OnUpdate() {
    UIScreenView::OnUpdate();
    if (!m_isPointDown || Time::Unscaled() - m_lastStep < STEP) return;
    // The levels reached so far are still sent by EndHold, unless another hero is shown by now.
    if (!IsPupilShown() || IsInputBlocked() || !NetManager::IsConnected()) return EndHold();
    m_hasAsked = true;
    if (TryUpgrade(m_level + 1)) {
        // Adds the step instead of taking the present time. After a frame of 600 ms the next
        // frames each take one level until the delay is made up.
        m_lastStep += STEP;  // late frames catch up
    } else {
        EndHold();
    }
}

void UICardDetailsView::OnUpgrade_PointerUp() {
    EndHold();
}
void UICardDetailsView::OnUpgrade_Click() {
    const bool isHeld = m_isPointDown;  // another finger has tapped
    // A press shorter than one step leaves m_hasAsked false, and the click takes the one level.
    // After a hold that has tried a level it is true, and the click that follows the release must
    // not add another.
    if (isHeld || !IsPupilShown() || std::exchange(m_hasAsked, true)) return;
    if (TryUpgrade(ShownCard()->Level() + 1)) SyncToServer(m_level);
}
void UICardDetailsView::EndHold() {
    // The flag is cleared before sending, so a second call, such as leaving the screen after the
    // release, sends nothing.
    if (std::exchange(m_isPointDown, false) && IsPupilShown()) SyncToServer(m_level);
}

void UICardDetailsView::OnPointDown() {
    if (!ShownCard() || ShownCard()->MindLinkLevel() > 0) return;
    // m_level and m_purse add up from press to press, until Refresh sets both back to the real
    // ones.
    TryUpgrade(m_level + 1);
}
void UICardDetailsView::OnPointUp() {
    if (ShownCard() && ShownCard()->MindLinkLevel() > 0) ShowPrompt("UI_SPIRITUALLINK_MSG_UNUPGRADE");
}

// Needs a shown card; the callers check that. Only a step that returns true changes m_level and
// m_purse. False also ends a hold, whether the step was refused or the player has to be asked
// about a skill.
bool UICardDetailsView::TryUpgrade(int level) {
    const std::shared_ptr<Card> card = ShownCard();
    const LevelStep step = CheckLevelStep(*card, level, m_purse, *Me::Instance());
    if (step.Reason == LevelStep::Refusal::TooFewMaterials) {
        TellMissing(step.Rest.DebtText());
        return false;
    }
    if (!step.IsPossible()) {
        ShowTip(step.Hint());
        return false;
    }
    if (step.Skill) {
        AskForSkill(step);
        return false;
    }
    m_level = level;
    m_purse = step.Rest;
    ShowPreview(*card, level);
    PlayCopy(particleaCtrl1);
    PlayCopy(particleaCtrl2);
    Pop(m_page.Numbers.textLevel->Object()->Parent());
    platform::Audio::PlayTouch("hero", "rises");
    return true;
}

void UICardDetailsView::TellMissing(const std::string& what) {
    AskPopup<UIPopupConfirmViewModel>([&](UIPopupConfirmViewModel& popup) {
        popup.TitleTextID = LanguageManager::TITLE_REMINDER;
        popup.Content = what;
        popup.HideCancelButton = true;
    });
}

void UICardDetailsView::AskForSkill(const LevelStep& step) {
    const std::shared_ptr<Card> before = Card::CreatePreview(*ShownCard(), 0);
    // The hero as he would be just before this step. The card itself may be further behind: held
    // from 5, stopped at 8 for a skill, it may still say 5 while the popup must show 7.
    before->SetLevel(step.Level - 1);
    AskPopup<UIPopupSkillUpgradeDetailViewModel>(
        [&](UIPopupSkillUpgradeDetailViewModel& popup) {
            popup.Skill = step.Skill;
            popup.Hero = before;
            popup.Materials = CostsOf(step.Level);
        },
        [this, step, localId = before->LocalId](DialogResult result) {
            MarkStale();
            // The levels before this one may have been refused meanwhile, and he may have gone.
            const std::shared_ptr<Card>& card = ShownCard();
            // In that example the release has asked for level 7. Agreeing to 8 counts only if the
            // card has reached 7 by then; if it still says 5, nothing is sent.
            const bool isNext = card && card->LocalId == localId && card->Level() + 1 == step.Level;
            if (isNext && result == DialogResult::OK) SyncToServer(step.Level, step.Skill);
        })
        .EndWith(Bindings());
}

void UICardDetailsView::SyncToServer(int level, std::shared_ptr<Skill> skill) {
    const std::shared_ptr<Card>& card = ShownCard();
    // A release before the first step gets here with the level he already has, and no request is
    // made.
    if (!card || level <= card->Level()) return;
    // A copy is needed, since OnRaised compares the hero as he was with the card that came with
    // the reply.
    m_before = Card::CreatePreview(*card, 0);
    m_skill = std::move(skill);
    Model()->SyncLevelCmd.Execute(level);
}

void UICardDetailsView::OnRaised() {
    MarkStale();
    // Taken out at once, so that the next raise without a skill doesn't show this success again.
    // For such a raise m_skill is empty and the redraw is all that happens.
    const std::shared_ptr<Skill> former = std::exchange(m_skill, nullptr);
    const std::shared_ptr<Card>& card = ShownCard();
    if (!former || !card) return;
    const std::shared_ptr<Skill> skill = card->GetSkill(former->Slot());
    if (skill && former->Level() < 1)
        skill->SetState(Skill::State::kUnLock);  // its picture comes out of the light
    intensifySkillSuccessView->SetData(*m_before, *card, former);
}

// --- The way on

void UICardDetailsView::NextCard() {
    // Must come before Choose. Once another hero is shown EndHold sends nothing, and the levels
    // gained in the hold would be lost.
    EndHold();
    attrUp->Close();  // they are not the next one's gains
    int index = 0;
    if (const auto next = Me::Instance()->TryGetNextCard(ShownCard().get(), index))
        Model()->Choose(next->LocalId);
}
void UICardDetailsView::PrevCard() {
    EndHold();
    attrUp->Close();
    int index = 0;
    if (const auto previous = Me::Instance()->TryGetPrevCard(ShownCard().get(), index))
        Model()->Choose(previous->LocalId);
}
void UICardDetailsView::OnClick_AutoEquip() {
    if (!ShownCard()) return;
    // The same search lights the sign at the button. When it finds nothing, the text depends on
    // whether he wears anything at all.
    if (FindBetterEquip(*ShownCard(), *Me::Instance()).empty())
        return ShowPrompt(ShownCard()->Equipments().empty() ? "UI_CARD_GEAR_MISSING"
                                                            : "UI_CARD_GEAR_IS_BEST");
    Model()->GearEquipCmd.Execute();
}
void UICardDetailsView::OnClick_AutoRemove() {
    if (!ShownCard()) return;
    if (ShownCard()->Equipments().empty()) return ShowPrompt("UI_CARD_NO_GEAR");
    Model()->GearRemoveCmd.Execute();
}
void UICardDetailsView::OnCardAdvancedClick() {
    OpenScreen<UICardAdvancedViewModel>();
}
void UICardDetailsView::OnEquipBackClick() {
    if (!ShownCard()) return;
    OpenScreen<UIHeroEquipmentBackViewModel>(
        [this](UIHeroEquipmentBackViewModel& fire) { fire.LocalId = ShownCard()->LocalId; });
}

// --- Coming and going

void UICardDetailsView::OnGetToForeground() {
    UIScreenView::OnGetToForeground();
    modelComponent->SetVisiable(true);
    MarkStale();
}
void UICardDetailsView::OnGetToBackground() {
    // Sends what has been reached before the screen goes behind another; otherwise the hold would
    // stay on without a finger.
    EndHold();
    modelComponent->SetVisiable(false);
    UIScreenView::OnGetToBackground();
}
void UICardDetailsView::DoOnscreen() {
    UIScreenView::DoOnscreen();
    modelComponent->Resorting();
}
void UICardDetailsView::OnHidden() {
    // Unlike EndHold this sends nothing: a hold that is still on is dropped, and so is the skill
    // waiting for its reply.
    m_isPointDown = false;
    m_skill = nullptr;
    UIScreenView::OnHidden();
}

}  // namespace VelmorGames
