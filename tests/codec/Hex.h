#pragma once

#include <string_view>

#include "codec/Record.h"

// "0A 03" as bytes.
inline VelmorGames::Codec::Bytes FromHex(std::string_view hex) {
    VelmorGames::Codec::Bytes bytes;
    int high = -1;
    for (const char c : hex) {
        if (c == ' ') continue;
        const int digit = c <= '9' ? c - '0' : c - 'A' + 10;
        if (high >= 0) bytes.push_back(static_cast<uint8_t>(high * 16 + digit));
        high = high >= 0 ? -1 : digit;
    }
    return bytes;
}
