/*
 * Shows the game modes as a list whose entries are open or locked, with a countdown for arena and
 * maze. Two things reach the view through Bind: the model's scroll flag, by which the controller
 * moves the list, and the refresh-time signal. Refresh then has each entry look up its own state
 * in Me. A click ends in a handler that opens another screen by name.
 */
#include "features/modes/challenge/UIChallenge.h"

#include <algorithm>
#include <optional>

#include "framework/services/LanguageManager.h"
#include "platform/ui/Button.h"
#include "platform/ui/Graphic.h"
#include "platform/ui/Label.h"
#include "platform/ui/ScrollView.h"
#include "session/model/Me.h"
#include "session/net/NetNotifyManager.h"
#include "ui/core/Links.h"
#include "ui/core/Screens.h"
#include "ui/widgets/UIFunction.h"
#include "ui/widgets/UIUpdateTimerUTC.h"

namespace VelmorGames {
namespace {

using Type = ChallengeItemTypeEnum;
using Function = Template::UnlockFunctionType;

// Resources has no unlock function of its own and falls to None, as does a new type until it gets
// a case here.
Function FunctionOf(Type type) {
    switch (type) {
        case Type::PVPNormal:
            return Function::Pvp;
        case Type::Maze:
            return Function::Maze;
        case Type::SurvivalChallenge:
            return Function::Survival;
        case Type::InfiniteTower:
            return Function::Tower;
        default:
            return Function::None;
    }
}

}  // namespace

// Only the argument's type matters, to pick the overload. The array is static because the returned
// span merely points at it.
std::span<const platform::EnumName<Type>> EnumNames(Type) {
    static constexpr platform::EnumName<Type> NAMES[] = {{Type::Resources, "Resources"},
                                                         {Type::PVPNormal, "PVPNormal"},
                                                         {Type::Maze, "Maze"},
                                                         {Type::SurvivalChallenge, "SurvivalChallenge"},
                                                         {Type::InfiniteTower, "InfiniteTower"}};
    return NAMES;
}

// The scroll itself is moved by the view's subscription: true becomes position 0, false 1. Without
// a model nothing happens.
void UIChallengeController::DoRollScroll(bool bottom) {
    if (const auto model = Model()) model->RollScrollToBottom.SetAndNotify(bottom);
}
Vec3 UIChallengeController::GetChapterWorldPostion(int id) const {
    const auto* const view = dynamic_cast<const UIChallengeView*>(GetBindView());
    return view ? view->GetItemPosition(id) : Vec3{};
}
// Locks and end times may have changed while another screen was in front, so the entries have to
// be looked up again.
void UIChallengeController::OnGetToForeground(UIScreenViewModel* viewModel) {
    UIScreenController::OnGetToForeground(viewModel);
    if (viewModel) viewModel->SetDirty();
}

// --- One way

void UIChallengeItemView::Describe(Description& d) {
    VELMOR_LINKS(d, btnItem, objMask, objLock, scene, textLock, objCountdown, objClock, timerCountdown,
                 lblTimer);
    d.Field("Type", Type);
}

void UIChallengeItemView::Show() {
    const Function function = FunctionOf(Type);
    const bool isOpen = Me::Instance()->FunctionIsOpen(function);
    btnItem->SetInteractable(isOpen, UIFunction::UnlockText(function));
    objMask->SetActive(!isOpen);
    objLock->SetActive(!isOpen);
    scene->SetColour(isOpen ? Colour{} : Colour::Hex(0x444F56));
    textLock->SetText(UIFunction::UnlockText(function));
    const bool hasEnd = Type == ChallengeItemTypeEnum::PVPNormal || Type == ChallengeItemTypeEnum::Maze;
    if (hasEnd && isOpen) return SetCountDown();
    // An earlier Show may have started the timer, so it is stopped here and not just hidden.
    objCountdown->SetActive(false);
    timerCountdown->EndUpdate();
}

// An end still ahead shows clock and timer. An arena end already past leaves only the label, which
// says that the season hasn't started. A maze end already past, or no end at all, hides the
// countdown. The comparison is strict: with an end of 1000 the timer runs at 999, but not at 1000.
void UIChallengeItemView::SetCountDown() {
    const bool isArena = Type == ChallengeItemTypeEnum::PVPNormal;
    const std::optional<int64_t> end = Me::Instance()->RefreshInfo.Find(
        isArena ? RefreshInfo::RefreshTypeEnum::Arena : RefreshInfo::RefreshTypeEnum::Maze);
    const bool isRunning = end && TimerUtil::CurDateTimeUnix() < *end;
    objCountdown->SetActive(isRunning || (isArena && end));
    objClock->SetActive(isRunning);
    timerCountdown->Object()->SetActive(isRunning);
    lblTimer->SetText(LanguageManager::GetText(!isArena    ? "UI_CHALLENGE_MAZE_CHANGES"
                                               : isRunning ? "UI_PVP_NORMAL_LABEL_SEASON_COUNTDOWN"
                                                           : "UI_PVP_NORMAL_LABEL_SEASON_NOT_START"));
    // Stopped before the return below, so that no timer from an earlier call goes on towards an
    // old end.
    timerCountdown->EndUpdate();
    if (!isRunning) return;
    timerCountdown->OnGetDateString = UIUpdateTimerUTC::DaysAndHours;
    // By then the server may have told the next one.
    timerCountdown->OnTimerEnd = [this](UIUpdateTimerUTC&) { After(this, 0.3f, [this] { SetCountDown(); }); };
    timerCountdown->SetEndTimeFromUTC(*end);
    timerCountdown->BeginUpdate();
}

// --- All of them

void UIChallengeView::Describe(Description& d) {
    UIScreenView::Describe(d);
    VELMOR_LINKS(d, scrollRect);
    VELMOR_HANDLERS(d, OnResourceChapterClick, OnGloryArenaClick, OnMazeClick, OnSurvivalChallengeClick,
                    OnInfiniteTowerClick);
}

void UIChallengeView::Bind() {
    UIScreenView::Bind();
    Model()
        ->RollScrollToBottom
        .Subscribe([this](bool isBottom) { scrollRect->SetVerticalPosition(isBottom ? 0.0f : 1.0f); })
        .EndWith(Bindings());
    RefreshOn(NetNotifyManager::Instance()->OnRefreshTime);
}

void UIChallengeView::Refresh() {
    UIScreenView::Refresh();
    for (UIChallengeItemView* const item : Items())
        item->Show();
}

std::vector<UIChallengeItemView*> UIChallengeView::Items() const {
    return scrollRect->Object()->InChildren<UIChallengeItemView>(false);
}
// An id that is no entry's type simply finds nothing: 2 gives the maze's place, 9 gives zero.
Vec3 UIChallengeView::GetItemPosition(int id) const {
    const std::vector<UIChallengeItemView*> items = Items();
    const auto it =
        std::ranges::find(items, static_cast<ChallengeItemTypeEnum>(id), &UIChallengeItemView::Type);
    return it == items.end() ? Vec3{} : (*it)->Object()->ToWorld({});
}

void UIChallengeView::OnResourceChapterClick() {
    OpenScreen("UIResourceChapter");
}
void UIChallengeView::OnGloryArenaClick() {
    OpenScreen("UIPVP");
}
void UIChallengeView::OnMazeClick() {
    OpenScreen("UIMaze");
}
void UIChallengeView::OnSurvivalChallengeClick() {
    OpenScreen("UISurvivalChallenge");
}
void UIChallengeView::OnInfiniteTowerClick() {
    OpenScreen("UITower");
}

}  // namespace VelmorGames
