#pragma once

#include "codec/Codec.h"

namespace VelmorGames::Codec {

enum class Packing { GZip, Deflate };  // RFC 1952, and RFC 1951 without any frame

// More than any honest stored record unpacks to.
inline constexpr size_t MAX_UNPACKED_SIZE = size_t{256} << 20;

Bytes Compress(ByteView bytes, Packing packing = Packing::GZip);

// Throws CodecError for damaged data, and for what unpacks to more than `maxSize` bytes.
Bytes Decompress(ByteView bytes, Packing packing = Packing::GZip, size_t maxSize = MAX_UNPACKED_SIZE);

}  // namespace VelmorGames::Codec
