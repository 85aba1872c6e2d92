#pragma once

#include <string>

#include "codec/Codec.h"

namespace VelmorGames::Codec {

std::string ToBase64(ByteView bytes);

// Throws CodecError for anything else than Base64 text.
Bytes FromBase64(std::string_view text);

}  // namespace VelmorGames::Codec
