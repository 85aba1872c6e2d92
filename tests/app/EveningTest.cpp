#include <random>

#include "app/Newcomer.h"
#include "features/tutorial/UIStory.h"
#include "framework/util/Files.h"
#include "platform/input/Input.h"
#include "protocol/battle.h"

namespace VelmorGames {
namespace {

using testing::ElementsAre;
using testing::IsEmpty;

constexpr int ISOLDE = 105001, FIRST_STAGE = 510101;

bool HasWon(int stage) {
    return ProgressOf(*ConfigManager::Instance().FindDuplicateTemplate(stage)).star > 0;
}
int HighestLevel() {
    return Me::Instance()->GetDescendCardListByLevel().front()->Level();
}

TEST_F(Newcomer, SpendsTheFirstEveningInWickhold) {
    Enter();
    FightTheLedBattles();
    CallSomebody();
    EXPECT_NE(nullptr, Me::Instance()->GetCardByTemplateId(ISOLDE));
    FightAlone();
    EXPECT_TRUE(HasWon(FIRST_STAGE));
    m_platform.Run(1);
    EXPECT_EQ(0, Step()) << "on the map the player may go on";
    m_platform.Tap("UIChapter/btnBack");
    TrainSomebody();
    WaitFor("the training", [] { return HighestLevel() == 2; });

    // The village is his, also the next day.
    m_platform.Run(3);
    m_platform.Tap("UICardDetails/btnBack");
    m_platform.Run(1);
    m_platform.Tap("Lobby/bar/lobby");
    m_platform.Run(3);
    EXPECT_EQ(0, Step());
    Restart();
    EnterVillage();
    m_platform.Run(3);
    EXPECT_EQ(0, Step());
    EXPECT_NE(nullptr, Me::Instance()->GetCardByTemplateId(ISOLDE));
    EXPECT_TRUE(HasWon(FIRST_STAGE));
    EXPECT_EQ(2, HighestLevel());

    // Later each new thing brings a hint, which any tap ends.
    m_server->Do(
        [](LocalServer::Game& game) { game.m_player.m_stages[510102] = {.m_stars = 3, .m_times = 1}; });
    OpenScreen("UITask");
    m_platform.Run(1);
    RevokeToBottom();
    m_platform.Run(1);
    OpenScreen("UICardDetails");
    Follow({510201101});
    m_platform.Run(1);
    EXPECT_EQ(0, Step());
    EXPECT_THAT(m_platform.Log.Lines(LogKind::Error), IsEmpty());
}

// Whoever breaks off is shown the way on when he comes back.
TEST_F(Newcomer, ComesBackAfterEachStep) {
    constexpr struct {
        int m_step, m_next;  // in a battle that begins anew
    } STEPS[] = {
        {510000101, 510000101}, {510000102, 510000101}, {510000103, 510000101}, {510000201, 510000101},
        {510001101, 510001101}, {510001102, 510001101}, {510001103, 510001101}, {510101101, 510101101},
        {510102101, 510104101}, {510103101, 510104101}, {510104101, 510104101}, {510105101, 510104101},
        {510106101, 510104101}, {510107101, 510107101}, {510108101, 510107101},
    };
    int account = 100;
    for (const auto& [step, next] : STEPS) {
        SCOPED_TRACE(step);
        m_platform.Sdk.On("login", [this, id = ++account] {
            m_platform.Sdk.Answer("didLoginCallback",
                                  Format(R"({{"status":0,"gss_uid":{0},"signature":"s","data":[]}})", id));
        });
        Restart();
        Enter();
        PlayUntil(step);
        Finish(step);
        Restart();
        WaitForStep(next);
    }
}

TEST_F(Newcomer, IsWaitedForByStories) {
    Enter();
    WaitForStep(510000101);
    const std::string whole = "Wickhold has one lamp and many shadows.";
    const std::string written = m_platform.TextOf("UIStory/bottomTalkItem/txtContent");
    EXPECT_LT(written.size(), whole.size());
    EXPECT_EQ(written, whole.substr(0, written.size()));
    Obey();
    EXPECT_EQ(whole, m_platform.TextOf("UIStory/bottomTalkItem/txtContent"));
    EXPECT_EQ(510000101, Step());
    m_platform.Tap("UIStory/toggleAuto");
    WaitForStep(510000102);

    // Taps don't end the drag lesson, nor does a card that is dropped beside the lane.
    const int time = Battle()->GameTime();
    const float cost = Battle()->TotalCost();
    const Vec2 card = test::TestPlatform::CentreOf(m_platform.Find("UIStory/passthroughEvent"));
    m_platform.Tap(card);
    m_platform.Tap({540, 960});
    m_platform.Touch().Down(card).MoveTo(card + Vec2{0, 60}).MoveTo({60, 1200}).MoveTo({60, 1200}).Up();
    m_platform.Run(2);
    EXPECT_EQ(510000102, Step());
    EXPECT_EQ(time, Battle()->GameTime());
    EXPECT_GT(Battle()->TotalCost(), cost) << "whom he can't pay yet he can pay in the end";
    m_platform.Tap("UIStory/btnSkip");
    WaitUntilShown("UIPopupConfirm/btnCancel");
    m_platform.Tap("UIPopupConfirm/btnCancel");
    m_platform.Run(0.5f);
    EXPECT_EQ(510000102, Step());
    Obey();
    EXPECT_EQ(510000103, Step());

    // Her panel covers the hand, until a lesson needs that.
    Finish(510000103);
    m_platform.Run(1);
    const auto* const scene = GameManager::GetActiveScene<BattleScene>();
    const auto* const bruna = dynamic_cast<const UIGameCardView*>(scene->GameView()->Cards()[0].Get());
    m_platform.Tap(bruna->Object());
    WaitForStep(510000201);
    EXPECT_TRUE(bruna->SkillUsable());
    Finish(510000201);
    m_platform.Run(2);
    EXPECT_FALSE(bruna->SkillUsable());

    // Nobody is left whom the next lesson could wait for.
    WaitFor("the second battle",
            [] { return State() == BattleState::Playing && Battle()->GameTime() < 100; });
    m_platform.Run(0.1f);
    Battle()->AddCost(100);
    const auto& cards = GameManager::GetActiveScene<BattleScene>()->GameView()->Cards();
    Drag(*cards[1], {4, 5});
    Drag(*cards[2], {1, 7});
    WaitForStep(510001101);
    Finish(510001101);
    m_platform.Run(1);
    EXPECT_EQ(0, Step());
    EXPECT_THAT(m_platform.Log.Lines(LogKind::Error), IsEmpty());
}

// What was skipped stays away, the next one comes all the same, and what ends the session lies above it.
TEST_F(Newcomer, IsHeldByNoGuide) {
    const auto skip = [this](int step) {
        WaitForStep(step);
        m_platform.Tap("UIStory/btnSkip");
        WaitUntilShown("UIPopupConfirm/btnOK");
        m_server->DropConnections();
        m_platform.Tap("UIPopupConfirm/btnOK");
    };
    Enter();
    FightTheLedBattles();
    skip(510101101);
    WaitForStep(510104101);
    Restart();
    skip(510104101);
    m_platform.Run(5);
    EXPECT_EQ(0, Step());
    m_platform.Tap("Lobby/bar/heroes");
    WaitUntilShown("UIPack/list");
    m_platform.Tap("Lobby/bar/lobby");
    m_platform.Run(2);
    EXPECT_EQ(0, Step()) << "he has heard it";
    OpenScreen("UIDrawCard");
    WaitForStep(510102101);
    m_server->Stop();
    WaitUntilShown("UIPopupConfirm/btnOK");
    m_platform.Tap("UIPopupConfirm/btnOK");
    WaitUntilShown("Entry/btnStart");
    EXPECT_FALSE(m_platform.IsShown("UIStory"));
}

// The call was not made, so that its lesson begins anew.
TEST_F(Newcomer, IsLedOnOnceTheConnectionIsBack) {
    Enter();
    FightTheLedBattles();
    Follow({510101101});
    WaitForStep(510102101);
    m_server->Stop();
    Obey();
    m_platform.Run(1);
    RestartServer();
    WaitFor("the connection", NetManager::IsConnected);
    Follow({510102101});
    WaitUntilShown("UICardDrawShow/objCloseText");
}

// What can't be shown holds nobody up, and what comes too late isn't shown any more.
TEST_F(Newcomer, GoesOnWithoutAStory) {
    const std::string story = "UI/UIStory";
    m_platform.Content.Hold(story);
    Enter();
    WaitFor("the story", [] { return Step() != 0; });
    m_platform.Run(2);
    Battle()->QuitBattle();
    EXPECT_EQ(0, Step());
    m_platform.Content.Let(story);
    m_platform.Run(0.5f);
    EXPECT_FALSE(m_platform.IsShown("UIStory"));
    // Given up, the first battle begins anew.
    WaitForStep(510000101);
    EXPECT_EQ(510000, GameManager::GetActiveScene<BattleScene>()->Settings()->DuplicateId);
    EXPECT_THAT(m_platform.Log.Lines(LogKind::Error), IsEmpty());

    Restart();
    m_platform.Content.Fail(story);
    WaitFor("the next battle", [] {
        const auto* const scene = GameManager::GetActiveScene<BattleScene>();
        return scene && scene->Settings() && scene->Settings()->DuplicateId == 510001;
    });
}

// Who skips the drag lesson hears how to go on, and of no sign that doesn't glow.
TEST_F(Newcomer, SkipsALesson) {
    Enter();
    WaitForStep(510000101);
    m_platform.Tap("UIStory/btnSkip");
    WaitUntilShown("UIPopupConfirm/btnOK");
    m_platform.Tap("UIPopupConfirm/btnOK");
    WaitFor("the hint", [this] { return m_platform.IsShown("UITips"); });
    EXPECT_THAT(m_platform.TextOf("UITips"), testing::HasSubstr("Drag"));
    WaitFor("the fifth monster's end", [this] {
        EXPECT_EQ(0, Step()) << "she is still in the hand";
        return Battle()->KilledMonsterCount() == 5 || Step() != 0;
    });
}

// Whether to skip a lesson is asked no longer than that is told.
TEST_F(Newcomer, IsNotAskedAboutALessonThatIsGone) {
    Enter();
    FightTheLedBattles();
    WaitForStep(510101101);
    m_platform.Tap("UIStory/btnSkip");
    WaitUntilShown("UIPopupConfirm/btnOK");
    m_server->Do([](LocalServer::Game& game) {
        LocalServer::Changes changes;
        game.GiveItem(LocalServer::PLAYER_EXP, 300, changes);
    });
    CloseRewards();
    WaitForStep(510101101);
    EXPECT_FALSE(UIViewManager::Instance()->HasPopup());
}

// One that the server refuses, or its end, is begun from the village.
TEST_F(Newcomer, IsLedBackToTheFirstBattle) {
    m_server->AnswerNext<Protocol::C2SDuplicateBattleBeginReq>(Protocol::S2CDuplicateBattleBeginAck{});
    Enter();
    Follow({510100101});
    WaitForStep(510000101);
    m_server->AnswerNext<Protocol::C2SDuplicateBattleEndReq>(Protocol::S2CDuplicateBattleEndAck{});
    Follow({510000101, 510000102, 510000103, 510000201, 510100101});
    WaitForStep(510000101);
}

// The next guide's screen shows for a moment only while ten more are called.
TEST_F(Newcomer, CallsTenMoreUndisturbed) {
    Enter();
    FightTheLedBattles();
    Follow({510101101, 510102101});
    WaitUntilShown("UICardDrawShow/btnSummon");
    m_platform.Run(1);
    m_platform.Tap("UICardDrawShow/btnSummon");
    m_platform.Run(3);
    ASSERT_TRUE(m_platform.IsShown("UICardDrawShow"));
    EXPECT_FALSE(m_platform.IsShown("UIStory"));
}

// What lies over the village comes first, also when a screen above it closes.
TEST_F(Newcomer, IsLeftAloneWithAPopup) {
    Enter();
    FightTheLedBattles();
    WaitForStep(510101101);
    OpenPopup("UIPopupFastReward").ForGood();
    WaitFor("the popup", [] { return Step() == 0; });
    OpenScreen("UITask");
    m_platform.Run(1);
    RevokeToBottom();
    m_platform.Run(1);
    EXPECT_EQ(0, Step());
    m_platform.Key(Key::Back);
    WaitForStep(510101101);
}

// Nor does he win by himself who only watches: the monsters get through, but they are too few.
TEST_F(Newcomer, CantLoseTheLedBattles) {
    Enter();
    for (int tries = 0; !m_platform.IsShown("Lobby/btnPlay"); ++tries) {
        ASSERT_LT(tries, 1000);
        if (m_platform.IsShown("UIPopupConfirm/btnOK")) {
            m_platform.Tap("UIPopupConfirm/btnOK");
        } else if (Step() != 0 && m_platform.IsShown("UIStory")) {
            m_platform.Key(Key::Back);
        }
        m_platform.Run(0.5f);
    }
    EXPECT_TRUE(HasWon(510000));
    EXPECT_TRUE(HasWon(510001));
}

// What stories point at can be moved by hand, for those who make them.
TEST_F(Newcomer, PointersCanBeEdited) {
    Enter();
    FightTheLedBattles();
    WaitForStep(510101101);
    Obey();  // the text is there
    m_platform.Find("UIStory/editor")->SetActive(true);
    m_platform.Run(0.1f);
    m_platform.Tap("UIStory/btnEdit");
    const Vec2 before = GuidePoint::CentreOf(StoryManager::Instance()->GetGuidePoint(101)->Position);
    const Vec2 place = test::TestPlatform::CentreOf(Target());
    m_platform.Touch().Down(place).MoveTo(place + Vec2{0, 50}).MoveTo(place + Vec2{100, 50}).Up();
    m_platform.Tap("UIStory/btnShape");
    m_platform.Tap("UIStory/btnEdit");
    const GuidePoint& point = *StoryManager::Instance()->GetGuidePoint(101);
    EXPECT_NEAR(0, Vec2::Distance(before + Vec2{100, 50}, GuidePoint::CentreOf(point.Position)), 1);
    EXPECT_EQ(GuideImageType::Circle, point.GuideType);
    EXPECT_TRUE(m_platform.IsShown("UIStory/circleImage"));
    const std::string file = Utility::ReadData(Utility::PersistentDataPath() + "/Package/Guide/guide.xml");
    EXPECT_THAT(file, testing::HasSubstr("<Id>101</Id>"));
    EXPECT_EQ(510101101, Step());
}

TEST_F(Newcomer, IsComfortedAfterADefeat) {
    Enter();
    FightTheLedBattles();
    CallSomebody();
    Follow({510103101, 510104101, 510105101, 510106101});
    WaitFor("the battle", [] { return State() == BattleState::Playing; });
    Battle()->QuitBattle();
    Follow({510204101});
    LeaveResult("UIChapter/btnBack");
    m_platform.Tap("UIChapter/btnBack");
    TrainSomebody();
}

TEST_F(Road, ThoseWhoHaveComeFarAreToldNothing) {
    EnterVillage();
    for (const char* const screen : {"UIDrawCard", "UIPack", "UICardAdvanced", "UILineup"}) {
        OpenScreen(screen);
        m_platform.Run(2);
        EXPECT_FALSE(Story::Current().StoryIsRunning()) << screen;
        RevokeToBottom();
        m_platform.Run(2);
        EXPECT_FALSE(Story::Current().StoryIsRunning());
    }
}

// In narrow and wide windows, too, each pointer lies on what it means.
class NewcomerIn : public Newcomer, public testing::WithParamInterface<Int2> {
protected:
    NewcomerIn() { platform::Application::Device().m_screenSize = GetParam(); }
    void OnStep(int step) override {
        m_platform.Run(8);  // until its text is written
        const SceneObject* const target = Target();
        if (!target) return;
        const auto hits = platform::Input::HitTest(test::TestPlatform::CentreOf(target));
        const auto below =
            std::ranges::find_if(hits, [](SceneObject* hit) { return !hit->InParents<UIStoryView>(); });
        ASSERT_NE(hits.end(), below) << step;
        const SceneObject* const control = platform::NearestHandler(*below, platform::PointerKind::Click);
        ASSERT_NE(nullptr, control) << step;
        const platform::Rect shown = target->Rect()->ScreenRect(), real = (*below)->Rect()->ScreenRect();
        EXPECT_LT(Vec2::Distance(shown.Centre(), real.Centre()), 0.5f * std::max(shown.width, shown.height))
            << step << " " << control->Name();
    }
};
INSTANTIATE_TEST_SUITE_P(Windows, NewcomerIn,
                         testing::Values(Int2{886, 1920}, Int2{1080, 1920}, Int2{1440, 1920}),
                         [](const auto& info) { return "W" + std::to_string(info.param.x); });

TEST_P(NewcomerIn, FindsEverythingThatIsPointedAt) {
    Enter();
    FightTheLedBattles();
    CallSomebody();
    FightAlone();
    m_platform.Tap("UIChapter/btnBack");
    TrainSomebody();
}

// Whoever touches whatever there is for ten minutes is neither stuck nor held by anybody.
class RestlessNewcomer : public Newcomer, public testing::WithParamInterface<uint32_t> {};
INSTANTIATE_TEST_SUITE_P(Seeds, RestlessNewcomer, testing::Range(1u, 4u));

TEST_P(RestlessNewcomer, GetsThroughOrStaysFree) {
    Enter();
    std::mt19937 random(GetParam());
    const auto anywhere = [&random] {
        return Vec2{float(std::uniform_int_distribution(0, 1079)(random)),
                    float(std::uniform_int_distribution(0, 1919)(random))};
    };
    for (float seconds = 0; seconds < 600; seconds += 0.3f) {
        const Vec2 from = anywhere();
        if (random() % 4 == 0) {
            const Vec2 to = anywhere();
            m_platform.Touch().Down(from).MoveTo(from + (to - from) * 0.5f).MoveTo(to).Up();
        } else {
            m_platform.Tap(from);
        }
        m_platform.Run(0.25f);
    }
    // Now he does what he is told, and goes home.
    for (int tries = 0; !m_platform.IsShown("Lobby/btnPlay") || Step() != 0; ++tries) {
        ASSERT_LT(tries, 2000) << "in step " << Step();
        if (Step() != 0 && m_platform.IsShown("UIStory")) {
            Obey();
        } else if (State() != BattleState::Playing && !UIViewManager::Instance()->IsBlock()) {
            m_platform.Key(Key::Back);
        }
        m_platform.Run(0.3f);
    }
}

}  // namespace
}  // namespace VelmorGames
