#pragma once

#include <deque>
#include <functional>
#include <memory>
#include <string>
#include <vector>

#include "app/lobby/mail/MailItem.h"
#include "framework/services/DebugLogger.h"
#include "platform/input/Pointer.h"
#include "platform/rx/Collection.h"
#include "ui/core/UIScreenController.h"
#include "ui/core/UIScreenView.h"
#include "ui/lists/RowList.h"
#include "ui/lists/UIWrapList.h"
#include "ui/widgets/UIListGoodsView.h"

namespace platform {
class Button;
class Label;
}  // namespace platform

namespace VelmorGames {

class UIMailViewModel;

// The player's letters: those that wait first, newer ones before older ones.
class UIMailBoxViewModel : public UIScreenViewModel {
    VELMOR_CLASS(UIMailBoxViewModel);
    using UIScreenViewModel::UIScreenViewModel;
    using Mail = std::shared_ptr<UIMailBoxItemViewModel>;

    Collection<Mail> MailCollection;
    Command<Mail> ReadCmd;
    Command<UIMailBoxViewModel*> PickAllCmd, RemoveMailCmd;
    std::string PickMailId;  // what the next pick or removal is about; empty for all
};

class UIMailBoxController : public UIScreenControllerOf<UIMailBoxViewModel> {
    VELMOR_CLASS(UIMailBoxController);
    using Mail = UIMailBoxViewModel::Mail;

    UIMailBoxController() { m_isFullScreen = false; }

    void ReadMail(const Mail& mail);
    void PickMail(const UIMailViewModel& reader);
    void PickMail(const UIMailBoxViewModel& box);
    void RemoveMail(const UIMailBoxViewModel& box);

    // For developers: letters from the server, by the command that it takes from chat texts. One with gifts, then
    // three others, each after the answer to the one before.
    void GenerateDebugData();
    // "title|content", both without blanks.
    void InsertDebugMail(const std::string& text);
    // `callback` runs whatever the answer is.
    void SendDebugMail(const std::string& text, std::function<void()> callback);

    void Wire(UIMailBoxViewModel& model) override;

private:
    void LoadMails(UIMailBoxViewModel& model);
    void LoadMailsAgain();
    static void SortMails(std::vector<Mail>& mails);
    void RearrangeMails();
    template <class IsMeant>
    void MarkAsRead(const IsMeant& isMeant);
    void InsertNextDebugMail();

    const DebugLogger m_logger{"UIMailBoxView"};
    std::deque<std::string> m_debugMails;  // still to be sent
};

// A letter in the list.
class UIMailBoxItemView : public SampleView<UIMailBoxItemViewModel>, public IPointerClick {
    VELMOR_CLASS(UIMailBoxItemView);

    std::function<void(const std::shared_ptr<UIMailBoxItemViewModel>&)> OnItemClicked;

    void OnPointerClick(const PointerEvent& event) override;
    void Refresh() override;
    void Describe(Description& d) override;

protected:
    void Bind() override;

private:
    Link<SceneObject> head, objReadMask, objTitleMask, objUnReadDot, objAttachmentRoot;
    Link<platform::Label> txtTitle, txtSendTime, txtExpire;
    Link<UIListGoodsView> objAttachmentItem;
    Colour colorEnable, colorDisable;
    RowList<UIListGoodsView> attachments;
};

class MailList : public UIWrapList<UIMailBoxItemViewModel, UIMailBoxItemView> {
    VELMOR_CLASS(MailList);
    std::function<void(const std::shared_ptr<UIMailBoxItemViewModel>&)> OnItemClicked;

protected:
    void Show(UIMailBoxItemView& cell, const std::shared_ptr<UIMailBoxItemViewModel>& mail) override;
};

class UIMailBoxView : public UIScreenView<UIMailBoxViewModel> {
    VELMOR_CLASS(UIMailBoxView);

    void OnPickAllClick();
    void OnDeleteAllClick();
    void Refresh() override;
    void Describe(Description& d) override;

protected:
    void Bind() override;

private:
    Link<MailList> mails;
    Link<platform::Button> btnDeleteAll, btnPickAll;
};

}  // namespace VelmorGames
