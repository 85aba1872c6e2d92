#pragma once

#include "battle/level/LevelDesign.h"
#include "battle/level/LevelTheme.h"

namespace VelmorGames {

class PVPPlayer;

// Makes the two halves of an arena battle out of one level document, which draws the lower one. Those who load a
// battle call these in their order, and LevelBuilder's for what both kinds of battles share.
struct ArenaBuilder {
    // `upper` is the document as LevelBuilder::Mirrored gives it.
    static void BuildGrids(PVPPlayer& player, const LevelDesign& lower, const LevelDesign& upper,
                           const LevelTheme& theme);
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
