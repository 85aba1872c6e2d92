/*
 * Pins down the behaviour of the framework's small helpers by exact expected results, from text
 * formatting and collections to random draws, angles, versions, stored settings and files. Where
 * the log, time, scene objects, stored values or the SDK are involved, the test first builds a
 * test::TestPlatform, acts through the helper, and reads the effect back from the helper or the
 * platform. The remaining tests are plain calls on values. Many floats are compared for equality,
 * so a change in the last bit counts as a failure.
 */
#include <gmock/gmock.h>

#include <cmath>
#include <set>

#include "framework/kernel/SystemContext.h"
#include "framework/util/Chance.h"
#include "framework/util/ClassRegistry.h"
#include "framework/util/Collections.h"
#include "framework/util/DelayedAccess.h"
#include "framework/util/DelegateX.h"
#include "framework/util/DesignTexts.h"
#include "framework/util/Device.h"
#include "framework/util/Files.h"
#include "framework/util/Format.h"
#include "framework/util/MathUtil.h"
#include "framework/util/OrderedMap.h"
#include "framework/util/PlayerPrefsUtility.h"
#include "framework/util/Side.h"
#include "framework/util/URandom.h"
#include "framework/util/Utils.h"
#include "platform/data/FormatError.h"
#include "platform/rx/Collection.h"
#include "support/TestPlatform.h"

namespace VelmorGames {
namespace {

using testing::ElementsAre;

TEST(Format, FillsPatterns) {
    // Some rows hide a rule. 1234.25 with N1 gives 1,234.3 and 2.5 with F0 gives 3, so halves go
    // away from zero. 1.005f gives 1.01 although the float lies a little below 1.005, -0.001 with
    // F2 loses its sign, and D99999999 is held to 99 digits: 98 zeros and the 1.
    const struct {
        std::string m_text, m_expected;
    } cases[] = {
        {Format("{1} of {0}", 7, "three"), "three of 7"},
        {Format("{0:D2}:{1:D2}", 5, 123), "05:123"},
        {Format("{0:d} {0,4:d}|{0,-4}|", -42), "-42  -42|-42 |"},
        {Format("{0:N0} {1:N1} {2:N0}", 1234567, 1234.25, -1000), "1,234,567 1,234.3 -1,000"},
        {Format("{0:F2} {1:F0} {2:F2}", 1.005f, 2.5, -0.001), "1.01 3 0.00"},
        {Format("{0} {1} {2}", 0.1f, 0.1, 1.0f / 3), "0.1 0.1 0.3333333"},
        {Format("{0:G} {1:X4} {2:P0}", 1.5f, 255, 0.25), "1.5 00FF 25%"},
        {Format("{0:0.##} {1:0.##} {2:#,##0} {3:00.0}", 3.14159, 2.0, 12345, 7), "3.14 2 12,345 07.0"},
        {Format("{0} {1}", true, int64_t{-9223372036854775807} - 1), "True -9223372036854775808"},
        {Format("{{0}} {0}", 1), "{0} 1"},
        // Texts out of tables may be wrong; they never do harm.
        {Format("{0} {1} {", 1), "1 {1} {"},
        {Format("{x} {-1} {0:D99999999} }", 1), "{x} {-1} " + std::string(98, '0') + "1 }"},
        {Format("%s %n {0}", "a"), "%s %n a"},
    };
    for (const auto& [text, expected] : cases)
        EXPECT_EQ(text, expected);
}

TEST(OrderedMap, IsWalkedInTheOrderOfTheFirstAdding) {
    OrderedMap<std::string, int> map{{"b", 1}, {"a", 2}, {"c", 3}};
    // The pointer is kept across an overwrite, a removal and a hundred additions, so storage that
    // moves its values while growing would fail the check below.
    int* const place = map.Find(std::string_view("a"));
    // Setting a key that is present changes the value and keeps the place: b stays in front of a.
    map.Set("b", 10);
    map.Remove("c");
    // Add refuses a key that is present and leaves its value, which is why the walk below still
    // finds a=2.
    EXPECT_FALSE(map.Add("a", 7));
    for (int i = 0; i < 100; ++i)
        map["n" + std::to_string(i)] = i;
    EXPECT_EQ(map.Find("a"), place) << "values stay where they are";
    // The copy must own its entries, since the source is cleared before the copy is walked.
    const OrderedMap<std::string, int> copy = map;
    map.Clear();
    std::string keys;
    for (const auto& [key, value] : copy)
        keys += key + "=" + std::to_string(value) + " ";
    EXPECT_THAT(keys, testing::StartsWith("b=10 a=2 n0=0 n1=1 "));
    EXPECT_EQ(copy.Count(), 102u);
    EXPECT_TRUE(map.IsEmpty());
}

struct Shape {
    VELMOR_CLASS(Shape);
    virtual ~Shape() = default;
};
struct Circle : Shape {
    VELMOR_CLASS(Circle);
    // The int in ClassRegistry<Shape, int> is the argument that Create passes on to this
    // constructor.
    explicit Circle(int radius) : m_radius(radius) {}
    int m_radius;
};

// Add files a class under the name that ClassName also reports, so Create("Circle", 5) builds a
// Circle of radius 5. An unknown name gives null and one warning instead of an exception.
TEST(ClassRegistry, MakesObjectsByName) {
    test::TestPlatform platform;
    ClassRegistry<Shape, int> shapes("shape");
    shapes.Add<Circle>();
    const std::unique_ptr<Shape> made = shapes.Create("Circle", 5);
    ASSERT_NE(made, nullptr);
    EXPECT_EQ(made->ClassName(), "Circle");
    EXPECT_EQ(static_cast<Circle*>(made.get())->m_radius, 5);
    EXPECT_EQ(shapes.Create("Square", 5), nullptr);
    EXPECT_THAT(platform.Log.Lines(platform::LogKind::Warning), ElementsAre("unknown shape class: Square"));
}

TEST(DelegateX, ReportsAFailingCallbackAndGoesOn) {
    test::TestPlatform platform;
    // An empty function is skipped silently. Calling it would throw std::bad_function_call, yet
    // the log below holds the one entry from "boom".
    DelegateX::InvokeSafely(std::function<void()>());
    DelegateX::InvokeSafely(std::function<void(int)>([](int) { throw std::runtime_error("boom"); }), 1);
    EXPECT_THAT(platform.Log.Lines(platform::LogKind::Exception),
                ElementsAre("InvokeSafely Exception--->boom"));
    std::set<int> set{2};
    LinqX::AddRange(set, std::vector{1, 2, 3});
    EXPECT_THAT(set, ElementsAre(1, 2, 3));
    platform::Collection<int> told;
    std::vector<int> heard;
    // AddRange has to go through the collection's own adding, or heard would stay empty. The
    // second argument is the value.
    told.Added.Subscribe([&](int, int value) { heard.push_back(value); });
    LinqX::AddRange(told, set);
    EXPECT_EQ(heard, Utils::ToList(set));
}

TEST(DelayedAccess, OpensOnceInAnInterval) {
    test::TestPlatform platform;
    DelayedAccess access(0.5f, false);
    EXPECT_TRUE(access.GetAccess());
    platform.Run(0.48f);
    EXPECT_FALSE(access.GetAccess());
    access.Break();
    EXPECT_TRUE(access.GetAccess());
    platform.Run(0.5f);
    EXPECT_TRUE(access.GetAccess());
    EXPECT_FALSE(DelayedAccess(0.5f, true).GetAccess());
}

class Zone : public SystemBehavior {
    VELMOR_CLASS(Zone);
};

TEST(SystemContext, FindsByTypeAndName) {
    const auto context = std::make_shared<SystemContext>();
    const auto first = std::make_shared<URandom>(1), second = std::make_shared<URandom>(2);
    context->Set(first);
    // A later registration of the same type takes the place of the earlier one, for Set here as
    // for SetContext below.
    context->Set(second);
    EXPECT_EQ(context->Get<URandom>(), second.get());
    EXPECT_EQ(context->Get<Zone>("URandom"), nullptr) << "another type";
    Zone zone;
    zone.SetContext(context);
    EXPECT_EQ(context->Get<Zone>(), &zone);
    {
        Zone later;
        later.SetContext(context);
        EXPECT_EQ(context->Get<Zone>(), &later);
    }
    // The entry of later went away with it. The lookup doesn't fall back to zone, though zone is
    // still alive, because its entry had been replaced.
    EXPECT_EQ(context->Get<Zone>(), nullptr) << "gone with its object";
}

// --- Chance. The numbers were worked out apart from this code: recorded battles depend on them.

TEST(URandom, FollowsItsFormula) {
    URandom random(0);
    for (const float expected : {0.39831966f, 0.37119836f, 0.88326043f, 0.91131526f, 0.31656268f})
        EXPECT_EQ(random.Value(), expected);
    EXPECT_EQ(URandom::GetCode("battle"), -6'702'753);
    EXPECT_EQ(URandom(42).Value("battle"), 0.98083818f);
    EXPECT_EQ(URandom(42).Seed("battle"), -319'352);
    // The two Chinese letters are one UTF-16 unit each and the emoji is a surrogate pair, so the
    // key counts as 4 units, not as its 10 UTF-8 bytes.
    EXPECT_EQ(URandom(42).Value("英雄😀"), 0.7987029f) << "letters count as UTF-16";
}

TEST(URandom, AKeyLeavesTheSequenceAlone) {
    URandom random(42), twin(42);
    // Keyed draws repeat for the same key and don't advance the sequence: after all of them random
    // still gives the same next Value as the untouched twin.
    const float keyed = random.Value("battle");
    EXPECT_EQ(random.Value("battle"), keyed);
    EXPECT_EQ(random.Seed("battle"), random.Seed("battle"));
    EXPECT_EQ(random.NewRandom("battle").Value(), random.NewRandom("battle").Value());
    EXPECT_EQ(random.Value(), twin.Value());
    EXPECT_NE(random.Value("other"), keyed);
}

TEST(URandom, StaysInItsRange) {
    URandom random(7);
    std::set<int> drawn;
    for (int i = 0; i < 500; ++i) {
        // The bounds may come in either order and both ends can be drawn, so Range(5, 2) yields 2,
        // 3, 4 and 5.
        drawn.insert(random.Range(5, 2));
        EXPECT_EQ(random.Range(3, 3), 3);
        EXPECT_TRUE(random.Chance(1));
        EXPECT_FALSE(random.Chance(0));
        // 16,777,216 is 2 to the 24th, beyond which a float can't hold each whole number:
        // 16,777,217 would become 16,777,216. Drawing through floats could therefore miss the
        // bounds.
        const int far = random.Range(16'777'216, 16'777'217);
        EXPECT_TRUE(far == 16'777'216 || far == 16'777'217);
    }
    EXPECT_THAT(drawn, ElementsAre(2, 3, 4, 5));
}

TEST(IntRange, ReadsItsText) {
    // Text in front of the bracket is passed over, but the pair itself is read strictly: a minus
    // sign, a blank, missing brackets or a number too large for int throws FormatError.
    const IntRange range = IntRange::Parse("wave (3,7)");
    EXPECT_EQ(range.Count(), 5);
    EXPECT_EQ(range.ToString(), "(3,7)");
    // 3 + (7 - 3) * 0.125 is 3.5, a true half, so the rounding rule decides.
    EXPECT_EQ(range.Lerp(0.125f), 4) << "3.5 goes to the even neighbour";
    EXPECT_TRUE(IntRange(7, 3).IsInRange(5));
    std::vector<int> all;
    for (const int value : IntRange(7, 5))
        all.push_back(value);
    EXPECT_THAT(all, ElementsAre(5, 6, 7));
    for (const char* text : {"(-3,7)", "(3, 7)", "3,7", "(99999999999,1)", "("})
        EXPECT_THROW(IntRange::Parse(text), platform::FormatError) << text;
}

// --- Sums

TEST(MathUtil, TurnsAnglesAndDirections) {
    EXPECT_EQ(MathUtil::CalcAngleYaw({0, 0, 1}), 0);
    EXPECT_EQ(MathUtil::CalcAngleYaw({1, 0, 0}), 90);
    EXPECT_NEAR(MathUtil::CalcAngleYaw({0, 0, -1}), 180, 1e-4);
    // Yaw counts from +z towards +x and is brought into 0 to 360: the arctangent here is about
    // -126.87, and 360 more gives 233.13.
    EXPECT_EQ(MathUtil::CalcAngleYaw({-2, 0, -1.5f}), 233.130096f) << "to the last bit, on every machine";
    // The vector isn't brought to unit length first: 0.51 is taken as the sine, which gives 30.66
    // degrees, and a downward y counts as positive. Normalised, a vector straight down would give
    // 90.
    EXPECT_EQ(MathUtil::CalcAnglePitch({0, -0.51f, 0}), 30.6638298f) << "to the last bit, on every machine";
    EXPECT_NEAR(MathUtil::CalcDir(90).x, 1, 1e-6);
    EXPECT_EQ(MathUtil::ClampAngle(-90), 270);
    EXPECT_EQ(MathUtil::ClampAngle(1080), 0);
    // In float, -1e-9 plus 360 rounds to 360 itself, so this case needs to end at 0 as well.
    EXPECT_EQ(MathUtil::ClampAngle(-1e-9f), 0);
    const platform::Vec3 turned = MathUtil::RotateVectorY({0, 0, 1}, 90);
    EXPECT_NEAR(turned.x, 1, 1e-6);
    const platform::Vec3 foot = MathUtil::CalcProject({3, 4, 5}, {1, 1, 1}, {0, 0, 0});
    EXPECT_EQ(foot, (platform::Vec3{3, 1, 1}));

    // The box runs from the origin along z up to 5. Points at x = 1 and y = 2 are still inside
    // while 1.1 and 2.1 are not, so these edges belong to it.
    const struct {
        platform::Vec3 m_point;
        bool m_isInside;
    } cases[] = {
        {{0, 0, 3}, true},   {{1, 0, 4.8f}, true}, {{1.1f, 0, 3}, false}, {{0, 0, 5.1f}, false},
        {{0, 0, -1}, false}, {{0, 2, 3}, true},    {{0, 2.1f, 3}, false},
    };
    for (const auto& [point, isInside] : cases) {
        EXPECT_EQ(MathUtil::IsPointInDirRectangle(point, {}, {0, 0, 1}, 5, 1, 2), isInside)
            << point.x << " " << point.y << " " << point.z;
    }
}

TEST(MathUtil, GrowsWithTheLevel) {
    // Level 5 of 10 is 4/9 of the way from 100 to 200, which is 144.4, rounded up to 145.
    EXPECT_EQ(MathUtil::GetValue(5, 10, 100, 200, 1), 145);
    EXPECT_EQ(MathUtil::GetValue(10, 10, 100, 200, 1), 200);
    // The top level is also the first here, so the share of the way would be 0 / 0; the top value
    // is the result.
    EXPECT_EQ(MathUtil::GetValue(1, 1, 100, 200, 1), 200);
    EXPECT_EQ(MathUtil::GetValue(3, 10, 200, 100, 1), 200) << "nothing shrinks";
    // The second argument is the step: 1.2 rises to the next multiple of 5. A step of 0 has no
    // multiples and is refused.
    EXPECT_EQ(MathUtil::CeilToInt(1.2f, 5), 5);
    EXPECT_THROW(MathUtil::CeilToInt(10, 0), std::invalid_argument);
    EXPECT_EQ(MathUtil::Format(999, "{0}K"), "999");
    // The last three digits are cut, not rounded to 1,235, and the separators are set before the
    // pattern is filled. 999 above doesn't use the pattern.
    EXPECT_EQ(MathUtil::Format(1'234'567, "{0}K"), "1,234K");
}

TEST(Side, TurnsRoundTheGrid) {
    EXPECT_EQ(RotateSide(Side::Right, -1), Side::BottomRight);
    // A step is 45 degrees, counter-clockwise when positive. Steps wrap at 8, so 10 count as 2 and
    // lead from BottomRight over Right to TopRight.
    EXPECT_EQ(RotateSide(Side::BottomRight, 10), Side::TopRight);
    EXPECT_EQ(MirrorSide(Side::TopLeft), Side::BottomRight);
    EXPECT_EQ(ToAngle(Side::TopLeft), 135);
    EXPECT_EQ(X(Side::Null), 0);
    EXPECT_EQ(Horizontal(Side::Null), Side::Null);
    // Null needs a case of its own: its X is 0, so the product rule in the loop below would call
    // it straight.
    EXPECT_FALSE(IsStraight(Side::Null));
    for (int i = 0; i < 8; ++i) {
        const Side side = static_cast<Side>(i);
        // The enum's numbers 0 to 7 must fit their angles. The factor 1.1 lifts a diagonal's 0.707
        // to 0.778, which rounds to 1, while a cosine or sine near 0 still rounds to 0.
        EXPECT_EQ(X(side), std::lround(std::cos(ToAngle(side) * MathUtil::TO_RADIANS) * 1.1f)) << i;
        EXPECT_EQ(Y(side), std::lround(std::sin(ToAngle(side) * MathUtil::TO_RADIANS) * 1.1f)) << i;
        EXPECT_EQ(IsStraight(side), X(side) * Y(side) == 0) << i;
    }
}

// --- Texts

TEST(Utils, PacksVersions) {
    test::TestPlatform platform;
    // Each part fills one byte, the first the highest: 1 * 16,777,216 + 2 * 65,536 + 3 * 256 + 4 =
    // 16,909,060.
    EXPECT_EQ(Utils::Ver2Int("1.2.3.4"), 16'909'060u);
    EXPECT_EQ(Utils::Int2Ver(16'909'060), "1.2.3.4");
    // The answer is 0 unless there are exactly four numbers from 0 to 255. 256 is refused rather
    // than carried into the next byte.
    for (const char* text : {"", "1.2.3", "1.2.3.4.5", "1.2.3.256", "1.2.x.4", "1.2.3.", "-1.2.3.4"})
        EXPECT_EQ(Utils::Ver2Int(text), 0u) << text;
}

TEST(Utils, WritesSizesAndNames) {
    EXPECT_EQ(Utils::Int2kString(1024), "1024B");
    // The unit changes only above 1,024 of the smaller one, so 1,048,576 is still written as
    // 1024.00KB.
    EXPECT_EQ(Utils::Int2kString(1025), "1.00KB");
    EXPECT_EQ(Utils::Int2kString(1'048'576), "1024.00KB");
    EXPECT_EQ(Utils::Int2kString(1'048'577), "1.00MB");
    // The second argument is cut from the front and the third from the end; the rest is split
    // before its capitals.
    EXPECT_EQ(Utils::NameFormat("ChainColorGoal", "", "Goal", true), "Chain Color");
    EXPECT_EQ(Utils::NameFormat("ChainColorGoal", "Chain", "", true), "Color Goal");
}

TEST(Utils, WalksObjects) {
    test::TestPlatform platform;
    platform::SceneObject* const root = platform::SceneObject::Create("root");
    platform::SceneObject* const a = platform::SceneObject::Create("a", root);
    platform::SceneObject* const b = platform::SceneObject::Create("b", a);
    platform::SceneObject* const c = platform::SceneObject::Create("c", root);
    a->SetActive(false);
    EXPECT_THAT(Utils::AllChild(root, true), ElementsAre(a, b, c));
    // With false the walk doesn't go below an inactive object: b is missing, while the inactive a
    // itself is listed.
    EXPECT_THAT(Utils::AndAllChild(root, false), ElementsAre(root, a, c));
    // The literal holds two backslashes and a slash: both kinds separate, repeated ones count
    // once, and a trailing one is ignored.
    EXPECT_EQ(Utils::GetChildByPath(root, "a\\\\b/"), b);
    EXPECT_EQ(Utils::GetChildByPath(root, ""), nullptr);
    EXPECT_EQ(Utils::GetChildByPath(root, "a/c"), nullptr);
}

TEST(PlayerPrefsUtility, KeepsCollections) {
    test::TestPlatform platform;
    const std::vector<int64_t> heroes{101, 102, -3};
    PlayerPrefsUtility::SaveList("lineup", heroes);
    EXPECT_EQ(PlayerPrefsUtility::LoadList<int64_t>("lineup"), heroes);
    const std::map<int, int> slots{{1, 5}, {2, 6}};
    PlayerPrefsUtility::SaveDict("slots", slots);
    // The outer parentheses keep the comma in LoadDict<int, int> from splitting the macro's
    // arguments.
    EXPECT_EQ((PlayerPrefsUtility::LoadDict<int, int>("slots")), slots);

    // Whatever else stands there counts as nothing.
    EXPECT_TRUE(PlayerPrefsUtility::LoadList<int64_t>("slots").empty());
    EXPECT_TRUE(PlayerPrefsUtility::LoadList<int64_t>("never").empty());
    // A good list was stored under this key before, so an empty result shows that nothing old is
    // returned for a broken text.
    for (const char* text : {"", "no base64!", "AAEAAAD/////AQAAAAAAAAA="}) {
        platform::Store::SetText("lineup", text);
        EXPECT_TRUE(PlayerPrefsUtility::LoadList<int64_t>("lineup").empty()) << text;
    }
}

TEST(Utility, ReadsTheTextsOfLevelDesigns) {
    EXPECT_EQ(Utility::Parse("(-3,4)"), (platform::Int2{-3, 4}));
    // A blank after the comma is accepted, one after the bracket is not. Unlike IntRange::Parse, a
    // minus sign is read.
    EXPECT_EQ(Utility::Parse("at (-3, 4)"), (platform::Int2{-3, 4}));
    for (const char* text : {"( -3,4)", "(99999999999,1)", ""})
        EXPECT_THROW(Utility::Parse(text), platform::FormatError) << text;
    EXPECT_EQ(Utility::ParseToColor("RGBA(1, 0.5, 0, 1)"), (platform::Colour{1, 0.5f, 0, 1}));
    // The prefix is matched with its case. A text that doesn't fit gives the default colour, where
    // Parse throws.
    EXPECT_EQ(Utility::ParseToColor("rgba(1, 0.5, 0, 1)"), platform::Colour());
}

TEST(Utility, KeepsFilesAndAsksTheDevice) {
    test::TestPlatform platform;
    const std::string file = platform::Application::DataFolder() + "/chats/partner.txt";
    Utility::EnsureDir(file);
    // The three bytes are the UTF-8 byte order mark, which must be gone when the text is read
    // back. The h ends the last escape; a letter from a to f would be taken as one more hex digit.
    const std::string text = "\xEF\xBB\xBFhello";
    EXPECT_TRUE(Utility::WriteData({reinterpret_cast<const uint8_t*>(text.data()), text.size()}, file));
    EXPECT_EQ(Utility::ReadData(file), "hello");
    EXPECT_EQ(Utility::ReadData(file + ".none"), "");
    // The path leads below a plain file, where nothing can be created; the failure comes back as
    // false.
    EXPECT_FALSE(Utility::WriteData({}, file + "/below"));
    EXPECT_EQ(Utility::FixUrl("a  b"), "a%20%20b");
    EXPECT_EQ(Utility::RemoveFileExtension("a.b.xml"), "a.b");

    platform.Sdk.Refuse("getChannelId");
    EXPECT_EQ(Utility::GetChannelId(), "0001");
    platform.Sdk.On("getSystemVersion", "12");
    EXPECT_EQ(Utility::GetSystemVersion(), "12");
}

TEST(Utility, DrawsOutsideBattles) {
    test::TestPlatform platform;
    URandom& random = Utility::GetRandom();
    EXPECT_EQ(&random, &Utility::GetRandom());
    // The twin copies the state before the first check. A probability of 1.5 succeeds without a
    // draw and reports 0, while 0 does draw and must match the twin's first value. One draw too
    // many would put the two out of step.
    URandom twin = random;
    float drawn = 1;
    EXPECT_TRUE(Utility::CheckProbability(1.5f, drawn));
    EXPECT_EQ(drawn, 0);
    EXPECT_FALSE(Utility::CheckProbability(0, drawn));
    EXPECT_EQ(drawn, twin.Value()) << "certainty draws nothing";

    const std::string key = Utility::GenerateKey(500);
    EXPECT_EQ(key.size(), 500u);
    // The lambda takes unsigned char because std::isalnum is undefined for the negative values a
    // plain char may have.
    EXPECT_TRUE(std::all_of(key.begin(), key.end(), [](unsigned char c) { return std::isalnum(c); }));
    EXPECT_GT(std::set<char>(key.begin(), key.end()).size(), 50u);
    EXPECT_NE(Utility::GenerateKey(16), Utility::GenerateKey(16));
    EXPECT_EQ(Utility::GenerateKey(-1), "");
}

}  // namespace
}  // namespace VelmorGames
