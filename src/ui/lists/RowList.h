#pragma once

#include <algorithm>
#include <functional>
#include <memory>
#include <utility>
#include <vector>

#include "framework/PlatformNames.h"
#include "platform/rx/Collection.h"

namespace VelmorGames {

namespace detail {
// One copy a frame, beginning with this one's timers. `make` tells whether there are more.
Subscription MakeOneByOne(SceneObject* parent, std::function<bool()> make);
}  // namespace detail

// Copies of a row template with a view on each, for lists that are short enough to stand there whole. A
// member of the screen, whose end takes them away.
//
//     m_rewards.Fill(m_rewardRow, m_rewardBox, chest.Rewards,
//                    [](UIListGoodsView& cell, const Goods& goods) { cell.Bind(goods); });
//
// `View` is a component of the template's object. Rows stand behind what else the parent holds.
template <class View>
class RowList {
public:
    enum class Pace { AllAtOnce, OneByOne };

    RowList() = default;
    RowList(const RowList&) = delete;
    RowList& operator=(const RowList&) = delete;
    ~RowList() { Clear(); }

    // All at once. Rows that stand there already are used again, so `show` sets everything that differs.
    template <class Items, class Show>
    void Fill(View* row, SceneObject* parent, const Items& items, Show show) {
        const bool canStay = m_row.Get() == row && m_parent.Get() == parent &&
                             std::ranges::all_of(m_views, [](const Ref<View>& view) { return bool(view); });
        if (!canStay) Clear();
        m_row = row;
        m_parent = parent;
        size_t count = 0;
        for (const auto& item : items) {
            const bool isKept = count < m_views.size();
            View* const view = isKept ? m_views[count].Get() : Make(row, parent);
            ++count;
            view->Object()->SetActive(true);
            show(*view, item);
            if constexpr (requires { view->MarkStale(); }) {
                if (isKept) view->MarkStale();  // a new one draws itself anyway
            }
        }
        for (; m_views.size() > count; m_views.pop_back())
            if (m_views.back()) m_views.back()->Object()->Destroy();
    }
    // One in each frame, for rows that are costly or that appear one after another. `items` is copied.
    template <class Items, class Show>
    void FillOneByOne(View* row, SceneObject* parent, Items items, Show show,
                      std::function<void()> finished = nullptr) {
        Clear();
        const auto rest = std::make_shared<std::pair<Items, size_t>>(std::move(items), 0);
        m_filling =
            detail::MakeOneByOne(parent, [this, row = Ref<View>(row), parent, rest, show = std::move(show),
                                          finished = std::move(finished)]() mutable {
                auto& [all, next] = *rest;
                const size_t count = static_cast<size_t>(std::end(all) - std::begin(all));
                if (row && next < count) {
                    const auto& item = *(std::begin(all) + static_cast<std::ptrdiff_t>(next++));
                    show(*Make(row.Get(), parent), item);
                }
                if (row && next < count) return true;
                if (finished) finished();
                return false;
            });
    }
    // Rows for what the collection holds and for what comes and goes in it, until the next fill. A replaced item
    // is shown on the row of the old one.
    template <class Item, class Show>
    void Follow(View* row, SceneObject* parent, const Collection<Item>& items, Show show,
                Pace pace = Pace::AllAtOnce) {
        Clear();
        const auto wanted = std::make_shared<std::vector<Item>>(items.Items());
        // False when there is nothing to copy any more.
        const auto add = [this, row = Ref<View>(row), parent = Ref<SceneObject>(parent), wanted,
                          show](size_t i) {
            if (!row || !parent) return false;
            View* const view = Make(row.Get(), parent.Get());
            if (const View* const next = i + 1 < m_views.size() ? m_views[i].Get() : nullptr)
                view->Object()->SetSiblingIndex(next->Object()->SiblingIndex());
            std::rotate(m_views.begin() + static_cast<std::ptrdiff_t>(i), m_views.end() - 1, m_views.end());
            const Item item = (*wanted)[i];
            show(*view, item);  // may take it out of the collection again
            return true;
        };
        const auto fill = [this, add, wanted, pace, parent = Ref<SceneObject>(parent)] {
            if (pace == Pace::AllAtOnce) {
                while (m_views.size() < wanted->size() && add(m_views.size())) {
                }
                return;
            }
            m_filling.End();
            if (!parent || m_views.size() >= wanted->size()) return;
            m_filling = detail::MakeOneByOne(parent.Get(), [this, add, wanted] {
                return m_views.size() < wanted->size() && add(m_views.size()) &&
                       m_views.size() < wanted->size();
            });
        };
        items.Added
            .Subscribe([this, add, fill, wanted](int index, const Item& item) {
                const auto i = static_cast<size_t>(index);
                wanted->insert(wanted->begin() + index, item);
                if (i < m_views.size())
                    add(i);
                else
                    fill();
            })
            .EndWith(m_following);
        items.Removed
            .Subscribe([this, wanted](int index, const Item&) {
                wanted->erase(wanted->begin() + index);
                if (static_cast<size_t>(index) >= m_views.size()) return;
                if (const Ref<View> gone = m_views[static_cast<size_t>(index)]) gone->Object()->Destroy();
                m_views.erase(m_views.begin() + index);
            })
            .EndWith(m_following);
        items.Replaced
            .Subscribe([this, wanted, show](int index, const Item&, const Item& item) {
                (*wanted)[static_cast<size_t>(index)] = item;
                if (static_cast<size_t>(index) >= m_views.size()) return;
                if (const Ref<View> view = m_views[static_cast<size_t>(index)]) show(*view, item);
            })
            .EndWith(m_following);
        items.Reset
            .Subscribe([this, wanted] {
                wanted->clear();
                DropRows();
            })
            .EndWith(m_following);
        fill();
    }
    void Clear() {
        m_following.Rearm();
        DropRows();
    }

    // Those that are still there.
    std::vector<View*> Views() const {
        std::vector<View*> views;
        for (const Ref<View>& view : m_views) {
            if (view) views.push_back(view.Get());
        }
        return views;
    }

private:
    void DropRows() {
        m_filling.End();
        m_row = nullptr;
        for (const Ref<View>& view : std::exchange(m_views, {})) {
            if (view) view->Object()->Destroy();
        }
    }

    View* Make(View* row, SceneObject* parent) {
        View* const view = Clone(row, parent);
        view->Object()->SetActive(true);
        m_views.push_back(view);
        return view;
    }

    std::vector<Ref<View>> m_views;
    Ref<View> m_row;  // what Fill copied, and where to; null after the other ways
    Ref<SceneObject> m_parent;
    Subscription m_filling;
    Disposer m_following;
};

}  // namespace VelmorGames
