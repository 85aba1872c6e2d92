#include "platform/sdk/SdkBridge.h"

#include "Outside.h"
#include "platform/data/JsonValue.h"
#include "platform/template/Description.h"

using namespace platform;

namespace {

class Receiver : public Component {
public:
    std::vector<std::string> m_heard;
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
    m_sdk->On("login", [&] { m_sdk->Answer("didLoginCallback", "{}"); });
    m_sdk->On("getCountry", "FR");
    m_sdk->Refuse("levelup");

    SdkBridge::Call("login");
    EXPECT_TRUE(receiver->m_heard.empty());
    EXPECT_EQ(SdkBridge::Call("getCountry"), "FR");
    EXPECT_EQ(SdkBridge::Call("getLanguage"), std::nullopt);
    EXPECT_THROW(SdkBridge::Call("levelup", {5}), SdkError);
    Run(1);
    m_sdk->Answer("didLogoutCallback");
    Run(1);
    EXPECT_EQ(receiver->m_heard, (std::vector<std::string>{"{}", "logout"}));

    m_sdk->Answer("didLoginCallback", "secret");
    receiver->Object()->Destroy();
    Run(1);
    ASSERT_EQ(m_log.Lines(LogKind::Warning).size(), 1u);
    EXPECT_EQ(m_log.Lines(LogKind::Warning)[0].find("secret"), std::string::npos);
}

TEST_F(SdkTest, TheDesktopPlaysAGuestAndAShop) {
    const std::shared_ptr<ISdk> sdk = MakeDesktopSdk();
    std::vector<std::pair<std::string, std::string>> answers;
    sdk->SetAnswer([&](std::string name, std::optional<std::string> text) {
        answers.emplace_back(name, text.value_or("-"));
    });
    sdk->Call("login", {});
    sdk->Call("login", {});
    sdk->Call("createNewGameAccount", {});
    sdk->Call("paymentWithParameters", {"gems60", 1, "data", "0.99", "60 gems", false});
    ASSERT_EQ(answers.size(), 4u);
    const auto guest = [&](int i) {
        return JsonValue::Parse(answers[static_cast<size_t>(i)].second)["gss_uid"].AsInt();
    };
    EXPECT_EQ(guest(0), guest(1));
    EXPECT_NE(guest(0), guest(2));
    EXPECT_EQ(answers[3], (std::pair<std::string, std::string>{"didPaymentSuccess", "gems60"}));
    EXPECT_THROW(sdk->Call("paymentWithParameters", {}), SdkError);
    EXPECT_THROW(sdk->Call("noSuchMethod", {}), SdkError);
}
