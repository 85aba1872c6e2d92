#pragma once

#include <functional>
#include <vector>

#include "battle/IBattlePlayer.h"
#include "battle/flow/BattleSettings.h"
#include "battle/level/LevelDesign.h"
#include "battle/level/LevelTheme.h"

namespace VelmorGames {

class ZoneManager;

// Makes a battle out of a level document: grid, lanes, waves, and what a stage changes in heroes and monsters. One
// for story, arena, replay and test runner; their loaders call these in this order and place the pictures.
struct LevelBuilder {
    // The document of a settings' LevelDesignPath; null, with a line in the log, for none or a broken one.
    static std::shared_ptr<LevelDesign> Load(const std::string& path);

    // The same level from the other end, for the arena's upper side.
    static LevelDesign Mirrored(const LevelDesign& design, const LevelTheme& theme);
    // Cells and lanes.
    static void BuildGrid(ZoneManager& zones, const LevelDesign& design, const LevelTheme& theme);
    static void CopyCosts(const LevelDesign& design, BattleSettings& settings);
    // Distinct monsters of all waves, in order.
    static std::vector<int> MonstersOf(const LevelDesign& design);

    // Sends the waves to the monster spawner, those for later to the player. Returns how many monsters the player is
    // told of. `warn` hears of waves that announce themselves: when, and by whom.
    static int FillWaves(IBattlePlayer& player, const LevelDesign& design, const BattleSettings& settings,
                         const std::function<void(int time, int monsterId)>& warn = nullptr);
    // What the stage makes of the player's heroes.
    static void ApplyRestricts(IBattlePlayer& player, const BattleSettings& settings);
    // For a lineup of heroes who belong together.
    static void ApplyElementalBuffs(IBattlePlayer& player);
    // The cost of a hero under such a restriction; lineup screens mark him by it too.
    static int RaisedCost(int cost, int profession, const BattleRestrict& restrict, int costMax);
};

}  // namespace VelmorGames
