#pragma once

#include "framework/PlatformNames.h"

namespace VelmorGames {

// An effect that a widget keeps and plays again and again. The templates of such effects have one.
class IHintEffect {
public:
    virtual ~IHintEffect() = default;
    virtual void PlayHint() = 0;  // without destroying itself at the end
    virtual void StopHint() = 0;
    virtual void ClipTo(UiRect* mask) = 0;
    virtual void RaiseOrder(int by) = 0;
};

}  // namespace VelmorGames
