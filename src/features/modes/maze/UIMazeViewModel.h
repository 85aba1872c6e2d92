#pragma once

#include <memory>
#include <vector>

#include "config/Templates.h"
#include "platform/rx/Collection.h"
#include "protocol/modes.h"
#include "session/model/Goods.h"
#include "ui/core/UIScreenViewModel.h"

namespace VelmorGames {

using MazeBuff = Protocol::MazeDuplicateProto::BuffProto;

// A room of the maze.
class UIMazeLevelItemViewModel : public ViewModel {
    VELMOR_CLASS(UIMazeLevelItemViewModel);

    enum StateEnum { None = 0, Passed = 1, Current = 2, Last = 4 };  // bits

    // Null when the tables don't know the room or its stage.
    static std::shared_ptr<UIMazeLevelItemViewModel> Create(const Protocol::MazeDuplicateProto& room);

    // It gives all of its buffs, and nothing is chosen.
    bool HasAllBuffs() const;

    Property<bool> IsSelectedProperty;
    Property<int> DebuffProperty;  // 0 for none
    const Template::DuplicateTemplateX* Duplicate = nullptr;
    int Id = 0;
    int State = None;
    int Level = 0;  // its place in the round
    int Round = 0;
    int MonsterLevelFix = 0;
    bool IsPassed = false;
    int PassStars = 0;
    int DeBuffRefreshCount = 0;
    std::vector<MazeBuff> Buffs;
    int SelectedBuffIndex = -1;  // -1 until the server has one
    std::vector<Goods> Rewards;
};

// A buff that a room offers, or one in the bag. Where a room gives all, they stand in one.
class UIMazeBuffItemViewModel : public ViewModel {
    VELMOR_CLASS(UIMazeBuffItemViewModel);

    Property<bool> IsSelectedProperty;
    int Index = 0;  // among those of its room
    bool HasAllBuffs = false;
    std::vector<MazeBuff> Buffs;
};

// The maze as the server tells it, and what is chosen on the way. It knows the rules: which round and room the
// player has got to, which buffs he carries, whether he may fight.
class UIMazeViewModel : public UIScreenViewModel {
    VELMOR_CLASS(UIMazeViewModel);
    using UIScreenViewModel::UIScreenViewModel;
    using LevelPtr = std::shared_ptr<UIMazeLevelItemViewModel>;
    using BuffPtr = std::shared_ptr<UIMazeBuffItemViewModel>;

    Property<int64_t> EndTimeProperty;  // of the cycle, in the server's time
    Property<int> RoundProperty;
    Property<bool> FightProperty;           // the selected room is the next one, and its buff is chosen
    Property<bool> RoundRewardProperty;     // the round's chest waits
    Collection<LevelPtr> LevelCollection;   // of the round on show
    Collection<BuffPtr> BuffCollection;     // what the selected room offers
    Collection<BuffPtr> BuffBagCollection;  // what goes into the next battle
    LevelPtr SelectedLevel;
    BuffPtr TempBuff;  // picked, and not known to the server yet

    int CurrentLevel = 1;  // the room that the player has got to
    int MainDuplicateId = 0;
    int MindLevel = 0;

    Command<> FightCmd, ExchangeCmd, GetRewardCmd, ReloadCmd;

    void SetMazeInfo(const Protocol::S2CMazeInfoAck& info);
    void Clear();
    // Rooms that lie ahead can't be selected.
    void OnMazeLevelClick(const LevelPtr& level, bool isManualClick = true);
    void OnMazeBuffClick(const BuffPtr& buff);
    // The server has the pick.
    void ConfirmBuff(int levelId, int index);

    bool IsEnd() const;
    bool IsDone() const;  // no room is left, in no round
    // What the player can do now, or why nothing.
    std::string Hint() const;
    // The cycle's end, also where only the player model knows it. 0 for none.
    int64_t EndTime() const;
    LevelPtr FindLevel(int id) const;
    int MonsterLevel(const UIMazeLevelItemViewModel& level) const;
    std::vector<MazeBuff> MazeBuffs() const;  // of the bag

private:
    void UpdateBuffsBag();
    void UpdateFight();

    std::vector<LevelPtr> m_levels;  // of all rounds
};

}  // namespace VelmorGames
