#pragma once

#include <memory>

#include "framework/PlatformNames.h"
#include "platform/rx/Property.h"
#include "ui/widgets/UIPlayerAvatarComponent.h"

namespace VelmorGames {

struct PlayerSummaryInfo;

// Rows about players have view models with this as a second base.
class IPlayerSummaryInfoViewModel {
public:
    virtual ~IPlayerSummaryInfoViewModel() = default;
    virtual Property<std::shared_ptr<PlayerSummaryInfo>>& GetPlayerSummaryInfoProperty() = 0;
};

}  // namespace VelmorGames
