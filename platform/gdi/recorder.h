#pragma once

#include "platform/base/rect.h"
#include "platform/text/string.h"

#include <vector>

class Surface;

// Remembers, for tests, which texts the surfaces show: copies and scrolls carry them along, fills and copies above
// remove them.

struct DrawnText {
    CString text;
    CRect rect; // client coordinates
    COLORREF color = 0;
};

// Recording is off until then; turning it off forgets everything.
void RecordDrawnTexts(bool on);
std::vector<DrawnText> GetRecordedTexts(HWND window);

// ---- For gdi/ ------------------------------------------------------------------------------------------------------

extern bool IsRecordingTexts;

void AddDrawnTextSlowly(const DeviceContext& dc, std::string_view text, const CRect& pixels, COLORREF color);
void ForgetCoveredTextsSlowly(const DeviceContext& dc, const CRect& pixels);
void CopyDrawnTextsSlowly(
    const DeviceContext& to, const CRect& toPixels, const DeviceContext& from, const CRect& fromPixels);
void ForgetTexts(const Surface* surface);
void ScrollDrawnTexts(HWND window, const CRect& area, POINT by); // client coordinates

inline void AddDrawnText(const DeviceContext& dc, std::string_view text, const CRect& pixels, COLORREF color)
{
    if (IsRecordingTexts)
        AddDrawnTextSlowly(dc, text, pixels, color);
}
inline void ForgetCoveredTexts(const DeviceContext& dc, const CRect& pixels)
{
    if (IsRecordingTexts)
        ForgetCoveredTextsSlowly(dc, pixels);
}
inline void CopyDrawnTexts(
    const DeviceContext& to, const CRect& toPixels, const DeviceContext& from, const CRect& fromPixels)
{
    if (IsRecordingTexts)
        CopyDrawnTextsSlowly(to, toPixels, from, fromPixels);
}
