#include "platform/backend/surface.h"

#include <malloc.h>
#include <sys/mman.h>
#include <unistd.h>

namespace {

constexpr std::size_t FewestBytesMappedAhead = 64 * 1024;

// A page that opens makes several surfaces as large as those just freed. Left to itself the heap gives these back to
// the system, and getting them again takes ten times as long as drawing the page.
constexpr int LargestHeapBlock = 32 << 20, MostSpareBytes = 64 << 20;
const bool keepsFreedPixels = mallopt(M_MMAP_THRESHOLD, LargestHeapBlock) && mallopt(M_TRIM_THRESHOLD, MostSpareBytes);

// One call in place of a fault for each page, which is most of what a new window costs. A kernel may refuse it.
void MapAhead(void* block, std::size_t bytes)
{
    if (bytes < FewestBytesMappedAhead)
        return;
    auto pageSize = static_cast<std::size_t>(sysconf(_SC_PAGESIZE));
    if (!std::align(pageSize, pageSize, block, bytes))
        return;
    madvise(block, bytes - bytes % pageSize, MADV_HUGEPAGE);
    madvise(block, bytes - bytes % pageSize, MADV_POPULATE_WRITE);
}

}

Surface::Surface(int width, int height, int scale, bool opaque, std::uint32_t fill)
    : m_width(width)
    , m_height(height)
    , m_scale(scale)
    , m_opaque(opaque)
{
    auto count = static_cast<std::size_t>(DeviceWidth()) * static_cast<std::size_t>(DeviceHeight());
    m_pixels.reserve(count);
    MapAhead(m_pixels.data(), count * sizeof fill);
    m_pixels.assign(count, fill);
}
