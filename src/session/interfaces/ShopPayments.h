#pragma once

#include <string>

#include "session/interfaces/Provided.h"

namespace VelmorGames {

// The shop's controller implements it.
class ShopPayments : public Provided<ShopPayments> {
public:
    virtual ~ShopPayments() = default;

    // A purchase has been credited: the wait for it ends.
    virtual void OnPaymentSuccess(const std::string& /*payId*/) {}
};

}  // namespace VelmorGames
