/*
 * Finds a component's fields by name through its description and parses text into them, so tests
 * can fill a component without a template.
 */
#pragma once

#include <gtest/gtest.h>

#include <initializer_list>
#include <string_view>
#include <utility>

#include "platform/template/Description.h"

namespace test {

// Sets described fields as a template does.
inline void SetFields(platform::Component* component,
                      std::initializer_list<std::pair<std::string_view, std::string_view>> values) {
    const platform::Description d(component, platform::Description::Wanted::Fields);
    for (const auto& [name, value] : values) {
        // Stays false both for an unknown name and for a value that does not parse, so either one
        // fails the test with the field's name.
        bool isSet = false;
        for (const platform::Description::Entry& entry : d.Entries()) {
            if (entry.m_name == name) isSet = entry.m_type->m_parse(entry.m_field, value);
        }
        EXPECT_TRUE(isSet) << name;
    }
}

}  // namespace test
