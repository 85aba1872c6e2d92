/*
 * Moves content behind a viewport by drag, throw, wheel or a set position. The pointer handlers
 * shift the content at once; Move measures its speed during a drag, then lets the throw run out
 * and brings the content back to the edge. UpdateAll has lists measure themselves, applies
 * positions that waited, raises Moved and lets the lists' cells follow, in this order. The place
 * is not stored but read from ContentBounds each time, so content moved by others is followed too.
 */
#include "platform/ui/ScrollView.h"

#include <algorithm>
#include <cmath>

#include "platform/input/Input.h"
#include "platform/template/Description.h"
#include "platform/ui/Graphic.h"
#include "platform/ui/Layout.h"
#include "platform/ui/Mask.h"
#include "platform/ui/RecyclingList.h"
#include "platform/ui/TouchArea.h"

namespace platform {
namespace {

constexpr EnumName<ScrollMovement> MOVEMENTS[] = {{ScrollMovement::Free, "free"},
                                                  {ScrollMovement::Elastic, "elastic"},
                                                  {ScrollMovement::Clamped, "clamped"}};

constexpr float WHEEL_STEP = 120;       // units for one notch
constexpr float SPEED_LEFT = 0.135f;    // of a throw, after a second
constexpr float SLOWEST = 5;            // units a second
constexpr float SPRING_SECONDS = 0.1f;  // to come back nearly two thirds of the way

// Null where one has just gone: those who hear of a movement may destroy any view.
std::vector<ScrollView*> s_views;

// The further beyond the edge, the less it gives.
float Stretched(float beyond, float size) {
    if (size <= 0) return 0;
    // The result keeps the sign of `beyond` and stays below `size`: in a window of 1000, a pull of
    // 100 gives about 52 and one of 1000 about 355.
    return (1 - 1 / (std::abs(beyond) * 0.55f / size + 1)) * size * (beyond < 0 ? -1.0f : 1.0f);
}

}  // namespace

std::span<const EnumName<ScrollMovement>> EnumNames(ScrollMovement) {
    return MOVEMENTS;
}

void ScrollView::Describe(Description& d) {
    d.Link("viewport", m_viewport, Optional).Link("content", m_content, Optional);
    d.Field("horizontal", m_isHorizontal).Field("vertical", m_isVertical).Field("movement", m_movement);
}

void ScrollView::OnCreated() {
    // Touches need a graphic on this object to land on; where there is none, a TouchArea stands
    // in.
    if (!Object()->Get<Graphic>()) Object()->Add<TouchArea>();
    Viewport()->Object()->GetOrAdd<Mask>();
}

void ScrollView::OnEnabled() {
    MovingComponent::OnEnabled();
    s_views.push_back(this);
}

void ScrollView::OnDisabled() {
    MovingComponent::OnDisabled();
    // Erasing here would shift the later views and make UpdateAll, which goes by index, skip one;
    // it drops the nulls when it is done. The cast gives both values the one type that
    // std::replace wants.
    std::replace(s_views.begin(), s_views.end(), this, static_cast<ScrollView*>(nullptr));
    StopMovement();
    m_isDragged = false;
}

// --- Position

UiRect* ScrollView::Viewport() const {
    return m_viewport ? m_viewport.Get() : Object()->Rect();
}

void ScrollView::SetContent(UiRect* content) {
    m_content.Set(content);
    StopMovement();
}

Rect ScrollView::ContentBounds() const {
    if (!m_content) return {};
    const UiRect* const viewport = Viewport();
    const SceneObject* const content = m_content->Object();
    const Rect own = m_content->LocalRect();
    if (content->Parent() == viewport->Object()) {
        // Exact, however far the content reaches.
        const Vec2 scale = content->LocalScale().Xy(), place = content->LocalPosition().Xy();
        return {place.x + own.x * scale.x, place.y + own.y * scale.y, own.width * scale.x,
                own.height * scale.y};
    }
    // Content deeper in the tree goes through the world: two opposite corners are brought into the
    // viewport's space, so the scales of the objects between are counted.
    const SceneObject* const window = viewport->Object();
    const Vec2 low = window->ToLocal(content->ToWorld({own.x, own.y, 0})).Xy();
    const Vec2 high = window->ToLocal(content->ToWorld({own.XMax(), own.YMax(), 0})).Xy();
    return {low.x, low.y, high.x - low.x, high.y - low.y};
}

Vec2 ScrollView::Position() const {
    if (!m_content) return {};
    const Rect content = ContentBounds(), window = Viewport()->LocalRect();
    const auto share = [](float start, float size, float from, float seen) {
        const float hidden = size - seen;
        // With 3000 units of content in a window of 1200, 1800 are hidden; content that starts 450
        // before the window is at 450 / 1800 = 0.25. Pulled beyond an edge, the result is below 0
        // or above 1. The threshold keeps a hidden part near zero from being divided by.
        return hidden > 0.01f ? (from - start) / hidden : 0;
    };
    return {share(content.x, content.width, window.x, window.width),
            share(content.y, content.height, window.y, window.height)};
}

void ScrollView::SetPosition(Vec2 position) {
    // Kept as well as applied: when the content grows before the layout phase, UpdateAll applies
    // the same share to the new size. A drag or the wheel drops it.
    m_wantedX = position.x;
    m_wantedY = position.y;
    Apply(position, true, true);
}

void ScrollView::SetHorizontalPosition(float position) {
    m_wantedX = position;
    Apply({position, 0}, true, false);
}

void ScrollView::SetVerticalPosition(float position) {
    m_wantedY = position;
    Apply({0, position}, false, true);
}

void ScrollView::Apply(Vec2 position, bool isHorizontal, bool isVertical) {
    if (!m_content) return;
    const Rect content = ContentBounds(), window = Viewport()->LocalRect();
    const Vec2 hidden{content.width - window.width, content.height - window.height};
    Vec2 by;
    // The inverse of Position: for 0.25 of 1800 hidden units the content must start 450 before the
    // window. The flags are the caller's, so an axis that the user can't scroll can still be set.
    // Content that fits the window is not moved.
    if (isHorizontal && hidden.x > 0) by.x = window.x - position.x * hidden.x - content.x;
    if (isVertical && hidden.y > 0) by.y = window.y - position.y * hidden.y - content.y;
    Shift(by);
    m_speed = {};
}

// In the viewport's units.
void ScrollView::Shift(Vec2 by) {
    // Needs content unless `by` is zero; the callers check that first.
    if (by == Vec2{}) return;
    SceneObject* const content = m_content->Object();
    if (content->Parent() == Viewport()->Object()) {
        m_content->SetAnchoredPosition(m_content->AnchoredPosition() + by);
    } else {
        // The viewport's axes in the world turn its units into a world offset: with axes of length
        // 0.5, 100 units become 50.
        const Affine& window = Viewport()->Object()->World();
        content->SetPosition(content->Position() + window.m_x * by.x + window.m_y * by.y);
    }
}

// How far the content must go to fill the window again. Smaller content rests at its pivot's side.
Vec2 ScrollView::BeyondEdges() const {
    const Rect content = ContentBounds(), window = Viewport()->LocalRect();
    const Vec2 pivot = m_content->Pivot();
    const auto beyond = [](float start, float size, float from, float seen, float side) {
        // Smaller content, 400 in a window of 1000 with pivot 1, rests 600 from the window's
        // start. Larger content has a gap at its start, giving a negative way back, or at its end,
        // giving a positive one, or none.
        if (size < seen) return from + (seen - size) * side - start;
        if (start > from) return from - start;
        return std::max(from + seen - (start + size), 0.0f);
    };
    return {m_isHorizontal ? beyond(content.x, content.width, window.x, window.width, pivot.x) : 0,
            m_isVertical ? beyond(content.y, content.height, window.y, window.height, pivot.y) : 0};
}

// --- Fingers and wheel

bool ScrollView::IsAcross(Vec2 movement) const {
    // A movement of equal parts counts as vertical.
    const bool isSideways = std::abs(movement.x) > std::abs(movement.y);
    return isSideways ? !m_isHorizontal : !m_isVertical;
}

void ScrollView::OnBeginDrag(const PointerEvent& event) {
    m_dragTaker = nullptr;
    if (IsAcross(event.position - event.pressedAt) && Object()->Parent()) {
        // The search begins at the parent, or it would find this view again. When nobody further
        // out takes the drag, this view keeps it.
        m_dragTaker = NearestHandler(Object()->Parent(), PointerKind::BeginDrag);
    }
    if (m_dragTaker) {
        SendPointer(m_dragTaker.Get(), PointerKind::BeginDrag, event);
        return;
    }
    const std::optional<Vec2> point = ScreenToLocal(Viewport(), event.position);
    if (!m_content || event.button != 0 || !point) return;
    StopMovement();
    // A position still waiting would pull the content from under the finger in the layout phase.
    m_wantedX = m_wantedY = {};
    m_isDragged = true;
    m_dragStart = *point;
    const Rect bounds = ContentBounds();
    m_contentStart = m_lastPlace = {bounds.x, bounds.y};
}

void ScrollView::OnDrag(const PointerEvent& event) {
    if (m_dragTaker) {
        SendPointer(m_dragTaker.Get(), PointerKind::Drag, event);
        return;
    }
    const std::optional<Vec2> point = ScreenToLocal(Viewport(), event.position);
    if (!m_isDragged || !m_content || !point) return;
    const Rect bounds = ContentBounds();
    // Reckoned from the start of the drag, not from the last event, so what the edges held back
    // does not add up: a finger 60 units from its start wants the content 60 from its own.
    Vec2 by = m_contentStart + *point - m_dragStart - Vec2{bounds.x, bounds.y};
    if (!m_isHorizontal) by.x = 0;
    if (!m_isVertical) by.y = 0;
    Shift(by);
    if (m_movement == ScrollMovement::Free) return;
    const Vec2 beyond = BeyondEdges();
    const Vec2 size = Viewport()->Size();
    const Vec2 allowed = m_movement == ScrollMovement::Clamped
                             ? Vec2{}
                             : Vec2{Stretched(beyond.x, size.x), Stretched(beyond.y, size.y)};
    // `beyond` is the way back to the edge and `allowed` the part of it that is left open: of 100,
    // an elastic view 1000 wide goes back about 48, a clamped one all 100.
    Shift(beyond - allowed);
}

void ScrollView::OnEndDrag(const PointerEvent& event) {
    if (m_dragTaker) SendPointer(m_dragTaker.Get(), PointerKind::EndDrag, event);
    m_dragTaker = nullptr;
    // The speed is left as Move measured it, and becomes the throw.
    m_isDragged = false;
}

void ScrollView::OnScroll(const PointerEvent& event) {
    if (!m_content) return;
    StopMovement();
    m_wantedX = m_wantedY = {};
    const float way = event.wheel * WHEEL_STEP;
    // A wheel value of 1 moves the content 120 units down, towards its top. Vertical goes first
    // where both directions are on; a view that is sideways alone moves right.
    Shift(m_isVertical ? Vec2{0, -way} : m_isHorizontal ? Vec2{way, 0} : Vec2{});
    // An elastic view also stops right at the edge here, without a spring.
    if (m_movement != ScrollMovement::Free) Shift(BeyondEdges());
}

void ScrollView::StopMovement() {
    m_speed = {};
}

void ScrollView::Move(TimeSpan delta) {
    if (!m_content) return;
    const float seconds = delta.Seconds();
    if (m_isDragged) {
        const Rect bounds = ContentBounds();
        const Vec2 place{bounds.x, bounds.y};
        if (seconds > 0) {
            const Vec2 now = (place - m_lastPlace) * (1 / seconds);
            // Smoothed over about a tenth of a second: a frame of 0.02 s takes over a fifth of the
            // new speed. A finger that rests before it lifts so lets the speed die away, and
            // nothing is thrown.
            m_speed = m_speed + (now - m_speed) * std::min(seconds * 10, 1.0f);
        }
        m_lastPlace = place;
        return;
    }
    if (m_speed != Vec2{}) {
        // A finger on it stops it.
        const SceneObject* const touched = Input::CurrentTouchTarget();
        for (const Touch& touch : Input::Touches()) {
            if (touch.phase == TouchPhase::Began && touched && touched->IsUnder(Object())) StopMovement();
        }
        // The power makes the slowing independent of the frame rate: 1000 units a second are 135
        // after a second, and end at SLOWEST after about 2.6.
        m_speed = m_speed * std::pow(SPEED_LEFT, seconds);
        if (m_speed.Length() < SLOWEST) m_speed = {};
        Shift(m_speed * seconds);
    }
    if (m_movement == ScrollMovement::Free) return;
    const Vec2 beyond = BeyondEdges();
    if (beyond == Vec2{}) return;
    // What is thrown over the edge has lost its swing there.
    if (beyond.x != 0) m_speed.x = 0;
    if (beyond.y != 0) m_speed.y = 0;
    // The spring covers a share of the way that is left and would never quite arrive, so the last
    // half unit is taken at once. Of 100 units, a frame of 0.02 s covers about 18.
    const bool isAtOnce = m_movement == ScrollMovement::Clamped || beyond.Length() < 0.5f;
    Shift(isAtOnce ? beyond : beyond * (1 - std::exp(-seconds / SPRING_SECONDS)));
}

// --- Layout phase

bool ScrollView::UpdateAll() {
    const size_t count = s_views.size();  // a view activated now follows in the next frame
    for (size_t i = 0; i < count; ++i) {
        ScrollView* const view = s_views[i];
        if (!view || view->IsDestroyed()) continue;
        // Before the waiting position is applied, since that is a share of the content's new
        // length.
        if (view->m_list) view->m_list->MeasureAnew();
        if (view->m_wantedX || view->m_wantedY) {
            view->Apply({view->m_wantedX.value_or(0), view->m_wantedY.value_or(0)},
                        view->m_wantedX.has_value(), view->m_wantedY.has_value());
            view->m_wantedX = view->m_wantedY = {};
        }
        const Vec2 position = view->Position();
        if (position == view->m_toldPosition) continue;
        // Noted before Raise, as a listener may destroy the view. If it moves the view instead,
        // the difference is told in the next frame.
        view->m_toldPosition = position;
        view->Moved.Raise(position);
    }
    // A pass of its own, so that cells are placed after all listeners have had their chance to
    // move any view.
    for (size_t i = 0; i < count; ++i) {
        ScrollView* const view = s_views[i];
        if (view && !view->IsDestroyed() && view->m_list) view->m_list->Follow();
    }
    std::erase(s_views, nullptr);
    return count > 0;
}

}  // namespace platform
