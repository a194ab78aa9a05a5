/*
 * Keeps a list of drawn texts per window or surface and edits it as drawing goes on. Adding a text
 * drops older ones beneath it, filling drops those it covers, and copying or scrolling moves their
 * rectangles. Areas given in pixels of a context are turned into client points before they are
 * compared with stored ones; scrolling gets client points at once. One lock guards the map and its
 * lists.
 */
#include "platform/gdi/recorder.h"

#include "platform/gdi/context.h"

#include <map>
#include <mutex>
#include <numeric>

bool IsRecordingTexts = false;

namespace {

// By window, or by bitmap for memory contexts. Rectangles in client points.
// Never destroyed: static surfaces end later.
auto& texts = *new std::map<const void*, std::vector<DrawnText>>;
// Recursive because copying calls the forgetting function with the lock already held.
std::recursive_mutex textsLock; // the splash paints on a thread of its own

const void* KeyOf(const DeviceContext& dc)
{
    return dc.options.window ? static_cast<const void*>(dc.options.window) : dc.options.surface;
}

std::int64_t AreaOf(const CRect& rect)
{
    return std::int64_t { rect.Width() } * rect.Height();
}

// Two texts are never meant to be read on top of each other: the newer one stands for a halo's or an older picture's.
bool Hides(const CRect& newer, const CRect& older)
{
    // More than half of the smaller one must be shared: with areas of 100 and 400, 50 in common
    // keep both, 51 hide the older.
    return 2 * AreaOf(newer & older) > std::min(AreaOf(newer), AreaOf(older));
}

}

void RecordDrawnTexts(bool on)
{
    std::lock_guard lock(textsLock);
    IsRecordingTexts = on;
    texts.clear();
}

std::vector<DrawnText> GetRecordedTexts(HWND window)
{
    std::lock_guard lock(textsLock);
    auto found = texts.find(window);
    return found == texts.end() ? std::vector<DrawnText> {} : found->second;
}

void AddDrawnTextSlowly(const DeviceContext& dc, std::string_view text, const CRect& pixels, COLORREF color)
{
    std::lock_guard lock(textsLock);
    if ((pixels & dc.ClipBounds()).IsRectEmpty())
        return;
    DrawnText drawn { text, dc.PixelsToClient(pixels), color };
    auto& list = texts[KeyOf(dc)];
    std::erase_if(list, [&](auto& older) { return Hides(drawn.rect, older.rect); });
    list.push_back(std::move(drawn));
}

void ForgetCoveredTextsSlowly(const DeviceContext& dc, const CRect& pixels)
{
    std::lock_guard lock(textsLock);
    std::vector<CRect> covered; // none of them overlap
    for (auto& part : dc.Clip())
        covered.push_back(dc.PixelsToClient(pixels & part));
    // The parts do not overlap, so their shares add up: a text of area 200 goes when two parts
    // cover 120 and 80 of it, though neither does alone.
    std::erase_if(texts[KeyOf(dc)], [&](auto& text) {
        auto add = [&](std::int64_t sum, const CRect& part) { return sum + AreaOf(part & text.rect); };
        return std::accumulate(covered.begin(), covered.end(), std::int64_t { 0 }, add) >= AreaOf(text.rect);
    });
}

void CopyDrawnTextsSlowly(
    const DeviceContext& to, const CRect& toPixels, const DeviceContext& from, const CRect& fromPixels)
{
    std::lock_guard lock(textsLock);
    // A copy, taken before the target is cleared, because both contexts may have the same key and
    // the list would change during the loop.
    auto copied = texts[KeyOf(from)];
    ForgetCoveredTextsSlowly(to, toPixels);
    CRect source = from.PixelsToClient(fromPixels), target = to.PixelsToClient(toPixels);
    for (auto& text : copied) {
        if ((text.rect & source).IsRectEmpty())
            continue;
        text.rect.OffsetRect(target.left - source.left, target.top - source.top);
        if (!(text.rect & to.PixelsToClient(to.ClipBounds())).IsRectEmpty())
            texts[KeyOf(to)].push_back(text);
    }
}

void ForgetTexts(const Surface* surface)
{
    if (!IsRecordingTexts)
        return;
    std::lock_guard lock(textsLock);
    texts.erase(surface);
}

void ScrollDrawnTexts(HWND window, const CRect& area, POINT by)
{
    if (!IsRecordingTexts)
        return;
    std::lock_guard lock(textsLock);
    auto& list = texts[window];
    for (auto& text : list) {
        // A text that touched the area but lands outside it gets an empty rectangle, which marks
        // it for removal below.
        if (!(text.rect & area).IsRectEmpty())
            text.rect = (text.rect + by & area).IsRectEmpty() ? CRect() : text.rect + by;
    }
    std::erase_if(list, [](auto& text) { return text.rect.IsRectEmpty(); });
}
