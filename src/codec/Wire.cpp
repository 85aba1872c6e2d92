/*
 * Handles the rarer paths of the wire format, which the inline methods call when theirs don't
 * suffice: numbers of several bytes, values passed over unread, and more room in a buffer that
 * fills from its end.
 */
#include "codec/Wire.h"

#include <algorithm>

namespace VelmorGames::Codec {

void WireReader::Fail(const char* why) {
    throw CodecError(std::string("damaged record: ") + why);
}

// The lowest seven bits come first: AC 02 gives 0x2C + (2 << 7) = 300.
uint64_t WireReader::LongVarint() {
    uint64_t value = 0;
    for (int shift = 0; shift < 70; shift += 7) {
        if (m_at == m_end) Fail("cut short");
        const uint8_t byte = *m_at++;
        value |= static_cast<uint64_t>(byte & 0x7F) << shift;
        if (byte < 0x80) return value;
    }
    Fail("endless number");
}

void WireReader::Skip(uint32_t tag, int depth) {
    constexpr int MAX_DEPTH = 32;
    switch (static_cast<WireType>(tag & 7)) {
        case WireType::Varint:
            Varint();
            return;
        case WireType::Fixed64:
            Take(8);
            return;
        case WireType::Bytes:
            Block();
            return;
        case WireType::Fixed32:
            Take(4);
            return;
        case WireType::GroupStart:
            // Bounds the recursion: the outermost group has depth 0, so 32 may nest.
            if (depth == MAX_DEPTH) Fail("nested too deeply");
            for (;;) {
                const uint32_t inner = Tag();
                if ((inner & 7) == static_cast<uint32_t>(WireType::GroupEnd)) {
                    if (inner >> 3 != tag >> 3) Fail("group ends as another");
                    return;
                }
                Skip(inner, depth + 1);
            }
        // A GroupEnd outside of a group lands here too.
        default:
            Fail("no such kind of value");
    }
}

uint8_t* WireBuffer::PutLongVarint(uint8_t* at, uint64_t value) {
    // Rounds up to whole groups of seven bits: 0x200000 has 22 bits and takes (22 + 6) / 7 = 4
    // bytes. PutVarint keeps 0 away, which would get no room.
    at -= (std::bit_width(value) + 6) / 7;
    uint8_t* byte = at;
    for (; value >= 0x80; value >>= 7)
        *byte++ = static_cast<uint8_t>(value | 0x80);
    *byte = static_cast<uint8_t>(value);
    return at;
}

uint8_t* WireBuffer::Grow(uint8_t* at, size_t size) {
    const size_t used = static_cast<size_t>(End() - at);
    const size_t newSize = std::max(m_size * 4, used + size);
    auto larger = std::make_unique_for_overwrite<uint8_t[]>(newSize);
    // What is written sits at the end and moves to the new end, while the old buffer that `at`
    // points into still lives.
    std::memcpy(larger.get() + newSize - used, at, used);
    m_buffer = std::move(larger);
    m_size = newSize;
    return End() - used;
}

}  // namespace VelmorGames::Codec
