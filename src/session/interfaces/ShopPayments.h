#pragma once

#include <string>

#include "session/interfaces/Provided.h"

namespace VelmorGames {

namespace Protocol {
struct S2CShopListAck;
}

// The shop's controller implements it.
class ShopPayments : public Provided<ShopPayments> {
public:
    virtual ~ShopPayments() = default;

    // Asks for what is for sale: after each login.
    virtual void RequestData() {}
    // What the player has had of it.
    virtual void Take(const Protocol::S2CShopListAck& /*list*/) {}
    // A purchase has been credited, or the SDK gave it up. Whoever ends the wait for it then first asks
    // InterfaceSDK::IsAwaited.
    virtual void OnPaymentSuccess(const std::string& /*payId*/) {}
    virtual void OnPaymentFailed(const std::string& /*payId*/) {}
};

}  // namespace VelmorGames
