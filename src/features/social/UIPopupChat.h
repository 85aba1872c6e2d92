#pragma once

#include <memory>
#include <string>
#include <vector>

#include "platform/rx/Property.h"
#include "session/model/ChatsInfo.h"
#include "ui/core/UIPopupView.h"

namespace platform {
class Button;
class Label;
class RecyclingList;
class TextInput;
}  // namespace platform

namespace VelmorGames {

class VerticalAdaptiveScrollRect;

// Talking with one other player at a time.
class UIPopupChatViewModel : public UIMessageBoxContentViewModel {
    VELMOR_CLASS(UIPopupChatViewModel);
    Property<ChatsInfo::ChatPlayerPtr> CurrentTalkPlayer;  // null until one is chosen
    std::vector<ChatsInfo::ChatPlayerPtr> PlayerList;      // as the panel shows them
};

class UIPopupChatView : public UIPopupViewBase<UIPopupChatViewModel> {
    VELMOR_CLASS(UIPopupChatView);

    void OnTextChanged(std::string text);
    void OnRemoveClick();
    void OnSendClick();
    void OnPopupSelectPanelClick();
    void OnClosePlayerPanelClick();
    void Describe(Description& d) override;

protected:
    void Bind() override;
    void Unbind() override;

private:
    using Message = ChatsInfo::ChatMessage;

    void ShowPartner();
    void BindTalks();
    // What the open conversation doesn't show yet.
    void AddTalks();
    void MarkRead();
    void OnMessageReceived(const Protocol::PlayerSummaryInfoProto& player, const Message& message);
    void FillPlayers();
    // Null as well once the popup is closing.
    ChatsInfo::ChatPlayerPtr Partner() const {
        return Model() ? Model()->CurrentTalkPlayer.Value() : nullptr;
    }

    Link<platform::Label> textTitle;
    Link<VerticalAdaptiveScrollRect> scrollTalks;
    Link<platform::TextInput> inputContent;
    Link<platform::Button> btnSend;
    Link<SceneObject> btnRemove, objPlayers, objNobody, objNoTalks;
    Link<platform::RecyclingList> loopScrollPlayers;
    std::vector<Message> m_shown;
};

}  // namespace VelmorGames
