/*
 * Creates popup view models, tracks the living ones and passes a popup's answer to its opener. A
 * popup model goes through Initialize, which subscribes to its CloseCmd and lists it; when the
 * command runs, CallCloseCmd looks up the handler by the model's identifier. Contents take another
 * way: Adopt gives them an identifier and a disposer and announces them, but doesn't list them.
 */
#include "ui/core/UIMessageBoxController.h"

#include "framework/kernel/GameKernel.h"
#include "framework/util/DelegateX.h"
#include "platform/app/Application.h"

namespace VelmorGames {

UIMessageBoxContentViewModel::UIMessageBoxContentViewModel() : ViewModel(GameKernel::EventAggregator()) {}

UIMessageBoxViewModel::UIMessageBoxViewModel() : ViewModel(GameKernel::EventAggregator()) {}

UIMessageBoxController::UIMessageBoxController()
    : m_viewModelManager(std::make_shared<ViewModelManager<UIMessageBoxViewModel>>()) {}

UIMessageBoxController& UIMessageBoxController::Current() {
    const std::shared_ptr<UIMessageBoxController> popups =
        GameKernel::Container().Resolve<UIMessageBoxController>();
    if (!popups) throw std::logic_error("the popups' controller isn't registered");
    return *popups;
}

ClassRegistry<UIMessageBoxContentViewModel>& UIMessageBoxController::Contents() {
    // Built on the first call, so whoever registers a popup needs no particular order of static
    // initialisation.
    static ClassRegistry<UIMessageBoxContentViewModel> contents("popup");
    return contents;
}

std::shared_ptr<UIMessageBoxContentViewModel> UIMessageBoxController::CreateContent(
    std::string_view popupName) {
    const std::shared_ptr<UIMessageBoxContentViewModel> content = Contents().Create(popupName);
    if (content) Adopt(content);
    return content;
}

void UIMessageBoxController::Adopt(const std::shared_ptr<UIMessageBoxContentViewModel>& content) {
    content->SetIdentifier(NewGuid());
    content->Disposer = WhenDisposed();
    Publish(ViewModelCreatedEvent{content});
}

const std::vector<std::shared_ptr<UIMessageBoxViewModel>>& UIMessageBoxController::MessageBoxViewModels()
    const {
    return m_viewModelManager->ViewModels();
}

std::shared_ptr<ViewModel> UIMessageBoxController::CreateEmpty() {
    return New<UIMessageBoxViewModel>();
}

void UIMessageBoxController::Initialize(ViewModel& viewModel) {
    Controller::Initialize(viewModel);
    InitializeMessageBox(dynamic_cast<UIMessageBoxViewModel&>(viewModel));
}

void UIMessageBoxController::InitializeMessageBox(UIMessageBoxViewModel& viewModel) {
    // Ends with the model's own bindings, so the frame's view can drop its bindings and the close
    // is still heard.
    viewModel.CloseCmd.Subscribe([this](UIMessageBoxViewModel* closed) { CallCloseCmd(closed); })
        .EndWith(viewModel.Bindings());
    m_viewModelManager->Add(viewModel.shared_from_this());
}

void UIMessageBoxController::DisposingViewModel(ViewModel& viewModel) {
    Controller::DisposingViewModel(viewModel);
    // Only popup models pass the cast; others have no entry in either collection.
    if (UIMessageBoxViewModel* const popup = dynamic_cast<UIMessageBoxViewModel*>(&viewModel)) {
        // lock() yields null where shared_from_this() would throw, should the last owner already
        // be gone.
        m_viewModelManager->Remove(popup->weak_from_this().lock());
        RemoveHandler(popup);
    }
}

void UIMessageBoxController::AddHandler(UIMessageBoxViewModel* viewModel,
                                        std::function<void(DialogResult)> handler) {
    // Keyed by identifier, so the model must have its identifier before a handler is added.
    if (viewModel) m_popupHandlerMap[viewModel->Identifier()] = std::move(handler);
}

void UIMessageBoxController::RemoveHandler(UIMessageBoxViewModel* viewModel) {
    // What the handler holds may remove another one when it goes.
    if (viewModel) const auto removed = m_popupHandlerMap.extract(viewModel->Identifier());
}

void UIMessageBoxController::CallCloseCmd(UIMessageBoxViewModel* viewModel) {
    if (!viewModel) return;
    const auto found = m_popupHandlerMap.find(viewModel->Identifier());
    if (found == m_popupHandlerMap.end()) return;
    // Copied, because the handler may lead to RemoveHandler or AddHandler for this same popup,
    // which would destroy the function while it runs.
    const std::function<void(DialogResult)> handler = found->second;
    DelegateX::InvokeSafely(handler, viewModel->DialogResultProperty.Value());
}

}  // namespace VelmorGames
