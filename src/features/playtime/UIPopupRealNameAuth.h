#pragma once

#include <string>

#include "ui/core/UIPopupView.h"

namespace platform {
class TextInput;
}

namespace VelmorGames {

class UIPopupRealNameAuthViewModel : public UIMessageBoxContentViewModel {
    VELMOR_CLASS(UIPopupRealNameAuthViewModel);
};

// The account's holder says who they are. The platform SDK checks it; what was checked counts, whatever has
// been typed since.
class UIPopupRealNameAuthView : public UIPopupViewBase<UIPopupRealNameAuthViewModel> {
    VELMOR_CLASS(UIPopupRealNameAuthView);

    void OnAuthClicked();

    void Describe(Description& d) override;

protected:
    void Bind() override;

private:
    void OnAuthResult(const std::string& result);

    Link<platform::TextInput> inputRealName, inputIdCard;
    std::string m_name, m_id;  // as they were sent
    bool m_isAwaited = false;  // the SDK's answer
};

}  // namespace VelmorGames
