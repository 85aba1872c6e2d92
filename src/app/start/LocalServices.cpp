/*
 * Sets up and schedules the device's notifications, and drops the energy countdown when the
 * account logs out. Setup registers the channel under the id that later messages are scheduled
 * with.
 */
#include "app/start/LocalServices.h"

#include "platform/app/Application.h"
#include "platform/sdk/Notifications.h"
#include "session/model/EventInfo.h"

namespace VelmorGames {

void LocalNotificationManager::Setup() {
    SystemServiceComponent::Setup();
    platform::Notifications::ClearShown();
    platform::Notifications::RegisterChannel({.m_id = androidChannelId,
                                              .m_name = "Notifications Channel",
                                              .m_description = "Reminder notifications",
                                              .m_importance = 4});
}

void LocalNotificationManager::PushNotificationMessage(const std::string& title, const std::string& msg,
                                                       int seconds) {
    // Widened before multiplying: 30 days are 2,592,000,000 ms, more than a 32-bit int holds.
    const int64_t time = platform::Application::LocalTimeMs() + int64_t{seconds} * 1000;
    const auto schedule = [&] {
        return platform::Notifications::Schedule(title, msg, time, androidChannelId);
    };
    // Where the device can't say how it stands with them, earlier ones stay.
    if (platform::Notifications::State(schedule()) != platform::NotificationState::Scheduled) return;
    // The message just scheduled as a trial is cancelled along with the older ones, hence the
    // second call with the same time.
    platform::Notifications::CancelAll();
    schedule();
}

void LocalCountdownManager::Reset() {
    EnergyCountdown::Instance = nullptr;
}

}  // namespace VelmorGames
