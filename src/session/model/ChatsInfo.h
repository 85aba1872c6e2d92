#pragma once

#include <memory>
#include <string>
#include <string_view>
#include <vector>

#include "platform/rx/Signal.h"
#include "protocol/chat_mail.h"
#include "session/model/ModelBase.h"

namespace VelmorGames {

// Private chats, one for each partner, each with a file of its own that outlives the game. Belongs to Me.
class ChatsInfo : public ModelBase {
public:
    struct ChatMessage {
        bool IsMe = false;
        std::string Content;
        int64_t Time = 0;  // when it was sent
        bool IsSuccess = false;
    };
    struct ChatPlayer {
        Protocol::PlayerSummaryInfoProto Player;
        bool IsNew = false;        // not all read
        bool IsNetLoaded = false;  // the server's history has been fetched since the login
        int64_t LastTime = 0;
        std::vector<ChatMessage> Messages;
    };
    using ChatPlayerPtr = std::shared_ptr<ChatPlayer>;

    // What others have written; or, with `isLoad`, the history that the player asked for.
    void OnChatMessages(const std::vector<Protocol::ChatMessageItemProto>& protos, bool isLoad);
    // Made, as the first, when the player hasn't talked to them yet.
    ChatPlayerPtr GetChatPlayer(const Protocol::PlayerSummaryInfoProto& summary);
    void SetRead(std::string_view playerId);
    void AddMyMessage(std::string_view playerId, std::string content, bool isSuccess, int64_t time);

    // Reads all files, the first time.
    void LoadLocalDatas();
    void SaveLocalData(const ChatPlayer& player);

    std::vector<ChatPlayerPtr> ChatPlayers;
    // With whom, and the newest message. While nobody listens, new messages only mark their partner.
    platform::Signal<const Protocol::PlayerSummaryInfoProto&, const ChatMessage&> OnReceived;

private:
    ChatPlayerPtr FindChatPlayer(std::string_view playerId) const;
    const std::string& CheckDir();
    std::string PathOf(std::string_view playerId);

    std::string m_dirPath;  // fixed at its first use
    bool m_isLoadedLockData = false;
};

}  // namespace VelmorGames
