/*
 * Looks up enum members and record fields by value or name, with null for no match, and does the
 * allocating for ExtensionStore.
 */
#include "codec/RecordType.h"

#include <algorithm>

namespace VelmorGames::Codec {

const EnumMember* EnumType::Find(int32_t value) const {
    // Most enums count up from their first member without a gap.
    const int64_t index = int64_t{value} - m_members.front().m_value;
    // Members 3, 4, 5 asked for 4 give index 1 at once. Members 1, 2, 10 asked for 10 give index
    // 9, past the end, so the search below finds it, relying on the ascending order.
    if (index >= 0 && index < std::ssize(m_members) && m_members[index].m_value == value)
        return &m_members[index];
    const auto found = std::ranges::lower_bound(m_members, value, {}, &EnumMember::m_value);
    return found != m_members.end() && found->m_value == value ? &*found : nullptr;
}

const EnumMember* EnumType::Find(std::string_view name) const {
    const auto found = std::ranges::find(m_members, name, &EnumMember::m_name);
    return found != m_members.end() ? &*found : nullptr;
}

const FieldType* RecordType::FindField(std::string_view name) const {
    const auto found = std::ranges::find(m_fields, name, &FieldType::m_name);
    return found != m_fields.end() ? &*found : nullptr;
}

std::string* ExtensionStore::Copy(const std::string& fields) {
    return new std::string(fields);
}

void ExtensionStore::Free(std::string* fields) {
    delete fields;
}

}  // namespace VelmorGames::Codec
