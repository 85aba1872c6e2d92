/*
 * Enciphers and deciphers with AES-256 in CBC mode through OpenSSL, which also adds and removes
 * the padding. Both directions need a CipherKey made from the same texts. A failed step throws
 * from Check, and the CipherContext still frees its memory.
 */
#include "codec/Cipher.h"

#include <openssl/evp.h>

#include <algorithm>
#include <climits>

namespace VelmorGames::Codec {
namespace {

constexpr size_t BLOCK_SIZE = 16;

class CipherContext {
public:
    CipherContext() : m_context(EVP_CIPHER_CTX_new()) {
        if (!m_context) throw std::bad_alloc();
    }
    ~CipherContext() { EVP_CIPHER_CTX_free(m_context); }
    // A copy would free the same context a second time.
    CipherContext(const CipherContext&) = delete;
    CipherContext& operator=(const CipherContext&) = delete;

    operator EVP_CIPHER_CTX*() const { return m_context; }

private:
    EVP_CIPHER_CTX* m_context;
};

void Check(bool isDone) {
    if (!isDone) throw CodecError("wrong key or damaged data");
}

int CheckedSize(ByteView bytes) {
    if (bytes.size() > INT_MAX - BLOCK_SIZE) throw CodecError("too long to encipher");
    return static_cast<int>(bytes.size());
}

// Short texts are filled up with spaces and long ones cut, so "abc" and "abc " make the same key.
void FillPadded(std::span<uint8_t> target, std::string_view text) {
    std::fill(target.begin(), target.end(), uint8_t{' '});
    std::copy_n(text.begin(), std::min(text.size(), target.size()), target.begin());
}

}  // namespace

CipherKey::CipherKey(std::string_view keyText, std::string_view ivText) {
    FillPadded(m_key, keyText);
    FillPadded(m_iv, ivText);
}

Bytes Encipher(std::initializer_list<ByteView> parts, const CipherKey& key, size_t headerSize) {
    size_t size = 0;
    for (const ByteView part : parts)
        size += part.size();
    // Padding adds 1 to 16 bytes, even to full blocks: 15 bytes become 16, and 16 become 32.
    Bytes result(headerSize + (size / BLOCK_SIZE + 1) * BLOCK_SIZE);

    const CipherContext context;
    Check(EVP_EncryptInit_ex(context, EVP_aes_256_cbc(), nullptr, key.m_key, key.m_iv));
    uint8_t* at = result.data() + headerSize;
    int written = 0;
    for (const ByteView part : parts) {
        Check(EVP_EncryptUpdate(context, at, &written, part.data(), CheckedSize(part)));
        // Moves by what came out, not by what went in: of a first part of 27 bytes, 16 are written
        // and 11 wait for the next.
        at += written;
    }
    Check(EVP_EncryptFinal_ex(context, at, &written));
    return result;
}

Bytes Decipher(ByteView bytes, const CipherKey& key) {
    // Even empty input enciphers to one block, so no bytes at all is an error.
    Check(!bytes.empty() && bytes.size() % BLOCK_SIZE == 0);
    Bytes result(bytes.size() + BLOCK_SIZE);

    const CipherContext context;
    Check(EVP_DecryptInit_ex(context, EVP_aes_256_cbc(), nullptr, key.m_key, key.m_iv));
    int written = 0;
    int last = 0;
    Check(EVP_DecryptUpdate(context, result.data(), &written, bytes.data(), CheckedSize(bytes)));
    Check(EVP_DecryptFinal_ex(context, result.data() + written, &last));
    // Drops the padding and the spare block.
    result.resize(static_cast<size_t>(written + last));
    return result;
}

}  // namespace VelmorGames::Codec
