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

    // With another tip, once the last one could be read.
    void Show();
    void Hide();
    void SetProgress(float value);  // 0 to 1

    void OnUpdate() override;
    void Describe(Description& d) override;

private:
    void ShowAnotherTip();

    DebugLogger m_logger{"UILoadingView"};
    Link<platform::Label> textTips, textProgress;
    Link<platform::Image> progressor;
    float m_tipSeconds = 1e9f;  // for how long the present tip has been there
    int m_tipText = 0;          // its text's id
};

}  // namespace VelmorGames
