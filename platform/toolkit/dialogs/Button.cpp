/*
 * Paints push buttons with an optional picture and text. WM_PAINT and WM_PRINTCLIENT both end in
 * Paint, which selects the font, gathers the state into a DRAWITEMSTRUCT and passes it to the
 * virtual DrawItem. There the face is drawn first, then the picture, then the text, at the
 * positions that Arrange gives. The bits of m_xStyle decide whether the theme object or the
 * drawing code here supplies face and text color. The setters with a redraw flag store their
 * values first and repaint only if there is a window, so they can be called before it is created.
 */
#include "platform/toolkit/dialogs/Button.h"

#include "platform/gdi/picture.h"
#include "platform/toolkit/core/DrawHelpers.h"
#include "platform/win/adapt.h"
#include "platform/win/control.h"
#include "platform/win/theme.h"

// ---- Themes -----------------------------------------------------------------------------------------------------

IMPLEMENT_DYNCREATE(CXTButtonTheme, CObject)

namespace {

constexpr UINT ImageId = 1;
constexpr int ImageGap = 4; // between picture and text

theme::State ToThemeState(const CXTButtonState& state)
{
    // The theme knows no checked state, so a checked button looks the same as a pressed one.
    return {
        .isHot = state.isHot,
        .isPressed = state.isPushed || state.isChecked,
        .isDisabled = state.isDisabled,
        .isFocused = state.isFocused,
        .isDefault = state.isDefault,
    };
}

}

void CXTButtonTheme::DrawFace(CDC* dc, const CRect& rect, const CXTButtonState& state)
{
    theme::DrawPushButton(*dc, rect, ToThemeState(state));
}

COLORREF CXTButtonTheme::GetTextColor(const CXTButtonState& state) const
{
    return theme::Adapt(state.isDisabled ? theme::DisabledText : theme::Text);
}

CXTButtonTheme& CXTButtonTheme::GetDefaultTheme()
{
    // Not deleted, so the reference stays valid for buttons that are still around while static
    // objects are destroyed at exit.
    static auto* theme = new CXTButtonTheme;
    return *theme;
}

void CXTThemeManagerStyleHost::SetTheme(std::unique_ptr<CXTButtonTheme> theme)
{
    // The former theme is destroyed here, so a reference from an earlier GetTheme must not be kept
    // across this call.
    m_theme = std::move(theme);
    OnThemeChanged();
}

// ---- The button -------------------------------------------------------------------------------------------------

IMPLEMENT_DYNCREATE(CXTButton, CButton)

BEGIN_MESSAGE_MAP(CXTButton, CButton)
ON_WM_PAINT()
ON_MESSAGE(WM_PRINTCLIENT, OnPrintClient)
ON_WM_MOUSEMOVE()
ON_WM_MOUSELEAVE()
END_MESSAGE_MAP()

void CXTButton::SetXButtonStyle(DWORD style, BOOL redraw)
{
    m_xStyle = style;
    if (redraw && m_hWnd)
        Invalidate();
}

BOOL CXTButton::SetIcon(CSize size, HICON icon, HICON hotIcon, BOOL redraw)
{
    // The old pictures go first. If the new one can't be set, the button has none and the size
    // becomes zero, which Arrange takes as "no picture".
    m_images.RemoveAll();
    bool isSet = icon && m_images.SetIcon(icon, ImageId);
    // A hot picture counts only beside a normal one under the same id; DrawItem picks between them
    // by look.
    if (isSet && hotIcon)
        m_images.SetIcon(hotIcon, ImageId, xtpImageHot);
    m_imageSize = isSet ? size : CSize();
    if (redraw && m_hWnd)
        Invalidate();
    return isSet;
}

BOOL CXTButton::SetBitmap(CSize size, const Picture& picture, BOOL redraw)
{
    m_images.RemoveAll();
    bool isSet = m_images.SetPicture(picture, ImageId);
    m_imageSize = isSet ? size : CSize();
    if (redraw && m_hWnd)
        Invalidate();
    return isSet;
}

BOOL CXTButton::SetBitmap(CSize size, UINT bitmapId, BOOL redraw)
{
    return SetBitmap(size, LoadPicture(ResourceKind::Bitmap, bitmapId).picture, redraw);
}

CXTPImageManagerIcon* CXTButton::GetButtonImage()
{
    return m_images.Contains(ImageId) ? m_images.GetImage(ImageId) : nullptr;
}

CString CXTButton::GetButtonText() const
{
    CString text;
    GetWindowText(text);
    return text;
}

void CXTButton::SetChecked(BOOL isChecked)
{
    // Setting the same value again causes no repaint.
    if (std::exchange(m_isChecked, isChecked) != isChecked && m_hWnd)
        Invalidate();
}

// Picture left of the text, both together placed as the style says.
CXTButton::Positions CXTButton::Arrange(CDC* dc) const
{
    // Fixed positions are used as they are: border gap, style bits and text size no longer matter.
    if (m_fixedPositions)
        return *m_fixedPositions;
    CRect client;
    GetClientRect(client);
    client.DeflateRect(m_borderGap, m_borderGap);

    CSize text;
    // An empty caption keeps the text size at zero, so that a picture alone is centered without a
    // gap.
    if (auto caption = GetButtonText(); !caption.IsEmpty()) {
        CRect measured;
        dc->DrawText(caption, measured, DT_CALCRECT);
        text = measured.Size();
    }
    int gap = text.cx && m_imageSize.cx ? ImageGap : 0;
    int width = text.cx + gap + m_imageSize.cx;

    auto style = GetStyle();
    // Picture, gap and text are centered as one block. With a client width of 100, a border gap of
    // 4, a picture of 16 and a text of 40, the block is 60 wide in a room of 92: left is 4 + 32 /
    // 2 = 20, and the text starts at 20 + 16 + 4 = 40. A block that is too wide starts at the left
    // edge.
    int left = client.left + std::max(0, client.Width() - width) / 2;
    // BS_CENTER is BS_LEFT and BS_RIGHT together, so it serves as the mask; with both bits or
    // neither the block stays centered. BS_VCENTER works the same way for top and bottom.
    if ((style & BS_CENTER) == BS_LEFT)
        left = client.left;
    else if ((style & BS_CENTER) == BS_RIGHT)
        left = std::max(client.left, client.right - width);

    auto top = [&](int height) {
        if ((style & BS_VCENTER) == BS_TOP)
            return client.top;
        if ((style & BS_VCENTER) == BS_BOTTOM)
            return client.bottom - height;
        return client.top + (client.Height() - height) / 2;
    };
    // Each is placed vertically by its own height, so a small picture and a tall text are both
    // centered on the same line.
    return { { left, top(m_imageSize.cy) }, { left + m_imageSize.cx + gap, top(text.cy) } };
}

CPoint CXTButton::GetImagePoint()
{
    CClientDC dc(nullptr);
    // The text is measured with the same font that Paint selects; with another one the answer
    // would differ from where the picture is drawn.
    CContextObjHandler font(&dc, GetFont() ? GetFont() : &theme::GetDefaultFont());
    return Arrange(&dc).image;
}

void CXTButton::SetTextAndImagePos(CPoint image, CPoint text, BOOL redraw)
{
    // From here on Arrange computes nothing, and no method of this class returns to computed
    // positions.
    m_fixedPositions = { image, text };
    if (redraw && m_hWnd)
        Invalidate();
}

void CXTButton::OnThemeChanged()
{
    if (m_hWnd)
        Invalidate();
}

CXTButtonState CXTButton::GetFaceState(const DRAWITEMSTRUCT& draw) const
{
    // The reverse of what Paint puts into itemState, so that a DrawItem in a derived class can get
    // at the state as well.
    return {
        .isHot = (draw.itemState & ODS_HOTLIGHT) != 0,
        .isPushed = (draw.itemState & ODS_SELECTED) != 0,
        .isChecked = (draw.itemState & ODS_CHECKED) != 0,
        .isDisabled = (draw.itemState & ODS_DISABLED) != 0,
        .isFocused = (draw.itemState & ODS_FOCUS) != 0,
        .isDefault = (draw.itemState & ODS_DEFAULT) != 0,
    };
}

void CXTButton::DrawFace(CDC* dc, const CRect& rect, const CXTButtonState& state)
{
    // The order of the tests is the precedence: theme object, filled face, push button, bare.
    // xtpButtonFlat therefore shows only without the other three looks, and a style with none of
    // them gives a push button.
    if (m_xStyle & xtpButtonUseTheme) {
        GetTheme().DrawFace(dc, rect, state);
        return;
    }
    bool isDown = state.isPushed || state.isChecked;
    if (m_xStyle & xtpButtonFilled) {
        dc->FillSolidRect(rect, theme::Adapt(isDown ? theme::InactiveSelection : theme::Face));
        if (isDown || (state.isHot && !state.isDisabled))
            dc->Draw3dRect(rect, theme::Border, theme::Border);
        return;
    }
    if (m_xStyle & xtpButtonThemed || !(m_xStyle & xtpButtonFlat)) {
        theme::DrawPushButton(*dc, rect, ToThemeState(state));
        return;
    }
    // What is left is the bare look: nothing at rest, a frame under the mouse, a frame and fill
    // while down, and a focus ring only when no frame is drawn.
    if (isDown)
        dc->FillSolidRect(rect, theme::Adapt(theme::HotFill));
    if (isDown || (state.isHot && !state.isDisabled))
        dc->Draw3dRect(rect, theme::HotBorder, theme::HotBorder);
    else if (state.isFocused)
        theme::DrawFocusRing(*dc, rect);
}

COLORREF CXTButton::GetTextColor(const CXTButtonState& state)
{
    if (m_xStyle & xtpButtonUseTheme)
        return GetTheme().GetTextColor(state);
    return theme::Adapt(state.isDisabled ? theme::DisabledText : theme::Text);
}

void CXTButton::DrawItem(DRAWITEMSTRUCT* draw)
{
    auto* dc = CDC::FromHandle(draw->hDC);
    CRect rect = draw->rcItem;
    auto state = GetFaceState(*draw);
    DrawFace(dc, rect, state);

    auto positions = Arrange(dc);
    if (auto* image = GetButtonImage()) {
        // The first match wins: a disabled button doesn't show its pressed or hot picture. Being
        // checked changes only the face.
        auto look = state.isDisabled ? xtpImageDisabled
            : state.isPushed         ? xtpImagePressed
            : state.isHot            ? xtpImageHot
                                     : xtpImageNormal;
        image->Draw(dc, CRect(positions.image, m_imageSize), look);
    }
    auto caption = GetButtonText();
    if (caption.IsEmpty())
        return;
    int mode = dc->SetBkMode(TRANSPARENT);
    CColorText color(dc, GetTextColor(state));
    CRect text { positions.text.x, positions.text.y, rect.right - 2, rect.bottom };
    // DT_END_ELLIPSIS goes with one line here; a caption with line breaks is drawn without
    // DT_SINGLELINE, which would ignore them. No vertical flag is needed, as Arrange has already
    // set the top.
    bool isOneLine = caption.FindOneOf("\r\n") < 0;
    dc->DrawText(caption, text, isOneLine ? DT_SINGLELINE | DT_END_ELLIPSIS : 0);
    dc->SetBkMode(mode);
}

void CXTButton::Paint(CDC& dc)
{
    // Selected before DrawItem, because Arrange measures the caption with whatever font the device
    // context holds.
    CContextObjHandler font(&dc, GetFont() ? GetFont() : &theme::GetDefaultFont());
    // Corners and bare buttons show the parent.
    if (!(m_xStyle & xtpButtonFilled))
        DrawParentBackground(m_hWnd, dc);
    auto state = GetState();
    // Either source will do: SetChecked or the button's own check state. It reaches the drawing
    // only with xtpButtonKeepsPushed.
    bool isChecked = m_isChecked || (GetCheck() == BST_CHECKED);
    bool isEnabled = IsWindowEnabled();
    // The hot bit needs an enabled window, so a button disabled under the mouse loses its
    // highlight even though m_isHot is still set.
    DRAWITEMSTRUCT draw {
        .CtlType = ODT_BUTTON,
        .CtlID = static_cast<UINT>(GetDlgCtrlID()),
        .itemAction = ODA_DRAWENTIRE,
        .itemState = (state & BST_PUSHED ? ODS_SELECTED : 0u)
            | (isChecked && m_xStyle & xtpButtonKeepsPushed ? ODS_CHECKED : 0u) | (isEnabled ? 0u : ODS_DISABLED)
            | (state & BST_FOCUS ? ODS_FOCUS : 0u) | (m_isHot && isEnabled ? ODS_HOTLIGHT : 0u)
            | (state & BST_DEFAULT ? ODS_DEFAULT : 0u),
        .hwndItem = m_hWnd,
        .hDC = dc.GetSafeHdc(),
    };
    GetClientRect(&draw.rcItem);
    // Virtual: a derived class replaces the whole content here and still gets font, background and
    // state from Paint.
    DrawItem(&draw);
}

void CXTButton::OnPaint()
{
    CPaintDC dc(this);
    Paint(dc);
}

LRESULT CXTButton::OnPrintClient(WPARAM wParam, LPARAM)
{
    if (auto* dc = CDC::FromHandle(reinterpret_cast<HDC>(wParam)))
        Paint(*dc);
    return 0;
}

void CXTButton::OnMouseMove(UINT flags, CPoint point)
{
    // Set before the base handler runs, so that any repaint it causes already sees the new value.
    m_isHot = true;
    CButton::OnMouseMove(flags, point);
}

void CXTButton::OnMouseLeave()
{
    m_isHot = false;
    CButton::OnMouseLeave();
}
