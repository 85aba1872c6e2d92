/*
 * Runs the mail box: the controller fetches the letters and sends the requests to read, pick and
 * remove them, and the view shows the list and turns taps into commands on the model. PickMailId
 * on that model is shared state: an id means one letter, an empty one means all. Answers mark
 * letters as read and sort them again, while a refused read or pick loads the whole list anew. The
 * developers' letters at the end are sent one after another, each waiting for the answer to the
 * one before.
 */
#include "app/lobby/mail/UIMailBox.h"

#include <algorithm>

#include "app/lobby/mail/UIMail.h"
#include "framework/services/LanguageManager.h"
#include "framework/util/DelegateX.h"
#include "framework/util/Split.h"
#include "platform/rx/Timers.h"
#include "platform/ui/Button.h"
#include "platform/ui/Label.h"
#include "session/model/Me.h"
#include "session/requests/ShopRequests.h"
#include "session/requests/SocialRequests.h"
#include "ui/core/Ask.h"
#include "ui/core/Links.h"
#include "ui/core/Screens.h"
#include "ui/widgets/LabelTextX.h"
#include "ui/widgets/UIListGoodsView.h"

namespace VelmorGames {
namespace {

constexpr int TEXT_DELETE_ALL = 101000097, TEXT_PICK_ALL = 101000098;
constexpr int NOTHING_TO_PICK = 101000100, BAG_IS_FULL = 101000101;
// Three codes lead to one prompt. They matter above all when picking everything, where the bag
// isn't checked beforehand.
constexpr ReplyTip PICK_REFUSED[] = {{5, BAG_IS_FULL}, {6, BAG_IS_FULL}, {8, BAG_IS_FULL}};
constexpr int TITLE_LENGTH = 12;

}  // namespace

// --- Controller

void UIMailBoxController::Wire(UIMailBoxViewModel& model) {
    model.ReadCmd.Subscribe([this](const Mail& mail) { ReadMail(mail); }).EndWith(model.Bindings());
    model.PickAllCmd.Subscribe([this](const UIMailBoxViewModel* box) { PickMail(*box); })
        .EndWith(model.Bindings());
    model.RemoveMailCmd.Subscribe([this](const UIMailBoxViewModel* box) { RemoveMail(*box); })
        .EndWith(model.Bindings());
    // Comes last, so the commands are already wired when the letters arrive.
    LoadMails(model);
}

void UIMailBoxController::LoadMails(UIMailBoxViewModel& model) {
    // Letters that have come are shown, whatever the answer's code is.
    LookAnyway(model, Network::MailList(), [&model](const auto& reply) {
        std::vector<Mail> mails;
        for (const Protocol::MailItemProto& mail : reply.Mails)
            mails.push_back(std::make_shared<UIMailBoxItemViewModel>(mail));
        // Sorted before they enter the collection, so the list gets them in their final order.
        SortMails(mails);
        model.MailCollection.Clear();
        model.MailCollection.AddRange(mails);
    });
}

void UIMailBoxController::SortMails(std::vector<Mail>& mails) {
    std::ranges::stable_sort(mails, [](const Mail& a, const Mail& b) {
        const bool isReadA = a->IsReadProperty.Value(), isReadB = b->IsReadProperty.Value();
        // Unread letters come first, and within each group the newest. An unread letter sent at
        // 100 thus stands above a read one sent at 200. Where both are equal, the stable sort
        // keeps the present order.
        return isReadA != isReadB ? isReadB : a->SendTime > b->SendTime;
    });
}

void UIMailBoxController::RearrangeMails() {
    const auto model = Model();
    if (!model) return;
    // A copy is sorted, so the collection keeps its order until the loop below writes the
    // differences into it. Both have the same length, which makes the shared index valid.
    std::vector<Mail> mails = model->MailCollection.Items();
    SortMails(mails);
    // One by one, so that the list stays where it has been scrolled to.
    for (int i = 0; i < model->MailCollection.Count(); ++i) {
        const Mail& mail = mails[static_cast<size_t>(i)];
        // Compares pointers, not contents: a row that holds the same letter as before is left
        // alone, even if that letter has just been marked as read.
        if (model->MailCollection[i] != mail) model->MailCollection.Set(i, mail);
    }
}

template <class IsMeant>
void UIMailBoxController::MarkAsRead(const IsMeant& isMeant) {
    const auto model = Model();
    if (!model) return;
    for (const Mail& mail : model->MailCollection.Items()) {
        if (isMeant(*mail)) mail->IsReadProperty.Set(true);
    }
    // Waits until the loop is over, because it writes into the collection that the loop walks
    // through.
    RearrangeMails();
    model->SetDirty();  // also where the order stays
}

// After a refusal: some of what the box shows may be gone.
void UIMailBoxController::LoadMailsAgain() {
    if (const auto model = Model()) LoadMails(*model);
}

void UIMailBoxController::ReadMail(const Mail& mail) {
    // One that brings something stays until that has been taken.
    if (!mail->IsReadProperty.Value()) {
        // The id is copied, since the answer comes after this call has returned. A letter with
        // gifts fails the second condition and stays unread until PickMail marks it.
        const auto mark = [this, id = mail->MailId](const auto&) {
            MarkAsRead([&id](const auto& read) { return read.MailId == id && read.Attachment.empty(); });
        };
        Ask(Network::MailRead(mail->MailId), {}, mark, [this](const auto&) { LoadMailsAgain(); });
    }
    // Opens without waiting for the answer to the read request.
    AskPopup<UIMailViewModel>([this, &mail](UIMailViewModel& reader) {
        reader.Mail = mail;
        reader.PickCmd.Subscribe([this](const UIMailViewModel* picked) { PickMail(*picked); })
            .EndWith(reader.Bindings());
    });
}

void UIMailBoxController::PickMail(const UIMailViewModel& reader) {
    const auto model = Model();
    // Stops a tap on a letter whose gift has been taken or that never had one, so no request is
    // sent for it.
    if (!model || !reader.Mail->BringsSomething()) return;
    model->PickMailId = reader.Mail->MailId;
    PickMail(*model);
}

void UIMailBoxController::PickMail(const UIMailBoxViewModel& box) {
    // An own copy, because the view may clear or change PickMailId before the answer is there.
    const std::string id = box.PickMailId;
    const bool pickAll = id.empty();
    const std::vector<Mail>& mails = box.MailCollection.Items();
    if (pickAll && std::ranges::none_of(mails, [](const Mail& mail) { return mail->BringsSomething(); }))
        return ShowPrompt(NOTHING_TO_PICK);
    // For picking all the id is empty and matches no letter that has one, so the bag is checked
    // here just for a single letter, and then only if its gifts include an item. A letter that
    // brings other goods can be taken with a full bag.
    const auto picked = std::ranges::find(mails, id, [](const Mail& mail) { return mail->MailId; });
    const auto isItem = [](const Goods& goods) {
        return goods.Type == Protocol::ItemChangeProto::ItemType::Item;
    };
    if (picked != mails.end() && std::ranges::any_of((*picked)->Attachment, isItem) &&
        Me::Instance()->ItemBagIsFull())
        return ShowPrompt(BAG_IS_FULL);

    const auto show = [this, id, pickAll](const auto& reply) {
        MarkAsRead([&](const auto& mail) {
            // When picking all, only letters named in the reply are marked, so one the server left
            // out keeps its gift on offer.
            return pickAll ? std::ranges::count(reply.PickIds, mail.MailId) > 0 : mail.MailId == id;
        });
        ShowPopupBonus(Item::CreateAll(reply.Changes));
    };
    Ask(Network::MailPick().SetMailId(id).SetPickAll(pickAll), PICK_REFUSED, show,
        [this](const auto&) { LoadMailsAgain(); });
}

void UIMailBoxController::RemoveMail(const UIMailBoxViewModel& box) {
    const bool removeAll = box.PickMailId.empty();
    Ask(Network::MailRemove().SetMailId(box.PickMailId).SetAll(removeAll), [this, removeAll](const auto&) {
        const auto model = Model();
        if (!model || !removeAll) return;
        std::vector<Mail> left = model->MailCollection.Items();
        // Read letters are those that are done with, so one whose gift still waits survives the
        // removal. The flags are looked up when the answer arrives, not when the button was
        // tapped.
        std::erase_if(left, [](const Mail& mail) { return mail->IsReadProperty.Value(); });
        model->MailCollection.Clear();
        model->MailCollection.AddRange(left);
    });
}

// --- Letters for developers

void UIMailBoxController::GenerateDebugData() {
    // Drops what an earlier run has left in the queue. The fixed letter below goes first, and its
    // answer starts the three queued ones.
    m_debugMails.clear();
    for (int i = 0; i < 3; ++i)
        m_debugMails.push_back(Format("testMail-[{0}]|content-[{0}]", i));
    SendDebugMail("@addmail test test 10 6 601001 200 6 601002 300", [this] { InsertNextDebugMail(); });
}
void UIMailBoxController::InsertNextDebugMail() {
    if (m_debugMails.empty()) return;
    // Copied before pop_front, which destroys the element in the queue.
    const std::string next = m_debugMails.front();
    m_debugMails.pop_front();
    InsertDebugMail(next);
}
void UIMailBoxController::InsertDebugMail(const std::string& text) {
    m_logger.Log("insert test mail: " + text);
    const std::vector<std::string> parts = Split(text, '|');
    if (parts.size() < 2) return m_logger.Error("a test mail has a title and a content");
    // "testMail-[0]|content-[0]" becomes "@addmail testMail-[0] content-[0] 10". The next letter
    // follows from the callback, so a malformed text, which returns above, ends the chain.
    SendDebugMail("@addmail " + parts[0] + " " + parts[1] + " 10", [this] { InsertNextDebugMail(); });
}
void UIMailBoxController::SendDebugMail(const std::string& text, std::function<void()> callback) {
    // The callback runs on an answer only; an error is logged and the letters still queued are not
    // sent. The logger is captured as a copy, so the error handler doesn't need the controller.
    Network::NetChat("", text)
        .SendAsObservable()
        .Subscribe([callback = std::move(callback)](const auto&) { DelegateX::InvokeSafely(callback); },
                   [log = m_logger](const std::exception_ptr& error) { log.Exception(error); })
        .ForGood();
}

// --- A letter in the list

void UIMailBoxItemView::Describe(Description& d) {
    VELMOR_LINKS(d, head, objReadMask, objTitleMask, objUnReadDot, objAttachmentRoot, txtTitle, txtSendTime,
                 txtExpire);
    d.Template("objAttachmentItem", objAttachmentItem);
    d.Field("colorEnable", colorEnable).Field("colorDisable", colorDisable);
}

void UIMailBoxItemView::Bind() {
    SampleView::Bind();
    RefreshOn(Model()->IsReadProperty);
    Every(this, 60, [this] { MarkStale(); }).EndWith(Bindings());  // it tells how old it is
}

void UIMailBoxItemView::Refresh() {
    const UIMailBoxItemViewModel& mail = *Model();
    const bool isRead = mail.IsReadProperty.Value();
    LabelTextX::SetPlayerText(txtTitle, LabelTextX::GetTextTruncateResult(mail.Title(), TITLE_LENGTH, "..."));
    txtSendTime->SetText(mail.SendTimeFormat());
    txtExpire->SetText(mail.ExpireTimeFormat());
    // Above its gifts, or in the middle.
    const float free = Object()->Rect()->Size().y - head->Rect()->Size().y;
    // In a row 100 high with a head of 60, 40 are free: without gifts the head goes to -20, with
    // gifts it stays at 0.
    head->Rect()->SetAnchoredPosition({0, mail.Attachment.empty() ? -free / 2 : 0});
    objReadMask->SetActive(isRead);
    objTitleMask->SetActive(isRead);
    objUnReadDot->SetActive(!isRead);
    for (platform::Label* const label : {txtTitle.Get(), txtSendTime.Get(), txtExpire.Get()})
        label->SetColour(isRead ? colorDisable : colorEnable);
    attachments.Fill(objAttachmentItem.Get(), objAttachmentRoot.Get(), mail.Attachment,
                     [isRead](UIListGoodsView& cell, const Goods& goods) {
                         cell.Bind(goods);
                         cell.SetMask(isRead);
                     });
}

void UIMailBoxItemView::OnPointerClick(const PointerEvent& event) {
    const auto mail = std::dynamic_pointer_cast<UIMailBoxItemViewModel>(ViewModelObject());
    // The cast gives null when the cell holds no letter, and a cell without a handler ignores the
    // tap.
    if (event.button == 0 && mail && OnItemClicked) OnItemClicked(mail);
}

void MailList::Show(UIMailBoxItemView& cell, const std::shared_ptr<UIMailBoxItemViewModel>& mail) {
    cell.OnItemClicked = OnItemClicked;
    UIWrapList::Show(cell, mail);
}

// --- View

void UIMailBoxView::Describe(Description& d) {
    UIScreenView::Describe(d);
    VELMOR_LINKS(d, mails, btnDeleteAll, btnPickAll);
    VELMOR_HANDLERS(d, OnPickAllClick, OnDeleteAllClick);
}

void UIMailBoxView::Bind() {
    UIScreenView::Bind();
    btnDeleteAll->SetText(LanguageManager::GetText(TEXT_DELETE_ALL));
    btnPickAll->SetText(LanguageManager::GetText(TEXT_PICK_ALL));
    // Set before the collection is bound, because MailList::Show copies the handler into a cell
    // whenever it shows a letter; a cell filled earlier would not get it.
    mails->OnItemClicked = [this](const auto& mail) { Model()->ReadCmd.Execute(mail); };
    mails->Bind(Model()->MailCollection);
    mails->CheckListEmpty();  // the list of letters may have come already, and be empty
    RefreshOn(Model()->MailCollection);
}

void UIMailBoxView::Refresh() {
    UIScreenView::Refresh();
    const auto& letters = Model()->MailCollection.Items();
    const bool hasGifts =
        std::ranges::any_of(letters, [](const auto& mail) { return mail->BringsSomething(); });
    const bool hasRead =
        std::ranges::any_of(letters, [](const auto& mail) { return mail->IsReadProperty.Value(); });
    // Removing all touches read letters only, so without one the button is off. Picking stays
    // possible without gifts, and PickMail then answers with a prompt.
    btnDeleteAll->SetInteractable(hasRead, "UI_MAILBOX_NO_READ");
    btnPickAll->SetStyle(hasGifts ? "button.primary" : "button.secondary");  // a tap still says why
}

void UIMailBoxView::OnPickAllClick() {
    // Picking from an opened letter leaves its id here. Without clearing it, this button would
    // pick that one letter instead of all.
    Model()->PickMailId.clear();
    Model()->PickAllCmd.Execute(Model());
}
void UIMailBoxView::OnDeleteAllClick() {
    // The same leftover id would make RemoveMail ask for a single letter.
    Model()->PickMailId.clear();
    Model()->RemoveMailCmd.Execute(Model());
}

}  // namespace VelmorGames
