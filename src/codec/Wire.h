#pragma once

#include <bit>
#include <cstring>

#include "codec/Codec.h"

// The Protocol Buffers encoding, below the level of records.
//
//     field: [tag: number * 8 + wire type][value]
//     value: varint | 8 bytes | [length][bytes] | 4 bytes
namespace VelmorGames::Codec {

enum class WireType : uint8_t {
    Varint = 0,
    Fixed64 = 1,
    Bytes = 2,
    GroupStart = 3,
    GroupEnd = 4,
    Fixed32 = 5
};

// Walks over bytes from outside. Whatever would lead past their end throws CodecError.
class WireReader {
public:
    explicit WireReader(ByteView bytes) : m_at(bytes.data()), m_end(bytes.data() + bytes.size()) {}

    bool IsAtEnd() const { return m_at == m_end; }
    const uint8_t* At() const { return m_at; }

    uint64_t Varint() {
        if (m_at < m_end && *m_at < 0x80) return *m_at++;
        return LongVarint();
    }
    uint32_t Tag() {
        const uint64_t tag = Varint();
        if (tag > UINT32_MAX || tag < 8) Fail("no field number");
        return static_cast<uint32_t>(tag);
    }
    uint64_t Fixed64() {
        uint64_t value;
        std::memcpy(&value, Take(sizeof(value)), sizeof(value));
        return value;
    }
    ByteView Block() {
        const uint64_t length = Varint();
        return {Take(length), static_cast<size_t>(length)};
    }
    // The value behind a tag that nobody knows.
    void Skip(uint32_t tag, int depth = 0);

    [[noreturn]] static void Fail(const char* why);

private:
    uint64_t LongVarint();
    const uint8_t* Take(uint64_t length) {
        if (length > static_cast<uint64_t>(m_end - m_at)) Fail("cut short");
        const uint8_t* start = m_at;
        m_at += length;
        return start;
    }

    const uint8_t* m_at;
    const uint8_t* m_end;
};

// Writes from the last byte to the first: when a record's length is due, the record
// stands there already, and nothing has to be measured beforehand.
class WireWriter {
public:
    WireWriter() : m_buffer(INITIAL_SIZE), m_at(m_buffer.data() + m_buffer.size()) {}

    size_t Size() const { return static_cast<size_t>(m_buffer.data() + m_buffer.size() - m_at); }
    ByteView Written() const { return {m_at, Size()}; }

    void Varint(uint64_t value) {
        uint8_t* at = Make(10);
        if (value < 0x80) {
            *--at = static_cast<uint8_t>(value);
        } else {
            const int length = (std::bit_width(value) + 6) / 7;
            at -= length;
            for (int i = 0; i < length - 1; ++i, value >>= 7)
                at[i] = static_cast<uint8_t>(value | 0x80);
            at[length - 1] = static_cast<uint8_t>(value);
        }
        m_at = at;
    }
    void Tag(int32_t number, WireType type) {
        Varint(static_cast<uint32_t>(number) << 3 | static_cast<uint32_t>(type));
    }
    void Fixed64(uint64_t value) { Raw(&value, sizeof(value)); }
    void Raw(const void* bytes, size_t size) {
        m_at = Make(size) - size;
        if (size > 0) std::memcpy(m_at, bytes, size);
    }

private:
    static constexpr size_t INITIAL_SIZE = 1024;

    // The place to write before, with that many bytes free in front of it.
    uint8_t* Make(size_t size) {
        if (static_cast<size_t>(m_at - m_buffer.data()) < size) Grow(size);
        return m_at;
    }
    void Grow(size_t size);

    Bytes m_buffer;
    uint8_t* m_at;
};

static_assert(std::endian::native == std::endian::little);

}  // namespace VelmorGames::Codec
