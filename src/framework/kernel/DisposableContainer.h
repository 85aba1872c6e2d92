#pragma once

#include <string_view>

#include "platform/rx/Subscription.h"

namespace VelmorGames {

// Whoever owns subscriptions that end with it.
class IDisposableContainer {
public:
    virtual ~IDisposableContainer() = default;
    virtual platform::Disposer& Disposer() = 0;
    virtual std::string_view ClassName() const = 0;
};

// Ties a subscription to its owner and returns it. Throws when the owner is disposed already;
// Subscription::EndWith ends it quietly instead.
platform::Subscription DisposeWith(const platform::Subscription& subscription, IDisposableContainer& owner);

}  // namespace VelmorGames
