/*
 * Runs a popup as a frame with one content inside it. Bind hands the frame's view model to the
 * content, and whatever sets its DialogResultProperty, be it a button, a tap on the overlay or the
 * content's SetResult, makes the frame hide. OnHidden then takes the content off and executes
 * CloseCmd, through which the opener learns the result.
 */
#include "ui/core/UIPopupView.h"

#include "framework/util/DelegateX.h"
#include "platform/input/Input.h"
#include "platform/ui/Button.h"
#include "session/model/DailyRefresh.h"
#include "ui/core/Links.h"
#include "ui/core/Screens.h"
#include "ui/core/Tips.h"

namespace VelmorGames {

// --- Contents

void AnyPopupView::SetResult(DialogResult result) {
    if (m_rootViewModel) m_rootViewModel->DialogResultProperty.SetAndNotify(result);
}

void AnyPopupView::CloseAfter(int64_t end, std::string_view wordKey) {
    // The key is copied into the closure, since the caller's string_view may be gone by then. The
    // wait ends with the content's bindings, so a popup closed earlier shows no late prompt.
    WhenOver([end] { return end; },
             [this, key = std::string(wordKey)] {
                 // Qualified, or the name would resolve to this class's own ShowPrompt, which
                 // raises a notice instead.
                 VelmorGames::ShowPrompt(key);
                 SetResult(DialogResult::Close);
             })
        .EndWith(Bindings());
}

void AnyPopupView::ShowPrompt(int msgId) {
    ShowNotice(msgId);
}

void AnyPopupView::ShowPrompt(std::string_view msgKey) {
    ShowNotice(msgKey);
}

// --- Frames

void AnyScreenPopup::OnCreated() {
    AnyView::OnCreated();
    m_popup.Attach(Object());
}

void AnyScreenPopup::PlayShowAnimation(Callback callback, bool instantAction) {
    m_popup.Show(std::move(callback), instantAction);
}

void AnyScreenPopup::PlayHideAnimation(Callback callback, bool instantAction) {
    m_popup.Hide(std::move(callback), instantAction);
}

void UIMessageBoxView::Describe(Description& d) {
    UIScreenPopup::Describe(d);
    VELMOR_HANDLERS(d, DoClose, DoOk, DoCancel, DoYes);
    d.Link("btnClose", btnClose, Optional)
        .Link("overlay", overlay, Optional)
        .Field("hideOnClickOverlay", hideOnClickOverlay);
}

void UIMessageBoxView::OnCreated() {
    UIScreenPopup::OnCreated();
    m_contentView = Object()->FirstInChildren<IMessageContentView>(true);
}

void UIMessageBoxView::OnUpdate() {
    if (!hideOnClickOverlay || !overlay) return;
    // Only a new touch: the one that opened the popup may still be down.
    for (const Touch& touch : Input::Touches()) {
        if (touch.phase != TouchPhase::Began || Input::TopmostAt(touch.position) != overlay.Get()) continue;
        // Cleared first, so the overlay can ask for closing only once.
        hideOnClickOverlay = false;
        return DoClose();
    }
}

void UIMessageBoxView::SetDialogResult(DialogResult result) {
    if (UIMessageBoxViewModel* const model = Model()) model->DialogResultProperty.Set(result);
}

void UIMessageBoxView::Bind() {
    UIScreenPopup::Bind();
    UIMessageBoxViewModel& model = *Model();
    const auto self = std::static_pointer_cast<UIMessageBoxViewModel>(ViewModelObject());
    if (btnClose) {
        btnClose->Clicked
            .Subscribe([&model] { model.DialogResultProperty.SetAndNotify(DialogResult::Close); })
            .EndWith(Bindings());
    }
    if (m_contentView) {
        m_contentView->SetRootViewModel(self);
        // What can't be shown in part can still be closed.
        DelegateX::InvokeSafely(Callback([&] { m_contentView->SetContent(model.ContentViewModel); }));
    }
    model.DialogResultProperty
        .Subscribe([this](DialogResult result) {
            // None is the state of an open popup; hiding at once leads to OnHidden, where the
            // result is handed on.
            if (result > DialogResult::None) Hide(nullptr, true);
        })
        .EndWith(Bindings());
}

void UIMessageBoxView::PlayShowAnimation(Callback callback, bool instantAction) {
    UIScreenPopup::PlayShowAnimation(std::move(callback), instantAction);
    // The content gets no animation or callback of its own: the caller's callback waits for the
    // frame alone.
    if (m_contentView) m_contentView->ShowContent(nullptr, true);
}

void UIMessageBoxView::OnHidden() {
    UIScreenPopup::OnHidden();
    // This shared pointer keeps the model alive while CloseCmd's handlers run, even if one of them
    // disposes of the popup.
    const auto popup = std::static_pointer_cast<UIMessageBoxViewModel>(ViewModelObject());
    if (!popup) return;
    // A second answer comes too late.
    popup->EndBindings(ViewId());
    if (m_contentView) m_contentView->SetContent(nullptr);
    popup->CloseCmd.Execute(popup.get());
    // What the content still hears would reach a view without it.
    if (popup->ContentViewModel) popup->ContentViewModel->Unbind();
}

}  // namespace VelmorGames
