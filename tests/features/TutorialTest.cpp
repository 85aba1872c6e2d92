/*
 * Checks which battle events start a story, how guide points are read from XML, and which guide
 * step begins on which screen. The trigger tests lead a StoryTriggers object through simulated
 * ticks and change the battle before Fire sees it. GuideTest puts both managers on a kernel object
 * and drives the guides by published screen and popup events, by OnLobbyScene and by new lists
 * through RefreshGuideList. After such a step, Running tells which row was chosen.
 */
#include <gmock/gmock.h>

#include "battle/BattleTypes.h"
#include "config/Tables.h"
#include "features/tutorial/GuideManager.h"
#include "features/tutorial/GuidePoint.h"
#include "features/tutorial/StoryManager.h"
#include "features/tutorial/StoryTriggers.h"
#include "framework/kernel/GameKernel.h"
#include "support/TestPlatform.h"
#include "ui/core/UIScreenController.h"
#include "ui/popups/UIPopupConfirm.h"

namespace VelmorGames {
namespace {

using testing::ElementsAre;

// === When a battle's story begins

using Trigger = Template::StoryTemplate::Trigger;

// TICK is in milliseconds of battle time. Ticks are counted from 1, so 0 is free to mean that
// nothing fired.
constexpr int TICK = 20, NEVER = 0;

// The tick on which one of them fires, of two hundred.
int FiresAt(
    const std::vector<Trigger>& triggers, const std::function<void(int tick, StoryBattle&)>& play,
    const StoryTriggers::HealthOf& healthOf = [](uint64_t) { return std::nullopt; }) {
    // One object serves the whole run, because a trigger has to remember between ticks when its
    // condition was first met.
    StoryTriggers story;
    StoryBattle battle;
    battle.Delta = TICK;
    for (int tick = 1; tick <= 200; ++tick) {
        battle.BattleTime = tick * TICK;
        play(tick, battle);
        // The 0.25 is a step of time apart from the battle's: four calls add up to the one second
        // that two heroes must stay, so that case fires on tick 4, when the battle is only 80 ms
        // old.
        if (story.Fire(triggers, battle, 0.25f, healthOf)) return tick;
    }
    return NEVER;
}

TEST(StoryTriggers, FireAMomentAfterWhatTheyWaitFor) {
    const auto nothing = [](int, StoryBattle&) {};
    const auto kills = [](int count) {
        return [count](int, StoryBattle& battle) { battle.KilledMonsters = count; };
    };
    const auto heroes = [](int count) {
        return [count](int, StoryBattle& battle) { battle.HeroesOnField = count; };
    };
    const auto ends = [](int tick, StoryBattle& battle) {
        battle.State = tick < 7 ? 0 : int(BattleState::Settlement);
    };
    // A trigger is a kind and its parameter. Kind 1 waits for battle time, and 500 ms are 25
    // ticks. Five kills are there from tick 1, at 20 ms, and fire on tick 31, at 620 ms, which is
    // 600 ms later. In the last case the second trigger is due at 100 ms and overtakes the first.
    const struct {
        const char* m_what;
        std::vector<Trigger> m_triggers;
        std::function<void(int, StoryBattle&)> m_play;
        int m_expected;
    } CASES[] = {
        {"after half a second", {{1, 500}}, nothing, 25},
        {"never by itself", {{2, 1}}, nothing, NEVER},
        {"five monsters from the start", {{4, 5}}, kills(5), 31},
        {"one too few", {{4, 5}}, kills(4), NEVER},
        {"two heroes for a second", {{5, 2}}, heroes(2), 4},
        {"at the end", {{6, 0}}, ends, 7},
        {"unknown", {{99, 0}}, nothing, NEVER},
        {"the first that fires", {{4, 5}, {1, 100}}, kills(5), 5},
    };
    for (const auto& c : CASES)
        EXPECT_EQ(c.m_expected, FiresAt(c.m_triggers, c.m_play)) << c.m_what;
}

TEST(StoryTriggers, SeeWhoeverIsWeak) {
    // HALF is 50 percent in hundredths, while the health handed in is in whole percent. The limit
    // itself isn't weak: 49 fires and 50 doesn't, and 0 counts as weak too. Hero 8 has no health
    // to tell and is passed over, so hero 1 decides.
    constexpr int HERO_HP = 3, MONSTER_HP = 7, HALF = 5000;
    const auto field = [](int, StoryBattle& battle) {
        battle.HeroIds = {8, 1};  // the first one isn't there
        battle.MonsterIds = {2};
    };
    const auto with = [](int hero, int monster) {
        return [=](uint64_t id) { return id == 8 ? std::nullopt : std::optional(id == 1 ? hero : monster); };
    };
    // 200 ms after the tick that saw it.
    EXPECT_EQ(12, FiresAt({{HERO_HP, HALF}}, field, with(49, 100)));
    EXPECT_EQ(12, FiresAt({{HERO_HP, HALF}}, field, with(0, 100)));
    EXPECT_EQ(NEVER, FiresAt({{HERO_HP, HALF}}, field, with(50, 10)));
    EXPECT_EQ(12, FiresAt({{MONSTER_HP, HALF}}, field, with(100, 10)));
}

// === Where stories point at

TEST(GuidePoints, DamagedOnesAreLeftOut) {
    test::TestPlatform platform;
    GuidePoints points;
    // Points 7 and 11 remain. Id 0, the 8 whose position lacks its second number, the 9 without a
    // GuideType and the id that is no number are left out. The second 7 doesn't replace the first,
    // whose type stays Circle. One position is enough for 11.
    ReadGuidePoints(platform::XmlElement::Parse(R"(<Guides>
        <Point><Id>7</Id><GuideType>1</GuideType><Position>-60.5:-40,-60.5:40,60:40,60:-40,9:9</Position></Point>
        <Point><Id>7</Id><GuideType>0</GuideType><Position></Position></Point>
        <Point><Id>0</Id><GuideType>0</GuideType><Position></Position></Point>
        <Point><Id>8</Id><GuideType>0</GuideType><Position>10</Position></Point>
        <Point><Id>9</Id><Position>1:1</Position></Point>
        <Point><Id>ten</Id><GuideType>0</GuideType><Position>1:1</Position></Point>
        <Point><Id>11</Id><GuideType>2</GuideType><Position>10:20</Position></Point></Guides>)"),
                    points);
    ASSERT_EQ(2u, points.Count());
    EXPECT_EQ(GuideImageType::Circle, points.Find(7)->GuideType);
    EXPECT_EQ(platform::Vec2(60, -40), points.Find(7)->Position[3]);
    EXPECT_EQ(platform::Vec2(10, 20), points.Find(11)->Position[0]);
    EXPECT_EQ(platform::Vec2(), points.Find(11)->Position[1]);

    GuidePoints again;
    ReadGuidePoints(platform::XmlElement::Parse(WriteGuidePoints(points).Write()), again);
    EXPECT_EQ(points.Find(7)->Position, again.Find(7)->Position);
    EXPECT_EQ(GuideImageType::DargUp, again.Find(11)->GuideType);
}

// === Which step begins

class UITavernController : public UIScreenController {
    VELMOR_CLASS(UITavernController);
};

class GuideTest : public RegistryTest {
protected:
    GuideTest() {
        using namespace Template;
        Load<StoryTemplate>("StorysConfig",
                            {{.ID = 1, .StoryID = 5, .ActionOrder = 1, .ActionType = 1, .StoryText = 1}});
        // Rows without a ParentId are the guides, the others their steps, though a guide's own row
        // can run as well, as 700 and 600 do. In the tavern 11 goes before 10 by its Order, 1
        // against 5. The 99 in PreIds has no row and doesn't hold 12 back once 11 is finished.
        Load<GuideTemplate>(
            "GuidesConfig",
            {{.Id = 10, .StoryId = 5, .Order = 5, .UICondition = "UITavern"},
             {.Id = 11, .ParentId = 10, .StoryId = 5, .Order = 1, .UICondition = "UITavern"},
             {.Id = 12, .ParentId = 10, .StoryId = 5, .PreIds = {11, 99}, .UICondition = "LobbyScene"},
             {.Id = 13, .ParentId = 10, .StoryId = 5, .UICondition = "UIPopupConfirm", .Submit = 1},
             {.Id = 14, .ParentId = 10, .UICondition = "LobbyScene"},
             {.Id = 400, .UICondition = "UITavern"},
             {.Id = 401, .ParentId = 400, .StoryId = 5, .UICondition = "UITavern"},
             {.Id = 700, .StoryId = 5, .UICondition = "UITavern"},
             {.Id = 600, .StoryId = 5, .UICondition = "LobbyScene", .Submit = 1}});
        SceneObject* const kernel = SceneObject::Create("Kernel");
        kernel->Add<StoryManager>();
        m_guides = kernel->Add<GuideManager>();
        m_guides->Setup();
        m_guides->LobbyLoaded = true;
        m_guides->RefreshGuideList({10, 77}, false);
    }
    // The body of a destructor runs before the members are destroyed, so the kernel is forgotten
    // while m_platform and m_tavern still exist.
    ~GuideTest() override { GameKernel::Forget(); }

    void ShowTavern() { GameKernel::Publish(ScreenSwitchEvent{&m_tavern, ScreenState::OnForeground}); }
    static void ShowPopup(bool isShown) {
        GameKernel::Publish(
            PopupSwitchEvent{isShown ? std::make_shared<UIPopupConfirmViewModel>() : nullptr, isShown, ""});
    }
    // 0 for none.
    int Running() const { return m_guides->RunningGuide() ? m_guides->RunningGuide()->Tempalte->Id : 0; }

    test::TestPlatform m_platform;
    UITavernController m_tavern;
    GuideManager* m_guides = nullptr;
};

TEST_F(GuideTest, EachScreenBeginsItsOwnStep) {
    std::vector<int> running;
    const auto note = [&] { running.push_back(Running()); };
    m_guides->OnLobbyScene(), note();  // 12 comes after 11, 14 has no story
    ShowTavern(), note();              // by order
    m_guides->TryFinishGuide(), note();
    m_guides->OnLobbyScene(), note();
    m_guides->TryFinishGuide();
    // Having finished 11 is enough to let 12 begin, but it doesn't keep 11 from running again.
    // That changes when 13, the step with Submit, is finished.
    ShowTavern(), note();  // once more, before the others
    ShowPopup(true), note();
    ShowTavern(), note();  // below it
    m_guides->TryFinishGuide(), note();
    ShowPopup(false);
    ShowTavern(), note();  // until the server has answered
    EXPECT_THAT(running, ElementsAre(0, 11, 0, 12, 11, 13, 13, 0, 0));

    m_guides->RefreshGuideList({700, 10}, false);  // it hasn't heard yet
    ShowTavern();
    EXPECT_EQ(700, Running());
    // The running 700 is missing from the new list, so it stops at once; 600 then waits for the
    // lobby.
    m_guides->RefreshGuideList({600}, false);
    EXPECT_EQ(0, Running());
    m_guides->OnLobbyScene();
    EXPECT_EQ(600, Running());
}

TEST_F(GuideTest, IdleRewardsStayOpenWhileTheirGuideRuns) {
    EXPECT_FALSE(m_guides->IsHangupGuide());
    // Row 400 has no story of its own, so its step 401 is what runs in the tavern.
    m_guides->RefreshGuideList({400}, false);
    ShowTavern();
    EXPECT_TRUE(m_guides->IsHangupGuide());
    m_guides->Shutdown();
    EXPECT_FALSE(m_guides->IsHangupGuide());
}

}  // namespace
}  // namespace VelmorGames
