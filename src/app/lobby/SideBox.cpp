/*
 * Three small parts of the lobby's edges: a column of buttons that folds down to its first, a
 * chest that shows how long the player has been idle, and a motion that repeats while there is
 * something new. The column keeps its state in Me, so it outlives the scene.
 */
#include "app/lobby/SideBox.h"

#include <algorithm>

#include "config/ConfigManager.h"
#include "features/idle/IdleRules.h"
#include "framework/kernel/GameDefines.h"
#include "framework/services/TimerUtil.h"
#include "platform/motion/Tween.h"
#include "platform/ui/Button.h"
#include "platform/ui/Label.h"
#include "session/model/Me.h"
#include "session/net/NewNoticeManager.h"
#include "ui/core/Links.h"
#include "ui/widgets/LabelTextX.h"
#include "ui/widgets/Pictures.h"
#include "ui/widgets/UINewNotice.h"

namespace VelmorGames {
namespace {

constexpr float SLIDE_SECONDS = 0.2f;
constexpr float SECONDS_BETWEEN_REPEATS = 3;
constexpr int64_t MINUTE_OF_MILLISECONDS = GameDefines::HOUR_OF_MILLISECONDS / 60;

}  // namespace

// --- SideBox

void SideBox::Describe(Description& d) {
    VELMOR_LINKS(d, grid, btnExpandCollapse, imgDown, imgUp);
    d.Field("isRight", isRight).Field("step", step).Handler("OnToggleSlideBox", &SideBox::OnToggleSlideBox);
}

// Returns a reference into the player's data, so assigning to it changes the state itself. Left
// and right are kept apart.
bool& SideBox::IsExpanded() const {
    Me& me = *Me::Instance();
    return isRight ? me.IsLobbyToolbarRightOpened : me.IsLobbyToolbarLeftOpened;
}

Vec2 SideBox::WantedSize() {
    const UiRect* const rect = Object()->Rect();
    // Measured once, while the box still has its original height; later the rect may already be
    // extended.
    if (m_baseHeight <= 0) m_baseHeight = rect->Size().y;
    // With a step of 100 and four buttons an open box is 300 higher than a folded one. An empty
    // grid adds nothing.
    const int more = IsExpanded() ? std::max(grid->ChildCount() - 1, 0) : 0;
    return {rect->Size().x, m_baseHeight + step * static_cast<float>(more)};
}

void SideBox::ShowState() {
    // A single button leaves nothing to fold.
    SetShown(btnExpandCollapse, grid->ChildCount() > 1);
    SetShown(imgDown, !IsExpanded());
    SetShown(imgUp, IsExpanded());
    ShowFurtherButtons();
}

// Folded away they are hidden, too: a red dot would reach into the window.
void SideBox::ShowFurtherButtons() {
    for (int i = 1; i < grid->ChildCount(); ++i)
        grid->Child(i)->SetActive(IsExpanded());
}

void SideBox::SlideBoxStateKeep() {
    // Set at once, without a motion; the number of buttons may have changed since the last time.
    Object()->Rect()->SetSize(WantedSize());
    ShowState();
}

void SideBox::OnToggleSlideBox() {
    WantedSize();  // the height with one button is that before the first change
    IsExpanded() = !IsExpanded();
    // Opening shows the buttons before the box grows. When folding they stay until the motion ends
    // and ShowState hides them.
    if (IsExpanded()) ShowFurtherButtons();
    Tween::To(Object(), TweenProperty::Size, WantedSize(), SLIDE_SECONDS).OnFinished([this] { ShowState(); });
}

// --- IdleChest

void IdleChest::Describe(Description& d) {
    VELMOR_LINKS(d, objBoxClosed, objBoxOpened, textTime);
}

void IdleChest::CheckBoxEffect() {
    const auto* const global = ConfigManager::Global();
    if (!global) return;
    const int64_t passed =
        std::max<int64_t>(TimerUtil::CurDateTimeUnix() - Me::Instance()->HangUpStartTime(), 0);
    // Whole minutes, so the labels are touched only when the minute changes. A start that lies
    // ahead of the clock counts as zero.
    const int64_t minutes = passed / MINUTE_OF_MILLISECONDS;
    if (minutes == m_shownMinutes) return;
    m_shownMinutes = minutes;
    const bool isOpen = minutes >= global->IdleBuildingStateTime;
    objBoxClosed->SetActive(!isOpen);
    objBoxOpened->SetActive(isOpen);
    // The time shown stops at the longest idle time, while the chest's state goes by the uncapped
    // minutes. 135 minutes become 2 and 15.
    const int64_t shown = std::min(minutes, LongestIdleTime() / MINUTE_OF_MILLISECONDS);
    LabelTextX::SetTextKey(textTime, "UI_LOBBY_TIME", shown / 60, shown % 60);
}

// --- NoticeHint

void NoticeHint::Describe(Description& d) {
    d.Field("type", type).Link("tween", tween);
}

void NoticeHint::OnStarted() {
    if (NewNoticeManager* const notices = NewNoticeManager::Instance()) {
        notices->OnChanged
            .Subscribe([this](NewNoticeType kind, int count) { OnNewNoticeChanged(kind, count); })
            .EndWith(Disposer());
    }
    // The signal tells only of changes, so the count that stands already is fetched once.
    OnNewNoticeChanged(type, RedDots::Current().GetNewNoticeCount(type));
}

void NoticeHint::OnNewNoticeChanged(NewNoticeType kind, int count) {
    if (kind != type) return;
    // The old repetition ends first, or each change would add another. With a count below one the
    // motion then rests at its beginning.
    m_repeats.End();
    tween->Rewind();
    if (count < 1) return;
    tween->Restart();
    m_repeats = Every(this, SECONDS_BETWEEN_REPEATS, [this] { tween->Restart(); });
}

}  // namespace VelmorGames
