#pragma once

#include "codec/Codec.h"

namespace VelmorGames::Codec {

constexpr size_t SIGNATURE_BYTES = 64;

// Ed25519: whether the owner of this key, of 32 bytes, has signed these bytes. False for a key that is none.
bool IsSigned(ByteView bytes, ByteView signature, ByteView publicKey);

}  // namespace VelmorGames::Codec
