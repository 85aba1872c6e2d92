#pragma once

#include <string>

#include "config/Templates.h"
#include "framework/PlatformNames.h"
#include "framework/services/DebugLogger.h"
#include "framework/util/TypeName.h"
#include "platform/input/Pointer.h"
#include "platform/template/Description.h"
#include "ui/widgets/LobbyPanelType.h"

namespace platform {
class Label;
}

namespace VelmorGames {

// A button of the lobby that opens a feature, or says why it is still locked.
class UIFunction : public Component, public IPointerClick {
    VELMOR_CLASS(UIFunction);

    void SetStatus(bool enable);
    bool IsEnabled() const { return m_enable; }
    LobbyPanelType PanelType() const { return panelType; }

    // Why the player can't use it yet; "" when nothing is in the way.
    static std::string UnlockText(Template::UnlockFunctionType functionType);
    static void ShowTips(Template::UnlockFunctionType functionType);
    // "Opens in 1d 23h 59m 41s"; "" once that time has come.
    static std::string OpensIn(int64_t time);

    void OnPointerClick(const PointerEvent& event) override;
    void OnBuildClick();
    void Describe(Description& d) override;
    void OnStarted() override;

private:
    DebugLogger m_logger{"UIFunction"};
    LobbyPanelType panelType{};
    Link<platform::Label> textName;        // optional
    Link<SceneObject> objLock, objHotdot;  // optional
    bool m_enable = false;
};

}  // namespace VelmorGames
