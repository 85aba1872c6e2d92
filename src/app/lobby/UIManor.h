#pragma once

#include "ui/core/UIScreenController.h"
#include "ui/core/UIScreenView.h"

namespace VelmorGames {

// Two ways on: to the advancement of heroes, and to the mind link.
class UIManorViewModel : public UIScreenViewModel {
    VELMOR_CLASS(UIManorViewModel);
    using UIScreenViewModel::UIScreenViewModel;
};

class UIManorController : public UIScreenControllerOf<UIManorViewModel> {
    VELMOR_CLASS(UIManorController);

    // Fetches the slots, then opens their screen.
    void GetMindLinkInfo();
};

class UIManorView : public UIScreenView<UIManorViewModel> {
    VELMOR_CLASS(UIManorView);

    void GoAdvancedView();
    void GoMindLinkView();
    void Describe(Description& d) override;
};

}  // namespace VelmorGames
