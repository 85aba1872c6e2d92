/*
 * Builds a bottom-aligned column of cells whose heights are known only after they were filled.
 * Items are first stored alone; AddChild then clones and fills a cell for an item, parks it out of
 * sight and asks for its height. When the last pending height is in, OnMeasured places the cells,
 * sizes the content and lets WrapContent fetch an older step if the top is in view. loadChildCount
 * holds back that fetching while heights are pending, and m_loads tells answers from before a
 * Clear. No item gets a cell until OnStarted has run.
 */
#include "ui/lists/VerticalAdaptiveScrollRect.h"

#include <algorithm>
#include <cmath>

#include "framework/util/DelegateX.h"
#include "platform/ui/Layout.h"

namespace VelmorGames {
namespace {

// Where a new cell waits, out of sight, until its height is known.
constexpr Vec2 WAITING_PLACE{-3000, -3000};

}  // namespace

std::span<const platform::EnumName<Alignment>> EnumNames(Alignment) {
    // Static, so that the span stays valid after the return. The parameter only picks the
    // overload.
    static constexpr platform::EnumName<Alignment> NAMES[] = {{Alignment::Top, "Top"},
                                                              {Alignment::Bottom, "Bottom"}};
    return NAMES;
}

void VerticalAdaptiveScrollRect::Describe(Description& d) {
    d.Template("m_PrefabItem", m_PrefabItem).Link("m_ScrollRect", m_ScrollRect, Optional);
    d.Field("m_Alignment", m_Alignment).Field("m_childStepCount", m_childStepCount);
    d.Field("m_PaddingTop", m_PaddingTop).Field("m_Padding", m_Padding).Field("cullContent", cullContent);
}

void VerticalAdaptiveScrollRect::OnCreated() {
    if (!m_ScrollRect) {
        // A scroll view that was already there keeps its own axes; only one added here has its
        // horizontal scrolling turned off.
        const bool isOwn = !Object()->Get<ScrollView>();
        m_ScrollRect = Object()->GetOrAdd<ScrollView>();
        if (isOwn) m_ScrollRect->SetHorizontal(false);
    }
    if (!m_ScrollRect->Content()) {
        UiRect* const content = SceneObject::CreateUi("content", m_ScrollRect->Viewport()->Object())->Rect();
        // Held where the newest is, so that older ones come in above what is being read.
        const float side = m_Alignment == Alignment::Bottom ? 0.0f : 1.0f;
        content->SetAnchors({0, side}, {1, side});
        content->SetPivot({0.5f, side});
        content->SetOffsets({0, 0}, {0, 0});
        m_ScrollRect->SetContent(content);
    }
}

void VerticalAdaptiveScrollRect::OnStarted() {
    m_ScrollRect->Moved.Subscribe([this](Vec2) { WrapContent(); }).EndWith(Disposer());
    inited = true;
    if (m_Alignment == Alignment::Bottom) LoadAlignmentBottomChildItems();
}

float VerticalAdaptiveScrollRect::VerticalNormalizedPosition() const {
    return m_ScrollRect->VerticalPosition();
}

void VerticalAdaptiveScrollRect::SetVerticalNormalizedPosition(float position) {
    m_ScrollRect->SetVerticalPosition(position);
}

// --- Items

void VerticalAdaptiveScrollRect::Append(std::shared_ptr<void> model) {
    m_data.push_back(std::make_shared<RectItemViewModel>(RectItemViewModel{std::move(model), {}, {}, {}}));
}

void VerticalAdaptiveScrollRect::ShowAppended(size_t first) {
    if (!inited || m_Alignment != Alignment::Bottom) return;
    // A first batch shows its last step alone, a later one gets a cell for each item. With a step
    // of 20, 50 items show 30 to 49, and 5 bound afterwards add 50 to 54.
    if (first == 0) return LoadAlignmentBottomChildItems();
    for (size_t i = first; i < m_data.size(); ++i)
        AddChild(i, nullptr);
}

void VerticalAdaptiveScrollRect::Add(std::shared_ptr<void> model) {
    Append(std::move(model));
    if (!inited || m_Alignment != Alignment::Bottom) return;
    // The scroll waits for the measurement, because the content has its new height only then.
    AddChild(m_data.size() - 1, [this] { SetVerticalNormalizedPosition(0); });
}

// The next items begin anew, with the last step of them.
void VerticalAdaptiveScrollRect::Clear() {
    for (const ItemPtr& item : std::exchange(m_data, {})) {
        if (item->RectTrans) item->RectTrans->DestroyNow();
    }
    m_topDataIndex = 0;
    m_beginsAtEnd = true;
    loadChildCount = 0;
    // Measurements still under way carry the old number and are ignored, so they can't take the
    // count, which is 0 again, below zero.
    ++m_loads;
    UpdateRectsize();
}

void VerticalAdaptiveScrollRect::LoadAlignmentBottomChildItems() {
    const size_t step = static_cast<size_t>(std::max(m_childStepCount, 1));
    // Takes the step before the oldest item shown, or the last step when the index is 0. With 50
    // items and a step of 20 that gives 30 to 49, 10 to 29, then 0 to 9; the min keeps the
    // unsigned subtraction from wrapping.
    const size_t end = m_topDataIndex > 0 ? m_topDataIndex : m_data.size();
    m_topDataIndex = end - std::min(step, end);
    for (size_t i = m_topDataIndex; i < end; ++i)
        AddChild(i, nullptr);
}

void VerticalAdaptiveScrollRect::AddChild(size_t index, std::function<void()> callback) {
    // A copy of the pointer, since the fill callback may clear the list, which drops the one in
    // m_data.
    const ItemPtr item = m_data[index];
    if (!item->RectTrans) {
        SceneObject* const cell = Clone(m_PrefabItem->Object(), m_ScrollRect->Content()->Object());
        cell->SetActive(false);
        cell->SetName("item" + std::to_string(index));
        UiRect* const rect = cell->Rect();
        // The size is kept across the change of anchors. With anchors and pivot at the top, a y of
        // 0 is the content's upper edge and lower cells have negative y.
        const Vec2 size = rect->Size();
        rect->SetAnchors({rect->AnchorMin().x, 1}, {rect->AnchorMax().x, 1});
        rect->SetPivot({rect->Pivot().x, 1});
        rect->SetSize(size);
        rect->SetAnchoredPosition(WAITING_PLACE);
        item->RectTrans = cell;
    }
    DelegateX::InvokeSafely(m_onItemUpdate, item->RectTrans.Get(), item->Model);
    // The callback can have destroyed the cell, for example through Clear.
    if (!item->RectTrans) return;
    item->RectTrans->SetActive(true);
    VerticalAdaptiveItem* const measured = item->RectTrans->Get<VerticalAdaptiveItem>();
    if (!measured) return;
    measured->BindData(item);
    // Counted before the request, so that an override that answers at once finds its cell in the
    // count.
    ++loadChildCount;
    measured->GetHeightAsync([list = Ref<VerticalAdaptiveScrollRect>(this), loads = m_loads,
                              callback = std::move(callback)](VerticalAdaptiveItem&) {
        if (list && list->m_loads == loads) list->OnMeasured(callback);
    });
}

void VerticalAdaptiveScrollRect::OnMeasured(const std::function<void()>& callback) {
    // Places depend on the heights above them, so a step of 20 cells is laid out once, after the
    // last answer.
    if (--loadChildCount > 0) return;
    ResetChildPositions();
    if (std::exchange(m_beginsAtEnd, false)) SetVerticalNormalizedPosition(0);
    WrapContent();  // what doesn't fill the window can't be scrolled for more
    DelegateX::InvokeSafely(callback);
}

// --- Places

void VerticalAdaptiveScrollRect::ResetChildPositions() {
    if (m_Alignment == Alignment::Bottom) {
        float y = -m_PaddingTop;
        for (size_t i = m_topDataIndex; i < m_data.size(); ++i) {
            RectItemViewModel& item = *m_data[i];
            if (!item.RectTrans) continue;
            // Without this height the places of all cells below are unknown, so the run ends here.
            if (item.Size == Vec2{}) break;
            item.LocalPostion = {0, y};
            item.RectTrans->Rect()->SetAnchoredPosition(item.LocalPostion);
            // With a top padding of 10, a padding of 5 and heights of 40 and 60, the cells lie at
            // -10 and -55, and UpdateRectsize makes the content 115 high.
            y -= item.Size.y + m_Padding;
        }
    }
    UpdateRectsize();
}

void VerticalAdaptiveScrollRect::UpdateRectsize() {
    float height = m_PaddingTop;
    int count = 0;
    for (const ItemPtr& item : m_data) {
        if (!item->RectTrans || item->Size == Vec2{}) continue;
        height += item->Size.y;
        ++count;
    }
    // Gaps lie only between cells; the max keeps an empty list from subtracting one.
    height += m_Padding * static_cast<float>(std::max(count - 1, 0));
    UiRect* const content = m_ScrollRect->Content();
    content->SetSize({content->Size().x, height});
}

void VerticalAdaptiveScrollRect::WrapContent() {
    // At index 0 nothing older is left, and the loader would take it for a fresh start and begin
    // again at the end.
    if (m_Alignment != Alignment::Bottom || loadChildCount > 0 || m_topDataIndex == 0) return;
    const Rect content = m_ScrollRect->ContentBounds(), window = m_ScrollRect->Viewport()->LocalRect();
    // One unit of slack still counts as the top. Content lower than the window meets this too, so
    // steps follow one another until the window is full or the items run out.
    if (content.YMax() <= window.YMax() + 1) LoadAlignmentBottomChildItems();
}

// --- VerticalAdaptiveItem

void VerticalAdaptiveItem::GetHeightAsync(std::function<void(VerticalAdaptiveItem&)> callback) {
    AfterFrames(this, 1, [this, callback = std::move(callback)] {
        if (m_model) m_model->Size = {0, GetHeight()};
        DelegateX::InvokeSafely(callback, *this);
    });
}

float VerticalAdaptiveItem::GetHeight() {
    // Rebuilt first, so that the size read next fits what the cell was filled with.
    RebuildLayout(Object()->Rect());
    return Object()->Rect()->Size().y;
}

}  // namespace VelmorGames
