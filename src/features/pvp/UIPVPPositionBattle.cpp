/*
 * Builds and draws the arena ladder, from stored progress and the configured chapters.
 * GetDuplicates first opens what was won, then decides which locked chapters are shown, and leaves
 * the result in ChapterCollection and CurrentChapterId. The controller runs it when the screen is
 * wired, after a reconnect and on return to the foreground. The screen's Refresh turns the
 * collection into layers, each layer fills its row of bosses, and DoArrange then scrolls to the
 * current chapter. A tap on a boss leads through the mission popup to the formation screen, or to
 * the replay of the fight.
 */
#include "features/pvp/UIPVPPositionBattle.h"

#include <algorithm>

#include "battle/hud/WatchFight.h"
#include "config/ConfigManager.h"
#include "config/Kinds.h"
#include "features/chapter/UIPopupMissionInfos.h"
#include "features/lineup/UIFormation.h"
#include "framework/services/LanguageManager.h"
#include "platform/ui/Button.h"
#include "platform/ui/Label.h"
#include "session/model/Me.h"
#include "session/requests/BattleRequests.h"
#include "ui/core/Ask.h"
#include "ui/core/Links.h"
#include "ui/core/Screens.h"
#include "ui/widgets/LabelTextX.h"
#include "ui/widgets/Pictures.h"
#include "ui/widgets/UICardModelComponent.h"

namespace VelmorGames {
namespace {

using ChapterState = Template::ChapterTemplateX::State;
using StageState = Template::DuplicateTemplateX::State;

// With six locked chapters the first three met become kLock and are drawn with a mask; the other
// three become kInvisible and are left out.
constexpr int LOCKED_SHOWN = 3;  // chapters ahead
constexpr int SIDE_BY_SIDE = 3;  // bosses that need no scrolling
// The same text as for an empty token in OnReplayClick, so the player reads one message in both
// cases.
constexpr ReplyTip NO_REPLAY[] = {{2, "TEXT_MSG_BATTLE_REPLAY_NOT_EXIST"}};

// A chapter without a text is shown by its number: chapter 7 becomes "7".
std::string NameOf(const Template::ChapterTemplateX& chapter) {
    const std::string name = LanguageManager::GetText(chapter.ChapterNameText);
    return name.empty() ? std::to_string(chapter.ID) : name;
}
// Ids without a template are skipped, and the space is put in only once there is a name before it.
// If 3 is unknown and 4 is known, the result is just the name of 4, with no blank in front.
std::string PreChapterNames(const Template::ChapterTemplateX& chapter) {
    std::string names;
    for (const int32_t id : chapter.PreCharpts) {
        const auto* const before = ConfigManager::Instance().FindChapterTemplateX(id);
        if (before) names += (names.empty() ? "" : " ") + NameOf(*before);
    }
    return names;
}

}  // namespace

// --- The ladder

bool UIPVPPositionBattleViewModel::IsLocked(const Chapter& chapter) {
    // A chapter without prerequisites counts as open whatever state is stored for it. For the
    // others both kLock and kInvisible mean locked.
    return ProgressOf(chapter).state != ChapterState::kUnLock && !chapter.PreCharpts.empty();
}

void UIPVPPositionBattleViewModel::GetDuplicates() {
    std::vector<const Chapter*> chapters;
    for (const auto& [id, chapter] : ConfigManager::Instance().GetChapterTemplates()) {
        if (chapter->Type == ChapterType::ArenaLadder) chapters.push_back(chapter);
    }
    // A login locks all chapters again, and a victory opens none.
    for (const Chapter* const chapter : chapters) {
        // IsLocked is asked afresh at each turn, so a chapter opened by one turn can open its
        // successor when its own turn comes. This pass has to be over before the next one counts
        // locked chapters.
        if (!IsLocked(*chapter)) Me::Instance()->OpenPvpNormalNextChapter(chapter->ID);
    }
    // Reload runs this again on the same model, so the old result is cleared first.
    CurrentChapterId = 0;
    ChapterCollection.clear();
    int locked = 0;
    for (const Chapter* const chapter : chapters) {
        if (!IsLocked(*chapter)) {
            // Overwritten at each open chapter, so the last one met in the loop stays.
            CurrentChapterId = chapter->ID;
        } else {
            // The counter is compared before it grows: 0, 1 and 2 give kLock, 3 and above give
            // kInvisible. The state is written back to the player's data, where the check below
            // reads it.
            Me::Instance()->ChangePvpNormalChapterState(
                chapter->ID, locked++ < LOCKED_SHOWN ? ChapterState::kLock : ChapterState::kInvisible);
        }
        if (ProgressOf(*chapter).state != ChapterState::kInvisible) ChapterCollection.push_back(chapter);
    }
    // The view relies on this order and reverses it to draw the highest id first.
    std::ranges::sort(ChapterCollection, {}, &Chapter::ID);
}

void UIPVPPositionBattleController::Wire(UIPVPPositionBattleViewModel& model) {
    model.GetDuplicates();
    // The first build needs no SetDirty, as the view marks itself stale in Bind. After a reconnect
    // the screen may already be drawn, so Reload also sets the model dirty.
    WhenReconnected(model, [&model] { model.Reload(); });
}
void UIPVPPositionBattleController::OnGetToForeground(UIScreenViewModel* viewModel) {
    UIScreenController::OnGetToForeground(viewModel);
    // Progress may have changed while another screen was in front, so the ladder is built anew.
    if (const auto model = Model()) model->Reload();
}

// --- A place

UIArenaPositionMonsterItemViewModel::UIArenaPositionMonsterItemViewModel(const Stage& stage,
                                                                         bool isChapterUnlocked)
    : ReactivePropertyCard(Card::CreateFromTemplate(stage.BossHead)),
      DuplicateTemplate(stage),
      IsChapterUnlocked(isChapterUnlocked) {}
// One after another, also in a chapter that opens with all its places at once: the server gives them in their order.
bool UIArenaPositionMonsterItemViewModel::IsOpen() const {
    // A prerequisite without a template counts as won; otherwise it would keep the place closed
    // for good.
    const auto isWon = [](int32_t id) {
        const auto* const before = ConfigManager::Instance().FindDuplicateTemplateXById(id);
        return !before || ProgressOf(*before).star > 0;
    };
    // All three conditions must hold. A place without prerequisites passes the last one, since
    // all_of is true for an empty list. With prerequisites of 3 and 0 stars the place stays
    // closed.
    return IsChapterUnlocked && ProgressOf(DuplicateTemplate).state != StageState::kLock &&
           std::ranges::all_of(DuplicateTemplate.PreDuplicates, isWon);
}
bool UIArenaPositionMonsterItemViewModel::IsPassed() const {
    return ProgressOf(DuplicateTemplate).star > 0;
}

void UIArenaPositionMonsterItemView::Describe(Description& d) {
    VELMOR_LINKS(d, textName, objClear, objLocked, modelComponent, btnReplay, btnFight);
    VELMOR_HANDLERS(d, OnFightClick, OnReplayClick);
}
void UIArenaPositionMonsterItemView::Bind() {
    SampleView::Bind();
    const UIArenaPositionMonsterItemViewModel& place = *Model();
    // Passed is tied to open, so a place with stars in a locked chapter shows neither the clear
    // mark nor the replay button.
    const bool isOpen = place.IsOpen(), isPassed = isOpen && place.IsPassed();
    LabelTextX::SetLanguageText(textName, place.DuplicateTemplate.NameText);
    objLocked->SetActive(!isOpen);
    objClear->SetActive(isPassed);
    SetShown(btnReplay.Get(), isPassed);
    SetShown(btnFight.Get(), isOpen);
    btnFight->SetText(LanguageManager::GetText(isPassed ? "UI_PVP_FIGHT_AGAIN" : "UI_CHAPTER_FIGHT"));
}

void UIArenaPositionMonsterItemView::OnFightClick() {
    // Asked again at the tap, because the button's look dates from the last Bind.
    if (!Model()->IsOpen()) return;
    const Template::DuplicateTemplateX& stage = Model()->DuplicateTemplate;
    // The popup's action holds the template and not this row or its model, so it doesn't depend on
    // what the row shows by then.
    AskPopup<UIPopupMissionInfosViewModel>([&stage](UIPopupMissionInfosViewModel& popup) {
        popup.duplicateTemplateX = &stage;
        popup.action = [&stage](bool isAutoFight) { OpenFormationView(stage, isAutoFight); };
    });
}
void UIArenaPositionMonsterItemView::OpenFormationView(const Template::DuplicateTemplateX& stage,
                                                       bool isAutoFight) {
    // isAutoFight is a local captured by reference, so the setup must run before OpenScreen
    // returns.
    OpenScreen<UIFormationViewModel>([&](UIFormationViewModel& formation) {
        formation.IsAutoFight = isAutoFight;
        formation.BattleMode = BattleMode::PVPNormal;
        formation.DuplicateId = stage.ID;
        formation.IsRepeatedChallenges = ProgressOf(stage).star > 0;
    });
}
void UIArenaPositionMonsterItemView::OnReplayClick() {
    const std::string token(ProgressOf(Model()->DuplicateTemplate).BattleToken);
    // Without a token there is nothing to ask the server for, so no request is sent.
    if (token.empty()) return ShowPrompt("TEXT_MSG_BATTLE_REPLAY_NOT_EXIST");
    Ask(Network::BattleReport(token), NO_REPLAY, [](const auto& reply) {
        const std::shared_ptr<Player> me = Me::Instance()->shared_from_this();
        WatchFight({.Player1ReportData = reply.BattleReport, .Player1 = me, .WatchPlayerId = me->ID});
    });
}

// --- A layer

void UIArenaPositionLayerItemView::Describe(Description& d) {
    VELMOR_LINKS(d, textName, textLock, objMask, objMonsterRoot, srMonsters);
    d.Template("objMonsterItem", objMonsterItem);
}
void UIArenaPositionLayerItemView::SetData(const Template::ChapterTemplateX& chapter) {
    const bool isLocked = UIPVPPositionBattleViewModel::IsLocked(chapter);
    m_chapterId = chapter.ID;
    textName->SetText(NameOf(chapter));
    objMask->SetActive(isLocked);
    LabelTextX::SetTextKey(textLock, "UI_PVP_NORMAL_MSG_LOCKED_CHAPTER", PreChapterNames(chapter));
    std::vector<const Template::DuplicateTemplateX*> stages;
    for (const auto& [id, stage] : chapter.dictMission)
        stages.push_back(stage);
    // A locked layer doesn't scroll, and up to three bosses fit without it.
    srMonsters->SetHorizontal(!isLocked && stages.size() > SIDE_BY_SIDE);
    items.Fill(
        objMonsterItem.Get(), objMonsterRoot.Get(), stages,
        [isLocked](UIArenaPositionMonsterItemView& view, const auto* stage) {
            // The chapter's state is handed over as a fixed flag, so a place follows a later
            // unlock only when the layer is filled again.
            view.SetViewModelObject(std::make_shared<UIArenaPositionMonsterItemViewModel>(*stage, !isLocked));
        });
    // The next place to be won stands in the middle: nothing else tells that the row goes on.
    if (stages.size() <= SIDE_BY_SIDE) return;
    const auto won =
        std::ranges::count_if(stages, [](const auto* stage) { return ProgressOf(*stage).star > 0; });
    // Puts won - 1 places to the left of the visible three. With 8 places and 4 won this is 3 / 5
    // = 0.6: places 4 to 6 are in sight and the fifth, the next to win, is in the middle. No win
    // gives -0.2 and 8 wins give 1.4, hence the clamp. The return above keeps the divisor at 1 or
    // more.
    const float place = static_cast<float>(won - 1) / static_cast<float>(stages.size() - SIDE_BY_SIDE);
    srMonsters->SetHorizontalPosition(std::clamp(place, 0.0f, 1.0f));
}

// --- The screen

void UIPVPPositionBattleView::Describe(Description& d) {
    UIScreenView::Describe(d);
    VELMOR_LINKS(d, objLayerRoot, srContent);
    d.Template("objLayerItem", objLayerItem);
}
void UIPVPPositionBattleView::Bind() {
    UIScreenView::Bind();
    MarkStale();
}
void UIPVPPositionBattleView::Refresh() {
    UIScreenView::Refresh();
    // A copy, so that reversing it leaves the model's own order by id alone.
    std::vector<const Template::ChapterTemplateX*> fromAbove = Model()->ChapterCollection;
    std::ranges::reverse(fromAbove);
    items.Fill(objLayerItem.Get(), objLayerRoot.Get(), fromAbove,
               [](UIArenaPositionLayerItemView& layer, const auto* chapter) { layer.SetData(*chapter); });
}
void UIPVPPositionBattleView::DoArrange() {
    UIScreenView::DoArrange();
    const std::vector<UIArenaPositionLayerItemView*> layers = items.Views();
    // Looks among the views that Refresh has filled, so it has to run after it. When no chapter is
    // current, or it has no layer, the search fails and the list goes to position 0.
    const auto current =
        std::ranges::find(layers, Model()->CurrentChapterId, &UIArenaPositionLayerItemView::ChapterId);
    current == layers.end() ? srContent->SetVerticalPosition(0)
                            : srContent->CenterOnChild((*current)->Object());
}

}  // namespace VelmorGames
