/*
 * Tests the rules of marble chains without a board, then the path that marbles roll along. Row
 * builds chains from a short text, owns their marbles and runs the four stages of a frame in Step.
 * The tests mark marbles as tapped, step on, and compare the remaining colours, places and links;
 * one of them does so with random taps in all modes. The LevelData tests check points on a bent
 * path, settings that must be refused, and the spacing on the shipped board.
 */
#include <gmock/gmock.h>

#include <algorithm>
#include <cmath>
#include <map>
#include <memory>
#include <random>
#include <string>

#include "minigame/Chains.h"
#include "minigame/LevelData.h"
#include "support/TestPlatform.h"

namespace VelmorGames::Marble {
namespace {

// Seconds per step: 50 steps make one second, so a speed of 2 moves a chain by 2 places in that
// time.
constexpr float FRAME = 0.02f;

// Marbles written from the gate on: "r5 r6 g7 | b12" are two chains.
class Row {
public:
    // The bar in the text is skipped; the numbers alone make the gap. "g7 | b12" leaves five
    // places between the two, though they start out linked.
    explicit Row(const std::string& text, Chains::Rules rules = {}) : m_rules(rules) {
        // A chain comes to life as on the board, marble by marble from its front; gaps come by force.
        std::vector<std::pair<char, float>> wanted;
        std::istringstream words(text);
        for (std::string word; words >> word;)
            if (word != "|") wanted.emplace_back(word[0], std::stof(word.substr(1)));
        // Counts down from the last word, because new marbles come in at the rear. For three
        // words, i is 2, 1, 0.
        for (size_t i = wanted.size(); i-- > 0;) {
            m_next = wanted[i].first;
            // Moves the rearmost marble one place on, which makes room at the gate for the next.
            // These places are provisional and are overwritten below.
            if (i + 1 < wanted.size()) m_chains.Segments()[0]->processIndex = 1;
            m_chains.CheckFirstSegmentAttack({}, 0, 0, [this] { return Make(); });
        }
        // From here on new marbles are yellow, as 'x' isn't among the NAMES. That tells them from
        // those written in the text.
        m_next = 'x';
        size_t i = 0;
        for (ChainBall* ball = m_chains.Segments()[0]; ball; ball = ball->Next)
            ball->processIndex = wanted[i++].second;
    }
    // From the gate on.
    std::vector<ChainBall*> All() const {
        std::vector<ChainBall*> all;
        for (ChainBall* const rear : m_chains.Segments())
            for (ChainBall* ball = rear; ball; ball = ball->Next)
                all.push_back(ball);
        return all;
    }
    ChainBall& At(size_t i) const { return *All().at(i); }
    void Eliminate() {
        m_chains.CheckEliminate(m_rules, [this](ChainBall&) { ++m_gone; });
    }
    // The order matters: tapped marbles go first, then gaps close, then the rear chain rolls and
    // takes in new marbles. Joining comes last, so chains that have touched through these moves
    // are one by the end of the same step.
    void Step(float speed = 0) {
        Eliminate();
        m_chains.CloseGaps(m_rules, FRAME);
        m_chains.CheckFirstSegmentAttack(m_rules, speed, FRAME, [this] { return Make(); });
        m_chains.CheckSnakeConnect();
    }
    size_t Made() const { return m_balls.size(); }
    // As it was written, without the places.
    std::string Colours() const {
        std::string text;
        for (ChainBall* const rear : m_chains.Segments()) {
            if (!text.empty()) text += '|';
            for (const ChainBall* ball = rear; ball; ball = ball->Next)
                text += NameOf(*ball);
        }
        return text;
    }
    Chains m_chains;
    Chains::Rules m_rules;
    // Together with Made it allows a balance: marbles in the row plus those gone equal those made.
    int m_gone = 0;
    char m_next = 'x';  // the colour of new marbles

private:
    // The position of a letter is the value of its ItemColor: 'r' stands at 2 and is cast to the
    // colour with value 2. Both must be kept in the same order.
    static constexpr std::string_view NAMES = "ubrgpy";
    static char NameOf(const ChainBall& ball) { return NAMES[static_cast<size_t>(ball._itemColor)]; }
    ChainBall* Make() {
        m_balls.push_back(std::make_unique<ChainBall>());
        const size_t color = NAMES.find(m_next);
        m_balls.back()->_itemColor =
            color == std::string_view::npos ? ItemColor::Yellow : static_cast<ItemColor>(color);
        return m_balls.back().get();
    }
    // Removed marbles stay here until the row ends. Their addresses are therefore neither freed
    // nor given to a new marble, and pointers held by the tests remain good.
    std::vector<std::unique_ptr<ChainBall>> m_balls;
};

TEST(Chains, ATapTakesAwayNeighboursOfOneColour) {
    struct Case {
        const char* m_what;
        const char* m_row;
        std::vector<size_t> m_taps;
        int m_maxMatchCount;
        const char* m_left;
        int m_closing;  // gaps that close by themselves
    };
    // In the first case the tap on r3 takes r3, r2 and r1. What is left is g0 and r4 r5 b6, whose
    // facing ends differ in colour, so no gap closes by itself. In the case of two blues around a
    // red, they match and one of them gets a goal to roll to.
    const Case cases[] = {
        {"the middle of five takes the two behind it", "g0 r1 r2 r3 r4 r5 b6", {3}, 3, "g|rrb", 0},
        {"alone", "b0 r1 b2", {1}, 3, "b|b", 1},
        {"no run at all", "r0 r1 r2", {1}, 0, "r|r", 1},
        {"the rearmost run", "r0 r1 b2 g3", {0}, 3, "bg", 0},
        {"the foremost run", "b0 g1 r2 r3", {3}, 3, "bg", 0},
        {"everything", "r0 r1 r2", {1}, 3, "", 0},
        {"two runs at once leave what lies between", "b0 r1 b2 g3 b4", {1, 3}, 3, "b|b|b", 2},
        {"different colours wait", "b0 r1 g2", {1}, 3, "b|g", 0},
    };
    for (const Case& c : cases) {
        SCOPED_TRACE(c.m_what);
        Row row(c.m_row);
        std::vector<ChainBall*> tapped;
        // All marbles are picked before the first one is marked, so the indexes refer to the row
        // as it was written.
        for (const size_t i : c.m_taps)
            tapped.push_back(&row.At(i));
        for (ChainBall* const ball : tapped)
            Chains::Mark(*ball, c.m_maxMatchCount);
        row.Eliminate();
        EXPECT_EQ(row.Colours(), c.m_left);
        int closing = 0;
        // BallTowards is set on a marble that is rolling to another, so counting those that have
        // one counts the closing gaps.
        row.m_chains.ForEach([&](const ChainBall& ball) { closing += ball.BallTowards != nullptr; });
        EXPECT_EQ(closing, c.m_closing);
    }
}

TEST(Chains, GapsCloseByTheRulesOfTheLevel) {
    struct Case {
        const char* m_what;
        const char* m_row;
        Chains::Rules m_rules;
        const char* m_after;  // within a second
        float m_frontMoved;   // the foremost marble, while the others roll on by 2
    };
    // In the first case b5 to b7 go, and in a second g3 r4 roll on to 5 and 6. The reds ahead roll
    // back onto them at 7 and 8, so the foremost has moved from 9 to 8, which is -1. In the last
    // case r4 leaves its green and goes forward to 7, while the front stays at 9.
    const Case cases[] = {
        {"the part ahead rolls back", "g3 r4 b5 b6 b7 r8 r9", {.fallback = true}, "grrr", -1},
        {"or waits to be pushed", "g3 r4 b5 b6 b7 g8 g9", {.fallback = true}, "gr|gg", 0},
        {"or rolls as well", "g3 r4 b5 b6 b7 g8 g9", {.fallback = true, .rollByTrust = false}, "gr|gg", 2},
        {"a marble from behind rolls on", "g3 r4 b5 b6 b7 r8 r9", {.fallback = false}, "g|rrr", 0},
    };
    for (const Case& c : cases) {
        SCOPED_TRACE(c.m_what);
        Row row(c.m_row, c.m_rules);
        // Taken as references before time runs, since marbles coming in at the gate would shift
        // the indexes.
        ChainBall& rear = row.At(0);
        ChainBall& front = *row.At(6).Tail();
        const float before = front.processIndex;
        Chains::Mark(row.At(3), 3);
        for (int i = 0; i < 50; ++i)
            row.Step(2);
        std::string after = row.Colours();
        std::erase(after, 'y');  // those that came in meanwhile
        EXPECT_EQ(after, c.m_after);
        EXPECT_NEAR(rear.processIndex, 5, 0.01f);
        EXPECT_NEAR(front.processIndex - before, c.m_frontMoved, 0.01f);
    }
}

// Whom it rolled to is tapped: it stands where it is, and doesn't go for somebody else.
TEST(Chains, ARollEndsWithItsGoal) {
    Row row("g0 b1 r2 g3 g4 g5 r13");
    Chains::Mark(row.At(4), 3);
    row.Step();
    // The three greens are gone, so index 3 is now r13, on its way back to r2.
    ChainBall& rolling = row.At(3);
    ASSERT_NE(rolling.BallTowards, nullptr);
    Chains::Mark(row.At(2), 3);
    row.Step();
    // Its goal went in this step, and b1 behind is of another colour. With a speed of 0, anything
    // that moves it later would be a roll that hasn't ended.
    const float place = rolling.processIndex;
    for (int i = 0; i < 20; ++i)
        row.Step();
    EXPECT_EQ(rolling.BallTowards, nullptr);
    EXPECT_EQ(rolling.processIndex, place);
}

// Whatever is tapped, in every mode: no marble is lost, none jumps, and those that touch are one chain.
TEST(Chains, TouchingMarblesBelongTogether) {
    std::mt19937 chance(7);
    for (int game = 0; game < 80; ++game) {
        SCOPED_TRACE(game);
        const float speed = game % 3 == 0 ? 5 : 1.1f;
        // Four games in a row go through all four pairs of the two rules. As the speed changes in
        // threes, twelve games cover both speeds with each pair.
        Row row("r0", {.fallback = game % 2 == 0, .rollByTrust = game % 4 < 2});
        std::map<const ChainBall*, float> before;
        for (int frame = 0; frame < 1500; ++frame) {
            row.m_next = "rgb"[chance() % 3];
            const std::vector<ChainBall*> marbles = row.All();
            if (chance() % 12 == 0) Chains::Mark(*marbles[chance() % marbles.size()], 3);
            // Takes the foremost marble out past place 45, so the row doesn't grow without end. It
            // counts as gone like a tapped one.
            if (marbles.back()->processIndex > 45) marbles.back()->IsNextDelete = true;
            row.Step(speed);

            const ChainBall* behind = nullptr;
            for (const ChainBall* const ball : row.All()) {
                if (behind) {
                    const float distance = ball->processIndex - behind->processIndex;
                    ASSERT_GT(distance, 0.99f);
                    // Works both ways: marbles closer than 1.0009 must be linked, and linked ones
                    // must be that close.
                    ASSERT_EQ(distance < 1.0009f, ball->Pre == behind) << distance;
                }
                // For a known marble emplace changes nothing and returns its old place. A new one
                // is compared with itself, which gives a move of 0.
                const auto [place, isNew] = before.emplace(ball, ball->processIndex);
                // The limit for one frame at speed 5 is 21 * 0.02 + 0.01 = 0.43 places.
                ASSERT_LT(std::abs(ball->processIndex - place->second), (16 + speed) * FRAME + 0.01f);
                place->second = ball->processIndex;
                behind = ball;
            }
            ASSERT_EQ(row.All().size() + static_cast<size_t>(row.m_gone), row.Made());
        }
    }
}

TEST(LevelData, ThePathTurnsBackInTwoQuartersOfACircle) {
    test::TestPlatform platform;
    LevelData level;
    level.ballWidth = level.ballHeight = 1;
    level.pathRadius = 1;
    for (int i = 0; i < 30; ++i)
        level.MapInfo.push_back({static_cast<float>(i), 0});
    // These three points form a half turn of radius 1 around (20, 9). Halfway through its first
    // quarter, at 9.5, the point is 0.7071 from the centre on both axes: (19.2929, 9.7071). A
    // straight line would give (19.5, 9.5).
    level.MapInfo[9] = {20, 10};
    level.MapInfo[10] = {19, 9};
    level.MapInfo[11] = {20, 8};
    ASSERT_TRUE(level.InitRunningConfg());
    EXPECT_FLOAT_EQ(level.FailurePoint(), 27.9f);
    struct Case {
        float m_place;
        Vec2 m_expected;
    };
    // Places beyond either end are held there: 400 gives the last point and -1 the first.
    const Case cases[] = {
        {9, {20, 10}},       {9.5f, {19.2929f, 9.7071f}}, {10, {19, 9}}, {10.5f, {19.2929f, 8.2929f}},
        {10.9999f, {20, 8}}, {28.5f, {28.5f, 0}},         {29, {29, 0}}, {400, {29, 0}},
        {-1, {0, 0}}};
    for (const Case& c : cases) {
        SCOPED_TRACE(c.m_place);
        EXPECT_NEAR(level.GetPoint(c.m_place).x, c.m_expected.x, 0.001f);
        EXPECT_NEAR(level.GetPoint(c.m_place).y, c.m_expected.y, 0.001f);
    }

    level.mBallTypeSprite = {{ItemColor::Red, "a"}, {ItemColor::Red, "b"}};
    EXPECT_FALSE(level.InitRunningConfg()) << "a colour named twice";
    // Cleared so that the next refusal can only come from the short path.
    level.mBallTypeSprite.clear();
    level.MapInfo.resize(2);
    EXPECT_FALSE(level.InitRunningConfg()) << "too short";
    EXPECT_EQ(LevelData::Load("Nowhere"), nullptr);
}

TEST(LevelData, MarblesOfTheShippedBoardHardlyOverlap) {
    test::TestPlatform platform;
    const std::shared_ptr<LevelData> level = LevelData::Load("Board");
    ASSERT_TRUE(level && level->InitRunningConfg());
    float nearest = 9;
    // Stops while place + 1 is still on the path. Further on, the second point would be held at
    // the end and the distance would shrink to nothing.
    for (float place = 0; place + 1 < static_cast<float>(level->Length() - 1); place += 0.05f) {
        const Vec3 way = level->GetPoint(place + 1) - level->GetPoint(place);
        nearest = std::min(nearest, std::hypot(way.x, way.y) / static_cast<float>(level->ballWidth));
    }
    EXPECT_GT(nearest, 0.95f);
}

}  // namespace
}  // namespace VelmorGames::Marble
