/*
 * Keeps one table from names to component types, filled by Add, which also writes the name into
 * the type so that NameOf needs no search.
 */
#include "platform/template/Classes.h"

#include <map>
#include <string>

#include "platform/template/Description.h"

namespace platform {
namespace {

std::map<std::string, const detail::ComponentType*, std::less<>>& ByName() {
    static std::map<std::string, const detail::ComponentType*, std::less<>> classes;
    return classes;
}

}  // namespace

void Classes::Add(detail::ComponentType& type, const char* name) {
    // Only the pointer is kept, so the text must outlive the type, as a literal does.
    type.m_name = name;
    // A name added twice finds the later type.
    ByName()[name] = &type;
}

const detail::ComponentType* Classes::Find(std::string_view name) {
    const auto it = ByName().find(name);
    return it == ByName().end() ? nullptr : it->second;
}

const char* Classes::NameOf(const Component& component) {
    return component.m_type ? component.m_type->m_name : "";
}

const char* detail::ClassName(const Component& component) {
    return Classes::NameOf(component);
}

}  // namespace platform
