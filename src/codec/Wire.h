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

// Room for bytes that are written from the last to the first: when a record's length is due,
// the record stands there already, and nothing has to be measured beforehand. `at` is always
// the byte that was written last; the compiler keeps it in a register.
class WireBuffer {
public:
    // Enough for a tag and a number.
    static constexpr size_t NUMBER_SIZE = 16;

    uint8_t* End() const { return m_buffer.get() + m_size; }

    // At least that many bytes before `at`, which moves when the buffer has to grow.
    uint8_t* Reserve(uint8_t* at, size_t size) {
        return static_cast<size_t>(at - m_buffer.get()) >= size ? at : Grow(at, size);
    }

    // These need their room reserved.
    static uint8_t* PutVarint(uint8_t* at, uint64_t value) {
        // A branch for each usual length: the processor guesses it and needn't wait for the sum.
        if (value < 0x80) {
            at[-1] = static_cast<uint8_t>(value);
            return at - 1;
        }
        if (value < 0x4000) {
            at[-2] = static_cast<uint8_t>(value | 0x80);
            at[-1] = static_cast<uint8_t>(value >> 7);
            return at - 2;
        }
        if (value < 0x200000) {
            at[-3] = static_cast<uint8_t>(value | 0x80);
            at[-2] = static_cast<uint8_t>(value >> 7 | 0x80);
            at[-1] = static_cast<uint8_t>(value >> 14);
            return at - 3;
        }
        return PutLongVarint(at, value);
    }
    static uint8_t* PutTag(uint8_t* at, int32_t number, WireType type) {
        const uint32_t tag = static_cast<uint32_t>(number) << 3 | static_cast<uint32_t>(type);
        if (tag >= 0x80) return PutVarint(at, tag);
        *--at = static_cast<uint8_t>(tag);
        return at;
    }

    uint8_t* PutBytes(uint8_t* at, const void* bytes, size_t size) {
        at = Reserve(at, size) - size;
        if (size > 0) std::memcpy(at, bytes, size);
        return at;
    }

private:
    static uint8_t* PutLongVarint(uint8_t* at, uint64_t value);
    uint8_t* Grow(uint8_t* at, size_t size);

    size_t m_size = 4096;
    std::unique_ptr<uint8_t[]> m_buffer = std::make_unique_for_overwrite<uint8_t[]>(m_size);
};

static_assert(std::endian::native == std::endian::little);

}  // namespace VelmorGames::Codec
