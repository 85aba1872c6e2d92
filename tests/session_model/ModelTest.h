/*
 * Sets up a fresh Me for each model test, on top of small config tables and a fixed server time,
 * and records what the model announces. Announced registers itself as the reward queue, scene flow
 * and red dot service, so calls made by the model end up in a list of gains and a map of red dot
 * counts that tests read back. The fixture's members come first, then the clock and the tables,
 * and Me last. Teardown goes the other way, so Me lives only while everything around it is in
 * place.
 */
#pragma once

#include <string>
#include <vector>

#include "config/Tables.h"
#include "framework/services/TimerUtil.h"
#include "session/interfaces/RedDots.h"
#include "session/interfaces/RewardQueue.h"
#include "session/interfaces/SceneFlow.h"
#include "session/model/Me.h"
#include "support/TestPlatform.h"

namespace VelmorGames {

// Writes down what the model announces.
struct Announced : RewardQueue, SceneFlow, RedDots {
    // The services are given this object's address, so it has to stay where it was made; the
    // fixture keeps it as a plain member.
    Announced() {
        RewardQueue::Provide(this);
        SceneFlow::Provide(this);
        RedDots::Provide(this);
    }
    // Writes the card's Id, not its LocalId, so a card of hero 101 reads "new card 101".
    void PushNewCard(const std::shared_ptr<Card>& card) override { Add("new card", card->Id); }
    void PushPlayerLevelUp(int, int newLevel) override { Add("level", newLevel); }
    void PushVipLevelUp(int, int newLevel) override { Add("vip", newLevel); }
    void PushTimeLimitPackage(int64_t endTime) override { Add("package", endTime); }
    // Goes into the same list as the gains, so a test can check what was announced before and
    // after it.
    void PopAction() override { m_gains.push_back("shown"); }
    bool IsLobbyActive() const override { return m_isLobbyActive; }
    // Replaces the count, while AddNewNotice adds to it. A type not yet in the map starts from 0.
    void SetNewNotice(NewNoticeType type, int count) override { m_redDots[type] = count; }
    void AddNewNotice(NewNoticeType type, int number) override { m_redDots[type] += number; }

    // Empties the list as it returns it, so a second call gives only what was announced since the
    // first.
    std::vector<std::string> TakeGains() { return std::exchange(m_gains, {}); }

    // Tests may set this to false to see how the model acts outside the lobby.
    bool m_isLobbyActive = true;
    std::map<NewNoticeType, int> m_redDots;

private:
    // Takes 64 bits because the end time of a package passes through here as well as ids and
    // levels.
    void Add(const std::string& what, int64_t number) {
        m_gains.push_back(what + " " + std::to_string(number));
    }

    std::vector<std::string> m_gains;
};

// A player who has just been made, and small tables with round numbers: hero 101 has 1000 attack at any
// level, and class 1 leaves all numbers as they are.
class ModelTest : public RegistryTest {
protected:
    static constexpr int64_t NOW = 1'700'000'000'000;
    static constexpr int32_t ATTACK = static_cast<int32_t>(PropertyType::Attack);

    // Runs after the members are made, so the services of m_announced are already provided when
    // Me::Create is called below.
    ModelTest() {
        TimerUtil::SetServerTimeInfo(NOW, 0);
        using namespace Template;
        // Hero 101 is given no attack growth, which is why its attack stays at 1000. Hero 102 sets
        // only a few fields and leaves the others at their defaults.
        Load<HeroTemplate>("HerosConfig",
                           {{.Id = 101,
                             .DefaultClass = 5,
                             .Profession = 1,
                             .BaseHP = 1000,
                             .GrowthHP = 35.5,
                             .BaseAttack = 1000,
                             .BaseMagicDefence = 10,
                             .GrowthMagicDefence = 3,
                             .AttackRate = 900,
                             .CriticalRate = 25,
                             .Icon = "hero.png",
                             .Skills = {{.SkillId = 1010}, {.SkillId = 1011}, {.SkillId = 1017}},
                             .DefaultPower = 300,
                             .GrowthPower = 20},
                            {.Id = 102, .DefaultClass = 1, .Profession = 2, .BaseAttack = 500}});
        // Both heroes find their DefaultClass here: 5 for hero 101 and 1 for hero 102.
        Load<HeroClassTemplate>("HeroClasssConfig", {{.Id = 1, .LevelLimit = 40, .BaseHeroClassRate = 1.0},
                                                     {.Id = 5, .LevelLimit = 100, .BaseHeroClassRate = 1.2},
                                                     {.Id = 7, .LevelLimit = 140, .BaseHeroClassRate = 1.5}});
        // The ranges join without a gap, 10 to 11 and 40 to 41, so a level from 1 to 100 falls in
        // exactly one row.
        Load<HeroGrowthTemplate>("HeroGrowthsConfig",
                                 {{.LevelRange = {{.MinLevel = 1, .MaxLevel = 10}}, .LevelRate = 10},
                                  {.LevelRange = {{.MinLevel = 11, .MaxLevel = 40}}, .LevelRate = 10.2},
                                  {.LevelRange = {{.MinLevel = 41, .MaxLevel = 100}}, .LevelRate = 20}});
        // A sword in two levels, and a shield.
        Load<EquipValueTemplate>("EquipValuesConfig", {{.LevelId = SWORD,
                                                        .Class = 1,
                                                        .Level = 1,
                                                        .Professional = 1,
                                                        .Position = 1,
                                                        .Attributes = {{.Id = ATTACK, .Value = 1000}}},
                                                       {.LevelId = SWORD_2,
                                                        .Class = 1,
                                                        .Level = 2,
                                                        .Professional = 1,
                                                        .Position = 1,
                                                        .Attributes = {{.Id = ATTACK, .Value = 2000}}},
                                                       {.LevelId = SHIELD,
                                                        .Class = 1,
                                                        .Level = 1,
                                                        .Professional = 1,
                                                        .Position = 2,
                                                        .Attributes = {{.Id = ATTACK, .Value = 500}}}});
        Load<ArtifactTemplate>("ArtifactsConfig", {{.Id = RING,
                                                    .Icon = "a1",
                                                    .PowerRate = 0.5,
                                                    .Attributes = {{.Id = ATTACK, .Type = 1, .Num = 120}}}});
        Load<ItemTemplate>("ItemsConfig", {{.Id = 602002, .Type = 1}, {.Id = 700001, .Type = 2}});
        // Drops any instance that is still there, so that no state passes from one test to the
        // next.
        Me::Destroy();
        Me::Create();
    }
    // This body runs before the members are destroyed, so Me can still reach m_announced and
    // m_platform while it goes.
    ~ModelTest() override {
        Me::Destroy();
        TimerUtil::Reset();
    }

    // The two swords share class, profession and position and differ in level and attack, 1000
    // against 2000. The shield has position 2, so it can be told from them by place.
    static constexpr int32_t SWORD = 310111;
    static constexpr int32_t SWORD_2 = 310121;
    static constexpr int32_t SHIELD = 310112;
    static constexpr int32_t RING = 9001;

    // Makes hero 101 at level 1 and quality 1. The index becomes the card's local id: the card
    // made from Hero(2) is found by GetCardByLocalId(2). Equips are passed by index, and an
    // artifact of 0 is the default.
    static Protocol::PlayerHeroInfoProto Hero(int32_t index, std::vector<int32_t> equips = {},
                                              int32_t artifact = 0) {
        Protocol::PlayerHeroInfoProto hero;
        hero.PropertyBaseInfo = {{.Id = 101, .Index = index, .Level = 1, .Quality = 1}};
        for (const int32_t equip : equips)
            hero.Equips.push_back({.Index = equip});
        hero.Artifact = artifact;
        return hero;
    }

    test::TestPlatform m_platform;
    Announced m_announced;
};

}  // namespace VelmorGames
