#pragma once

#include "battle/level/LevelDesign.h"
#include "battle/level/LevelTheme.h"

namespace VelmorGames {

class PVPPlayer;

// What an arena battle makes of its level, besides what LevelBuilder does for all kinds of battles. Those who load one
// call these in their order, once both halves have their grids.
struct ArenaBuilder {
    // Both lineups, off the field.
    static void SpawnHeroes(PVPPlayer& player);

    // Monsters are as strong as both lineups together, and grow from some wave on.
    static void SetWaveLevels(const PVPPlayer& player, LevelDesign& design);
    struct Levels {
        int First = 0;  // of the first waves
        int Step = 1;   // for each later one
    };
    static Levels LevelsFor(int myLevel, int targetLevel);
    // What else the sides bring: team buffs, and for the blue one its waves and bonds. After LevelBuilder has seen to
    // the red one.
    static void CompleteSides(PVPPlayer& player, const LevelDesign& design);
};

}  // namespace VelmorGames
