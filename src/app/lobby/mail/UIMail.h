#pragma once

#include "app/lobby/mail/MailItem.h"
#include "ui/core/UIPopupView.h"
#include "ui/lists/RowList.h"
#include "ui/widgets/UIListGoodsView.h"

namespace platform {
class Label;
}

namespace VelmorGames {

// One letter, being read.
class UIMailViewModel : public UIMessageBoxContentViewModel {
    VELMOR_CLASS(UIMailViewModel);
    static constexpr const char* POPUP_NAME = "UIPopupMailShow";

    Command<UIMailViewModel*> PickCmd;
    std::shared_ptr<UIMailBoxItemViewModel> Mail;
    std::string Title, Content;  // of the popup's frame, beside the letter's own
};

class UIMailView : public UIPopupViewBase<UIMailViewModel> {
    VELMOR_CLASS(UIMailView);

    void OnPickClick();
    void Describe(Description& d) override;

protected:
    void Bind() override;

private:
    Link<platform::Label> txtTitle, txtContent, txtSender, txtExpire;
    Link<platform::Button> btnPick;
    Link<SceneObject> objAttachmentContainer, objAttachmentRoot;
    Link<UIListGoodsView> objAttachmentItem;
    RowList<UIListGoodsView> m_attachments;
};

// A frame with words of its own around the letter.
class UIPopupMailView : public UIMessageBoxView {
    VELMOR_CLASS(UIPopupMailView);
    void Describe(Description& d) override;

protected:
    void Bind() override;

private:
    Link<platform::Label> textTitle, textContent;  // both optional
};

}  // namespace VelmorGames
