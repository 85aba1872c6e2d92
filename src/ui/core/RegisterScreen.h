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
}  // namespace detail

// The controller and the view: RegisterScreen<UIShopController, UIShopView>(container).
template <class Controller, class View>
void RegisterScreen(GameContainer& container) {
    RegisterComponent<View>();
    detail::RegisterScreen(container, TypeName<typename Controller::ViewModelType>());
    RegisterController(container, std::make_shared<Controller>());
}

// What a popup shows, for OpenPopup by name.
template <class Content>
void RegisterPopupContent() {
    UIMessageBoxController::Contents().Add(PopupNameOf<Content>(),
                                           [] { return std::make_unique<Content>(); });
}
// The same with its view: RegisterPopup<UIPopupItemBuyView>().
template <class View>
void RegisterPopup() {
    RegisterComponent<View>();
    RegisterPopupContent<typename View::ViewModelType>();
}

}  // namespace VelmorGames
