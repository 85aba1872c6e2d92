#pragma once

#include <span>
#include <stdexcept>

#include "codec/RecordType.h"

// Records to bytes and back, in the Protocol Buffers encoding.
//
//     const Codec::Bytes bytes = Codec::Encode(request);
//     const auto reply = Codec::Decode<Protocol::S2CChatAck>(bytes);
//
// Two rules are stricter than elsewhere: a value that its enum doesn't list can be
// neither written nor read, and single fields are not tracked: a missing number reads
// as 0. A new record whose enum has no member 0 needs that field set before it is written.
// All functions may be called from every thread.
namespace VelmorGames::Codec {

using ByteView = std::span<const uint8_t>;

// Bytes that are no such record, or a record that can't be written.
class CodecError : public std::runtime_error {
public:
    using std::runtime_error::runtime_error;
};

// Throw CodecError.
Bytes Encode(const RecordType& type, const void* record);
void DecodeInto(const RecordType& type, void* record, ByteView bytes);

template <IsRecord T>
Bytes Encode(const T& record) {
    return Encode(T::RECORD_TYPE, &record);
}

template <IsRecord T>
T Decode(ByteView bytes) {
    T record{};
    DecodeInto(T::RECORD_TYPE, &record, bytes);
    return record;
}

}  // namespace VelmorGames::Codec
