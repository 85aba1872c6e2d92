/*
 * Draws one player's row for the friends' lists and tells when a friendship point has changed
 * hands. Clicks only execute commands of the row's view model; who subscribes does the work and
 * then executes DataRefreshCmd. That leads back to Refresh, which compares what is possible now
 * with what was possible at the last drawing and calls OnPoint for the difference. The list passes
 * its own OnPoint on to its cells.
 */
#include "features/social/UIFriendItem.h"

#include "features/social/HeroTile.h"
#include "features/social/UIPopupPlayerSummary.h"
#include "framework/services/TimerUtil.h"
#include "platform/ui/Label.h"
#include "session/model/DailyRefresh.h"
#include "ui/core/Links.h"
#include "ui/core/Screens.h"
#include "ui/widgets/LabelTextX.h"
#include "ui/widgets/Pictures.h"

namespace VelmorGames {
namespace {

constexpr int64_t MINUTE_MS = 60'000, HOUR_MS = 60 * MINUTE_MS;

}  // namespace

bool AllowsPoint(const FriendItemInfo& who) {
    // The next refresh less one day is the last refresh. If the next is tomorrow at 05:00, a point
    // sent today at 04:59 allows another, while one sent at 05:00 sharp does not.
    return who.FriendIsPicked && who.LastSendTime < NextDailyRefresh() - TimerUtil::DAY_MS;
}

std::string TimeAgo(int64_t milliseconds) {
    // Tells only the largest whole unit, rounded down: 90 minutes give 1 hour. A negative span,
    // from a login time ahead of the clock, ends up as "just now".
    if (milliseconds >= TimerUtil::DAY_MS)
        return LanguageManager::GetText("TEXT_MAIL_TIME_FORMAT_DAY_BEFORE", milliseconds / TimerUtil::DAY_MS);
    if (milliseconds >= HOUR_MS)
        return LanguageManager::GetText("TEXT_MAIL_TIME_FORMAT_HOUR_BEFORE", milliseconds / HOUR_MS);
    if (milliseconds >= MINUTE_MS)
        return LanguageManager::GetText("TEXT_MAIL_TIME_FORMAT_MINUTE_BEFORE", milliseconds / MINUTE_MS);
    return LanguageManager::GetText("TEXT_MAIL_TIME_FORMAT_JUST_NOW");
}

void UIFriendItemView::Describe(Description& d) {
    using platform::Optional;
    VELMOR_LINKS(d, headIcon, genderIcon, defHeadIcon, txtLevel, txtPlayerName, txtPower);
    d.Link("btnSend", btnSend, Optional)
        .Link("btnGet", btnGet, Optional)
        .Link("txtServerName", txtServerName, Optional)
        .Link("txtDuplicateName", txtDuplicateName, Optional)
        .Link("txtLastLoginTime", txtLastLoginTime, Optional)
        .Field("genders", genders)
        .Field("getIcons", getIcons);
    VELMOR_HANDLERS(d, OnSendClick, OnGetClick, OnAgreeClick, OnRefuseClick, OnAddClick, OnRemoveClick,
                    OnHeadClick);
}

void UIFriendItemView::Bind() {
    SampleView::Bind();
    // Taken from the new row before it is drawn. Otherwise a reused cell would compare it with the
    // previous player's state and report a point that nobody gave.
    m_couldGive = Model()->AllowSendFriendShip();
    m_hadPoints = Model()->HasPoints();
    RefreshOn(Model()->DataRefreshCmd);
    Refresh();  // cells are filled while they scroll
}

void UIFriendItemView::Refresh() {
    if (!Model()) return;
    const UIFriendItemViewModel& row = *Model();
    const Protocol::PlayerSummaryInfoProto& who = row.PlayerSummaryInfo();
    ShowHead(who.HeadIconId, headIcon, defHeadIcon);
    ShowGender(genderIcon, genders, who.Gender);
    LabelTextX::SetPlayerText(txtPlayerName, who.Name);
    LabelTextX::SetTextKey(txtLevel, "UI_LEVEL", who.Level);
    LabelTextX::SetShortNumber(txtPower, who.CombatValue);
    LabelTextX::SetTextValue(txtServerName, LanguageManager::GetText("UI_PLAYER_SUMMARY_LABEL_SERVER") +
                                                std::to_string(who.ServerId));
    if (const auto* const stage = ConfigManager::Instance().FindDuplicateTemplate(who.MainDuplicateId)) {
        LabelTextX::SetTextValue(txtDuplicateName, stage->Tip);
    } else {
        LabelTextX::SetTextValue(txtDuplicateName, "");
    }
    LabelTextX::SetTextValue(txtLastLoginTime, TimeAgo(TimerUtil::CurDateTimeUnix() - who.LastLoginTime));

    const bool canGive = row.AllowSendFriendShip(), hasPoints = row.HasPoints();
    SetShown(btnSend, canGive);
    // The second icon is for a friend with points waiting; with fewer than two icons set up the
    // button keeps its own picture.
    if (btnGet && getIcons.size() >= 2) btnGet->Show(getIcons[hasPoints ? 1 : 0]);
    SetShown(btnGet.Get(), row.FriendItemInfo != nullptr);
    // True only on the step from possible to not possible. The exchange stores the new state as
    // well, so the next drawing doesn't report the same point again.
    const bool isGiven = std::exchange(m_couldGive, canGive) && !canGive;
    const bool isTaken = std::exchange(m_hadPoints, hasPoints) && !hasPoints;
    if (isGiven && OnPoint) OnPoint(*this, true);
    if (isTaken && OnPoint) OnPoint(*this, false);
}

void UIFriendItemView::OnSendClick() {
    // Asks the model again, as the button may have been drawn before the state changed.
    if (Model()->AllowSendFriendShip()) Model()->SendCmd.Execute(Model());
}
void UIFriendItemView::OnGetClick() {
    if (Model()->HasPoints()) Model()->ReceiveCmd.Execute(Model());
}

void UIFriendItemView::OnHeadClick() {
    AskPopup<UIPopupPlayerSummaryViewModel>(
        [this](UIPopupPlayerSummaryViewModel& summary) { summary.Player = Model()->PlayerSummaryInfo(); });
}

void UIFriendItemList::Show(UIFriendItemView& cell, const std::shared_ptr<UIFriendItemViewModel>& item) {
    cell.SetViewModelObject(item);
    // Each filling copies the handler, so it has to be set on the list before the cells are
    // filled; a cell filled earlier keeps the one it got.
    cell.OnPoint = OnPoint;
}

}  // namespace VelmorGames
