#pragma once

#include "framework/PlatformNames.h"
#include "framework/util/TypeName.h"

namespace platform {
class Button;
class TextInput;
}  // namespace platform

namespace VelmorGames {

// Asks a new player for a name, until the server takes one.
class UICreateRoleView : public Component {
    VELMOR_CLASS(UICreateRoleView);

    void Describe(Description& d) override;
    void OnStarted() override;

private:
    void Apply();

    Link<platform::TextInput> inputAccount;
    Link<platform::Button> btnOK;
};

}  // namespace VelmorGames
