/*
 * Makes enciphered frames from messages and messages from frames, with one cipher for the whole
 * process. Encoding runs through Codec::Encode and Encipher and then fills in the header; decoding
 * asks the provider for the type, deciphers the body and reads it into a new record. A cipher must
 * be set before either.
 */
#include "codec/ProtoHelper.h"

#include <cstring>
#include <mutex>
#include <nlohmann/json.hpp>

#include "codec/AESSerialize.h"

namespace VelmorGames::Network {
namespace {

constexpr int32_t HEADER_SIZE = 8;

std::mutex s_cipherLock;
std::optional<Codec::CipherKey> s_cipher;

// Returns a copy, so the lock is held only briefly and a later SetCipher doesn't disturb a frame
// in work.
Codec::CipherKey Cipher() {
    const std::lock_guard lock(s_cipherLock);
    if (!s_cipher) throw Codec::CodecError("no wire cipher set");
    return *s_cipher;
}

}  // namespace

void ProtoHelper::SetCipher(std::string_view keyText, std::string_view ivText) {
    const std::lock_guard lock(s_cipherLock);
    s_cipher.emplace(keyText, ivText);
}

bool ProtoHelper::SetCipherFromConfig(std::string_view json) {
    // The false makes broken JSON a discarded value instead of an exception; it is no object, so
    // both texts stay empty.
    const nlohmann::json config = nlohmann::json::parse(json, nullptr, false);
    const auto textOf = [&config](const char* name) {
        const auto text = config.is_object() ? config.find(name) : config.end();
        return text != config.end() && text->is_string() ? text->get<std::string>() : std::string();
    };
    const std::string keyText = textOf("WireKey"), ivText = textOf("WireVector");
    if (keyText.empty() || ivText.empty()) return false;
    SetCipher(keyText, ivText);
    return true;
}

Codec::Bytes ProtoHelper::EncodeMessage(const Codec::RecordType& type, const void* message,
                                        const IProtoProvider& provider) {
    Codec::Bytes frame = AESSerialize::Encipher(Codec::Encode(type, message), Cipher(), HEADER_SIZE);
    // The length includes the header: a body of 32 bytes gives 40.
    const int32_t header[] = {static_cast<int32_t>(frame.size()), provider.GetIdByType(type)};
    static_assert(sizeof(header) == HEADER_SIZE);
    std::memcpy(frame.data(), header, sizeof(header));
    return frame;
}

NetMessage ProtoHelper::DecodeMessage(int32_t id, Codec::ByteView data, int32_t size,
                                      const IProtoProvider& provider) {
    const Codec::RecordType* type = provider.GetTypeById(id);
    if (data.size() < HEADER_SIZE || !type) return {};
    // Subtracted in 64 bits, as a size near INT32_MIN would overflow. With 40 bytes of data, a
    // size of 49 gives no message.
    if (int64_t{size} - HEADER_SIZE > std::ssize(data)) return {};
    try {
        if (size < HEADER_SIZE || size > std::ssize(data)) throw Codec::CodecError("no whole frame");
        const Codec::ByteView body = data.subspan(HEADER_SIZE, static_cast<size_t>(size - HEADER_SIZE));
        NetMessage message{type, type->m_make()};
        Codec::DecodeInto(*type, message.m_record.get(), AESSerialize::Decipher(body, Cipher()));
        return message;
    } catch (const std::exception&) {
        std::throw_with_nested(
            Codec::CodecError("Deserialize msg[" + std::to_string(id) + ", " + type->FullName() + "] error"));
    }
}

}  // namespace VelmorGames::Network
