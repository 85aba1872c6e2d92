#pragma once

#include <map>
#include <memory>
#include <string>
#include <string_view>
#include <vector>

#include "battle/behaviours/Creep.h"
#include "battle/behaviours/Hero.h"
#include "battle/flow/LevelBuilder.h"
#include "battle/flow/PVEPlayer.h"
#include "battle/level/Spawner.h"
#include "battle/level/ZoneManager.h"
#include "framework/services/DebugLogger.h"
#include "support/TestPlatform.h"

namespace VelmorGames {

// The game's own, once for all tests.
void LoadShippedTables();

// What the game logs is in the platform's log as well.
class OpenLog {
public:
    ~OpenLog() { m_lines.End(); }

private:
    platform::Subscription m_lines = ConnectConsole(DebugPublisher::Listener(), [](LogType) { return true; });
};

// A battle without a picture: a small field or a shipped level, the game's own tables, and its clocks moved by hand.
// The same seed and the same steps give the same battle.
//
//     BattleLab lab("> . o . x");            // one row of cells: a lane from > to x, a platform at o
//     lab.Place("Leandro", {2, 0});
//     lab.Send("Snicker");
//     lab.Run(10);
//     EXPECT_THAT(lab.Story(), HasSubstr("Snicker dies by Leandro"));
class BattleLab {
public:
    struct Options {
        int m_seed = 1;
        int m_cost = 99;
        int m_crystal = 99;
        int m_heroLevel = 1;
        bool m_isStoryOn = true;
        std::vector<uint8_t> m_record = {};  // to be fought again by itself
    };
    BattleLab(std::string_view field, const Options& options);
    explicit BattleLab(std::string_view field) : BattleLab(field, Options()) {}
    // A stage of the game with its waves.
    BattleLab(int stage, const Options& options);
    ~BattleLab();

    // --- Who takes part, by name
    using Names = std::vector<std::pair<int, std::string>>;
    static const Names& Heroes();  // and traps, barriers…
    static const Names& Monsters();
    static int RecommendedLevel(int stage);
    static int IdOf(std::string_view name);
    // One for the lineup; joins before the battle begins or while it runs.
    Hero* Recruit(std::string_view name);
    Hero* Recruit(int configId);
    // Recruits him if need be, and puts him on this cell. Null when that is refused.
    Hero* Place(std::string_view name, Int2 cell);
    bool Place(Hero* hero, Int2 cell);
    // A monster at the beginning of the lane.
    Creep* Send(std::string_view name, int level = 1, int lane = 1);
    Creep* Send(int configId, int level = 1, int lane = 1);

    // --- Time, in seconds: frames of 20 ms with one tick each.
    void Begin();  // until it is played
    void Run(float seconds);
    // False when the time runs out first.
    bool RunUntil(const std::function<bool()>& condition, float seconds);

    // Puts on whom the cost and the field allow, and casts what is ready, until the battle is decided. False when it
    // isn't within this time.
    bool PlayToTheEnd(float seconds = 700);

    // What happened, line by line: "12.34 Snicker dies by Leandro".
    const std::string& Story() const { return m_story; }
    void Forget() { m_story.clear(); }
    // Over all actors: places, health, energy.
    uint32_t Checksum() const;
    // Whoever is on the field, or null.
    Actor* Find(std::string_view name);
    std::string NameOf(const Actor* actor) const;

    std::function<void()> OnSecond;  // of the battle

    test::TestPlatform m_platform;
    const OpenLog m_openLog;
    PVEPlayer m_player;
    std::shared_ptr<PVESettings> m_settings;
    std::shared_ptr<LevelDesign> m_design;
    int m_time = 0;  // ms
    int m_monsters = 0;

private:
    void Open(const Options& options);
    void DeployEverybody();
    void CastWhatIsReady();
    void Listen(Actor* actor);
    void Tell(const std::string& line);

    Options m_options;
    std::string m_story;
    std::map<uint64_t, std::string> m_names;
    platform::Disposer m_listeners;
};

}  // namespace VelmorGames
