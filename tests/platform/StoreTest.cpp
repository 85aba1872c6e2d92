/*
 * Checks that settings, the device's id and secret keys outlive the store that wrote them. The
 * fixture gives a test a fresh folder and removes it afterwards. The tests mostly write through
 * one store, open another on the same folder and compare, so the values have gone through the
 * disk. In between they cut a file short, put a link in its place or let a second store save.
 */
#include "platform/app/Application.h"
#include "platform/store/Store.h"

#include <gtest/gtest.h>
#include <sys/stat.h>

#include <cmath>
#include <cstdlib>
#include <filesystem>
#include <fstream>

#include "platform/store/PrivateFile.h"

using namespace platform;

namespace {

class StoreOnDisk : public testing::Test {
protected:
    void SetUp() override {
        // mkdtemp writes the real name over the six X, so it needs the string's own writable
        // buffer.
        std::string folder = testing::TempDir() + "store.XXXXXX";
        ASSERT_NE(mkdtemp(folder.data()), nullptr);
        m_top = folder;
        m_folder = folder + "/made/on/demand";
    }
    void TearDown() override { std::filesystem::remove_all(m_top); }

    KeyValueStore OpenStore() const { return KeyValueStore(MakeStoreFolder(m_folder)); }

    // A path that can't be examined gives 0, which differs from both expected modes, so a missing
    // file fails the check.
    static unsigned AccessOf(const std::string& path) {
        struct stat info{};
        return stat(path.c_str(), &info) == 0 ? info.st_mode & 0777 : 0;
    }

    std::string m_top, m_folder;
};

}  // namespace

TEST_F(StoreOnDisk, KeepsValuesWithTheirTypes) {
    {
        KeyValueStore store = OpenStore();
        store.Set("speed", 3);
        store.Set("volume", 1.0f);
        // A tenth has no exact binary form, yet it is compared exactly below: the file must carry
        // enough digits.
        store.Set("tenth", 0.1f);
        store.Set("name", std::string("Löwe \"1\""));
        // JSON has no way to write NaN; Save must succeed all the same.
        store.Set("broken", std::nanf(""));
        store.Set("gone", 1);
        store.Delete("gone");
        EXPECT_TRUE(store.Save());
    }
    const KeyValueStore store = OpenStore();
    EXPECT_EQ(store.Get("speed", 0), 3);
    EXPECT_EQ(store.Get("volume", 0.0f), 1.0f);
    EXPECT_EQ(store.Get("tenth", 0.0f), 0.1f);
    EXPECT_EQ(store.Get("name", std::string()), "Löwe \"1\"");
    EXPECT_EQ(store.Get("volume", 7), 7) << "another type reads as the default";
    EXPECT_FALSE(store.Has("gone"));
    EXPECT_EQ(AccessOf(m_folder), 0700u);
    EXPECT_EQ(AccessOf(m_folder + "/store.json"), 0600u);
}

TEST_F(StoreOnDisk, TwoGamesLeaveEachOtherTheirSettings) {
    // Both open before either saves, so neither has read the other's values. The second save must
    // keep "speed"; the third must keep "name" and still take out "gone", which is in the file by
    // then.
    KeyValueStore first = OpenStore(), second = OpenStore();
    first.Set("speed", 3);
    first.Set("gone", 1);
    EXPECT_TRUE(first.Save());
    second.Set("name", std::string("Ada"));
    EXPECT_TRUE(second.Save());
    first.Delete("gone");
    EXPECT_TRUE(first.Save());
    const KeyValueStore store = OpenStore();
    EXPECT_EQ(store.Get("speed", 0), 3);
    EXPECT_EQ(store.Get("name", std::string()), "Ada");
    EXPECT_FALSE(store.Has("gone"));
}

TEST_F(StoreOnDisk, TheDeviceKeepsItsIdWhateverHappens) {
    const std::string before = std::getenv("XDG_DATA_HOME") ? std::getenv("XDG_DATA_HOME") : "";
    const auto read = [] {
        Application::ReadDevice();
        return Application::DeviceId();
    };
    setenv("XDG_DATA_HOME", m_top.c_str(), 1);
    const std::string id = read();
    EXPECT_EQ(read(), id);

    // No room at first: it is stored as soon as there is some.
    const std::string file = Application::DataFolder() + "/device-id";
    std::filesystem::remove(file);
    // A folder under the file's name keeps the new id from being written, so for now it lives in
    // memory alone.
    std::filesystem::create_directory(file);
    const std::string late = read();
    EXPECT_NE(late, id);
    std::filesystem::remove(file);
    Store::Save();
    EXPECT_EQ(read(), late);
    before.empty() ? unsetenv("XDG_DATA_HOME") : setenv("XDG_DATA_HOME", before.c_str(), 1);
}

TEST_F(StoreOnDisk, SetsADamagedFileAsideAndGoesOn) {
    MakePrivateFolder(m_folder);
    // The unnamed stream closes at the end of this statement, so the cut text is on disk before
    // the store opens.
    std::ofstream(m_folder + "/store.json") << "{\"speed\": 3, \"na";
    KeyValueStore store = OpenStore();
    EXPECT_FALSE(store.Has("speed"));
    EXPECT_EQ(ReadPrivateFile(m_folder + "/store.json.damaged"), "{\"speed\": 3, \"na");
    store.Set("speed", 2);
    EXPECT_TRUE(store.Save());
    EXPECT_EQ(OpenStore().Get("speed", 0), 2);
}

TEST_F(StoreOnDisk, NeverWritesOverAFileItCouldNotRead) {
    MakePrivateFolder(m_folder);
    std::ofstream(m_folder + "/elsewhere.json") << "{\"speed\": 3}";
    // The link's target holds valid JSON, so it is the link itself that gets set aside, not bad
    // content.
    std::filesystem::create_symlink("elsewhere.json", m_folder + "/store.json");
    KeyValueStore store = OpenStore();
    store.Set("speed", 2);
    EXPECT_TRUE(store.Save());
    EXPECT_TRUE(std::filesystem::is_symlink(m_folder + "/store.json.damaged"));
}

TEST_F(StoreOnDisk, KeepsEverythingWhenItsFileIsDamagedWhileTheGameRuns) {
    KeyValueStore store = OpenStore();
    store.Set("name", std::string("Ada"));
    EXPECT_TRUE(store.Save());
    std::ofstream(m_folder + "/store.json") << "{\"na";
    store.Set("speed", 2);
    EXPECT_TRUE(store.Save());
    EXPECT_EQ(OpenStore().Get("name", std::string()), "Ada");
}

TEST_F(StoreOnDisk, SecretKeysAreMadeOnceAndStayPrivate) {
    const std::vector<uint8_t> key = OpenStore().SecretKey("real-name");
    EXPECT_EQ(key.size(), 32u);
    EXPECT_EQ(OpenStore().SecretKey("real-name"), key);
    EXPECT_NE(OpenStore().SecretKey("other"), key);
    EXPECT_EQ(AccessOf(m_folder + "/keys/real-name"), 0600u);
    EXPECT_THROW(OpenStore().SecretKey("../store.json"), std::invalid_argument);

    // Five bytes instead of 32: a key of the wrong length is replaced, and the new one is then
    // kept.
    std::ofstream(m_folder + "/keys/real-name") << "short";
    const std::vector<uint8_t> renewed = OpenStore().SecretKey("real-name");
    EXPECT_EQ(renewed.size(), 32u);
    EXPECT_EQ(OpenStore().SecretKey("real-name"), renewed);
}
