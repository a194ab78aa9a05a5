/*
 * Gives controls their common answers to painting, focus and mouse messages, and a way to get
 * their colours from the parent. Handle sets up the drawing context and font and calls the derived
 * Paint. There AskColors comes first, then FillBackground with its result, and GetReadableText
 * last, because it looks at the painted ground. State changes only invalidate the window, and the
 * drawing follows with the next paint message.
 */
#include "platform/ctl/behaviour.h"

#include "platform/gdi/data.h"
#include "platform/gdi/readable.h"
#include "platform/text/mbcs.h"
#include "platform/win/adapt.h"

#include <cstring>

LRESULT StandardControl::Handle(UINT message, WPARAM wParam, LPARAM lParam)
{
    switch (message) {
    case WM_PAINT: {
        CPaintDC dc(CWnd::FromHandle(m_window));
        CContextObjHandler font(&dc, Font());
        Paint(dc, dc.m_ps.rcPaint);
        return 0;
    }
    case WM_PRINTCLIENT: {
        // The context belongs to the sender, so it is used as it comes, and the whole client area
        // is drawn.
        auto* dc = CDC::FromHandle(reinterpret_cast<HDC>(wParam));
        CContextObjHandler font(dc, Font());
        Paint(*dc, ClientRect());
        return 0;
    }
    case WM_ERASEBKGND:
        // Says that the background is done; filling it is left to Paint.
        return 1;
    case WM_SETFONT:
        // The cached height belongs to the old font; zero makes LineHeight measure again.
        m_lineHeight = 0;
        [[fallthrough]];
    case WM_SETTEXT:
    case WM_ENABLE: {
        auto result = DefaultProcedure(m_window, message, wParam, lParam);
        Redraw();
        return result;
    }
    case WM_SETFOCUS:
    case WM_KILLFOCUS:
        Redraw();
        break;
    case WM_MOUSEMOVE:
        TrackMouse(true);
        break;
    case WM_MOUSELEAVE:
        TrackMouse(false);
        break;
    }
    return DefaultProcedure(m_window, message, wParam, lParam);
}

void StandardControl::TrackMouse(bool isInside)
{
    // Mouse moves arrive in a stream; only the first one inside asks for WM_MOUSELEAVE, which the
    // system sends once per request.
    if (isInside == m_isHot)
        return;
    m_isHot = isInside;
    if (isInside) {
        TRACKMOUSEEVENT track { .dwFlags = TME_LEAVE, .hwndTrack = m_window };
        ::TrackMouseEvent(&track);
    }
    OnHotChanged();
}

StandardControl::Colors StandardControl::AskColors(CDC& dc, UINT message, COLORREF defaultBack) const
{
    auto text = theme::Adapt(theme::Text), back = theme::Adapt(defaultBack);
    Colors colors { .text = text, .back = back };
    // The defaults go into the context before the parent is asked, so whatever it leaves alone is
    // read back unchanged.
    dc.SetTextColor(colors.text);
    dc.SetBkColor(colors.back);
    dc.SetBkMode(OPAQUE);
    auto answer = ::SendMessage(
        GetColorist(), message, reinterpret_cast<WPARAM>(dc.GetSafeHdc()), reinterpret_cast<LPARAM>(m_window));
    colors.text = dc.GetTextColor();
    colors.back = dc.GetBkColor();
    colors.brush = reinterpret_cast<HBRUSH>(answer);
    // If the parent returned a brush, only the null brush means transparent; without one, the
    // background mode it left in the context decides.
    colors.isTransparent = colors.brush ? colors.brush == GetStockObject(NULL_BRUSH) : dc.GetBkMode() == TRANSPARENT;
    dc.SetBkMode(TRANSPARENT);
    if (colors.isTransparent)
        return colors;
    auto ground = colors.back;
    // A solid brush is reduced to its colour, which can be adapted. Any other brush is kept, and
    // FillBackground prefers it to the colour.
    if (auto* brush = static_cast<BrushData*>(colors.brush); brush && brush->fill == BrushData::Fill::Solid) {
        ground = brush->color;
        colors.brush = nullptr;
    }
    colors.back = theme::AdaptGround(ground);
    // Colors that the parent chose for each other stay; one that stands on the theme's ground must be seen there.
    bool isPair = colors.text != text && ground != back && ground == colors.back;
    // A pair needs a text and a ground that both differ from the defaults, and a ground that
    // AdaptGround left alone. A parent that sets only the text colour gets it adapted.
    if (!isPair)
        colors.text = theme::AdaptText(colors.text, colors.back);
    return colors;
}

void StandardControl::FillBackground(CDC& dc, const CRect& rect, const Colors& colors) const
{
    if (!colors.isTransparent) {
        if (colors.brush) {
            CBrush brush;
            // The brush is only borrowed; Detach takes it out again before the local object ends.
            brush.Attach(colors.brush);
            dc.FillRect(rect, &brush);
            brush.Detach();
        } else
            dc.FillSolidRect(rect, colors.back);
        return;
    }
    // What the parent shows beneath.
    CRect window;
    ::GetWindowRect(m_window, &window);
    auto* parent = CWnd::FromHandle(Parent());
    if (!parent)
        return;
    CPoint corner = window.TopLeft();
    parent->ScreenToClient(&corner);
    // Restoring later undoes the clip, the origin and whatever the parent changes while it draws.
    auto saved = dc.SaveDC();
    dc.IntersectClipRect(rect);
    auto origin = dc.GetWindowOrg(); // in units of the drawing, whatever its scale
    // Shifts the origin so that the parent's drawing lines up. For a control at 30, 40 in its
    // parent, the parent's point 30, 40 falls on the control's 0, 0.
    dc.SetWindowOrg(origin.x + corner.x, origin.y + corner.y);
    parent->SendMessage(WM_PRINT, reinterpret_cast<WPARAM>(dc.GetSafeHdc()), PRF_CLIENT | PRF_ERASEBKGND);
    dc.RestoreDC(saved);
}

COLORREF StandardControl::GetReadableText(const CDC& dc, const Colors& colors) const
{
    // A transparent control learns its ground only from the pixels, so FillBackground must have
    // run before this.
    return colors.isTransparent ? theme::AdaptText(colors.text, GetGroundAt(dc, ClientRect().TopLeft())) : colors.text;
}

CString StandardControl::Text() const
{
    CString text;
    if (auto* window = CWnd::FromHandle(m_window))
        window->GetWindowText(text);
    return text;
}

CFont* StandardControl::Font() const
{
    auto* window = CWnd::FromHandle(m_window);
    auto* font = window ? window->GetFont() : nullptr;
    return font ? font : &theme::GetDefaultFont();
}

int StandardControl::LineHeight() const
{
    // Zero means not measured since the font was last set.
    if (m_lineHeight)
        return m_lineHeight;
    CClientDC dc(nullptr);
    CContextObjHandler font(&dc, Font());
    TEXTMETRIC metrics;
    dc.GetTextMetrics(&metrics);
    return m_lineHeight = metrics.tmHeight;
}

CRect StandardControl::ClientRect() const
{
    CRect rect;
    ::GetClientRect(m_window, &rect);
    return rect;
}

void StandardControl::SetScroll(int bar, SCROLLINFO info) const
{
    auto* window = CWnd::FromHandle(m_window);
    // FALSE holds back the drawing of the bar; the invalidated frame brings it with the next
    // painting.
    window->SetScrollInfo(bar, &info, FALSE);
    window->RedrawWindow(nullptr, nullptr, RDW_INVALIDATE | RDW_FRAME | RDW_NOCHILDREN);
}

void SendDrawItem(
    HWND control, UINT kind, int item, UINT state, UINT action, CDC& dc, const CRect& rect, DWORD_PTR data)
{
    DRAWITEMSTRUCT draw {
        .CtlType = kind,
        .CtlID = static_cast<UINT>(::GetDlgCtrlID(control)),
        .itemID = static_cast<UINT>(item),
        .itemAction = action,
        .itemState = state,
        .hwndItem = control,
        .hDC = dc.GetSafeHdc(),
        .rcItem = rect,
        .itemData = data,
    };
    // The parent draws in the same context, so its clip and settings are put back afterwards.
    auto saved = dc.SaveDC();
    dc.IntersectClipRect(rect);
    ::SendMessage(::GetParent(control), WM_DRAWITEM, draw.CtlID, reinterpret_cast<LPARAM>(&draw));
    dc.RestoreDC(saved);
}

void CopyToBuffer(std::string_view text, char* buffer, int size)
{
    if (buffer && size > 0)
        CopyFixed(buffer, static_cast<std::size_t>(size), text);
}

const CString& TypeAhead::Add(char32_t character, DWORD now)
{
    constexpr DWORD PauseMs = 1000;
    // The unsigned difference survives a wrap of the clock: from 0xFFFFFF00 to 0x64 is 0x164, or
    // 356 ms.
    if (now - m_lastTime > PauseMs)
        m_typed.Empty();
    m_lastTime = now;
    std::string letter;
    AppendCharacter(letter, character);
    // Also true for the first letter. "a" typed twice stays "a" and is repeated; "a" then "b"
    // gives "ab" and is not.
    m_isRepeated = m_typed.IsEmpty() || m_typed == letter;
    if (m_typed != letter)
        m_typed += std::string_view(letter);
    return m_typed;
}

bool HasPrefixNoCase(std::string_view text, std::string_view prefix)
{
    // The length test comes first, as a shorter text cannot match.
    return text.size() >= prefix.size() && CString(text.substr(0, prefix.size())).CompareNoCase(prefix) == 0;
}
