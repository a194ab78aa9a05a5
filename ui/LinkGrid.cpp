/*
 * Shows named items in a grid under a title and tells the parent which one is chosen.
 * LinkGridShape turns rows and columns into indexes and keys into moves; the window keeps the
 * items, the hot one and the first visible row. New items or font sizes go through Arrange, which
 * fits the font, sets the rectangles and page size that painting and hit testing use, and ends in
 * ScrollTo. Mouse and keys meet in SetHotItem, and TellChoice reports the hot item.
 */
#include "ui/LinkGrid.h"

#include "libs/controls/DrawFunc.h"
#include "libs/controls/FontRef.h"
#include "libs/text/Texts.h"
#include "platform/gdi/guards.h"
#include "util/ColorSet.h"

namespace {

constexpr UINT ScrollBarId = 9572;
constexpr int ColorHotLink = 334, ColorLink = 335, ColorLinkTitle = 336, ColorLinkTitleBorder = 337;
constexpr int Edge = 2, TitleMargin = 24, TitlePadding = 16, CellPadding = 12, LinkGridRowPadding = 20, TextInset = 4;
constexpr UINT TextFormat = DT_SINGLELINE | DT_VCENTER | DT_END_ELLIPSIS | DT_NOPREFIX;

}

int LinkGridShape::IndexAt(int row, int column) const
{
    if (row < 0 || row >= GetRows() || column < 0 || column >= columns)
        return -1;
    // Across, 7 items in 3 columns have index 6 at row 2, column 0; column 1 would be 7, past the
    // end, and gives -1.
    int index = order == Across ? row * columns + column : column * GetRows() + row;
    return index < count ? index : -1;
}

int LinkGridShape::Move(int hot, UINT key, int pageRows) const
{
    // Without rows there is nothing to move to, and the remainders by count below would divide by
    // 0.
    if (GetRows() == 0)
        return -1;
    // Along the order of the items a step leads to the next one; across it, round the row or column.
    auto [next, previous, onward, back] = order == Across ? std::array<UINT, 4> { VK_RIGHT, VK_LEFT, VK_DOWN, VK_UP }
                                                          : std::array<UINT, 4> { VK_DOWN, VK_UP, VK_RIGHT, VK_LEFT };
    int stride = order == Across ? columns : GetRows();
    if (key == next || key == VK_SPACE)
        return (hot + 1) % count;
    if (hot < 0)
        return key == onward || key == VK_NEXT ? 0 : hot;
    if (key == previous)
        return (hot + count - 1) % count;
    // Past the end it goes back to the first row or column: with 7 items and a stride of 3, 1
    // leads to 4, and 4 to 4 % 3 = 1.
    if (key == onward)
        return hot + stride < count ? hot + stride : hot % stride;
    // From the first row or column it goes to the last item in the same position: from 1, 1 + (7 -
    // 1 - 1) / 3 * 3 = 4.
    if (key == back)
        return hot >= stride ? hot - stride : hot + (count - 1 - hot) / stride * stride;
    if (key != VK_PRIOR && key != VK_NEXT)
        return hot;
    int row = std::clamp(RowOf(hot) + (key == VK_NEXT ? pageRows : -pageRows), 0, GetRows() - 1);
    // The last row may be short, so this climbs to one that has an item in the column.
    while (IndexAt(row, ColumnOf(hot)) < 0)
        --row;
    return IndexAt(row, ColumnOf(hot));
}

BEGIN_MESSAGE_MAP(CQOLinkGridWnd, CWnd)
ON_WM_CREATE()
ON_WM_SIZE()
ON_WM_PAINT()
ON_WM_ERASEBKGND()
ON_WM_MOUSEMOVE()
ON_WM_LBUTTONDOWN()
ON_WM_VSCROLL()
ON_WM_MOUSEWHEEL()
END_MESSAGE_MAP()

int CQOLinkGridWnd::OnCreate(const CREATESTRUCT*)
{
    m_title = GetString(texts::NothingFound);
    ModifyStyle(0, WS_CLIPCHILDREN);
    // A result of -1 makes Windows give up creating the window.
    return m_scrollBar.Create(nullptr, "", WS_CHILD, CRect(), this, ScrollBarId, FALSE, 0) ? 0 : -1;
}

void CQOLinkGridWnd::SetItems(const CString& title, std::vector<Item> items, int columns)
{
    // Before counting, so that m_shape.count matches m_items.
    std::erase_if(items, [](auto& item) { return item.name.IsEmpty(); });
    m_title = title;
    m_items = std::move(items);
    m_shape.count = static_cast<int>(m_items.size());
    m_shape.columns = std::max(columns, 1);
    m_isMessage = false;
    m_hot = m_items.empty() ? -1 : 0;
    m_firstRow = 0;
    Arrange();
}

void CQOLinkGridWnd::SetMessage(const CString& title, const CString& text)
{
    SetItems(title, { { text.IsEmpty() ? GetString(texts::NothingToChoose) : text } }, 1);
    // After SetItems, which clears this flag and makes item 0 hot. With the flag set, mouse and
    // keys leave the text alone.
    m_isMessage = true;
    m_hot = -1;
}

void CQOLinkGridWnd::SetColors(const CColorSet& colors)
{
    m_back = colors.GetColor(ColorPaneBack);
    m_titleColor = colors.GetColor(ColorLinkTitle);
    m_titleBorder = colors.GetColor(ColorLinkTitleBorder);
    m_textColor = colors.GetColor(ColorLink);
    m_hotColor = colors.GetColor(ColorHotLink);
    m_scrollBar.ColorSetChange(colors.GetStyleColumn());
    Invalidate(FALSE);
}

void CQOLinkGridWnd::SetFontSize(int itemSize, int titleSize)
{
    m_itemFont.SetSize(itemSize);
    m_titleFont.SetSize(titleSize);
    Arrange();
}

int CQOLinkGridWnd::MeasureCell(CDC& dc, CFontRef* font) const
{
    int widest = 0;
    for (auto& item : m_items)
        widest = std::max<int>(widest, font->CalcTextSizeCached(&dc, item.name).cx);
    return widest + CellPadding;
}

void CQOLinkGridWnd::FitFont(CDC& dc, int width)
{
    auto fits = [&](CFontRef* font) { return MeasureCell(dc, font) * m_shape.columns + 2 * Edge < width; };
    // Shrinks until all columns fit or Shrink refuses, then enlarges while the next candidate
    // still fits. With 3 columns of 100 the width must exceed 304.
    while (!fits(m_itemFont.GetFontRef()) && m_itemFont.Shrink()) { }
    while (m_itemFont.CanEnlarge() && fits(m_itemFont.GetFontRef(1, FontText)))
        m_itemFont.Enlarge();
    m_rowHeight = m_itemFont.GetFontRef()->CalcTextSizeCached(&dc, "國").cy + LinkGridRowPadding;
}

void CQOLinkGridWnd::Arrange()
{
    CRect client;
    GetClientRect(client);
    if (client.IsRectEmpty() || !m_itemFont.GetFontRef())
        return;
    CClientDC dc(this);
    int titleHeight = m_titleFont.GetFontRef()->CalcTextSizeCached(&dc, "國").cy + TitlePadding;
    CRect body(0, titleHeight + 2 * TitleMargin, client.right, client.bottom);
    auto fit = [&] {
        FitFont(dc, body.Width());
        m_pageRows = std::clamp((body.Height() - 2 * Edge) / m_rowHeight, 0, m_shape.GetRows());
        return m_pageRows == m_shape.GetRows();
    };
    // A scroll bar narrows the cells, which can call for a smaller font and so change how many
    // rows fit. The second fit therefore decides whether the bar is shown.
    if (!fit())
        body.right -= CFlatScrollbar::Thickness;
    m_scrollBar.MoveWindow(CRect(body.right, body.top, client.right, body.bottom));
    m_scrollBar.ShowWindow(fit() ? SW_HIDE : SW_SHOW);

    // With room to spare, columns and margins share the width; else the cells stand in the middle.
    int cell = MeasureCell(dc, m_itemFont.GetFontRef()), share = body.Width() / (m_shape.columns + 2);
    // In a width of 600 with 3 columns, cells of 100 are below the share of 120, so margins and
    // cells become 120 each; cells of 130 exceed it, and the margin is (600 - 390) / 2 = 105.
    int margin = std::max(Edge, share >= cell ? share : (body.Width() - m_shape.columns * cell) / 2);
    m_cellsRect = body;
    m_cellsRect.DeflateRect(margin, Edge);
    m_titleRect = { margin, TitleMargin, client.right - margin, TitleMargin + titleHeight };
    ScrollTo(m_firstRow);
}

void CQOLinkGridWnd::ScrollTo(int firstRow)
{
    // The last page stays full: with 10 rows and pages of 4, the first row is at most 6. That
    // agrees with the scroll bar, whose greatest position is 9 - 4 + 1.
    m_firstRow = std::clamp(firstRow, 0, m_shape.GetRows() - std::min(m_pageRows, m_shape.GetRows()));
    m_scrollBar.SetScrollInfo({ .fMask = SIF_RANGE | SIF_PAGE | SIF_POS | SIF_DISABLENOSCROLL,
        .nMax = m_shape.GetRows() - 1,
        .nPage = static_cast<UINT>(m_pageRows),
        .nPos = m_firstRow });
    Invalidate(FALSE);
}

void CQOLinkGridWnd::OnVScroll(UINT code, UINT position, CScrollBar*)
{
    if (code == SB_THUMBPOSITION || code == SB_THUMBTRACK)
        ScrollTo(static_cast<int>(position));
    else if (code == SB_PAGEUP || code == SB_PAGEDOWN)
        ScrollTo(m_firstRow + (code == SB_PAGEUP ? -m_pageRows : m_pageRows));
    else if (code == SB_LINEUP || code == SB_LINEDOWN)
        ScrollTo(m_firstRow + (code == SB_LINEUP ? -1 : 1));
}

BOOL CQOLinkGridWnd::OnMouseWheel(UINT, short delta, CPoint)
{
    ScrollTo(m_firstRow - delta / WHEEL_DELTA);
    return TRUE;
}

CRect CQOLinkGridWnd::GetItemRect(int index) const
{
    if (index < 0 || index >= m_shape.count)
        return {};
    CSize cell(m_cellsRect.Width() / m_shape.columns, m_rowHeight);
    CPoint offset(m_shape.ColumnOf(index) * cell.cx, (m_shape.RowOf(index) - m_firstRow) * cell.cy);
    return { m_cellsRect.TopLeft() + offset, cell };
}

int CQOLinkGridWnd::HitTest(CPoint point) const
{
    int width = m_cellsRect.Width() / m_shape.columns, row = (point.y - m_cellsRect.top) / m_rowHeight;
    // Rows beyond the page aren't drawn, so they aren't hit either.
    if (m_isMessage || width <= 0 || !m_cellsRect.PtInRect(point) || row >= m_pageRows)
        return -1;
    return m_shape.IndexAt(m_firstRow + row, (point.x - m_cellsRect.left) / width);
}

bool CQOLinkGridWnd::SetHotItem(int index)
{
    if (index < 0 || index >= m_shape.count)
        return false;
    int row = m_shape.RowOf(index);
    // Scrolls as little as needed: with pages of 4 from row 0, row 5 makes row 2 the first. The
    // max keeps the lower bound of clamp from passing the upper when no row fits.
    if (std::exchange(m_hot, index) != index)
        ScrollTo(std::clamp(m_firstRow, row - std::max(m_pageRows, 1) + 1, row));
    return true;
}

void CQOLinkGridWnd::OnMouseMove(UINT, CPoint point)
{
    // Windows can also send this message when the pointer hasn't moved; that must not take the hot
    // item back from the keys.
    if (std::exchange(m_lastMouse, point) != point)
        SetHotItem(HitTest(point));
}

void CQOLinkGridWnd::OnLButtonDown(UINT, CPoint point)
{
    if (SetHotItem(HitTest(point)))
        TellChoice();
}

void CQOLinkGridWnd::HandleKey(UINT key)
{
    if (m_isMessage)
        return;
    if (key == VK_RETURN && m_hot >= 0)
        return TellChoice();
    // View and hot item move by a page together, so the item keeps its place in view where there
    // is room.
    if (key == VK_PRIOR || key == VK_NEXT)
        OnVScroll(key == VK_PRIOR ? SB_PAGEUP : SB_PAGEDOWN, 0, nullptr);
    SetHotItem(m_shape.Move(m_hot, key, m_pageRows));
}

void CQOLinkGridWnd::TellChoice()
{
    LinkGridChoice choice { { m_hWnd, static_cast<UINT_PTR>(GetDlgCtrlID()), 0 }, m_hot };
    // Sent, not posted, since `choice` lives only until this method returns.
    GetParent()->SendMessage(WM_NOTIFY, choice.header.idFrom, reinterpret_cast<LPARAM>(&choice));
}

void CQOLinkGridWnd::OnPaint()
{
    CPaintDC dc(this);
    Draw(dc);
}

void CQOLinkGridWnd::Print(CDC& dc, int scale)
{
    Draw(dc);
    if (m_pageRows == m_shape.GetRows())
        return;
    CRect bar;
    m_scrollBar.GetWindowRect(bar);
    ScreenToClient(bar);
    // The viewport origin is in device units, hence the scale: a bar at 380 with a scale of 4
    // starts at 1520.
    dc.OffsetViewportOrg(bar.left * scale, bar.top * scale);
    m_scrollBar.Printing(&dc);
    dc.OffsetViewportOrg(-bar.left * scale, -bar.top * scale);
}

void CQOLinkGridWnd::Draw(CDC& dc) const
{
    CRect client;
    GetClientRect(client);
    dc.FillSolidRect(client, m_back);
    auto draw = [&](const CFontSize& font, const CString& text, CRect rect, COLORREF color, UINT format) {
        CContextObjHandler<CFont> selected(&dc, font.GetFontRef() ? font.GetFontRef()->GetFont() : nullptr);
        CColorText textColor(&dc, color);
        dc.DrawText(text, rect, TextFormat | format);
    };
    draw(m_titleFont, m_title, m_titleRect, m_titleColor, DT_CENTER);
    for (int row = m_firstRow; row < m_firstRow + m_pageRows; ++row) {
        // IndexAt gives -1 past the last column as well as past the last item, and either ends the
        // row.
        for (int column = 0, index = 0; (index = m_shape.IndexAt(row, column)) >= 0; ++column) {
            auto rect = GetItemRect(index);
            rect.DeflateRect(TextInset, TextInset);
            draw(m_itemFont, m_items[index].name, rect, index == m_hot ? m_hotColor : m_textColor, DT_LEFT);
        }
    }
    CDrawFunc::DrawChartBorder(&dc, m_titleRect, m_titleBorder);
}
