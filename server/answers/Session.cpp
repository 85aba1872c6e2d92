#include "base/Utf8.h"
#include "protocol/account.h"
#include "server/Answers.h"
#include "server/Records.h"

namespace VelmorGames::LocalServer {

using namespace Protocol;

namespace {

S2CHeartbeatAck Heartbeat(Game&, const C2SHeartbeatReq&) {
    return {};
}

S2CCheckConnectedAck CheckConnected(Game&, const C2SCheckConnectedReq&) {
    return {};
}

S2CTimeSynchronizationAck Time(Game& game, const C2STimeSynchronizationReq&) {
    const int64_t now = game.Now();
    return {.TimeZoneRawOffset = ZoneOffset(now), .UnixTimestamp = now};
}

// The full state follows as soon as the player has a name.
S2CRegNewUserAck CreateRole(Game& game, const C2SRegNewUserReq& request) {
    using Result = S2CRegNewUserAck::ResultTypeCode;
    if (!game.m_player.m_name.empty() || !base::CanBeSeen(request.NewUserName)) return {.Result = Result::Error};
    if (!game.IsNameShortEnough(request.NewUserName)) return {.Result = Result::NameIsTooLong};
    game.m_player.m_name = request.NewUserName;
    return {.Result = Result::Success};
}

}  // namespace

std::vector<Answer> SessionAnswers() {
    return {Heartbeat, CheckConnected, Time, CreateRole};
}

}  // namespace VelmorGames::LocalServer
