#include <charconv>
#include <functional>
#include <map>

#include "platform/app/Application.h"
#include "platform/data/JsonValue.h"
#include "platform/sdk/SdkBridge.h"
#include "platform/store/Store.h"

namespace platform {
namespace {

constexpr const char* GUEST_NUMBER_KEY = "DesktopGuest";  // counts the guest accounts made on this machine

std::string TextOf(const SdkArguments& arguments, size_t index) {
    const std::string* const text =
        index < arguments.size() ? std::get_if<std::string>(&arguments[index]) : nullptr;
    if (!text) throw SdkError("argument " + std::to_string(index) + " is missing or no text");
    return *text;
}

// A guest account that needs no password, and a shop in which every purchase succeeds. Outside
// accounts can be bound and unbound; names and numbers given for the real-name check are all accepted.
class DesktopSdk : public ISdk {
public:
    DesktopSdk() {
        using Arguments = const SdkArguments&;
        const auto returnText = [](std::string text) {
            return [text](Arguments) { return std::optional(text); };
        };
        const auto answer = [this](const char* handler) {
            return [this, handler](Arguments) { return Answer(handler); };
        };
        const auto accept = [](Arguments) { return std::optional<std::string>(); };

        m_methods["login"] = [this](Arguments) { return Answer("didLoginCallback", LoginResult()); };
        m_methods["pullUpSwitchLoginView"] = m_methods["login"];
        m_methods["createNewGameAccount"] = [this](Arguments) {
            Store::SetInt(GUEST_NUMBER_KEY, Store::GetInt(GUEST_NUMBER_KEY) + 1);
            Store::Save();
            return Answer("didLoginCallback", LoginResult());
        };
        m_methods["logout"] = answer("didLogoutCallback");
        m_methods["paymentWithParameters"] = [this](Arguments arguments) {
            return Answer("didPaymentSuccess", TextOf(arguments, 0));
        };
        m_methods["getGoodsLocalInfo"] = [this](Arguments) {
            return Answer("OnGetGoodsLocalInfoCallback", R"({"currency":"USD","symbol":"$"})");
        };
        m_methods["getBulletinList"] = answer("onGetBulletinFailed");  // there are none
        m_methods["bindThirdAccount"] = [this](Arguments arguments) {
            m_bound[TextOf(arguments, 0)] = "Guest";
            return Answer("OnAccountBindCallback", "1");
        };
        m_methods["unbindThirdAccount"] = [this](Arguments arguments) {
            m_bound.erase(TextOf(arguments, 0));
            return Answer("OnAccountUnbindCallback", "1");
        };
        m_methods["switchThirdAccount"] = [this](Arguments) {
            return Answer("didLoginCallback", LoginResult());
        };
        m_methods["getThirdBindInfo"] = [this](Arguments arguments) {
            const auto account = m_bound.find(TextOf(arguments, 0));
            if (account == m_bound.end()) return std::optional<std::string>();
            return Answer("ThirdBindResult", account->first + "," + account->second);
        };
        m_methods["bindRealName"] = accept;
        m_methods["authRealName"] = [this](Arguments) { return Answer("OnAuthRealNameCallback", "0"); };
        m_methods["shareTo"] = [this](Arguments) { return Answer("onWxShareByUrlResult", "0"); };
        for (const char* const report : {"onLoginWithServer", "onSetServerId", "createRolePush", "rolePush",
                                         "levelup", "uploadLog", "uploadCustomLog"}) {
            m_methods[report] = accept;
        }

        m_methods["getDeviceId"] = [](Arguments) { return std::optional(Application::DeviceId()); };
        m_methods["getDeviceModelName"] = [](Arguments) { return std::optional(Application::DeviceModel()); };
        m_methods["getSystemVersion"] = returnText("Linux");
        m_methods["getPlatformId"] = returnText("1");
        m_methods["getChannelId"] = returnText("1");
        m_methods["getLanguage"] = returnText("en");
        m_methods["getCountry"] = returnText("US");
        m_methods["getNetWork"] = returnText("wifi");
        m_methods["getInviteCode"] = returnText("");
    }

    std::optional<std::string> Call(std::string_view method, const SdkArguments& arguments) override {
        const auto it = m_methods.find(method);
        if (it == m_methods.end()) throw SdkError("unknown method " + std::string(method));
        return it->second(arguments);
    }
    void SetAnswer(ISdk::Answer answer) override { m_answer = std::move(answer); }

private:
    std::optional<std::string> Answer(const char* handler, std::optional<std::string> text = std::nullopt) {
        if (m_answer) m_answer(handler, std::move(text));
        return std::nullopt;
    }

    // The account follows from the device, so that the same player comes back after a restart.
    static std::string LoginResult() {
        uint32_t device = 0;
        const std::string& id = Application::DeviceId();
        std::from_chars(id.data(), id.data() + std::min<size_t>(id.size(), 6), device, 16);
        const int guest =
            static_cast<int>(1'000'000 + device % 1'000'000 * 100) + Store::GetInt(GUEST_NUMBER_KEY) % 100;

        JsonValue details;
        details.Set("pay_amount", 0);
        details.Set("channel", "guest");
        details.Set("is_activation", true);
        details.Set("third_uid", "");
        details.Set("userip", "127.0.0.1");
        details.Set("kf", "");
        JsonValue result;
        result.Set("data", JsonValue::FromArray({}));
        result.Set("data1", std::move(details));
        result.Set("data2", "");
        result.Set("gss_uid", guest);
        result.Set("message", "");
        result.Set("signature", "guest-" + std::to_string(guest));
        result.Set("status", 0);
        result.Set("ts", Application::UtcTimeMs() / 1000);
        return result.Write();
    }

    std::map<std::string, std::function<std::optional<std::string>(const SdkArguments&)>, std::less<>>
        m_methods;
    std::map<std::string, std::string> m_bound;
    ISdk::Answer m_answer;
};

}  // namespace

std::shared_ptr<ISdk> MakeDesktopSdk() {
    return std::make_shared<DesktopSdk>();
}

}  // namespace platform
