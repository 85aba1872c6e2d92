#pragma once

#include <string>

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
    // What the SDK knows of the account's holder, which never reaches a log. The rules begin with it.
    virtual void UpdateAuthData(const std::string& /*idNumber*/, const std::string& /*name*/, bool /*isGuest*/) {}
    // Sends what the player has told of themselves.
    virtual void OnbindRealName() {}

    // Whether the player may enter now. Who may not is told why.
    virtual bool EnterCheck() { return true; }
    virtual void CheckGameTime() {}
    // Forgets the account's holder: somebody else logs in.
    virtual void Reset() {}
};

}  // namespace VelmorGames
