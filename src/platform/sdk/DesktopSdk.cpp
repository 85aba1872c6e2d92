#include <charconv>
#include <cstdio>
#include <cstdlib>
#include <filesystem>
#include <fstream>
#include <functional>
#include <map>

#include "platform/app/Application.h"
#include "platform/data/JsonValue.h"
#include "platform/local/Localisation.h"
#include "platform/rx/Timers.h"
#include "platform/sdk/GuestChooser.h"
#include "platform/sdk/SdkBridge.h"
#include "platform/store/Store.h"

namespace platform {
namespace {

constexpr const char* GUEST_NUMBER_KEY = "DesktopGuest";  // who is logged in
// [{"number": 1, "roles": […], "links": {"facebook": true}}]: the guest accounts of this machine, the last one to play
// first, with their roles as a login tells them.
constexpr const char* GUESTS_KEY = "DesktopGuests";
constexpr int MOST_GUESTS = 100;

std::string TextOf(const SdkArguments& arguments, size_t index) {
    const std::string* const text =
        index < arguments.size() ? std::get_if<std::string>(&arguments[index]) : nullptr;
    if (!text) throw SdkError("argument " + std::to_string(index) + " is missing or no text");
    return *text;
}

// "" for anything else than Base64.
std::string FromBase64(std::string_view text) {
    constexpr std::string_view DIGITS = "ABCDEFGHIJKLMNOPQRSTUVWXYZabcdefghijklmnopqrstuvwxyz0123456789+/";
    std::string bytes;
    uint32_t bits = 0;
    int count = 0;
    for (const char c : text.substr(0, text.find('='))) {
        const size_t digit = DIGITS.find(c);
        if (digit == std::string_view::npos) return "";
        bits = bits << 6 | static_cast<uint32_t>(digit);
        if ((count += 6) < 8) continue;
        count -= 8;
        bytes += static_cast<char>(bits >> count);
    }
    return bytes;
}

// As the desktop names it: XDG_PICTURES_DIR="$HOME/Pictures".
std::filesystem::path PicturesFolder() {
    const auto variable = [](const char* name) {
        const char* const value = std::getenv(name);
        return std::string(value ? value : "");
    };
    const std::string home = variable("HOME"), settings = variable("XDG_CONFIG_HOME");
    std::string folder = variable("XDG_PICTURES_DIR");
    std::ifstream names((settings.empty() ? home + "/.config" : settings) + "/user-dirs.dirs");
    constexpr std::string_view KEY = "XDG_PICTURES_DIR=\"", HOME = "$HOME";
    for (std::string line; folder.empty() && std::getline(names, line);) {
        if (line.starts_with(KEY)) folder = line.substr(KEY.size(), line.rfind('"') - KEY.size());
    }
    if (folder.starts_with(HOME)) folder = home + folder.substr(HOME.size());
    return folder.empty() ? home + "/Pictures" : folder;
}

bool SavePicture(const std::string& jpeg) {
    if (jpeg.empty()) return false;
    const DateTime now = Application::LocalTime();
    char name[64];
    std::snprintf(name, sizeof name, "Wickhold %04d-%02d-%02d %02d-%02d-%02d.jpg", now.m_year, now.m_month,
                  now.m_day, now.m_hour, now.m_minute, now.m_second);
    std::error_code failure;
    std::filesystem::create_directories(PicturesFolder(), failure);
    std::ofstream file(PicturesFolder() / name, std::ios::binary);
    file << jpeg;
    return static_cast<bool>(file.flush());
}

// Guest accounts that need no password, and a shop in which every purchase succeeds. Outside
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
        m_methods["createNewGameAccount"] = [this](Arguments) {
            LogIn(NewGuest());
            return std::optional<std::string>();
        };
        m_methods["pullUpSwitchLoginView"] = [this](Arguments) {
            LetChoose();
            return std::optional<std::string>();
        };
        m_methods["logout"] = [this](Arguments) {
            Answer("didLogoutCallback");
            LetChoose();
            return std::optional<std::string>();
        };
        m_methods["onLoginWithServer"] = [this](Arguments arguments) {
            KeepRole(TextOf(arguments, 0), TextOf(arguments, 7));
            return std::optional<std::string>();
        };
        m_methods["paymentWithParameters"] = [this](Arguments arguments) {
            return Answer("didPaymentSuccess", TextOf(arguments, 0));
        };
        m_methods["getGoodsLocalInfo"] = [this](Arguments) {
            return Answer("OnGetGoodsLocalInfoCallback", R"({"currency":"USD","symbol":"$"})");
        };
        m_methods["getBulletinList"] = answer("onGetBulletinFailed");  // there are none
        m_methods["bindThirdAccount"] = [this](Arguments arguments) {
            SetLinked(TextOf(arguments, 0), true);
            return Answer("OnAccountBindCallback", "1");
        };
        m_methods["unbindThirdAccount"] = [this](Arguments arguments) {
            SetLinked(TextOf(arguments, 0), false);
            return Answer("OnAccountUnbindCallback", "1");
        };
        m_methods["switchThirdAccount"] = [this](Arguments arguments) {
            const int guest = FindOtherLinked(TextOf(arguments, 0));
            guest < 0 ? LetChoose() : LogIn(guest);
            return std::optional<std::string>();
        };
        m_methods["getThirdBindInfo"] = [this](Arguments arguments) {
            const std::string channel = TextOf(arguments, 0);
            if (!IsLinked(PresentGuest(), channel)) return std::optional<std::string>();
            return Answer("ThirdBindResult", channel + ",Guest");
        };
        m_methods["bindRealName"] = accept;
        m_methods["authRealName"] = [this](Arguments) { return Answer("OnAuthRealNameCallback", "0"); };
        // There is nobody to share with: the picture is kept where the user finds it.
        m_methods["shareTo"] = [this](Arguments arguments) {
            return Answer("onWxShareByUrlResult", SavePicture(FromBase64(TextOf(arguments, 0))) ? "0" : "1");
        };
        for (const char* const report :
             {"onSetServerId", "createRolePush", "rolePush", "levelup", "uploadLog", "uploadCustomLog"}) {
            m_methods[report] = accept;
        }

        m_methods["getDeviceId"] = [](Arguments) { return std::optional(Application::DeviceId()); };
        m_methods["getDeviceModelName"] = [](Arguments) { return std::optional(Application::DeviceModel()); };
        m_methods["getSystemVersion"] = returnText("Linux");
        m_methods["getPlatformId"] = returnText("1");
        m_methods["getChannelId"] = returnText("1");
        m_methods["getLanguage"] = [](Arguments) { return std::optional(Localisation::Current()); };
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

    // --- Guests

    static std::string LevelText(int64_t level) {
        constexpr std::string_view PLACE = "{0}";
        const std::string* const known = Localisation::Find("UI_LEVEL");
        std::string text = known ? *known : std::string(PLACE);
        const size_t at = text.find(PLACE);
        return at == std::string::npos ? text : text.replace(at, PLACE.size(), std::to_string(level));
    }
    static JsonValue Guests() {
        Store::Refresh(GUESTS_KEY);  // somebody may play a second game beside this one
        try {
            return JsonValue::Parse(Store::GetText(GUESTS_KEY, "[]"));
        } catch (const FormatError&) {
            return JsonValue::FromArray({});
        }
    }
    static const JsonValue* FindGuest(const JsonValue& guests, int number) {
        for (const JsonValue& guest : guests.Items())
            if (guest["number"].AsInt() == number) return &guest;
        return nullptr;
    }
    // Who is logged in.
    static JsonValue PresentGuest() {
        const JsonValue guests = Guests();
        const int number = Store::GetInt(GUEST_NUMBER_KEY);
        if (const JsonValue* const known = FindGuest(guests, number)) return *known;
        JsonValue guest;
        guest.Set("number", number);
        guest.Set("roles", JsonValue::FromArray({}));
        return guest;
    }
    static void Keep(const JsonValue& guest) {
        JsonValue::Array all{guest};
        const JsonValue guests = Guests();
        for (const JsonValue& other : guests.Items())
            if (other["number"] != guest["number"]) all.push_back(other);
        Store::SetText(GUESTS_KEY, JsonValue::FromArray(std::move(all)).Write());
        Store::Save();
    }
    // The next free number; nobody is lost for a new one.
    static int NewGuest() {
        const JsonValue guests = Guests();
        int number = Store::GetInt(GUEST_NUMBER_KEY);
        while (number < MOST_GUESTS - 1 &&
               (FindGuest(guests, number) || number == Store::GetInt(GUEST_NUMBER_KEY)))
            ++number;
        return number;
    }

    // After this call: whoever wants to choose instead still can.
    void LogIn(int guest) {
        m_next = guest;
        Post(Owner::Program(), [this] {
            if (m_next < 0) return;
            Store::SetInt(GUEST_NUMBER_KEY, std::exchange(m_next, -1));
            Store::Save();
            Answer("didLoginCallback", LoginResult());
        });
    }

    void LetChoose() {
        m_next = -1;
        std::vector<GuestChoice> choices;
        const JsonValue guests = Guests();
        for (const JsonValue& guest : guests.Items()) {
            const JsonValue::Array& roles = guest["roles"].Items();
            if (roles.empty()) continue;
            const JsonValue& role = roles.front()["role_info"];
            choices.push_back({static_cast<int>(guest["number"].AsInt()),
                               role["role_name"].AsText() + "  " + LevelText(role["role_level"].AsInt())});
        }
        const std::string* const text = Localisation::Find("SDK_GUEST_NEW");
        const int newGuest = NewGuest();
        choices.push_back({newGuest, text ? *text : "New guest"});
        ShowGuestChooser(choices, [this](int guest) {
            guest < 0 ? static_cast<void>(Answer("didLoginFailed")) : LogIn(guest);
        });
    }

    // What the next login tells of this account.
    static void KeepRole(const std::string& realm, const std::string& roleText) {
        JsonValue role;
        try {
            role.Set("serverid", std::stoi(realm));
            role.Set("role_info", JsonValue::Parse(roleText));
        } catch (const std::exception&) {
            return;
        }
        role.Set("level", role["role_info"]["role_level"]);
        const DateTime now = Application::LocalTime();
        char time[32];
        std::snprintf(time, sizeof time, "%04d-%02d-%02d %02d:%02d:%02d", now.m_year, now.m_month, now.m_day,
                      now.m_hour, now.m_minute, now.m_second);
        role.Set("last_logintime", time);

        JsonValue guest = PresentGuest();
        JsonValue::Array roles{role};
        for (const JsonValue& other : guest["roles"].Items())
            if (other["serverid"] != role["serverid"]) roles.push_back(other);
        guest.Set("roles", JsonValue::FromArray(std::move(roles)));
        Keep(guest);
    }

    // The account follows from the device, so that the same player comes back after a restart.
    static std::string LoginResult() {
        uint32_t device = 0;
        const std::string& id = Application::DeviceId();
        std::from_chars(id.data(), id.data() + std::min<size_t>(id.size(), 6), device, 16);
        const int number = Store::GetInt(GUEST_NUMBER_KEY);
        const int guest = static_cast<int>(1'000'000 + device % 1'000'000 * 100) + number % MOST_GUESTS;

        JsonValue details;
        details.Set("pay_amount", 0);
        details.Set("channel", "guest");
        details.Set("is_activation", true);
        details.Set("third_uid", "");
        details.Set("userip", "127.0.0.1");
        details.Set("kf", "");
        JsonValue result;
        result.Set("data", PresentGuest()["roles"]);
        result.Set("data1", std::move(details));
        result.Set("data2", "");
        result.Set("gss_uid", guest);
        result.Set("message", "");
        result.Set("signature", "guest-" + std::to_string(guest));
        result.Set("status", 0);
        result.Set("ts", Application::UtcTimeMs() / 1000);
        return result.Write();
    }

    // --- Outside accounts

    static bool IsLinked(const JsonValue& guest, const std::string& channel) {
        return guest["links"][channel].AsBool();
    }
    static void SetLinked(const std::string& channel, bool isLinked) {
        JsonValue guest = PresentGuest(), links = guest["links"];
        links.Set(channel, isLinked);
        guest.Set("links", std::move(links));
        Keep(guest);
    }
    // Whoever is logged in has no need to be led to themselves; -1 when there is nobody else.
    static int FindOtherLinked(const std::string& channel) {
        const JsonValue guests = Guests();
        for (const JsonValue& guest : guests.Items()) {
            const int number = static_cast<int>(guest["number"].AsInt());
            if (number != Store::GetInt(GUEST_NUMBER_KEY) && IsLinked(guest, channel)) return number;
        }
        return -1;
    }

    std::map<std::string, std::function<std::optional<std::string>(const SdkArguments&)>, std::less<>>
        m_methods;
    int m_next = -1;  // the guest who is about to log in
    ISdk::Answer m_answer;
};

}  // namespace

std::shared_ptr<ISdk> MakeDesktopSdk() {
    return std::make_shared<DesktopSdk>();
}

}  // namespace platform
