/*
 * Brings the items of successful purchases and picks into Me, then updates the notices and open
 * events that depend on them.
 */
#include "session/requests/ShopRequests.h"

#include "session/interfaces/RedDots.h"
#include "session/model/Me.h"

namespace VelmorGames::Network {

void ShopBuy::OnSuccess(const Reply& reply) {
    if (!m_isPaid) Me::Instance()->ApplyChangeItems(reply.Itmes);
}

void BountyTaskQuickPick::OnSuccess(const Reply& reply) {
    Me::Instance()->ApplyChangeItems(reply.Changes);
    const bool isTeam = m_request.Type == C2SBountyTaskQuickPickReq::TaskType::Team;
    RedDots::Current().SetNewNotice(
        isTeam ? NewNoticeType::BountyTeamReward : NewNoticeType::BountyPersonReward, 0);
}

void NetActivityRewardPick::OnSuccess(const Reply& reply) {
    Me::Instance()->ApplyChangeItems(reply.Changes);
    // Only the first-charge package leaves the open events; other activity types keep their entry.
    if (m_request.Type == OperateTypeEnum::FirstChargePackage)
        Me::Instance()->RemoveEventsOpenInfo(m_request.Type);
}

void VipRewardPickReq::OnSuccess(const Reply& reply) {
    Me::Instance()->ApplyChangeItems(reply.Changes);
    // Takes one off, where the bounty pick sets its notice to 0.
    RedDots::Current().AddNewNotice(NewNoticeType::VipReward, -1);
}

}  // namespace VelmorGames::Network
