#pragma once

#include <concepts>
#include <memory>
#include <string>
#include <string_view>
#include <typeindex>

#include "framework/util/OrderedMap.h"
#include "framework/util/TypeName.h"

namespace VelmorGames {

class SystemBehavior;

// Shared objects by name, so that those of one battle find each other.
class SystemContext {
public:
    // A later one takes the earlier one's place. Without a name it is kept under its class name.
    template <class T>
    void Set(std::string name, std::shared_ptr<T> value) {
        m_dict.Set(std::move(name), {typeid(T), std::move(value), nullptr});
    }
    template <class T>
    void Set(std::shared_ptr<T> value) {
        Set(std::string(TypeName<T>()), std::move(value));
    }
    // Under the name of the class that it is. Not kept alive: its entry goes with it.
    void Set(SystemBehavior& value);

    // Null when there is none of this name, or when it is no T.
    template <class T>
    T* Get(std::string_view name = TypeName<T>()) const {
        const Entry* const entry = m_dict.Find(name);
        if (!entry) return nullptr;
        if constexpr (std::derived_from<T, SystemBehavior>) {
            if (entry->m_behavior) return dynamic_cast<T*>(entry->m_behavior);
        }
        return entry->m_type == typeid(T) ? static_cast<T*>(entry->m_object.get()) : nullptr;
    }

    void Remove(std::string_view name) { m_dict.Remove(name); }
    // Only where it still stands.
    void Remove(const SystemBehavior& value);
    template <class T>
    void Remove() {
        Remove(TypeName<T>());
    }
    void RemoveAll() { m_dict.Clear(); }

private:
    struct Entry {
        std::type_index m_type = typeid(void);
        std::shared_ptr<void> m_object;
        SystemBehavior* m_behavior = nullptr;
    };
    OrderedMap<std::string, Entry> m_dict;
};

// Registers itself in the context that it is given. The context lives longer.
class SystemBehavior {
    VELMOR_CLASS(SystemBehavior);

    SystemBehavior() = default;
    SystemBehavior(const SystemBehavior&) = delete;
    SystemBehavior& operator=(const SystemBehavior&) = delete;
    virtual ~SystemBehavior() {
        if (m_context) m_context->Remove(*this);
    }

    void SetContext(std::shared_ptr<SystemContext> context) {
        if (m_context) m_context->Remove(*this);
        m_context = std::move(context);
        if (m_context) m_context->Set(*this);
    }
    const std::shared_ptr<SystemContext>& GetContext() const { return m_context; }

private:
    std::shared_ptr<SystemContext> m_context;
};

inline void SystemContext::Set(SystemBehavior& value) {
    m_dict.Set(std::string(value.ClassName()), {typeid(SystemBehavior), nullptr, &value});
}

inline void SystemContext::Remove(const SystemBehavior& value) {
    for (const auto& [name, entry] : m_dict) {
        if (entry.m_behavior != &value) continue;
        Remove(std::string(name));
        return;
    }
}

}  // namespace VelmorGames
