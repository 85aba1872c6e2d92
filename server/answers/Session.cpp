#include <utility>

#include "base/Utf8.h"
#include "protocol/account.h"
#include "server/Answers.h"
#include "server/Neighbours.h"

namespace VelmorGames::LocalServer {

using namespace Protocol;

namespace {

S2CTimeSynchronizationAck Time(Game& game, const C2STimeSynchronizationReq&) {
    const int64_t now = game.Now();
    return {.TimeZoneRawOffset = ZoneOffset(now), .UnixTimestamp = now};
}

// One comes every ten seconds. If not, this machine has slept or its clock was set, and the client counts on from
// an earlier time.
S2CHeartbeatAck Heartbeat(Game& game, const C2SHeartbeatReq&) {
    constexpr int64_t SOONEST_MS = 5000, LATEST_MS = 20000;
    const S2CTimeSynchronizationAck now = Time(game, {});
    const S2CTimeSynchronizationAck last = std::exchange(game.m_lastBeat, now);
    const int64_t passed = now.UnixTimestamp - last.UnixTimestamp;
    if (passed < SOONEST_MS || passed > LATEST_MS || now.TimeZoneRawOffset != last.TimeZoneRawOffset)
        game.Push(now);
    return {};
}

S2CCheckConnectedAck CheckConnected(Game&, const C2SCheckConnectedReq&) {
    return {};
}

// The full state follows as soon as the player has a name.
S2CRegNewUserAck CreateRole(Game& game, const C2SRegNewUserReq& request) {
    using Result = S2CRegNewUserAck::ResultTypeCode;
    if (!game.m_player.m_name.empty() || !base::CanBeSeen(request.NewUserName))
        return {.Result = Result::Error};
    if (!game.IsNameShortEnough(request.NewUserName)) return {.Result = Result::NameIsTooLong};
    if (HasNeighbour(game, request.NewUserName)) return {.Result = Result::NameAlreadyUsed};
    game.m_player.m_name = request.NewUserName;
    return {.Result = Result::Success};
}

}  // namespace

std::vector<Answer> SessionAnswers() {
    return {Heartbeat, CheckConnected, Time, CreateRole};
}

}  // namespace VelmorGames::LocalServer
