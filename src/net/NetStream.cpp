/*
 * Moves raw bytes between callers and one flat buffer, either owned or borrowed. Transfers here
 * end in Write or Read, which check the whole length before they copy, so a call moves everything
 * or nothing. Both lean on a rule that BeginWrite, BeginRead and Skip keep: a cursor stays between
 * 0 and the buffer size.
 */
#include "net/NetStream.h"

#include <algorithm>

#include "net/NetLog.h"

namespace VelmorGames::Network {

namespace {
constexpr NetLogger s_logger("NetStream");
}

void NetStream::Create(int size) {
    Destroy();
    m_own.resize(std::max(size, 0));
    m_data = m_own.data();
    m_bufferSize = int(m_own.size());
}

void NetStream::Attach(std::span<uint8_t> bytes, int size) {
    // Checked before Destroy, so a refused call leaves the present buffer in use.
    if (bytes.empty() || !Fits(bytes.size(), size)) return;

    Destroy();
    m_data = bytes.data();
    m_bufferSize = m_dataSize = size;
}

void NetStream::Detach() {
    Destroy();
}

bool NetStream::BeginWrite(int offset) {
    if (offset < 0 || offset > m_bufferSize) return false;
    m_writeCursor = offset;
    m_dataSize = 0;
    return true;
}

bool NetStream::BeginRead(int offset) {
    if (offset < 0 || offset >= m_bufferSize) return false;
    m_readCursor = offset;
    return true;
}

bool NetStream::Skip(int& cursor, int count) const {
    // 64 bits keep cursor plus count from overflowing, and a negative count steps back.
    const int64_t target = int64_t(cursor) + count;
    if (target < 0 || target > m_bufferSize) return false;
    cursor = int(target);
    return true;
}

bool NetStream::Write(const void* from, size_t count) {
    if (count > size_t(m_bufferSize - m_writeCursor)) return false;
    if (count > 0) std::memcpy(m_data + m_writeCursor, from, count);
    m_writeCursor += int(count);
    return true;
}

bool NetStream::Read(void* to, size_t count) {
    // ReadSkip may pass the end of the data; without the first test the difference would turn
    // negative and become a huge size_t.
    if (m_readCursor > m_dataSize || count > size_t(m_dataSize - m_readCursor)) return false;
    if (count > 0) std::memcpy(to, m_data + m_readCursor, count);
    m_readCursor += int(count);
    return true;
}

bool NetStream::PushFixedBlock(std::span<const uint8_t> bytes, int count) {
    if (count < 1) return false;
    std::vector<uint8_t> block(bytes.begin(), bytes.begin() + std::min(bytes.size(), size_t(count)));
    block.resize(count);
    return PushBlock(block, count);
}

bool NetStream::PushFixedString(std::u16string_view text, int count) {
    if (!text.data() || count < 1) {
        s_logger.Log("PushFixedString return");
        return false;
    }
    std::u16string units(text.substr(0, count));
    units.resize(count);
    return PushString(units);
}

std::optional<std::u16string> NetStream::PopString(int count) {
    std::u16string text;
    // Tested before the resize, so a wild count allocates nothing; 3 units need 6 bytes.
    if (count < 0 || int64_t(count) * 2 > int64_t(m_dataSize) - m_readCursor) return std::nullopt;
    text.resize(count);
    Read(text.data(), text.size() * sizeof(char16_t));
    return text;
}

}  // namespace VelmorGames::Network
