#pragma once

#include <cstdint>
#include <functional>
#include <memory>
#include <optional>
#include <stdexcept>
#include <string>
#include <string_view>
#include <variant>
#include <vector>

namespace platform {

class SceneObject;

using SdkValue = std::variant<std::string, int32_t, bool>;
using SdkArguments = std::vector<SdkValue>;

// The publisher's side refused a call.
struct SdkError : std::runtime_error {
    using std::runtime_error::runtime_error;
};

// Calls to the publisher's platform SDK, by method name. Arguments are never logged.
class SdkBridge {
public:
    // What the method returns, if it returns a text. Throws SdkError for a refused call.
    static std::optional<std::string> Call(std::string_view method, const SdkArguments& arguments = {});

    // Answers arrive in a later frame as calls of described handlers on this object, with at most
    // one text. Those that come while there is none are dropped with a warning.
    static void SetReceiver(SceneObject* receiver);
};

// The SDK itself.
class ISdk {
public:
    // Handler name, and its text if it has one. From any thread.
    using Answer = std::function<void(std::string name, std::optional<std::string> text)>;
    virtual ~ISdk() = default;
    virtual std::optional<std::string> Call(std::string_view method, const SdkArguments& arguments) = 0;
    virtual void SetAnswer(Answer answer) = 0;
};

// For the desktop: a guest account, and a shop in which every purchase succeeds.
std::shared_ptr<ISdk> MakeDesktopSdk();

}  // namespace platform
