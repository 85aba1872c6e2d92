#pragma once

#include <cstdint>
#include <new>
#include <optional>
#include <string>
#include <utility>
#include <vector>

// What the generated records are made of. They are plain structs, one header for
// each schema file: "protocol/login.h" for messages (VelmorGames::Protocol) and
// "tables/heroes.h" for table records (VelmorGames::Template).
//
//     Protocol::C2SChatReq request{.Type = ..., .Text = "hello"};
//     if (reply.Code == Protocol::S2CChatAck::ResultCode::Success) ...
//
// Texts are Codec::Text, single records and byte arrays Codec::Optional, lists
// std::vector, all else plain numbers and enums. "codec/Codec.h" turns records into
// bytes and back; "codec/RecordType.h" walks their fields and names their enums.
namespace VelmorGames::Codec {

struct RecordType;
struct EnumType;

using Bytes = std::vector<uint8_t>;

// A std::string that also knows whether it was given at all: an absent text reads as
// empty and compares equal to "", but is left out when its record is written.
class Text : public std::string {
public:
    Text() = default;
    Text(std::nullptr_t) {}
    Text(const char* text) : std::string(text), m_isGiven(true) {}
    Text(std::string_view text) : std::string(text), m_isGiven(true) {}
    Text(const std::string& text) : std::string(text), m_isGiven(true) {}
    Text(std::string&& text) noexcept : std::string(std::move(text)), m_isGiven(true) {}

    bool IsAbsent() const { return !m_isGiven && empty(); }

private:
    bool m_isGiven = false;
};

// A record or byte array that may be absent. Unlike with std::optional, reaching into
// an absent one throws std::bad_optional_access: what a peer left out must not crash us.
// (It is also much quicker to compile, and each record holds many.)
template <class T>
class Optional {
public:
    // Where the codec finds out whether there is a value; the value itself stands at 0.
    static constexpr size_t GIVEN_OFFSET = sizeof(T);

    Optional() {}
    Optional(std::nullopt_t) {}
    Optional(const T& value) { Make() = value; }
    Optional(T&& value) { Make() = std::move(value); }
    Optional(const Optional& other) {
        if (other) Make() = other.m_value;
    }
    Optional(Optional&& other) noexcept {
        if (other) Make() = std::move(other.m_value);
    }
    Optional& operator=(const Optional& other) {
        if (!other) {
            reset();
        } else {
            Make() = other.m_value;
        }
        return *this;
    }
    Optional& operator=(Optional&& other) noexcept {
        if (!other) {
            reset();
        } else {
            Make() = std::move(other.m_value);
        }
        return *this;
    }
    ~Optional() { reset(); }

    explicit operator bool() const { return m_isGiven; }
    bool has_value() const { return m_isGiven; }

    T& operator*() { return Checked().m_value; }
    const T& operator*() const { return Checked().m_value; }
    T* operator->() { return &Checked().m_value; }
    const T* operator->() const { return &Checked().m_value; }

    // The value itself, made first if it is absent.
    T& Make() {
        if (!m_isGiven) new (&m_value) T();
        m_isGiven = true;
        return m_value;
    }
    void reset() {
        if (std::exchange(m_isGiven, false)) m_value.~T();
    }

    friend bool operator==(const Optional& a, const Optional& b) {
        return a.m_isGiven == b.m_isGiven && (!a.m_isGiven || a.m_value == b.m_value);
    }

private:
    const Optional& Checked() const { return m_isGiven ? *this : throw std::bad_optional_access(); }
    Optional& Checked() { return m_isGiven ? *this : throw std::bad_optional_access(); }

    union {
        T m_value;
    };
    bool m_isGiven = false;
};

// Fields that a received message carried and the schema doesn't know, as they came:
// they are written back behind the known ones.
class ExtensionStore {
public:
    ExtensionStore() = default;
    ExtensionStore(const ExtensionStore& other)
        : m_fields(other.m_fields ? Copy(*other.m_fields) : nullptr) {}
    ExtensionStore(ExtensionStore&& other) noexcept : m_fields(std::exchange(other.m_fields, nullptr)) {}
    ExtensionStore& operator=(ExtensionStore other) noexcept {
        std::swap(m_fields, other.m_fields);
        return *this;
    }
    ~ExtensionStore() {
        if (m_fields) Free(m_fields);
    }

    // Null when there are none and none shall be made.
    std::string* Get(bool createIfMissing) {
        if (!m_fields && createIfMissing) m_fields = Copy({});
        return m_fields;
    }
    const std::string* Get() const { return m_fields; }

private:
    static std::string* Copy(const std::string& fields);
    static void Free(std::string* fields);

    std::string* m_fields = nullptr;
};

// Equal in every field, an absent text or record being another value than an empty one.
// Every record has `==` by this.
bool AreEqual(const RecordType& type, const void* a, const void* b);

}  // namespace VelmorGames::Codec
