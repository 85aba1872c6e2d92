/*
 * Puts a fixed 27-byte head before a byte array and one byte after it, and takes the array out
 * again once both prove to be as expected. The result can be enciphered, deflated or left plain;
 * the way back undoes that layer and then goes through ArrayIn. The enciphered and deflated routes
 * run inside Wrapped, while the plain ones throw their errors directly.
 */
#include "codec/AESSerialize.h"

#include <algorithm>
#include <array>
#include <climits>
#include <cstring>

#include "codec/Compression.h"

// One byte array as a stored object is always these bytes:
//
//     00  01000000 FFFFFFFF 01000000 00000000   header: root object 1, no headers, version 1.0
//     0F  01000000 [length:4] 02 [bytes]        array of a primitive type, object 1, of bytes
//     0B                                        end
namespace VelmorGames {
namespace {

using Codec::Bytes;
using Codec::ByteView;
using Codec::CodecError;

// 17 bytes of header, the 0F and the four bytes of the object number come before the length.
constexpr size_t LENGTH_OFFSET = 22;
constexpr std::array<uint8_t, 27> PREFIX = {0x00, 1, 0, 0,    0, 0xFF, 0xFF, 0xFF, 0xFF, 1, 0, 0, 0, 0,
                                            0,    0, 0, 0x0F, 1, 0,    0,    0,    0,    0, 0, 0, 2};
constexpr std::array<uint8_t, 1> END = {0x0B};

std::array<uint8_t, PREFIX.size()> PrefixFor(ByteView obj) {
    if (obj.size() > INT32_MAX) throw CodecError("byte array too long");
    const uint32_t length = static_cast<uint32_t>(obj.size());
    std::array<uint8_t, PREFIX.size()> prefix = PREFIX;
    // Copies the machine's own byte order, so it needs a little-endian one: 300 is stored as 2C 01
    // 00 00.
    std::memcpy(&prefix[LENGTH_OFFSET], &length, sizeof(length));
    return prefix;
}

// The array's place within `bytes`.
ByteView ArrayIn(ByteView bytes) {
    const size_t frame = PREFIX.size() + END.size();
    // An empty array takes 28 bytes; anything shorter would make the subtraction below wrap
    // around.
    if (bytes.size() >= frame) {
        const ByteView obj = bytes.subspan(PREFIX.size(), bytes.size() - frame);
        // The expected head is built from the size actually there, so comparing it checks the
        // stored length as well.
        if (std::ranges::equal(bytes.first(PREFIX.size()), PrefixFor(obj)) && bytes.back() == END[0])
            return obj;
    }
    throw CodecError("no stored byte array");
}

Bytes TakeArray(Bytes bytes) {
    // Keeps only the size, since erase makes the view invalid. The resize then cuts off the end
    // byte.
    const size_t size = ArrayIn(bytes).size();
    bytes.erase(bytes.begin(), bytes.begin() + PREFIX.size());
    bytes.resize(size);
    return bytes;
}

template <class Work>
Bytes Wrapped(Work work) {
    try {
        return work();
    } catch (const std::exception& failure) {
        std::throw_with_nested(CodecError(failure.what()));
    }
}

}  // namespace

Bytes AESSerialize::Encipher(ByteView obj, const Codec::CipherKey& key, size_t headerSize) {
    // The head is a temporary, but it lives until the call is over, so the view of it holds.
    return Wrapped([&] { return Codec::Encipher({PrefixFor(obj), obj, END}, key, headerSize); });
}

Bytes AESSerialize::Decipher(ByteView bytes, const Codec::CipherKey& key) {
    return Wrapped([&] { return TakeArray(Codec::Decipher(bytes, key)); });
}

Bytes AESSerialize::CompressEncryptToBytes(ByteView obj, std::string_view keyText, std::string_view ivText) {
    return Encipher(obj, {keyText, ivText}, 0);
}

Bytes AESSerialize::DecompressDecryptToObject(ByteView bytes, std::string_view keyText,
                                              std::string_view ivText) {
    return Decipher(bytes, {keyText, ivText});
}

Bytes AESSerialize::CompressedToBytes(ByteView obj) {
    return Wrapped([&] { return Codec::Compress(ObjectToBytes(obj), Codec::Packing::Deflate); });
}

Bytes AESSerialize::DecompressToObject(ByteView bytes) {
    return Wrapped([&] { return TakeArray(Codec::Decompress(bytes, Codec::Packing::Deflate)); });
}

Bytes AESSerialize::ObjectToBytes(ByteView obj) {
    const auto prefix = PrefixFor(obj);
    Bytes bytes;
    bytes.reserve(prefix.size() + obj.size() + END.size());
    bytes.insert(bytes.end(), prefix.begin(), prefix.end());
    bytes.insert(bytes.end(), obj.begin(), obj.end());
    bytes.push_back(END[0]);
    return bytes;
}

Bytes AESSerialize::BytesToObject(ByteView bytes) {
    const ByteView obj = ArrayIn(bytes);
    return {obj.begin(), obj.end()};
}

}  // namespace VelmorGames
