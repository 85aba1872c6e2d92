/*
 * Shows a long list with just enough copies of a row to cover the window, and gives them to other
 * items as the content scrolls. Refill, RefillFromEnd and RefreshVisible go through Do, which
 * measures, places the content and fills the cells; Follow fills what has come into sight since.
 * Measure has to run before the others, as places and visible range rest on the steps and line
 * length it stores. Item i always sits in cell i modulo the number of cells, which FillCells and
 * CellOf both rely on.
 */
#include "platform/ui/RecyclingList.h"

#include <algorithm>
#include <cmath>

#include "platform/log/Log.h"
#include "platform/object/SceneObject.h"
#include "platform/template/Description.h"
#include "platform/ui/Slider.h"

namespace platform {
namespace {

int ToCount(float value) {
    // Clamped before the cast, since a float beyond the range of int has no defined result there.
    return static_cast<int>(std::clamp(value, 0.0f, 1e6f));
}

}  // namespace

void RecyclingList::Describe(Description& d) {
    d.Template("row", m_row).Link("scrollBar", m_scrollBar, Optional);
    d.Field("spacing", m_spacing).Field("columns", m_columns);
}

void RecyclingList::OnCreated() {
    // Asked before GetOrAdd, which would hide the difference: a view that was there already keeps
    // its directions.
    const bool isOwnView = !Object()->Get<ScrollView>();
    m_scroll = Object()->GetOrAdd<ScrollView>();
    m_scroll->m_list = this;
    if (isOwnView) m_scroll->SetHorizontal(false);
    if (!m_scroll->Content()) {
        SceneObject* const content = SceneObject::CreateUi("content", m_scroll->Viewport()->Object());
        m_scroll->SetContent(content->Rect());
    }
    if (m_scrollBar) {
        m_scrollBar->Changed
            .Subscribe([this](float value) {
                // As the bar stands: 0 at the bottom and left.
                m_isSideways ? m_scroll->SetHorizontalPosition(value) : m_scroll->SetVerticalPosition(value);
            })
            .EndWith(Disposer());
    }
}

void RecyclingList::OnDestroyed() {
    if (m_scroll) m_scroll->m_list = nullptr;
}

// --- Measures

// Lines run across the list's direction; the content is as long as all of them.
void RecyclingList::Measure() {
    m_isSideways = m_scroll->Horizontal() && !m_scroll->Vertical();
    m_window = m_scroll->Viewport()->Size();
    UiRect* const content = m_scroll->Content();
    const UiRect* const row = m_row ? m_row->Rect() : nullptr;
    m_cellSize = row ? row->Size() : Vec2{100, 100};
    m_step = {std::max(m_cellSize.x + m_spacing.x, 1.0f), std::max(m_cellSize.y + m_spacing.y, 1.0f)};

    // The last cell of a line needs no spacing after it, so one is added to the window: 320 wide
    // with cells of 100 and spacing 10 gives 330.5 / 110, so 3. The half pixel absorbs rounding.
    const float across = m_isSideways ? m_window.y + m_spacing.y : m_window.x + m_spacing.x;
    m_perLine = m_columns > 0 ? m_columns
                              : std::max(ToCount((across + 0.5f) / (m_isSideways ? m_step.y : m_step.x)), 1);
    const int lines = (m_count + m_perLine - 1) / m_perLine;
    const float stepAlong = m_isSideways ? m_step.x : m_step.y;
    const float spacingAlong = m_isSideways ? m_spacing.x : m_spacing.y;
    const float length = std::max(static_cast<float>(lines) * stepAlong - spacingAlong, 0.0f);

    // From the upper left corner, so that the beginning stays where it is when the length changes.
    const Vec2 size = m_isSideways ? Vec2{length, m_window.y} : Vec2{m_window.x, length};
    if (content->Size() == size && content->Pivot() == Vec2{0, 1}) return;
    const Rect window = m_scroll->Viewport()->LocalRect();
    const Rect before = m_scroll->ContentBounds();
    // Content placed here earlier keeps its offset from the window's upper left corner; other
    // content starts at the beginning. Both rectangles are read above, before anchors and pivot
    // change.
    const bool wasPlaced = content->Pivot() == Vec2{0, 1};
    content->SetAnchors({0, 1}, {0, 1});
    content->SetPivot({0, 1});
    content->SetSizeDelta(size);
    content->SetAnchoredPosition(wasPlaced ? Vec2{before.x - window.x, before.YMax() - window.YMax()}
                                           : Vec2{});
    if (m_scroll->Movement() != ScrollMovement::Free) m_scroll->Shift(m_scroll->BeyondEdges());
}

// Of the cell's middle, from the content's upper left corner.
Vec2 RecyclingList::PlaceOf(int index) const {
    const float line = static_cast<float>(index / m_perLine), within = static_cast<float>(index % m_perLine);
    // What a line leaves free is shared by both sides.
    const float used = static_cast<float>(m_perLine) * (m_isSideways ? m_step.y : m_step.x) -
                       (m_isSideways ? m_spacing.y : m_spacing.x);
    const float margin = std::max((m_isSideways ? m_window.y : m_window.x) - used, 0.0f) / 2;
    const Vec2 corner = m_isSideways ? Vec2{line * m_step.x, margin + within * m_step.y}
                                     : Vec2{margin + within * m_step.x, line * m_step.y};
    return {corner.x + m_cellSize.x / 2, -corner.y - m_cellSize.y / 2};
}

void RecyclingList::ShowItem(int index, bool isAtEnd) {
    UiRect* const content = m_scroll->Content();
    const float step = m_isSideways ? m_step.x : m_step.y;
    const float cell = m_isSideways ? m_cellSize.x : m_cellSize.y;
    const float window = m_isSideways ? m_window.x : m_window.y;
    const float length = m_isSideways ? content->Size().x : content->Size().y;
    float start = static_cast<float>(std::max(index, 0) / m_perLine) * step;
    if (isAtEnd) start += cell - window;
    start = std::clamp(start, 0.0f, std::max(length - window, 0.0f));
    content->SetAnchoredPosition(m_isSideways ? Vec2{-start, 0} : Vec2{0, start});
    m_scroll->StopMovement();
    m_scroll->m_wantedX = m_scroll->m_wantedY = {};
}

// --- Cells

void RecyclingList::SetCount(int count) {
    m_count = std::max(count, 0);
    // Nothing is filled here; the flag makes the next Follow fill all visible cells anew.
    m_isStale = true;
}

void RecyclingList::Refill(int first) {
    Do(Request::First, first);
}

void RecyclingList::RefillFromEnd(int last) {
    Do(Request::Last, last);
}

void RecyclingList::RefreshVisible() {
    Do(Request::Visible, 0);
}

void RecyclingList::Do(Request request, int index) {
    // Only the latest request is kept. One made by the fill function during a fill just waits here
    // and gets the next round below; one made before there is content waits for Follow.
    m_next = request;
    m_nextIndex = index;
    if (m_isFilling || !m_scroll || !m_scroll->Content()) return;
    // A fill that always asks for the next one would never end.
    for (int rounds = 0; m_next != Request::None && rounds < 8 && !IsDestroyed(); ++rounds) {
        const Request now = std::exchange(m_next, Request::None);
        Measure();
        if (now == Request::First) ShowItem(m_nextIndex, false);
        if (now == Request::Last) ShowItem(m_nextIndex < 0 ? m_count - 1 : m_nextIndex, true);
        FillCells(true);
    }
    m_next = Request::None;
    if (!IsDestroyed()) MoveScrollBar();
}

void RecyclingList::MeasureAnew() {
    if (!m_scroll->Content() || (!m_isStale && m_window == m_scroll->Viewport()->Size())) return;
    Measure();
    // Positions may have changed for every cell, so the next fill must not skip those that keep
    // their item.
    m_isStale = true;
}

void RecyclingList::Follow() {
    if (!IsActiveAndEnabled() || !m_scroll->Content()) return;
    FillCells(m_isStale);
    if (m_next != Request::None) Do(m_next, m_nextIndex);
    if (!IsDestroyed()) MoveScrollBar();
}

// Without `isAnew` only items that came into sight are filled, which costs nothing while none does.
void RecyclingList::FillCells(bool isAnew) {
    const Vec2 scrolled = m_scroll->Content()->AnchoredPosition();
    const float start = m_isSideways ? -scrolled.x : scrolled.y;
    const float step = m_isSideways ? m_step.x : m_step.y;
    const int visibleLines = ToCount(std::ceil((m_isSideways ? m_window.x : m_window.y) / step)) + 1;
    const int lines = (m_count + m_perLine - 1) / m_perLine;
    const int firstLine = std::clamp(ToCount(start / step), 0, std::max(lines - visibleLines, 0));
    const int first = firstLine * m_perLine;
    const int end = std::min(first + visibleLines * m_perLine, m_count);

    const size_t needed = static_cast<size_t>(std::min(visibleLines * m_perLine, m_count));
    if (m_cells.size() < needed) {
        m_cells.resize(needed);
        // Another number of cells moves items to other cells, so all are filled again.
        isAnew = true;
    }
    m_isFilling = true;
    // Reset before the loop, because the fill function may call SetCount or ClearCells; the loop
    // has to notice a clear, as its cells are gone then.
    m_isCleared = m_isStale = false;
    const int count = static_cast<int>(m_cells.size());
    for (Cell& cell : m_cells) {
        if (cell.m_index < first || cell.m_index >= end || cell.m_index % count != &cell - m_cells.data()) {
            cell.m_index = -1;
        }
    }
    for (int index = first; index < end && index < m_count && !m_isCleared && !IsDestroyed(); ++index) {
        Cell& cell = m_cells[static_cast<size_t>(index % count)];
        if (isAnew || cell.m_index != index || !cell.m_object) FillCell(cell, index);
    }
    m_isFilling = false;
    // Only now, so that a cell which passes from one item to another isn't switched off and on in
    // between.
    for (const Cell& cell : m_cells) {
        if (cell.m_index < 0 && cell.m_object) cell.m_object->SetActive(false);
    }
}

void RecyclingList::FillCell(Cell& cell, int index) {
    if (!cell.m_object) {
        if (!m_row) return;
        cell.m_object = Clone(m_row.Get(), m_scroll->Content()->Object());
    }
    cell.m_index = index;
    SceneObject* const object = cell.m_object.Get();
    if (UiRect* const rect = object->Rect()) {
        rect->SetAnchors({0, 1}, {0, 1});
        rect->SetSizeDelta(m_cellSize);
        // PlaceOf gives the middle, the rectangle wants its pivot: with pivot (0, 1) and a cell of
        // 100 that is 50 to the left and 50 up.
        rect->SetAnchoredPosition(PlaceOf(index) + (rect->Pivot() - Vec2{0.5f, 0.5f}) * m_cellSize);
    }
    object->SetActive(true);
    if (!m_fill) return;
    // An exception that got out would leave m_isFilling set, and Do would put off every later
    // request. So it is logged and the next item follows.
    try {
        const std::shared_ptr<const Fill> fill = m_fill;  // it may set another one
        (*fill)(object, index);
    } catch (...) {
        Log::Caught("filling item " + std::to_string(index), Object());
    }
}

void RecyclingList::ClearCells() {
    for (const Cell& cell : m_cells) {
        if (cell.m_object) cell.m_object->Destroy();
    }
    m_cells.clear();
    // Tells a FillCells that is still running to stop.
    m_isCleared = true;
    m_count = 0;
    m_next = Request::None;
    m_isStale = false;
    if (m_scroll && m_scroll->Content()) Measure();
}

std::vector<SceneObject*> RecyclingList::Cells() const {
    std::vector<Cell> sorted = m_cells;
    std::stable_sort(sorted.begin(), sorted.end(), [](const Cell& a, const Cell& b) {
        return static_cast<unsigned>(a.m_index) < static_cast<unsigned>(b.m_index);  // -1 comes last
    });
    std::vector<SceneObject*> objects;
    for (const Cell& cell : sorted) {
        if (cell.m_object) objects.push_back(cell.m_object.Get());
    }
    return objects;
}

SceneObject* RecyclingList::CellOf(int index) const {
    if (index < 0 || m_cells.empty()) return nullptr;
    // The cell may hold another item by now, or none; then the answer is null.
    const Cell& cell = m_cells[static_cast<size_t>(index) % m_cells.size()];
    return cell.m_index == index ? cell.m_object.Get() : nullptr;
}

// --- Position

float RecyclingList::Position() const {
    if (!m_scroll || !m_scroll->Content()) return 0;
    if (m_isSideways) return m_scroll->HorizontalPosition();
    const bool canScroll = m_scroll->ContentBounds().height > m_scroll->Viewport()->Size().y + 0.01f;
    // The view counts from the bottom, the list from its beginning, so the value is turned round.
    // A list that fits its window is at 0.
    return canScroll ? 1 - m_scroll->VerticalPosition() : 0;
}

void RecyclingList::SetPosition(float position) {
    if (!m_scroll) return;
    // Worked out afresh, since m_isSideways is only valid after Measure.
    const bool isSideways = m_scroll->Horizontal() && !m_scroll->Vertical();
    isSideways ? m_scroll->SetHorizontalPosition(position) : m_scroll->SetVerticalPosition(1 - position);
}

void RecyclingList::MoveScrollBar() const {
    if (!m_scrollBar) return;
    const Vec2 size = m_scroll->Content()->Size();
    const float length = m_isSideways ? size.x : size.y, seen = m_isSideways ? m_window.x : m_window.y;
    // The share in sight: 300 of 1200 gives 0.25, and 1 if all fits.
    m_scrollBar->SetGripSize(length > seen && length > 0 ? seen / length : 1);
    m_scrollBar->SetSilently(m_isSideways ? m_scroll->HorizontalPosition() : m_scroll->VerticalPosition());
}

}  // namespace platform
