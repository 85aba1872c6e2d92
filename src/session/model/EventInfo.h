#pragma once

#include <memory>
#include <optional>
#include <vector>

#include "framework/util/OrderedMap.h"
#include "platform/time/Time.h"
#include "protocol/account.h"
#include "protocol/shop.h"

// Small records that screens read for their timers. All times are Unix milliseconds of the server.
namespace VelmorGames {

// What is open at present, and which offers run out soon. Changed by Me.
struct EventInfo {
    struct OpenInfo {
        Protocol::OperateTypeEnum Type{};
        int64_t BeginTime = 0;
        int64_t OverTime = 0;
        int64_t CloseTime = 0;
    };
    struct TimeLimitPackageInfo {
        bool HasBeenShown = false;  // to be set by whoever shows it
        Protocol::S2CTimeLimitPackageNtf::TimeLimitPackagItem Item;
    };
    using PackagePtr = std::shared_ptr<TimeLimitPackageInfo>;

    std::vector<OpenInfo> OpenInfos;                        // one for each type
    OrderedMap<int64_t, PackagePtr> TimeLimitPackageItems;  // by their EndTime
};

// When arena and maze begin anew.
struct RefreshInfo {
    enum class RefreshTypeEnum { Maze = 0, Arena = 1 };
    struct RefreshModuleInfo {
        RefreshTypeEnum Type;
        int64_t RefreshTime;
    };

    void CreateFromProto(RefreshTypeEnum type, int64_t time);
    // Nothing until the server has told it.
    std::optional<int64_t> Find(RefreshTypeEnum type) const;

    std::vector<RefreshModuleInfo> List;
};

// The countdown to the next point of energy. None ever runs, and its readers take that as it is.
struct EnergyCountdown {
    static inline EnergyCountdown* Instance = nullptr;

    bool IsShow = false;
    platform::TimeSpan CooldownTime;
};

}  // namespace VelmorGames
