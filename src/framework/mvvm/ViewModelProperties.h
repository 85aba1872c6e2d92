#pragma once

#include <any>
#include <functional>
#include <string_view>
#include <typeindex>

#include "framework/PlatformNames.h"

namespace VelmorGames {

class ViewModel;

// Whoever can say that a property changed: a view model, or the property itself.
class IPropertySender {
public:
    virtual ~IPropertySender() = default;
};

// A property that can be found by name and handled whatever its type, for tools that look at view models.
class IObservableProperty : public IPropertySender {
public:
    virtual std::any ObjectValue() const = 0;
    // Throws std::bad_any_cast for a value of another type.
    virtual void SetObjectValue(const std::any& value) = 0;
    virtual std::string_view PropertyName() const = 0;
    virtual ViewModel* Owner() const = 0;
    virtual void SetOwner(ViewModel* owner) = 0;
    virtual std::type_index ValueType() const = 0;
    virtual Subscription AsUnit(std::function<void()> onChange) = 0;
    virtual Subscription SubscribeInternal(std::function<void(const std::any& value)> onChange) = 0;
};

struct ViewModelPropertyInfo {
    IObservableProperty* Property = nullptr;
    bool IsElementProperty = false;
    bool IsCollectionProperty = false;
    bool IsEnum = false;
    bool IsComputed = false;
};

}  // namespace VelmorGames
