#pragma once

#include <string>

#include "platform/rx/Signal.h"
#include "session/interfaces/Provided.h"

namespace VelmorGames {

namespace Protocol {
struct S2CPlayerRealNameAuthNtf;
}

// How long minors may play, and how much they may spend. The play-time manager implements it.
class PlayTimeRules : public Provided<PlayTimeRules> {
public:
    virtual ~PlayTimeRules() = default;

    virtual void UpdateAuthData(const Protocol::S2CPlayerRealNameAuthNtf& /*data*/) {}
    // What the SDK knows of the account's holder, which never reaches a log. The rules begin with it.
    virtual void UpdateAuthData(const std::string& /*idNumber*/, const std::string& /*name*/,
                                bool /*isGuest*/) {}
    // Sends what the player has told of themselves.
    virtual void OnbindRealName() {}

    // Whether the player may enter now. Who may not is told why.
    virtual bool EnterCheck() { return true; }
    // False once play has to end.
    virtual bool CheckGameTime() { return true; }
    // Whether the player may buy something for that much money: "4.99". Who may not is told why.
    virtual bool DetectGameCharge(const std::string& /*price*/) { return true; }
    // Forgets the account's holder: somebody else logs in.
    virtual void Reset() {}

    // The SDK has checked a name and a number that the player has typed in: "0" when they belong together.
    platform::Signal<const std::string&> AuthRealNameResult;
};

}  // namespace VelmorGames
