/*
 * Ties each request message to its reply and gives callers the means to fill it in. Constructors
 * and setters write into m_request, and most setters return the request itself, so that calls can
 * be chained before it is sent. When the reply is there, OnSuccess carries it into the player
 * model. Types whose reply brings item changes either apply them in their OnSuccess or name the
 * reply's Changes field as the last template argument. Costs tells the RequestQueue which requests
 * it must not send a second time after a reconnection.
 */
#pragma once

#include <string>
#include <vector>

#include "protocol/arena.h"
#include "protocol/battle.h"
#include "protocol/formation.h"
#include "protocol/modes.h"
#include "protocol/shop.h"
#include "session/net/NetRequest.h"

// Battles, chapters, lineups, idle rewards, and the modes: arena, maze, tower, survival.
namespace VelmorGames::Network {

using namespace Protocol;

using PvpType = C2SPvpWroldRankingReq::PvpType;

// --- Stage battles

struct MissionBattleBegin
    : NetRequest<MissionBattleBegin, C2SDuplicateBattleBeginReq, S2CDuplicateBattleBeginAck> {
    // Has to be asked for, because the constructor below takes away the implicit one.
    MissionBattleBegin() = default;
    // Without the borrowed hero of `request`.
    explicit MissionBattleBegin(const C2SDuplicateBattleBeginReq& request)
        : NetRequest({.DuplicateId = request.DuplicateId, .HeroIndexs = request.HeroIndexs}) {}
    MissionBattleBegin& SetDuplicateId(int duplicateId) { return Set(m_request.DuplicateId, duplicateId); }
    // The braces make a list of one, so a single card takes the same way through Append as the
    // list in AddHeroes.
    MissionBattleBegin& AddHero(int cardIndex) { return Append(m_request.HeroIndexs, {cardIndex}); }
    MissionBattleBegin& AddHeroes(const std::vector<int32_t>& cards) {
        return Append(m_request.HeroIndexs, cards);
    }
    // The borrowed hero has a field of its own and doesn't count among HeroIndexs. After the
    // constructor that copies a request, it has to be set again.
    MissionBattleBegin& AddFriendHero(int cardIndex) { return Set(m_request.BorrowHeroIndex, cardIndex); }
    void OnSuccess(const Reply& reply);
};

// Reports how a stage battle ended. OnSuccess looks at DuplicateId and IsWin in this same request,
// so a win reaches the player model only if both were set before sending.
struct MissionBattleEnd : NetRequest<MissionBattleEnd, C2SDuplicateBattleEndReq, S2CDuplicateBattleEndAck> {
    // Sets the token alone; stage and result have to follow through SetDuplicateId and SetResult.
    explicit MissionBattleEnd(const std::string& battleToken) : NetRequest({.BattleToken = battleToken}) {}
    // A battle won at once, whatever else `request` holds.
    explicit MissionBattleEnd(const C2SDuplicateBattleEndReq& request)
        : NetRequest(
              {.DuplicateId = request.DuplicateId, .IsWin = true, .BattleToken = request.BattleToken}) {}
    MissionBattleEnd& SetDuplicateId(int duplicateId) { return Set(m_request.DuplicateId, duplicateId); }
    MissionBattleEnd& SetResult(bool isWin) { return Set(m_request.IsWin, isWin); }
    MissionBattleEnd& SetTimes(int times) { return Set(m_request.Times, times); }
    MissionBattleEnd& SetNotIntercepted(int count) { return Set(m_request.NotIntercepted, count); }
    MissionBattleEnd& SetReport(const Codec::Bytes& report) { return Set(m_request.BattleReport, report); }
    MissionBattleEnd& SetIsQuit(bool isQuit) { return Set(m_request.IsQuit, isQuit); }
    MissionBattleEnd& SetWipeNumber(int number) { return Set(m_request.WipeNumber, number); }
    // A second count for the same box takes the place of the first.
    MissionBattleEnd& AddTreasure(int id, int count);
    // Takes whatever can be walked through as pairs of id and count, such as a std::map. As each
    // pair goes through AddTreasure, counts from an earlier call are replaced and not summed: if
    // box 7 has 2, then the pairs 7 with 5 and 9 with 1 leave box 7 with 5 and add box 9 with 1.
    template <class Counts>
    MissionBattleEnd& AddTreasures(const Counts& counts) {
        for (const auto& [id, count] : counts)
            AddTreasure(id, count);
        return *this;
    }
    void OnSuccess(const Reply& reply);
};

// Has no OnSuccess of its own: the report in the reply is for whoever subscribed.
struct BattleReport : NetRequest<BattleReport, C2SBattleReportReq, S2CBattleReportAck> {
    explicit BattleReport(const std::string& reportToken) : NetRequest({.ReportToken = reportToken}) {}
};

struct SetResDuplicateReport
    : NetRequest<SetResDuplicateReport, C2SSetResDuplicateReportReq, S2CSetResDuplicateReportAck> {
    SetResDuplicateReport& SetChapterId(int chapterId) { return Set(m_request.ChapterId, chapterId); }
    SetResDuplicateReport& SetReportData(const Codec::Bytes& report) { return Set(m_request.Report, report); }
    // Goes through Append, unlike the two setters above, so it is meant to be called once per
    // request.
    SetResDuplicateReport& SetFormation(const std::vector<int32_t>& heroes) {
        return Append(m_request.Formation, heroes);
    }
};

struct GetResDuplicateReport
    : NetRequest<GetResDuplicateReport, C2SGetResDuplicateReportReq, S2CGetResDuplicateReportAck> {
    GetResDuplicateReport& SetChapterId(int chapterId) { return Set(m_request.ChapterId, chapterId); }
};

struct DuplicateCaptureSuccess
    : NetRequest<DuplicateCaptureSuccess, C2SDuplicateCaptureSuccessReq, S2CDuplicateCaptureSuccessAck> {
    // The message spells this field DupliteId, unlike DuplicateId in the stage battle requests.
    DuplicateCaptureSuccess& SetDuplicateId(int duplicateId) { return Set(m_request.DupliteId, duplicateId); }
};

// Both values are needed twice: the server is told them, and OnSuccess uses them to mark the
// reward in the player model.
struct NetChapterReward : NetRequest<NetChapterReward, C2SChapterRewardReq, S2CChapterRewardAck> {
    NetChapterReward(int chapterId, int index) : NetRequest({.ChapterId = chapterId, .RewardIndex = index}) {}
    void OnSuccess(const Reply& reply);
};

struct NetFormationSetReq : NetRequest<NetFormationSetReq, C2SFormationSetReq, S2CFormationSetAck> {
    // Returns nothing, so it can't be chained. One request may carry several lineups; a slot that
    // is added twice stays in the list twice, and OnSuccess applies the entries in the order in
    // which they were added.
    void AddFormation(int slot, const std::vector<int32_t>& heroIndexs) {
        m_request.Infos.push_back({.HeroIndexs = heroIndexs, .Slot = slot});
    }
    void OnSuccess(const Reply& reply);
};

struct NetBuyEnergy : NetRequest<NetBuyEnergy, C2SBuyEnergyReq, S2CBuyEnergyAck> {
    // The purchase may have gone through although its reply was lost. The queue therefore lets
    // such a request fail after a reconnection, where it would send another one again.
    bool Costs() const { return true; }
    void OnSuccess(const Reply& reply);
};

// --- Idle rewards: what there is so far, taking it, and two hours of it at once

struct PlayerHangUpDrop : NetRequest<PlayerHangUpDrop, C2SPlayerHangUpDropReq, S2CPlayerHangUpDropAck> {
    void OnSuccess(const Reply& reply);
};

struct PlayerHangUpDropPick
    : NetRequest<PlayerHangUpDropPick, C2SPlayerHangUpDropPickReq, S2CPlayerHangUpDropPickAck> {
    void OnSuccess(const Reply& reply);
};

struct PlayerHangUpFastGet
    : NetRequest<PlayerHangUpFastGet, C2SPlayerHangUpFastGetReq, S2CPlayerHangUpFastGetAck> {
    // The server keeps count of these, as ReceivedCount in the reply shows, so a repeat might use
    // up one more.
    bool Costs() const { return true; }
    void OnSuccess(const Reply& reply);
};

struct PlayerHangUpFastInfo
    : NetRequest<PlayerHangUpFastInfo, C2SPlayerHangUpFastInfoReq, S2CPlayerHangUpFastInfoAck> {
    // Brings the player model the count alone; the refresh time comes with PlayerHangUpFastGet.
    void OnSuccess(const Reply& reply);
};

// --- Arena

struct PvpBattleBegin
    : NetRequest<PvpBattleBegin, C2SPvpBattleBeginReq, S2CPvpBattleBeginAck, &S2CPvpBattleBeginAck::Changes> {
    explicit PvpBattleBegin(PvpType type) : NetRequest({.Type = type}) {}
    PvpBattleBegin& SetTargetPlayerId(const std::string& id) { return Set(m_request.TragetPlayerId, id); }
    // Each of the three lists has its own field in the message, and each setter fills just one of
    // them. In spite of their names they append.
    PvpBattleBegin& SetHeroIndexs(const std::vector<int32_t>& heroes) {
        return Append(m_request.HeroIndexs, heroes);
    }
    PvpBattleBegin& SetHeroIndexs2(const std::vector<int32_t>& heroes) {
        return Append(m_request.HeroIndexs2, heroes);
    }
    PvpBattleBegin& SetHeroIndexs3(const std::vector<int32_t>& heroes) {
        return Append(m_request.HeroIndexs3, heroes);
    }
    // The place on the ladder. No field of the message tells it.
    PvpBattleBegin& SetPosId(int /*posId*/) { return *this; }
};

// Is filled in much like MissionBattleEnd, but its OnSuccess takes over items and rank whether the
// battle was won or lost.
struct PvpBattleEnd : NetRequest<PvpBattleEnd, C2SPvpBattleEndReq, S2CPvpBattleEndAck> {
    explicit PvpBattleEnd(const std::string& battleToken) : NetRequest({.BattleToken = battleToken}) {}
    PvpBattleEnd& SetType(PvpType type) { return Set(m_request.Type, type); }
    PvpBattleEnd& SetTargetPlayerId(const std::string& id) { return Set(m_request.TragetPlayerId, id); }
    PvpBattleEnd& SetResult(bool isWin) { return Set(m_request.IsWin, isWin); }
    PvpBattleEnd& SetIsQuit(bool isQuit) { return Set(m_request.IsQuit, isQuit); }
    PvpBattleEnd& SetTimes(int times) { return Set(m_request.Times, times); }
    PvpBattleEnd& SetReport(const Codec::Bytes& report) { return Set(m_request.BattleReport, report); }
    PvpBattleEnd& SetNotIntercepted(int count) { return Set(m_request.NotIntercepted, count); }
    // The stage of the ladder that it was fought for. The server isn't told.
    PvpBattleEnd& SetReplayPos(int duplicateId) { return Set(m_place, duplicateId); }
    void OnSuccess(const Reply& reply);

private:
    // Stays 0 unless SetReplayPos is called, and OnSuccess then leaves the stages alone.
    int m_place = 0;
};

struct PvpBattleList : NetRequest<PvpBattleList, C2SPvpBattleListReq, S2CPvpBattleListAck> {
    explicit PvpBattleList(PvpType type) : NetRequest({.Type = type}) {}
};

struct PvpBuyChallengeNum : NetRequest<PvpBuyChallengeNum, C2SPvpBuyChllengeNumReq, S2CPvpBuyChllengeNumAck,
                                       &S2CPvpBuyChllengeNumAck::Changes> {
    bool Costs() const { return true; }
    explicit PvpBuyChallengeNum(int buyNum) : NetRequest({.Number = buyNum}) {}
};

struct PvpDefendFormation
    : NetRequest<PvpDefendFormation, C2SPvpDefendFormationReq, S2CPvpPvpDefendFormationAck> {
    // OnSuccess copies this list into the player model as the new defence, so it should hold the
    // whole lineup and not just what changed.
    PvpDefendFormation& SetFormation(const std::vector<int32_t>& heroes) {
        return Append(m_request.HeroIndexs, heroes);
    }
    void OnSuccess(const Reply& reply);
};

struct PvpDefendFormationGet
    : NetRequest<PvpDefendFormationGet, C2SPvpDefendFormationGetReq, S2CPvpPvpDefendFormationGetAck> {
    PvpDefendFormationGet& SetPlayerId(const std::string& playerId) {
        return Set(m_request.PlayerId, playerId);
    }
};

struct PvpGetRivals
    : NetRequest<PvpGetRivals, C2SPvpGetRivalsReq, S2CPvpGetRivalsAck, &S2CPvpGetRivalsAck::Changes> {
    PvpGetRivals(PvpType type, bool isRefresh) : NetRequest({.Type = type, .IsRefresh = isRefresh}) {}
    // Depends on what is asked: a plain look at the rivals, with isRefresh false, may be sent
    // again after a reconnection, while a refresh fails instead.
    bool Costs() const { return m_request.IsRefresh; }
};

// There is nothing to fill in, so the base with its two message types is enough.
struct PvpInfo : NetRequest<PvpInfo, C2SPvpInfoReq, S2CPvpInfoAck> {};

// Its request message is also where PvpType is defined, which the other arena requests here share.
struct PvpWorldRanking : NetRequest<PvpWorldRanking, C2SPvpWroldRankingReq, S2CPvpWroldRankingAck> {
    explicit PvpWorldRanking(PvpType type) : NetRequest({.Type = type}) {}
};

// --- Maze, tower, survival

struct MazeInfo : NetRequest<MazeInfo, C2SMazeInfoReq, S2CMazeInfoAck> {};
struct MazeOpen : NetRequest<MazeOpen, C2SMazeOpenReq, S2CMazeOpenReqAck> {};

struct MazeRefreshDebuff : NetRequest<MazeRefreshDebuff, C2SMazeRefreshDebuffReq, S2CMazeRefreshDebuffAck,
                                      &S2CMazeRefreshDebuffAck::Changes> {
    // A second refresh could be charged again, so the queue doesn't repeat this one.
    bool Costs() const { return true; }
    MazeRefreshDebuff& SetId(int id) { return Set(m_request.Id, id); }
};

struct MazeRoundReward : NetRequest<MazeRoundReward, C2SMazeRoundRewardReq, S2CMazeRoundRewardAck,
                                    &S2CMazeRoundRewardAck::Changes> {
    // The round belongs to the request alone; what the reward brings is in the reply's Changes,
    // named above as the last template argument.
    MazeRoundReward& SetRound(int round) { return Set(m_request.Round, round); }
};

struct MazeSelectBuff : NetRequest<MazeSelectBuff, C2SMazeSelectBuffReq, S2CMazeSelectBuffAck> {
    MazeSelectBuff& SetId(int id) { return Set(m_request.Id, id); }
    MazeSelectBuff& SetBuffIndex(int buffIndex) { return Set(m_request.BuffIndex, buffIndex); }
};

struct TowerDulicateRankings
    : NetRequest<TowerDulicateRankings, C2STowerDulicateRankingsReq, S2CTowerDulicateRankingsAck> {};

struct SurvivalDulicateInfo
    : NetRequest<SurvivalDulicateInfo, C2SSurvivalDulicateInfoReq, S2CSurvivalDulicateInfoAck> {};

// Needs no OnSuccess, because the reply's item changes are named as the last template argument.
struct SurvivalDulicateTaskPick
    : NetRequest<SurvivalDulicateTaskPick, C2SSurvivalDulicateTaskPickReq, S2CSurvivalDulicateTaskPickAck,
                 &S2CSurvivalDulicateTaskPickAck::Changes> {
    SurvivalDulicateTaskPick& SetId(int id) { return Set(m_request.Id, id); }
};

}  // namespace VelmorGames::Network
