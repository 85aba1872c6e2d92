/*
 * Holds the maze as the server last told it and works out what the player may do in it.
 * SetMazeInfo rebuilds the rooms, finds the round and the current room, and selects that one
 * through OnMazeLevelClick. A picked buff stays pending in TempBuff until ConfirmBuff stores the
 * index that the server accepted. Choosing a room or buff ends in UpdateBuffsBag and UpdateFight,
 * which derive the bag and FightProperty from the selection. m_levels keeps the rooms of all
 * rounds, LevelCollection only those of the round shown.
 */
#include "features/modes/maze/UIMazeViewModel.h"

#include <algorithm>

#include "config/ConfigManager.h"
#include "framework/services/LanguageManager.h"
#include "framework/services/TimerUtil.h"
#include "session/model/Me.h"

namespace VelmorGames {
namespace {

constexpr int ALL_BUFFS = 9;  // SelectedBuffIndex from here on

}  // namespace

// --- A room

std::shared_ptr<UIMazeLevelItemViewModel> UIMazeLevelItemViewModel::Create(
    const Protocol::MazeDuplicateProto& room) {
    const ConfigManager& config = ConfigManager::Instance();
    const auto* const record = config.FindMazeTemplate(room.Id);
    const auto* const stage = config.FindDuplicateTemplate(room.DuplicateId);
    // SetMazeInfo leaves out a room without both records, so the code that uses a room can read
    // Duplicate without a test.
    if (!record || !stage) return nullptr;
    const auto level = std::make_shared<UIMazeLevelItemViewModel>();
    level->Duplicate = stage;
    level->Id = room.Id;
    level->State = room.IsPassed ? Passed : None;
    level->Level = record->Order;
    level->Round = record->Round;
    level->MonsterLevelFix = record->MonsterLevelFix;
    level->IsPassed = room.IsPassed;
    level->PassStars = room.PassStar;
    level->DebuffProperty.Set(room.Debuff);
    level->DeBuffRefreshCount = room.DeBuffRefreshCount;
    level->Buffs = room.Buffs;
    level->SelectedBuffIndex = room.SelectBuffIndex;
    // Star rewards come first and are marked as such, then the fixed ones, then those that the
    // server adds to this room.
    for (const auto& reward : record->StarRewardss) {
        Goods& goods = level->Rewards.emplace_back();
        goods.SetGoods(reward);
        goods.Is3StarsBonus = true;
    }
    for (const auto& reward : record->FixedRewardss)
        level->Rewards.emplace_back().SetGoods(reward);
    for (const auto& reward : room.TimeRewards)
        level->Rewards.emplace_back(reward);
    return level;
}
// Ask this before using SelectedBuffIndex as a position in Buffs: 9 and above stand for all of
// them, below 0 nothing is chosen yet.
bool UIMazeLevelItemViewModel::HasAllBuffs() const {
    return SelectedBuffIndex >= ALL_BUFFS;
}

// --- The maze

void UIMazeViewModel::Clear() {
    m_levels.clear();
    SelectedLevel = nullptr;
    TempBuff = nullptr;
    LevelCollection.Clear();
    BuffCollection.Clear();
    BuffBagCollection.Clear();
    RoundRewardProperty.Set(false);
    FightProperty.Set(false);
}

void UIMazeViewModel::SetMazeInfo(const Protocol::S2CMazeInfoAck& info) {
    // Kept before Clear drops them, to carry the open popup's room and an unconfirmed pick over to
    // the new objects.
    const LevelPtr before = SelectedLevel;
    const BuffPtr picked = TempBuff;
    Clear();
    MainDuplicateId = info.MainDuplicateId;
    MindLevel = info.HeroLevel;
    for (const auto& room : info.Duplicates) {
        if (LevelPtr level = UIMazeLevelItemViewModel::Create(room)) m_levels.push_back(std::move(level));
    }
    // Its popup may be open, and its rule have changed by an answer that was lost.
    if (const LevelPtr same = before ? FindLevel(before->Id) : nullptr) {
        before->DeBuffRefreshCount = same->DeBuffRefreshCount;
        before->DebuffProperty.Set(same->DebuffProperty.Value());
    }

    // A round that isn't listed answers false to both questions, so its chest counts neither as
    // picked nor as waiting.
    const auto hasChest = [&info](int round, bool isPicked) {
        const auto chest = std::ranges::find(info.RoundRewardItems, round,
                                             &Protocol::S2CMazeInfoAck::RoundRewardItem::RoundId);
        return chest != info.RoundRewardItems.end() && chest->IsPicked == isPicked;
    };
    const bool isFirstPassed = std::ranges::all_of(
        m_levels, [](const LevelPtr& level) { return level->Round != 1 || level->IsPassed; });
    // Passing all rooms of round 1 isn't enough: the round stays until its chest is picked, or the
    // player would lose sight of it.
    const int round = isFirstPassed && hasChest(1, true) ? 2 : 1;

    std::vector<LevelPtr> levels;
    std::ranges::copy_if(m_levels, std::back_inserter(levels),
                         [round](const LevelPtr& level) { return level->Round == round; });
    std::ranges::stable_sort(levels, {}, &UIMazeLevelItemViewModel::Id);
    // Starts at the first room and moves to the last passed one in the order of Id.
    LevelPtr current = levels.empty() ? nullptr : levels.front();
    for (const LevelPtr& level : levels) {
        if (level->IsPassed) current = level;
    }
    // With rooms 1 and 2 of six passed, current moves on to the room with Level 3 and CurrentLevel
    // is 3. With all six passed there is no Level 7, so current stays at the sixth. With none
    // passed CurrentLevel is 1, so a round's first room has to have Level 1 to be selectable.
    CurrentLevel = 1;
    if (current && current->IsPassed) {
        const auto next = std::ranges::find(levels, current->Level + 1, &UIMazeLevelItemViewModel::Level);
        if (next != levels.end()) current = *next;
        CurrentLevel = current->Level;
    }
    if (current) {
        current->State |= UIMazeLevelItemViewModel::Current;
        int& last = levels.back()->State;
        // If the last room is also the current one it keeps its other flags; otherwise Last stands
        // alone, and the room is drawn as lying ahead.
        last = last & UIMazeLevelItemViewModel::Current ? last | UIMazeLevelItemViewModel::Last
                                                        : UIMazeLevelItemViewModel::Last;
    }

    RoundProperty.Set(round);
    LevelCollection.AddRange(levels);
    // Needs RoundProperty and LevelCollection filled before: the click marks the rooms of the
    // collection, and the bag compares rounds. The false lets the call pass as one not made by the
    // player.
    if (current) OnMazeLevelClick(current, false);
    // The same maze is told anew after each lost connection.
    if (current && picked && current->Id == before->Id && current->Buffs == before->Buffs &&
        current->SelectedBuffIndex == before->SelectedBuffIndex) {
        // The room, its buffs and its stored choice are the same, so the old index fits the new
        // offers. A TempBuff exists only with a SelectedLevel, which is why before can be read
        // above.
        OnMazeBuffClick(BuffCollection[picked->Index]);
    }
    // Waits only if the current room is passed, which means that no next one was found, and the
    // server lists this round's chest as not yet picked.
    RoundRewardProperty.Set(current && current->IsPassed && CurrentLevel >= LevelCollection.Count() &&
                            hasChest(round, false));
}

void UIMazeViewModel::OnMazeLevelClick(const LevelPtr& level, bool isManualClick) {
    // Tapping the selected room again must not drop a pending pick. Rooms beyond CurrentLevel
    // can't be chosen.
    if ((isManualClick && level == SelectedLevel) || level->Level > CurrentLevel) return;
    SelectedLevel = level;
    TempBuff = nullptr;
    for (const LevelPtr& other : LevelCollection)
        other->IsSelectedProperty.Set(other == level);

    std::vector<BuffPtr> offers;
    for (const MazeBuff& buff : level->Buffs) {
        // Normally each buff becomes an offer: three buffs give three offers with Index 0 to 2,
        // the position that is sent to the server. If the room gives all of them, the three gather
        // in a single offer with Index 0.
        if (offers.empty() || !level->HasAllBuffs())
            offers.push_back(std::make_shared<UIMazeBuffItemViewModel>());
        UIMazeBuffItemViewModel& offer = *offers.back();
        offer.Index = static_cast<int>(offers.size()) - 1;
        offer.HasAllBuffs = level->HasAllBuffs();
        offer.Buffs.push_back(buff);
        offer.IsSelectedProperty.Set(offer.HasAllBuffs || offer.Index == level->SelectedBuffIndex);
    }
    BuffCollection.Clear();
    BuffCollection.AddRange(offers);
    UpdateBuffsBag();
    UpdateFight();
}

void UIMazeViewModel::OnMazeBuffClick(const BuffPtr& buff) {
    if (buff->IsSelectedProperty.Value() || IsEnd()) return;
    // Passed rooms can be looked at, but a buff can be picked only in the current one.
    if (SelectedLevel->IsPassed || SelectedLevel->Level != CurrentLevel) return;
    for (const BuffPtr& other : BuffCollection)
        other->IsSelectedProperty.Set(other == buff);
    // Going back to the buff that the server already has leaves nothing to confirm, so the
    // controller then sends no request.
    TempBuff = buff->Index == SelectedLevel->SelectedBuffIndex ? nullptr : buff;
    UpdateBuffsBag();
    UpdateFight();
}

void UIMazeViewModel::ConfirmBuff(int levelId, int index) {
    const LevelPtr level = FindLevel(levelId);
    if (!level) return;
    level->SelectedBuffIndex = index;
    // The player may have chosen another room before the answer came; a pick pending there is
    // kept.
    if (level == SelectedLevel) TempBuff = nullptr;
    UpdateBuffsBag();
    UpdateFight();
}

void UIMazeViewModel::UpdateFight() {
    // A stored choice counts as well as a pending one. hasBuff is false without a SelectedLevel,
    // which guards the reads in the next line. Time isn't checked here, so callers ask IsEnd()
    // themselves.
    const bool hasBuff = SelectedLevel && (SelectedLevel->SelectedBuffIndex >= 0 || TempBuff);
    FightProperty.Set(hasBuff && !SelectedLevel->IsPassed && SelectedLevel->Level == CurrentLevel);
}

// One buff of each room, or all of them from where the player has been.
void UIMazeViewModel::UpdateBuffsBag() {
    std::vector<BuffPtr> bag;
    // Runs over m_levels and not LevelCollection, so that buffs from round 1 still count in round
    // 2.
    for (const LevelPtr& level : m_levels) {
        const auto entry = std::make_shared<UIMazeBuffItemViewModel>();
        // A pending pick already shows in the bag, in place of the room's stored choice.
        entry->Index = level == SelectedLevel && TempBuff ? TempBuff->Index : level->SelectedBuffIndex;
        entry->HasAllBuffs = level->HasAllBuffs();
        if (entry->HasAllBuffs) {
            const int round = RoundProperty.Value();
            // Rooms that give all buffs count only up to the current one: in round 2 with
            // CurrentLevel 3, those of round 1 and Levels 1 to 3 of round 2.
            if (level->Round < round || (level->Round == round && level->Level <= CurrentLevel))
                entry->Buffs = level->Buffs;
        } else if (entry->Index >= 0 && entry->Index < static_cast<int>(level->Buffs.size())) {
            entry->Buffs = {level->Buffs[static_cast<size_t>(entry->Index)]};
        }
        // A room without a choice has Index below 0 and adds nothing to the bag.
        if (!entry->Buffs.empty()) bag.push_back(entry);
    }
    BuffBagCollection.Clear();
    BuffBagCollection.AddRange(bag);
}

// Flattens the bag for the lineup; an entry with three buffs adds three.
std::vector<MazeBuff> UIMazeViewModel::MazeBuffs() const {
    std::vector<MazeBuff> buffs;
    for (const BuffPtr& entry : BuffBagCollection)
        buffs.insert(buffs.end(), entry->Buffs.begin(), entry->Buffs.end());
    return buffs;
}

int64_t UIMazeViewModel::EndTime() const {
    // The maze's own end time goes first, then the refresh time known to the session; 0 means that
    // neither is known.
    if (EndTimeProperty.Value() > 0) return EndTimeProperty.Value();
    return Me::Instance()->RefreshInfo.Find(RefreshInfo::RefreshTypeEnum::Maze).value_or(0);
}
bool UIMazeViewModel::IsEnd() const {
    // Without a known end the maze counts as running. The end moment itself is already over.
    return EndTime() > 0 && EndTime() <= TimerUtil::CurDateTimeUnix();
}
bool UIMazeViewModel::IsDone() const {
    // all_of is true for an empty list, so a cleared maze has to be ruled out first.
    return !m_levels.empty() && std::ranges::all_of(m_levels, &UIMazeLevelItemViewModel::IsPassed);
}
std::string UIMazeViewModel::Hint() const {
    // The first case that fits wins, so the order matters. A waiting chest goes before a finished
    // maze, as all rooms may be passed while it is still closed, and a finished maze before a
    // passed room, as its rooms are all passed too. Without a room the hint is empty.
    const char* const key = IsEnd()                       ? "UI_MAZE_HINT_OVER"
                            : !SelectedLevel              ? nullptr
                            : RoundRewardProperty.Value() ? "UI_MAZE_HINT_CHEST"
                            : IsDone()                    ? "UI_MAZE_HINT_DONE"
                            : SelectedLevel->IsPassed     ? "UI_MAZE_MSG_BUFF_ALREADY_PASSED"
                            : FightProperty.Value()       ? "UI_MAZE_HINT_ENTER"
                                                          : "UI_MAZE_HINT_CHOOSE";
    return key ? LanguageManager::GetText(key) : "";
}
UIMazeViewModel::LevelPtr UIMazeViewModel::FindLevel(int id) const {
    const auto level = std::ranges::find(m_levels, id, &UIMazeLevelItemViewModel::Id);
    return level == m_levels.end() ? nullptr : *level;
}
int UIMazeViewModel::MonsterLevel(const UIMazeLevelItemViewModel& level) const {
    const auto* const stage = ConfigManager::Instance().FindDuplicateTemplate(MainDuplicateId);
    const int designed = stage && stage->DesignerPower ? stage->DesignerPower->Level : 0;
    // The higher of the stage's designed level and the heroes' level, shifted by the room's fix:
    // 100 and 120 with a fix of 5 give 125. A missing stage or power record counts as 0, so the
    // heroes' level decides.
    return std::max(designed, MindLevel) + level.MonsterLevelFix;
}

}  // namespace VelmorGames
