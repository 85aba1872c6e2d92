#pragma once

#include <string>

#include "codec/Codec.h"

namespace VelmorGames::Codec {

// AES-256 in CBC mode with PKCS #7 padding. Key and IV are made from texts that both
// sides share: padded with spaces to 32 and 16 bytes, or cut to them.
struct CipherKey {
    CipherKey(std::string_view keyText, std::string_view ivText);

    uint8_t m_key[32];
    uint8_t m_iv[16];
};

// The enciphered parts, as if they were one array, behind `headerSize` free bytes.
Bytes Encipher(std::initializer_list<ByteView> parts, const CipherKey& key, size_t headerSize = 0);

// Throws CodecError for what this key didn't encipher.
Bytes Decipher(ByteView bytes, const CipherKey& key);

}  // namespace VelmorGames::Codec
