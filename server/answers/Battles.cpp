/*
 * Answers the player's requests about fighting: starting and ending battles, the rewards and
 * rankings that follow from them, buying energy and keeping lineups. A battle takes two requests.
 * BeginBattle checks everything and leaves a token and the stage in the player's state, and
 * EndBattle hands the result to Settle, which accepts it only for that token and stage. Settle
 * then writes the stars into m_stages, which the chapter rewards and the tower rankings read
 * later, and the survival records, which the survival rewards read. The handlers reach the rest of
 * the server only through the list at the end.
 */
#include "protocol/battle.h"

#include <algorithm>
#include <set>
#include <utility>

#include "protocol/formation.h"
#include "protocol/heroes.h"
#include "protocol/modes.h"
#include "server/Answers.h"
#include "server/Friends.h"
#include "server/Neighbours.h"
#include "server/Records.h"
#include "server/answers/Arena.h"
#include "server/answers/Maze.h"

namespace VelmorGames::LocalServer {

using namespace Protocol;

namespace {

using Stage = Template::DuplicateTemplate;

constexpr int32_t BEST = 3;                      // stars
constexpr int32_t MOST_BOXES = 20;               // treasures of one kind in one battle
constexpr int32_t KEPT_IN_BATTLE = 10;           // a treasure's reward of this type never leaves it
constexpr const char* BATTLE_TOKEN = "battle-";  // the arena's have another one, and other answers

// A stage without predecessors is open from the start, since all_of holds for an empty list.
bool IsOpen(const Game& game, const Stage& stage) {
    return std::ranges::all_of(stage.PreDuplicates, [&game](int32_t before) { return game.HasWon(before); });
}

// Borrowed heroes have no index of their own. They are numbered downwards from FIRST_BORROWED in
// the order of m_borrowed, and only those with the status Borrowed use up a number. With entries
// Borrowed, other, Borrowed, the third one answers to FIRST_BORROWED - 1.
std::optional<Hero> BorrowedFighter(const Game& game, int32_t index) {
    int32_t next = FIRST_BORROWED;
    for (const BorrowHeroItemProto& one : game.m_player.m_borrowed) {
        // The order of the two conditions matters: next is lowered only when the status fits, so
        // skipped entries leave no gap in the numbers.
        if (one.Status != BorrowHeroItemProto::StatusCode::Borrowed || next-- != index) continue;
        Hero hero = HeroOf(*one.HeroSummary);
        hero.m_index = index;
        return hero;
    }
    return std::nullopt;
}

// All refusals come before the first change to the player's state, so a refused start leaves an
// earlier battle and the uses of borrowed heroes as they were. A successful start replaces the
// token, and after that the earlier battle can no longer be settled.
S2CDuplicateBattleBeginAck BeginBattle(Game& game, const C2SDuplicateBattleBeginReq& request) {
    using Code = S2CDuplicateBattleBeginAck::ResultCode;
    const Stage* const stage = game.m_tables.m_stages.Find(request.DuplicateId);
    if (!stage) return {.Code = Code::Error};
    if (stage->Type == MissionTypeEnum::Maze && game.m_player.m_maze.EndTime <= game.Now())
        return {.Code = Code::BattleTimeout};
    // A maze stage is open when the player's maze has a room for it; the predecessors count for
    // the other types only.
    if (stage->Type == MissionTypeEnum::Maze ? !FindMazeRoom(game, stage->ID) : !IsOpen(game, *stage)) {
        return {.Code = Code::NotOpen};
    }
    // Borrowed heroes go into each maze once.
    auto& borrowedInMaze = game.m_player.m_maze.UsedBottowHeroIndexs;
    const bool isBorrowedInMaze = stage->Type == MissionTypeEnum::Maze && request.BorrowHeroIndex;
    // Has to be found out before m_begunBattle is overwritten below. A start told again skips the
    // limits for borrowed heroes and isn't counted a second time; otherwise the player would be
    // refused because of their own first try.
    const bool isAgain = IsBegunAgain(game.m_player, request);
    if (isBorrowedInMaze && !isAgain && std::ranges::count(borrowedInMaze, request.BorrowHeroIndex))
        return {.Code = Code::HasChallenged};
    // Only the Teach stages may begin without a hero of the player's own; a borrowed one alone
    // isn't enough elsewhere.
    if (request.HeroIndexs.empty() && stage->Type != MissionTypeEnum::Teach) return {.Code = Code::HerosOut};
    // The comparison adds one for a borrowed hero: four own heroes and a borrowed one make five,
    // which still fits a CandidateHero of 5. The types differ in sign, hence cmp_greater.
    const size_t fighters = request.HeroIndexs.size() + (request.BorrowHeroIndex != 0);
    if (std::cmp_greater(fighters, stage->CandidateHero)) return {.Code = Code::HeroLimit};
    S2CDuplicateBattleBeginAck reply;
    for (const int32_t index : request.HeroIndexs) {
        const Hero* const hero = game.FindHero(index);
        // An unknown hero and one named twice are refused alike.
        if (!hero || std::ranges::count(request.HeroIndexs, index) > 1) return {.Code = Code::HerosOut};
        reply.HeroInfos.push_back(FighterRecord(game, *hero));
    }
    const std::optional<Hero> borrowed = BorrowedFighter(game, request.BorrowHeroIndex);
    if (request.BorrowHeroIndex != 0 && !borrowed) return {.Code = Code::HerosOut};
    // Elsewhere one of them helps once a week.
    const bool isHelping = borrowed && !isAgain && !isBorrowedInMaze;
    // Supplies and the other stages have separate counts, so a borrowed hero can help once a week
    // in each of the two.
    const Deed help =
        stage->Type == MissionTypeEnum::Resource ? Deed::BorrowedForSupplies : Deed::BorrowedForStage;
    if (isHelping && game.DeedsThisWeek(help) > 0) return {.Code = Code::HasChallenged};
    // Energy is only looked at here. Settle spends it, and only for a victory, so a lost or
    // abandoned battle costs none.
    if (stage->Energy && game.Count(ENERGY) < stage->Energy->Count) return {.Code = Code::NotEnough};
    if (isBorrowedInMaze && !isAgain) borrowedInMaze.push_back(request.BorrowHeroIndex);
    if (borrowed) {
        reply.HeroInfos.push_back(FighterRecord(game, *borrowed));
        reply.HeroInfos.back().IsHire = true;
        if (isHelping) game.CountDeed(help);
        // Sent after the use has been noted above, so that the news is built from the new state.
        game.Push(BorrowedHeroes(game));
    }
    // The request is kept so that IsBegunAgain can recognise it when it comes again.
    game.m_player.m_begunBattle = PackBeginning(request);
    game.m_player.m_battleStage = stage->ID;
    // m_lastIndex is raised for each token, so two battles of a player don't share one.
    game.m_player.m_battleToken = reply.BattleToken =
        BATTLE_TOKEN + std::to_string(++game.m_player.m_lastIndex);
    reply.Code = Code::Success;
    return reply;
}

// Three stars less one for each that wasn't intercepted, but a victory keeps at least one: 0
// missed give 3 stars, 1 gives 2, and 2 or 7 give 1. Zero stars therefore mean no victory, which
// GiveRewards relies on.
int32_t StarsFor(const Stage& stage, const C2SDuplicateBattleEndReq& battle) {
    if (!battle.IsWin) return 0;
    if (stage.Type == MissionTypeEnum::Pounce) return 1;
    return BEST - std::clamp(battle.NotIntercepted, 0, BEST - 1);
}

// The counts come from the request and are limited here: only the first entry of each treasure id
// counts, with 0 to MOST_BOXES boxes. For a reward of 2 per box, 35 boxes bring 40.
void GiveTreasures(Game& game, const C2SDuplicateBattleEndReq& battle, Changes& changes) {
    std::set<int32_t> kinds;
    for (const auto& box : battle.TreasureBoxs) {
        const auto* const treasure = game.m_tables.m_treasures.Find(box.Id);
        if (!treasure || !kinds.insert(box.Id).second) continue;
        for (const auto& reward : treasure->Rewards) {
            if (reward.Type == KEPT_IN_BATTLE) continue;
            game.Give(reward.Type, reward.Id, reward.Num * std::clamp(box.Count, 0, MOST_BOXES), changes);
        }
    }
}

// Supplies are there for every victory, all else for the first one, and some for the first one with three
// stars.
void GiveRewards(Game& game, const Stage& stage, int32_t starsBefore, int32_t stars, Changes& changes) {
    // starsBefore must be the best result before this battle. Going from 1 star to 3 on an
    // ordinary stage brings only the additional bonus; a further victory with 3 stars on a supply
    // stage brings the bonus and the random rewards, but not the additional one.
    if (starsBefore == 0 || stage.Type == MissionTypeEnum::Resource) {
        game.GiveAll(stage.Bonuss, changes);
        for (const auto& reward : stage.RandomRewardss) {
            // Each random reward is drawn on its own, with Rate as its share of WHOLE, so one
            // victory can bring several of them or none.
            if (game.Random(WHOLE) < reward.Rate) game.Give(reward.Type, reward.Id, reward.Num, changes);
        }
    }
    if (starsBefore < BEST && stars >= BEST) game.GiveAll(stage.AdditionalBonuss, changes);
}

// Keeps the best of all tries: a worse battle neither lowers WipeNumber nor takes back IsWin. The
// rewards already fetched stay in the same record.
void KeepSurvivalRecord(Game& game, const C2SDuplicateBattleEndReq& battle) {
    auto& records = game.m_player.m_survival;
    auto record = std::ranges::find(records, battle.DuplicateId, &SurvivalDulicateItemProto::DulicateId);
    if (record == records.end()) record = records.insert(record, {.DulicateId = battle.DuplicateId});
    record->WipeNumber = std::max(record->WipeNumber, battle.WipeNumber);
    record->IsWin = record->IsWin || battle.IsWin;
}

// Judges the result of the running battle and gives what it earns. A wrong token or stage changes
// nothing, so the running battle can still be ended properly.
S2CDuplicateBattleEndAck Settle(Game& game, const C2SDuplicateBattleEndReq& request) {
    using Code = S2CDuplicateBattleBeginAck::ResultCode;
    PlayerState& player = game.m_player;
    S2CDuplicateBattleEndAck reply{.BattleToken = request.BattleToken};
    const Stage* const stage = game.m_tables.m_stages.Find(request.DuplicateId);
    // Each battle ends once, and on the stage where it began.
    if (!stage || player.m_battleToken.empty() || player.m_battleToken != request.BattleToken ||
        player.m_battleStage != request.DuplicateId) {
        reply.Code = Code::BattleTimeout;
        return reply;
    }
    // From here on the battle is over, whatever the answer. EndBattle takes the empty token as the
    // sign that this answer has to be kept.
    player.m_battleToken.clear();
    reply.Code = Code::Success;
    // Stands before the check for victory because waves survived in a lost battle count, too.
    if (stage->Type == MissionTypeEnum::Survival) KeepSurvivalRecord(game, request);
    StageResult& result = player.m_stages[stage->ID];  // also without a star
    if (!request.IsWin || request.IsQuit) return reply;
    // If the energy has run out since the start, the battle is over without stars or rewards.
    if (stage->Energy && !game.SpendEnergy(stage->Energy->Count)) {
        reply.Code = Code::NotEnough;
        return reply;
    }

    reply.IsWin = true;
    reply.Star = StarsFor(*stage, request);
    game.CountDeed(Deed::BattleWon);
    GiveTreasures(game, request, reply.Changes);
    if (stage->Type == MissionTypeEnum::Maze) {
        // The maze does its own bookkeeping: its victories leave m_stars and m_times alone, and no
        // report is kept.
        WinMazeRoom(game, stage->ID, reply.Star, reply.Changes);
        return reply;
    }
    // Must come before the stars are raised in the next step. Afterwards a first victory would
    // look like a repeated one and its bonus would be lost.
    GiveRewards(game, *stage, result.m_stars, reply.Star, reply.Changes);
    result.m_stars = std::max(result.m_stars, reply.Star);
    ++result.m_times;
    if (request.BattleReport && !request.BattleReport->empty()) {
        KeepReport(game, request.BattleToken, {.BattleReport = request.BattleReport});
    }
    return reply;
}

// Who didn't hear the answer tells the result again, and hears the same.
S2CDuplicateBattleEndAck EndBattle(Game& game, const C2SDuplicateBattleEndReq& request) {
    PlayerState& player = game.m_player;
    // The prefix makes sure that the kept answer is of the type unpacked here, since battles of
    // the arena are answered otherwise.
    if (request.BattleToken.starts_with(BATTLE_TOKEN) && player.m_endedBattle == request.BattleToken) {
        const auto answer = Unpack<S2CDuplicateBattleEndAck>(player.m_battleAnswer);
        game.TakeBack(answer.Changes);
        return answer;
    }
    // Read before Settle, which clears the token. The check for an empty one is needed because an
    // empty token in the request would equal the cleared one and overwrite the kept answer.
    const bool isUnderWay = !request.BattleToken.empty() && player.m_battleToken == request.BattleToken;
    S2CDuplicateBattleEndAck reply = Settle(game, request);
    if (isUnderWay && player.m_battleToken.empty()) {
        player.m_endedBattle = request.BattleToken;
        player.m_battleAnswer = Pack(reply);
    }
    return reply;
}

// Who has won here before: the neighbours that have come so far.
S2CDuplicateCaptureSuccessAck TellWinners(Game& game, const C2SDuplicateCaptureSuccessReq& request) {
    S2CDuplicateCaptureSuccessAck reply{.Code = S2CDuplicateCaptureSuccessAck::ResultCode::Success};
    const auto* const stage = game.m_tables.m_stages.Find(request.DupliteId);
    for (const Neighbour& neighbour : Neighbours(game)) {
        // The condition of the choice is the whole "stage && Tower" part, so an unknown stage is
        // compared with m_stage. Floors and stages are compared with the requested id, which works
        // because progress is kept as a stage id as well.
        if ((stage && stage->Type == MissionTypeEnum::Tower ? neighbour.m_floor : neighbour.m_stage) <
            request.DupliteId)
            continue;
        CapturePlayerSuccessProto& winner = reply.DuplicateCaptureInfos.emplace_back();
        winner.Player = Summary(game, neighbour);
        // The time is derived from the level: a neighbour of level 20 took 90 + 60 = 150.
        winner.PassTime = 90 + neighbour.m_level * 3;
        winner.CombatValue = PowerOf(game, neighbour);
        winner.PlayerLevel = neighbour.m_level;
        for (const auto& hero : neighbour.m_heroes)
            winner.HeroInfos.push_back({.HeroId = hero.HeroId, .Quality = hero.Quality, .Level = hero.Level});
    }
    if (!reply.DuplicateCaptureInfos.empty())
        reply.FristDuplicateCaptureInfo = reply.DuplicateCaptureInfos.front();
    return reply;
}

// Rewards are reached by the sum of the best stars on all stages of the chapter. With 3, 2 and 0
// stars, a reward for 5 can be fetched and one for 6 can't. Each index is paid once.
S2CChapterRewardAck FetchChapterReward(Game& game, const C2SChapterRewardReq& request) {
    using Code = S2CChapterRewardAck::ResultCode;
    const auto* const chapter = game.m_tables.m_chapters.Find(request.ChapterId);
    // The index comes from the request and is used to reach into Bonuss, so both ends are checked
    // before the conversion to size_t.
    if (!chapter || request.RewardIndex < 0 || request.RewardIndex >= int32_t(chapter->Bonuss.size())) {
        return {.Code = Code::NotReward};
    }
    const auto& reward = chapter->Bonuss[size_t(request.RewardIndex)];
    int32_t stars = 0;
    for (const auto& [id, result] : game.m_player.m_stages) {
        const Stage* const stage = game.m_tables.m_stages.Find(id);
        if (stage && stage->Chapter == request.ChapterId) stars += result.m_stars;
    }
    if (stars < reward.Star) return {.Code = Code::NotEnough};
    std::vector<int32_t>& fetched = game.m_player.m_chapterRewards[request.ChapterId];
    if (std::ranges::count(fetched, request.RewardIndex)) return {.Code = Code::Picked};
    fetched.push_back(request.RewardIndex);
    S2CChapterRewardAck reply{.Code = Code::Success};
    game.GiveItem(reward.Id, reward.Num, reply.Changes);
    return reply;
}

// --- Supplies are fought again from the report of an earlier victory.

S2CSetResDuplicateReportAck KeepSupplyReport(Game& game, const C2SSetResDuplicateReportReq& request) {
    using Code = S2CSetResDuplicateReportAck::ResultCode;
    if (!game.m_tables.m_chapters.Find(request.ChapterId) || !request.Report) return {.Code = Code::Error};
    // The whole request is packed, so the formation is kept along with the report. There is one
    // per chapter, and a newer one replaces it.
    game.m_player.m_supplyReports[request.ChapterId] = Pack(request);
    return {.Code = Code::Success};
}

S2CGetResDuplicateReportAck TellSupplyReport(Game& game, const C2SGetResDuplicateReportReq& request) {
    using Code = S2CGetResDuplicateReportAck::ResultCode;
    const auto place = game.m_player.m_supplyReports.find(request.ChapterId);
    if (place == game.m_player.m_supplyReports.end()) return {.Code = Code::NotExists};
    const auto kept = Unpack<C2SSetResDuplicateReportReq>(place->second);
    return {.Code = Code::Success, .Report = kept.Report, .Formation = kept.Formation};
}

// Half the limit for a fixed price: with a limit of 120, a purchase brings 60. The answer starts
// out with the current energy, so that refusals tell it as well.
S2CBuyEnergyAck BuyEnergy(Game& game, const C2SBuyEnergyReq&) {
    using Code = S2CBuyEnergyAck::ResultCode;
    constexpr int32_t PRICE = 50, MOST_A_DAY = 5;
    S2CBuyEnergyAck reply{.Energy = int32_t(game.Count(ENERGY))};
    S2CItemsChangeNtf notice;
    if (game.Count(ENERGY) >= game.EnergyLimit()) {
        reply.Code = Code::IsFull;
    } else if (game.DeedsToday(Deed::EnergyPurchase) >= MOST_A_DAY) {
        reply.Code = Code::BuyLimit;
    } else if (!game.Pay(GEMS, PRICE, notice.Changes)) {
        // Pay stands last because it takes the gems: a purchase refused for full energy or for the
        // daily limit costs nothing.
        reply.Code = Code::NotEnough;
    } else {
        game.CountDeed(Deed::EnergyPurchase);
        game.GiveItem(ENERGY, game.EnergyLimit() / 2, notice.Changes);
        game.Push(notice);
        reply.Energy = int32_t(game.Count(ENERGY));
        reply.Code = Code::Success;
    }
    return reply;
}

// --- Survival and tower

S2CSurvivalDulicateInfoAck TellSurvival(Game& game, const C2SSurvivalDulicateInfoReq&) {
    return {.Infos = game.m_player.m_survival};
}

S2CSurvivalDulicateTaskPickAck FetchSurvivalReward(Game& game,
                                                   const C2SSurvivalDulicateTaskPickReq& request) {
    using Code = S2CSurvivalDulicateTaskPickAck::ResultCode;
    const auto* const task = game.m_tables.m_survivalTasks.Find(request.Id);
    if (!task) return {.Code = Code::Error};
    auto& records = game.m_player.m_survival;
    const auto record = std::ranges::find(records, task->DulicateId, &SurvivalDulicateItemProto::DulicateId);
    // Without a record the player hasn't ended a battle on that stage yet, which counts as too few
    // waves.
    if (record == records.end() || record->WipeNumber < task->Wipe) return {.Code = Code::NotEnough};
    if (std::ranges::count(record->RewardPickedIds, task->Id)) return {.Code = Code::IsAlreadyPick};
    record->RewardPickedIds.push_back(task->Id);
    S2CSurvivalDulicateTaskPickAck reply{.Code = Code::Success};
    game.GiveAll(task->Rewardss, reply.Changes);
    return reply;
}

S2CTowerDulicateRankingsAck TellTowerRankings(Game& game, const C2STowerDulicateRankingsReq&) {
    int32_t ownFloor = 0;
    for (const auto& [id, result] : game.m_player.m_stages) {
        const Stage* const stage = game.m_tables.m_stages.Find(id);
        // The last match stays, so this is the highest floor as long as m_stages is walked in
        // rising order of ids. Floors without a star don't count.
        if (stage && stage->Type == MissionTypeEnum::Tower && result.m_stars > 0) ownFloor = id;
    }
    S2CTowerDulicateRankingsAck reply;
    for (const Neighbour& neighbour : Neighbours(game)) {
        reply.Rankings.push_back({.SummaryInfo = Summary(game, neighbour),
                                  .Value = neighbour.m_floor,
                                  .LastUpdate = game.m_player.m_createTime});
    }
    if (ownFloor) {
        // Nobody has written down when: without a day none is told.
        reply.Rankings.push_back({.SummaryInfo = Summary(game), .Value = ownFloor});
    }
    // The sort is stable and the player was added last, so at equal floors the player stands
    // behind the neighbours: with 12 and 9 for them and 12 for the player, the player is second.
    std::ranges::stable_sort(reply.Rankings, std::greater(), &RankingItemProto::Value);
    for (size_t i = 0; i < reply.Rankings.size(); ++i) {
        reply.Rankings[i].Ranking = int32_t(i) + 1;
        // MyRank is set only if the player has a row, which takes at least one floor won.
        if (reply.Rankings[i].SummaryInfo->PlayerId == game.m_player.m_id) reply.MyRank = int32_t(i) + 1;
    }
    return reply;
}

// --- Lineups

S2CFormationSetAck KeepFormations(Game& game, const C2SFormationSetReq& request) {
    using Code = S2CFormationSetAck::ResultCode;
    const auto& limits = game.m_tables.m_global.FormationCount;
    // All lineups are checked before the first is stored, so one bad lineup leaves the kept ones
    // untouched. Slots run from 0 up to and including the limit, which is 10 if the tables set
    // none.
    for (const FormationInfoProto& formation : request.Infos) {
        if (formation.Slot < 0 || formation.Slot > (limits ? limits->Max : 10))
            return {.Code = Code::SlotOut};
        if (!game.IsLineup(formation.HeroIndexs)) return {.Code = Code::Error};
    }
    for (const FormationInfoProto& formation : request.Infos) {
        auto& kept = game.m_player.m_formations;
        // A slot already in use is overwritten, a new one is appended. If the request names a slot
        // twice, the later lineup stays.
        const auto place = std::ranges::find(kept, formation.Slot, &FormationInfoProto::Slot);
        (place == kept.end() ? kept.emplace_back() : *place) = formation;
    }
    return {.Code = Code::Success};
}

S2CFormationInfosAck TellFormations(Game& game, const C2SFormationInfosReq&) {
    return {.Infos = game.m_player.m_formations};
}

}  // namespace

// The handlers are local to this file, so a new one is reached only once it stands in this list.
std::vector<Answer> BattleAnswers() {
    return {BeginBattle,        EndBattle,        TellWinners,
            FetchChapterReward, KeepSupplyReport, TellSupplyReport,
            BuyEnergy,          TellSurvival,     Collects(FetchSurvivalReward),
            TellTowerRankings,  KeepFormations,   TellFormations};
}

}  // namespace VelmorGames::LocalServer
