/*
 * Shows a long collection with a few cells that are used again while it scrolls. InitValue
 * measures the view and sizes the content for the whole collection, Prepare makes the cells once
 * the view has its size, and WrapContent moves those that have left the view to the other side and
 * fills them with other items. AddItem, ReplaceItem, RemoveItem and ResetItems follow the
 * collection and read Count(), so they expect it to have changed already. While bScroll is false,
 * WrapContent does nothing.
 */
#include "ui/lists/UIWrapList.h"

#include <algorithm>
#include <cmath>
#include <utility>

namespace VelmorGames {
namespace {

int RoundUp(int value, int step) {
    // Whole steps needed for the value: 7 items at 3 a line give 3 lines, and 0 items give 0.
    return (value + step - 1) / step;
}

// The views on a cell let go of their models first: those belong to the collection, and others may show them
// too.
void DestroyCell(SceneObject* cell) {
    for (IViewBase* const view : cell->InChildren<IViewBase>(true))
        view->SetViewModelObject(nullptr);
    cell->SetActive(false);
    cell->SetParent(nullptr, Keep::Local);
    cell->DestroyNow();
}

}  // namespace

std::span<const platform::EnumName<ArrangeType>> EnumNames(ArrangeType) {
    static constexpr platform::EnumName<ArrangeType> NAMES[] = {{ArrangeType::Horizontal, "Horizontal"},
                                                                {ArrangeType::Vertical, "Vertical"}};
    return NAMES;
}

void AnyWrapList::Describe(Description& d) {
    DescribeCell(d);
    d.Link("mScroll", mScroll, Optional);
    d.Link("objEmpty", objEmpty, Optional).Field("cell_x", cell_x).Field("cell_y", cell_y);
    d.Field("arrangeType", arrangeType).Field("ConstraintCount", ConstraintCount);
}

void AnyWrapList::OnCreated() {
    if (!mScroll) {
        const bool isOwn = !Object()->Get<ScrollView>();
        mScroll = Object()->GetOrAdd<ScrollView>();
        // Only a scroll view made here gets its directions; one that was there keeps its own.
        // Vertical stacks the items of a line downwards, so the list itself runs sideways.
        if (isOwn) {
            mScroll->SetHorizontal(arrangeType == ArrangeType::Vertical);
            mScroll->SetVertical(arrangeType == ArrangeType::Horizontal);
        }
    }
    if (!mScroll->Content()) {
        SceneObject* const content = SceneObject::CreateUi("content", mScroll->Viewport()->Object());
        mScroll->SetContent(content->Rect());
        content->MoveFirst();
    }
    ViewComponent::OnCreated();
}

void AnyWrapList::OnLateUpdate() {
    // Again when the player has given the window another size.
    if (bScroll && mScroll->Viewport()->Size() == SR_size) {
        // The view tells of movements by the share of its content that lies above, which can stay the same while
        // items come and go.
        if (ScrolledBy() != m_wrappedAt) WrapContent();
        return;
    }
    IViewBase* const view = View();
    // With bScroll set, the view's size has changed, or the branch above would have returned.
    // Otherwise this is the first time, which waits until the view, if there is one, agrees.
    if (bScroll || !view || view->IsDoArrange()) Prepare();
}

void AnyWrapList::OnDestroyed() {
    Dispose();
    ViewComponent::OnDestroyed();
}

void AnyWrapList::Dispose() {
    m_scrolling.End();
    m_subscriptions.Rearm();
}

void AnyWrapList::Prepare() {
    // Set first, as AddItem below ends in WrapContent.
    bScroll = true;
    // Only now the view has its size for certain.
    if (mScroll->Viewport()->Size() != SR_size) {
        // Gives a new child_max, which decides how many cells go and how many are added.
        Measure();
        while (std::ssize(m_cells) > child_max) {
            if (const Ref<SceneObject> surplus = m_cells.back().m_object) DestroyCell(surplus.Get());
            m_cells.pop_back();
        }
        // The old numbers were spaced by the old child_max. The cells start again from the first
        // item, and WrapContent at the end brings them to where the list is scrolled.
        RenumberCells();
        for (size_t i = 0; i < m_cells.size() && m_cells[i].m_index < Count(); ++i)
            Fill(i, m_cells[i].m_index);
        for (int i = static_cast<int>(m_cells.size()); i < std::min(Count(), child_max); ++i)
            AddItem(i);
    }
    WrapContent();
}

// --- Measures

void AnyWrapList::Begin() {
    InitValue();
    m_scrolling = mScroll->Moved.Subscribe([this](Vec2) { WrapContent(); });
}

void AnyWrapList::InitValue() {
    // At least 1 each, since the code below divides by them.
    ConstraintCount = std::max(ConstraintCount, 1);
    cell_x = std::max(cell_x, 1);
    cell_y = std::max(cell_y, 1);
    // The beginning stays where it is when the content grows.
    UiRect* const content = mScroll->Content();
    // Taken before the anchors change and set again after, so that the new anchors don't alter it.
    const Vec2 size = content->Size();
    content->SetAnchors({0, 1}, {0, 1});
    content->SetPivot({0, 1});
    content->SetSize(size);
    content->SetAnchoredPosition({0, 0});
    bScroll = false;
    Measure();
    UpdateRectsize();
}

void AnyWrapList::Measure() {
    SR_size = mScroll->Viewport()->Size();
    const bool isSideways = arrangeType == ArrangeType::Vertical;
    const float seen = isSideways ? SR_size.x : SR_size.y;
    // One line more than fits, because a scrolled view can cut a line at both edges. A view 500
    // high with cells of 120 needs 5 lines, so 6 are made; at 3 a line child_max is 18.
    const int lines =
        static_cast<int>(std::ceil(seen / static_cast<float>(isSideways ? cell_x : cell_y))) + 1;
    child_max = ConstraintCount * lines;
}

void AnyWrapList::UpdateRectsize() {
    // Ten items at 3 a line make 4 lines. For Horizontal with cells of 100 by 120 the content is
    // 300 wide and 480 high.
    const int lines = RoundUp(Count(), ConstraintCount);
    const bool isSideways = arrangeType == ArrangeType::Vertical;
    const int columns = isSideways ? lines : ConstraintCount, rows = isSideways ? ConstraintCount : lines;
    mScroll->Content()->SetSize({static_cast<float>(columns * cell_x), static_cast<float>(rows * cell_y)});
}

void AnyWrapList::PutInPlace(const Cell& cell) const {
    const int line = cell.m_index / ConstraintCount, within = cell.m_index % ConstraintCount;
    const bool isSideways = arrangeType == ArrangeType::Vertical;
    const auto column = static_cast<float>(isSideways ? line : within);
    const auto row = static_cast<float>(isSideways ? within : line);
    cell.m_object->Rect()->SetAnchoredPosition(
        {(column + 0.5f) * static_cast<float>(cell_x), -(row + 0.5f) * static_cast<float>(cell_y)});
}

void AnyWrapList::RenumberCells() {
    for (size_t i = 0; i < m_cells.size(); ++i) {
        m_cells[i].m_index = static_cast<int>(i);
        PutInPlace(m_cells[i]);
    }
}

// --- Scrolling

// The cells are one block, a screenful and a line long. One that has left the view goes on by whole blocks,
// which brings it to the other side, as far as there are items.
int AnyWrapList::Nearest(int index, float start) const {
    const bool isSideways = arrangeType == ArrangeType::Vertical;
    const auto length = static_cast<float>(isSideways ? cell_x : cell_y);
    // The division leaves no rest, as Measure makes child_max a multiple of ConstraintCount.
    const float block = length * static_cast<float>(child_max / ConstraintCount);
    const float middle = start + (isSideways ? SR_size.x : SR_size.y) / 2;
    const float distance = (static_cast<float>(index / ConstraintCount) + 0.5f) * length - middle;
    if (std::fabs(distance) <= block / 2) return index;
    // Take 18 cells, 3 a line, 120 high, in a view of 500 scrolled by 600. The block is 720 and
    // the middle 850; cell 0 is 790 away, 430 more than half a block, so it moves by one block and
    // becomes 18.
    const int blocks = static_cast<int>(std::ceil((std::fabs(distance) - block / 2) / block));
    // Whole blocks keep the rest of index / child_max, so two cells don't meet on one item. The
    // smaller number of blocks keeps the result from going below 0, or in the other direction past
    // the last item.
    if (distance > 0) return index - std::min(blocks, index / child_max) * child_max;
    return index + std::min(blocks, std::max(Count() - 1 - index, 0) / child_max) * child_max;
}

float AnyWrapList::ScrolledBy() const {
    const Rect content = mScroll->ContentBounds(), window = mScroll->Viewport()->LocalRect();
    // The distance from the beginning of the content to that of the view, 0 when unscrolled and
    // growing as the list moves on.
    return arrangeType == ArrangeType::Vertical ? window.x - content.x : content.YMax() - window.YMax();
}

void AnyWrapList::WrapContent() {
    if (!bScroll) return;
    // Remembered so that OnLateUpdate can tell whether the content has moved since.
    const float start = m_wrappedAt = ScrolledBy();
    for (size_t i = 0; i < m_cells.size(); ++i) {
        const int index = Nearest(m_cells[i].m_index, start);
        // A cell that keeps its item isn't filled again, so scrolling costs only the cells that
        // change sides.
        if (index == m_cells[i].m_index || index >= Count()) continue;
        m_cells[i].m_index = index;
        PutInPlace(m_cells[i]);
        Fill(i, index);
    }
}

void AnyWrapList::Fill(size_t cell, int index) {
    SceneObject* const object = m_cells[cell].m_object.Get();
    if (!object) return;
    UpdateItem(object, static_cast<int>(cell), index);
    // Filling may have destroyed the object.
    if (!object->IsDestroyed()) object->SetActive(true);
}

void AnyWrapList::UpdateItem(SceneObject* item, int /*index*/, int realIndex) {
    item->SetName("item_" + std::to_string(realIndex));
}

// --- What happens to the collection

void AnyWrapList::AddItem(int index) {
    UpdateRectsize();
    SceneObject* const original = CellTemplate();
    if (std::ssize(m_cells) < child_max && original) {
        SceneObject* const object = Clone(original, mScroll->Content()->Object());
        // Hidden until Fill has given it an item.
        object->SetActive(false);
        UiRect* const rect = object->Rect();
        const Vec2 size = rect->Size();
        rect->SetAnchors({0, 1}, {0, 1});
        rect->SetPivot({0.5f, 0.5f});  // PutInPlace sets its middle
        rect->SetSize(size);
        m_cells.push_back({object, static_cast<int>(m_cells.size())});
        PutInPlace(m_cells.back());
    }
    // Behind it everything has moved on by one place.
    for (size_t i = 0; i < m_cells.size(); ++i) {
        // With 5 items in 5 cells and one inserted at 2, the new cell stands at 5, and cells 2 to
        // 5 are filled again. Those before keep what they show.
        if (m_cells[i].m_index >= index && m_cells[i].m_index < Count()) Fill(i, m_cells[i].m_index);
    }
    WrapContent();
    CheckListEmpty();
}

void AnyWrapList::ReplaceItem(int index) {
    // An item without a cell needs nothing; it is read when a cell gets to it. There is no cell
    // number to pass, hence -1.
    if (SceneObject* const cell = GetTransformFormIndex(index)) UpdateItem(cell, -1, index);
}

void AnyWrapList::RemoveItem(int index) {
    auto shown = std::find_if(m_cells.begin(), m_cells.end(),
                              [index](const Cell& cell) { return cell.m_index == index; });
    UpdateRectsize();
    if (Count() < std::ssize(m_cells)) {
        // Fewer items than cells means there is at least one cell, so stepping back from the end
        // is valid.
        if (shown == m_cells.end()) --shown;  // those in sight move up, and one is left over
        const Ref<SceneObject> gone = shown->m_object;
        m_cells.erase(shown);
        if (gone) DestroyCell(gone.Get());
        // Closes the gap: of 5 cells without the one for item 1, the others become 0 to 3 and are
        // filled below.
        RenumberCells();
    }
    int filled = 0;
    // Over a copy, because UpdateItem may change the list.
    for (const Cell& cell : std::vector<Cell>(m_cells)) {
        if (!cell.m_object) continue;
        const bool isUsed = cell.m_index < Count();
        if (isUsed) UpdateItem(cell.m_object.Get(), filled++, cell.m_index);
        // A cell past the new end is only hidden; AddItem fills and shows it when the collection
        // grows again.
        if (cell.m_object) cell.m_object->SetActive(isUsed);
    }
    WrapContent();
    CheckListEmpty();
}

void AnyWrapList::ResetItems() {
    Clear();
    CheckListEmpty();
    UpdateRectsize();
    // Before the position is set, so that a movement told by the scroll view wraps nothing. The
    // next late update goes to Prepare again.
    bScroll = false;
    mScroll->SetPosition({0, 1});
}

void AnyWrapList::Clear() {
    // The list is empty before the first cell goes, so what runs while they are destroyed finds
    // none of them.
    for (const Cell& cell : std::exchange(m_cells, {})) {
        if (cell.m_object) DestroyCell(cell.m_object.Get());
    }
}

void AnyWrapList::CheckListEmpty() {
    if (objEmpty) objEmpty->SetActive(Count() == 0);
}

std::vector<SceneObject*> AnyWrapList::mChild() const {
    std::vector<SceneObject*> cells;
    for (const Cell& cell : m_cells) {
        if (cell.m_object) cells.push_back(cell.m_object.Get());
    }
    return cells;
}

SceneObject* AnyWrapList::GetTransformFormIndex(int dataIndex) const {
    for (const Cell& cell : m_cells) {
        // The number of the item and not of the cell: after scrolling, the first cell may hold
        // item 18.
        if (cell.m_index == dataIndex) return cell.m_object.Get();
    }
    return nullptr;
}

int AnyWrapList::getRealIndex(const SceneObject* cell) const {
    for (const Cell& own : m_cells) {
        if (own.m_object == cell) return own.m_index;
    }
    return -1;
}

}  // namespace VelmorGames
