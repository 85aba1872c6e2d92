/*
 * Maps the numbers of quality, faction and profession to sprite names, colours and text keys. The
 * looks of qualities sit in one constant table that LookOf indexes, and ItemFrameOf builds on it.
 * The other functions compute their result from the arguments alone, apart from the filter, which
 * compares them with its two fields.
 */
#include "ui/widgets/CardKinds.h"

#include <algorithm>
#include <iterator>

#include "look/Cards.h"

namespace VelmorGames {
namespace {

// `look` is the colour that both grades share.
QualityLook Row(CardQuality quality, const char* background, const char* frame, look::Quality look) {
    const int number = static_cast<int>(quality);
    // Even numbers above 0 count as advanced: 2 does, 0 and 1 don't.
    return {quality, number > 0 && number % 2 == 0, background, frame, look::ColoursOf(look).top};
}

// LookOf picks a row by its position and doesn't compare m_quality, so the rows must stand in the
// order of the numbers, from 0 and without gaps.
const QualityLook LOOKS[] = {
    Row(CardQuality::White, "", "kuang_zhuangbei_0", look::Quality::White),
    Row(CardQuality::Green, "dise_1", "kuang_zhuangbei_1", look::Quality::Green),
    Row(CardQuality::GreenPlus, "dise_1", "kuang_zhuangbei_1", look::Quality::Green),
    Row(CardQuality::Blue, "dise_3", "kuang_zhuangbei_2", look::Quality::Blue),
    Row(CardQuality::BluePlus, "dise_3", "kuang_zhuangbei_2", look::Quality::Blue),
    Row(CardQuality::Purple, "dise_5", "kuang_zhuangbei_3", look::Quality::Purple),
    Row(CardQuality::PurplePlus, "dise_5", "kuang_zhuangbei_3", look::Quality::Purple),
    Row(CardQuality::Golden, "dise_7", "kuang_zhuangbei_4", look::Quality::Gold),
    Row(CardQuality::GoldenPlus, "dise_7", "kuang_zhuangbei_4", look::Quality::Gold),
    Row(CardQuality::Red, "dise_9", "kuang_zhuangbei_5", look::Quality::Red),
    Row(CardQuality::RedPlus, "dise_9", "kuang_zhuangbei_5", look::Quality::Red),
    Row(CardQuality::Iris, "dise_11", "kuang_zhuangbei_6", look::Quality::Rainbow),
};

}  // namespace

const QualityLook& LookOf(int quality) {
    // Clamped, so that -3 gives the first row and 40 the last instead of reading outside the
    // table.
    return LOOKS[std::clamp(quality, 0, static_cast<int>(std::size(LOOKS)) - 1)];
}

const char* ItemFrameOf(int itemClass) {
    // Has to be asked before LookOf, which would give class 0 the frame of White.
    return itemClass < 1 ? "kuang_daoju" : LookOf(itemClass).m_frame;
}

std::string ProfessionSprite(int profession) {
    return "zhiye_" + std::to_string(profession);
}

std::string FactionSprite(int elemental) {
    return "zhenying_" + std::to_string(elemental);
}

int FactionNumber(CardElemental elemental) {
    for (int number = 1; number <= 5; ++number) {
        // Only a single bit matches: JiXie is 8, which is 1 << 3, and gives 3. Neutral and
        // combinations of bits fall through to 0.
        if (static_cast<int>(elemental) == 1 << number) return number;
    }
    return 0;
}

bool CardFilter::Matches(int faction, int profession) const {
    return (m_faction == 0 || m_faction == faction) && (m_profession == 0 || m_profession == profession);
}

std::string QualityImageKey(int quality) {
    constexpr const char* NAMES[] = {"WHITE",      "GREEN",  "GREENPLUS",  "BLUE", "BLUEPLUS", "PURPLE",
                                     "PURPLEPLUS", "GOLDEN", "GOLDENPLUS", "RED",  "REDPLUS",  "IRIS"};
    // A negative number becomes a huge one here, so a single comparison catches both ends. Unknown
    // qualities keep their number in the key: 12 gives "IMAGE_QUALITY_12".
    const size_t index = static_cast<size_t>(quality);
    return "IMAGE_QUALITY_" + (index < std::size(NAMES) ? NAMES[index] : std::to_string(quality));
}

}  // namespace VelmorGames
