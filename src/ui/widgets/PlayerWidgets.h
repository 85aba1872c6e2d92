#pragma once

#include <memory>

#include "framework/mvvm/ViewBase.h"
#include "platform/input/Pointer.h"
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

// On such a row: a tap tells more about the player, unless it is one's own.
class UIPlayerSummaryInfoComponent : public ViewComponent, public IPointerClick {
    VELMOR_CLASS(UIPlayerSummaryInfoComponent);
    void OnPointerClick(const PointerEvent& event) override;
};

}  // namespace VelmorGames
