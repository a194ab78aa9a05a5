/*
 * Draws a header and a footer on a printed page, in a coordinate system of its own that is undone
 * at the end. Without a main frame for the view nothing is drawn.
 */
#include "pages/PrintMargins.h"

#include "libs/controls/FontRef.h"
#include "platform/text/time.h"
#include "shell/IMainFrame.h"
#include "util/FontSize.h"

void PrintMargins(CDC& dc, const CPrintInfo& info, const CWnd& view)
{
    constexpr UINT PageText = 47021;
    constexpr int Scale = 2, Left = 75, Height = 100;
    auto* frame = GetMainFrameOf(&view);
    if (!frame)
        return;
    CString title;
    frame->GetWnd()->GetWindowText(title);
    int state = dc.SaveDC();
    dc.SetViewportOrg(0, 0);
    // Each logical unit covers two device pixels, so device sizes are divided by Scale below. A
    // width of 2400 pixels gives 1200 units, and the header runs from 75 to 1125.
    dc.SetViewportExt(dc.GetWindowExt().cx * Scale, dc.GetWindowExt().cy * Scale);
    if (auto* font = CFontSize().GetFontRef())
        dc.SelectObject(font->GetFont());
    dc.SetTextColor(RGB(0, 0, 0));
    dc.SetBkMode(TRANSPARENT);
    CRect header(Left, 0, dc.GetDeviceCaps(HORZRES) / Scale - Left, Height), footer = header;
    footer.bottom = dc.GetDeviceCaps(VERTRES) / Scale;
    footer.top = footer.bottom - Height / Scale;
    constexpr UINT Line = DT_SINGLELINE | DT_VCENTER | DT_NOPREFIX;
    dc.DrawText(title, header, Line);
    dc.DrawText(CString(FormatText(GetString(PageText), info.m_nCurPage, info.GetMaxPage())), header, Line | DT_RIGHT);
    auto now = CTime::GetCurrentTime();
    dc.DrawText(CString(FormatText("%d/%d/%d %02d:%02d:%02d", now.GetYear(), now.GetMonth(), now.GetDay(),
                    now.GetHour() % 12, now.GetMinute(), now.GetSecond())),
        footer, Line | DT_RIGHT);
    // Brings back the caller's origin, extent, font and colours together.
    dc.RestoreDC(state);
}
