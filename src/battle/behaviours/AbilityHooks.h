#pragma once

#include "platform/math/Vec.h"

namespace VelmorGames {

// --- What some units' abilities do for their behaviour; an ability that does has it as a base class.

// A passive that makes its boss stop at chosen cells.
class IWalkStops {
public:
    virtual ~IWalkStops() = default;
    virtual void OnWalkArrived(platform::Int2 cell) = 0;
};

// The bomb of a creep that blows itself up.
class IExplosive {
public:
    virtual ~IExplosive() = default;
    virtual void Explode() = 0;
};

// A skill whose cooldown is that of the wave which it calls in.
class ISummoning {
public:
    virtual ~ISummoning() = default;
    virtual void SetCooldownTime(int time) = 0;  // ms
};

// An attack that is ready only some time after its boss has come back.
class IReturning {
public:
    virtual ~IReturning() = default;
    virtual void RestartCooldown() = 0;
};

}  // namespace VelmorGames
