#pragma once

#include <functional>
#include <string_view>
#include <vector>

#include "platform/object/SceneObject.h"
#include "platform/template/EventValue.h"
#include "platform/template/FieldType.h"

namespace platform {

enum Requirement { Required, Optional };

// What a class has that others may fill, copy or call. Written once, in Describe:
//
//     void StagePopup::Describe(Description& d) {
//         d.Link("textName", m_textName).Link("btnHelp", m_help, Optional);
//         d.Template("itemRow", m_row);                       // hidden, to be cloned
//         d.Field("delay", m_delay).Handler("OnFightClick", &StagePopup::OnFightClick);
//     }
//
// Plain records (for JSON, or as fields) describe themselves in the same way, without
// links and handlers. A class calls its base's Describe first.
class Description {
public:
    struct Entry {
        std::string_view m_name;
        void* m_field;
        const FieldType* m_type;
        bool m_isOptional = false;
        bool m_isTemplate = false;
    };
    using HandlerCall = std::function<void(const EventValue&)>;
    struct HandlerEntry {
        std::string_view m_name;
        HandlerCall m_call;
    };

    enum class Wanted { Fields, Handlers, All };

    explicit Description(Component* component, Wanted wanted = Wanted::All, std::string_view handler = {});
    // Of a plain record: T has a member Describe(Description&).
    template <detail::HasDescribe T>
    static Description OfRecord(T& record) {
        Description d(nullptr, Wanted::Fields);
        record.Describe(d);
        return d;
    }

    const std::vector<Entry>& Entries() const { return m_entries; }
    const std::vector<HandlerEntry>& Handlers() const { return m_handlers; }

    template <class T>
    Description& Link(std::string_view name, platform::Link<T>& link, Requirement requirement = Required) {
        return Put({name, &link, &FieldTypeOf<platform::Link<T>>(), requirement == Optional, false});
    }
    template <class T>
    Description& Template(std::string_view name, platform::Link<T>& row, Requirement requirement = Required) {
        return Put({name, &row, &FieldTypeOf<platform::Link<T>>(), requirement == Optional, true});
    }
    template <class T>
    Description& Field(std::string_view name, T& field) {
        return Put({name, &field, &FieldTypeOf<T>(), true, false});
    }
    template <class C, class... A>
    Description& Handler(std::string_view name, void (C::*method)(A...)) {
        static_assert(sizeof...(A) <= 1, "an event has at most one value");
        if (!IsWanted(name)) return *this;
        C* const self = static_cast<C*>(m_component);
        return Put({name, [self, method]([[maybe_unused]] const EventValue& value) {
                        (self->*method)(value.As<std::decay_t<A>>()...);
                    }});
    }

private:
    friend struct FieldType;
    Description& Put(const Entry& entry);
    Description& Put(HandlerEntry handler);
    bool IsWanted(std::string_view handler) const {
        return m_component && m_wanted != Wanted::Fields && (m_handler.empty() || m_handler == handler);
    }

    Component* m_component;
    Wanted m_wanted;
    std::string_view m_handler;
    std::vector<Entry> m_entries;
    std::vector<HandlerEntry> m_handlers;
};

// Runs the handler of that name on the component; false when it has none.
bool CallHandler(Component* component, std::string_view method, const EventValue& argument);
// The same on the nearest component at or above `object` that has it, as widget events do.
bool CallNearestHandler(SceneObject* object, std::string_view method, const EventValue& argument);

namespace detail {

template <class T>
const LinkType& LinkTypeOf() {
    static const LinkType type = [] {
        LinkType link{};
        link.m_get = [](const void* field) -> Trackable* {
            T* const target = static_cast<const platform::Link<T>*>(field)->Get();
            if constexpr (std::is_base_of_v<Trackable, T>) {
                return target;
            } else {
                return dynamic_cast<Trackable*>(target);
            }
        };
        link.m_set = [](void* field, Trackable* target) {
            T* const wanted = dynamic_cast<T*>(target);
            static_cast<platform::Link<T>*>(field)->Set(wanted);
            return wanted != nullptr;
        };
        if constexpr (std::is_base_of_v<Component, T>) link.m_class = &TypeOf<T>();
        return link;
    }();
    return type;
}

}  // namespace detail

}  // namespace platform
