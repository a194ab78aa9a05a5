/*
 * Lays out, paints and updates a row of panes, and hands their clicks, commands and notifications
 * to the parent window. Pane setters store the new value first and then ask the bar for a new
 * layout or just a repaint of that pane. LayOut alone computes the pane rectangles; painting, hit
 * testing and tooltips read what it stored. During idle time a small CCmdUI adapter lets the
 * parent's update handlers set the text and enabled state of panes.
 */
#include "platform/toolkit/status/StatusBar.h"

#include "platform/toolkit/bars/CommandBars.h"
#include "platform/toolkit/core/DrawHelpers.h"
#include "platform/win/adapt.h"

IMPLEMENT_DYNAMIC(CXTPStatusBarPane, CObject)
IMPLEMENT_DYNCREATE(CXTPStatusBar, CWnd)
IMPLEMENT_DYNCREATE(CXTPStatusBarPaneWnd, CWnd)

BEGIN_MESSAGE_MAP(CXTPStatusBar, CWnd)
ON_WM_DESTROY()
ON_WM_PAINT()
ON_WM_ERASEBKGND()
ON_WM_SIZE()
ON_WM_LBUTTONUP()
ON_WM_LBUTTONDBLCLK()
ON_MESSAGE(WM_SETTEXT, OnSetText)
ON_MESSAGE(WM_GETTEXT, OnGetText)
ON_MESSAGE(WM_GETTEXTLENGTH, OnGetTextLength)
ON_MESSAGE(WM_IDLEUPDATECMDUI, OnIdleUpdate)
ON_MESSAGE(WM_PRINTCLIENT, OnPrintClient)
END_MESSAGE_MAP()

namespace {

constexpr int StatusBarIconSize = 16;
constexpr int IconGap = 4;

// Stands in for a menu item or button while a command is updated, so that an ordinary update
// handler in the parent ends up changing a pane. It lives only for one DoUpdate call.
class PaneState : public CCmdUI {
public:
    PaneState(CXTPStatusBarPane* pane, int index, CWnd* bar)
        : m_pane(pane)
    {
        m_nID = pane->GetID();
        m_nIndex = static_cast<UINT>(index);
        m_pOther = bar;
    }
    void Enable(BOOL on) override
    {
        // The base method is not called, so the override itself must record that a handler has set
        // the state.
        m_bEnableChanged = TRUE;
        m_pane->SetEnabled(on);
    }
    // A pane has no check mark, so a handler's call is accepted without effect.
    void SetCheck(int) override { }
    void SetText(const char* text) override { m_pane->SetText(text); }

private:
    CXTPStatusBarPane* m_pane;
};

}

// ---- One pane ---------------------------------------------------------------------------------------------------

void CXTPStatusBarPane::SetText(const char* text)
{
    // Update handlers may set the same text at every idle pass; leaving early avoids a repaint
    // each time. The width does not follow the text, so a longer one is cut off until BestFit or
    // SetWidth is called.
    if (m_text == text)
        return;
    m_text = text;
    m_bar->RedrawPane(this);
}

void CXTPStatusBarPane::SetWidth(int width)
{
    // The exchange stores the new width before the comparison, so LayOut already works with it.
    if (std::exchange(m_width, width) != width)
        m_bar->LayOut();
}

void CXTPStatusBarPane::SetStyle(UINT style)
{
    // XOR leaves just the bits that differ. Going from SBPS_STRETCH to SBPS_STRETCH with
    // SBPS_DISABLED gives 0x04000000, so the pane is repainted but the bar is not laid out again.
    UINT changed = std::exchange(m_style, style) ^ style;
    if (changed & SBPS_STRETCH)
        m_bar->LayOut();
    if (changed)
        m_bar->RedrawPane(this);
}

void CXTPStatusBarPane::SetVisible(BOOL visible)
{
    if (std::exchange(m_isVisible, visible) != visible)
        m_bar->LayOut();
}

void CXTPStatusBarPane::BestFit()
{
    // A screen DC lets the text be measured before the bar has a window.
    CClientDC dc(nullptr);
    CContextObjHandler font(&dc, GetFont());
    // The gap counts only between icon and text: 16 for an icon alone, 20 with text. Text 50 wide
    // with an icon thus gives a content width of 70; LayOut adds the margins.
    int icon = m_iconId ? StatusBarIconSize + (m_text.IsEmpty() ? 0 : IconGap) : 0;
    SetWidth(dc.GetTextExtent(m_text).cx + icon);
}

void CXTPStatusBarPane::SetTextColor(COLORREF color)
{
    if (std::exchange(m_textColor, color) != color)
        m_bar->RedrawPane(this);
}

void CXTPStatusBarPane::SetBackColor(COLORREF color)
{
    if (std::exchange(m_backColor, color) != color)
        m_bar->RedrawPane(this);
}

void CXTPStatusBarPane::SetMargins(const CRect& margins)
{
    m_margins = margins;
    m_bar->LayOut();
}

void CXTPStatusBarPane::SetFont(const LOGFONT* font)
{
    // With null the pane keeps no font of its own, and GetFont falls back to the paint manager's.
    // The pane's width stays as it was.
    m_font.reset();
    if (font) {
        m_font = std::make_unique<CFont>();
        m_font->CreateFontIndirect(*font);
    }
    m_bar->RedrawPane(this);
}

CFont* CXTPStatusBarPane::GetFont() const
{
    return m_font ? m_font.get() : m_bar->GetPaintManager()->GetRegularFont();
}

void CXTPStatusBarPane::SetIconIndex(UINT iconId)
{
    if (std::exchange(m_iconId, iconId) != iconId)
        m_bar->RedrawPane(this);
}

// ---- The bar ----------------------------------------------------------------------------------------------------

CXTPStatusBar::CXTPStatusBar() = default;

CXTPStatusBar::~CXTPStatusBar()
{
    // Covers a bar that was given command bars but whose window never went through OnDestroy,
    // which otherwise has already cleared the pointer.
    if (m_bars)
        m_bars->RemoveSiteLayout(this);
}

BOOL CXTPStatusBar::Create(CWnd* parent, DWORD style, UINT id)
{
    // The width starts at zero; a later layout or resize by the parent gives the real one.
    return CWnd::Create(nullptr, "", style | WS_CHILD, CRect(0, 0, 0, GetHeight()), parent, id);
}

BOOL CXTPStatusBar::PreCreateWindow(CREATESTRUCT& create)
{
    create.dwExStyle |= WS_EX_FOLLOWSFRAME;
    // A class named by the caller is kept. The default one needs CS_DBLCLKS, or Windows would
    // never send the double clicks that OnLButtonDblClk handles.
    if (!create.lpszClass)
        create.lpszClass = AfxRegisterWndClass(CS_DBLCLKS, LoadCursor(IDC_ARROW));
    // Keeps the bar's own painting from running over windows placed in panes.
    create.style |= WS_CLIPCHILDREN;
    return CWnd::PreCreateWindow(create);
}

void CXTPStatusBar::OnDestroy()
{
    SetCommandBars(nullptr);
    CWnd::OnDestroy();
}

void CXTPStatusBar::SetCommandBars(CXTPCommandBars* bars)
{
    // The old command bars are left before the pointer is replaced. Passing null only detaches,
    // which is how OnDestroy uses it.
    if (m_bars)
        m_bars->RemoveSiteLayout(this);
    m_bars = bars;
    if (!m_bars)
        return;
    m_bars->AddSiteLayout(this, TRUE);
    EnableToolTips();
}

CXTPPaintManager* CXTPStatusBar::GetPaintManager() const
{
    return XTPPaintManager();
}
CXTPImageManager* CXTPStatusBar::GetImageManager() const
{
    return m_bars ? m_bars->GetImageManager() : XTPImageManager();
}

int CXTPStatusBar::GetHeight() const
{
    CClientDC dc(nullptr);
    CContextObjHandler font(&dc, GetPaintManager()->GetRegularFont());
    TEXTMETRIC metrics;
    dc.GetTextMetrics(&metrics);
    constexpr int LeastHeight = 22;
    // Text 13 high would give 20 and is raised to 22; text 18 high gives 25.
    return std::max<int>(LeastHeight, metrics.tmHeight + 7);
}

void CXTPStatusBar::OnSiteLayout(CRect& rest)
{
    // A bar that is hidden or not yet created takes no space, so the rest stays whole for the
    // others.
    if (!m_hWnd || !(GetStyle() & WS_VISIBLE))
        return;
    CRect place = rest;
    // The strip is cut off the bottom: from a rest of 0 to 600 and a height of 22, the bar gets
    // 578 to 600 and the rest ends at 578. If less room is left than the bar needs, it gets just
    // that, and the rest becomes empty rather than inverted.
    rest.bottom = place.top = std::max<int>(rest.top, rest.bottom - GetHeight());
    MoveWindow(place);
}

BOOL CXTPStatusBar::SetIndicators(const UINT* ids, int count)
{
    // Destroys the old panes, so pointers obtained from this bar earlier are no longer valid.
    m_panes.clear();
    for (int i = 0; i < count; ++i) {
        auto* pane = AddIndicator(ids[i]);
        // Only in first place does id 0 stretch; further down the list it stays a pane of fixed
        // width.
        if (i == 0 && !ids[i])
            pane->SetStyle(SBPS_STRETCH | SBPS_NOBORDERS);
    }
    LayOut();
    return TRUE;
}

CXTPStatusBarPane* CXTPStatusBar::AddIndicator(UINT id, int index)
{
    auto pane = std::make_unique<CXTPStatusBarPane>(this);
    auto* added = pane.get();
    added->m_id = id;
    if (id)
        added->m_text.LoadString(id);
    // A negative or too large index appends. With three panes, 1 inserts before the second and 5
    // goes to the end.
    auto at = index < 0 || index > GetPaneCount() ? m_panes.end() : m_panes.begin() + index;
    m_panes.insert(at, std::move(pane));
    added->BestFit();
    // BestFit lays out only if the width changed. A pane without text keeps width 0 but still has
    // margins, so it needs this call to get its place.
    LayOut();
    return added;
}

int CXTPStatusBar::CommandToIndex(UINT id) const
{
    // If several panes share an id, the first one wins. The -1 for no match can go straight into
    // GetPane, which turns it into null.
    auto found = std::ranges::find_if(m_panes, [id](auto& pane) { return pane->m_id == id; });
    return found == m_panes.end() ? -1 : static_cast<int>(found - m_panes.begin());
}

CXTPStatusBarPane* CXTPStatusBar::HitTest(CPoint point) const
{
    // PtInRect leaves out the right and bottom edges, so a point on the border of two panes
    // belongs to the right one. Hidden panes have empty rectangles and are never hit.
    auto found = std::ranges::find_if(m_panes, [point](auto& pane) { return pane->m_rect.PtInRect(point); });
    return found == m_panes.end() ? nullptr : found->get();
}

BOOL CXTPStatusBar::SetPaneText(int index, const char* text)
{
    if (auto* pane = GetPane(index))
        pane->SetText(text);
    return GetPane(index) != nullptr;
}

void CXTPStatusBar::GetItemRect(int index, RECT* rect) const
{
    *rect = GetPane(index) ? GetPane(index)->m_rect : CRect();
}

BOOL CXTPStatusBar::AddControl(CWnd* window, UINT id)
{
    auto* pane = FindPane(id);
    if (!pane || !window || !window->GetSafeHwnd())
        return FALSE;
    // LayOut places the window in the bar's client coordinates, which holds only if the bar is its
    // parent.
    if (window->GetParent() != this)
        window->SetParent(this);
    // The handle is kept instead of the CWnd, so that LayOut and Draw can ask Windows whether the
    // window still exists.
    pane->m_window = window->GetSafeHwnd();
    LayOut();
    return TRUE;
}

void CXTPStatusBar::LayOut()
{
    // Before creation the setters only store their values; the first WM_SIZE brings them into
    // effect.
    if (!m_hWnd)
        return;
    CXTPClientRect client(this);
    auto widthOf
        = [](const CXTPStatusBarPane& pane) { return pane.m_width + pane.m_margins.left + pane.m_margins.right; };
    int fixed = 0, stretching = 0;
    // The first pass finds what the fixed panes need and how many panes share the remainder; the
    // second assigns the places from left to right.
    for (auto& pane : m_panes) {
        if (!pane->m_isVisible)
            continue;
        bool stretches = pane->m_style & SBPS_STRETCH;
        stretching += stretches;
        fixed += stretches ? 0 : widthOf(*pane);
    }
    int room = std::max(0, client.Width() - fixed), x = 0;
    for (auto& pane : m_panes) {
        CRect before = pane->m_rect;
        pane->m_rect.SetRectEmpty();
        if (pane->m_isVisible) {
            int width = widthOf(*pane);
            // Dividing what is left by the number of panes still to come loses no pixel to
            // rounding: 100 for three panes gives 33, 33 and 34. A stretching pane's own width and
            // margins do not affect its share.
            if (pane->m_style & SBPS_STRETCH)
                room -= width = room / std::max(1, stretching--);
            pane->m_rect.SetRect(x, 1, x + width, client.bottom);
            x += width;
        }
        if (::IsWindow(pane->m_window)) {
            auto* window = CWnd::FromHandle(pane->m_window);
            CRect place = pane->m_rect;
            place.DeflateRect(pane->m_margins);
            window->MoveWindow(place);
            // A window whose pane is hidden or too narrow for its margins disappears with it.
            // SW_SHOWNA brings it back without activating it.
            window->ShowWindow(place.IsRectEmpty() ? SW_HIDE : SW_SHOWNA);
        }
        // Both the old and the new place need painting, since neighbours may have moved into the
        // one and out of the other.
        if (before != pane->m_rect) {
            InvalidateRect(before, FALSE);
            InvalidateRect(pane->m_rect, FALSE);
        }
    }
}

void CXTPStatusBar::RedrawPane(const CXTPStatusBarPane* pane)
{
    if (m_hWnd && !pane->m_rect.IsRectEmpty())
        InvalidateRect(pane->m_rect, FALSE);
}

// ---- Painting ---------------------------------------------------------------------------------------------------

void CXTPStatusBar::FillBackground(CDC* dc, CRect rect)
{
    GetPaintManager()->FillStatusBar(dc, rect);
}

void CXTPStatusBar::DrawPaneBackground(CDC* dc, CXTPStatusBarPane* pane, CRect rect)
{
    auto* painter = GetPaintManager();
    if (pane->m_backColor != CLR_NONE)
        dc->FillSolidRect(rect, pane->m_backColor);
    // The border is a single line at the right edge, three pixels short of the pane's top and
    // bottom.
    if (!(pane->m_style & SBPS_NOBORDERS))
        dc->FillSolidRect(rect.right - 1, rect.top + 3, 1, rect.Height() - 6, painter->GetColor(xtpColorSeparator));
}

void CXTPStatusBar::DrawPane(CDC* dc, CXTPStatusBarPane* pane, CRect rect)
{
    // The background takes the full rectangle, so it must be painted before the margins are taken
    // off.
    DrawPaneBackground(dc, pane, rect);
    rect.DeflateRect(pane->m_margins);
    if (pane->m_iconId) {
        if (auto* icon = GetImageManager()->GetImage(pane->m_iconId, StatusBarIconSize))
            icon->Draw(dc,
                CRect(CPoint(rect.left, rect.top + (rect.Height() - StatusBarIconSize) / 2),
                    CSize(StatusBarIconSize, StatusBarIconSize)),
                pane->IsEnabled() ? xtpImageNormal : xtpImageDisabled);
        // Moves on even if the image manager has no such image, so the text keeps the place that
        // BestFit reckoned with.
        rect.left += StatusBarIconSize + IconGap;
    }
    DrawPaneText(dc, pane, rect);
}

void CXTPStatusBar::DrawPaneText(CDC* dc, CXTPStatusBarPane* pane, CRect rect)
{
    auto* painter = GetPaintManager();
    if (pane->m_text.IsEmpty())
        return;
    CContextObjHandler font(dc, pane->GetFont());
    // Disabled comes first: such a pane is gray even if it has a color of its own.
    dc->SetTextColor(!pane->IsEnabled()     ? painter->GetColor(xtpColorDisabledText)
            : pane->m_textColor != CLR_NONE ? pane->m_textColor
                                            : painter->GetColor(xtpColorBarText));
    dc->DrawText(pane->m_text, &rect, pane->m_format);
}

void CXTPStatusBar::Draw(CDC* dc, const CRect& clip)
{
    FillBackground(dc, CXTPClientRect(this));
    dc->SetBkMode(TRANSPARENT);
    for (auto& pane : m_panes) {
        // A live window paints its pane itself. Once that window is destroyed, the pane's own icon
        // and text appear again.
        if (!(pane->m_rect & clip).IsRectEmpty() && !::IsWindow(pane->m_window))
            DrawPane(dc, pane.get(), pane->m_rect);
    }
}

void CXTPStatusBar::OnPaint()
{
    CPaintDC dc(this);
    Draw(&dc, dc.m_ps.rcPaint);
}

LRESULT CXTPStatusBar::OnPrintClient(WPARAM wParam, LPARAM)
{
    Draw(CDC::FromHandle(reinterpret_cast<HDC>(wParam)), CXTPClientRect(this));
    return 0;
}

void CXTPStatusBar::OnSize(UINT, int, int)
{
    LayOut();
    // LayOut invalidates only panes that moved, but the background spans the whole bar.
    Invalidate(FALSE);
}

// ---- Messages ---------------------------------------------------------------------------------------------------

CXTPStatusBarPane* CXTPStatusBar::GetMessagePane() const
{
    // The pane with id 0 wherever it stands, else the first one; null only if there are no panes.
    auto* pane = FindPane(0);
    return pane ? pane : GetPane(0);
}

// The text goes to the pane and not on to the default handler, so setting the window text of the
// bar changes what it shows.
LRESULT CXTPStatusBar::OnSetText(WPARAM, LPARAM lParam)
{
    if (auto* pane = GetMessagePane())
        pane->SetText(reinterpret_cast<const char*>(lParam));
    return TRUE;
}

LRESULT CXTPStatusBar::OnGetText(WPARAM wParam, LPARAM lParam)
{
    CString text = GetMessagePane() ? GetMessagePane()->m_text : CString();
    CopyFixed(reinterpret_cast<char*>(lParam), wParam, text);
    return std::min<LRESULT>(text.GetLength(), static_cast<LRESULT>(wParam) - 1);
}

LRESULT CXTPStatusBar::OnGetTextLength(WPARAM, LPARAM)
{
    return GetMessagePane() ? GetMessagePane()->m_text.GetLength() : 0;
}

LRESULT CXTPStatusBar::OnIdleUpdate(WPARAM, LPARAM)
{
    auto* target = GetParent();
    if (!target || !IsWindowVisible())
        return 0;
    for (int i = 0; i < GetPaneCount(); ++i) {
        // Panes with id 0 belong to no command and keep their text. FALSE leaves a pane without a
        // handler as it is instead of disabling it.
        if (GetPane(i)->m_id)
            PaneState(GetPane(i), i, this).DoUpdate(target, FALSE);
    }
    return 0;
}

BOOL CXTPStatusBar::OnCommand(WPARAM wParam, LPARAM lParam)
{
    // Buttons in panes speak to the frame.
    return CWnd::OnCommand(wParam, lParam) || (GetParent() && GetParent()->SendMessage(WM_COMMAND, wParam, lParam));
}

BOOL CXTPStatusBar::OnNotify(WPARAM wParam, LPARAM lParam, LRESULT* result)
{
    if (CWnd::OnNotify(wParam, lParam, result))
        return TRUE;
    *result = GetParent() ? GetParent()->SendMessage(WM_NOTIFY, wParam, lParam) : 0;
    // Always counts as handled, since the parent's answer is already in the result.
    return TRUE;
}

void CXTPStatusBar::OnLButtonUp(UINT, CPoint point)
{
    auto* pane = HitTest(point);
    if (!pane || !pane->IsEnabled())
        return;
    // An override of OnPaneClick may remove the pane or destroy the bar. So the id is copied
    // beforehand and the guard is asked before the bar is touched again. Id 0 sends no command.
    auto id = pane->m_id;
    WindowGuard alive(this);
    OnPaneClick(pane);
    if (alive && id && GetParent())
        GetParent()->SendMessage(WM_COMMAND, MAKEWPARAM(static_cast<int>(id), 0));
}

void CXTPStatusBar::OnLButtonDblClk(UINT, CPoint point)
{
    if (auto* pane = HitTest(point); pane && pane->IsEnabled())
        OnPaneDblClk(pane);
}

INT_PTR CXTPStatusBar::OnToolHitTest(CPoint point, TOOLINFO* info) const
{
    auto* pane = HitTest(point);
    // In MFC, -1 means that there is no tool at this point.
    if (!pane || pane->m_tooltip.IsEmpty())
        return -1;
    if (m_bars)
        m_bars->GetToolTipContext()->Apply();
    CXTPToolTipContext::FillInToolInfo(info, this, pane->m_rect, pane->m_id, pane->m_tooltip);
    return pane->m_id;
}

// ---- Windows in panes -------------------------------------------------------------------------------------------

BEGIN_MESSAGE_MAP(CXTPStatusBarPaneWnd, CWnd)
ON_WM_ERASEBKGND()
END_MESSAGE_MAP()

CXTPStatusBar* CXTPStatusBarPaneWnd::GetStatusBar() const
{
    // Null if the parent is of another class, in which case FillBackground paints nothing.
    return DYNAMIC_DOWNCAST(CXTPStatusBar, GetParent());
}

void CXTPStatusBarPaneWnd::FillBackground(CDC* dc)
{
    auto* bar = GetStatusBar();
    if (!bar)
        return;
    // The part of the bar's own background that lies behind.
    CRect whole = CXTPClientRect(bar);
    // In a window at 100, 1 of a bar 400 wide and 22 high, the rectangle becomes -100, -1 to 300,
    // 21. The fill thus runs on from the bar without a visible seam.
    bar->MapWindowPoints(this, &whole);
    XTPPaintManager()->FillStatusBar(dc, whole);
}

BOOL CXTPStatusBarPaneWnd::OnEraseBkgnd(CDC* dc)
{
    FillBackground(dc);
    return TRUE;
}
