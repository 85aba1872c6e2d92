#pragma once

#include "codec/Cipher.h"

namespace VelmorGames {

// One byte array as a stored object, enciphered, packed or plain. The wire uses the
// enciphered form: despite its name, that one isn't packed.
// Failures are CodecErrors that carry what caused them (std::rethrow_if_nested).
class AESSerialize {
public:
    static Codec::Bytes CompressEncryptToBytes(Codec::ByteView obj, std::string_view keyText,
                                               std::string_view ivText);
    static Codec::Bytes DecompressDecryptToObject(Codec::ByteView bytes, std::string_view keyText,
                                                  std::string_view ivText);

    static Codec::Bytes CompressedToBytes(Codec::ByteView obj);
    static Codec::Bytes DecompressToObject(Codec::ByteView bytes);

    static Codec::Bytes ObjectToBytes(Codec::ByteView obj);
    static Codec::Bytes BytesToObject(Codec::ByteView bytes);

    // The same with a ready key; the enciphered form stands behind `headerSize` free bytes.
    static Codec::Bytes Encipher(Codec::ByteView obj, const Codec::CipherKey& key, size_t headerSize);
    static Codec::Bytes Decipher(Codec::ByteView bytes, const Codec::CipherKey& key);
};

}  // namespace VelmorGames
