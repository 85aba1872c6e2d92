#pragma once

#include <memory>
#include <optional>
#include <span>
#include <string_view>

#include "codec/Record.h"

// What is known about records at run time: their names, message ids and fields.
//
//     for (const Codec::FieldType& field : Codec::TypeOf<Protocol::C2SChatReq>().Fields()) {
//         if (field.m_kind == Codec::FieldKind::Text) Show(field.m_name, field.In<Codec::Text>(&request));
//     }
//     Codec::EnumName(reply.Code);  // "Success"
namespace VelmorGames::Codec {

enum class FieldKind : uint8_t { Int32, Int64, UInt64, Bool, Double, Text, Bytes, Enum, Record };

enum class FieldLabel : uint8_t {
    Optional,  // written when it isn't zero, or not absent
    Default,   // a text that is empty unless given; written when it isn't empty
    Required,  // always written, unless it is absent
    List,
};

struct EnumMember {
    std::string_view m_name;
    int32_t m_value;
};

struct EnumType {
    std::string_view m_name;                // "S2CChatAck.ResultCode"
    std::span<const EnumMember> m_members;  // in ascending order

    const EnumMember* Find(int32_t value) const;
    const EnumMember* Find(std::string_view name) const;
};

// How to reach the records behind an Optional<T> or a std::vector<T>.
struct RecordAccess {
    struct Items {
        const void* m_first;
        size_t m_count;
    };
    Items (*m_items)(const void* member);
    // Adds that many records to a list and returns the first of them; for a single
    // record, makes it if it is absent.
    void* (*m_add)(void* member, size_t count);
    // Of an Optional: where in it to see whether there is a record, which stands at its beginning.
    size_t m_givenOffset = 0;
};

struct FieldType {
    std::string_view m_name;  // as in the schema
    int32_t m_number;
    FieldKind m_kind;
    FieldLabel m_label;
    uint32_t m_offset;
    const RecordType* m_record = nullptr;
    const RecordAccess* m_access = nullptr;
    const EnumType* m_enum = nullptr;

    // The member itself; T is its C++ type, int32_t for enums.
    template <class T>
    T& In(void* record) const {
        return *reinterpret_cast<T*>(static_cast<char*>(record) + m_offset);
    }
    template <class T>
    const T& In(const void* record) const {
        return *reinterpret_cast<const T*>(static_cast<const char*>(record) + m_offset);
    }
    bool IsList() const { return m_label == FieldLabel::List; }
};

struct RecordType {
    static constexpr uint32_t NO_EXTENSIONS = ~0u;

    std::string_view m_space;  // "VelmorGames.Protocol"
    std::string_view m_name;   // "PlayerSummaryInfoProto.GuildInfoProto"
    int32_t m_messageId;       // 0 for records, which never travel alone
    uint32_t m_size;
    uint32_t m_extensionOffset;
    std::span<const FieldType> m_fields;  // in ascending order of their numbers
    std::shared_ptr<void> (*m_make)();

    std::span<const FieldType> Fields() const { return m_fields; }
    std::string FullName() const { return std::string(m_space) + "." + std::string(m_name); }
    const FieldType* FindField(std::string_view name) const;
};

template <class T>
concept IsRecord = requires {
    { T::RECORD_TYPE } -> std::convertible_to<const RecordType&>;
};

template <IsRecord T>
const RecordType& TypeOf() {
    return T::RECORD_TYPE;
}

// 0 for records, which never travel alone.
template <IsRecord T>
constexpr int32_t MessageId() {
    if constexpr (requires { T::MESSAGE_ID; }) return T::MESSAGE_ID;
    return 0;
}

// The member's name as in the schema; empty for a value that the enum doesn't list.
template <class E>
std::string_view EnumName(E value) {
    const EnumMember* member = GetEnumType(value).Find(static_cast<int32_t>(value));
    return member ? member->m_name : std::string_view();
}

// One row of a sorted list for every table asset; see "tables/TableAssets.h".
struct TableAsset {
    std::string_view m_name;  // of the asset: "HerosConfig"
    std::string_view m_file;  // of the table's file, the same but for the waves
    std::string_view m_rows;  // "Heros"
    const RecordType* m_record;
    bool m_isSingle;  // one bare record in place of a list
    bool m_isLoaded;  // false for tables that the client doesn't read
};

// For the generated tables.
template <class T>
std::shared_ptr<void> MakeRecord() {
    // With make_shared the compiler would take nearly twice as long for all the records.
    return {static_cast<void*>(new T()), +[](void* record) { delete static_cast<T*>(record); }};
}

template <class T>
inline constexpr RecordAccess ONE_RECORD = {
    [](const void* member) {
        const auto& record = *static_cast<const Optional<T>*>(member);
        return RecordAccess::Items{record ? &*record : nullptr, record ? size_t(1) : 0};
    },
    [](void* member, size_t) -> void* { return &static_cast<Optional<T>*>(member)->Make(); },
    Optional<T>::GIVEN_OFFSET,
};

template <class T>
inline constexpr RecordAccess RECORD_LIST = {
    [](const void* member) {
        const auto& list = *static_cast<const std::vector<T>*>(member);
        return RecordAccess::Items{list.data(), list.size()};
    },
    [](void* member, size_t count) -> void* {
        auto& list = *static_cast<std::vector<T>*>(member);
        list.resize(list.size() + count);
        return list.data() + list.size() - count;
    },
};

}  // namespace VelmorGames::Codec
