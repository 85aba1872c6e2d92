/*
 * Plays battles from the outside: the tests put simulated fingers on cards and cells, let time
 * run, and compare what the hud, the clock, the zones and the log show afterwards. The fixture
 * starts a level in its constructor, and a test calls Begin before it touches the field, because
 * cards and cells are of use once the battle state is Playing. A drag is made of Take, a move to
 * FingerAt and Up, and the player's own count, strength and zone units then tell whether the piece
 * was accepted. Strength is set directly with AddCost, so that a refusal has one known cause.
 * Scene and player are looked up anew at each call, since a test may open another battle halfway
 * through.
 */
#include <gmock/gmock.h>

#include "app/Game.h"
#include "battle/abilities/Ability.h"
#include "battle/actors/Actor.h"
#include "battle/actors/ActorManager.h"
#include "battle/actors/ActorProperty.h"
#include "battle/actors/Effect.h"
#include "battle/arena/PVPPlayer.h"
#include "battle/arena/RecordPlayer.h"
#include "battle/behaviours/Hero.h"
#include "battle/flow/PVEPlayer.h"
#include "battle/hud/BattleScene.h"
#include "battle/hud/OpenBattle.h"
#include "battle/hud/UIGame.h"
#include "battle/hud/UIGameCardEnergy.h"
#include "battle/hud/UIGameCardViews.h"
#include "battle/level/Barrier.h"
#include "battle/level/LevelExtension.h"
#include "battle/level/PathIndicator.h"
#include "battle/level/Placement.h"
#include "battle/level/Trap.h"
#include "battle/level/ZoneManager.h"
#include "battle/report/BattleReport.h"
#include "config/ConfigManager.h"
#include "framework/kernel/GameKernel.h"
#include "framework/kernel/GameManager.h"
#include "platform/app/Application.h"
#include "platform/graphics/Camera.h"
#include "platform/graphics/Screen.h"
#include "platform/input/Input.h"
#include "platform/render/Renderer.h"
#include "platform/template/Templates.h"
#include "platform/time/Time.h"
#include "platform/ui/Label.h"
#include "session/model/Me.h"
#include "support/TestPlatform.h"

namespace VelmorGames {
namespace {

using testing::HasSubstr;
using testing::IsEmpty;
using Status = UIGameActorHeadView::ActorStatus;

// A level played by hand, with all that is seen of it, and without a server.
class Battle : public testing::Test {
protected:
    // The platform has to exist before StartGame is called. It does, as members are built before
    // the constructor's body runs.
    explicit Battle(const char* level = "510101") { StartGame(level); }
    // Waits up to 30 seconds for the state Playing and starts nothing itself. A failed ASSERT
    // leaves just this method, not the test that called it. If an older battle is still Playing,
    // the wait ends at once with that one.
    void Begin() {
        ASSERT_TRUE(m_platform.RunUntil(
            [] { return Scene() && Scene()->GetBattleState() == BattleState::Playing; }, 30));
        EXPECT_FALSE(m_platform.IsShown("Start/title")) << "it would lie on the board";
    }

    static PVEPlayer* Player() { return GameManager::GetActivePlayer<PVEPlayer>(); }
    static BattleScene* Scene() { return GameManager::GetActiveScene<BattleScene>(); }
    // Of the first hero who fits the kind of cell and whose skill is cast by hand.
    static UIGameCardView* CardFor(AreaType area) {
        // A hero of profession 3, 4 or 5 belongs on a platform, the others on the ground: with
        // profession 4, isFromAfar is true, so he is returned for Placement and passed over for
        // Terrian. Heroes without an active skill, or with another use mode than 1, are skipped
        // first. The callers use the result without asking for null, so the level must offer such
        // a hero.
        for (const auto& card : Scene()->GameView()->Cards()) {
            const Ability* const skill = card->GetActor()->GetAbilityByIndex(AbilityIndex::Active);
            if (!skill || skill->GetUseMode() != 1) continue;
            const int profession = card->GetActor()->GetActorProfession();
            const bool isFromAfar = profession >= 3 && profession <= 5;
            if (isFromAfar == (area == AreaType::Placement)) return dynamic_cast<UIGameCardView*>(card.Get());
        }
        return nullptr;
    }
    // The search runs on to the end, so the last fitting card wins, not the first as in CardFor.
    // With false it finds a prop whose extension is not a LevelExtensionBox, which the tests use
    // for traps.
    static UIGamePropView* PropCard(bool isBarrier) {
        UIGamePropView* found = nullptr;
        for (const auto& card : Scene()->GameView()->Cards()) {
            auto* const prop = dynamic_cast<UIGamePropView*>(card.Get());
            if (prop &&
                isBarrier == (dynamic_cast<const LevelExtensionBox*>(prop->Extension.get()) != nullptr))
                found = prop;
        }
        return found;
    }
    // Where a finger puts a piece on this cell.
    static Vec2 FingerAt(Int2 cell) {
        // The result holds for the camera as it stands now, so it is worked out just before each
        // move and not kept. The cell is not checked: {-1, 3} gives a point beside the field,
        // which EveryDragEnds makes use of.
        const Vec3 place =
            platform::Camera::Main()->WorldToScreen(Player()->GetZoneManager()->ZoneToWorld(cell));
        return {place.x, place.y};
    }
    // Presses on the middle of the card and moves 60 along y, which is enough for the scene to
    // call it a drag. The finger is still down on return: the caller leads it on and ends the drag
    // with Up. Two hands at the same time need different finger numbers.
    test::TestFinger Take(const UIGameActorHeadView& card, int finger = 1) {
        const Vec2 from = test::TestPlatform::CentreOf(card.Object());
        test::TestFinger hand = m_platform.Touch(finger);
        hand.Down(from).MoveTo(from + Vec2{0, 60});
        return hand;
    }
    // Of the question that stands in the way.
    void Answer(const std::string& button) {
        m_platform.Run(0.5f);
        m_platform.Tap("UIPopupConfirm/" + button);
        m_platform.Run(0.4f);  // touches rest for a moment
    }
    // An actor who is not on the field is kept far to the left of it, so his x tells whether a
    // drag has brought him back.
    static bool IsAside(const UIGameActorHeadView& card) { return card.GetActor()->GetPosition().x < -100; }
    static float Pace() { return platform::Time::Scale(); }

    // Members are destroyed in reverse order of declaration. As m_end stands before m_platform,
    // the platform goes first and the game is ended after it; swapping the two would turn that
    // round. Me and the configuration are dropped as well, so that the next test does not inherit
    // them.
    struct EndAtLast {
        ~EndAtLast() {
            EndGame();
            Me::Destroy();
            ConfigManager::Renew();
        }
    } m_end;
    test::TestPlatform m_platform;
};

// Time scales as Pace gives them: NORMAL with nothing going on, SLOW while a card is dragged or a
// hero is picked or described. With the speed button on, 1.7 takes the place of NORMAL.
constexpr float NORMAL = 1.2f, SLOW = 0.1f;
// PLATFORM and TAKEN are both cells for those who fight from afar, ELSEWHERE takes nobody, and
// LANE is for the heroes on the ground. They belong to the map of level 510101.
constexpr Int2 PLATFORM{1, 3}, TAKEN{5, 3}, ELSEWHERE{0, 0}, LANE{3, 4};

// One card goes through all the cases in one battle, so each round has to put back what the one
// before has changed. Whatever happens, the drag must end with the hero aside, nothing paid and
// the clock at its usual pace.
TEST_F(Battle, EveryDragEnds) {
    Begin();
    UIGameCardView& card = *CardFor(AreaType::Placement);
    // The cell must be of the right kind for this card. Otherwise the refusal would come from the
    // kind of cell, and the case of somebody standing there would prove nothing.
    ASSERT_EQ(AreaType::Placement, Player()->GetZoneManager()->UnitAt(TAKEN).areaType);
    Player()->GetZoneManager()->Occupy(TAKEN, {1, 1});
    struct Case {
        const char* m_what;
        Int2 m_cell;
        std::function<void()> m_meanwhile;
        // Part of the tip that must appear; left empty, no tip may appear at all.
        const char* m_told = "";
    };
    // The order matters at the end: after QuitBattle the battle is over, so that case has to be
    // the last. A cell that was taken beforehand is explained with a tip, while one that is taken
    // under the hovering finger, or strength that runs out there, ends the drag without a word.
    const Case cases[] = {
        {"no place for anybody", ELSEWHERE, [] {}, "platform"},
        {"a lane is for others", LANE, [] {}, "platform"},
        {"beside the field", {-1, 3}, [] {}},
        {"the game goes to the background", PLATFORM, [] { Scene()->GameView()->OnClick_Pause(); }},
        {"the window is left", PLATFORM,
         [this] {
             platform::Input::LoseAll();
             m_platform.Step();
         }},
        {"somebody else came first", PLATFORM, [] { Player()->GetZoneManager()->Occupy(PLATFORM, {1, 1}); }},
        {"somebody stands there", TAKEN, [] {}, "already"},
        {"the strength is gone", PLATFORM, [] { Player()->AddCost(-100); }},
        {"the battle is decided", PLATFORM,
         [this] {
             Player()->QuitBattle();
             m_platform.Run(0.5f);
         }},
    };
    for (const Case& c : cases) {
        SCOPED_TRACE(c.m_what);
        // One case takes 100 away, so the strength is filled up before each drag; the next one
        // would otherwise fail for want of it.
        Player()->AddCost(100);
        m_platform.Run(0.1f);
        const int heroes = Player()->GetPutOnHeroCount();
        test::TestFinger finger = Take(card);
        EXPECT_TRUE(Scene()->IsDragging());
        EXPECT_FLOAT_EQ(SLOW, Pace());
        finger.MoveTo(FingerAt(c.m_cell));
        finger.MoveTo(FingerAt(c.m_cell));
        // The mishap comes while the finger hangs over the cell. The cost is read after it,
        // because the mishap may change the strength itself, and what counts is that letting go
        // takes nothing more.
        c.m_meanwhile();
        const float cost = Player()->TotalCost();
        finger.Up();
        EXPECT_FALSE(Scene()->IsDragging());
        EXPECT_TRUE(IsAside(card));
        EXPECT_NE(Status::InCombat, card.Status());
        EXPECT_EQ(heroes, Player()->GetPutOnHeroCount());
        EXPECT_NEAR(cost, Player()->TotalCost(), 0.1f);
        EXPECT_FLOAT_EQ(NORMAL, Pace());
        // Just the case that opened the pause question is still paused here. It has to be
        // answered, or the following cases would run in a battle that stands still.
        if (GameKernel::IsPaused()) Answer("btnCancel");
        // Frees the cell after the case in which somebody else came first. The later cases use
        // PLATFORM too and would otherwise be refused for the wrong reason. TAKEN stays occupied
        // on purpose, as its own case needs it.
        if (Player()->GetZoneManager()->UnitAt(PLATFORM).IsOccupied)
            Player()->GetZoneManager()->Clear(PLATFORM, {1, 1});
        m_platform.Run(0.1f);
        // Looks at the first character of the text: it is zero for an empty one, and then the tip
        // must not be shown.
        EXPECT_EQ(*c.m_told != 0, m_platform.IsShown("UITips"));
        if (*c.m_told) {
            EXPECT_THAT(m_platform.TextOf("UITips"), HasSubstr(c.m_told));
        }
        // Long enough for a tip to go away, so that the next case does not find this one's.
        m_platform.Run(2);
    }
}

TEST_F(Battle, OneCardIsDraggedWhateverTheOtherFingersDo) {
    Begin();
    Player()->AddCost(100);
    m_platform.Run(0.1f);
    UIGameCardView& first = *CardFor(AreaType::Placement);
    // This hero could stand on LANE, so if he stays aside it is because of the first drag and not
    // because of the cell.
    UIGameCardView& second = *CardFor(AreaType::Terrian);
    test::TestFinger finger = Take(first);
    test::TestFinger other = Take(second, 2);
    other.MoveTo(FingerAt(LANE)).MoveTo(FingerAt(LANE)).Up();
    EXPECT_TRUE(IsAside(second));
    EXPECT_TRUE(Scene()->IsDragging());

    // The same card, and a tap beside it.
    test::TestFinger third = Take(first, 2);
    // Finger 2 now pulls at the card that finger 1 already holds. Letting go must not end the drag
    // of the first finger.
    third.MoveTo(FingerAt(LANE)).Up();
    EXPECT_TRUE(Scene()->IsDragging());
    m_platform.Touch(2).Down(FingerAt(ELSEWHERE)).Up();
    EXPECT_FLOAT_EQ(SLOW, Pace());
    // The speed button does work during a drag, but the slow pace goes first. The choice shows
    // once the card is put down, when the pace is 1.7 and not 1.2.
    m_platform.Touch(2).Down(test::TestPlatform::CentreOf(m_platform.Find("UIGame/btnSpeed"))).Up();
    EXPECT_FLOAT_EQ(SLOW, Pace());

    finger.MoveTo(FingerAt(PLATFORM)).MoveTo(FingerAt(PLATFORM)).Up();
    EXPECT_EQ(Status::InCombat, first.Status());
    EXPECT_EQ(1, Player()->GetPutOnHeroCount());
    EXPECT_FLOAT_EQ(1.7f, Pace());
    EXPECT_THAT(m_platform.Log.Lines(platform::LogKind::Error), IsEmpty());
}

TEST_F(Battle, ATapSaysWhatACardWaitsFor) {
    Begin();
    UIGameCardView& card = *CardFor(AreaType::Placement);
    // Taps the card and compares the tip. The wait comes before the tap, so that an older tip
    // cannot be taken for the answer.
    const auto tap = [&](const char* what) {
        m_platform.Run(2);  // the last word has gone
        m_platform.Tap(test::TestPlatform::CentreOf(card.Object()));
        m_platform.Run(0.1f);
        EXPECT_THAT(m_platform.TextOf("UITips"), HasSubstr(what));
    };
    Player()->AddCost(-100);
    tap("too much");
    Player()->AddCost(100);
    tap("onto a platform");

    // On the field it tells of him, over the hand and until that is touched. Time has to wait for whoever reads.
    Take(card).MoveTo(FingerAt(PLATFORM)).MoveTo(FingerAt(PLATFORM)).Up();
    m_platform.Run(1);
    m_platform.Tap(test::TestPlatform::CentreOf(card.Object()));
    m_platform.Run(0.1f);
    EXPECT_TRUE(m_platform.IsShown("UIGame/tmpSkillName"));
    EXPECT_FLOAT_EQ(SLOW, Pace());
    m_platform.Tap(test::TestPlatform::CentreOf(card.Object()));
    m_platform.Run(0.1f);
    EXPECT_FALSE(m_platform.IsShown("UIGame/tmpSkillName"));
    EXPECT_FLOAT_EQ(NORMAL, Pace());

    // His piece leans back over its cell, and its foot is as good as its head.
    const Vec3 stand = card.GetActor()->GetPosition();
    for (const Vec3& part : {Vec3{0, 0.1f, -0.3f}, Vec3{0, 0.5f, 0}}) {
        const Vec3 seen = platform::Camera::Main()->WorldToScreen(stand + part);
        m_platform.Tap(Vec2{seen.x, seen.y});
        m_platform.Run(0.1f);
        EXPECT_TRUE(m_platform.IsShown("UIGame/btnPutOff"));
        // Nobody may stay picked, or the button would still be there from the first part and the
        // second tap would prove nothing.
        Scene()->GameView()->Pick(nullptr);
    }

    // Whoever is picked may leave while another one is described.
    UIGameCardView& other = *CardFor(AreaType::Terrian);
    Player()->AddCost(100);
    // Set straight on the model, this opens the description over the hand without a tap. The drag
    // that follows starts on a card that lies below it.
    Scene()->GameView()->Model()->PickedCardDescriptionProperty.Set(card.GetActor());
    m_platform.Run(0.1f);
    Take(other).MoveTo(FingerAt(LANE)).MoveTo(FingerAt(LANE)).Up();
    EXPECT_EQ(Status::InCombat, other.Status()) << "taken from below the panel";
    m_platform.Run(1);
    Scene()->GameView()->Pick(card.GetActor());
    Scene()->GameView()->Model()->PickedCardDescriptionProperty.Set(other.GetActor());
    // The one who is picked leaves, while the description is about the other. The button belongs
    // to the one who is picked, so it has to go with him.
    Player()->PutOff(card.GetActor(), false);
    m_platform.Run(1);
    EXPECT_FALSE(m_platform.IsShown("UIGame/btnPutOff"));
}

// There is as much strength as there can be, so that no change of it tells the cards.
TEST_F(Battle, ACardThatWasLockedKnowsWhatItCanPayFor) {
    Begin();
    UIGameCardView& card = *CardFor(AreaType::Placement);
    Player()->AddCost(-100);
    // No frame has passed since the strength was taken, so the status must follow the change at
    // once.
    EXPECT_EQ(Status::Undeployable, card.Status());
    card.SetLock(true);
    Player()->AddCost(1000);
    m_platform.Run(0.1f);
    // The strength came while the card was locked. Unlocking has to work the status out afresh,
    // for the one from before the lock was Undeployable.
    card.SetLock(false);
    EXPECT_EQ(Status::Deployable, card.Status());
}

TEST_F(Battle, TimeRunsAsItIsTold) {
    Begin();
    Player()->AddCost(100);
    m_platform.Run(0.1f);
    UIGameCardView& card = *CardFor(AreaType::Placement);
    Take(card).MoveTo(FingerAt(PLATFORM)).MoveTo(FingerAt(PLATFORM)).Up();
    m_platform.Run(1);
    ASSERT_TRUE(card.GetActor()->IsInCombat());

    // First the speed is raised, so that the later checks can tell a pace that was restored, 1.7,
    // from one that was merely reset, 1.2.
    m_platform.Tap("UIGame/btnSpeed");
    EXPECT_FLOAT_EQ(1.7f, Pace());
    const Vec3 piece =
        platform::Camera::Main()->WorldToScreen(card.GetActor()->GetPosition() + Vec3{0, 0.4f, 0});
    m_platform.Tap(Vec2{piece.x, piece.y});
    m_platform.Run(0.1f);
    EXPECT_TRUE(m_platform.IsShown("UIGame/btnPutOff"));
    Scene()->GameView()->Pick(nullptr);
    // A finger that rests for half a second must pick the hero just as the quick tap did. He was
    // let go in between, so the button can come from this touch alone.
    test::TestFinger slow = m_platform.Touch();
    slow.Down(Vec2{piece.x, piece.y});
    m_platform.Run(0.5f);
    slow.Up();
    m_platform.Run(0.1f);
    EXPECT_TRUE(m_platform.IsShown("UIGame/btnPutOff"));
    EXPECT_FLOAT_EQ(SLOW, Pace());

    // A cut-in stops everything, and a question above it goes on doing so.
    ActorProperty& numbers = *card.GetActor()->GetActorProperty();
    Scene()->GameView()->Pick(nullptr);
    // Full energy makes the skill usable without waiting for it to fill up. It still needs a
    // target, hence the long wait below.
    numbers.SetFinalEP(numbers.GetFinalMaxEP());
    EXPECT_TRUE(card.SkillUsable());
    // The condition is the cast itself: it is tried again until it succeeds, and the cut-in is on
    // from that moment.
    ASSERT_TRUE(m_platform.RunUntil([&] { return card.TryUseAbility(); }, 60)) << "somebody comes into reach";
    const int time = Player()->GameTime();
    EXPECT_TRUE(GameKernel::IsPaused());
    // The cut-in plays at the normal pace although the speed button is on. The 1.7 returns when
    // both the cut-in and the question are gone.
    EXPECT_FLOAT_EQ(NORMAL, Pace());
    Scene()->GameView()->OnClick_Pause();
    // Time for the cut-in to end below the question. The pause must then be held by the question
    // alone, and the game clock may move by 40 at the utmost.
    m_platform.Run(2);
    EXPECT_TRUE(GameKernel::IsPaused());
    EXPECT_NEAR(time, Player()->GameTime(), 40);
    Answer("btnCancel");
    EXPECT_FALSE(GameKernel::IsPaused());
    EXPECT_FLOAT_EQ(1.7f, Pace());

    // Given up in the middle of all that.
    Scene()->GameView()->Pick(card.GetActor());
    Scene()->GameView()->OnClick_Pause();
    Answer("btnOK");
    EXPECT_FLOAT_EQ(NORMAL, Pace());
    EXPECT_FALSE(GameKernel::IsPaused());
    EXPECT_EQ(BattleResult::Lose, Player()->BattleResult());
}

// Monsters are on their way, and cards call for the player: all of it rests, so that nothing has to be drawn.
TEST_F(Battle, StandsStillWhilePaused) {
    Begin();
    m_platform.Run(10);
    // Adds up what DrawWhatChanged reports over 60 steps. A step in which nothing has changed adds
    // nothing, so a scene at rest comes to 0.
    const auto countPictures = [&] {
        int count = 0;
        for (int frame = 0; frame < 60; ++frame) {
            m_platform.Step();
            count += platform::Screen::DrawWhatChanged();
        }
        return count;
    };
    EXPECT_GT(countPictures(), 30);
    Scene()->GameView()->OnClick_Pause();
    m_platform.Run(1);
    // This count is thrown away: it takes in what the pause and its question still had to draw, so
    // that the next one begins at rest.
    countPictures();
    EXPECT_EQ(0, countPictures());
    Answer("btnCancel");
    m_platform.Run(0.5f);
    EXPECT_GT(countPictures(), 30);
}

// There each picture is only what has changed since the last one.
TEST_F(Battle, LooksInAWindowAsItIs) {
    // Set before the first step, so that the pictures drawn here have this size. The test does not
    // call Begin and looks at whatever the first 100 frames show.
    platform::Application::Device().m_screenSize = {540, 960};
    const auto shown = [] { return platform::Renderer::Get().ReadScreen({0, 0, 540, 960}).pixels; };
    for (int frame = 0; frame < 100; ++frame) {
        m_platform.Step();
        platform::Screen::DrawWhatChanged();
    }
    const auto inParts = shown();
    platform::Screen::Draw();
    const auto whole = shown();
    // Keeps the greatest difference between two values at the same place. With 120 in the one and
    // 127 in the other it is 7, which passes; a part that was not redrawn would differ by far
    // more.
    int most = 0;
    for (size_t i = 0; i < whole.size(); ++i)
        most = std::max(most, std::abs(inParts[i] - whole[i]));
    EXPECT_LT(most, 10);
}

TEST_F(Battle, ASlowLoadLeavesTheLightAlongTheLane) {
    // Gives the first indicator in the scene, or null when there is no scene yet or no indicator
    // left. It is looked up each time, since the indicator leaves the scene when it is done.
    const auto sign = [] {
        const auto signs =
            Scene() ? Scene()->Object()->InChildren<PathIndicator>() : std::vector<PathIndicator*>();
        return signs.empty() ? nullptr : signs.front();
    };
    ASSERT_TRUE(m_platform.RunUntil([&] { return sign() != nullptr; }, 30));
    // Two very long frames before the battle begins. If they counted towards the run of the light,
    // it would be over before the field is seen.
    m_platform.Step(8000);
    m_platform.Step(8000);
    Begin();
    ASSERT_TRUE(sign()) << "it has run while nobody saw the field";
    EXPECT_TRUE(m_platform.RunUntil([&] { return sign()->IsShowing(); }, 5));
    EXPECT_TRUE(m_platform.RunUntil([&] { return !sign(); }, 15));
}

TEST_F(Battle, PartsThatAnybodyMayUse) {
    Begin();
    PathIndicator& way = *SceneObject::Create("way")->Add<PathIndicator>();
    for (const float x : {0.5f, 1.5f})
        way.AddPoint({static_cast<int>(x), 0}, {x, 0, 0.5f}, *Player()->GetZoneManager());
    // The way has two points, one cell apart. Eight corners taken in pairs make 4 rows with 3
    // quads between them, which is 6 triangles or 18 indices.
    EXPECT_EQ(8u, way.Rebuild().points.size());
    EXPECT_EQ(18u, way.Rebuild().Triangles().size());
    EXPECT_EQ(Side::Top, PathIndicator::CheckSide({0, 0, 1}, {}));
    EXPECT_EQ(Side::Null, PathIndicator::CheckSide({}, {}));

    CameraManager& camera = Scene()->GetMainCamera();
    // Far more steps than are needed, to show that the value stops at -3 exactly. The wider range
    // still holds -3, so nothing jumps, and one step out adds 0.04: -3 becomes -2.96.
    for (int i = 0; i < 200; ++i)
        camera.ZoomIn();
    EXPECT_EQ(-3, camera.UserLength());
    camera.SetZoomRange(-6, 0);
    camera.ZoomOut();
    EXPECT_FLOAT_EQ(-2.96f, camera.UserLength());

    const auto form = platform::Templates::Parse(
        "Test", R"(<Object name="energy" size="9,9"><UIGameCardEnergy energyFormat="{0} full">
        </UIGameCardEnergy><Object name="leftSlot"><Image/></Object><Object name="rightSlot"><Image/></Object>
        <Object name="energyText"><Label/></Object></Object>)");
    auto& energy = *Clone(form.get(), nullptr)->Get<UIGameCardEnergy>();
    const auto text = [&] { return energy.Object()->FindPath("energyText")->Get<platform::Label>()->Text(); };
    // With 3 slots to a load, an energy of 7 is 2 full loads and 1 slot over, so the format gives
    // "2 full".
    energy.SetSlotCount(3);
    energy.SetEnergy(7);
    EXPECT_EQ("2 full", text());
    energy.OnUseAbility();
    EXPECT_EQ("", text());
}

TEST_F(Battle, APictureOfAHeroLeadsHimToACell) {
    Begin();
    ZoneManager& zones = *Player()->GetZoneManager();
    // A cell on the first track is ground, which suits AreaType::Terrian. A track of fewer than
    // four points would make at() throw.
    const Int2 cell = zones.GetTrackPoints(1).at(3);
    auto& ghost = *SceneObject::Create("ghost")->Add<Placement::PlacementActor>();
    ghost.Initialize(Player()->GetHeroList().front());
    // Without strength PutOn must leave the cell untouched. The same call with strength occupies
    // it, and PutOff gives it back, so Fits tells the three states apart.
    Player()->AddCost(-1000);
    ghost.PutOn(zones.Proxy(), cell, AreaType::Terrian);
    EXPECT_EQ(FitStatus::Fits, zones.Fits(cell, {1, 1})) << "too dear";
    Player()->AddCost(1000);
    ghost.PutOn(zones.Proxy(), cell, AreaType::Terrian);
    EXPECT_EQ(FitStatus::Overlaps, zones.Fits(cell, {1, 1}));
    ghost.PutOff();
    EXPECT_EQ(FitStatus::Fits, zones.Fits(cell, {1, 1}));

    auto& platform = *SceneObject::Create("platform")->Add<PlacementArea>();
    // The column -1 lies outside. The cell {0, 0} is asked afterwards to show that the exception
    // came before anything was marked.
    EXPECT_THROW(platform.Occupy({-1, 0}, {1, 1}), std::out_of_range);
    EXPECT_EQ(FitStatus::Fits, platform.Fits({}, {1, 1})) << "a refusal leaves it free";
}

TEST_F(Battle, WhatWasWonCountsOnceItHasFlownToTheCounter) {
    Begin();
    const float before = Player()->TotalCost();
    Scene()->EmitDropCost({3.5f, 0, 5}, 9);
    // Nothing is added at the moment of the drop. The 9 arrive while it flies to the counter, and
    // the tolerance below leaves room for strength that changes otherwise in that time.
    EXPECT_FLOAT_EQ(before, Player()->TotalCost());
    m_platform.Run(0.8f);
    EXPECT_NEAR(before + 9, Player()->TotalCost(), 1.5f);
    EXPECT_TRUE(m_platform.IsShown("UIGame/hand/objCostRoot"));
}

TEST_F(Battle, NothingMovesWhileItIsPaused) {
    Begin();
    m_platform.Run(12);
    // Compares what the camera sees, not what gets drawn as StandsStillWhilePaused does, so a
    // thing that moved without being redrawn would be noticed here.
    const auto look = [] { return platform::Camera::Main()->See().Fingerprint(); };
    const uint64_t first = look();
    m_platform.Run(0.3f);
    EXPECT_NE(first, look()) << "monsters walk";
    Scene()->GameView()->OnClick_Pause();
    m_platform.Run(2);  // what was in the air has gone
    const uint64_t paused = look();
    m_platform.Run(1);
    EXPECT_EQ(paused, look());
    Answer("btnCancel");
    m_platform.Run(0.3f);
    EXPECT_NE(paused, look());
}

TEST_F(Battle, MonstersArePresentedOneAfterAnother) {
    Begin();
    const auto isShown = [this] { return m_platform.IsShown("UIGameBossWarning/tmpName"); };
    // Both are announced at once, and the second has to wait until the first is closed. Their
    // names must differ, as the name is how the test tells them apart.
    for (const int monster : {201011, 203021})
        Scene()->AddBossWarning(1, monster);
    ASSERT_TRUE(m_platform.RunUntil(isShown, 5));
    const std::string first = m_platform.TextOf("UIGameBossWarning/tmpName");
    const int time = Player()->GameTime();

    // This tap was meant for a card.
    m_platform.Tap(Vec2{500, 300});
    m_platform.Run(0.1f);
    EXPECT_TRUE(isShown());

    // A question comes on top, and is still there when the monster has gone.
    Scene()->GameView()->OnClick_Pause();
    m_platform.Run(0.5f);
    // Calls the handler by its name, since the question lies on top and would take a tap. Closing
    // the monster must not lift the pause that the question holds.
    m_platform.Press("UIGameBossWarning", "OnClick_Close");
    m_platform.Run(1);
    EXPECT_FALSE(isShown());
    EXPECT_TRUE(GameKernel::IsPaused());
    EXPECT_NEAR(time, Player()->GameTime(), 40);
    Answer("btnCancel");

    ASSERT_TRUE(m_platform.RunUntil(isShown, 5));
    EXPECT_NE(first, m_platform.TextOf("UIGameBossWarning/tmpName"));
    m_platform.Run(0.5f);
    m_platform.Key(platform::Key::Back);
    m_platform.Run(1);
    EXPECT_FALSE(isShown());
    EXPECT_FALSE(GameKernel::IsPaused());
    // Shows that the clock went on once both were gone, after it had stood still during the first.
    EXPECT_GT(Player()->GameTime(), time + 500);
    EXPECT_THAT(m_platform.Log.Lines(platform::LogKind::Error), IsEmpty());
}

TEST_F(Battle, WhileItFollowsARecordTheHandIsClosed) {
    Begin();
    Player()->AddCost(100);
    m_platform.Run(0.1f);
    Take(*CardFor(AreaType::Placement)).MoveTo(FingerAt(PLATFORM)).MoveTo(FingerAt(PLATFORM)).Up();
    // Time for the record to hold more than the placing of the hero, which is what the replay is
    // expected to repeat.
    m_platform.Run(10);
    // A copy, so that the settings of the battle that is still running stay as they are.
    const auto settings =
        std::make_shared<PVESettings>(*dynamic_cast<PVESettings*>(Player()->GetBattleSettings()));
    settings->IsAutoFight = true;
    settings->ReportData = *Player()->GetBattleReport()->Compress();
    OpenBattle<PVEPlayer>(settings);
    // The old battle is Playing until it is replaced, and Begin would be content with it. This
    // gives the new one time to take over.
    m_platform.Run(1);
    Begin();
    m_platform.Run(3);
    EXPECT_EQ(1, Player()->GetPutOnHeroCount());

    // With enough strength and a fitting cell, the closed hand is the one reason left for a
    // refusal. The same drag succeeds after OnClick_TakeOver.
    Player()->AddCost(100);
    m_platform.Run(0.1f);
    UIGameCardView& card = *CardFor(AreaType::Terrian);
    Take(card).MoveTo(FingerAt(LANE)).MoveTo(FingerAt(LANE)).Up();
    EXPECT_TRUE(IsAside(card));
    Scene()->GameView()->OnClick_TakeOver();
    Take(card).MoveTo(FingerAt(LANE)).MoveTo(FingerAt(LANE)).Up();
    EXPECT_EQ(Status::InCombat, card.Status());
    EXPECT_THAT(m_platform.Log.Lines(platform::LogKind::Error), IsEmpty());

    const auto damaged = std::make_shared<PVESettings>(*settings);
    // Cuts the packed record short, so that it cannot be read. The player must then be told so,
    // and the loading screen must not stay.
    damaged->ReportData.resize(100);
    OpenBattle<PVEPlayer>(damaged);
    EXPECT_TRUE(m_platform.RunUntil(
        [this] { return m_platform.IsShown("UITips") && !m_platform.IsShown("Loading_new"); }, 10));
    EXPECT_THAT(m_platform.TextOf("UITips"), HasSubstr("no recording"));
}

// With as many monsters in it as a record may have.
TEST_F(Battle, ARecordIsShownAloneAndLeadsBackByItself) {
    Begin();
    Player()->AddCost(100);
    m_platform.Run(0.1f);
    Take(*CardFor(AreaType::Placement)).MoveTo(FingerAt(PLATFORM)).MoveTo(FingerAt(PLATFORM)).Up();
    m_platform.Run(3);
    Player()->QuitBattle();
    m_platform.Run(0.1f);
    const auto settings = std::make_shared<RecordSettings>();
    settings->Name = Player()->GetBattleSettings()->Name;
    settings->LevelDesignPath = Player()->GetBattleSettings()->LevelDesignPath;
    // Packing and unpacking gives a report of its own, so the monsters added below do not get into
    // that of the battle just ended.
    settings->Report = BattleReport::Decompress(*Player()->GetBattleReport()->Compress());
    std::vector<std::shared_ptr<ActorData>>& actors = settings->Report->m_actors;
    // The heroes of the record count towards the 1000, so the loop adds just what is lacking. Each
    // new actor also gets a spawn in the first frame, or he would be listed and never appear.
    for (uint64_t id = 1; actors.size() < 1000; ++id) {
        actors.push_back(std::make_shared<ActorData>(ActorData{.ActorId = id,
                                                               .ConfigId = 201011,
                                                               .RaceType = ActorRace::Blue,
                                                               .ActorType = ActorType::Creep,
                                                               .Health = 1'000'000,
                                                               .LaneId = 1,
                                                               .Skills = {}}));
        const auto spawn = std::make_shared<SpawnData>();
        spawn->ActorData = actors.back();
        // Read as thousandths, 3500 and 4500 are 3.5 and 4.5, the middle of the cell LANE.
        spawn->px = 3500;  // on the lane
        spawn->pz = 4500;
        settings->Report->m_data.front().Snapshoots.push_back(spawn);
    }

    OpenBattle<RecordPlayer>(settings);
    // Null as long as the active player is of another kind. So it tells both when the replay has
    // begun and, at the end, that it has closed without anybody quitting.
    const auto record = [] { return GameManager::GetActivePlayer<RecordPlayer>(); };
    ASSERT_TRUE(m_platform.RunUntil(
        [&] { return record() && record()->GetBattleState() == BattleState::Playing; }, 30));
    EXPECT_FALSE(m_platform.IsShown("UIGame/hand"));
    EXPECT_TRUE(m_platform.RunUntil(
        [&] { return std::ranges::any_of(record()->GetHeroList(), &Actor::IsInCombat); }, 10));
    Scene()->GameView()->Pick(record()->GetHeroList().front());
    m_platform.Run(0.1f);
    EXPECT_FALSE(m_platform.IsShown("UIGame/btnPutOff")) << "who watches gives no orders";
    Scene()->GameView()->Pick(nullptr);
    EXPECT_TRUE(m_platform.RunUntil([&] { return !record(); }, 30));
    EXPECT_THAT(m_platform.Log.Lines(platform::LogKind::Error), IsEmpty());
}

TEST_F(Battle, TheNextOneBeginsAfresh) {
    Begin();
    Player()->AddCost(100);
    m_platform.Run(0.1f);
    UIGameCardView& card = *CardFor(AreaType::Placement);
    Take(card).MoveTo(FingerAt(PLATFORM)).MoveTo(FingerAt(PLATFORM)).Up();
    m_platform.Run(2);
    EXPECT_EQ(card.GetActor()->GetPosition(), card.GetActor()->GetActorObject()->Position())
        << "the piece stands there";
    m_platform.Run(20);
    // Leaves traces on purpose: a hurt crystal, a hero on the field and a card still in the hand
    // when the battle ends. The checks at the end look for each of them in the next battle.
    Player()->OnCrystalHurt(2);
    test::TestFinger held = Take(*CardFor(AreaType::Terrian));
    Player()->QuitBattle();
    ASSERT_TRUE(m_platform.RunUntil([&] { return m_platform.IsShown("UIGameFinished/btnBack"); }, 10));
    held.Up();
    m_platform.Run(1);
    m_platform.Tap("UIGameFinished/btnBack");
    ASSERT_TRUE(m_platform.RunUntil([] { return !Scene(); }, 10));

    // No battle is opened here: Begin just waits, so the game itself has to start the next one
    // after the scene has gone.
    Begin();
    EXPECT_EQ(BattleResult::Unknown, Player()->BattleResult());
    EXPECT_EQ(10, Player()->GetCrystalHealth());
    EXPECT_NEAR(14, Player()->TotalCost(), 1);
    EXPECT_EQ(0, Player()->GetPutOnHeroCount());
    EXPECT_FALSE(Player()->IsQuit());
    EXPECT_FALSE(Player()->GetZoneManager()->UnitAt(PLATFORM).IsOccupied);
    EXPECT_FLOAT_EQ(NORMAL, Pace());
    EXPECT_FALSE(Scene()->IsDragging());
    EXPECT_FALSE(GameKernel::IsPaused());
    EXPECT_THAT(m_platform.Log.Lines(platform::LogKind::Error), IsEmpty());
}

// Runs the same test once for each stage. The parameter is set before the fixture is built, so the
// constructor may already use it to choose the level.
class FirstEvening : public Battle, public testing::WithParamInterface<const char*> {
protected:
    FirstEvening() : Battle(GetParam()) {}
};
INSTANTIATE_TEST_SUITE_P(Stages, FirstEvening, testing::Values("510000", "510001"));

TEST_P(FirstEvening, SomeLentHeroesStandOnTheFieldAndTheOthersWaitInTheHand) {
    Begin();
    m_platform.Run(1);
    std::vector<std::string> waiting;
    for (const auto& card : Scene()->GameView()->Cards()) {
        if (card->Status() == Status::Deployable)
            waiting.push_back(card->GetActor()->GetActorTemplate()->Aka);
    }
    // The comparison goes through std::string, as two char pointers would be compared by address.
    // The order of the names counts too: it is that of the cards in the hand.
    const std::vector<std::string> expected = GetParam() == std::string("510000")
                                                  ? std::vector<std::string>{"Bruna"}
                                                  : std::vector<std::string>{"Odile", "Elowen"};
    EXPECT_EQ(expected, waiting);
    EXPECT_EQ(2, Player()->GetPutOnHeroCount());
    EXPECT_THAT(m_platform.Log.Lines(platform::LogKind::Error), IsEmpty());
}

class Duel : public Battle {
protected:
    Duel() : Battle("540111") {}
};
TEST_F(Duel, ItsCountdownIsNoFullTable) {
    // Begin is of no use here, as it waits until the countdown is over. The game's own state is
    // Playing earlier, when the cards are there but may not be used yet.
    const auto isCounting = [] {
        return Scene() && Scene()->GameView() && GameManager::Instance()->State() == GameState::Playing;
    };
    ASSERT_TRUE(m_platform.RunUntil([&] { return isCounting() && !m_platform.IsShown("Loading_new"); }, 10));
    m_platform.Tap(test::TestPlatform::CentreOf(Scene()->GameView()->Cards().front()->Object()));
    m_platform.Run(0.3f);
    EXPECT_THAT(m_platform.TextOf("UITips"), HasSubstr("in a moment"));
}

TEST_F(Duel, TheCrystalsLifeIsInSight) {
    Begin();
    m_platform.Step();
    const Rect life = m_platform.Find("UIGame/crystal")->Rect()->ScreenRect();
    const Rect hand = m_platform.Find("UIGame/hand/shade")->Rect()->ScreenRect();
    // The strip of the crystal has to begin where the shade of the hand ends or beyond. If the
    // shade reached from 0 to 300, a life.y of 299 would fail and 300 would pass.
    EXPECT_GE(life.y, hand.y + hand.height);
}

TEST_F(Duel, EffectsEndAfterIt) {
    Begin();
    PVPPlayer& arena = *GameManager::GetActivePlayer<PVPPlayer>();
    const Ref<Effect> effect =
        arena.GetActorManager()->GetEffectManager()->AppendEffect({3, 0, 3}, {}, 300002);
    ASSERT_TRUE(effect);
    arena.QuitBattle();
    m_platform.Run(4);
    // Either end will do: the reference has become empty, or the effect is still there and no
    // longer works.
    EXPECT_FALSE(effect && effect->IsWorking());
}

class BattleWithProps : public Battle {
protected:
    BattleWithProps() : Battle("510107") {}
    template <class T>
    static std::vector<T*> OnField() {
        // Goes through the actors that are being updated, so it sees what stands on the field and
        // not what a card believes to have placed. Kinds derived from T are found as well.
        std::vector<T*> found;
        for (Actor* actor : Player()->GetActorManager()->GetUpdateList()) {
            if (T* const prop = dynamic_cast<T*>(actor)) found.push_back(prop);
        }
        return found;
    }
};

TEST_F(BattleWithProps, ComeBackToTheirCards) {
    // A barrier on ONLY_WAY would close the path and is refused. ONE_OF_TWO leaves another way
    // round, and BESIDE is the cell for the trap.
    constexpr Int2 ONLY_WAY{3, 4}, ONE_OF_TWO{1, 7}, BESIDE{5, 7};
    Begin();
    Player()->AddCost(100);
    m_platform.Run(0.1f);
    UIGamePropView& barriers = *PropCard(true);
    Take(barriers).MoveTo(FingerAt(ONLY_WAY)).MoveTo(FingerAt(ONLY_WAY)).Up();
    m_platform.Run(0.3f);
    EXPECT_THAT(m_platform.TextOf("UITips"), HasSubstr("only way"));
    EXPECT_EQ(0, barriers.Counter());
    m_platform.Run(0.1f);
    EXPECT_THAT(OnField<Barrier>(), IsEmpty());

    // Two fingers take one.
    test::TestFinger finger = Take(barriers);
    // The second finger lets go of the same card while the first still holds it. One barrier and a
    // count of 1 must come of it, not two.
    Take(barriers, 2).Up();
    finger.MoveTo(FingerAt(ONE_OF_TWO)).MoveTo(FingerAt(ONE_OF_TWO)).Up();
    m_platform.Run(0.2f);
    EXPECT_EQ(1, barriers.Counter());
    EXPECT_EQ(Status::Cooldown, barriers.Status());
    ASSERT_THAT(OnField<Barrier>(), testing::SizeIs(1));

    // Whoever put them there: they count, and one that goes makes room. A tap on it opens the way.
    barriers.CheckStatus();
    EXPECT_EQ(1, barriers.Counter());
    m_platform.Tap(FingerAt(ONE_OF_TWO) + Vec2{0, 20});
    m_platform.Run(0.1f);
    m_platform.Tap("UIGame/btnPutOff");
    m_platform.Run(0.2f);
    EXPECT_EQ(0, barriers.Counter());

    UIGamePropView& traps = *PropCard(false);
    Player()->AddCost(100);
    m_platform.Run(0.1f);
    Take(traps).MoveTo(FingerAt(BESIDE)).MoveTo(FingerAt(BESIDE)).Up();
    EXPECT_EQ(1, traps.Counter());
    EXPECT_TRUE(m_platform.RunUntil([&] { return traps.Counter() == 0; }, 60)) << "it runs out or is set off";

    // Props share the places on the field with the heroes, so with none left their card locks, and
    // one free place opens it again.
    Scene()->GameView()->Model()->RemainingHeroProperty.Set(0);
    EXPECT_TRUE(traps.IsLocked()) << "nothing more can be placed";
    Scene()->GameView()->Model()->RemainingHeroProperty.Set(1);
    EXPECT_FALSE(traps.IsLocked());
    EXPECT_THAT(m_platform.Log.Lines(platform::LogKind::Error), IsEmpty());
}

}  // namespace
}  // namespace VelmorGames
