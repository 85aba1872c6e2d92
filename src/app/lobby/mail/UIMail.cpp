/*
 * Shows one opened letter with its gifts, and the popup frame around it with a title and content
 * of its own. The view takes no gift itself: a tap runs the model's PickCmd, to which the mail
 * box's controller has subscribed, and then closes the popup.
 */
#include "app/lobby/mail/UIMail.h"

#include "framework/services/LanguageManager.h"
#include "platform/ui/Button.h"
#include "platform/ui/Label.h"
#include "ui/core/Links.h"
#include "ui/widgets/LabelTextX.h"
#include "ui/widgets/UIListGoodsView.h"

namespace VelmorGames {

void UIMailView::Describe(Description& d) {
    UIPopupViewBase::Describe(d);
    VELMOR_LINKS(d, txtTitle, txtContent, txtSender, txtExpire, btnPick, objAttachmentContainer,
                 objAttachmentRoot);
    VELMOR_HANDLERS(d, OnPickClick);
    d.Template("objAttachmentItem", objAttachmentItem);
}

void UIMailView::Bind() {
    UIPopupViewBase::Bind();
    // Mail must be set before the view binds, as it is used here unchecked; ReadMail sets it while
    // the popup is being prepared.
    const UIMailBoxItemViewModel& mail = *Model()->Mail;
    // What players write is no markup.
    LabelTextX::SetPlayerText(txtTitle, mail.Title());
    LabelTextX::SetPlayerText(txtContent, mail.Content());
    LabelTextX::SetPlayerText(txtSender, mail.Sender);
    txtExpire->SetText(mail.ExpireTimeFormat());

    // A letter without a gift has nothing to be collected.
    const bool hasGift = !mail.Attachment.empty();
    objAttachmentContainer->SetActive(hasGift);
    btnPick->Object()->SetActive(hasGift);
    // Reads as collect while the gift waits and as OK once it has been taken, when the gifts are
    // masked too.
    btnPick->SetText(LanguageManager::GetText(mail.BringsSomething() ? LanguageManager::BUTTON_COLLECT
                                                                     : LanguageManager::BUTTON_OK));
    m_attachments.Fill(objAttachmentItem.Get(), objAttachmentRoot.Get(), mail.Attachment,
                       [&mail](UIListGoodsView& cell, const Goods& goods) {
                           cell.Bind(goods);
                           cell.SetMask(!mail.BringsSomething());
                       });
}

void UIMailView::OnPickClick() {
    // Runs before the popup closes, because the subscription to PickCmd lasts only as long as the
    // model's bindings. For a gift already taken the controller does nothing.
    Model()->PickCmd.Execute(Model());
    SetResult(DialogResult::OK);
}

// --- UIPopupMailView

void UIPopupMailView::Describe(Description& d) {
    UIMessageBoxView::Describe(d);
    d.Link("textTitle", textTitle, Optional).Link("textContent", textContent, Optional);
}

void UIPopupMailView::Bind() {
    UIMessageBoxView::Bind();
    // Gives null for content of another type and for none at all; the frame then keeps the words
    // it has.
    const auto* const letter = dynamic_cast<const UIMailViewModel*>(Model()->ContentViewModel.get());
    if (!letter) return;
    LabelTextX::SetPlayerText(textTitle, letter->Title);
    LabelTextX::SetPlayerText(textContent, letter->Content);
}

}  // namespace VelmorGames
