/*
 * Writes what the replies about battles, lineups, energy and idle rewards bring into the player
 * model. Where a reply doesn't repeat what was asked, such as the stage, the chapter or the
 * lineup, OnSuccess reads it back from m_request, which therefore has to stay as it was sent until
 * then.
 */
#include "session/requests/BattleRequests.h"

#include <algorithm>

#include "platform/log/Log.h"
#include "session/model/Me.h"

namespace VelmorGames::Network {

void MissionBattleBegin::OnSuccess(const Reply&) {
    platform::Log::Plain("MissionBegin Success");
}

MissionBattleEnd& MissionBattleEnd::AddTreasure(int id, int count) {
    auto& boxes = m_request.TreasureBoxs;
    const auto box =
        std::find_if(boxes.begin(), boxes.end(), [id](const auto& known) { return known.Id == id; });
    if (box != boxes.end()) {
        box->Count = count;
    } else {
        boxes.push_back({.Id = id, .Count = count});
    }
    return *this;
}

// A battle that was lost or left, or that belongs to no stage, is the result screen's affair.
void MissionBattleEnd::OnSuccess(const Reply& reply) {
    // Returning here leaves reply.Changes unapplied as well.
    if (m_request.DuplicateId == 0 || !m_request.IsWin) return;
    Me::Instance()->PVE.UpdateLevel(m_request.DuplicateId, reply.Star);
    Me::Instance()->ApplyChangeItems(reply.Changes);
}

void NetChapterReward::OnSuccess(const Reply& reply) {
    Me::Instance()->PVE.UpdateChapterRewardInfo(m_request.ChapterId, m_request.RewardIndex);
    Me::Instance()->ApplyChangeItems(reply.Changes);
}

void NetFormationSetReq::OnSuccess(const Reply&) {
    for (const FormationInfoProto& info : m_request.Infos)
        Me::Instance()->FormationTeamsInfo.UpdateFormation(info);
}

void NetBuyEnergy::OnSuccess(const Reply& reply) {
    // The reply tells the new total, not what was added.
    Me::Instance()->PlayerInfo->SetEnergy(reply.Energy);
}

void PlayerHangUpDrop::OnSuccess(const Reply&) {
    platform::Log::Plain("Success");
}

void PlayerHangUpDropPick::OnSuccess(const Reply& reply) {
    Me::Instance()->SetHangUpStartTime(reply.LastGetTime);
    Me::Instance()->ApplyChangeItems(reply.Items);
}

void PlayerHangUpFastGet::OnSuccess(const Reply& reply) {
    // Set from the reply and not counted up here, so a count that had drifted is put right.
    Me::Instance()->HangUpQuickReceviedCount = reply.ReceivedCount;
    Me::Instance()->HangUpQuickLastRefreshTime = reply.LastRefreshTime;
    Me::Instance()->ApplyChangeItems(reply.Items);
}

void PlayerHangUpFastInfo::OnSuccess(const Reply& reply) {
    Me::Instance()->HangUpQuickReceviedCount = reply.ReceivedCount;
}

void PvpBattleEnd::OnSuccess(const Reply& reply) {
    Me::Instance()->ApplyChangeItems(reply.Changes);
    Me::Instance()->PVP.Reload(reply.MyRank);
    constexpr int ALL_STARS = 3;
    // Items and rank above are taken over after a defeat too; only the stage needs a win. With
    // m_place 0 there is no stage to mark.
    if (m_place && reply.IsWin) Me::Instance()->PVE.UpdateLevel(m_place, ALL_STARS);
}

void PvpDefendFormation::OnSuccess(const Reply&) {
    // The reply isn't read: the lineup that was sent is now the valid one.
    Me::Instance()->DefendFormation = m_request.HeroIndexs;
}

}  // namespace VelmorGames::Network
