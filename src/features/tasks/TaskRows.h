#pragma once

#include <algorithm>
#include <functional>
#include <utility>
#include <vector>

#include "features/tasks/TaskItem.h"
#include "platform/motion/Tween.h"

namespace VelmorGames {

namespace detail {

// Rows below a layout group. When their order changes, each glides to its new place.
class GlidingRows {
public:
    // `rows` in order; one that has come since the last time grows where it belongs.
    void Arrange(SceneObject* parent, const std::vector<SceneObject*>& rows);

private:
    std::vector<Ref<SceneObject>> m_known;
    std::vector<platform::Tween> m_glides;
};

}  // namespace detail

// Tasks below each other. Each keeps its row while the list changes; a task in the place of one that has gone
// takes over that one's row. What is new appears one after another.
template <class View>
class TaskRows {
public:
    TaskRows() = default;
    TaskRows(const TaskRows&) = delete;
    TaskRows& operator=(const TaskRows&) = delete;
    ~TaskRows() { m_coming.End(); }

    // `made` is called once for each new row.
    void Show(View* row, SceneObject* parent, std::vector<TaskItem> tasks, std::function<void(View&)> made) {
        m_row = row;
        m_parent = parent;
        m_made = std::move(made);
        std::vector<Ref<View>> rows(tasks.size()), free;
        for (const Ref<View>& view : std::exchange(m_rows, {})) {
            if (!view) continue;
            const auto task = std::ranges::find(tasks, view->ViewModelObject());
            (task == tasks.end() ? free.emplace_back() : rows[size_t(task - tasks.begin())]) = view;
        }
        auto next = free.begin();
        for (size_t i = 0; i < rows.size() && next != free.end(); ++i) {
            if (rows[i]) continue;
            rows[i] = *next++;
            rows[i]->SetViewModelObject(tasks[i]);
        }
        for (; next != free.end(); ++next)
            (*next)->Object()->Destroy();
        m_tasks = std::move(tasks);
        m_rows = std::move(rows);
        Arrange();
        m_coming.End();
        if (IsMoreToCome()) m_coming = Every(parent, SECONDS_BETWEEN, [this] { MakeNext(); });
    }
    // Null before it has come.
    View* Find(int id) const {
        for (size_t i = 0; i < m_rows.size(); ++i)
            if (m_tasks[i]->Id == id) return m_rows[i].Get();
        return nullptr;
    }

private:
    static constexpr float SECONDS_BETWEEN = 0.03f;

    bool IsMoreToCome() const { return std::ranges::count(m_rows, nullptr, &Ref<View>::Get) > 0; }
    void MakeNext() {
        const auto place = std::ranges::find(m_rows, nullptr, &Ref<View>::Get);
        if (place == m_rows.end() || !m_row || !m_parent) return m_coming.End();
        View* const view = Clone(m_row.Get(), m_parent.Get());
        *place = view;
        if (m_made) m_made(*view);
        view->Object()->SetActive(true);
        view->SetViewModelObject(m_tasks[size_t(place - m_rows.begin())]);
        Arrange();
        if (!IsMoreToCome()) m_coming.End();
    }
    void Arrange() {
        std::vector<SceneObject*> objects;
        for (const Ref<View>& view : m_rows)
            if (view) objects.push_back(view->Object());
        m_glide.Arrange(m_parent.Get(), objects);
    }

    Ref<View> m_row;
    Ref<SceneObject> m_parent;
    std::function<void(View&)> m_made;
    std::vector<TaskItem> m_tasks;
    std::vector<Ref<View>> m_rows;  // one for each task, null until it has come
    detail::GlidingRows m_glide;
    Subscription m_coming;
};

}  // namespace VelmorGames
