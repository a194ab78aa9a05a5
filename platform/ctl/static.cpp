/*
 * Implements the STATIC control as two halves: an object for the program that sends messages, and
 * a behaviour that answers them and paints. A registration run at start-up ties both to the class
 * name. Type and options are read afresh from the window style whenever they are needed, while
 * pictures are kept as handles in the behaviour. New pictures pass through one setter, which
 * stores, refits the window, repaints and returns the former handle. Painting fills the background
 * first and then branches on the type bits of the style.
 */
#include "platform/ctl/static.h"

#include "platform/ctl/behaviour.h"
#include "platform/win/adapt.h"

IMPLEMENT_DYNCREATE(CStatic, CWnd)

BOOL CStatic::Create(const char* text, DWORD style, const RECT& rect, CWnd* parent, UINT id)
{
    return CWnd::Create("STATIC", text, style, rect, parent, id);
}

HICON CStatic::SetIcon(HICON icon)
{
    return reinterpret_cast<HICON>(SendMessage(STM_SETICON, reinterpret_cast<WPARAM>(icon)));
}

HBITMAP CStatic::SetBitmap(HBITMAP bitmap)
{
    return reinterpret_cast<HBITMAP>(SendMessage(STM_SETIMAGE, IMAGE_BITMAP, reinterpret_cast<LPARAM>(bitmap)));
}

BOOL CStatic::OnChildNotify(UINT message, WPARAM wParam, LPARAM lParam, LRESULT* result)
{
    // Only owner drawing is taken over here. TRUE reports the message as handled, and result stays
    // as the caller left it.
    if (message != WM_DRAWITEM)
        return CWnd::OnChildNotify(message, wParam, lParam, result);
    DrawItem(reinterpret_cast<DRAWITEMSTRUCT*>(lParam));
    return TRUE;
}

namespace {

class StaticBehaviour : public StandardControl {
public:
    using StandardControl::StandardControl;
    ~StaticBehaviour() override
    {
        // Only an icon loaded by number is destroyed here, because m_icon may also hold a handle
        // that belongs to whoever sent it.
        if (m_ownIcon)
            DestroyIcon(m_ownIcon);
    }

    LRESULT Handle(UINT message, WPARAM wParam, LPARAM lParam) override;

private:
    void Paint(CDC& dc, const CRect& clip) override;
    void PaintText(CDC& dc, const Colors& colors);
    void PaintPicture(CDC& dc);
    void PaintEtched(CDC& dc, DWORD type);
    // Nothing in the painting depends on the mouse being over the control, so no repaint is asked
    // for.
    void OnHotChanged() override { }
    LRESULT SetPicture(WPARAM kind, LPARAM picture);
    CSize GetPictureSize() const;
    // Without SS_CENTERIMAGE the window takes the size of its picture.
    void FitPicture();

    // Icon and bitmap are separate slots: setting one leaves the other in place, and while both
    // are set the icon decides size and painting.
    HICON m_icon = nullptr;
    HBITMAP m_bitmap = nullptr;
    HICON m_ownIcon = nullptr;
    CBitmap m_ownBitmap;
};

// The constant exists for its initialiser, which registers the class during static initialisation.
const bool isStaticRegistered = RegisterControlClass({
    .windowClass = { .style = CS_DBLCLKS | CS_HREDRAW | CS_VREDRAW, .lpszClassName = "STATIC" },
    .makeBehaviour = MakeBehaviour<StaticBehaviour>,
    .makeObject = MakeControlObject<CStatic>,
});

LRESULT StaticBehaviour::Handle(UINT message, WPARAM wParam, LPARAM lParam)
{
    switch (message) {
    case WM_GETDLGCODE:
        return DLGC_STATIC;
    case WM_NCHITTEST:
        // Without SS_NOTIFY the mouse passes through to the window beneath, so a plain label does
        // not swallow clicks meant for its parent.
        return Style() & SS_NOTIFY ? HTCLIENT : HTTRANSPARENT;
    case WM_LBUTTONDOWN:
        if (Style() & SS_NOTIFY)
            NotifyCommand(m_window, STN_CLICKED);
        return 0;
    case WM_LBUTTONDBLCLK:
        if (Style() & SS_NOTIFY)
            NotifyCommand(m_window, STN_DBLCLK);
        return 0;
    case STM_GETICON:
        return reinterpret_cast<LRESULT>(m_icon);
    case STM_SETICON:
        // STM_SETICON carries the handle in wParam, whereas STM_SETIMAGE has the kind there and
        // the handle in lParam.
        return SetPicture(IMAGE_ICON, static_cast<LPARAM>(wParam));
    case STM_GETIMAGE:
        return wParam == IMAGE_ICON ? reinterpret_cast<LRESULT>(m_icon) : reinterpret_cast<LRESULT>(m_bitmap);
    case STM_SETIMAGE:
        return SetPicture(wParam, lParam);
    case STM_LOADPICTURE:
        if (wParam == IMAGE_ICON)
            SetPicture(wParam, reinterpret_cast<LPARAM>(m_ownIcon = LoadIcon(static_cast<UINT>(lParam))));
        else if (m_ownBitmap.LoadBitmap(static_cast<UINT>(lParam)))
            SetPicture(wParam, reinterpret_cast<LPARAM>(m_ownBitmap.GetSafeHandle()));
        return 0;
    }
    return StandardControl::Handle(message, wParam, lParam);
}

LRESULT StaticBehaviour::SetPicture(WPARAM kind, LPARAM picture)
{
    // Each kind other than IMAGE_ICON lands in the bitmap slot. The exchange comes before
    // FitPicture because that measures the members, not the argument.
    auto old = kind == IMAGE_ICON
        ? reinterpret_cast<LRESULT>(std::exchange(m_icon, reinterpret_cast<HICON>(picture)))
        : reinterpret_cast<LRESULT>(std::exchange(m_bitmap, reinterpret_cast<HBITMAP>(picture)));
    FitPicture();
    Redraw();
    // The former handle is handed back undestroyed, so the sender can decide what becomes of it.
    return old;
}

CSize StaticBehaviour::GetPictureSize() const
{
    if (m_icon)
        return GetIconSize(m_icon);
    // An empty size stands for no picture, and FitPicture relies on that to leave the window
    // alone.
    if (!m_bitmap)
        return {};
    // The CBitmap only borrows the handle to measure it. Without the Detach its destructor would
    // delete a bitmap that is still being shown.
    CBitmap bitmap;
    bitmap.Attach(m_bitmap);
    auto size = bitmap.GetSize();
    bitmap.Detach();
    return size;
}

void StaticBehaviour::FitPicture()
{
    auto size = GetPictureSize();
    // A 32 by 32 icon shrinks or grows the window to 32 by 32, with its upper left corner staying
    // put. SS_REALSIZECONTROL keeps the given size as well.
    if (size.cx && !(Style() & (SS_CENTERIMAGE | SS_REALSIZECONTROL)))
        CWnd::FromHandle(m_window)->SetWindowPos(
            nullptr, 0, 0, size.cx, size.cy, SWP_NOMOVE | SWP_NOZORDER | SWP_NOACTIVATE);
}

void StaticBehaviour::Paint(CDC& dc, const CRect&)
{
    auto rect = ClientRect();
    auto type = Style() & SS_TYPEMASK;
    auto colors = AskColors(dc, WM_CTLCOLORSTATIC, theme::Face);
    // Filled before the type is looked at, so frames, pictures and owner drawing all start on a
    // clean rectangle.
    FillBackground(dc, rect, colors);
    switch (type) {
    case SS_ICON:
    case SS_BITMAP:
        return PaintPicture(dc);
    case SS_BLACKRECT:
        return dc.FillSolidRect(rect, theme::Adapt(theme::StrongBorder));
    case SS_GRAYRECT:
        return dc.FillSolidRect(rect, theme::Adapt(theme::Border));
    case SS_WHITERECT:
        return dc.FillSolidRect(rect, theme::Adapt(theme::Field));
    case SS_BLACKFRAME:
        return dc.Draw3dRect(rect, theme::Adapt(theme::StrongBorder), theme::Adapt(theme::StrongBorder));
    case SS_GRAYFRAME:
        return dc.Draw3dRect(rect, theme::Adapt(theme::Border), theme::Adapt(theme::Border));
    case SS_WHITEFRAME:
        return dc.Draw3dRect(rect, theme::Adapt(theme::Field), theme::Adapt(theme::Field));
    case SS_ETCHEDHORZ:
    case SS_ETCHEDVERT:
    case SS_ETCHEDFRAME:
        return PaintEtched(dc, type);
    case SS_OWNERDRAW:
        return SendDrawItem(m_window, ODT_STATIC, 0, IsEnabled() ? 0 : ODS_DISABLED, ODA_DRAWENTIRE, dc, rect, 0);
    // Types without a case of their own, among them left, centred, right and simple, are painted
    // as text.
    default:
        PaintText(dc, colors);
    }
}

void StaticBehaviour::PaintText(CDC& dc, const Colors& colors)
{
    auto type = Style() & SS_TYPEMASK;
    UINT flags = type == SS_CENTER ? DT_CENTER : type == SS_RIGHT ? DT_RIGHT : DT_LEFT;
    // Vertical centring works only with DT_SINGLELINE, so SS_CENTERIMAGE forces one line, as an
    // ellipsis does here. For example, SS_CENTER with SS_CENTERIMAGE is 0x201: the type is 1, and
    // the flags become DT_CENTER, DT_SINGLELINE and DT_VCENTER. Text without any of these styles
    // wraps at words.
    if (Style() & SS_CENTERIMAGE || type == SS_SIMPLE || type == SS_LEFTNOWORDWRAP || Style() & SS_ENDELLIPSIS)
        flags |= DT_SINGLELINE | (Style() & SS_CENTERIMAGE ? DT_VCENTER : 0);
    else
        flags |= DT_WORDBREAK;
    if (Style() & SS_NOPREFIX)
        flags |= DT_NOPREFIX;
    if (Style() & SS_ENDELLIPSIS)
        flags |= DT_END_ELLIPSIS;
    // A disabled static takes the theme's colour and disregards the text colour from the colours
    // asked for.
    dc.SetTextColor(IsEnabled() ? GetReadableText(dc, colors) : theme::Adapt(theme::DisabledText));
    auto text = Text();
    auto rect = ClientRect(), airy = rect;
    // DT_CALCRECT draws nothing and returns the height needed, overwriting its rectangle, hence
    // the copy. The wider line spacing is kept only if the wrapped text still fits: with 50 pixels
    // of height, 48 keeps it, while 54 falls back to tight lines so that less is cut off at the
    // bottom.
    if (flags & DT_WORDBREAK && dc.DrawText(text, &airy, flags | DT_CALCRECT | DT_EXTERNALLEADING) <= rect.Height())
        flags |= DT_EXTERNALLEADING;
    dc.DrawText(text, &rect, flags);
}

void StaticBehaviour::PaintPicture(CDC& dc)
{
    auto rect = ClientRect();
    auto size = GetPictureSize();
    CPoint at = rect.TopLeft();
    // A 32 by 32 picture in a 100 by 40 client area moves by 34 and 4. A larger picture gets a
    // negative offset and so hangs over on opposite sides alike.
    if (Style() & SS_CENTERIMAGE)
        at.Offset((rect.Width() - size.cx) / 2, (rect.Height() - size.cy) / 2);
    if (m_icon) {
        dc.DrawIcon(at, m_icon);
        return;
    }
    CBitmap bitmap;
    bitmap.Attach(m_bitmap);
    // With no bitmap, or none that yields a surface, only the background remains.
    if (auto* surface = m_bitmap ? bitmap.GetSurface() : nullptr)
        dc.DrawSurface(at.x, at.y, *surface);
    bitmap.Detach();
}

void StaticBehaviour::PaintEtched(CDC& dc, DWORD type)
{
    auto rect = ClientRect();
    if (type == SS_ETCHEDFRAME) {
        dc.Draw3dRect(rect, theme::Adapt(theme::Border), theme::Adapt(theme::Border));
        return;
    }
    bool isHorizontal = type == SS_ETCHEDHORZ;
    dc.FillSolidRect(rect.left, rect.top, isHorizontal ? rect.Width() : 1, isHorizontal ? 1 : rect.Height(),
        theme::Adapt(theme::Border));
    // The bools count as 0 or 1: the second stroke of a horizontal line lies one pixel lower, that
    // of a vertical line one pixel to the right. The two colours side by side give the engraved
    // look.
    dc.FillSolidRect(rect.left + !isHorizontal, rect.top + isHorizontal, isHorizontal ? rect.Width() : 1,
        isHorizontal ? 1 : rect.Height(), theme::Adapt(theme::Field));
}

}
