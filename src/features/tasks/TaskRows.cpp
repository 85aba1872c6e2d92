/*
 * Lets a layout group place the rows at once and then hides the jump: known rows are put back
 * where they stood and glide over, new ones grow in place.
 */
#include "features/tasks/TaskRows.h"

#include "platform/object/UiRect.h"
#include "platform/ui/Layout.h"

namespace VelmorGames::detail {
namespace {

constexpr float GLIDE_SECONDS = 0.3f, GROW_SECONDS = 0.2f, SMALL = 0.9f;

}  // namespace

void GlidingRows::Arrange(SceneObject* parent, const std::vector<SceneObject*>& rows) {
    // A glide still running would go on pulling its row towards the former place.
    for (const platform::Tween& glide : std::exchange(m_glides, {}))
        glide.Stop();
    std::vector<Vec2> places;
    for (SceneObject* const row : rows)
        places.push_back(row->Rect()->AnchoredPosition());
    // Moving each to the end in turn leaves them in the order of `rows`.
    for (SceneObject* const row : rows)
        row->MoveLast();
    RebuildLayout(parent->Rect());
    for (size_t i = 0; i < rows.size(); ++i) {
        SceneObject* const row = rows[i];
        const Vec2 place = row->Rect()->AnchoredPosition();
        if (std::ranges::find(m_known, row, &Ref<SceneObject>::Get) == m_known.end()) {
            row->SetLocalScale({SMALL, SMALL, 1});
            Tween::To(row, TweenProperty::Scale, Vec3{1, 1, 1}, GROW_SECONDS).SetEase(Ease::OutBack);
        } else if (places[i] != place) {
            // The layout has already moved the row, say from y -200 to -100. It goes back to -200
            // so that the glide has a way to cover.
            row->Rect()->SetAnchoredPosition(places[i]);
            m_glides.push_back(
                Tween::To(row, TweenProperty::Position, place, GLIDE_SECONDS).SetEase(Ease::InOutCubic));
        }
    }
    m_known.assign(rows.begin(), rows.end());
}

}  // namespace VelmorGames::detail
