/*
 * Runs the arena, in which the player fights computer-made neighbours for score, and alone for
 * places. BeginDuel checks the fighters, takes the price and leaves a token with the player;
 * EndDuel accepts a result only for that token, has Settle book it and keeps the answer for a
 * repeated request. Ranks aren't stored but counted from the scores each time. The list of battles
 * also tells whether the player takes part in the season, so filling and clearing it decides about
 * rank and rewards. AttackDefenders and RewardArenaRank work without a request: the first lets a
 * rival attack, the second sends the daily and seasonal rewards and begins the new season.
 */
#include "server/answers/Arena.h"

#include <algorithm>

#include "protocol/arena.h"
#include "server/Answers.h"
#include "server/Neighbours.h"
#include "server/Records.h"
#include "server/answers/Heroes.h"
#include "server/answers/Mail.h"
#include "server/answers/MindLink.h"

namespace VelmorGames::LocalServer {

using namespace Protocol;

namespace {

constexpr size_t OFFERED_RIVALS = 4, KEPT_BATTLES = 20, MOST_FIGHTERS = 8;
constexpr int32_t COMMON_ARENA = 0;            // as a reward's type
constexpr const char* ARENA_TOKEN = "arena-";  // stages have another one, and other answers
constexpr int32_t WIN_SCORE = 25, LOSS_SCORE = 15;

// One more than the number of neighbours with a higher score, so equals share a rank: among 1200,
// 1100 and 1100 both of the last are second. The player isn't counted here; InfoOf adds him.
int32_t RankOf(const Game& game, int32_t score) {
    const auto neighbours = Neighbours(game);
    return 1 + int32_t(std::ranges::count_if(
                   neighbours, [score](const Neighbour& one) { return one.m_arenaScore > score; }));
}

// Whoever hasn't fought in this season has no rank, and none of its rewards.
bool IsRanked(const Game& game) {
    // CountBattle fills this list and RewardArenaRank empties it with the season. As rivals attack
    // only ranked players, the first battle of a season is the player's own.
    return !game.m_player.m_arenaBattles.empty();
}
PvpPlayerRankProto OwnRank(const Game& game) {
    const int32_t score = game.m_player.m_arenaScore;
    return {.Rank = IsRanked(game) ? RankOf(game, score) : 0, .Score = score};
}

PvpPlayerInfoProto InfoOf(const Game& game, const Neighbour& neighbour) {
    // A ranked player with more score pushes the neighbour down by one. With neighbours at 1200
    // and 1100 and the player at 1150, the second neighbour becomes third and the player is
    // second.
    const bool isBehindPlayer = IsRanked(game) && game.m_player.m_arenaScore > neighbour.m_arenaScore;
    const int32_t rank = RankOf(game, neighbour.m_arenaScore) + isBehindPlayer;
    return {.PlayerSummary = Summary(game, neighbour),
            .PlayerRank = PvpPlayerRankProto{.Rank = rank, .Score = neighbour.m_arenaScore}};
}

S2CPvpInfoAck TellArena(Game& game, const C2SPvpInfoReq&) {
    return {.Normal = OwnRank(game),
            .NormalFreeRefreshCount = game.DeedsToday(Deed::ArenaRefresh),
            .NormalChallageCount = game.DeedsToday(Deed::ArenaChallenge),
            .NormalSeasonEndTime = SeasonEnd(game)};
}

S2CPvpWroldRankingAck TellRankings(Game& game, const C2SPvpWroldRankingReq&) {
    S2CPvpWroldRankingAck reply;
    for (const Neighbour& neighbour : Neighbours(game))
        reply.Rankings.push_back(InfoOf(game, neighbour));
    if (IsRanked(game))
        reply.Rankings.push_back({.PlayerSummary = Summary(game), .PlayerRank = OwnRank(game)});
    // Stable, so that among equal ranks the neighbours stay before the player, who was added last.
    std::ranges::stable_sort(reply.Rankings, {},
                             [](const PvpPlayerInfoProto& one) { return one.PlayerRank->Rank; });
    return reply;
}

// Those next to the player's own score first.
std::vector<Neighbour> Rivals(const Game& game) {
    // The order stays the same as long as the scores do, which lets OfferRivals move through it
    // from one refresh to the next.
    std::vector<Neighbour> neighbours = Neighbours(game);
    std::ranges::stable_sort(neighbours, {}, [&game](const Neighbour& one) {
        return std::abs(one.m_arenaScore - game.m_player.m_arenaScore);
    });
    return neighbours;
}

// Each refresh offers others.
S2CPvpGetRivalsAck OfferRivals(Game& game, const C2SPvpGetRivalsReq& request) {
    using Code = S2CPvpGetRivalsAck::ResultCode;
    S2CPvpGetRivalsAck reply;
    if (request.IsRefresh) {
        const auto& settings = game.m_tables.m_global.PvpSetting;
        // With three free refreshes the counts 0, 1 and 2 pass and the fourth refresh is paid.
        // Without settings none is free, but the price is 0.
        const bool isFree = game.DeedsToday(Deed::ArenaRefresh) < (settings ? settings->FreeRefresh : 0);
        if (!isFree && !game.Pay(GEMS, settings ? settings->RefreshCost : 0, reply.Changes)) {
            return {.Code = Code::NotEnough, .FreeRefreshTimes = game.DeedsToday(Deed::ArenaRefresh)};
        }
        // Counted after the payment, since a refused refresh must not move the offer on; paid ones
        // count as well.
        game.CountDeed(Deed::ArenaRefresh);
    }
    const std::vector<Neighbour> neighbours = Rivals(game);
    // Each refresh of the day moves on by four and wraps around at the end: with ten neighbours,
    // the second refresh begins at 8 and offers numbers 8, 9, 0 and 1.
    const size_t first = size_t(game.DeedsToday(Deed::ArenaRefresh)) * OFFERED_RIVALS;
    // With fewer than four neighbours nobody is offered twice, and with none the loop isn't
    // entered, so there is no division by zero.
    for (size_t i = 0; i < std::min(OFFERED_RIVALS, neighbours.size()); ++i) {
        const Neighbour& rival = neighbours[(first + i) % neighbours.size()];
        reply.Rivals.push_back({.PlayerInfo = InfoOf(game, rival), .DefenseFormations = Lineup(game, rival)});
    }
    reply.Code = Code::Success;
    reply.FreeRefreshTimes = game.DeedsToday(Deed::ArenaRefresh);
    return reply;
}

S2CPvpBuyChllengeNumAck BuyTickets(Game& game, const C2SPvpBuyChllengeNumReq& request) {
    using Code = S2CPvpBuyChllengeNumAck::ResultCode;
    const auto& challenge = game.m_tables.m_global.PvpChallenge;
    if (!challenge || request.Number < 1 || request.Number > 1000) return {.Code = Code::Error};
    S2CPvpBuyChllengeNumAck reply;
    // Widened before the multiplication, so that a thousand tickets can't overflow 32 bits.
    if (!game.Pay(GEMS, int64_t(challenge->Buy) * request.Number, reply.Changes))
        return {.Code = Code::NotEnough};
    game.GiveItem(challenge->CostId, request.Number, reply.Changes);
    reply.Code = Code::Success;
    return reply;
}

// All checks of rival and heroes come before the payment, so a refused request costs nothing and
// leaves a battle already begun as it was.
S2CPvpBattleBeginAck BeginDuel(Game& game, const C2SPvpBattleBeginReq& request) {
    using Code = S2CPvpBattleBeginAck::ResultCode;
    const bool hasRival = !request.TragetPlayerId.empty();  // else it's for a place, against the waves alone
    if (hasRival && !IsNeighbour(game, request.TragetPlayerId)) return {.Code = Code::NotExists};
    if (request.HeroIndexs.size() > MOST_FIGHTERS) return {.Code = Code::HeroLimit};
    S2CPvpBattleBeginAck reply;
    for (const int32_t index : request.HeroIndexs) {
        const Hero* const hero = game.FindHero(index);
        // A hero sent twice is refused like one that the player doesn't have.
        if (!hero || std::ranges::count(request.HeroIndexs, index) > 1) return {.Code = Code::HerosOut};
        reply.HeroInfos.push_back(FighterRecord(game, *hero));
    }
    if (reply.HeroInfos.empty()) return {.Code = Code::HerosOut};
    // A beginning that is repeated, say after a lost answer, is neither paid nor counted again. It
    // does get a new token below, which replaces the former one.
    if (hasRival && IsBegunAgain(game.m_player, request)) {
        reply.TargetHeroInfos = Lineup(game, GetNeighbour(game, request.TragetPlayerId));
    } else if (hasRival) {
        const auto& challenge = game.m_tables.m_global.PvpChallenge;
        // The free battles of a day depend on the VIP level. Paid ones are counted too, but a
        // place fought for alone is neither paid nor counted.
        const bool isFree = game.DeedsToday(Deed::ArenaChallenge) < game.Vip().PVPFreeLimit;
        if (!isFree && challenge && !game.Pay(challenge->CostId, challenge->CostCount, reply.Changes)) {
            return {.Code = Code::NotTimes};
        }
        game.CountDeed(Deed::ArenaChallenge);
        reply.TargetHeroInfos = Lineup(game, GetNeighbour(game, request.TragetPlayerId));
    }
    game.m_player.m_begunBattle = PackBeginning(request);
    // Stage 0 marks a battle of the arena; Settle refuses any other.
    game.m_player.m_battleStage = 0;
    game.m_player.m_battleRival = request.TragetPlayerId;
    // The number grows with each battle, so no token comes twice, and KeepReport can tell from it
    // which report is older.
    game.m_player.m_battleToken = reply.BattleToken =
        ARENA_TOKEN + std::to_string(++game.m_player.m_lastIndex);
    reply.TargetPlayerId = request.TragetPlayerId;
    reply.Code = Code::Success;
    return reply;
}

// Nobody says which place was fought for: it is the first one that isn't won yet. They open one after another, so only
// who fights again for a place of his own wins another one; all of them are the same battle.
void WinPlace(Game& game, std::vector<ItemChangeProto>& changes) {
    constexpr int32_t ALL_STARS = 3;
    for (const auto& stage : game.m_tables.m_stages) {
        const auto* const chapter = game.m_tables.m_chapters.Find(stage.Chapter);
        // Skips stages that aren't places and places already won: with the first two won, the
        // third is taken. When all are won, nothing is given.
        if (!chapter || chapter->Type != ChapterType::ArenaLadder || game.HasWon(stage.ID)) continue;
        game.m_player.m_stages[stage.ID] = {.m_stars = ALL_STARS, .m_times = 1};
        for (const auto& reward : stage.Bonuss)
            game.GiveItem(reward.Id, reward.Num, changes);
        return;
    }
}

// Returns what it brought or cost.
int32_t CountBattle(Game& game, const Neighbour& rival, bool isAttack, bool isWin,
                    const std::string& reportToken = {}) {
    PlayerState& player = game.m_player;
    // A loss takes no more than there is, so the score doesn't fall below 0: from 10 points a
    // defeat takes 10, not 15.
    const int32_t change = isWin ? WIN_SCORE : -std::min(LOSS_SCORE, player.m_arenaScore);
    player.m_arenaScore += change;
    // The newest battle stands first, so the one dropped below is the oldest.
    player.m_arenaBattles.insert(player.m_arenaBattles.begin(), {.PlayerInfo = Summary(game, rival),
                                                                 .IsAttack = isAttack,
                                                                 .IsWin = isWin,
                                                                 .AddScore = change,
                                                                 .BattleTime = game.Now(),
                                                                 .ReportToken = reportToken});
    if (player.m_arenaBattles.size() > KEPT_BATTLES) player.m_arenaBattles.pop_back();
    return change;
}

// Books the result of a battle once. EndDuel calls it only after looking for an answer it has
// already given.
S2CPvpBattleEndAck Settle(Game& game, const C2SPvpBattleEndReq& request) {
    using Code = S2CPvpBattleBeginAck::ResultCode;
    PlayerState& player = game.m_player;
    // The old rank has to be read before the battle is counted; MyRank is set again at the end.
    S2CPvpBattleEndAck reply{
        .MyRank = OwnRank(game), .BattleToken = request.BattleToken, .OldRank = OwnRank(game).Rank};
    const bool hasRival = !request.TragetPlayerId.empty();
    // Each battle ends once, and against whom it was begun.
    const bool isThisOne = player.m_battleStage == 0 && player.m_battleRival == request.TragetPlayerId;
    // The stored token is empty when no battle is open. Without asking for that, a request with an
    // empty token would match it.
    if (!isThisOne || player.m_battleToken.empty() || player.m_battleToken != request.BattleToken) {
        reply.Code = Code::BattleTimeout;
        return reply;
    }
    // Used up before anything is given, so the same token can't be booked twice.
    player.m_battleToken.clear();
    reply.Code = Code::Success;
    // Whoever quits has lost, even if the request says otherwise.
    reply.IsWin = request.IsWin && !request.IsQuit;
    // A place brings its rewards but changes no score and leaves no entry in the list of battles.
    if (!hasRival) {
        if (reply.IsWin) WinPlace(game, reply.Changes);
        return reply;
    }
    const Neighbour rival = GetNeighbour(game, request.TragetPlayerId);
    const bool isRecorded = request.BattleReport && !request.BattleReport->empty();
    // The token goes into the list only when there is a report to keep, so an entry doesn't point
    // to one that was never sent.
    reply.MyScoreChange = CountBattle(game, rival, true, reply.IsWin,
                                      isRecorded ? std::string(request.BattleToken) : std::string());
    reply.TragetTotalScore = rival.m_arenaScore;
    if (reply.IsWin) {
        game.CountDeed(Deed::BattleWon);
        game.GiveItem(FAREWELL_BADGES, 10, reply.Changes);
    }
    // Counted anew with the changed score. The first battle of a season leads from rank 0, which
    // means none, to a real one.
    reply.MyRank = OwnRank(game);
    if (isRecorded) {
        KeepReport(game, request.BattleToken,
                   {.BattleReport = request.BattleReport, .DefendBattleReport = request.TargetBattleReport});
    }
    return reply;
}

// Who didn't hear the answer tells the result again, and hears the same.
S2CPvpBattleEndAck EndDuel(Game& game, const C2SPvpBattleEndReq& request) {
    PlayerState& player = game.m_player;
    // The prefix keeps a stage's token out, whose stored answer is another kind of record and
    // couldn't be unpacked as this one.
    if (request.BattleToken.starts_with(ARENA_TOKEN) && player.m_endedBattle == request.BattleToken) {
        const auto answer = Unpack<S2CPvpBattleEndAck>(player.m_battleAnswer);
        game.TakeBack(answer.Changes);
        return answer;
    }
    S2CPvpBattleEndAck reply = Settle(game, request);
    // Only a booked result is kept. A refusal must not replace the answer that a repeated request
    // may still ask for.
    if (reply.Code == S2CPvpBattleBeginAck::ResultCode::Success) {
        player.m_endedBattle = request.BattleToken;
        player.m_battleAnswer = Pack(reply);
    }
    return reply;
}

// The player's own, then those of the neighbours among themselves, which can be watched: they bring him no score.
S2CPvpBattleListAck TellBattles(Game& game, const C2SPvpBattleListReq&) {
    S2CPvpBattleListAck reply{.Items = game.m_player.m_arenaBattles};
    const std::vector<Neighbour> neighbours = Neighbours(game);
    int64_t time = game.Now();
    for (const Fight& fight : game.m_tables.m_fights) {
        // Positions count from 1 in the fights and from 0 here. A position of 0 wraps around to a
        // huge number, which the next line skips along with those beyond the last neighbour.
        const size_t attacker = size_t(fight.m_attacker) - 1, defender = size_t(fight.m_defender) - 1;
        if (std::max(attacker, defender) >= neighbours.size()) continue;
        // The fights carry no time of their own here: the first one shown is told as an hour old,
        // the next as two, counted anew at each request.
        time -= HOUR_MS;
        PlayerSummaryInfoProto both = Summary(game, neighbours[attacker]);
        both.PlayerId.clear();  // two have no card
        both.Name = neighbours[attacker].m_name + " – " + neighbours[defender].m_name;
        reply.Items.push_back({.PlayerInfo = std::move(both),
                               .IsAttack = true,
                               .IsWin = fight.m_isWon,
                               .BattleTime = time,
                               .ReportToken = fight.m_token});
    }
    return reply;
}

// Looks among the fights of the tables first, then among the reports kept for the player, which
// already carry their code.
S2CBattleReportAck TellReport(Game& game, const C2SBattleReportReq& request) {
    const auto fight = std::ranges::find(game.m_tables.m_fights, request.ReportToken, &Fight::m_token);
    if (fight != game.m_tables.m_fights.end()) return fight->m_reports;
    const auto report = game.m_player.m_reports.find(request.ReportToken);
    if (report == game.m_player.m_reports.end()) return {.Code = S2CBattleReportAck::ResultCode::NotExists};
    return Unpack<S2CBattleReportAck>(report->second);
}

S2CPvpPvpDefendFormationAck KeepDefenders(Game& game, const C2SPvpDefendFormationReq& request) {
    using Code = S2CPvpPvpDefendFormationAck::ResultCode;
    // A line-up that is refused leaves the former defenders in place.
    if (!game.IsLineup(request.HeroIndexs)) return {.Code = Code::NotExists};
    game.m_player.m_defenders = request.HeroIndexs;
    return {.Code = Code::Success};
}

// Without a name, the player's own.
S2CPvpPvpDefendFormationGetAck TellDefenders(Game& game, const C2SPvpDefendFormationGetReq& request) {
    // Any id that isn't a neighbour's, an unknown one too, gets the player's own line-up.
    if (IsNeighbour(game, request.PlayerId))
        return {.Formtion = Lineup(game, GetNeighbour(game, request.PlayerId))};
    return {.Formtion = Lineup(game, game.m_player.m_defenders)};
}

// --- Monuments to the best

S2CMonumentRankingsAck TellMonument(Game& game, const C2SMonumentRankingsReq& request) {
    S2CMonumentRankingsAck reply;
    for (const Neighbour& neighbour : Neighbours(game)) {
        // Any type other than these two is ranked by power. The player isn't on the monument, only
        // the neighbours are.
        const int32_t value = request.Type == MonumentType::Pvp             ? neighbour.m_arenaScore
                              : request.Type == MonumentType::MainDuplicate ? neighbour.m_stage
                                                                            : PowerOf(game, neighbour);
        reply.Rankings.push_back({.Summary = Summary(game, neighbour), .Value = value});
    }
    std::ranges::stable_sort(reply.Rankings, std::greater(), &MonumentRankingItemProto::Value);
    // Places are simply numbered, so equal values get different ones here, unlike in RankOf.
    for (size_t i = 0; i < reply.Rankings.size(); ++i)
        reply.Rankings[i].Ranking = int32_t(i) + 1;
    return reply;
}

template <class Rewards>
void SendRewards(Game& game, MailItemProto::TypeEnum type, const Rewards& rewards) {
    std::vector<ThingProto> things;
    for (const auto& reward : rewards)
        things.push_back({.Type = ItemType::Item, .Id = reward.Id, .Count = reward.Num});
    SendMail(game, type, 0, std::move(things));
}

}  // namespace

int64_t SeasonEnd(const Game& game) {
    const auto& settings = game.m_tables.m_global.PvpSetting;
    // At least one week, as a length of 0 would divide by zero below.
    const int64_t length = std::max(1, settings ? settings->SeasonWeek : 2) * 7 * DAY_MS;
    // Seasons are laid out from the clock's zero, not from the player's beginning. With two weeks,
    // day 30 gives 30 / 14 = 2 and the end on day 42; at the very moment of an end, the next one
    // is told.
    return (game.Now() / length + 1) * length;
}

int32_t FirstArenaScore(const Game& game) {
    const auto& settings = game.m_tables.m_global.PvpSetting;
    return settings ? settings->DefScore : 1000;
}

// Lets one of the nearest rivals attack. No battle is played: the stronger side wins, and the
// result changes score and list like a battle of the player's own, but without badges or a report.
void AttackDefenders(Game& game) {
    const std::vector<Neighbour> rivals = Rivals(game);
    if (!IsRanked(game) || rivals.empty()) return;
    const Neighbour& rival = rivals[size_t(game.Random(int32_t(std::min(OFFERED_RIVALS, rivals.size()))))];
    int32_t power = 0;
    for (const int32_t index : game.m_player.m_defenders) {
        const Hero* const hero = game.FindHero(index);
        // A defender who is no longer there adds nothing to the power.
        if (!hero) continue;
        // With usual gear, as it is counted for the rival.
        power += PowerOf(game, Hero{.m_id = hero->m_id,
                                    .m_level = std::max(hero->m_level, LinkedLevel(game, *hero)),
                                    .m_quality = hero->m_quality});
    }
    // Equal power is enough for the defenders to win.
    CountBattle(game, rival, false, power >= PowerOf(game, rival));
}

// Compares the day and the season with those seen last. However many days have passed since, one
// call sends at most one daily reward.
void RewardArenaRank(Game& game) {
    PlayerState& player = game.m_player;
    const int64_t day = game.DayNumber(game.m_tables.m_global.PvpRewardTime), season = SeasonEnd(game);
    // Neither begins anew for a clock that was ahead.
    const bool isNewDay = std::exchange(player.m_arenaDay, day) < day;
    // Both marks are overwritten even when they were larger, so after a clock that was ahead they
    // fall back and the next real change counts again.
    const int64_t lastSeason = std::exchange(player.m_arenaSeason, season);
    const bool isNewSeason = lastSeason < season;
    // A mark of 0 means that no season was seen before; the first one is noted without a message.
    if (lastSeason && isNewSeason)
        game.Push(S2CPvpInfoChangeNtf{.SeasonIndex = 1, .NormalSeasonEndTime = season});
    // The marks have moved on by now, so a player without a rank can't claim this day or season
    // later.
    if ((!isNewDay && !isNewSeason) || !IsRanked(game)) return;
    // Has to be read before the score is set back, as both rewards are for the rank that was
    // reached.
    const int32_t rank = OwnRank(game).Rank;
    const auto isOwn = [rank](const auto& row) {
        // The high rank is the smaller number: a row from 2 to 5 holds for rank 3.
        return row.Type == COMMON_ARENA && row.RankHigh <= rank && rank <= row.RankLow;
    };
    const auto row = std::ranges::find_if(game.m_tables.m_arenaRewards, isOwn);
    if (row == game.m_tables.m_arenaRewards.end()) return;
    if (isNewDay) SendRewards(game, MailItemProto::TypeEnum::PvpDaily, row->DailyRewardss);
    if (!isNewSeason) return;
    SendRewards(game, MailItemProto::TypeEnum::PvpSeason, row->SeasonRewardss);
    player.m_arenaScore = FirstArenaScore(game);
    // With the list empty the player has no rank until the first battle of the new season.
    player.m_arenaBattles.clear();
}

// Stores the report packed under its battle's token and drops the oldest beyond twenty. The token
// needs a number after its first hyphen, as std::stoi throws without one.
void KeepReport(Game& game, const std::string& token, S2CBattleReportAck report) {
    constexpr size_t KEPT = 20;
    auto& reports = game.m_player.m_reports;
    // Set before packing, so that TellReport can hand out the record just as it was stored.
    report.Code = S2CBattleReportAck::ResultCode::Success;
    reports[token] = Pack(report);
    while (reports.size() > KEPT) {
        // The number in a token tells its age.
        const auto age = [](const auto& one) { return std::stoi(one.first.substr(one.first.find('-') + 1)); };
        // The map sorts its tokens as text, where "arena-12" comes before "arena-7"; compared by
        // number, 7 is rightly the older one.
        reports.erase(std::ranges::min_element(reports, {}, age));
    }
}

std::vector<Answer> ArenaAnswers() {
    return {TellArena,   TellRankings, OfferRivals,   BuyTickets,    BeginDuel,   EndDuel,
            TellBattles, TellReport,   KeepDefenders, TellDefenders, TellMonument};
}

}  // namespace VelmorGames::LocalServer
