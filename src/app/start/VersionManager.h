#pragma once

#include <cstdint>
#include <optional>
#include <string>
#include <vector>

#include "app/start/ApplicationInfo.h"
#include "framework/kernel/SystemService.h"
#include "framework/services/DebugLogger.h"
#include "platform/routine/Routine.h"

namespace VelmorGames {

enum class VersionState {
    None,
    Checking,
    MajorConversion,  // a newer application is needed
    Latest,
    LowVersion,
    NewGame,
    DownloadList,
    UpdateInitialize,
    CheckSize,
    Updating,
    Unzip,
    Error,
    Complete,
};

// Starts a check.
struct VersionCheckCommand {};

struct VersionCheckEvent {
    VersionState Status = VersionState::None;
    std::string UpdateVersion{};
    int64_t UpdateSize = 0;
    std::string Message{};
};

// Each frame of a download. Sizes in bytes.
struct VersionUpdateEvent {
    VersionState State = VersionState::None;
    float Progress = 0;  // 0 to 1
    int64_t TotalLength = 0;
    int64_t DownloadedSize = 0;
    float Speed = -1;  // unknown
};

// Asks the publisher about this release, and brings in new content when the player agrees.
//
//   command -> document -> MajorConversion
//                       -> Latest, Error                          nothing to fetch, or nobody to ask
//                       -> question -> download -> Complete
//                                   <-  retry  <-
class VersionManager : public SystemServiceComponent<VersionManager> {
    VELMOR_CLASS(VersionManager);

    void Setup() override;
    void KernelLoaded() override;

private:
    void CheckApplicationInfo();
    void Apply(const ApplicationInfo& info);
    Routine CheckVersion(std::string lastVersion);
    void OnVersionLow(int64_t size);
    void AskForDownload(const std::string& question, const std::string& buttonKey);
    Routine DownloadDependencies();
    void OnDownloadFailed(const std::string& reason);
    void OnUpdateDone(VersionState state);

    DebugLogger m_logger{"VersionManager"};
    Subscription m_request;
    std::optional<RoutineHandle> m_check;
    std::vector<std::string> m_keys;  // of all content
};

}  // namespace VelmorGames
