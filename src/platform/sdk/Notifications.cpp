#include "platform/sdk/Notifications.h"

#include "platform/app/Platform.h"

namespace platform {
namespace {

class DesktopNotifications : public INotificationCentre {
public:
    void ClearShown() override {}
    void RegisterChannel(const NotificationChannel&) override {}
    int Schedule(const std::string&, const std::string&, int64_t, const std::string&) override {
        return ++m_lastId;
    }
    void CancelAll() override {}
    NotificationState State(int) override { return NotificationState::Unavailable; }

private:
    int m_lastId = 0;
};

INotificationCentre& Centre() {
    static DesktopNotifications none;
    INotificationCentre* const centre = Platform::Outside().m_notifications.get();
    return centre ? *centre : none;
}

}  // namespace

std::shared_ptr<INotificationCentre> MakeDesktopNotifications() {
    return std::make_shared<DesktopNotifications>();
}

void Notifications::ClearShown() {
    Centre().ClearShown();
}

void Notifications::RegisterChannel(const NotificationChannel& channel) {
    Centre().RegisterChannel(channel);
}

int Notifications::Schedule(const std::string& title, const std::string& text, int64_t localTimeMs,
                            const std::string& channel) {
    return Centre().Schedule(title, text, localTimeMs, channel);
}

void Notifications::CancelAll() {
    Centre().CancelAll();
}

NotificationState Notifications::State(int id) {
    return Centre().State(id);
}

}  // namespace platform
