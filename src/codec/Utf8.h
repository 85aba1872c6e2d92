#pragma once

#include <string>
#include <string_view>

namespace VelmorGames::Codec {

// The text itself if it is UTF-8; otherwise with U+FFFD for what is not. Texts from
// outside pass through here, so that nothing behind it meets a broken one.
std::string ToUtf8(std::string_view text);

}  // namespace VelmorGames::Codec
