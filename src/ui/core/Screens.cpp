/*
 * Gives features free functions for screens, popups and input blocks, so that they needn't deal
 * with the view manager or the container. Screens are found in the container by the name of their
 * view model, popup contents by their registered name. Both ways end in a "not yet open" tip when
 * nothing is registered. Questions, notices and payments differ only in how they fill the popup
 * and which results they pass on.
 */
#include "ui/core/Screens.h"

#include "framework/kernel/GameKernel.h"
#include "platform/rx/Timers.h"
#include "ui/core/RegisterScreen.h"
#include "ui/core/Tips.h"
#include "ui/core/UIViewManager.h"
#include "ui/popups/UIPopupConfirm.h"

namespace VelmorGames {
namespace {

constexpr float DOUBLE_TAP = 0.3f;

std::function<void(DialogResult)> OnOk(std::function<void()> agreed) {
    // Any result but OK is dropped without a word to the caller.
    return [agreed = std::move(agreed)](DialogResult result) {
        if (result == DialogResult::OK && agreed) agreed();
    };
}

template <class Fill>
Subscription Confirm(const Fill& fill, std::function<void()> agreed) {
    // OnOk gives a callable function even when `agreed` is empty, so AskPopup always subscribes
    // here.
    return AskPopup<UIPopupConfirmViewModel>(fill, OnOk(std::move(agreed)));
}

template <class Fill>
void Notify(const Fill& fill, std::function<void()> afterwards) {
    AskPopup<UIPopupConfirmViewModel>(
        [&](UIPopupConfirmViewModel& notice) {
            fill(notice);
            // Comes after `fill`, so no notice can bring the cancel button back. `afterwards` then
            // runs for any result, unlike `agreed` in a question.
            notice.HideCancelButton = true;
        },
        [afterwards = std::move(afterwards)](DialogResult) {
            if (afterwards) afterwards();
        });
}

}  // namespace

namespace detail {

// Finds the controller and lets it perform. The result is false both when there is no such screen
// and when the screen declines.
bool OpenScreen(std::string_view viewModelType, std::shared_ptr<UIScreenViewModel> viewModel,
                const PerformOptions& options, UIScreenController::Callback opened) {
    const auto screen = std::dynamic_pointer_cast<UIScreenController>(
        GameKernel::Container().Resolve<Controller>(std::string(viewModelType)));
    if (!screen) {
        DebugLogger("Screens").LogFormat("There is no screen for {0}.", viewModelType);
        ShowPrompt(HintSign::Locked, "TEXT_NOT_YET_OPEN");
    }
    // The view model is passed on as a copy of the pointer, not moved, because the next line may
    // still have to dispose of it.
    const bool isOpening = screen && screen->Perform(viewModel, options, std::move(opened));
    if (!isOpening && viewModel) viewModel->Dispose();  // no view will do it
    return isOpening;
}

Subscription AskPopup(std::string popupName, std::shared_ptr<UIMessageBoxContentViewModel> content,
                      std::function<void(DialogResult)> answer) {
    const Observable<DialogResult> result =
        UIViewManager::Instance()->ShowPopup(std::move(popupName), std::move(content));
    // The popup is already on its way at this point. Without an answer function its result is just
    // not listened to.
    return answer ? result.Subscribe(std::move(answer)) : Subscription();
}

void RegisterScreen(GameContainer& container, std::string_view viewModel) {
    const std::string stem = ReplaceAll(viewModel, "ViewModel", "");
    const auto models = std::make_shared<ViewModelManager<ViewModel>>();
    // One manager under two names: for "UIShopViewModel" it is found as "UIShop" and as
    // "UIShopViewModel".
    container.RegisterInstance<IViewModelManager>(models, stem);
    container.RegisterInstance<IViewModelManager>(models, std::string(viewModel));
}

bool HasScreen(std::string_view controllerName) {
    return UIViewManager::Instance()->HasScreen(controllerName);
}

void RevokeToTargetScreen(std::string_view controllerName, std::function<void()> callback,
                          const RevokeOptions& options) {
    UIViewManager::Instance()->RevokeToTargetScreen(controllerName, std::move(callback), options);
}

}  // namespace detail

bool OpenScreen(std::string_view stem, const PerformOptions& options, UIScreenController::Callback opened,
                std::shared_ptr<UIScreenViewModel> viewModel) {
    // The stem "UIShop" asks for "UIShopViewModel", the name under which the container is
    // searched.
    return detail::OpenScreen(std::string(stem) + "ViewModel", std::move(viewModel), options,
                              std::move(opened));
}

Subscription OpenPopup(const std::string& popupName, std::function<void(DialogResult)> answer) {
    const auto content = UIMessageBoxController::Current().CreateContent(popupName);
    // An unregistered name leads to the tip and an empty subscription; `answer` isn't called then.
    if (!content) {
        ShowPrompt(HintSign::Locked, "TEXT_NOT_YET_OPEN");
        return {};
    }
    return detail::AskPopup(popupName, content, std::move(answer));
}

void AnswerPopup(const UIMessageBoxContentViewModel& content, DialogResult answer) {
    const auto popups = UIMessageBoxController::Current().MessageBoxViewModels();  // the answer changes them
    // Popups are compared by the address of their content, so an equal copy doesn't match, and
    // content that isn't on show changes nothing.
    for (const auto& popup : popups)
        if (popup->ContentViewModel.get() == &content) popup->DialogResultProperty.Set(answer);
}

Subscription AskConfirm(int contentTextId, std::function<void()> agreed) {
    return Confirm([&](UIPopupConfirmViewModel& question) { question.ContentTextID = contentTextId; },
                   std::move(agreed));
}

Subscription AskConfirm(std::string_view contentTextKey, std::function<void()> agreed) {
    return Confirm([&](UIPopupConfirmViewModel& question) { question.ContentTextKey = contentTextKey; },
                   std::move(agreed));
}

Subscription AskToPay(int crystals, std::string_view contentTextKey, std::function<void()> agreed,
                      const std::string& extraText) {
    // This only asks. Nothing is paid here: what follows a yes is up to `agreed`.
    return UIViewManager::Instance()
        ->ShowBuyPopup(crystals, std::string(contentTextKey), extraText)
        .Subscribe(OnOk(std::move(agreed)));
}

void ShowNotice(int contentTextId, std::function<void()> afterwards) {
    Notify([&](UIPopupConfirmViewModel& notice) { notice.ContentTextID = contentTextId; },
           std::move(afterwards));
}

void ShowNotice(std::string_view contentTextKey, std::function<void()> afterwards) {
    Notify([&](UIPopupConfirmViewModel& notice) { notice.ContentTextKey = contentTextKey; },
           std::move(afterwards));
}

void ShowPopupItem(const std::shared_ptr<PackItem>& item) {
    UIViewManager::Instance()->ShowPopupItem(item);
}

void ShowPopupItem(const std::shared_ptr<Equip>& equip) {
    UIViewManager::Instance()->ShowPopupItem(equip);
}

void ShowCard(const std::shared_ptr<Card>& card, std::function<void()> opened,
              std::shared_ptr<Protocol::PlayerSummaryInfoProto> owner) {
    // The `true` asks for the enter effects, which this shortcut doesn't leave to the caller.
    UIViewManager::Instance()->ShowCard(card, std::move(opened), true, std::move(owner));
}

bool HasPopup() {
    return UIViewManager::Instance()->HasPopup();
}

void RevokeToBottom(std::function<void()> callback, const RevokeOptions& options) {
    UIViewManager::Instance()->RevokeToBottom(std::move(callback), options);
}

InputBlock BlockInput() {
    return UIViewManager::Instance()->Block();
}
bool IsInputBlocked() {
    return UIViewManager::Instance()->IsBlock();
}
// Each call holds a block of its own, and input returns when the last is released: of 0.3 and 1
// second begun together, the longer counts. The timer belongs to the program, so a screen that
// closes meanwhile doesn't end it.
void BlockInputFor(float seconds) {
    const auto block = std::make_shared<InputBlock>(BlockInput());
    After(platform::Owner::Program(), seconds, [block] { block->Release(); });
}
void EndDoubleTap() {
    BlockInputFor(DOUBLE_TAP);
}

// The manager remembers the hidden frames by this object's address, so it has to be the same view
// model that later asks for them back.
void HidePopup(const UIScreenViewModel& screen) {
    UIViewManager::Instance()->HidePopup(screen);
}

}  // namespace VelmorGames
