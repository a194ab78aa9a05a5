/*
 * Runs the window side of a scrolling quote list, while derived classes supply its rows, fields,
 * links and tip texts. The mouse handlers turn a point into a hot cell or header and repaint the
 * old and the new place. The hot cell is kept as an entry of the whole list, so m_topRow is taken
 * off again before a repaint. From Create to OnDestroy the server clock calls in, and cells whose
 * change marks have ended are repainted.
 */
#include "ui/grid/LiveGrid.h"

#include "libs/controls/FontRef.h"
#include "platform/ctl/tooltip.h"
#include "platform/text/time.h"
#include "platform/win/hand.h"
#include "ui/grid/EmptyNote.h"
#include "ui/grid/GridColors.h"
#include "ui/quote/QuoteDataBuf.h"
#include "util/ColorSet.h"

IMPLEMENT_DYNAMIC(CLiveGrid, CGrid)

BEGIN_MESSAGE_MAP(CLiveGrid, CGrid)
ON_WM_DESTROY()
ON_WM_PAINT()
ON_WM_MOUSEMOVE()
ON_WM_MOUSELEAVE()
ON_WM_LBUTTONUP()
ON_NOTIFY_EX_RANGE(TTN_NEEDTEXT, 0, 0xFFFF, OnToolTipText)
END_MESSAGE_MAP()

CLiveGrid::~CLiveGrid()
{
    // The window has to go while this class's members still exist, because OnDestroy uses them;
    // during the base destructor that handler would no longer be reached.
    if (GetSafeHwnd())
        DestroyWindow();
}

BOOL CLiveGrid::Create(CWnd* parent, UINT id)
{
    if (!CGrid::Create(CRect(), parent, id))
        return FALSE;
    EnableToolTips(TRUE);
    EnableServerTime(true);
    return TRUE;
}

void CLiveGrid::OnDestroy()
{
    EnableServerTime(false);
    EnableToolTips(FALSE);
    ForgetMarks();
    CGrid::OnDestroy();
}

void CLiveGrid::MoveTopRow(int entry)
{
    // std::exchange hands back the old top row, so a call with the same entry isn't noted as a
    // scroll.
    if (std::exchange(m_topRow, entry) != entry && IsLedByUser())
        NoteScrolledByUser();
    // Cleared without SetHotCell, since the whole area below the header is invalidated anyway.
    m_hotCell = {};
    ForgetMarks();
    auto rows = GetClient();
    rows.top = GetHeaderHeight();
    InvalidateRect(&rows);
}

// ---- Painting

void CLiveGrid::OnPaint()
{
    CGrid::OnPaint();
    m_alertMarks.Publish(GetSafeHwnd(), GetMainFrame());
}

int CLiveGrid::GetTextHeight() const
{
    auto* font = GetTextFont();
    return font ? font->GetHeight() : 0;
}

void CLiveGrid::DrawBackground(CDC* dc, const CRect& clip)
{
    if (m_colorSet)
        dc->FillSolidRect(&clip, m_colorSet->GetColor(ColorGridBackground));
    if (m_colorSet && IsListEmpty())
        DrawEmptyNote(*dc, *m_colorSet, GetTextFont(), GetRowRect(0));
}

COLORREF CLiveGrid::GetRowColor(int row) const
{
    // Stripes belong to the rows on screen, not to entries: after a scroll by one, an entry
    // changes its color.
    return m_colorSet->GetColor(row % 2 == 0 ? ColorEvenRow : ColorGridBackground);
}

// ---- Change marks

void CLiveGrid::EnableServerTime(bool isEnabled)
{
    auto* frameMgr = GetFrameMgr();
    if (frameMgr && isEnabled)
        frameMgr->AddServerTimeNotify(this);
    else if (frameMgr)
        frameMgr->RemoveServerTimeNotify(this);
}

void CLiveGrid::OnServerTimeNotify()
{
    if (IsStill())
        return;
    auto threshold = CTime::GetCurrentTime().GetTime() - 1;
    for (int row = 0, count = GetVisibleRowCount(); row < count; ++row) {
        auto* cells = FindRowData(row);
        if (!cells)
            continue;
        for (auto field : cells->EndChangeMarks(threshold)) {
            // Goes on after a hit, because one field may stand in several columns.
            for (int column = 0; column < GetColumnCount(); ++column) {
                if (GetShownField(column) == field)
                    InvalidateCell(row, column);
            }
        }
    }
}

// ---- Mouse

void CLiveGrid::SetHotCell(Place place)
{
    if (place == m_hotCell)
        return;
    // The list is built from left to right, so the old place is read before the new one replaces
    // it. Without a hot cell the entry is -1: a top row of 5 then gives row -6, which
    // InvalidateCell has to accept.
    for (auto& each : { std::exchange(m_hotCell, place), place })
        InvalidateCell(each.entry - m_topRow, each.column);
}

void CLiveGrid::SetHotHeader(int column)
{
    if (column == m_hotHeader)
        return;
    for (auto each : { std::exchange(m_hotHeader, column), column })
        InvalidateRect(GetColumnRect(each));
}

void CLiveGrid::OnMouseMove(UINT flags, CPoint point)
{
    TRACKMOUSEEVENT track { .dwFlags = TME_LEAVE, .hwndTrack = GetSafeHwnd() };
    TrackMouseEvent(&track);
    if (!IsResizeActive()) {
        auto link = FindLink(point);
        // A link in row 3 under top row 10 is stored as entry 13.
        SetHotCell(link ? Place { m_topRow + link->row, link->column } : Place());
        SetHotHeader(HeaderHitTest(point).value_or(-1));
        if (auto* alerts = GetIWVSymbolAlertMgr(); alerts && !IsCompactDisplay())
            alerts->OnMouse(FALSE, GetSafeHwnd(), point);
    }
    CGrid::OnMouseMove(flags, point);
}

void CLiveGrid::OnMouseLeave()
{
    SetHotCell({});
    SetHotHeader(-1);
    if (auto* alerts = GetIWVSymbolAlertMgr())
        alerts->OnMouseLeave(GetSafeHwnd());
}

void CLiveGrid::OnLButtonUp(UINT flags, CPoint point)
{
    // The base handler may end with this window gone, so members are touched afterwards only if
    // the guard still holds.
    WindowGuard alive(this);
    CGrid::OnLButtonUp(flags, point);
    if (alive)
        ReleaseHeaderPress();
}

void CLiveGrid::PassMenuOn(CPoint screen)
{
    GetParent()->SendMessage(WM_CONTEXTMENU, reinterpret_cast<WPARAM>(GetSafeHwnd()), MAKELPARAM(screen.x, screen.y));
}

// ---- Tool tips

INT_PTR CLiveGrid::OfferTip(UINT_PTR tool, const CRect& rect, TOOLINFO* info) const
{
    if (info)
        *info = { .hwnd = GetSafeHwnd(), .uId = tool, .rect = rect, .lpszText = LPSTR_TEXTCALLBACK };
    return static_cast<INT_PTR>(tool);
}

BOOL CLiveGrid::OnToolTipText(UINT, NMHDR* header, LRESULT*)
{
    // The tip reads the text through a pointer after this handler has returned, so a member has to
    // keep it alive.
    m_tipText = GetTipText(header->idFrom);
    reinterpret_cast<TOOLTIPTEXT*>(header)->lpszText = m_tipText;
    return TRUE;
}
