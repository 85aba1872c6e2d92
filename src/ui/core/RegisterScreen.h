#pragma once

#include <memory>
#include <string_view>

#include "framework/RegisterFramework.h"
#include "framework/mvvm/MVVMKernelExtensions.h"
#include "ui/core/UIMessageBoxController.h"

// How a feature makes its screens and popups known. Only its one Register… file needs this; see
// docs/screens.md.
namespace VelmorGames {

namespace detail {
void RegisterScreen(GameContainer& container, std::string_view viewModel);  // a list of its view models
void RegisterPopup(const std::string& popupName,
                   std::function<std::unique_ptr<UIMessageBoxContentViewModel>()> makeContent);
}  // namespace detail

// The controller and the view: RegisterScreen<UIShopController, UIShopView>(container).
template <class Controller, class View>
void RegisterScreen(GameContainer& container) {
    RegisterComponent<View>();
    detail::RegisterScreen(container, TypeName<typename Controller::ViewModelType>());
    RegisterController(container, std::make_shared<Controller>());
}

// A popup's content: RegisterPopup<UIPopupItemBuyView>().
template <class View>
void RegisterPopup() {
    using Model = typename View::ViewModelType;
    RegisterComponent<View>();
    detail::RegisterPopup(PopupNameOf<Model>(), [] { return std::make_unique<Model>(); });
}

}  // namespace VelmorGames
