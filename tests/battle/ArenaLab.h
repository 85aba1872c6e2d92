#pragma once

#include <functional>
#include <memory>
#include <string>
#include <vector>

#include "battle/BattleLab.h"
#include "battle/arena/PVPPlayer.h"

namespace VelmorGames {

// An arena battle without a picture, on the shipped field, its clocks moved by hand.
//
//     ArenaLab arena({.m_mine = {"Leandro"}, .m_others = {"Bertil"}});
//     arena.Red().SetAuto(true);
//     arena.RunUntil([&] { return arena.m_player.GetBattleState() == BattleState::Result; }, 400);
class ArenaLab {
public:
    struct Options {
        std::vector<std::string> m_mine = {}, m_others = {};  // heroes by name
        int m_level = 10, m_otherLevel = 10;
        bool m_hasOpponent = true;
        std::string m_token = "arena-1";
        // To be watched in place of a battle.
        std::vector<uint8_t> m_record1 = {}, m_record2 = {};
        std::function<void(PVPSettings&)> m_changeSettings = nullptr;
        std::function<void(LevelDesign&)> m_changeLevel = nullptr;
    };
    explicit ArenaLab(const Options& options);
    ~ArenaLab();

    PVPField& Red() { return *m_player.GetBattleField(true); }
    PVPField& Blue() { return *m_player.GetBattleField(false); }
    static Hero* FindHero(PVPField& side, std::string_view name);

    // In seconds; frames of 20 ms with one fixed step each.
    void Run(float seconds);
    // False when the time runs out first.
    bool RunUntil(const std::function<bool()>& condition, float seconds);
    // Until it is played.
    void Begin();
    bool RunToResult(float seconds = 600);

    test::TestPlatform m_platform;
    const OpenLog m_openLog;
    PVPPlayer m_player;
    std::shared_ptr<PVPSettings> m_settings;
    LevelDesign m_design;
    std::vector<Protocol::S2CPvpBattleEndAck> m_results;  // told so far
    int m_time = 0;                                       // ms
};

}  // namespace VelmorGames
