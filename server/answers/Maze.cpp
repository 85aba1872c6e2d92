/*
 * Runs the maze, a row of rooms in rounds that the player clears in order before a set time is up.
 * Open builds it afresh in m_maze, with a stage, buffs and perhaps a debuff for each room, and a
 * reward box for each of two rounds. FindMazeRoom tells which room a battle may enter, and
 * WinMazeRoom marks it passed and pays for it. Boxes are fetched through FetchMazeBox; CloseMaze
 * posts those that were earned but left. The rooms' IsPassed and the boxes' IsPicked carry the
 * progress between these calls.
 */
#include "server/answers/Maze.h"

#include <algorithm>

#include "protocol/modes.h"
#include "server/Answers.h"
#include "server/Records.h"
#include "server/answers/Mail.h"

namespace VelmorGames::LocalServer {

using namespace Protocol;

namespace {

constexpr int32_t OFFERED_BUFFS = 3;
constexpr int32_t PER_CENT = 2;              // as a buff's AdditionalType
// Needs at least OFFERED_BUFFS entries, as DrawBuffs takes its index modulo that number.
constexpr int32_t PROPERTIES[] = {1, 2, 3};  // health, attack, defence
constexpr int32_t ROUND_OF_DEBUFFS = 2;

// Each for another property, so that none is just less than its neighbour.
std::vector<MazeDuplicateProto::BuffProto> DrawBuffs(Game& game) {
    std::vector<MazeDuplicateProto::BuffProto> buffs;
    // Only the start is random, and the properties follow in turn. A start of 2 gives properties
    // 3, 1 and 2.
    const int32_t first = game.Random(OFFERED_BUFFS);
    for (int32_t i = 0; i < OFFERED_BUFFS; ++i) {
        auto& buff = buffs.emplace_back();
        // For everybody, or twice as much for one profession.
        const int32_t profession = game.Random(PROFESSIONS + 1);
        if (profession) buff.Professions.push_back(profession);
        buff.PropertyType = PROPERTIES[(first + i) % OFFERED_BUFFS];
        buff.AdditionalType = PER_CENT;
        // A draw of 2 makes 500 + 200 = 700 for everybody, or 1400 for a single profession.
        buff.PropertyValue = (500 + 100 * game.Random(6)) * (profession ? 2 : 1);
    }
    return buffs;
}

int32_t DrawDebuff(Game& game) {
    const auto* const debuff =
        game.Draw(game.m_tables.m_mazeDebuffs, [](const auto& row) { return row.Weight; });
    // 0 stands for no debuff, and DrawAnotherDebuff refuses a room that has it.
    return debuff ? debuff->Id : 0;
}

int32_t RoundOf(const Game& game, const MazeDuplicateProto& room) {
    const auto* const record = game.m_tables.m_mazeRooms.Find(room.Id);
    return record ? record->Round : 0;
}

// Rooms of other rounds are passed over, so only an unpassed room of this very round makes the
// answer false.
bool IsRoundWon(const Game& game, int32_t round) {
    return std::ranges::all_of(game.m_player.m_maze.Duplicates, [&](const MazeDuplicateProto& room) {
        return room.IsPassed || RoundOf(game, room) != round;
    });
}

int64_t MazeTime(const Game& game) {
    // At least one hour, so that a maze doesn't end the moment it opens.
    return std::max(1, game.m_tables.m_global.MazeCycleTime) * HOUR_MS;
}

void Open(Game& game) {
    std::vector<int32_t> stages;
    for (const auto& stage : game.m_tables.m_stages) {
        if (stage.Type == MissionTypeEnum::Maze) stages.push_back(stage.ID);
    }
    // This wipes the maze before, boxes included. OpenAnew therefore waits until IsOpen is off,
    // which CloseMaze sees to when it posts the boxes that were earned.
    S2CMazeInfoAck& maze = game.m_player.m_maze = {};
    const auto& global = game.m_tables.m_global;
    maze.IsOpen = !stages.empty();
    maze.EndTime = game.Now() + MazeTime(game);
    maze.MainDuplicateId = game.LastWonStage();
    const std::vector<const Hero*> heroes = game.Ranked();
    // The level of the fifth hero in the ranking, or of the last one when there are fewer: three
    // heroes give index min(3, 5) - 1 = 2. Without heroes it is 1.
    maze.HeroLevel = heroes.empty() ? 1 : heroes[std::min<size_t>(heroes.size(), 5) - 1]->m_level;
    for (const auto& room : game.m_tables.m_mazeRooms) {
        // Rooms take the stages in turn and start over when these run out: with 5 stages, the
        // sixth room finds 5 rooms before it and gets stage 5 % 5 = 0. The size has to be read
        // before the new room is added.
        const int32_t stage = stages[maze.Duplicates.size() % stages.size()];
        MazeDuplicateProto& record = maze.Duplicates.emplace_back();
        record.Id = room.Id;
        record.DuplicateId = stage;
        record.Debuff = room.Round >= ROUND_OF_DEBUFFS ? DrawDebuff(game) : 0;
        record.Buffs = DrawBuffs(game);
        // No buff chosen yet, as 0 would already be the first one.
        record.SelectBuffIndex = -1;
        for (const auto& reward : room.TimeRewardss)
            record.TimeRewards.push_back({.Type = ItemType::Item, .Id = reward.Id, .Count = reward.Num});
        maze.TotalRound = std::max(maze.TotalRound, room.Round);
    }
    // The round's number ties a box to its rooms: IsRoundWon compares it with the Round in their
    // table records.
    const auto addBox = [&maze](int32_t round, const auto& rewards) {
        auto& box = maze.RoundRewardItems.emplace_back();
        box.RoundId = round;
        for (const auto& reward : rewards)
            box.Rewards.push_back(ThingRecord(reward));
    };
    addBox(1, global.MazeRound1BoxRewardss);
    addBox(2, global.MazeRound2BoxRewardss);
}

MazeDuplicateProto* FindRoom(Game& game, int32_t id) {
    auto& rooms = game.m_player.m_maze.Duplicates;
    const auto place = std::ranges::find(rooms, id, &MazeDuplicateProto::Id);
    return place == rooms.end() ? nullptr : &*place;
}

// The rooms stand in their order; the first one that isn't won is the one to enter.
MazeDuplicateProto* NextRoom(Game& game, int32_t stage) {
    auto& rooms = game.m_player.m_maze.Duplicates;
    const auto room = std::ranges::find(rooms, false, &MazeDuplicateProto::IsPassed);
    // Several rooms can share a stage, so only the first unpassed room is compared. A later room
    // with the right stage can't be entered early.
    return room != rooms.end() && room->DuplicateId == stage ? &*room : nullptr;
}

S2CMazeInfoAck TellMaze(Game& game, const C2SMazeInfoReq&) {
    return game.m_player.m_maze;
}

S2CMazeOpenReqAck OpenAnew(Game& game, const C2SMazeOpenReq&) {
    using Code = S2CMazeOpenReqAck::ResultCode;
    if (game.m_player.m_maze.IsOpen) return {.Code = Code::Limit, .Info = game.m_player.m_maze};
    Open(game);
    game.Push(S2CMazeInfoChangeNtf{.RefreshTime = game.m_player.m_maze.EndTime});
    return {.Code = game.m_player.m_maze.IsOpen ? Code::Success : Code::Error, .Info = game.m_player.m_maze};
}

S2CMazeSelectBuffAck ChooseBuff(Game& game, const C2SMazeSelectBuffReq& request) {
    using Code = S2CMazeSelectBuffAck::ResultCode;
    MazeDuplicateProto* const room = FindRoom(game, request.Id);
    if (!room || request.BuffIndex < 0 || request.BuffIndex >= int32_t(room->Buffs.size()))
        return {.Code = Code::Error};
    if (room->IsPassed) return {.Code = Code::AlreadyPass};
    // The choice can be changed until the room is won.
    room->SelectBuffIndex = request.BuffIndex;
    return {.Code = Code::Success};
}

S2CMazeRefreshDebuffAck DrawAnotherDebuff(Game& game, const C2SMazeRefreshDebuffReq& request) {
    using Code = S2CMazeRefreshDebuffAck::ResultCode;
    MazeDuplicateProto* const room = FindRoom(game, request.Id);
    if (!room || !room->Debuff) return {.Code = Code::Error};
    if (room->IsPassed) return {.Code = Code::AlreadyPass, .Debuff = room->Debuff};
    // Checked before Pay, so that no crystal is spent once the limit is reached.
    if (room->DeBuffRefreshCount >= game.m_tables.m_global.MazeResetCrystalUseLimit) {
        return {.Code = Code::Limit, .Debuff = room->Debuff};
    }
    S2CMazeRefreshDebuffAck reply{.Debuff = room->Debuff};
    if (!game.Pay(RESET_CRYSTALS, 1, reply.Changes)) {
        reply.Code = Code::NotEnough;
        return reply;
    }
    ++room->DeBuffRefreshCount;
    // Tries for a different debuff, but ten times at most, since a table with a single debuff
    // would otherwise keep the loop going for ever.
    for (int32_t i = 0; i < 10 && reply.Debuff == room->Debuff; ++i)
        reply.Debuff = DrawDebuff(game);
    room->Debuff = reply.Debuff;
    reply.Code = Code::Success;
    return reply;
}

S2CMazeRoundRewardAck FetchMazeBox(Game& game, const C2SMazeRoundRewardReq& request) {
    using Code = S2CMazeRoundRewardAck::ResultCode;
    auto& boxes = game.m_player.m_maze.RoundRewardItems;
    const auto box = std::ranges::find(boxes, request.Round, &S2CMazeInfoAck::RoundRewardItem::RoundId);
    if (box == boxes.end()) return {.Code = Code::Error};
    if (box->IsPicked) return {.Code = Code::IsAlreadyPick};
    if (!IsRoundWon(game, request.Round)) return {.Code = Code::NotFinish};
    // CloseMaze looks at the same mark, so a box that was fetched isn't posted as well.
    box->IsPicked = true;
    S2CMazeRoundRewardAck reply{.Code = Code::Success};
    game.GiveAll(box->Rewards, reply.Changes);
    return reply;
}

// A VIP rank brings more coins and core sparks. A part of a piece is the chance of a whole one.
int32_t WithIncrease(Game& game, int32_t item, int64_t count) {
    const auto& rank = game.Vip();
    const int64_t increase = item == GOLD         ? rank.WildnessGoldIncrease
                             : item == CORE_POWER ? rank.WildnessCoinIncrease
                                                  : 0;
    // The random number is added before dividing, so the remainder becomes a chance. If WHOLE is
    // 10000, a count of 15 with an increase of 1000 makes 15000: a draw of 4000 gives 19000 /
    // 10000 = 1 more, and a draw of 6000 gives 2 more. On average that is the exact 1.5.
    return int32_t(count + (count * increase + game.Random(WHOLE)) / WHOLE);
}

}  // namespace

void CloseMaze(Game& game) {
    S2CMazeInfoAck& maze = game.m_player.m_maze;
    // Left by a clock that was ahead.
    maze.EndTime = std::min(maze.EndTime, game.Now() + MazeTime(game));
    // Until the end nothing else happens, so this can be called at any time. Calls after the end
    // find the posted boxes picked and don't send them twice. A round won only after closing has
    // its box posted by a later call, unless a new maze was opened first.
    if (maze.EndTime > game.Now()) return;
    maze.IsOpen = false;
    std::vector<ThingProto> things;
    for (auto& box : maze.RoundRewardItems) {
        if (box.IsPicked || !IsRoundWon(game, box.RoundId)) continue;
        box.IsPicked = true;
        things.insert(things.end(), box.Rewards.begin(), box.Rewards.end());
    }
    SendForgotten(game, MailItemProto::TypeEnum::ActivityAward, things);
}

MazeDuplicateProto* FindMazeRoom(Game& game, int32_t stage) {
    return game.m_player.m_maze.IsOpen ? NextRoom(game, stage) : nullptr;
}

// Also when the maze has closed since the battle began.
void WinMazeRoom(Game& game, int32_t stage, int32_t stars, Changes& changes) {
    // The rooms are searched directly, as FindMazeRoom gives null once the maze is closed.
    MazeDuplicateProto* const room = NextRoom(game, stage);
    const auto* const record = room ? game.m_tables.m_mazeRooms.Find(room->Id) : nullptr;
    if (!record) return;
    room->IsPassed = true;
    room->PassStar = stars;
    // Fixed and time rewards get the VIP increase. The star rewards below need three stars and are
    // given as they stand in the table.
    for (const auto& reward : record->FixedRewardss)
        game.Give(reward.Type, reward.Id, WithIncrease(game, reward.Id, reward.Num), changes);
    for (const ThingProto& reward : room->TimeRewards)
        game.Give(int32_t(reward.Type), reward.Id, WithIncrease(game, reward.Id, reward.Count), changes);
    if (stars >= 3) game.GiveAll(record->StarRewardss, changes);
}

std::vector<Answer> MazeAnswers() {
    return {TellMaze, OpenAnew, ChooseBuff, DrawAnotherDebuff, FetchMazeBox};
}

}  // namespace VelmorGames::LocalServer
