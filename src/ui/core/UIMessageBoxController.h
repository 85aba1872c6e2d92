#pragma once

#include <functional>
#include <memory>
#include <string>
#include <string_view>
#include <unordered_map>
#include <vector>

#include "framework/mvvm/Controller.h"
#include "framework/mvvm/ViewModelManager.h"
#include "framework/util/ClassRegistry.h"
#include "session/interfaces/Popups.h"

namespace VelmorGames {

// Base of what a popup shows. A popup is named by it: UIPopupItemBuyViewModel belongs to UIPopupItemBuyView
// and the template "UI/Popups/UIPopupItemBuy". Where that name differs, it says so with
//     static constexpr const char* POPUP_NAME = "UIPopupLevelupView";
class UIMessageBoxContentViewModel : public ViewModel {
    VELMOR_CLASS(UIMessageBoxContentViewModel);
    UIMessageBoxContentViewModel();  // on the kernel's events
    using ViewModel::ViewModel;

    bool ComesUnasked = false;  // by itself, to decide something: no tap reaches it before it has been seen
};

template <class Content>
std::string PopupNameOf() {
    if constexpr (requires { Content::POPUP_NAME; }) {
        return Content::POPUP_NAME;
    } else {
        constexpr std::string_view name = TypeName<Content>();
        static_assert(name.ends_with("ViewModel"));
        return std::string(name.substr(0, name.size() - std::string_view("ViewModel").size()));
    }
}

// One popup: its frame, its content and its answer.
class UIMessageBoxViewModel : public ViewModel {
    VELMOR_CLASS(UIMessageBoxViewModel);
    UIMessageBoxViewModel();
    using ViewModel::ViewModel;

    Command<UIMessageBoxViewModel*> CloseCmd;     // the frame has hidden
    Property<DialogResult> DialogResultProperty;  // any value but None closes the popup
    std::shared_ptr<UIMessageBoxContentViewModel> ContentViewModel;
    std::string PopupName;
};

// Makes the popups' view models, knows those that live, and hands each answer to the one who asked.
class UIMessageBoxController : public Controller {
    VELMOR_CLASS(UIMessageBoxController);

    UIMessageBoxController();
    // The game's one, from the container.
    static UIMessageBoxController& Current();

    // A content to be filled and given to UIViewManager::ShowPopup.
    template <class T>
    std::shared_ptr<T> CreateContent() {
        const std::shared_ptr<T> content = std::make_shared<T>();
        Adopt(content);
        return content;
    }
    // By the name of its popup, for whoever can't know the class. Null, with a line in the log, for a name
    // that RegisterPopup never heard.
    std::shared_ptr<UIMessageBoxContentViewModel> CreateContent(std::string_view popupName);

    // The contents by popup name; RegisterPopup fills them.
    static ClassRegistry<UIMessageBoxContentViewModel>& Contents();

    // The living popups, oldest first.
    const std::vector<std::shared_ptr<UIMessageBoxViewModel>>& MessageBoxViewModels() const;

    // At most one for each popup; a later one takes the earlier one's place.
    void AddHandler(UIMessageBoxViewModel* viewModel, std::function<void(DialogResult)> handler);
    void RemoveHandler(UIMessageBoxViewModel* viewModel);
    // Tells the popup's handler the present result.
    void CallCloseCmd(UIMessageBoxViewModel* viewModel);

    using Controller::CreateEmpty;
    std::shared_ptr<ViewModel> CreateEmpty() override;
    void Initialize(ViewModel& viewModel) override;
    virtual void InitializeMessageBox(UIMessageBoxViewModel& viewModel);
    void DisposingViewModel(ViewModel& viewModel) override;

private:
    void Adopt(const std::shared_ptr<UIMessageBoxContentViewModel>& content);

    std::shared_ptr<ViewModelManager<UIMessageBoxViewModel>> m_viewModelManager;
    std::unordered_map<std::string, std::function<void(DialogResult)>> m_popupHandlerMap;  // by identifier
};

}  // namespace VelmorGames
