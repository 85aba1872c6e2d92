#pragma once

#include "codec/Codec.h"
#include "codec/ProtoProvider.h"

namespace VelmorGames::Network {

// A message of whatever type the frame carried; false when it carried none.
struct NetMessage {
    const Codec::RecordType* m_type = nullptr;
    std::shared_ptr<void> m_record;

    explicit operator bool() const { return m_type != nullptr; }

    // Null when it is another message.
    template <Codec::IsRecord T>
    T* As() const {
        return m_type == &T::RECORD_TYPE ? static_cast<T*>(m_record.get()) : nullptr;
    }
};

// Messages to frames and back.
//
//     frame: [total length:4][message id:4][body]
//     body:  the encoded message as a stored byte array, enciphered
//
// May be called from every thread.
class ProtoHelper {
public:
    // The texts that client and servers share; see CipherKey. Set them before the first frame.
    static void SetCipher(std::string_view keyText, std::string_view ivText);
    // From "WireKey" and "WireVector" of the shipped "Config.json"; false, with nothing changed, when
    // it lacks them. Neither may ever reach a log.
    static bool SetCipherFromConfig(std::string_view json);

    // The id is 0 when the provider doesn't know the message. Throws CodecError when the
    // message can't be encoded or no cipher is set.
    static Codec::Bytes EncodeMessage(const Codec::RecordType& type, const void* message,
                                      const IProtoProvider& provider);
    template <Codec::IsRecord T>
    static Codec::Bytes EncodeMessage(const T& message, const IProtoProvider& provider) {
        return EncodeMessage(T::RECORD_TYPE, static_cast<const typename T::SchemaRecord*>(&message),
                             provider);
    }

    // The frame stands in the first `size` bytes of `data`. No message when `data` is too short
    // for it or the provider doesn't know the id; throws CodecError, with its cause nested, when
    // the body can't be read.
    static NetMessage DecodeMessage(int32_t id, Codec::ByteView data, int32_t size,
                                    const IProtoProvider& provider);
};

}  // namespace VelmorGames::Network
