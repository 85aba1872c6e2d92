/*
 * Checks both sides of the link to an SDK. The first test calls a scripted SDK through SdkBridge
 * and sees its answers arrive as handler calls on a Receiver component. The others call the
 * desktop SDK directly and collect its answers as pairs of name and text in m_answers. Some
 * answers are there when Call returns, others need frames to pass, so the tests use Run where the
 * order matters.
 */
#include "platform/sdk/SdkBridge.h"

#include <unistd.h>

#include <cstdlib>
#include <filesystem>
#include <fstream>

#include "Outside.h"
#include "platform/data/JsonValue.h"
#include "platform/object/Scenes.h"
#include "platform/template/Description.h"
#include "platform/ui/Button.h"

using namespace platform;

namespace {

class Receiver : public Component {
public:
    std::vector<std::string> m_heard;
    // Ties the names used by the SDK to methods. A handler may take the text of the answer or,
    // like OnLogout, nothing.
    void Describe(Description& d) override {
        d.Handler("didLoginCallback", &Receiver::OnLogin).Handler("didLogoutCallback", &Receiver::OnLogout);
        d.Handler("didPaymentSuccess", &Receiver::OnPaid);
    }
    void OnLogin(std::string text) { m_heard.push_back(text); }
    void OnLogout() { m_heard.push_back("logout"); }
    void OnPaid(std::string text) { m_heard.push_back("paid " + text); }
};

}  // namespace

class SdkTest : public Outside {};

TEST_F(SdkTest, AnswersComeLaterAsHandlerCalls) {
    Receiver* const receiver = SceneObject::Create("SDK")->Add<Receiver>();
    SdkBridge::SetReceiver(receiver->Object());
    // The SDK answers while Call is still running, but the handler must not be called before the
    // next frame. Hence the check for an empty list right after the call.
    m_sdk->On("login", [&] { m_sdk->Answer("didLoginCallback", "{}"); });
    m_sdk->On("getCountry", "FR");
    m_sdk->Refuse("levelup");

    SdkBridge::Call("login");
    EXPECT_TRUE(receiver->m_heard.empty());
    EXPECT_EQ(SdkBridge::Call("getCountry"), "FR");
    // A method without a scripted result gives nullopt, whereas a refused one throws.
    EXPECT_EQ(SdkBridge::Call("getLanguage"), std::nullopt);
    EXPECT_THROW(SdkBridge::Call("levelup", {5}), SdkError);
    Run(1);
    m_sdk->Answer("didLogoutCallback");
    Run(1);
    EXPECT_EQ(receiver->m_heard, (std::vector<std::string>{"{}", "logout"}));

    m_sdk->Answer("didLoginCallback", "secret");
    // The answer is still on its way when its receiver goes. It ends as a warning, which must not
    // repeat the text, since an answer to a login can hold private data.
    receiver->Object()->Destroy();
    Run(1);
    ASSERT_EQ(m_log.Lines(LogKind::Warning).size(), 1u);
    EXPECT_EQ(m_log.Lines(LogKind::Warning)[0].find("secret"), std::string::npos);
}

class DesktopSdkTest : public SdkTest {
protected:
    DesktopSdkTest() {
        m_desktop->SetAnswer([this](std::string name, std::optional<std::string> text) {
            // "-" marks an answer without text, to tell it from one whose text is empty.
            m_answers.emplace_back(name, text.value_or("-"));
        });
    }
    // The account of the newest answer.
    JsonValue Account() {
        // A login is answered some frames later. Call this only after something that logs in, as
        // it reads whichever answer is newest.
        Run(2);
        EXPECT_EQ(m_answers.back().first, "didLoginCallback");
        return JsonValue::Parse(m_answers.back().second);
    }
    // Raises the click directly, without any pointer input. The chooser must be open and contain
    // the button.
    void Choose(const char* button) {
        Scenes::FindPath("GuestChooser")->FindDeep(button)->Get<Button>()->Clicked.Raise();
    }

    // Declared before m_desktop and so destroyed after it, because the callback given to the SDK
    // writes here.
    std::vector<std::pair<std::string, std::string>> m_answers;
    std::shared_ptr<ISdk> m_desktop = MakeDesktopSdk();
};

TEST_F(DesktopSdkTest, PlaysAShop) {
    // This answer comes within the call, so no frame has to pass, and it carries the first
    // parameter back.
    m_desktop->Call("paymentWithParameters", {"gems60", 1, "data", "0.99", "60 gems", false});
    EXPECT_EQ(m_answers.back(), (std::pair<std::string, std::string>{"didPaymentSuccess", "gems60"}));
    EXPECT_THROW(m_desktop->Call("paymentWithParameters", {}), SdkError);
    EXPECT_THROW(m_desktop->Call("noSuchMethod", {}), SdkError);
}

TEST_F(DesktopSdkTest, KeepsASharedPictureForItsUser) {
    // The process id keeps test runs that go on side by side out of each other's folder.
    const std::string folder = testing::TempDir() + "/pictures-" + std::to_string(getpid());
    setenv("XDG_PICTURES_DIR", folder.c_str(), 1);
    m_desktop->Call("shareTo", {"/9j/AAEC", "friends"});
    EXPECT_EQ(m_answers.back(), (std::pair<std::string, std::string>{"onWxShareByUrlResult", "0"}));
    std::string kept;
    for (const auto& file : std::filesystem::directory_iterator(folder))
        std::getline(std::ifstream(file.path()), kept);
    // The length is given because the bytes contain a zero, where a plain C string would end.
    EXPECT_EQ(kept, std::string("\xFF\xD8\xFF\x00\x01\x02", 6));
    std::filesystem::remove_all(folder);

    m_desktop->Call("shareTo", {"no picture!", "friends"});
    EXPECT_EQ(m_answers.back().second, "1");
    unsetenv("XDG_PICTURES_DIR");
}

TEST_F(DesktopSdkTest, LeadsBackToEarlierGuests) {
    m_desktop->Call("login", {});
    const int64_t first = Account()["gss_uid"].AsInt();
    // Stores the role with the guest who is logged in now. It is what the chooser's answer brings
    // back as "Ada" below.
    m_desktop->Call("onLoginWithServer",
                    {"10001", "10001", "id", "Ada", 7, false, "", R"({"role_name":"Ada","role_level":7})"});
    m_desktop->Call("createNewGameAccount", {});
    EXPECT_NE(first, Account()["gss_uid"].AsInt());

    // Whoever is asked isn't logged in before the answer.
    const size_t count = m_answers.size();
    // This login is still waiting when the next call opens the chooser, which must cancel it: the
    // count of answers stays the same until a guest is chosen.
    m_desktop->Call("createNewGameAccount", {});
    m_desktop->Call("pullUpSwitchLoginView", {});
    Run(2);
    EXPECT_EQ(m_answers.size(), count);
    Choose("guest0");
    const JsonValue back = Account();
    EXPECT_EQ(first, back["gss_uid"].AsInt());
    EXPECT_EQ("Ada", back["data"].Items().at(0)["role_info"]["role_name"].AsText());

    m_desktop->Call("pullUpSwitchLoginView", {});
    Choose("close");
    EXPECT_EQ(m_answers.back().first, "didLoginFailed");
}

TEST_F(DesktopSdkTest, LinksBelongToAGuestAndLeadToThem) {
    const auto isLinked = [this] {
        // A linked account is answered within the call and a missing one not at all, so the list
        // is emptied first and silence means no.
        m_answers.clear();
        m_desktop->Call("getThirdBindInfo", {"facebook"});
        return !m_answers.empty();
    };
    m_desktop->Call("login", {});
    const int64_t first = Account()["gss_uid"].AsInt();
    m_desktop->Call("bindThirdAccount", {"facebook"});
    EXPECT_TRUE(isLinked());
    m_desktop->Call("createNewGameAccount", {});
    EXPECT_NE(first, Account()["gss_uid"].AsInt());
    EXPECT_FALSE(isLinked());
    m_desktop->Call("switchThirdAccount", {"google"});  // nobody has that one, so the user is asked
    Choose("close");
    EXPECT_EQ(m_answers.back().first, "didLoginFailed");
    // The link leads straight to the first guest, with no chooser in between, although another
    // guest was created since.
    m_desktop->Call("switchThirdAccount", {"facebook"});
    EXPECT_EQ(first, Account()["gss_uid"].AsInt());
    EXPECT_TRUE(isLinked());
}

TEST_F(DesktopSdkTest, RemembersTheGuestsOfASecondGame) {
    // A second store over the same files plays the other game. It saves after the fixture has made
    // m_desktop, so the test relies on the guests being read later than that.
    KeyValueStore other(m_files);
    other.Set("DesktopGuests",
              std::string(R"([{"number":1,"roles":[{"role_info":{"role_name":"Ben","role_level":3}}]}])"));
    other.Save();
    m_desktop->Call("onLoginWithServer",
                    {"10001", "10001", "id", "Ada", 7, false, "", R"({"role_name":"Ada","role_level":7})"});
    m_desktop->Call("pullUpSwitchLoginView", {});
    // Only the presence of the buttons is checked, not which guest stands behind which.
    for (const char* const guest : {"guest0", "guest1", "guest2"})
        EXPECT_NE(nullptr, Scenes::FindPath("GuestChooser")->FindDeep(guest)) << guest;
}
