/*
 * Shows a grid of cross rates that scrolls beneath a fixed header row and column. LoadCurrencies
 * makes a quote key for the entries of the module map, RebuildMatrix turns their mid quotes into
 * rates, and UpdateLayout fits cells, pages and scroll bars to font and window; they run in that
 * order, since each builds on the one before. Afterwards a quote changes the row and column of one
 * currency, and server time notifications take the marks off again. Index 0 of the rates is the
 * dollar, so index n belongs to entry n - 1 of m_currencies.
 */
#include "panes/tick/modules/FXTableWnd.h"

#include "libs/controls/DrawFunc.h"
#include "libs/controls/FontRef.h"
#include "libs/market/DataSets.h"
#include "pages/ChildViewWnd.h"
#include "pages/Doc.h"
#include "pages/pane/PrintChild.h"
#include "pages/XmlConfigMgr.h"
#include "platform/gdi/guards.h"
#include "platform/text/time.h"
#include "services/StockMgr.h"
#include "shell/AppValues.h"
#include "ui/table/StripControls.h"
#include "util/ColorSet.h"
#include "util/FontCommands.h"

namespace {

constexpr UINT RowBarId = 9575, ColumnBarId = 9576;
constexpr UINT FxTitleText = 40561, DollarText = 40562;
constexpr int CurrencyMargin = 8, BarSize = CFlatScrollbar::Thickness;
constexpr int ScrollLeft = 6, ScrollRight = 7; // the arrows of a horizontal bar

enum Colors : int {
    ColorBorder = 338,
    ColorHeaderText = 339,
    ColorHeader = 340,
    ColorEvenCurrency = 342,
    ColorOddRow = 343,
    ColorText = 344,
    ColorFixed = 345,
    ColorMarked = 346,
};

}

IMPLEMENT_DYNCREATE(CFXTableWnd, CWnd)

BEGIN_MESSAGE_MAP(CFXTableWnd, CWnd)
ON_WM_CREATE()
ON_WM_DESTROY()
ON_WM_SIZE()
ON_WM_PAINT()
ON_WM_ERASEBKGND()
ON_WM_VSCROLL()
ON_WM_HSCROLL()
ON_WM_MOUSEWHEEL()
END_MESSAGE_MAP()

int CFXTableWnd::OnCreate(const CREATESTRUCT* create)
{
    auto* colors = GetColorSetOf(this);
    if (CWnd::OnCreate(create) == -1 || !m_rowBar.CreateIn(this, RowBarId, colors)
        || !m_columnBar.CreateIn(this, ColumnBarId, colors, true))
        return -1;
    // The font has to be set before UpdateLayout measures it for the cell size.
    m_font.ResetToDefault();
    LoadCurrencies();
    RebuildMatrix();
    UpdateLayout();
    // Marks are taken off in OnServerTimeNotify alone, so they would stay on if the window did not
    // sign up here.
    if (GetFrameMgr())
        GetFrameMgr()->AddServerTimeNotify(this);
    return 0;
}

void CFXTableWnd::OnDestroy()
{
    if (GetFrameMgr())
        GetFrameMgr()->RemoveServerTimeNotify(this);
    m_currencies.clear();
    CWnd::OnDestroy();
}

// ---- Rates --------------------------------------------------------------------------------------------------------

void CFXTableWnd::LoadCurrencies()
{
    m_currencies.clear();
    auto* view = dynamic_cast<CChildViewWnd*>(GetParent());
    auto* document = view ? view->GetDocument() : nullptr;
    if (!document || !GetXmlConfigMgr() || !GetSymbolHub())
        return;
    // The query of the page's address, read as a number, picks the module map. Its nodes give the
    // order of rows and columns.
    for (auto& node : GetXmlConfigMgr()->GetModuleMapArray(std::atoi(document->GetLinkUrl().GetQuery()))) {
        auto key = GetSymbolHub()->CreateStockKey(node.name);
        if (key)
            key->UpdateQuote();
        // An entry is added even when no key could be made, so that a currency keeps the same
        // position here and in the rates. It then has no mid quote and no name.
        m_currencies.push_back({ std::move(key), node.address != "f" });
    }
}

void CFXTableWnd::RebuildMatrix()
{
    std::vector<FXQuote> quotes;
    for (auto& currency : m_currencies)
        quotes.push_back({ currency.isPerDollar, currency.key ? GetMidQuote(*currency.key) : std::nullopt });
    m_rates.Build(std::move(quotes));
}

CString CFXTableWnd::GetCurrencyName(int index) const
{
    CString name;
    if (index == 0)
        return GetString(DollarText);
    if (auto& key = m_currencies[index - 1].key)
        key->GetName(name);
    return name;
}

void CFXTableWnd::SetActive(bool isActive)
{
    // The new state is stored even while there is no window. Nothing more happens if it is the
    // same as before.
    if (std::exchange(m_isActive, isActive) == isActive || !GetSafeHwnd())
        return;
    if (!isActive) {
        // Only the keys go; the entries stay, because painting and OnDataNotify still look them up
        // by rate index. Until the table is active again the names of the currencies are empty,
        // while the last rates remain.
        for (auto& currency : m_currencies)
            currency.key.reset();
        return;
    }
    LoadCurrencies();
    RebuildMatrix(); // the market has gone on
    UpdateLayout();
}

void CFXTableWnd::Reload()
{
    LoadCurrencies();
    m_rates.ResetTexts();
    Invalidate(FALSE);
    // Paints at once, so that the emptied texts are seen before RebuildMatrix fills them again
    // within this same call.
    UpdateWindow();
    RebuildMatrix();
    UpdateLayout();
}

void CFXTableWnd::OnDataNotify(const DataNotify& notify)
{
    for (int index = 1; index < m_rates.GetOrder(); ++index) {
        auto& key = m_currencies[index - 1].key;
        if (!key || !key->OnRwSDataNotify(notify))
            continue;
        if (notify.GetKind() == RWS_ExchChange || notify.AsExchSymbolChange()) {
            LoadCurrencies();
            RebuildMatrix();
            // LoadCurrencies has replaced the entries, so the reference to the key and the
            // position in the loop no longer hold. The matrix has been built from all currencies
            // anyway, and nothing is left to do for the rest.
            return UpdateLayout();
        }
        if (!notify.IsQuote())
            continue;
        m_rates.UpdateCurrency(index, GetMidQuote(*key), CTime::GetCurrentTime().GetTime());
        // The rates have to be updated first, as only cells that carry a mark by then are
        // repainted.
        InvalidateCurrency(index);
    }
}

void CFXTableWnd::OnServerTimeNotify()
{
    for (auto place : m_rates.ClearMarks(CTime::GetCurrentTime().GetTime()))
        InvalidateRect(GetCellRect(place), FALSE);
}

// ---- Places -------------------------------------------------------------------------------------------------------

CRect CFXTableWnd::GetTableRoom() const
{
    CRect client;
    GetClientRect(client);
    // The bars take their strips from the right and the bottom. In a window smaller than a bar the
    // room becomes empty instead of negative.
    client.right = std::max(client.right - BarSize, client.left);
    client.bottom = std::max(client.bottom - BarSize, client.top);
    return client;
}

CRect CFXTableWnd::GetCellRect(CFXTableBuf::Place place) const
{
    // A header has index -1 and slot 0; the others start one slot further on, counted from the
    // scroll position. With cells of 80 by 30 the corner header lies at 8 + 0 * 80 = 8 and 8 + (0
    // + 1) * 30 = 38, the row above it being the title's.
    auto slotOf = [](const RowView& view, int index) { return index < 0 ? 0 : view.SlotOf(index) + 1; };
    constexpr int TitleRows = 1;
    CPoint corner(CurrencyMargin + slotOf(m_columnView, place.column) * m_cellSize.cx,
        CurrencyMargin + (slotOf(m_rowView, place.row) + TitleRows) * m_cellSize.cy);
    return { corner, m_cellSize };
}

void CFXTableWnd::UpdateLayout()
{
    // A column is as wide as ten digits and a row twice as high as the text. The least size of 1
    // matters because the page sizes below are divided by it.
    if (auto* digits = m_font.GetFontRef(FontDigit))
        m_cellSize.cx = std::max<int>(digits->CalcTextSizeCached(nullptr, "0000000000").cx, 1);
    if (auto* text = m_font.GetFontRef(FontText))
        m_cellSize.cy = std::max(2 * text->GetHeight(), 1);
    auto room = GetTableRoom();
    // Where the scrolling cells begin, after margin, title and headers. Only whole cells count for
    // a page: from 68 down to 283 with a height of 30 that is 215 / 30 = 7 rows, and never fewer
    // than 1.
    auto first = GetCellRect({ m_rowView.GetPosition(), m_columnView.GetPosition() }).TopLeft();
    m_rowView.SetRowCount(m_rates.GetOrder());
    m_rowView.SetPageRows(std::max((static_cast<int>(room.bottom) - first.y) / m_cellSize.cy, 1));
    m_columnView.SetRowCount(m_rates.GetOrder());
    m_columnView.SetPageRows(std::max((static_cast<int>(room.right) - first.x) / m_cellSize.cx, 1));
    ShowViews();
}

void CFXTableWnd::ShowViews()
{
    m_rowBar.ShowView(m_rowView);
    m_columnBar.ShowView(m_columnView);
    Invalidate(FALSE);
}

void CFXTableWnd::OnSize(UINT, int width, int height)
{
    // A window without area leaves bars and pages as they were.
    Default();
    if (width == 0 || height == 0)
        return;
    auto room = GetTableRoom();
    PlaceControl(m_rowBar, CRect(room.right, 0, width, room.bottom));
    PlaceControl(m_columnBar, CRect(0, room.bottom, room.right, height));
    UpdateLayout();
}

void CFXTableWnd::OnVScroll(UINT code, UINT position, CScrollBar*)
{
    if (m_rowView.Scroll(static_cast<int>(code), m_rowBar.GetThumbPosition(position), m_rowView.GetPageRows()))
        ShowViews();
}

void CFXTableWnd::OnHScroll(UINT code, UINT position, CScrollBar*)
{
    // Rows and columns share one kind of view, which is given the codes of a vertical bar. The two
    // arrows are therefore translated, and the other codes pass unchanged.
    auto step = code == ScrollLeft ? SB_LINEUP : code == ScrollRight ? SB_LINEDOWN : static_cast<int>(code);
    if (m_columnView.Scroll(step, m_columnBar.GetThumbPosition(position), m_columnView.GetPageRows()))
        ShowViews();
}

BOOL CFXTableWnd::OnMouseWheel(UINT, short delta, CPoint)
{
    // Each wheel message moves one line, whatever the size of its delta; a positive one, away from
    // the user, goes up.
    OnVScroll(delta > 0 ? SB_LINEUP : SB_LINEDOWN, 0, nullptr);
    return TRUE;
}

void CFXTableWnd::OnFontCommand(UINT command)
{
    // A new layout is made only if the call on the font returns true. Any command of the range but
    // the first two resets the size.
    if (command == CmdFontLarger        ? m_font.Enlarge()
            : command == CmdFontSmaller ? m_font.Shrink()
                                        : m_font.ResetToDefault())
        UpdateLayout();
}

void CFXTableWnd::OnColorsChanged()
{
    m_rowBar.SetColors(GetColorSetOf(this));
    m_columnBar.SetColors(GetColorSetOf(this));
    Invalidate(FALSE);
}

// ---- Painting -----------------------------------------------------------------------------------------------------

void CFXTableWnd::InvalidateCurrency(int index)
{
    // One quote touches a whole row and a whole column, so both are walked together. Cells without
    // a mark are left alone, which keeps the repainting small.
    for (int other = 0; other < m_rates.GetOrder(); ++other) {
        for (CFXTableBuf::Place place : { CFXTableBuf::Place { index, other }, CFXTableBuf::Place { other, index } }) {
            if (m_rates.IsMarked(place))
                InvalidateRect(GetCellRect(place), FALSE);
        }
    }
}

void CFXTableWnd::OnPaint()
{
    CPaintDC dc(this);
    Draw(dc, dc.m_ps.rcPaint);
}

void CFXTableWnd::Print(CDC& dc, int scale)
{
    CRect client;
    GetClientRect(client);
    Draw(dc, client);
    PrintChild(dc, m_rowBar, scale, [&] { m_rowBar.Printing(&dc); });
    PrintChild(dc, m_columnBar, scale, [&] { m_columnBar.Printing(&dc); });
}

void CFXTableWnd::Draw(CDC& dc, const CRect& clip) const
{
    auto* colors = GetColorSetOf(this);
    if (!colors)
        return;
    dc.FillSolidRect(clip, colors->GetColor(ColorPaneBack));
    auto room = GetTableRoom();
    int state = dc.SaveDC();
    // Cells partly out of sight would otherwise be drawn over the strips of the scroll bars. The
    // clip region is undone by RestoreDC at the end.
    dc.IntersectClipRect(room);

    constexpr int OneStepLarger = 1;
    auto corner = GetCellRect({ -1, -1 });
    if (auto* font = m_font.GetFontRef(OneStepLarger, FontText)) {
        CContextObjHandler<CFont> selected(&dc, font->GetFont());
        CColorText color(&dc, colors->GetColor(ColorPlain));
        CColorBk back(&dc, colors->GetColor(ColorPaneBack));
        dc.DrawText(GetString(FxTitleText), CRect(corner.left, corner.top - m_cellSize.cy, room.right, corner.top),
            DT_SINGLELINE | DT_VCENTER | DT_NOPREFIX);
    }

    // A cell leaves one pixel on each side, which the lines between them show.
    auto last = GetCellRect({ m_rates.GetOrder() - 1, m_rates.GetOrder() - 1 });
    // Cells give up a pixel on their left and top only, so the grid needs one more on the right
    // and below for its closing lines.
    CRect grid(corner.TopLeft(), last.BottomRight() + CSize(1, 1));
    dc.FillSolidRect(grid, colors->GetColor(ColorBorder));
    // Goes from the header straight to the first cell in sight: at position 5 the rows are -1, 5,
    // 6 and so on. The columns do the same.
    for (int row = -1; row < m_rates.GetOrder(); row = std::max(row + 1, m_rowView.GetPosition())) {
        for (int column = -1; column < m_rates.GetOrder(); column = std::max(column + 1, m_columnView.GetPosition())) {
            CFXTableBuf::Place place { row, column };
            auto cell = GetCellRect(place);
            // Cells further right are out of sight as well. Below the room each remaining row ends
            // here at its first column.
            if (cell.left >= room.right || cell.top >= room.bottom)
                break;
            if (!CRect().IntersectRect(cell, clip))
                continue;
            if (row < 0 || column < 0) {
                // One of the two is negative here, so they are equal only at -1, -1. Otherwise the
                // larger is the currency: row -1 and column 3 name currency 3.
                bool isCorner = row == column;
                DrawCell(dc, cell, isCorner ? ColorFixed : ColorHeader,
                    isCorner ? CString() : GetCurrencyName(std::max(row, column)), ColorHeaderText);
            } else if (row == column)
                DrawCell(dc, cell, ColorFixed, "1", ColorText);
            else
                DrawCell(dc, cell,
                    m_rates.IsMarked(place) ? ColorMarked
                        : row % 2           ? ColorOddRow
                                            : ColorEvenCurrency,
                    m_rates.GetText(place), ColorText);
        }
    }
    dc.RestoreDC(state);
}

void CFXTableWnd::DrawCell(CDC& dc, CRect cell, int backColor, const CString& text, int textColor) const
{
    // Draw has made sure that there is a color set before it calls this.
    auto& colors = *GetColorSetOf(this);
    cell.left += 1;
    cell.top += 1;
    dc.FillSolidRect(cell, colors.GetColor(backColor));
    auto* font = m_font.GetFontRef(FontDigit);
    if (!font || text.IsEmpty())
        return;
    CContextObjHandler<CFont> selected(&dc, font->GetFont());
    CColorText color(&dc, colors.GetColor(textColor));
    CColorBk back(&dc, colors.GetColor(backColor));
    dc.DrawText(text, cell, DT_SINGLELINE | DT_CENTER | DT_VCENTER | DT_END_ELLIPSIS | DT_NOPREFIX);
}
