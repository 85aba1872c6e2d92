/*
 * Runs a callback once a frame until it returns false, the parent is gone or the returned
 * subscription is ended. The subscription and the waiting step share one object, whose flag
 * carries the end across.
 */
#include "ui/lists/RowList.h"

namespace VelmorGames::detail {
namespace {

// Shared by the steps of one filling; ends them all.
struct Steps : Subscription::Node {
    void End() override { m_isEnded = true; }
    bool IsEnded() const override { return m_isEnded; }
    bool m_isEnded = false;
    std::function<bool()> m_make;
};

void Next(const Ref<SceneObject>& parent, const CountedPtr<Steps>& steps) {
    // Ending only sets a flag, so a step that is already waiting stops here.
    if (steps->m_isEnded || !parent) return;
    if (!steps->m_make()) return;
    AfterFrames(parent.Get(), 1, [parent, steps] { Next(parent, steps); });
}

}  // namespace

Subscription MakeOneByOne(SceneObject* parent, std::function<bool()> make) {
    const CountedPtr<Steps> steps(new Steps);
    steps->m_make = std::move(make);
    AfterFrames(parent, 0, [parent = Ref<SceneObject>(parent), steps] { Next(parent, steps); });
    return Subscription(CountedPtr<Subscription::Node>(steps));
}

}  // namespace VelmorGames::detail
