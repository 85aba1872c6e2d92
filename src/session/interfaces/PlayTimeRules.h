#pragma once

#include "session/interfaces/Provided.h"

namespace VelmorGames {

namespace Protocol {
struct S2CPlayerRealNameAuthNtf;
}

// How long minors may play. The play-time manager implements it.
class PlayTimeRules : public Provided<PlayTimeRules> {
public:
    virtual ~PlayTimeRules() = default;

    virtual void UpdateAuthData(const Protocol::S2CPlayerRealNameAuthNtf& /*data*/) {}
    virtual void CheckGameTime() {}
};

}  // namespace VelmorGames
