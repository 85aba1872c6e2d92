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

}  // namespace VelmorGames
