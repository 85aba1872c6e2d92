/*
 * Follows chat histories from the message that comes in to the file on disk and back. Incoming
 * messages are merged into one list for each partner and written to a file named after that
 * partner, and LoadLocalDatas merges the files into memory again. LogIn throws the shared player
 * away and makes a new one while the files stay, which is how the tests play a restart. The last
 * test puts damaged content in such a file and counts the partners that loading still finds.
 */
#include <gmock/gmock.h>

#include <filesystem>
#include <fstream>

#include "ModelTest.h"
#include "codec/StoredObject.h"
#include "platform/store/PrivateFile.h"

namespace VelmorGames {
namespace {

using platform::Subscription;
using testing::ElementsAre;
using testing::IsEmpty;
using testing::SizeIs;

class Chats : public ModelTest {
protected:
    Chats() { LogIn(); }
    // The files outlast the player object, so without this a later test would load the partners of
    // an earlier one.
    ~Chats() override { std::filesystem::remove_all(Folder()); }

    static std::string Folder() { return platform::Application::DataFolder() + "/chats"; }
    static ChatsInfo& Info() { return Me::Instance()->ChatsInfo; }
    static void LogIn() {
        Me::Destroy();
        Me::Instance()->ID = "me";
    }
    static void Receive(const char* player, std::vector<int64_t> times, bool isLoad = false) {
        Protocol::ChatMessageItemProto item{
            .Summary = {{.PlayerId = player, .GuildInfo = {{.Name = "Lanes"}}}}};
        for (const int64_t time : times)
            item.Messages.push_back({.Content = "at " + std::to_string(time), .SendTime = time});
        Info().OnChatMessages({item}, isLoad);
    }
    static std::vector<std::string> Partners() {
        std::vector<std::string> partners;
        for (const ChatsInfo::ChatPlayerPtr& player : Info().ChatPlayers)
            partners.push_back(player->Player.PlayerId);
        return partners;
    }
    static std::vector<int64_t> TimesOf(size_t partner) {
        std::vector<int64_t> times;
        for (const ChatsInfo::ChatMessage& message : Info().ChatPlayers.at(partner)->Messages)
            times.push_back(message.Time);
        return times;
    }
};

TEST_F(Chats, CollectMessages) {
    Receive("ann", {30, 10});
    EXPECT_TRUE(m_announced.m_redDots.empty()) << "nobody has opened the chat";
    std::vector<std::string> heard;
    const Subscription open = Info().OnReceived.Subscribe([&](const auto& player, const auto& message) {
        heard.push_back(player.PlayerId + " " + message.Content);
    });
    Receive("bob", {40});
    // The 30 is known already and isn't added twice. The batch is told once, with its newest
    // message, so "ann at 20" isn't heard.
    Receive("ann", {20, 30});
    EXPECT_THAT(Partners(), ElementsAre("bob", "ann"));
    EXPECT_THAT(TimesOf(1), ElementsAre(10, 20, 30));
    // Counts partners with something unread, not messages.
    EXPECT_EQ(m_announced.m_redDots[NewNoticeType::NewChat], 2);

    Info().SetRead("ann");
    EXPECT_EQ(m_announced.m_redDots[NewNoticeType::NewChat], 1);
    // Its time, 5, lies before the others, yet it is put at the end and doesn't pull LastTime
    // back. A message to somebody without a history is dropped and not told.
    Info().AddMyMessage("ann", "mine", true, 5);
    Info().AddMyMessage("stranger", "lost", true, 6);
    EXPECT_THAT(TimesOf(1), ElementsAre(10, 20, 30, 5)) << "stays at the end";
    EXPECT_EQ(Info().ChatPlayers[1]->LastTime, 30);
    EXPECT_THAT(heard, ElementsAre("bob at 40", "ann at 30", "ann mine"));
}

TEST_F(Chats, SurviveARestart) {
    Receive("ann", {10, 20});
    Receive("../../etc/ann", {50});
    Info().AddMyMessage("ann", "schön", false, 10);
    Receive("../../etc/ann", {50}, true);
    // Nothing is saved by hand before this: the histories have been written as the messages came
    // in.
    LogIn();
    // These arrive before the file is read, so loading has to merge: the 20 that both hold is kept
    // once, while the two different messages at 10 both stay.
    Receive("ann", {20, 30}, true);
    Info().LoadLocalDatas();
    EXPECT_FALSE(Info().ChatPlayers[0]->IsNetLoaded) << "once for each login";
    EXPECT_THAT(Partners(), ElementsAre("../../etc/ann", "ann"));
    EXPECT_THAT(TimesOf(1), ElementsAre(10, 10, 20, 30)) << "both sides may write at the same time";
    EXPECT_EQ(Info().ChatPlayers[0]->Player.GuildInfo->Name, "Lanes");

    std::vector<std::string> files;
    for (const auto& file : std::filesystem::recursive_directory_iterator(Folder())) {
        if (file.is_regular_file()) files.push_back(file.path().string().substr(Folder().size()));
    }
    // Dots and slashes in a partner's id are encoded, so the id stays one file name within the
    // folder of "me". The real id comes back on loading.
    EXPECT_THAT(files, testing::UnorderedElementsAre("/me/ann.dat", "/me/%2E%2E%2F%2E%2E%2Fetc%2Fann.dat"));

    std::filesystem::remove_all(Folder());
    Info().LoadLocalDatas();
    EXPECT_THAT(Partners(), SizeIs(2)) << "read once";
}

TEST_F(Chats, SkipDamagedHistories) {
    Receive("ann", {10, 20});
    const std::string path = Folder() + "/me/ann.dat";
    const std::string sound = *platform::ReadPrivateFile(path);
    // The stream is a temporary and closes at the end of its statement, so the content is on disk
    // before it is loaded. A new login is needed each time because a login reads the files once.
    const auto load = [&](const std::string& content) {
        std::filesystem::remove(path);  // writing over a file waits for the disk
        std::ofstream(path, std::ios::binary) << content;
        LogIn();
        Info().LoadLocalDatas();
        return Partners().size();
    };
    EXPECT_EQ(load(sound + "more"), 1u) << "what follows the record is ignored";
    // Starts with an empty file and stops short of the full length, so a cut record is expected to
    // give no partner at all.
    for (size_t length = 0; length < sound.size(); length += 7)
        EXPECT_EQ(load(sound.substr(0, length)), 0u) << length;

    // No byte may bring the game down, and an object of another class is no chat.
    for (size_t i = 0; i < sound.size(); i += 3) {
        std::string damaged = sound;
        // Flips the highest and the lowest bit, so the byte surely changes. Damage within a text
        // may go unnoticed, which is why one partner is allowed as well as none.
        damaged[i] = static_cast<char>(damaged[i] ^ 0x81);
        EXPECT_LE(load(damaged), 1u);
    }
    const Codec::Bytes other = Codec::WriteStored(Protocol::HeroSummaryInfoProto{.HeroId = 1});
    EXPECT_EQ(load({other.begin(), other.end()}), 0u);
}

}  // namespace
}  // namespace VelmorGames
