/*
 * Turns guide points into XML and back. Reading takes the entries one at a time: the helpers throw
 * std::invalid_argument on text they can't use, and the loop catches it, so one bad entry does not
 * cost the others. Writing gives the form that reading takes, without the angle.
 */
#include "features/tutorial/GuidePoint.h"

#include <charconv>
#include <stdexcept>
#include <string_view>

#include "framework/services/DebugLogger.h"

namespace VelmorGames {
namespace {

using platform::XmlElement;

std::string_view Trim(std::string_view text) {
    constexpr std::string_view BLANKS = " \t\r\n";
    const size_t first = text.find_first_not_of(BLANKS);
    return first == std::string_view::npos ? ""
                                           : text.substr(first, text.find_last_not_of(BLANKS) - first + 1);
}

template <class Number>
Number ReadNumber(std::string_view text) {
    text = Trim(text);
    Number number{};
    // from_chars skips no leading blanks, hence the trim, and stops at the first character that
    // doesn't fit. "12px" gives no error but leaves `end` short of the text, so the second test
    // refuses it.
    const auto [end, error] = std::from_chars(text.data(), text.data() + text.size(), number);
    if (error != std::errc() || end != text.data() + text.size()) {
        throw std::invalid_argument("\"" + std::string(text) + "\" is no number");
    }
    return number;
}

const std::string& TextOf(const XmlElement& point, std::string_view name) {
    const XmlElement* const child = point.First(name);
    if (!child)
        throw std::invalid_argument("a point in line " + std::to_string(point.Line()) + " has no " +
                                    std::string(name));
    return child->Text();
}

GuidePoint::Corners ReadCorners(std::string_view text) {
    GuidePoint::Corners corners{};
    // Ends after four pairs or when nothing but blanks is left. Corners without a pair stay at
    // 0:0, and a fifth pair is not looked at.
    for (size_t i = 0; i < corners.size() && !Trim(text).empty(); ++i) {
        const std::string_view pair = text.substr(0, text.find(','));
        const size_t colon = pair.find(':');
        if (colon == std::string_view::npos)
            throw std::invalid_argument("\"" + std::string(pair) + "\" is no place");
        corners[i] = {ReadNumber<float>(pair.substr(0, colon)), ReadNumber<float>(pair.substr(colon + 1))};
        // The last pair has no comma behind it: for "60:-40" size + 1 is 7 with 6 characters left,
        // and removing more than there are is undefined.
        text.remove_prefix(std::min(pair.size() + 1, text.size()));
    }
    return corners;
}

std::string WriteNumber(float number) {
    char text[32];
    return {text, std::to_chars(std::begin(text), std::end(text), number).ptr};
}

}  // namespace

void ReadGuidePoints(const XmlElement& root, GuidePoints& points) {
    for (const XmlElement* const element : root.Children("Point")) {
        try {
            GuidePoint point;
            point.Id = ReadNumber<int>(TextOf(*element, "Id"));
            // Left out without a log entry, and before the other children are asked for, so those
            // may be missing.
            if (point.Id == 0) continue;
            point.GuideType = static_cast<GuideImageType>(ReadNumber<int>(TextOf(*element, "GuideType")));
            point.Position = ReadCorners(TextOf(*element, "Position"));
            // Has to come before the assignment, which would replace the earlier point. Ids that
            // were in `points` before this call count as well.
            if (points.Contains(point.Id))
                throw std::invalid_argument("there is a point " + std::to_string(point.Id) + " already");
            points[point.Id] = point;
        } catch (const std::invalid_argument& fault) {
            DebugLogger("UIStoryManager").Error(fault.what());
        }
    }
}

XmlElement WriteGuidePoints(const GuidePoints& points) {
    XmlElement root("Guides");
    for (const auto& [id, point] : points) {
        std::string corners;
        for (const platform::Vec2 corner : point.Position)
            corners += (corners.empty() ? "" : ",") + WriteNumber(corner.x) + ":" + WriteNumber(corner.y);
        XmlElement& element = root.Add("Point");
        element.Add("Id").SetText(std::to_string(id));
        element.Add("GuideType").SetText(std::to_string(static_cast<int>(point.GuideType)));
        element.Add("Position").SetText(corners);
    }
    return root;
}

}  // namespace VelmorGames
