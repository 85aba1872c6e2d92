#pragma once

#include <random>
#include <vector>

#include "battle/BattleLab.h"

namespace VelmorGames {

// Plays a stage as a sensible player would: waits until he can pay whom he wants next (somebody who blocks, two who
// shoot, a healer, and so on), puts him on one of the three best cells, now and then on any that reaches the lane,
// and uses skills a moment after they are ready. Withdraws nobody, and leaves barricades and traps alone.
class Sensible {
public:
    Sensible(BattleLab& lab, unsigned seed);
    void Think();  // once a second

private:
    enum class Role { Blocks, Shoots, Heals };
    static Role RoleOf(const Hero& hero);

    bool HasLuck(int oneIn) { return m_dice() % static_cast<unsigned>(oneIn) == 0; }
    Hero* FindWanted();
    void PutOn(Hero& hero);
    int WorthToBlock(Int2 cell);
    int WorthToReach(Int2 cell, const Hero& hero);

    BattleLab& m_lab;
    std::mt19937 m_dice;
    std::vector<Int2> m_lane;  // a cell once for each lane through it
};

}  // namespace VelmorGames
