#pragma once

#include <span>
#include <vector>

#include "framework/PlatformNames.h"
#include "framework/util/TypeName.h"
#include "platform/template/Description.h"
#include "platform/ui/Slider.h"

namespace VelmorGames {

// Several progress bars that show one value, as the layers of a life bar do.
class UIProgressorGroup : public Component {
    VELMOR_CLASS(UIProgressorGroup);

    float Value() const { return m_currentValue; }
    void SetValue(float v);  // 0 to 1
    void SetVisiable(bool isVisible) { Object()->SetActive(isVisible); }
    void Describe(Description& d) override { d.Field("progressors", progressors); }

private:
    std::vector<Link<ProgressBar>> progressors;
    float m_currentValue = 0;
};

// Stretches a background over what a tall screen has beyond the canvas, when it starts.
class UISetBGPositon : public Component {
    VELMOR_CLASS(UISetBGPositon);

    enum class PositionType { None = 0, ScreenTop = 1, ScreenBottom = 2 };
    friend std::span<const EnumName<PositionType>> EnumNames(PositionType);

    void Describe(Description& d) override {
        d.Link("rect", rect, Optional).Field("positionType", positionType);
    }
    void OnStarted() override;

private:
    Link<UiRect> rect;
    PositionType positionType = PositionType::None;
};

}  // namespace VelmorGames
