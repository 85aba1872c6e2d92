/*
 * Lays typed values over a flat byte buffer without any framing, so writer and reader have to
 * agree on order, widths and counts. Scalars go through Push, Pop and Peek, lists and blocks
 * through PushArray and PopArray, and both kinds come down to the bounds-checked Write and Read,
 * except Peek, which does its own check. Write stops at the buffer size, Read at the data size.
 * The cursors are independent, but BeginWrite empties the data, so what is written after it can be
 * read only after EndWrite.
 */
#pragma once

#include <bit>
#include <cstdint>
#include <cstring>
#include <optional>
#include <span>
#include <string>
#include <string_view>
#include <vector>

namespace VelmorGames::Network {

// Writes and reads little-endian values in a byte buffer, each with its own cursor.
//
// Writing: BeginWrite, pushes, EndWrite, which alone settles the data size. A push that does not fit below
// the buffer size writes nothing and returns false. Reading: BeginRead, pops, EndRead. A pop that finds too
// little data returns 0, false or nothing and leaves the cursor where it was.
class NetStream {
public:
    NetStream() = default;
    explicit NetStream(int size) { Create(size); }

    void Create(int size);
    // Assigning a fresh object resets sizes and cursors and drops the owned bytes; a borrowed
    // buffer is merely forgotten.
    void Destroy() { *this = {}; }
    // Works on somebody else's buffer, which must stay until Detach. Ignored when it is shorter than `size`.
    void Attach(std::span<uint8_t> bytes, int size);
    void Detach();

    uint8_t* GetDataBuffer() const { return m_data; }
    int GetDataSize() const { return m_dataSize; }
    int GetWriteCursor() const { return m_writeCursor; }
    // A copy of the valid data.
    std::vector<uint8_t> Dump() const { return {m_data, m_data + m_dataSize}; }

    bool BeginWrite(int offset);
    // Skipped bytes keep what they held. A negative count goes back, for instance to fill in a
    // length; go forward again before EndWrite, or the data is cut there.
    bool WriteSkip(int count) { return Skip(m_writeCursor, count); }
    // Counts from the start of the buffer: BeginWrite(4) and one PushInt32 give a data size of 8.
    void EndWrite() { m_dataSize = m_writeCursor; }

    bool BeginRead(int offset);
    // Bounded by the buffer size, not the data size; pops beyond the data then find nothing.
    bool ReadSkip(int count) { return Skip(m_readCursor, count); }
    // The data stays, so it can be read again from the start.
    void EndRead() { m_readCursor = 0; }

    // Takes one byte; the matching pop is PopInt8.
    bool PushBool(bool value) { return Push<uint8_t>(value ? 1 : 0); }
    bool PushInt8(uint8_t value) { return Push(value); }
    bool PushChar(char16_t value) { return Push(value); }
    bool PushInt16(int16_t value) { return Push(value); }
    bool PushUInt16(uint16_t value) { return Push(value); }
    bool PushInt32(int32_t value) { return Push(value); }
    bool PushUInt32(uint32_t value) { return Push(value); }
    bool PushInt64(int64_t value) { return Push(value); }
    bool PushUInt64(uint64_t value) { return Push(value); }
    bool PushFloat(float value) { return Push(value); }
    bool PushDouble(double value) { return Push(value); }

    uint8_t PopInt8() { return Pop<uint8_t>(); }
    char16_t PopChar() { return Pop<char16_t>(); }
    int16_t PopInt16() { return Pop<int16_t>(); }
    uint16_t PopUInt16() { return Pop<uint16_t>(); }
    int32_t PopInt32() { return Pop<int32_t>(); }
    uint32_t PopUInt32() { return Pop<uint32_t>(); }
    int64_t PopInt64() { return Pop<int64_t>(); }
    uint64_t PopUInt64() { return Pop<uint64_t>(); }
    float PopFloat() { return Pop<float>(); }
    double PopDouble() { return Pop<double>(); }

    // Peeks return 0 like pops when too little is left, so a 0 alone doesn't tell whether a value
    // was there.
    uint8_t PeekInt8() const { return Peek<uint8_t>(); }
    int16_t PeekInt16() const { return Peek<int16_t>(); }
    uint16_t PeekUInt16() const { return Peek<uint16_t>(); }
    int32_t PeekInt32() const { return Peek<int32_t>(); }
    uint32_t PeekUInt32() const { return Peek<uint32_t>(); }
    int64_t PeekInt64() const { return Peek<int64_t>(); }
    uint64_t PeekUInt64() const { return Peek<uint64_t>(); }

    // The first `count` values, one after the other, without a length.
    template <class T>
    bool PushArray(std::span<const T> values, int count) {
        // A count of 0 succeeds and writes nothing; a negative one or one above the span's length
        // fails before any byte moves.
        return Fits(values.size(), count) && Write(values.data(), size_t(count) * sizeof(T));
    }
    template <class T>
    bool PopArray(std::span<T> values, int count) {
        // The count is held against both the room in the span and the data left; short data leaves
        // the target untouched.
        return Fits(values.size(), count) && Read(values.data(), size_t(count) * sizeof(T));
    }
    // The same for one type each. A list that is popped into keeps its length.
    bool PushInt16Array(std::span<const int16_t> values, int count) { return PushArray(values, count); }
    bool PushUInt16Array(std::span<const uint16_t> values, int count) { return PushArray(values, count); }
    bool PushInt32Array(std::span<const int32_t> values, int count) { return PushArray(values, count); }
    bool PushUInt32Array(std::span<const uint32_t> values, int count) { return PushArray(values, count); }
    bool PushInt64Array(std::span<const int64_t> values, int count) { return PushArray(values, count); }
    bool PushUInt64Array(std::span<const uint64_t> values, int count) { return PushArray(values, count); }
    bool PushFloatArray(std::span<const float> values, int count) { return PushArray(values, count); }
    bool PushDoubleArray(std::span<const double> values, int count) { return PushArray(values, count); }

    bool PopInt16Array(std::span<int16_t> values, int count) { return PopArray(values, count); }
    bool PopUInt16Array(std::span<uint16_t> values, int count) { return PopArray(values, count); }
    bool PopInt32Array(std::span<int32_t> values, int count) { return PopArray(values, count); }
    bool PopUInt32Array(std::span<uint32_t> values, int count) { return PopArray(values, count); }
    bool PopInt64Array(std::span<int64_t> values, int count) { return PopArray(values, count); }
    bool PopUInt64Array(std::span<uint64_t> values, int count) { return PopArray(values, count); }
    bool PopFloatArray(std::span<float> values, int count) { return PopArray(values, count); }
    bool PopDoubleArray(std::span<double> values, int count) { return PopArray(values, count); }

    // The list needs at least `count` elements beforehand, since reserved capacity doesn't count:
    // an empty vector refuses a count of 1.
    bool PopBlockList(std::vector<uint8_t>& list, int count) { return PopArray(std::span(list), count); }
    bool PopInt16ArrayList(std::vector<int16_t>& list, int count) { return PopArray(std::span(list), count); }
    bool PopUInt16ArrayList(std::vector<uint16_t>& list, int count) {
        return PopArray(std::span(list), count);
    }
    bool PopInt32ArrayList(std::vector<int32_t>& list, int count) { return PopArray(std::span(list), count); }
    bool PopUInt32ArrayList(std::vector<uint32_t>& list, int count) {
        return PopArray(std::span(list), count);
    }
    bool PopInt64ArrayList(std::vector<int64_t>& list, int count) { return PopArray(std::span(list), count); }
    bool PopUInt64ArrayList(std::vector<uint64_t>& list, int count) {
        return PopArray(std::span(list), count);
    }
    bool PopFloatArrayList(std::vector<float>& list, int count) { return PopArray(std::span(list), count); }
    bool PopDoubleArrayList(std::vector<double>& list, int count) { return PopArray(std::span(list), count); }

    bool PushBlock(std::span<const uint8_t> bytes, int count) { return PushArray(bytes, count); }
    bool PopBlock(std::span<uint8_t> bytes, int count) { return PopArray(bytes, count); }
    // Filled up with zeros where the bytes or the text are shorter.
    bool PushFixedBlock(std::span<const uint8_t> bytes, int count);
    // `count` is in code units, so 4 take 8 bytes; longer text is cut, and a view without a
    // pointer is refused.
    bool PushFixedString(std::u16string_view text, int count);

    // UTF-16 code units without length or terminator; an empty text is refused.
    bool PushString(std::u16string_view text) {
        return !text.empty() && Write(text.data(), text.size() * sizeof(char16_t));
    }
    std::optional<std::u16string> PopString(int count);

private:
    static_assert(std::endian::native == std::endian::little, "values are copied as they lie in memory");

    static bool Fits(size_t have, int count) { return count >= 0 && size_t(count) <= have; }
    bool Skip(int& cursor, int count) const;
    bool Write(const void* from, size_t count);
    bool Read(void* to, size_t count);

    template <class T>
    bool Push(T value) {
        // The width comes from T alone, so a changed parameter type changes the layout.
        return Write(&value, sizeof value);
    }
    template <class T>
    T Pop() {
        T value{};
        // The result can be ignored: a failed Read leaves the zero in place.
        Read(&value, sizeof value);
        return value;
    }
    template <class T>
    T Peek() const {
        T value{};
        if (m_readCursor + int(sizeof value) <= m_dataSize) {
            std::memcpy(&value, m_data + m_readCursor, sizeof value);
        }
        return value;
    }

    // Empty while the buffer is borrowed.
    std::vector<uint8_t> m_own;
    // Points into m_own after Create, into the caller's bytes after Attach.
    uint8_t* m_data = nullptr;
    int m_bufferSize = 0;
    // End of the readable bytes, counted from the buffer's start; full at once after Attach, 0
    // after Create.
    int m_dataSize = 0;
    int m_readCursor = 0;
    int m_writeCursor = 0;
};

}  // namespace VelmorGames::Network
