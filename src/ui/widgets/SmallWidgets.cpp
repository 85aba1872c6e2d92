/*
 * Holds two small components: one passes a value on to several progress bars, the other extends a
 * rect at the top or bottom when it starts on a tall screen.
 */
#include "ui/widgets/SmallWidgets.h"

#include <algorithm>

#include "framework/kernel/GameDefines.h"
#include "framework/util/CanvasAdapter.h"
#include "platform/app/Application.h"

namespace VelmorGames {

void UIProgressorGroup::SetValue(float v) {
    m_currentValue = v;
    for (const Link<ProgressBar>& bar : progressors) {
        if (bar) bar->SetValue(v);
    }
}

std::span<const EnumName<UISetBGPositon::PositionType>> EnumNames(UISetBGPositon::PositionType) {
    using P = UISetBGPositon::PositionType;
    static constexpr EnumName<P> NAMES[] = {
        {P::None, "None"}, {P::ScreenTop, "ScreenTop"}, {P::ScreenBottom, "ScreenBottom"}};
    return NAMES;
}

void UISetBGPositon::OnStarted() {
    const Int2 screen = Application::ScreenSize();
    const CanvasAdapter* const adapter = Object()->InParents<CanvasAdapter>();
    // The ratios are compared by cross-multiplying, which avoids a division; a screen exactly at
    // the limit is not tall.
    const bool isTall = screen.x * GameDefines::SCREEN_MIN_HEIGHT < screen.y * GameDefines::SCREEN_WIDTH;
    if (!rect || !adapter || !isTall) return;
    const float height =
        static_cast<float>(screen.y) / static_cast<float>(screen.x) * GameDefines::SCREEN_WIDTH;
    // Half of the surplus goes to one end: height 1600 with a safe height of 1400 gives 100. A
    // negative surplus counts as 0, so the rect never shrinks.
    const float beyond = std::max((height - adapter->GetSafeHeight()) / 2, 0.0f);
    if (positionType == PositionType::ScreenBottom)
        rect->SetOffsets(rect->OffsetMin() - Vec2{0, beyond}, rect->OffsetMax());
    if (positionType == PositionType::ScreenTop)
        rect->SetOffsets(rect->OffsetMin(), rect->OffsetMax() + Vec2{0, beyond});
}

}  // namespace VelmorGames
