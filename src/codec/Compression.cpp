/*
 * Packs and unpacks whole byte arrays in memory with zlib. Both directions set up a stream over
 * the input, let Run drive it into a growing result and then release it. Only Z_STREAM_END counts
 * as success.
 */
#include "codec/Compression.h"

#include <zlib.h>

#include <algorithm>
#include <climits>

namespace VelmorGames::Codec {
namespace {

// What zlib calls the size of the window, with its frame folded in.
int WindowBits(Packing packing) {
    // With the usual MAX_WBITS of 15, 31 asks for the gzip frame and -15 for bare deflate data.
    return packing == Packing::GZip ? MAX_WBITS + 16 : -MAX_WBITS;
}

z_stream StreamOver(ByteView bytes) {
    // zlib counts the input in a 32-bit uInt, and a longer size would be cut.
    if (bytes.size() > UINT_MAX) throw CodecError("too long to pack");
    z_stream stream{};
    stream.next_in = const_cast<Bytef*>(bytes.data());
    stream.avail_in = static_cast<uInt>(bytes.size());
    return stream;
}

// Runs until zlib reports anything but progress; returns that.
template <class Step>
int Run(z_stream& stream, Bytes& result, size_t maxSize, Step step) {
    int state = Z_OK;
    while (state == Z_OK) {
        const size_t done = stream.total_out;
        if (done == result.size()) {
            // Only marks that the limit is reached; the callers turn it into a CodecError.
            if (done >= maxSize) return Z_MEM_ERROR;
            result.resize(std::min(maxSize, done * 2));
        }
        // Set anew each round, as resize may have moved the bytes.
        stream.next_out = result.data() + done;
        stream.avail_out = static_cast<uInt>(std::min<size_t>(result.size() - done, UINT_MAX));
        state = step(&stream);
    }
    result.resize(stream.total_out);
    return state;
}

}  // namespace

Bytes Compress(ByteView bytes, Packing packing) {
    z_stream stream = StreamOver(bytes);
    if (deflateInit2(&stream, Z_DEFAULT_COMPRESSION, Z_DEFLATED, WindowBits(packing), 8,
                     Z_DEFAULT_STRATEGY) != Z_OK) {
        throw std::bad_alloc();
    }
    Bytes result(deflateBound(&stream, stream.avail_in));
    const int state = Run(stream, result, SIZE_MAX, [](z_stream* s) { return deflate(s, Z_FINISH); });
    deflateEnd(&stream);
    if (state != Z_STREAM_END) throw CodecError("can't be packed");
    return result;
}

Bytes Decompress(ByteView bytes, Packing packing, size_t maxSize) {
    z_stream stream = StreamOver(bytes);
    if (inflateInit2(&stream, WindowBits(packing)) != Z_OK) throw std::bad_alloc();
    // A first guess that Run doubles as needed: 1000 packed bytes start with 4096, 5000 with
    // 20000.
    Bytes result(std::min(maxSize, std::max<size_t>(4096, bytes.size() * 4)));
    const int state = Run(stream, result, maxSize, [](z_stream* s) { return inflate(s, Z_NO_FLUSH); });
    inflateEnd(&stream);
    if (state != Z_STREAM_END) throw CodecError("damaged or oversized packed data");
    return result;
}

}  // namespace VelmorGames::Codec
