#pragma once

#include <vector>

#include "framework/PlatformNames.h"
#include "framework/util/TypeName.h"
#include "platform/ui/Image.h"

namespace VelmorGames {

// Draws its picture as a disc, as wide as the image: round portraits and icons.
class CircleImage : public Image {
    VELMOR_CLASS(CircleImage);

protected:
    bool BuildMesh(UiMesh& mesh, const Rect& rect, const Rect& uv) const override;
};

// A picture with rounded corners, whose right edge can be cut back.
class RoundedImage : public Image {
    VELMOR_CLASS(RoundedImage);

    void SetClipRight(int units);
    void Describe(Description& d) override;

    // One square in the middle of the rectangle, in place of the rounded shape.
    void GenerateSimpleSquareSprite(UiMesh& mesh, const Rect& rect, const Rect& uv) const;

protected:
    bool BuildMesh(UiMesh& mesh, const Rect& rect, const Rect& uv) const override;

private:
    float m_radius = 0;     // at most half of the shorter side counts
    int m_triangleNum = 0;  // in each corner
    int m_clipRight = 0;
};

// Puts the children of a UI object around its middle.
class RadialPathway : public Component {
    VELMOR_CLASS(RadialPathway);

    // Those that are inactive or take no part in layouts stay where they are.
    void CalculateRaial();
    void Describe(Description& d) override;

private:
    float m_radius = 100;
    float m_startAngle = 0;  // degrees, anticlockwise from the right
};

}  // namespace VelmorGames
