#pragma once

#include <functional>
#include <vector>

#include "platform/object/UiRect.h"
#include "platform/ui/ScrollView.h"

namespace platform {

class ScrollBar;

// A scrolling list of any length that has cells for what is visible alone: copies of its row template, one
// screenful and a row more, which a callback fills anew as they come into sight. It stands beside a
// ScrollView, which it adds when there is none.
//
//     m_list->SetFill([this](SceneObject* cell, int index) { Show(cell, m_cards[index]); });
//     m_list->SetCount(Count(m_cards));
//     m_list->Refill();
class RecyclingList : public Component {
public:
    // `cell` is active when it is filled. It is reused: set everything that differs between items.
    using Fill = std::function<void(SceneObject* cell, int index)>;
    void SetFill(Fill fill) { m_fill = std::move(fill); }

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

private:
    Link<SceneObject> m_row;
    Link<ScrollView> m_scroll;
    Link<platform::ScrollBar> m_scrollBar;
    Fill m_fill;
    int m_count = 0;
};

}  // namespace platform
