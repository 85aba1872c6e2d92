#pragma once

#include <array>
#include <span>
#include <string>

#include "framework/util/OrderedMap.h"
#include "platform/data/XmlElement.h"
#include "platform/math/Vec.h"

namespace VelmorGames {

enum class GuideImageType { Rect = 0, Circle = 1, DargUp = 2 };

// Where a story points at: on a screen of 1080 x 1920, from its middle, or from the control that the step
// names.
struct GuidePoint {
    using Corners = std::array<platform::Vec2, 4>;  // bottom left, top left, top right, bottom right

    int Id = 0;
    Corners Position{};
    GuideImageType GuideType = GuideImageType::Rect;
    float Angle = 0;  // not kept

    static float WidthOf(const Corners& corners) { return corners[3].x - corners[0].x; }
    static float HeightOf(const Corners& corners) { return corners[1].y - corners[0].y; }
    static platform::Vec2 CentreOf(const Corners& corners) {
        return corners[0] + platform::Vec2{WidthOf(corners) / 2, HeightOf(corners) / 2};
    }
};

using GuidePoints = OrderedMap<int, GuidePoint>;

// <Guides>
//   <Point><Id>7</Id><GuideType>1</GuideType><Position>-60:-40,-60:40,60:40,60:-40</Position></Point>
// Entries that can't be read are logged and left out; of two with one id the first counts.
void ReadGuidePoints(const platform::XmlElement& root, GuidePoints& points);
platform::XmlElement WriteGuidePoints(const GuidePoints& points);

}  // namespace VelmorGames
