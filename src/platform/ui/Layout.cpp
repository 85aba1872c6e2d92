/*
 * Places children in columns, rows, grids and circles, and sizes widgets to their content. Enabled
 * LayoutGroup and FitToContent components stand in one list, which ArrangeChanged walks from the
 * deepest object upwards once a global change counter has moved. A group whose fingerprint equals
 * that of its last arrangement is passed over. Since one new size can alter what another widget
 * wishes for, the walk is repeated until the sizes rest or a limit is reached. RebuildLayout does
 * the same at once for one subtree and ignores the fingerprints.
 */
#include "platform/ui/Layout.h"

#include <algorithm>
#include <bit>
#include <cmath>
#include <numbers>
#include <vector>

#include "platform/object/UiChanges.h"
#include "platform/template/Description.h"
#include "platform/ui/Graphic.h"
#include "platform/ui/WidgetKinds.h"

namespace platform {

std::span<const EnumName<LayoutKind>> EnumNames(LayoutKind) {
    static constexpr EnumName<LayoutKind> NAMES[] = {{LayoutKind::Column, "column"},
                                                     {LayoutKind::Row, "row"},
                                                     {LayoutKind::Grid, "grid"},
                                                     {LayoutKind::Circle, "circle"}};
    return NAMES;
}

std::span<const EnumName<LayoutAlign>> EnumNames(LayoutAlign) {
    static constexpr EnumName<LayoutAlign> NAMES[] = {
        {LayoutAlign::TopLeft, "top-left"},        {LayoutAlign::Top, "top"},
        {LayoutAlign::TopRight, "top-right"},      {LayoutAlign::Left, "left"},
        {LayoutAlign::Centre, "centre"},           {LayoutAlign::Right, "right"},
        {LayoutAlign::BottomLeft, "bottom-left"},  {LayoutAlign::Bottom, "bottom"},
        {LayoutAlign::BottomRight, "bottom-right"}};
    return NAMES;
}

namespace {

// 0 at the left and top, 1 at the right and bottom.
Vec2 ShareOf(LayoutAlign align) {
    // Needs the enum to run row by row from the top left. Number 5 gives 5 % 3 / 2 = 1 and 5 / 3 /
    // 2 = 0.5, the middle of the right edge.
    const int number = static_cast<int>(align);
    return {static_cast<float>(number % 3) / 2, static_cast<float>(number / 3) / 2};
}

// `left` and `top` from the parent's upper left corner, downwards.
void PutAt(UiRect* child, float left, float top, Vec2 size) {
    // With both anchors in one point the size delta is the whole size.
    child->SetAnchors({0, 1}, {0, 1});
    child->SetSizeDelta(size);
    const Vec2 pivot = child->Pivot();
    // The position is that of the pivot, with y upwards. Left 10, top 20 and a size of 100 by 40
    // with a central pivot give 60 and -40.
    child->SetAnchoredPosition({left + size.x * pivot.x, -top - size.y * (1 - pivot.y)});
}

// A running hash in which order counts: the same sizes in another sequence give another value.
struct LayoutMixer {
    uint64_t m_value = 0xcbf29ce484222325;
    void Add(uint64_t v) {
        m_value = (m_value ^ v) * 0x9E3779B97F4A7C15;
        // Brings the upper bits down, since a multiplication carries changes upwards only.
        m_value ^= m_value >> 32;
    }
    // Takes the floats bit by bit, so even the smallest change of size counts.
    void Add(Vec2 v) { Add(uint64_t{std::bit_cast<uint32_t>(v.x)} << 32 | std::bit_cast<uint32_t>(v.y)); }
};

}  // namespace

// --- Who arranges

// All active layout components, the innermost first.
class LayoutList {
public:
    static LayoutList& Get() {
        static LayoutList list;
        return list;
    }

    // The depth is filled in by SortByDepth, which the raised structure counter brings about.
    // Entries must not be added or removed while ArrangeChanged loops over them.
    void Add(Component* component) {
        m_entries.push_back({component, 0});
        ++detail::g_uiChanges.m_structure;
    }
    // The list holds plain pointers, so a component has to leave it before it is destroyed.
    void Remove(Component* component) {
        std::erase_if(m_entries, [&](const Entry& entry) { return entry.component == component; });
        ++detail::g_uiChanges.m_structure;
    }

    void ArrangeChanged() {
        const detail::UiChanges& now = detail::g_uiChanges;
        const bool hasNewSizes = m_sizes != now.m_sizes || m_structure != now.m_structure;
        if (!hasNewSizes && m_wishes == now.m_wishes) return;
        if (m_structure != now.m_structure) SortByDepth();
        // Noted before the rounds, unlike the other two counters, so a change of structure during
        // them is seen at the next call.
        m_structure = now.m_structure;
        // Another text changes nothing where nobody asks how long it is.
        Who who = hasNewSizes ? Who::All : Who::ThoseWhoFit;
        Settle([&] {
            for (const Entry& entry : m_entries)
                Update(entry.component, who);
            // The first round may have changed sizes, so from the second on each group has to
            // compare its fingerprint.
            who = Who::All;
        });
        // Read after the rounds, so that the changes made by arranging don't start the next call
        // again.
        m_sizes = now.m_sizes;
        m_wishes = now.m_wishes;
    }

    // Leaves the noted counters alone. The next ArrangeChanged may look at these groups again, but
    // finds their fingerprints unchanged if nothing else happened.
    static void Rebuild(SceneObject* top) {
        std::vector<Component*> below;
        Collect(top, below);
        Settle([&] {
            for (Component* component : below)
                Update(component, Who::AllAnew);
        });
    }

private:
    struct Entry {
        Component* component;
        int depth;
    };

    enum class Who { ThoseWhoFit, All, AllAnew };

    // Texts get another height with another width, and what holds them follows: a few rounds settle it.
    template <class F>
    static void Settle(F&& round) {
        // Keeps two widgets that go on changing each other from looping for ever. In the usual
        // course one round sets the widths, the next the heights that follow from them, and one
        // without any change ends it.
        constexpr int MOST_ROUNDS = 12;
        for (int i = 0; i < MOST_ROUNDS; ++i) {
            const uint64_t sizes = detail::g_uiChanges.m_sizes;
            round();
            if (sizes == detail::g_uiChanges.m_sizes) return;
        }
    }

    static void Update(Component* component, Who who) {
        // Fit uses the rectangle without asking, so this has to come first.
        if (!component->IsActiveAndEnabled() || !component->Object()->Rect()) return;
        if (!(detail::WidgetKindsOf(*component) & detail::WIDGET_LAYOUT)) {
            // What is no group must be a FitToContent, as only these two kinds get into the lists.
            // It keeps no fingerprint and works in each round.
            return static_cast<FitToContent*>(component)->Fit();
        }
        auto* const group = static_cast<LayoutGroup*>(component);
        // Stands before the fingerprint, which would ask each child for its size.
        if (who == Who::ThoseWhoFit && !group->m_fitsChildren) return;
        if (who != Who::AllAnew && group->Fingerprint() == group->m_arranged) return;
        group->Arrange();
    }

    // Goes through the children before the object's own components, which puts the innermost
    // first. Inactive ones are gathered too; Update passes over them.
    static void Collect(SceneObject* object, std::vector<Component*>& found) {
        for (SceneObject* child : object->Children())
            Collect(child, found);
        for (Component* component : object->Components()) {
            const bool isGroup = detail::WidgetKindsOf(*component) & detail::WIDGET_LAYOUT;
            if (isGroup || dynamic_cast<FitToContent*>(component)) found.push_back(component);
        }
    }

    void SortByDepth() {
        for (Entry& entry : m_entries) {
            entry.depth = 0;
            for (const SceneObject* o = entry.component->Object(); o; o = o->Parent())
                ++entry.depth;
        }
        // Deeper ones go first because a parent that fits its content needs the sizes of those
        // below. Equal depths keep the order in which they joined.
        const auto isDeeper = [](const Entry& a, const Entry& b) { return a.depth > b.depth; };
        if (!std::is_sorted(m_entries.begin(), m_entries.end(), isDeeper)) {
            std::stable_sort(m_entries.begin(), m_entries.end(), isDeeper);
        }
    }

    std::vector<Entry> m_entries;
    uint64_t m_sizes = 0, m_wishes = 0, m_structure = 0;  // as counted at the last time
};

void ArrangeChanged() {
    LayoutList::Get().ArrangeChanged();
}

void RebuildLayout(UiRect* rect) {
    // Null does nothing.
    if (rect) LayoutList::Rebuild(rect->Object());
}

// A group answers for the whole object and takes no account of `width`. Otherwise the largest wish
// of the graphics counts, for each axis by itself.
Vec2 PreferredSize(const UiRect* rect, float width) {
    const SceneObject* const object = rect->Object();
    if (const auto* const group = detail::FindWidget<LayoutGroup>(object, detail::WIDGET_LAYOUT)) {
        return group->ContentSize();
    }
    Vec2 size;
    for (const Component* component : object->Components()) {
        if (!(detail::WidgetKindsOf(*component) & detail::WIDGET_GRAPHIC)) continue;
        const Vec2 wish = static_cast<const Graphic*>(component)->PreferredSize(width);
        size = {std::max(size.x, wish.x), std::max(size.y, wish.y)};
    }
    const Vec2 present = rect->Size();
    // An axis without a wish keeps its present size: a wish of 120 by 0 in a rectangle of 50 by 30
    // gives 120 by 30.
    return {size.x > 0 ? size.x : present.x, size.y > 0 ? size.y : present.y};
}

std::optional<Vec2> ScreenToLocal(const UiRect* rect, Vec2 point, const Camera*) {
    const Affine& world = rect->Object()->World();
    const Affine2 toScreen{world.m_x.Xy(), world.m_y.Xy(), world.m_origin.Xy()};
    const float area = world.m_x.Length() * world.m_y.Length();
    // Measured against the lengths of the axes, so the scale of the widget doesn't matter: with
    // lengths 2 and 3 the limit is 0.00006. A rectangle seen edge-on, or one scaled to nothing,
    // has no inverse and gives no point.
    if (std::fabs(toScreen.Determinant()) <= area * 1e-5f) return std::nullopt;
    return toScreen.Inverse().Apply(point);
}

// --- LayoutGroup

template <class T>
void LayoutGroup::Put(T& field, const T& value) {
    field = value;
    // The fingerprint covers sizes and children but not settings such as padding, so it has to be
    // dropped here. The counter then makes ArrangeChanged look at all.
    m_arranged = 0;
    ++detail::g_uiChanges.m_sizes;
}

void LayoutGroup::SetKind(LayoutKind kind) {
    Put(m_kind, kind);
}
void LayoutGroup::SetPadding(const Insets& padding) {
    Put(m_padding, padding);
}
void LayoutGroup::SetSpacing(Vec2 spacing) {
    Put(m_spacing, spacing);
}
void LayoutGroup::SetAlign(LayoutAlign align) {
    Put(m_align, align);
}
void LayoutGroup::SetStretches(bool stretches) {
    Put(m_stretches, stretches);
}
void LayoutGroup::SetCellSize(Vec2 size) {
    Put(m_cell, size);
}
void LayoutGroup::SetColumns(int count) {
    Put(m_columns, count);
}
void LayoutGroup::SetStartAngle(float degrees) {
    Put(m_startAngle, degrees);
}

// Measuring, fingerprint and placing all ask this, so they agree on which children count. Only the
// child's own switch matters, not whether a parent is hidden.
bool LayoutGroup::HasPlace(const SceneObject* child) const {
    return child->IsActiveSelf() && child->Rect() && !child->Rect()->IgnoresLayout();
}

Vec2 LayoutGroup::SizeOf(const UiRect* child) const {
    const Rect inner = m_padding.Shrink({0, 0, Object()->Rect()->Size().x, Object()->Rect()->Size().y});
    Vec2 size = child->Size();
    const bool isColumn = m_kind == LayoutKind::Column;
    // In a stretching column 200 wide with 10 of padding on both sides, a text is asked how high
    // it gets at 180. In the other cases the width passed is 0.
    if (m_fitsChildren) size = PreferredSize(child, isColumn && m_stretches ? inner.width : 0);
    // Stretches across the line only: the width in a column, the height in a row. Padding wider
    // than the rectangle leaves 0, not a negative size.
    if (m_stretches) (isColumn ? size.x : size.y) = std::max(0.0f, isColumn ? inner.width : inner.height);
    return size;
}

// The ids make a new order of the children count. Their positions are not included, so moving a
// child by itself doesn't cause a new arrangement.
uint64_t LayoutGroup::Fingerprint() const {
    LayoutMixer mixer;
    mixer.Add(Object()->Rect()->Size());
    for (const SceneObject* child : Object()->Children()) {
        if (!HasPlace(child)) continue;
        mixer.Add(static_cast<uint64_t>(child->Id()));
        // For a group that fits its children the wished size counts, as a longer text shows there
        // before its rectangle has changed.
        mixer.Add(m_fitsChildren ? SizeOf(child->Rect()) : child->Rect()->Size());
    }
    return mixer.m_value | 1;  // never that of a group that is still to be arranged
}

int LayoutGroup::ColumnsFor(float width) const {
    if (m_columns > 0) return m_columns;
    // One spacing is added because n columns have only n - 1 gaps. A width of 330 with cells of
    // 100 and gaps of 10 gives 340 / 110, so 3 columns.
    const float room = width - m_padding.left - m_padding.right + m_spacing.x;
    // The small addition keeps an exact fit from losing a column to rounding. There is at least
    // one column, since PutInGrid divides by the number.
    return std::max(1, static_cast<int>(std::floor(room / std::max(1.0f, m_cell.x + m_spacing.x) + 1e-3f)));
}

Vec2 LayoutGroup::ContentSize() const {
    const Vec2 padding{m_padding.left + m_padding.right, m_padding.bottom + m_padding.top};
    Vec2 sum;
    int count = 0;
    for (const SceneObject* child : Object()->Children()) {
        if (!HasPlace(child)) continue;
        ++count;
        // Grids and circles need only the number of children, as their sizes don't enter into it.
        if (m_kind == LayoutKind::Grid || m_kind == LayoutKind::Circle) continue;
        Vec2 size = SizeOf(child->Rect());
        // Children that are stretched have a say in how wide the whole is as long as their content has.
        if (m_stretches && m_fitsChildren) {
            // SizeOf has put in the group's own inner size here. Summing that up would keep a
            // group that follows its content from ever getting smaller.
            const Vec2 wish = PreferredSize(child->Rect());
            (m_kind == LayoutKind::Column ? size.x : size.y) = m_kind == LayoutKind::Column ? wish.x : wish.y;
        }
        if (m_kind == LayoutKind::Column) {
            sum = {std::max(sum.x, size.x), sum.y + size.y};
        } else {
            sum = {sum.x + size.x, std::max(sum.y, size.y)};
        }
    }
    // Comes before the test for no children, so an empty circle keeps its full size.
    if (m_kind == LayoutKind::Circle) return Vec2{2 * m_radius, 2 * m_radius} + padding;
    if (count == 0) return padding;
    const auto gaps = static_cast<float>(count - 1);
    if (m_kind == LayoutKind::Column) return sum + padding + Vec2{0, gaps * m_spacing.y};
    if (m_kind == LayoutKind::Row) return sum + padding + Vec2{gaps * m_spacing.x, 0};
    // Two children in a grid with room for four columns are measured as two columns wide.
    const int columns = std::min(ColumnsFor(Object()->Rect()->Size().x), count);
    const int rows = (count + columns - 1) / columns;
    const auto wide = static_cast<float>(columns), high = static_cast<float>(rows);
    // Seven cells of 100 by 50 with gaps of 10 in three columns make three rows, so 320 by 170
    // before the padding.
    return padding +
           Vec2{wide * m_cell.x + (wide - 1) * m_spacing.x, high * m_cell.y + (high - 1) * m_spacing.y};
}

void LayoutGroup::Arrange() {
    if (!Object()->Rect()) return;
    if (m_kind == LayoutKind::Grid) {
        PutInGrid();
    } else if (m_kind == LayoutKind::Circle) {
        PutOnCircle();
    } else {
        PutInLine();
    }
    // Taken after placing, because that may give the children new sizes. An earlier one would
    // differ at the next look and arrange the group again.
    m_arranged = Fingerprint();
}

void LayoutGroup::PutInLine() {
    const Vec2 size = Object()->Rect()->Size(), content = ContentSize(), share = ShareOf(m_align);
    const bool isColumn = m_kind == LayoutKind::Column;
    // What is left over is shared out by the alignment: a centred column 300 high with a content
    // of 200 starts 50 lower. With too much content this is negative, and a centred line stands
    // out equally at both ends.
    float at = isColumn ? m_padding.top + (size.y - content.y) * share.y
                        : m_padding.left + (size.x - content.x) * share.x;
    for (const SceneObject* child : Object()->Children()) {
        if (!HasPlace(child)) continue;
        const Vec2 own = SizeOf(child->Rect());
        if (isColumn) {
            // Across the line each child is aligned by itself; a stretched one has no room left.
            const float room = size.x - m_padding.left - m_padding.right - own.x;
            PutAt(child->Rect(), m_padding.left + room * share.x, at, own);
            at += own.y + m_spacing.y;
        } else {
            const float room = size.y - m_padding.top - m_padding.bottom - own.y;
            PutAt(child->Rect(), at, m_padding.top + room * share.y, own);
            at += own.x + m_spacing.x;
        }
    }
}

void LayoutGroup::PutInGrid() {
    const Vec2 size = Object()->Rect()->Size(), content = ContentSize(), share = ShareOf(m_align);
    // Not limited by the number of children as in ContentSize, which makes no difference to the
    // placing.
    const int columns = ColumnsFor(size.x);
    const float left = m_padding.left + (size.x - content.x) * share.x;
    const float top = m_padding.top + (size.y - content.y) * share.y;
    int index = 0;
    for (const SceneObject* child : Object()->Children()) {
        if (!HasPlace(child)) continue;
        // In three columns the child with index 4 comes to column 1, row 1. A last row that isn't
        // full starts at the left like the others.
        const auto column = static_cast<float>(index % columns), row = static_cast<float>(index / columns);
        PutAt(child->Rect(), left + column * (m_cell.x + m_spacing.x), top + row * (m_cell.y + m_spacing.y),
              m_cell);
        ++index;
    }
}

void LayoutGroup::PutOnCircle() {
    // Gathered first, because the angle between two children depends on how many there are.
    std::vector<UiRect*> children;
    for (const SceneObject* child : Object()->Children()) {
        if (HasPlace(child)) children.push_back(child->Rect());
    }
    for (size_t i = 0; i < children.size(); ++i) {
        const float turn = 360 * static_cast<float>(i) / static_cast<float>(children.size());
        const float angle = (m_startAngle + turn) * std::numbers::pi_v<float> / 180;
        // Read before the anchors change, since the size depends on them, and then set again as
        // the delta.
        const Vec2 size = children[i]->Size();
        children[i]->SetAnchors({0.5f, 0.5f}, {0.5f, 0.5f});
        children[i]->SetSizeDelta(size);
        children[i]->SetPivot({0.5f, 0.5f});
        // With y upwards the angles run anticlockwise from the right: four children from 0 degrees
        // stand right, top, left and bottom. The pivot is set to the middle so that the centres
        // lie on the circle.
        children[i]->SetAnchoredPosition({std::cos(angle) * m_radius, std::sin(angle) * m_radius});
    }
}

void LayoutGroup::OnEnabled() {
    // Forces a new arrangement, which also puts back children that were moved while the group was
    // off.
    m_arranged = 0;
    LayoutList::Get().Add(this);
}

void LayoutGroup::OnDisabled() {
    LayoutList::Get().Remove(this);
}

void LayoutGroup::Describe(Description& d) {
    d.Field("kind", m_kind).Field("padding", m_padding).Field("spacing", m_spacing).Field("align", m_align);
    d.Field("stretch", m_stretches).Field("fitChildren", m_fitsChildren).Field("cell", m_cell);
    d.Field("columns", m_columns).Field("radius", m_radius).Field("startAngle", m_startAngle);
}

// --- FitToContent

void FitToContent::SetFits(bool width, bool height) {
    m_fitsWidth = width;
    m_fitsHeight = height;
    ++detail::g_uiChanges.m_sizes;
}

void FitToContent::Fit() {
    UiRect* const rect = Object()->Rect();
    const Vec2 present = rect->Size();
    const UiRect* const content = m_of ? m_of.Get() : rect;
    Vec2 wish = PreferredSize(content, m_fitsWidth ? 0 : present.x);
    // Asked again at the limited width, as a text that has to wrap there gets higher.
    if (m_widest > 0 && wish.x > m_widest) wish = {m_widest, PreferredSize(content, m_widest).y};
    wish.y = std::max(wish.y, m_least);
    // Applied after the least height, so the greatest wins if the two contradict each other. A
    // value of 0 sets no limit.
    if (m_most > 0) wish.y = std::min(wish.y, m_most);
    rect->SetSize({m_fitsWidth ? wish.x : present.x, m_fitsHeight ? wish.y : present.y});
}

void FitToContent::OnEnabled() {
    LayoutList::Get().Add(this);
}

void FitToContent::OnDisabled() {
    LayoutList::Get().Remove(this);
}

void FitToContent::Describe(Description& d) {
    d.Field("width", m_fitsWidth).Field("height", m_fitsHeight);
    d.Link("of", m_of, Optional).Field("least", m_least).Field("most", m_most).Field("widest", m_widest);
}

// --- IgnoreLayout

void IgnoreLayout::OnEnabled() {
    if (Object()->Rect()) Object()->Rect()->SetIgnoresLayout(true);
}

void IgnoreLayout::OnDisabled() {
    // An object that was itself switched off keeps the mark. HasPlace leaves it out anyway, and it
    // is still ignored when it comes back.
    if (Object()->Rect() && Object()->IsActiveSelf()) Object()->Rect()->SetIgnoresLayout(false);
}

}  // namespace platform
