/*
 * Arranges and paints the header, the grid and the strip at its right, and turns input into
 * choices of a headline. Keys and the button move the grid's cursor, bring the scroll bar to the
 * same view and then tell the pane, so that its text can follow. A click selects in the grid and
 * has the pane open the text. Plain scrolling moves only the view and leaves the choice alone. The
 * height of the header decides where the grid begins, so layout and drawing both ask for it anew.
 */
#include "news/pane/NewsTitleWnd.h"

#include "libs/controls/FontRef.h"
#include "libs/text/Texts.h"
#include "news/model/NewsCriteria.h"
#include "news/pane/NewsModeData.h"
#include "news/pane/NewsPaneWnd.h"
#include "platform/gdi/guards.h"
#include "services/StockMgr.h"
#include "shell/AppValues.h"
#include "shell/IMainFrame.h"
#include "ui/table/StripControls.h"
#include "util/ColorSet.h"

namespace {

constexpr UINT NewestTip = 43690, StockFilterText = 43694, CategoryFilterText = 43695, ChosenNewsText = 43698;
constexpr UINT ToolStrip = 57;
constexpr int NewestPicture = 9, Side = CFlatScrollbar::Thickness, HeaderPadding = 8;

}

IMPLEMENT_DYNCREATE(CNewsTitleWnd, CChildPaneSplitWnd)

BEGIN_MESSAGE_MAP(CNewsTitleWnd, CChildPaneSplitWnd)
ON_WM_CREATE()
ON_WM_SIZE()
ON_WM_PAINT()
ON_WM_ERASEBKGND()
ON_WM_SETFOCUS()
ON_WM_KILLFOCUS()
ON_WM_KEYDOWN()
ON_WM_VSCROLL()
ON_WM_MOUSEWHEEL()
ON_WM_LBUTTONDBLCLK()
ON_COMMAND(NewestButton, OnNewest)
END_MESSAGE_MAP()

int CNewsTitleWnd::OnCreate(const CREATESTRUCT* create)
{
    // The pane has to be known before the grid is made, since the grid gets a reference to it. A
    // return of -1 makes the creation of the window fail.
    m_pane = static_cast<CNewsPaneWnd*>(create->lpCreateParams);
    m_grid = std::make_unique<CNewsGrid>(*m_pane);
    if (CChildPaneSplitWnd::OnCreate(create) == -1 || !m_grid->CreateGrid(this, Grid)
        || !m_scrollBar.CreateIn(this, ScrollBar, GetColorSetOf(this))
        || !m_newest.Create("", WS_CHILD | WS_CLIPSIBLINGS, CRect(), this, NewestButton) || !m_toolTip.Create(this, 0))
        return -1;
    m_newest.SetBitmap(ToolStrip, Side, Side, NewestPicture);
    m_newest.SetStyle(2);
    m_toolTip.AddWindowTool(&m_newest, GetString(NewestTip));
    return 0;
}

// ---- Looks --------------------------------------------------------------------------------------------------------

int CNewsTitleWnd::GetHeaderHeight() const
{
    // Zero stands for no header: there are no settings, ShowTitle is off or there is no font.
    // DrawHeader counts on this zero before it uses settings and font unchecked. A font 16 high
    // gives 16 + 8 = 24.
    auto* settings = m_pane->GetSettings();
    auto* font = settings && settings->values.ShowTitle ? settings->GetLargerFontRef(FontText) : nullptr;
    return font ? font->GetHeight() + HeaderPadding : 0;
}

// Names the providers that are both filtered by and known to the hub, so a code that the hub
// doesn't list adds nothing. If no name is found, the text for all news or for the user's own
// choice takes their place. The words for category and stock filters come after either.
CString CNewsTitleWnd::GetHeaderText() const
{
    auto* settings = m_pane->GetSettings();
    CNewsCriteria known;
    if (!settings || !GetSymbolHub())
        return {};
    GetSymbolHub()->FillNewsCriteria(&known);
    auto& values = settings->values;
    bool isOwnChoice = values.ContentType == CNewsModeData::ChosenNews;
    CString text;
    for (auto& provider : known.providers) {
        if (!isOwnChoice && values.FilterProvider && std::ranges::count(values.arProvider, CString(provider.code)))
            text += CString(provider.name) + "  ";
    }
    if (text.IsEmpty())
        text = GetString(isOwnChoice ? ChosenNewsText : texts::AllNews);
    if (values.FilterCat)
        text += GetString(CategoryFilterText);
    if (values.FilterSymbol)
        text += GetString(StockFilterText);
    return text;
}

// If the list is longer than the rows that fit, the grid gives up Side pixels at its right: the
// button gets the topmost Side of them, the scroll bar the rest. The strip must be higher than
// twice Side, or both controls get empty rectangles. Where IsMainFrameDispMode2 holds, the grid
// keeps its full width and the strip has none.
void CNewsTitleWnd::Arrange()
{
    CRect client;
    GetClientRect(client);
    // In a window lower than the header, the grid gets no height instead of a negative one.
    client.top = std::min<int>(GetHeaderHeight(), client.bottom);
    auto* news = m_pane->GetNews();
    bool isLonger = news && news->GetCount() > m_grid->GetVisibleRowCount(std::max(client.Height(), 1));
    CRect strip = client;
    if (isLonger && !IsMainFrameDispMode2(this))
        client.right = std::max<int>(client.right - Side, 0);
    strip.left = client.right;
    bool hasStrip = isLonger && strip.Height() > 2 * Side;
    PlaceControl(m_newest, hasStrip ? CRect(strip.left, strip.top, strip.right, strip.top + Side) : CRect());
    PlaceControl(m_scrollBar, hasStrip ? CRect(strip.left, strip.top + Side, strip.right, strip.bottom) : CRect());
    m_grid->MoveWindow(client);
    ShowPosition();
    Invalidate(FALSE);
}

void CNewsTitleWnd::ShowPosition()
{
    m_scrollBar.ShowView(m_grid->GetCursor().GetView());
}

void CNewsTitleWnd::UpdateFont()
{
    // Arrange asks the grid how many rows fit, so the grid takes the new font first.
    m_grid->UpdateFont();
    Arrange();
}

void CNewsTitleWnd::UpdateColors()
{
    m_scrollBar.SetColors(GetColorSetOf(this));
    RedrawWindow(nullptr, nullptr, RDW_INVALIDATE | RDW_ALLCHILDREN);
}

void CNewsTitleWnd::DrawHeader(CDC& dc) const
{
    auto* colors = GetColorSetOf(this);
    if (!colors)
        return;
    CRect header;
    GetClientRect(header);
    // Fills the whole client area, not just the header, because OnEraseBkgnd paints nothing.
    dc.FillSolidRect(header, colors->GetColor(ColorPaneBack));
    header.bottom = GetHeaderHeight();
    if (header.IsRectEmpty())
        return;
    header.left += 2;
    CContextObjHandler<CFont> font(&dc, m_pane->GetSettings()->GetLargerFontRef(FontText)->GetFont());
    CColorText text(&dc, colors->GetColor(ColorPlain));
    dc.SetBkMode(TRANSPARENT);
    dc.DrawText(GetHeaderText(), header, DT_SINGLELINE | DT_VCENTER | DT_END_ELLIPSIS | DT_NOPREFIX);
}

void CNewsTitleWnd::OnPaint()
{
    CPaintDC dc(this);
    DrawHeader(dc);
}

void CNewsTitleWnd::Draw(CDC& dc)
{
    DrawHeader(dc);
    // The grid draws from its own origin, so that is moved below the header and afterwards put
    // back for whatever the caller draws next.
    dc.OffsetViewportOrg(0, GetHeaderHeight());
    m_grid->Draw(dc);
    dc.OffsetViewportOrg(0, -GetHeaderHeight());
}

void CNewsTitleWnd::OnSize(UINT type, int width, int height)
{
    CChildPaneSplitWnd::OnSize(type, width, height);
    // Arrange moves the grid and the controls of the strip, so they have to exist. A minimized
    // window keeps its last layout.
    if (type != SIZE_MINIMIZED && m_scrollBar.GetSafeHwnd())
        Arrange();
}

// ---- The list -----------------------------------------------------------------------------------------------------

void CNewsTitleWnd::OnNewsChanged()
{
    // The grid takes in the changed list first, since Arrange then shows the view of its cursor.
    m_grid->FollowList();
    Arrange();
}

void CNewsTitleWnd::OnNewest()
{
    m_grid->GoToNewest();
    ShowPosition();
    m_pane->FollowChoice();
}

BOOL CNewsTitleWnd::OnNotify(WPARAM wParam, LPARAM lParam, LRESULT* result)
{
    auto* notify = AsGridNotify(wParam, lParam);
    if (!notify || notify->grid != m_grid->GetSafeHwnd())
        return CChildPaneSplitWnd::OnNotify(wParam, lParam, result);
    // The row in the notice counts from the first visible one: with 40 at the top, row 3 is index
    // 43.
    int index = m_grid->GetCursor().GetTop() + notify->second;
    // Setting the focus runs other handlers, which may destroy this window. The guard tells
    // whether its members may still be used.
    WindowGuard alive(this);
    SetFocus();
    if (alive && wParam == GridRowClicked && notify->first && index < m_grid->GetCursor().GetCount()) {
        m_grid->Select(index);
        // Asked before OpenSelected, which would change the answer. So a double click closes the
        // text only if its first click found it open already.
        m_isTextClicked = m_pane->IsSelectedShown();
        m_pane->OpenSelected();
    }
    return TRUE;
}

// Opens the text with its first click, or closes one that was open before.
void CNewsTitleWnd::OnLButtonDblClk(UINT, CPoint)
{
    if (m_isTextClicked)
        m_pane->HideText();
}

void CNewsTitleWnd::OnVScroll(UINT code, UINT position, CScrollBar*)
{
    if (m_grid->Scroll(static_cast<int>(code), m_scrollBar.GetThumbPosition(position)))
        ShowPosition();
}

BOOL CNewsTitleWnd::OnMouseWheel(UINT, short delta, CPoint)
{
    // Counts whole notches of 120: a delta of 240 scrolls two lines up, -120 one line down.
    for (int notches = delta / WHEEL_DELTA; notches != 0; notches -= notches > 0 ? 1 : -1)
        OnVScroll(notches > 0 ? SB_LINEUP : SB_LINEDOWN, 0, nullptr);
    return TRUE;
}

void CNewsTitleWnd::OnKeyDown(UINT key, UINT repeats, UINT flags)
{
    // Return, Escape and Space are for the text and don't reach the grid. The text follows only a
    // key that the grid has handled, and other keys go to the base class.
    if (key == VK_RETURN)
        m_pane->ToggleSelected();
    else if (key == VK_ESCAPE)
        m_pane->HideText();
    else if (key == VK_SPACE)
        m_pane->FocusText();
    else if (m_grid->HandleKey(key)) {
        ShowPosition();
        m_pane->FollowChoice();
    } else
        CChildPaneSplitWnd::OnKeyDown(key, repeats, flags);
}

void CNewsTitleWnd::OnSetFocus(CWnd*)
{
    m_grid->SetFocusLook(true);
    m_pane->UpdateTextStrip();
}

void CNewsTitleWnd::OnKillFocus(CWnd*)
{
    m_grid->SetFocusLook(false);
}
