#pragma once

#include <cstdint>
#include <optional>
#include <span>

#include "platform/object/UiRect.h"
#include "platform/template/FieldType.h"
#include "platform/ui/RectField.h"

namespace platform {

class Camera;

enum class LayoutKind { Column, Row, Grid, Circle };
std::span<const EnumName<LayoutKind>> EnumNames(LayoutKind);

// Where children go that leave room.
enum class LayoutAlign {
    TopLeft,
    Top,
    TopRight,
    Left,
    Centre,
    Right,
    BottomLeft,
    Bottom,
    BottomRight,
};
std::span<const EnumName<LayoutAlign>> EnumNames(LayoutAlign);

// Puts the active children of its object in place, in the frame's layout phase: from the top, from the left,
// in rows from the top left, or on a circle.
class LayoutGroup : public Component {
public:
    LayoutKind Kind() const { return m_kind; }
    void SetKind(LayoutKind kind);
    const Insets& Padding() const { return m_padding; }
    void SetPadding(const Insets& padding);
    Vec2 Spacing() const { return m_spacing; }  // a column uses y, a row x
    void SetSpacing(Vec2 spacing);
    LayoutAlign Align() const { return m_align; }
    void SetAlign(LayoutAlign align);

    // Columns and rows: children get the whole width of a column (height of a row).
    void SetStretches(bool stretches);
    // Grid: size of all cells, and how many stand in a row; 0 for as many as fit.
    Vec2 CellSize() const { return m_cell; }
    void SetCellSize(Vec2 size);
    int Columns() const { return m_columns; }
    void SetColumns(int count);
    // Circle: degrees from the right, anticlockwise; children are spread evenly.
    float Radius() const { return m_radius; }
    void SetStartAngle(float degrees);

    // What its content takes, padding included.
    Vec2 ContentSize() const;
    void Arrange();

    void Describe(Description& d) override;
    void OnEnabled() override;
    void OnDisabled() override;

private:
    friend class LayoutList;
    // Of all that the places of the children depend on, their own places left out: what somebody moves stays
    // there until then.
    uint64_t Fingerprint() const;
    bool HasPlace(const SceneObject* child) const;
    Vec2 SizeOf(const UiRect* child) const;
    void PutInLine();
    void PutInGrid();
    void PutOnCircle();
    int ColumnsFor(float width) const;
    template <class T>
    void Put(T& field, const T& value);

    LayoutKind m_kind = LayoutKind::Column;
    Insets m_padding;
    Vec2 m_spacing, m_cell{100, 100};
    LayoutAlign m_align = LayoutAlign::TopLeft;
    bool m_stretches = false;
    bool m_fitsChildren = false;  // columns and rows: they get the size that their content wishes
    int m_columns = 0;
    float m_radius = 100, m_startAngle = 0;
    uint64_t m_arranged = 0;  // the fingerprint then
};

// Gives its object the size that its layout group, text or picture wishes. A list that scrolls takes the
// height of what is in it, as far as there is room:
//
//     <ScrollView horizontal="false" content="rows"/><FitToContent of="rows" least="200" most="1050"/>
class FitToContent : public Component {
public:
    void SetFits(bool width, bool height);

    void Describe(Description& d) override;
    void OnEnabled() override;
    void OnDisabled() override;

private:
    friend class LayoutList;
    void Fit();

    bool m_fitsWidth = false, m_fitsHeight = true;
    platform::Link<UiRect> m_of;    // whose content it is; its own unless told
    float m_least = 0, m_most = 0;  // height; 0 for any
    float m_widest = 0;             // the same for the width: longer texts get more lines
};

// Its object takes no room in the layout group above and stays where it is put.
class IgnoreLayout : public Component {
public:
    void OnEnabled() override;
    void OnDisabled() override;
};

// What the content of the object wishes: of a layout group its children, else its text or picture, else its
// present size. `width` is what it will get, 0 while that is open.
Vec2 PreferredSize(const UiRect* rect, float width = 0);

// Everywhere, whatever changed since the last time. The layout phase begins with it; whoever changes sizes
// later in that phase calls it again.
void ArrangeChanged();

// Now: everything at and below `rect` has its place and size after the call.
void RebuildLayout(UiRect* rect);

// The point of the rectangle's plane below a point of the screen, in its units from its pivot. None when it
// is seen from the edge. `camera` may stay empty: UI world units are screen pixels in every canvas.
std::optional<Vec2> ScreenToLocal(const UiRect* rect, Vec2 point, const Camera* camera = nullptr);

}  // namespace platform
