#pragma once

#include <memory>

#include "framework/mvvm/ViewBase.h"
#include "platform/template/Description.h"
#include "ui/core/Ask.h"
#include "ui/core/UIMessageBoxController.h"
#include "ui/core/ViewAnimation.h"

namespace platform {
class Button;
}  // namespace platform

namespace VelmorGames {

// The part of a popup that differs: what stands inside the frame.
class IMessageContentView {
public:
    virtual ~IMessageContentView() = default;
    // The frame's, through which the content answers.
    virtual const std::shared_ptr<UIMessageBoxViewModel>& RootViewModel() const = 0;
    virtual void SetRootViewModel(std::shared_ptr<UIMessageBoxViewModel> root) = 0;
    // Binds the content.
    virtual void SetContent(std::shared_ptr<ViewModel> content) = 0;
    virtual void ShowContent(std::function<void()> callback, bool instantAction) = 0;
};

class AnyPopupView : public AnyView, public IMessageContentView {
public:
    const std::shared_ptr<UIMessageBoxViewModel>& RootViewModel() const override { return m_rootViewModel; }
    void SetRootViewModel(std::shared_ptr<UIMessageBoxViewModel> root) override {
        m_rootViewModel = std::move(root);
    }
    void SetContent(std::shared_ptr<ViewModel> content) override { SetViewModelObject(std::move(content)); }
    void ShowContent(Callback callback, bool instantAction) override {
        Show(std::move(callback), instantAction);
    }

    // Closes the popup and tells whoever opened it.
    void SetResult(DialogResult result);
    // What it offers ends at that time of the server's clock, 0 for never: it closes with a word about it.
    void CloseAfter(int64_t end, std::string_view wordKey);
    // A notice with one button.
    static void ShowPrompt(int msgId);
    static void ShowPrompt(std::string_view msgKey);

protected:
    // As the Ask of all screens, but refusals are told in notices, and `done` and `refused` may capture `this`: once
    // the popup has closed, the request goes on without it.
    template <class Request, class Done>
    void Ask(
        const Request& request, std::span<const ReplyTip> tips, Done done,
        std::function<void(const typename Request::Reply&)> refused = [](const auto&) {}) {
        const auto whileOpen = [this](auto act) {
            return [self = Ref<AnyPopupView>(this), act = std::move(act)](const auto& reply) {
                if (self && self->ViewModelObject()) act(reply);
            };
        };
        VelmorGames::Ask(request, InNotices(tips), whileOpen(std::move(done)), whileOpen(std::move(refused)));
    }

    // The frame decides where the content stands.
    void DoOffscreen() override {}
    void DoOnscreen() override {}

private:
    std::shared_ptr<UIMessageBoxViewModel> m_rootViewModel;
};

// Base of the contents:
//
//     class UIPopupItemBuyView : public UIPopupViewBase<UIPopupItemBuyViewModel> {
//         VELMOR_CLASS(UIPopupItemBuyView);
//         void OnBuyClick() { SetResult(DialogResult::OK); }
//         void Describe(Description& d) override { VELMOR_HANDLERS(d, OnBuyClick); }
//     };
//
// RegisterPopup<UIPopupItemBuyView>() makes it known; AskPopup<UIPopupItemBuyViewModel>(…) in Screens.h
// opens it.
template <class T>
class UIPopupViewBase : public ViewBase<T, AnyPopupView> {};

// Base of views that are popup frames: shown and hidden by the popup layer's motion.
class AnyScreenPopup : public AnyView {
public:
    void OnCreated() override;

protected:
    void PlayShowAnimation(Callback callback, bool instantAction) override;
    void PlayHideAnimation(Callback callback, bool instantAction) override;

    ViewAnimation m_popup;
};
template <class T>
class UIScreenPopup : public ViewBase<T, AnyScreenPopup> {};

// The frame of every popup, with one content below it.
class UIMessageBoxView : public UIScreenPopup<UIMessageBoxViewModel> {
    VELMOR_CLASS(UIMessageBoxView);

    // For buttons of the templates
    void DoClose() { SetDialogResult(DialogResult::Close); }
    void DoOk() { SetDialogResult(DialogResult::OK); }
    void DoCancel() { SetDialogResult(DialogResult::Cancel); }
    void DoYes() { SetDialogResult(DialogResult::No); }  // openers rely on it
    void SetDialogResult(DialogResult result);

    void Describe(Description& d) override;
    void OnCreated() override;
    void OnUpdate() override;

protected:
    void Bind() override;
    void PlayShowAnimation(Callback callback, bool instantAction) override;
    void OnHidden() override;

private:
    Link<platform::Button> btnClose;      // optional
    Link<platform::SceneObject> overlay;  // optional: the area around the popup
    bool hideOnClickOverlay = false;
    Ref<IMessageContentView> m_contentView;
};

}  // namespace VelmorGames
