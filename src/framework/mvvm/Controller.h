#pragma once

#include <functional>
#include <memory>
#include <string>
#include <vector>

#include "framework/kernel/SystemService.h"
#include "framework/mvvm/ViewModel.h"

namespace VelmorGames {

// Makes and serves the view models of one feature. Registered with RegisterController and set up by
// the kernel; view models made before that are initialised and announced then, in order.
//     class UIShopController : public Controller {
//         VELMOR_CLASS(UIShopController);
//         std::shared_ptr<ViewModel> CreateEmpty() override { return New<UIShopViewModel>(); }
class Controller : public SystemService {
    VELMOR_CLASS(Controller);

    void Setup() override;

    std::shared_ptr<ViewModel> Create();  // with a new GUID
    virtual std::shared_ptr<ViewModel> Create(const std::string& identifier);
    virtual std::shared_ptr<ViewModel> CreateEmpty(const std::string& identifier);
    // A bare view model of the feature. The base throws.
    virtual std::shared_ptr<ViewModel> CreateEmpty();

    // Once for each view model, after set-up: wire its commands here.
    virtual void Initialize(ViewModel& /*viewModel*/) {}
    virtual void DisposingViewModel(ViewModel& /*viewModel*/) {}

    // For a view model's Disposer, which may outlive the controller at the program's end.
    std::function<void(ViewModel&)> WhenDisposed();

protected:
    template <class T>
    std::shared_ptr<T> New() const {
        return std::make_shared<T>(EventAggregator());
    }

private:
    void Announce(const std::shared_ptr<ViewModel>& viewModel);

    const std::shared_ptr<int> m_life = std::make_shared<int>();
    bool m_setupInvoked = false;
    std::vector<std::shared_ptr<ViewModel>> m_instanceVMs;  // made before Setup
};

}  // namespace VelmorGames
