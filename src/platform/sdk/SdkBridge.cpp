#include "platform/sdk/SdkBridge.h"

#include "platform/app/LaterFrame.h"
#include "platform/app/Platform.h"
#include "platform/log/Log.h"
#include "platform/object/SceneObject.h"
#include "platform/template/EventValue.h"

namespace platform {
namespace {

Ref<SceneObject> s_receiver;

void Deliver(const std::string& name, const std::optional<std::string>& text) {
    if (!s_receiver) {
        Log::Warning("The SDK answered with " + name + " and nobody receives it.");
        return;
    }
    const bool isHandled = text ? s_receiver->Call(name, EventValue(*text)) : s_receiver->Call(name);
    if (!isHandled) Log::Warning("No handler " + name + " for the SDK's answer.", s_receiver.Get());
}

}  // namespace

std::optional<std::string> SdkBridge::Call(std::string_view method, const SdkArguments& arguments) {
    const std::shared_ptr<ISdk> sdk = Platform::Outside().m_sdk;
    return sdk ? sdk->Call(method, arguments) : std::nullopt;
}

void SdkBridge::SetReceiver(SceneObject* receiver) {
    s_receiver = receiver;
}

namespace detail {

void StartSdk() {
    s_receiver = nullptr;
    const std::shared_ptr<ISdk> sdk = Platform::Outside().m_sdk;
    if (!sdk) return;
    sdk->SetAnswer([](std::string name, std::optional<std::string> text) {
        PostToLaterFrame(Owner::Program(),
                         [name = std::move(name), text = std::move(text)] { Deliver(name, text); });
    });
}

void StopSdk() {
    s_receiver = nullptr;
    if (const std::shared_ptr<ISdk> sdk = Platform::Outside().m_sdk) sdk->SetAnswer(nullptr);
}

}  // namespace detail
}  // namespace platform
