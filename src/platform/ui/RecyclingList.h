#pragma once

#include <functional>
#include <memory>
#include <vector>

#include "platform/object/UiRect.h"
#include "platform/ui/ScrollView.h"

namespace platform {

class ScrollBar;

// A scrolling list of any length that has cells for what is visible alone: copies of its row template, one
// screenful and a row more, which a callback fills anew as they come into sight. It stands beside a
// ScrollView, which it adds when there is none, and runs along the one direction in which that scrolls. Where
// several rows fit side by side, they do.
//
//     m_list->SetFill([this](SceneObject* cell, int index) { Show(cell, m_cards[index]); });
//     m_list->SetCount(Count(m_cards));
//     m_list->Refill();
//
//     <Object name="list" size="900,1200">
//       <RecyclingList spacing="0,12"/>
//       <Object name="row" size="880,140"><Label/></Object>
//     </Object>
class RecyclingList : public Component {
public:
    // `cell` is active when it is filled. It is reused: set everything that differs between items.
    using Fill = std::function<void(SceneObject* cell, int index)>;
    void SetFill(Fill fill) { m_fill = fill ? std::make_shared<const Fill>(std::move(fill)) : nullptr; }

    int Count() const { return m_count; }
    // Without a Refill, what is visible is filled anew in the frame's layout phase; the position stays.
    void SetCount(int count);

    // Fills all cells inside the call, beginning with item `first` at the top. Asked for during a fill, it
    // follows that.
    void Refill(int first = 0);
    // The same, with item `last` at the bottom; -1 is the last of all.
    void RefillFromEnd(int last = -1);
    // Fills the cells again where they stand.
    void RefreshVisible();
    // Destroys the cells; the count is 0 then.
    void ClearCells();

    // In order of their items, then the hidden ones.
    std::vector<SceneObject*> Cells() const;
    // The cell that shows the item, or null when it is out of sight.
    SceneObject* CellOf(int index) const;

    // 0 shows the first item, 1 the last.
    float Position() const;
    void SetPosition(float position);

    ScrollView* Scroll() const { return m_scroll; }
    platform::ScrollBar* ScrollBar() const { return m_scrollBar; }  // null without one

    void Describe(Description& d) override;
    void OnCreated() override;
    void OnDestroyed() override;

private:
    friend class ScrollView;

    struct Cell {
        Ref<SceneObject> m_object;
        int m_index = -1;  // -1: hidden
    };
    enum class Request { None, Visible, First, Last };

    // In the layout phase: the content's length, then cells for what came into sight.
    void MeasureAnew();
    void Follow();
    void Do(Request request, int index);
    void Measure();
    void ShowItem(int index, bool isAtEnd);
    void FillCells(bool isAnew);
    void FillCell(Cell& cell, int index);
    Vec2 PlaceOf(int index) const;
    void MoveScrollBar() const;

    Link<SceneObject> m_row;
    Link<platform::ScrollBar> m_scrollBar;
    Vec2 m_spacing;
    int m_columns = 0;  // side by side; 0 for as many as fit

    Link<ScrollView> m_scroll;
    std::shared_ptr<const Fill> m_fill;
    int m_count = 0;

    // An item stands in the cell whose number is the rest of its index by their count.
    std::vector<Cell> m_cells;
    Vec2 m_window, m_cellSize, m_step;  // the viewport's size; from one cell to the next
    int m_perLine = 1;
    bool m_isSideways = false;
    bool m_isFilling = false, m_isStale = false, m_isCleared = false;
    Request m_next = Request::None;  // asked for during a fill
    int m_nextIndex = 0;
};

}  // namespace platform
