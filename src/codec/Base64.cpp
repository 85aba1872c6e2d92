/*
 * Turns bytes into Base64 text and back with OpenSSL's block functions, after checking what these
 * don't: that lengths fit an int and that the text is well formed.
 */
#include "codec/Base64.h"

#include <openssl/evp.h>

#include <algorithm>
#include <climits>

namespace VelmorGames::Codec {

std::string ToBase64(ByteView bytes) {
    if (bytes.size() > INT_MAX / 2) throw CodecError("too long for Base64");
    // Every started group of three bytes gives four characters, so 5 bytes give 8.
    std::string text((bytes.size() + 2) / 3 * 4, '\0');
    EVP_EncodeBlock(reinterpret_cast<uint8_t*>(text.data()), bytes.data(), static_cast<int>(bytes.size()));
    return text;
}

Bytes FromBase64(std::string_view text) {
    const size_t padding = text.ends_with("==") ? 2 : text.ends_with('=') ? 1 : 0;
    const auto isDigit = [](char c) {
        return (c >= 'A' && c <= 'Z') || (c >= 'a' && c <= 'z') || (c >= '0' && c <= '9') || c == '+' ||
               c == '/';
    };
    const std::string_view digits = text.substr(0, text.size() - padding);
    if (text.size() % 4 != 0 || text.size() > INT_MAX || !std::ranges::all_of(digits, isDigit)) {
        throw CodecError("no Base64");
    }
    Bytes bytes(text.size() / 4 * 3);
    EVP_DecodeBlock(bytes.data(), reinterpret_cast<const uint8_t*>(text.data()),
                    static_cast<int>(text.size()));
    // OpenSSL counts padding as zero bytes: "QQ==" decodes to three, and cutting two leaves the
    // single "A".
    bytes.erase(bytes.end() - static_cast<ptrdiff_t>(padding), bytes.end());
    return bytes;
}

}  // namespace VelmorGames::Codec
