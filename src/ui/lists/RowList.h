#pragma once

#include <functional>
#include <memory>
#include <utility>
#include <vector>

#include "framework/PlatformNames.h"

namespace VelmorGames {

namespace detail {
// One copy a frame, beginning with this one's timers. `make` tells whether there are more.
Subscription MakeOneByOne(SceneObject* parent, std::function<bool()> make);
}  // namespace detail

// Copies of a row template with a view on each, for lists that are short enough to stand there whole. A
// member of the screen; the next fill, Clear and its end take away what the last one made.
//
//     m_rewards.Fill(m_rewardRow, m_rewardBox, chest.Rewards,
//                    [](UIListGoodsView& cell, const Goods& goods) { cell.Bind(goods); });
//
// `View` is a component of the template's object. Rows stand behind what else the parent holds.
template <class View>
class RowList {
public:
    RowList() = default;
    RowList(const RowList&) = delete;
    RowList& operator=(const RowList&) = delete;
    ~RowList() { Clear(); }

    // All at once.
    template <class Items, class Show>
    void Fill(View* row, SceneObject* parent, const Items& items, Show show) {
        Clear();
        for (const auto& item : items)
            show(*Make(row, parent), item);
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
    void Clear() {
        m_filling.End();
        for (const Ref<View>& view : std::exchange(m_views, {})) {
            if (view) view->Object()->Destroy();
        }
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
    View* Make(View* row, SceneObject* parent) {
        View* const view = Clone(row, parent);
        view->Object()->SetActive(true);
        m_views.push_back(view);
        return view;
    }

    std::vector<Ref<View>> m_views;
    Subscription m_filling;
};

}  // namespace VelmorGames
