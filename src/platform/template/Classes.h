#pragma once

#include <string_view>
#include <vector>

#include "platform/object/Component.h"

namespace platform {

// Component classes by the name that templates use. Registered by explicit calls at start-up.
class Classes {
public:
    template <class T>
    static void Add(const char* name) {
        Add(detail::TypeOf<T>(), name);
    }
    // Null for an unknown name.
    static const detail::ComponentType* Find(std::string_view name);
    // "" for a class that was never registered.
    static const char* NameOf(const Component& component);

private:
    static void Add(detail::ComponentType& type, const char* name);
};

}  // namespace platform
