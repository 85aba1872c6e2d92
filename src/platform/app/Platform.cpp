/*
 * Passes the static calls on to the one detail::Runtime, which holds the services and the running
 * and quitting flags. Pause and key events go out as broadcasts to components; a pause also
 * reaches the audio device and the store.
 */
#include "platform/app/Platform.h"

#include <chrono>

#include "platform/audio/Audio.h"
#include "platform/object/Runtime.h"
#include "platform/store/Store.h"

namespace platform {
namespace {

int64_t SteadyNs() {
    return std::chrono::steady_clock::now().time_since_epoch() / std::chrono::nanoseconds(1);
}

}  // namespace

SystemClock::SystemClock() : m_startNs(SteadyNs()) {}

TimeSpan SystemClock::Now() {
    // Whole division drops what is below a microsecond: 1,234,567 ns after the start gives 1,234
    // us.
    return TimeSpan::FromUs((SteadyNs() - m_startNs) / 1000);
}

void Platform::Start(Services services) {
    detail::Runtime::Get().Start(std::move(services));
}

void Platform::RunFrame() {
    detail::Runtime::Get().RunFrame();
}

void Platform::Stop() {
    detail::Runtime::Get().Stop();
}

bool Platform::IsRunning() {
    return detail::Runtime::Get().m_isRunning;
}

const Services& Platform::Outside() {
    return detail::Runtime::Get().m_services;
}

void Platform::Quit() {
    detail::Runtime::Get().m_isQuitting = true;
}

bool Platform::IsQuitting() {
    return detail::Runtime::Get().m_isQuitting;
}

void Platform::SendPause(bool isPaused) {
    detail::Runtime::Get().Broadcast(detail::HOOK_APPLICATION_PAUSE, "OnApplicationPause",
                                     [&](Component& c) { c.OnApplicationPause(isPaused); });
    if (Outside().m_audio) Outside().m_audio->SetHeard(!isPaused);
    // Comes after the broadcast, so that what components put into the store in OnApplicationPause
    // is there to be saved.
    if (isPaused) Store::Save();
}

void Platform::SendKey(const KeyEvent& event) {
    detail::Runtime::Get().Broadcast(detail::HOOK_KEY, "OnKey", [&](Component& c) { c.OnKey(event); });
}

}  // namespace platform
