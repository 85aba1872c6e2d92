#pragma once

#include <cstdint>
#include <memory>
#include <string>

namespace platform {

struct NotificationChannel {
    std::string m_id, m_name, m_description;
    int m_importance = 3;
    bool m_bypassesDoNotDisturb = false, m_showsBadge = false, m_hasLights = false, m_vibrates = false;
    int m_lockScreenVisibility = 0;
};

enum class NotificationState { Unavailable = -1, Unknown = 0, Scheduled = 1, Delivered = 2 };

// Messages that the device shows while the game doesn't run.
class INotificationCentre {
public:
    virtual ~INotificationCentre() = default;
    virtual void ClearShown() = 0;
    virtual void RegisterChannel(const NotificationChannel& channel) = 0;
    // `localTimeMs` as Application::LocalTimeMs counts. Returns the notification's id.
    virtual int Schedule(const std::string& title, const std::string& text, int64_t localTimeMs,
                         const std::string& channel) = 0;
    virtual void CancelAll() = 0;
    virtual NotificationState State(int id) = 0;
};

// The desktop has none: it accepts everything, shows nothing and says "unavailable".
std::shared_ptr<INotificationCentre> MakeDesktopNotifications();

class Notifications {
public:
    static void ClearShown();
    static void RegisterChannel(const NotificationChannel& channel);
    static int Schedule(const std::string& title, const std::string& text, int64_t localTimeMs,
                        const std::string& channel);
    static void CancelAll();
    static NotificationState State(int id);
};

}  // namespace platform
