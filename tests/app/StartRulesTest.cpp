/*
 * Pins down the decisions that fall before the game proper is entered: whether an installed
 * version is too old, which servers a player already has a role on, how servers are spread over
 * tabs, how bulletin text is split and which patches are accepted. The rules are called directly,
 * without any screen. The test of the server records also sets up a TestPlatform, because those
 * records live in the platform's store and are read back from there.
 */
#include <gmock/gmock.h>

#include "app/start/ApplicationInfo.h"
#include "app/start/Bulletins.h"
#include "app/start/HotFix.h"
#include "app/start/PlayerPrefsX.h"
#include "app/start/ServerListRules.h"
#include "codec/Base64.h"
#include "platform/data/FormatError.h"
#include "platform/store/Store.h"
#include "support/TestPlatform.h"

namespace VelmorGames {
namespace {

using testing::ElementsAre;
using testing::IsEmpty;

TEST(StartRules, ANewApplicationIsNeededWhenTheFirstThreeNumbersAreBehind) {
    constexpr struct {
        const char *m_installed, *m_newest;
        bool m_expected;
    } CASES[] = {
        {"0.1.1.0", "0.1.2.0", true},   {"0.1.1.0", "0.1.1.7", false},   {"0.1.1.9", "0.1.1.0", false},
        {"0.255.9.0", "1.0.0.0", true}, {"200.0.0.0", "9.9.9.9", false}, {"0.1.1.0", "newest", false},
        {"0.1.1.0", "", false},
    };
    for (const auto& c : CASES)
        EXPECT_EQ(c.m_expected, NeedsNewApplication(c.m_installed, c.m_newest)) << c.m_newest;

    ApplicationInfo info;
    info.lastVersion = "0.1.2.0";
    // The placeholder stands here twice because both places must be filled, not just the first.
    info.updateURL = "http://cdn/$version/linux/$version";
    EXPECT_EQ("http://cdn/0.1.2.0/linux/0.1.2.0", info.UpdateAddress());
}

TEST(StartRules, ServersWithARoleAreKept) {
    test::TestPlatform platform;
    // The angle brackets, the ampersand and the Chinese characters in the name must come back
    // unchanged from the stored form.
    const ServerRecord ada{.ReamlId = 3,
                           .RoleName = "<Ada> & 朋友",
                           .LastLoginTime = "2021-03-01 09:00:00",
                           .IconHeroid = 101001,
                           .Level = 12};
    const ServerRecord nobody{.ReamlId = 4};
    PlayerPrefsX::SaveServerRecords({ada, nobody});
    EXPECT_THAT(PlayerPrefsX::GetServerRecords(), ElementsAre(ada, nobody));

    ServerRecord older = ada;
    older.Level = 13;
    // Records are matched by ReamlId. Realm 3 is known, so its record is replaced where it stands,
    // while realm 5 is new and goes to the end.
    PlayerPrefsX::AddOrUpdate(older);
    PlayerPrefsX::AddOrUpdate({.ReamlId = 5});
    EXPECT_THAT(PlayerPrefsX::GetServerRecords(), ElementsAre(older, nobody, ServerRecord{.ReamlId = 5}));

    // As others have written it: with what their buffer held behind the document.
    Codec::Bytes bytes = Codec::FromBase64(platform::Store::GetText(PlayerPrefsX::PREFS_MY_SERVERS));
    // The 100 extra bytes are zeros. The reader has to stop at the end of the document and still
    // find its three records.
    bytes.resize(bytes.size() + 100);
    platform::Store::SetText(PlayerPrefsX::PREFS_MY_SERVERS, Codec::ToBase64(bytes));
    EXPECT_EQ(3u, PlayerPrefsX::GetServerRecords().size());

    for (const char* const garbage : {"no base64!", "AAAA", "PGE+", ""}) {
        platform::Store::SetText(PlayerPrefsX::PREFS_MY_SERVERS, garbage);
        EXPECT_THAT(PlayerPrefsX::GetServerRecords(), IsEmpty()) << garbage;
    }
}

TEST(StartRules, ATabListsItsOwnServersThoseWithARoleFirst) {
    const ServerInfo servers[] = {{.id = 1, .realmId = 11},
                                  {.continent = "Asia", .id = 2, .realmId = 12},
                                  {.continent = "worldwide", .id = 3, .realmId = 13},
                                  {.id = 4, .realmId = 14}};
    const std::vector<const ServerInfo*> all = {&servers[0], &servers[1], &servers[2], &servers[3]};
    // Realm 11 has two records. The first has no level and the second has 9, so a 0 in the last
    // check proves that the first was taken.
    const std::vector<ServerRecord> records = {{.ReamlId = 11, .LastLoginTime = "2021-03-01"},
                                               {.ReamlId = 11, .Level = 9}};
    const auto idsOf = [&](const char* tab) {
        std::vector<int> ids;
        for (const ServerRow& row : RowsOf(tab, all, records))
            ids.push_back(row.Server->id);
        return ids;
    };
    // A server without a continent counts as "Worldwide". The list of continents keeps differing
    // spellings apart, but choosing a tab ignores case and the "Toggle" in front, so servers 1, 4
    // and 3 share one tab.
    EXPECT_THAT(Continents(all), ElementsAre("Worldwide", "Asia", "worldwide"));
    EXPECT_THAT(idsOf("ToggleWorldwide"), ElementsAre(1, 4, 3));
    EXPECT_THAT(idsOf("asia"), ElementsAre(2));
    EXPECT_EQ(0, RowsOf("Worldwide", all, records)[0].Record->Level) << "the first record of a realm counts";
}

TEST(StartRules, ABulletinsEntriesHaveATitleAndAContent) {
    // An ampersand parts the entries and a hash parts title from content. "B#b#more" loses its
    // third piece, "C" has no content and is dropped, and a bulletin without a message still keeps
    // its place as an empty list.
    EXPECT_THAT(ReadBulletins(R"({"bulletins":[{"message":"A#a&B#b#more&C"},{"title":"no message"}]})"),
                ElementsAre(ElementsAre(BulletinEntry{"A", "a"}, BulletinEntry{"B", "b"}), IsEmpty()));
    for (const char* const garbage : {"", "[]", "{}", R"({"bulletins":5})"})
        EXPECT_THROW(ReadBulletins(garbage), platform::FormatError) << garbage;
}

TEST(StartRules, OnlySignedPatchesCount) {
    // The second example of RFC 8032, section 7.1: one byte, 0x72.
    const auto bytes = [](std::string_view hex) {
        Codec::Bytes result;
        for (size_t i = 0; i < hex.size(); i += 2)
            result.push_back(uint8_t(std::stoi(std::string(hex.substr(i, 2)), nullptr, 16)));
        return result;
    };
    const Codec::Bytes key = bytes("3d4017c3e843895a92b70aa74d1b7ebc9c982ccf2ec4968cc0cd55f12af4660c");
    // The first 64 bytes are the signature and the rest is the body, here the single byte 0x72,
    // which is what a good patch returns.
    Codec::Bytes patch = bytes(
        "92a009a9f0d4cab8720e820b5f642540a2b27b5416503f8fb3762223ebdb69da"
        "085ac1e43e15996e458f3613d0f11d8c387b2eaeb4302aeeb00d291612bb0c0072");
    EXPECT_EQ(1u, VerifiedPatch(patch, key).size());
    EXPECT_TRUE(VerifiedPatch(patch, {}).empty()) << "no key";
    EXPECT_TRUE(VerifiedPatch(Codec::ByteView(patch).first(64), key).empty()) << "no body";
    // One flipped bit turns the body into 0x73, which the signature no longer covers.
    patch.back() ^= 1;
    EXPECT_TRUE(VerifiedPatch(patch, key).empty());
}

}  // namespace
}  // namespace VelmorGames
