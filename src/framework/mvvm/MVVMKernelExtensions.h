#pragma once

#include <memory>
#include <optional>
#include <string>
#include <string_view>

#include "framework/kernel/GameContainer.h"
#include "framework/mvvm/Controller.h"
#include "framework/mvvm/ViewModelManager.h"

// How the features' controllers and view models are registered and made.
namespace VelmorGames {

// "UIShopController" with "ViewModel" for "Controller" is "UIShopViewModel".
std::string ReplaceAll(std::string_view text, std::string_view from, std::string_view to);

// Found as T, and as Controller under its own name and under that of its view model. The kernel
// sets it up.
void RegisterController(GameContainer& container, const std::shared_ptr<Controller>& controller,
                        std::string_view name);
template <class T>
void RegisterController(GameContainer& container, const std::shared_ptr<T>& controller) {
    container.RegisterInstance<T>(controller);
    RegisterController(container, controller, TypeName<T>());
}

template <class T>
void RegisterViewModel(GameContainer& container, const std::shared_ptr<T>& viewModel,
                       const std::string& identifier) {
    if constexpr (std::is_default_constructible_v<T>) container.Register<T, T>();
    container.RegisterInstance<ViewModel>(viewModel, identifier);
    container.RegisterInstance<T>(viewModel, identifier);
}

// A controller and the view model it makes are found through RegisterController alone.
template <class ViewModelType, class ControllerType>
void RegisterViewModelController(GameContainer& /*container*/,
                                 const std::shared_ptr<ControllerType>& /*controller*/) {}

// Found as IViewModelManager under the view model's name with and without "ViewModel", and as
// ViewModelManager<T>.
template <class T>
void RegisterViewModelManager(GameContainer& container, const std::shared_ptr<ViewModelManager<T>>& manager) {
    const std::string name(TypeName<T>());
    const std::string shortName = ReplaceAll(name, "ViewModel", "");
    container.RegisterInstance<IViewModelManager>(manager, shortName);
    container.RegisterInstance<IViewModelManager>(manager, name);
    container.RegisterInstance<ViewModelManager<T>>(manager, shortName);
    container.RegisterInstance<ViewModelManager<T>>(manager);
}

// By the controller registered for this type of view model; without an identifier it gets a new GUID.
// Throws when there is no such controller.
std::shared_ptr<ViewModel> CreateViewModel(std::string_view viewModelType,
                                           std::optional<std::string> identifier = {});
template <class T>
std::shared_ptr<T> CreateViewModel(std::optional<std::string> identifier = {}) {
    const std::shared_ptr<ViewModel> made = CreateViewModel(TypeName<T>(), std::move(identifier));
    std::shared_ptr<T> typed = std::dynamic_pointer_cast<T>(made);
    if (made && !typed) throw std::bad_cast();
    return typed;
}

}  // namespace VelmorGames
