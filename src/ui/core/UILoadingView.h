#pragma once

#include "framework/services/DebugLogger.h"
#include "framework/util/TypeName.h"
#include "platform/object/Component.h"

namespace platform {
class Image;
class Label;
}  // namespace platform

namespace VelmorGames {

// Between two scenes: a tip, and how far the next one is.
class UILoadingView : public Component {
    VELMOR_CLASS(UILoadingView);

    void Show();  // with another tip each time
    void Hide();
    void SetProgress(float value);  // 0 to 1

    void Describe(Description& d) override;

private:
    DebugLogger m_logger{"UILoadingView"};
    Link<platform::Label> textTips, textProgress;
    Link<platform::Image> progressor;
};

}  // namespace VelmorGames
