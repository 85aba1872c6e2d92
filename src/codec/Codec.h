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

inline ByteView AsBytes(std::string_view text) {
    return {reinterpret_cast<const uint8_t*>(text.data()), text.size()};
}

// Bytes that are no such record, or a record that can't be written.
class CodecError : public std::runtime_error {
public:
    using std::runtime_error::runtime_error;
};

// All of them throw CodecError.
Bytes Encode(const RecordType& type, const void* record);
// Adds to what the record holds; one that a failure left half read is to be dropped.
void DecodeInto(const RecordType& type, void* record, ByteView bytes);
// The rows of a table asset, each the bytes of one record.
std::vector<ByteView> SplitRows(ByteView asset);

// Also for classes derived from a record: their own members neither are written nor touched.
template <IsRecord T>
Bytes Encode(const T& record) {
    return Encode(T::RECORD_TYPE, static_cast<const typename T::SchemaRecord*>(&record));
}

template <IsRecord T>
void DecodeInto(T& record, ByteView bytes) {
    DecodeInto(T::RECORD_TYPE, static_cast<typename T::SchemaRecord*>(&record), bytes);
}

template <IsRecord T>
T Decode(ByteView bytes) {
    T record{};
    DecodeInto(record, bytes);
    return record;
}

}  // namespace VelmorGames::Codec
