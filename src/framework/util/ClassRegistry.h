#pragma once

#include <functional>
#include <memory>
#include <string>
#include <string_view>

#include "framework/util/OrderedMap.h"
#include "framework/util/TypeName.h"
#include "platform/log/Log.h"

namespace VelmorGames {

// Makes objects by class name, for names that come out of tables. Filled by explicit calls at start-up.
template <class Base, class... Args>
class ClassRegistry {
public:
    using Maker = std::function<std::unique_ptr<Base>(Args...)>;

    // `what` names the family in the log: "ability".
    explicit ClassRegistry(std::string what) : m_what(std::move(what)) {}

    template <class T>
    void Add() {
        Add(TypeName<T>(), [](Args... args) { return std::make_unique<T>(args...); });
    }
    void Add(std::string_view name, Maker maker) { m_makers.Set(std::string(name), std::move(maker)); }

    bool Contains(std::string_view name) const { return m_makers.Contains(name); }
    const OrderedMap<std::string, Maker>& Makers() const { return m_makers; }

    // Null for an unknown name, which is logged once.
    std::unique_ptr<Base> Create(std::string_view name, Args... args) const {
        if (const Maker* const maker = m_makers.Find(name)) return (*maker)(args...);
        const std::string text = "unknown " + m_what + " class: " + std::string(name);
        if (platform::Log::IsFirst(text)) platform::Log::Warning(text);
        return nullptr;
    }

private:
    std::string m_what;
    OrderedMap<std::string, Maker> m_makers;
};

}  // namespace VelmorGames
