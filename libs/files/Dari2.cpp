/*
 * Unpacks gzip data in memory, letting the result grow round by round until zlib reports the
 * stream's end, the limit is reached or the input fails.
 */
#include "libs/files/Dari2.h"

#include <algorithm>
#include <memory>
#include <zlib.h>

namespace {

constexpr std::size_t MaximumBytes = 64 * 1024 * 1024;
constexpr int GzipWindow = 16 + MAX_WBITS;

}

std::optional<std::string> Dari2A(std::string_view source)
{
    z_stream stream {};
    if (inflateInit2(&stream, GzipWindow) != Z_OK)
        return {};
    std::unique_ptr<z_stream, decltype(&inflateEnd)> end(&stream, inflateEnd);
    stream.next_in = reinterpret_cast<Bytef*>(const_cast<char*>(source.data()));
    stream.avail_in = static_cast<uInt>(source.size());
    std::string result;
    for (int state = Z_OK; state == Z_OK;) {
        auto done = result.size();
        if (done >= MaximumBytes)
            return {};
        // Each full round doubles the buffer: 16384, 32768 and so on, up to exactly 64 MB. Growing
        // may move it, so next_out is set anew.
        result.resize(std::max<std::size_t>(done * 2, 16384));
        stream.next_out = reinterpret_cast<Bytef*>(result.data()) + done;
        stream.avail_out = static_cast<uInt>(result.size() - done);
        state = inflate(&stream, Z_NO_FLUSH);
        // Drops what inflate left unfilled, so that size counts real bytes again.
        result.resize(result.size() - stream.avail_out);
        if (state == Z_STREAM_END)
            return result;
        if (state == Z_OK && stream.avail_in == 0 && stream.avail_out > 0)
            return {}; // cut off
    }
    return {};
}
