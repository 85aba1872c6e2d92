/*
 * Keeps the player's chats in memory, one record for each partner, and mirrors each record in a
 * file of its own. Messages from the server and the player's own join the partner's record, which
 * is then saved at once. A save writes the whole record, so stored messages have to be merged in
 * before it: LoadLocalDatas does this for all files, GetChatPlayer for a single partner until
 * then. Send times tell which messages are known already.
 */
#include "session/model/ChatsInfo.h"

#include <algorithm>
#include <filesystem>
#include <set>

#include "codec/StoredObject.h"
#include "framework/util/Format.h"
#include "platform/app/Application.h"
#include "platform/log/Log.h"
#include "platform/store/PrivateFile.h"
#include "session/interfaces/RedDots.h"
#include "session/model/Me.h"

namespace VelmorGames {

static void DescribeStored(Codec::StoredClass<ChatsInfo::ChatMessage>& c) {
    c.Name("VelmorGames.TowerDefense.Model.ChatsInfo+ChatMessage", Codec::MAIN_LIBRARY);
    c.Member("IsMe", &ChatsInfo::ChatMessage::IsMe);
    c.Member("Content", &ChatsInfo::ChatMessage::Content);
    c.Member("Time", &ChatsInfo::ChatMessage::Time);
    c.Member("IsSuccess", &ChatsInfo::ChatMessage::IsSuccess);
}

static void DescribeStored(Codec::StoredClass<ChatsInfo::ChatPlayer>& c) {
    c.Name("VelmorGames.TowerDefense.Model.ChatsInfo+ChatPlayer", Codec::MAIN_LIBRARY);
    c.Member("Player", &ChatsInfo::ChatPlayer::Player);
    c.Member("IsNew", &ChatsInfo::ChatPlayer::IsNew);
    c.Member("IsNetLoaded", &ChatsInfo::ChatPlayer::IsNetLoaded);
    c.Member("LastTime", &ChatsInfo::ChatPlayer::LastTime);
    c.Member("Messages", &ChatsInfo::ChatPlayer::Messages);
}

namespace {

constexpr const char* HISTORY_ENDING = ".dat";

// A player's id as a file's name. Ids come from the server and may hold anything: letters, digits, '-' and
// '_' stay, the rest becomes "%2F" and the like.
std::string ToFileName(std::string_view playerId) {
    std::string name;
    for (const char c : playerId) {
        const bool isPlain = (c >= 'a' && c <= 'z') || (c >= 'A' && c <= 'Z') || (c >= '0' && c <= '9') ||
                             c == '-' || c == '_';
        // '%' is escaped too, so different ids never get the same name: "a/b" becomes "a%2Fb", and
        // "a%2Fb" becomes "a%252Fb". The cast keeps bytes above 127 from turning negative where
        // char is signed.
        name += isPlain ? std::string(1, c) : Format("%{0:X2}", static_cast<uint8_t>(c));
    }
    return name;
}

// Equal times keep the order in which they were added. Without messages LastTime stays as it was.
void SortByTime(ChatsInfo::ChatPlayer& player) {
    if (player.Messages.empty()) return;
    std::ranges::stable_sort(player.Messages, {}, &ChatsInfo::ChatMessage::Time);
    player.LastTime = player.Messages.back().Time;
}

// Null when the file can't be read or decoded; callers go on without it, so one broken file
// doesn't keep the others from loading.
ChatsInfo::ChatPlayerPtr ReadHistory(const std::string& path) {
    const std::optional<std::string> bytes = platform::ReadPrivateFile(path);
    if (!bytes) return nullptr;
    try {
        auto player = Codec::ReadStored<ChatsInfo::ChatPlayer>(Codec::AsBytes(*bytes));
        if (player) {
            player->IsNetLoaded = false;  // others may have written since
            return std::make_shared<ChatsInfo::ChatPlayer>(std::move(*player));
        }
    } catch (const Codec::CodecError& error) {
        platform::Log::Warning(Format("chat history {0} skipped: {1}", path, error.what()));
    }
    return nullptr;
}

// Time and side together are the key: with (100, mine) known, a stored (100, mine) is dropped and
// (100, theirs) is added. Added messages are moved out of the given list, so it is spent
// afterwards.
void AddHistory(ChatsInfo::ChatPlayer& player, std::vector<ChatsInfo::ChatMessage>& messages) {
    std::set<std::pair<int64_t, bool>> known;
    for (const ChatsInfo::ChatMessage& message : player.Messages)
        known.emplace(message.Time, message.IsMe);
    for (ChatsInfo::ChatMessage& message : messages) {
        if (known.emplace(message.Time, message.IsMe).second) player.Messages.push_back(std::move(message));
    }
    SortByTime(player);
}

}  // namespace

void ChatsInfo::OnChatMessages(const std::vector<Protocol::ChatMessageItemProto>& protos, bool isLoad) {
    for (const Protocol::ChatMessageItemProto& item : protos) {
        if (!item.Summary) continue;
        const ChatPlayerPtr player = GetChatPlayer(*item.Summary);
        for (const auto& message : item.Messages) {
            const auto known = std::ranges::find(player->Messages, message.SendTime, &ChatMessage::Time);
            if (known != player->Messages.end()) continue;
            player->Messages.push_back({message.IsMe, message.Content, message.SendTime, true});
        }
        SortByTime(*player);
        player->IsNew = !isLoad;
        if (isLoad) {
            player->IsNetLoaded = true;
        } else if (OnReceived.HasListeners() && !player->Messages.empty()) {
            // Counted before the listeners run: one that calls SetRead sets the count anew, and
            // adding after that would leave one too many. It is one for the chat, however many
            // messages came.
            RedDots::Current().AddNewNotice(NewNoticeType::NewChat, 1);
            // A copy, because a listener that adds to this chat may make the vector move its
            // elements.
            OnReceived.Raise(*item.Summary, ChatMessage(player->Messages.back()));
        }
        // After the listeners, so the file also gets an IsNew that they cleared.
        SaveLocalData(*player);
    }
}

ChatsInfo::ChatPlayerPtr ChatsInfo::GetChatPlayer(const Protocol::PlayerSummaryInfoProto& summary) {
    if (const ChatPlayerPtr player = FindChatPlayer(summary.PlayerId)) return player;
    const auto player = std::make_shared<ChatPlayer>();
    player->Player = summary;
    // Until all histories are read, the first save would lose this one.
    if (!m_isLoadedLockData) {
        // Only the messages are taken from the file; the summary stays the one just received.
        if (const ChatPlayerPtr stored = ReadHistory(PathOf(summary.PlayerId)))
            AddHistory(*player, stored->Messages);
    }
    ChatPlayers.insert(ChatPlayers.begin(), player);
    return player;
}

ChatsInfo::ChatPlayerPtr ChatsInfo::FindChatPlayer(std::string_view playerId) const {
    const auto it = std::ranges::find_if(
        ChatPlayers, [=](const ChatPlayerPtr& player) { return player->Player.PlayerId == playerId; });
    return it == ChatPlayers.end() ? nullptr : *it;
}

void ChatsInfo::SetRead(std::string_view playerId) {
    const ChatPlayerPtr player = FindChatPlayer(playerId);
    if (!player) return;
    player->IsNew = false;
    SaveLocalData(*player);
    // Counts chats, not messages, and from scratch: of three unread chats, reading one leaves 2,
    // and reading it again still leaves 2.
    const auto unread = std::ranges::count_if(ChatPlayers, [](const auto& other) { return other->IsNew; });
    RedDots::Current().SetNewNotice(NewNoticeType::NewChat, static_cast<int>(unread));
}

void ChatsInfo::AddMyMessage(std::string_view playerId, std::string content, bool isSuccess, int64_t time) {
    const ChatPlayerPtr player = FindChatPlayer(playerId);
    if (!player) return;
    const ChatMessage message{true, std::move(content), time, isSuccess};
    // The server has told of it already when its answer was lost.
    const auto isSame = [time](const ChatMessage& known) { return known.IsMe && known.Time == time; };
    if (std::ranges::any_of(player->Messages, isSame)) return;
    player->Messages.push_back(message);
    OnReceived.Raise(player->Player, message);
    SaveLocalData(*player);
}

// --- History files: one ChatPlayer each, <data folder>/chats/<own id>/<partner's id>.dat

std::string ChatsInfo::PathOf(std::string_view playerId) {
    return CheckDir() + "/" + ToFileName(playerId) + HISTORY_ENDING;
}

const std::string& ChatsInfo::CheckDir() {
    if (m_dirPath.empty()) {
        // Worked out once and kept, so the player's own id has to be known before the first call.
        m_dirPath = platform::Application::DataFolder() + "/chats/" + ToFileName(Me::Instance()->ID);
        platform::MakePrivateFolder(m_dirPath);
    }
    return m_dirPath;
}

void ChatsInfo::LoadLocalDatas() {
    // Set before reading, so a second call returns at once and GetChatPlayer no longer reads
    // single files.
    if (std::exchange(m_isLoadedLockData, true)) return;
    std::error_code error;
    // With the error code, a folder that can't be opened yields no files instead of an exception.
    for (const auto& file : std::filesystem::directory_iterator(CheckDir(), error)) {
        if (!file.is_regular_file(error) || file.path().extension() != HISTORY_ENDING) continue;
        const ChatPlayerPtr stored = ReadHistory(file.path().string());
        if (!stored) continue;
        // Messages may have come before this load. The record in memory then stays, and what
        // GetChatPlayer took from the same file is dropped as known.
        if (const ChatPlayerPtr player = FindChatPlayer(stored->Player.PlayerId)) {
            AddHistory(*player, stored->Messages);
        } else {
            ChatPlayers.push_back(stored);
        }
    }
    std::ranges::stable_sort(ChatPlayers, std::greater(), &ChatPlayer::LastTime);
}

void ChatsInfo::SaveLocalData(const ChatPlayer& player) {
    const std::string path = PathOf(player.Player.PlayerId);
    const Codec::Bytes bytes = Codec::WriteStored(player);
    const std::string_view content(reinterpret_cast<const char*>(bytes.data()), bytes.size());
    // A failed write is only logged: the messages stay in memory, and the next save of this chat
    // writes them all again.
    if (!platform::WritePrivateFile(path, content)) platform::Log::Warning("chat history not saved: " + path);
}

}  // namespace VelmorGames
