#include "util/Fitting.h"

#include "libs/controls/FontRef.h"
#include "libs/market/FieldSet.h"
#include "platform/text/mbcs.h"
#include "platform/win/adapt.h"

BOOL CopyDCByTiles(CDC* target, CDC* source, const RECT& rect)
{
    CRect area = rect;
    return target && source
        && target->BitBlt(area.left, area.top, area.Width(), area.Height(), source, area.left, area.top, SRCCOPY);
}

int FitTextToRect(CDC* dc, CFontRef* font, CString& text, int& align, const RECT& rect, int field)
{
    constexpr int Left = 0, Right = 2;
    auto width = CRect(rect).Width();
    if (text.IsEmpty() || !font || width <= 0) {
        text.Empty();
        return align;
    }
    auto widthOf = [&](const char* probe) { return font->CalcTextSizeCached(dc, probe).cx; };
    if (IsSymbolLabelField(field)) {
        if (width < widthOf("..."))
            text.Empty();
        return align = Left;
    }
    if (width < widthOf("1"))
        text.Empty();
    return align = width > widthOf("1...") || width >= font->CalcValueSizeCached(dc, text).cx ? Right : Left;
}

void TruncateTextToWidth(CDC* dc, CFontRef* font, CString& text, const RECT& rect)
{
    auto width = CRect(rect).Width();
    if (!font || font->CalcTextSize(dc, text).cx <= width)
        return;
    for (auto units = MbLen(text) - 1; units > 0; --units) {
        auto shorter = MbLeft(text, units) + "...";
        if (font->CalcTextSize(dc, shorter).cx <= width) {
            text = shorter;
            return;
        }
    }
    text = "...";
}

void DrawGroupSeparator(CDC* dc, CWnd* dialog, int controlId, int margin)
{
    constexpr int DialogUnitPixels = 6, DialogUnits = 4;
    auto* anchor = dialog ? dialog->GetDlgItem(controlId) : nullptr;
    if (!anchor)
        return;
    CRect line, client;
    anchor->GetWindowRect(line);
    dialog->ScreenToClient(line);
    dialog->GetClientRect(client);
    auto right = client.right - margin * DialogUnitPixels / DialogUnits;
    auto y = line.CenterPoint().y;
    dc->FillSolidRect(line.left, y, right - line.left, 1, theme::Adapt(theme::Border));
    dc->FillSolidRect(line.left, y + 1, right - line.left, 1, theme::Adapt(theme::Field));
}

int ScaleByScreenDpi(int value)
{
    constexpr int PlainDpi = 96;
    return MulDiv(value, CClientDC(nullptr).GetDeviceCaps(LOGPIXELSY), PlainDpi);
}
