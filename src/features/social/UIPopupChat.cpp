/*
 * Shows the popup in which the player talks with one partner at a time. Choosing a partner in the
 * panel sets CurrentTalkPlayer, whose subscription redraws the title and rebuilds the conversation
 * from the messages that the model holds. Fetched and received messages both go through AddTalks,
 * which compares the model with m_shown and either appends what is missing or starts over. Sending
 * a text doesn't add a bubble by itself; that waits until the model has the message and AddTalks
 * runs.
 */
#include "features/social/UIPopupChat.h"

#include <algorithm>

#include "base/Utf8.h"
#include "features/social/UIChatItem.h"
#include "platform/ui/Button.h"
#include "platform/ui/Label.h"
#include "platform/ui/RecyclingList.h"
#include "platform/ui/TextInput.h"
#include "session/model/Me.h"
#include "session/requests/SocialRequests.h"
#include "ui/core/Links.h"
#include "ui/core/Screens.h"
#include "ui/popups/UIPopupConfirm.h"
#include "ui/widgets/LabelTextX.h"

namespace VelmorGames {
namespace {

constexpr int IS_BLOCKED = 3, COMMAND_DONE = 99;
constexpr float AT_THE_END = 0.02f;  // of the way from the newest message to the oldest one

struct Talk {
    ChatsInfo::ChatMessage m_message;
    std::string m_time;  // above it; may be empty
};

// Messages are told apart by time, side and text alone, so two that agree in all three count as
// the same one.
bool IsSame(const ChatsInfo::ChatMessage& a, const ChatsInfo::ChatMessage& b) {
    return a.Time == b.Time && a.IsMe == b.IsMe && a.Content == b.Content;
}

// The reason is captured as a pointer, not as a copy of the text, so pass a string literal or
// null.
void TellUnsent(const char* reason = nullptr) {
    AskPopup<UIPopupConfirmViewModel>([reason](UIPopupConfirmViewModel& notice) {
        notice.Content = LanguageManager::GetText("UI_CHAT_SEND_ERROR");
        if (reason) notice.Content += "\n" + LanguageManager::GetText(reason);
        notice.HideCancelButton = true;
    });
}

}  // namespace

void UIPopupChatView::Describe(Description& d) {
    UIPopupViewBase::Describe(d);
    VELMOR_LINKS(d, textTitle, scrollTalks, inputContent, btnSend, btnRemove, objPlayers, objNobody,
                 objNoTalks, loopScrollPlayers);
    VELMOR_HANDLERS(d, OnTextChanged, OnRemoveClick, OnSendClick, OnPopupSelectPanelClick,
                    OnClosePlayerPanelClick);
}

void UIPopupChatView::Bind() {
    UIPopupViewBase::Bind();
    ChatsInfo& chats = Me::Instance()->ChatsInfo;
    chats.LoadLocalDatas();
    inputContent->SetPlaceholder(LanguageManager::GetText("UI_CHAT_HINT"));
    inputContent->Entered.Subscribe([this] { OnSendClick(); }).EndWith(Bindings());
    // Called once by hand, so that both buttons fit the text that is in the field when the popup
    // opens.
    OnTextChanged(inputContent->Text());
    scrollTalks->Init([this](SceneObject* cell, const std::shared_ptr<void>& item) {
        // The cast is unchecked: nothing but a Talk may be put into scrollTalks.
        const auto& talk = *std::static_pointer_cast<Talk>(item);
        auto* const bubble = cell->Get<UIChatItemView>();
        const ChatsInfo::ChatPlayerPtr partner = Partner();
        if (bubble && partner)
            bubble->SetData(talk.m_message.IsMe ? nullptr : &partner->Player, talk.m_message, talk.m_time);
    });
    loopScrollPlayers->SetFill([this](SceneObject* cell, int index) {
        auto* const row = cell->Get<UIChatPlayerView>();
        const auto& partners = Model()->PlayerList;
        // The index is checked against the current PlayerList, so a cell beyond its end keeps what
        // it has.
        if (!row || index >= std::ssize(partners)) return;
        row->SetData(partners[static_cast<size_t>(index)]);
        row->OnSelected = [this](const ChatsInfo::ChatPlayerPtr& partner) {
            objPlayers->SetActive(false);
            Model()->CurrentTalkPlayer.Set(partner);
        };
    });
    Model()->CurrentTalkPlayer.Subscribe([this](const auto&) { ShowPartner(); }).EndWith(Bindings());
    chats.OnReceived
        .Subscribe([this](const auto& player, const Message& message) { OnMessageReceived(player, message); })
        .EndWith(Bindings());
    // A read mark that couldn't be sent while offline gets another try here.
    WhenReconnected(*Model(), [this] { MarkRead(); });
}

void UIPopupChatView::Unbind() {
    scrollTalks->Clear();
    loopScrollPlayers->ClearCells();
    UIPopupViewBase::Unbind();
}

// --- The conversation

void UIPopupChatView::ShowPartner() {
    const ChatsInfo::ChatPlayerPtr partner = Partner();
    objNobody->SetActive(!partner);
    if (partner) {
        LabelTextX::SetPlayerText(textTitle, partner->Player.Name);
    } else {
        LabelTextX::SetTextKey(textTitle, "UI_CHAT_TITLE");
    }
    BindTalks();
    if (!partner) return;
    // What is known here is there at once; the server may know more.
    if (!partner->IsNetLoaded) {
        // Older messages in the answer break the match with m_shown, and AddTalks then rebuilds
        // the list. If the player has switched partners meanwhile, AddTalks works on the one who
        // is open now, not on the one this was asked for.
        Look(*Model(), Network::NetChatListReq(partner->Player.PlayerId),
             [this](const auto&) { AddTalks(); });
    }
    MarkRead();
}

// m_shown and the list have to be emptied together, as AddTalks takes the size of m_shown for the
// number of bubbles on screen.
void UIPopupChatView::BindTalks() {
    m_shown.clear();
    scrollTalks->Clear();
    AddTalks();
}

void UIPopupChatView::AddTalks() {
    const ChatsInfo::ChatPlayerPtr partner = Partner();
    if (!partner) return;
    std::vector<Message> messages = partner->Messages;
    // One that went out only with the second try may stand behind its answer.
    std::ranges::stable_sort(messages, {}, &Message::Time);
    // The first `known` messages must equal m_shown for appending to be right. With times 10 and
    // 20 shown and a new 15, the sorted list is 10, 15, 20; the second place differs, so BindTalks
    // starts over. It empties m_shown first, so the nested call passes this test and the recursion
    // ends.
    const size_t known = m_shown.size();
    // Older ones have come in between: all of it anew.
    if (known > messages.size() || !std::equal(m_shown.begin(), m_shown.end(), messages.begin(), IsSame))
        return BindTalks();

    std::vector<std::shared_ptr<Talk>> talks;
    for (size_t i = known; i < messages.size(); ++i) {
        // The message before may already be on screen. It is looked up in the whole list, so the
        // time line comes out the same whether messages are appended or rebuilt.
        const auto previous = i > 0 ? std::optional(messages[i - 1].Time) : std::nullopt;
        talks.push_back(std::make_shared<Talk>(Talk{messages[i], ChatTime(messages[i].Time, previous)}));
    }
    if (talks.empty()) return;
    m_shown = messages;
    // Whoever reads old messages stays there, unless he has written himself.
    const bool isFollowed =
        known > 0 && (messages.back().IsMe || scrollTalks->VerticalNormalizedPosition() < AT_THE_END);
    const std::shared_ptr<Talk> newest = talks.back();
    if (isFollowed) talks.pop_back();
    scrollTalks->BindDatas(talks);
    if (isFollowed) scrollTalks->Add(newest);
}

void UIPopupChatView::OnMessageReceived(const Protocol::PlayerSummaryInfoProto& player,
                                        const Message& message) {
    const ChatsInfo::ChatPlayerPtr partner = Partner();
    if (partner && partner->Player.PlayerId == player.PlayerId) {
        AddTalks();
        // The player's own messages need no read mark.
        if (!message.IsMe) MarkRead();
    }
    if (objPlayers->IsActiveSelf()) FillPlayers();
}

void UIPopupChatView::MarkRead() {
    const ChatsInfo::ChatPlayerPtr partner = Partner();
    // The message counts as read here only if the request could be sent; otherwise it stays
    // unread, and a later call tries again.
    if (partner && Network::NetChatReadReq(partner->Player.PlayerId).Send())
        Me::Instance()->ChatsInfo.SetRead(partner->Player.PlayerId);
}

// --- All partners

void UIPopupChatView::OnPopupSelectPanelClick() {
    objPlayers->SetActive(true);
    FillPlayers();
    // Back to the start only on opening. OnMessageReceived calls FillPlayers alone, so that a new
    // message doesn't move the list under the player's finger.
    loopScrollPlayers->SetPosition(0);
}
void UIPopupChatView::OnClosePlayerPanelClick() {
    objPlayers->SetActive(false);
}
void UIPopupChatView::FillPlayers() {
    // The copy comes before SetCount, because the fill callback from Bind looks its rows up in
    // PlayerList.
    Model()->PlayerList = Me::Instance()->ChatsInfo.ChatPlayers;
    loopScrollPlayers->SetCount(static_cast<int>(Model()->PlayerList.size()));
    objNoTalks->SetActive(Model()->PlayerList.empty());
}

// --- Writing

void UIPopupChatView::OnTextChanged(std::string text) {
    // This looks at the raw text, while OnSendClick trims and tests it, so an enabled button
    // doesn't mean that something will go out.
    btnRemove->SetActive(!text.empty());
    btnSend->SetInteractable(!text.empty(), "UI_WHY_WRITE");
}
void UIPopupChatView::OnRemoveClick() {
    inputContent->SetText("");
}

// Reached from the button and from the enter key, so it checks partner and text itself instead of
// relying on the button's state.
void UIPopupChatView::OnSendClick() {
    const ChatsInfo::ChatPlayerPtr partner = Partner();
    if (!partner) return ShowPrompt("UI_CHAT_SELECT_PLAYER");
    const std::string text(platform::detail::TrimText(inputContent->Text()));
    if (!base::CanBeSeen(text)) return;
    const auto self = Ref<UIPopupChatView>(this);
    // Takes out the part that was sent and keeps what was typed after it: with "hi " written and
    // "hi there" in the field by now, "there" remains. The untrimmed text is compared, since that
    // is what the field held. If the field no longer starts with it, or the popup has closed,
    // nothing is changed.
    const auto sent = [self, written = inputContent->Text()] {
        if (!self || !self->Model() || !self->inputContent->Text().starts_with(written)) return;
        self->inputContent->SetText(self->inputContent->Text().substr(written.size()));  // typed meanwhile
        self->inputContent->Focus();
    };
    Network::NetChat(partner->Player.PlayerId, text)
        .SendAsObservable()
        .Subscribe(
            [self, sent](const auto& reply) {
                if (static_cast<int>(reply.Code) == COMMAND_DONE) ShowTip("GM Success");
                // Any other code leaves the text in the field, so that the player can try again.
                if (static_cast<int>(reply.Code) == COMMAND_DONE || static_cast<int>(reply.Code) == 1)
                    return sent();
                TellUnsent(static_cast<int>(reply.Code) == IS_BLOCKED ? "UI_FRIEND_REQ_INBLACK_YOU"
                                                                      : nullptr);
            },
            [](const std::exception_ptr&) { TellUnsent(); })
        .ForGood();
}

}  // namespace VelmorGames
