/*
 * Chooses at start between two layouts of the root rectangle: a fixed design width over the full
 * height on flat screens, or the full width with a limited height on the others. The safe ratio is
 * settled first, because the height limit is computed from it.
 */
#include "framework/util/CanvasAdapter.h"

#include <algorithm>

#include "platform/app/Application.h"
#include "platform/object/UiRect.h"
#include "platform/ui/Canvas.h"

namespace VelmorGames {

using namespace GameDefines;

void CanvasAdapter::OnStarted() {
    CanvasScaler* const scaler = Object()->InParents<CanvasScaler>();
    UiRect* const rect = Object()->Rect();
    if (!scaler || !rect) return;

    const Int2 screen = Application::ScreenSize();
    const float ratio = static_cast<float>(screen.y) / static_cast<float>(screen.x);
    m_safeRatio = m_heightWidthRatio;
    if (!m_isFixed && ratio > 2)
        m_safeRatio = std::min(ratio * SCREEN_SAFE_AREA_RATIO, SCREEN_SAFE_MAX_RATIO);

    if (screen.y * SCREEN_WIDTH < screen.x * SCREEN_MIN_HEIGHT) {
        scaler->SetMatch(1);
        rect->SetAnchors({0.5f, 0}, {0.5f, 1});
        rect->SetOffsets({0, 0}, {0, 0});
        rect->SetSizeDelta({SCREEN_WIDTH, 0});
    } else {
        scaler->SetMatch(0);
        rect->SetAnchors({0, 0.5f}, {1, 0.5f});
        // With the default ratio of 2 and a fixed canvas, a screen of ratio 2.2 gets 2 *
        // SCREEN_WIDTH. The lower bound matters only when the safe height is below
        // SCREEN_MIN_HEIGHT.
        const float height =
            std::max(std::min(ratio * SCREEN_WIDTH, GetSafeHeight()), static_cast<float>(SCREEN_MIN_HEIGHT));
        rect->SetSizeDelta({rect->SizeDelta().x, height});
        m_logger.LogFormat("Canvas Height: {0}", height);
    }
}

}  // namespace VelmorGames
