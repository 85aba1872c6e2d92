#pragma once

namespace VelmorGames {

// A component that plays the effect of its object from the start and then destroys the object.
class IOneShotEffect {
public:
    virtual ~IOneShotEffect() = default;
    virtual void PlayOnce() = 0;
};

}  // namespace VelmorGames
