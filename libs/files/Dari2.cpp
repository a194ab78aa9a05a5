#include "libs/files/Dari2.h"

#include <algorithm>
#include <memory>
#include <vector>
#include <zlib.h>

namespace {

constexpr std::size_t MaximumBytes = 64 * 1024 * 1024;
constexpr int GzipWindow = 16 + MAX_WBITS;

bool Inflate(const BYTE* source, int length, std::vector<BYTE>& result)
{
    z_stream stream {};
    if (inflateInit2(&stream, GzipWindow) != Z_OK)
        return false;
    std::unique_ptr<z_stream, decltype(&inflateEnd)> end(&stream, inflateEnd);
    stream.next_in = const_cast<BYTE*>(source);
    stream.avail_in = static_cast<uInt>(length);
    for (int state = Z_OK; state == Z_OK;) {
        auto done = result.size();
        if (done >= MaximumBytes)
            return false;
        result.resize(std::max<std::size_t>(done * 2, 16384));
        stream.next_out = result.data() + done;
        stream.avail_out = static_cast<uInt>(result.size() - done);
        state = inflate(&stream, Z_NO_FLUSH);
        result.erase(result.end() - stream.avail_out, result.end());
        if (state == Z_STREAM_END)
            return true;
        if (state == Z_OK && stream.avail_in == 0 && stream.avail_out > 0)
            return false; // cut off
    }
    return false;
}

}

int Dari2A(int sourceLength, const BYTE* source, BYTE*& out, int& outLength)
{
    out = nullptr;
    outLength = 0;
    std::vector<BYTE> result;
    if (!source || sourceLength <= 0 || !Inflate(source, sourceLength, result))
        return 0;
    out = new BYTE[result.size() + 1];
    std::ranges::copy(result, out);
    out[result.size()] = 0;
    outLength = static_cast<int>(result.size());
    return 1;
}
