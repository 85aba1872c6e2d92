/*
 * Creates view models, giving each its identifier and disposal callback, and announces them. Those
 * made before Setup wait in a list that Setup works through; later ones are announced at once. The
 * free functions register a controller under two names and create view models through whichever
 * name is asked for.
 */
#include "framework/mvvm/Controller.h"

#include <stdexcept>

#include "framework/kernel/GameKernel.h"
#include "framework/mvvm/MVVMKernelExtensions.h"
#include "platform/app/Application.h"

namespace VelmorGames {

// Initialize comes first, so whoever receives the event gets a view model that is already wired.
void Controller::Announce(const std::shared_ptr<ViewModel>& viewModel) {
    Initialize(*viewModel);
    Publish(ViewModelCreatedEvent{viewModel});
}

// During the loop m_setupInvoked is still false, so a Create from inside Announce appends to
// m_instanceVMs and may move its storage. The index and the copied pointer survive that.
void Controller::Setup() {
    // One that is made while others are announced joins the end of the list.
    for (size_t i = 0; i < m_instanceVMs.size(); ++i)
        Announce(std::shared_ptr<ViewModel>(m_instanceVMs[i]));
    m_instanceVMs.clear();
    m_setupInvoked = true;
}

std::function<void(ViewModel&)> Controller::WhenDisposed() {
    // Once the controller is gone m_life has expired, and the captured this is not touched.
    return [this, life = std::weak_ptr<int>(m_life)](ViewModel& ending) {
        if (!life.expired()) DisposingViewModel(ending);
    };
}

std::shared_ptr<ViewModel> Controller::Create() {
    return Create(NewGuid());
}

std::shared_ptr<ViewModel> Controller::Create(const std::string& identifier) {
    std::shared_ptr<ViewModel> viewModel = CreateEmpty(identifier);
    // Set again because an override of CreateEmpty may leave it out.
    viewModel->SetIdentifier(identifier);
    if (m_setupInvoked) {
        Announce(viewModel);
    } else {
        m_instanceVMs.push_back(viewModel);
    }
    return viewModel;
}

std::shared_ptr<ViewModel> Controller::CreateEmpty(const std::string& identifier) {
    std::shared_ptr<ViewModel> viewModel = CreateEmpty();
    viewModel->Disposer = WhenDisposed();
    viewModel->SetIdentifier(identifier);
    return viewModel;
}

std::shared_ptr<ViewModel> Controller::CreateEmpty() {
    throw std::logic_error(
        "You propably need to resave you're diagram. Or you need to not call create on an abstract "
        "controller.");
}

// Inserted text is not searched again. For "UIShopController" the match is at 6, "UIShop" and
// "ViewModel" are appended, and start becomes 16, the end. from must not be empty, or start would
// never advance.
std::string ReplaceAll(std::string_view text, std::string_view from, std::string_view to) {
    std::string result;
    size_t start = 0;
    for (size_t at; (at = text.find(from, start)) != std::string_view::npos; start = at + from.size())
        result.append(text.substr(start, at - start)).append(to);
    return result.append(text.substr(start));
}

void RegisterController(GameContainer& container, const std::shared_ptr<Controller>& controller,
                        std::string_view name) {
    container.RegisterInstance<Controller>(controller, std::string(name));
    container.RegisterInstance<ISystemService>(controller, std::string(name));
    container.RegisterInstance<Controller>(controller, ReplaceAll(name, "Controller", "ViewModel"));
}

std::shared_ptr<ViewModel> CreateViewModel(std::string_view viewModelType,
                                           std::optional<std::string> identifier) {
    const std::shared_ptr<Controller> controller =
        GameKernel::Container().Resolve<Controller>(std::string(viewModelType));
    if (!controller) {
        throw std::logic_error(
            "Controller could not be found.  Make sure your subsystem loader has been attached to the "
            "kernel.");
    }
    return controller->Create(identifier ? *identifier : NewGuid());
}

}  // namespace VelmorGames
