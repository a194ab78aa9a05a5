/*
 * Works out where columns, rows and cells lie, and measures, scrolls, hits and paints by those
 * places. GetColumns turns the header's widths and m_left into rectangles and caches them, so code
 * that changes either must empty m_columns before it asks for places again. LayOut brings m_top
 * and m_left into range, sets both scroll bars and moves the header along. Painting goes from
 * Paint to PaintRow to PaintCell, and the program's custom draw answers decide at each of the
 * first two levels what is drawn and in which colours.
 */
#include "platform/ctl/listview.h"

#include "platform/ctl/button.h"
#include "platform/gdi/imagelist.h"
#include "platform/win/adapt.h"

// Returns the cache itself, so a caller that may trigger a change of columns or scroll position
// should take a copy. With m_left 30, widths of 100 and 50 give -30 to 70 and 70 to 120.
const std::vector<ListControlBehaviour::Column>& ListControlBehaviour::GetColumns() const
{
    if (!m_columns.empty())
        return m_columns;
    int count = IsReport() ? GetColumnCount() : 0;
    int left = -m_left;
    for (int i = 0; i < count; ++i) {
        HDITEM item { .mask = HDI_WIDTH | HDI_FORMAT };
        ::SendMessage(m_header, HDM_GETITEM, static_cast<WPARAM>(i), reinterpret_cast<LPARAM>(&item));
        m_columns.push_back({ { left, 0, left + item.cxy, 0 }, item.fmt });
        left += item.cxy;
    }
    // Without header items one column spans the client area, so the result has at least one entry
    // and callers can use back() unchecked.
    if (m_columns.empty())
        m_columns.push_back({ { 0, 0, ClientRect().right, 0 }, LVCFMT_LEFT });
    return m_columns;
}

int ListControlBehaviour::InsertColumn(int index, const LVCOLUMN& column)
{
    // An index past the end appends.
    index = std::clamp(index, 0, GetColumnCount());
    // What the mask leaves out gets a default: 80 pixels, no text, left aligned. The header uses
    // the same alignment values as LVCFMT_, so the format passes through unchanged.
    HDITEM item { .mask = HDI_WIDTH | HDI_TEXT | HDI_FORMAT,
        .cxy = column.mask & LVCF_WIDTH ? column.cx : 80,
        .pszText = column.mask & LVCF_TEXT ? column.pszText : const_cast<char*>(""),
        .fmt = column.mask & LVCF_FMT ? column.fmt : LVCFMT_LEFT };
    ::SendMessage(m_header, HDM_INSERTITEM, static_cast<WPARAM>(index), reinterpret_cast<LPARAM>(&item));
    // Must come before LayOut, which would otherwise measure the old columns.
    m_columns.clear();
    // Keeps each text under its heading: cells A, B, C with a column inserted at 1 become A,
    // empty, B, C. Rows that end before the index need no cell.
    for (auto& row : m_rows) {
        if (index < std::ssize(row.cells))
            row.cells.insert(row.cells.begin() + index, Cell());
    }
    LayOut();
    Redraw();
    return index;
}

bool ListControlBehaviour::SetColumn(int index, const LVCOLUMN& column)
{
    HDITEM item { .cxy = column.cx, .pszText = column.pszText, .fmt = column.fmt, .iImage = column.iImage };
    // The fields above are copied whether set or not; the header reads only those named in this
    // mask.
    item.mask = (column.mask & LVCF_WIDTH ? HDI_WIDTH : 0) | (column.mask & LVCF_TEXT ? HDI_TEXT : 0)
        | (column.mask & LVCF_FMT ? HDI_FORMAT : 0) | (column.mask & LVCF_IMAGE ? HDI_IMAGE : 0);
    return ::SendMessage(m_header, HDM_SETITEM, static_cast<WPARAM>(index), reinterpret_cast<LPARAM>(&item));
}

bool ListControlBehaviour::GetColumn(int index, LVCOLUMN& column) const
{
    // Text is asked for only if the caller's mask says so, since only then does pszText point to a
    // buffer. Width and format are filled in regardless of the mask.
    HDITEM item { .mask = HDI_WIDTH | HDI_FORMAT | (column.mask & LVCF_TEXT ? HDI_TEXT : 0),
        .pszText = column.pszText,
        .cchTextMax = column.cchTextMax };
    if (!::SendMessage(m_header, HDM_GETITEM, static_cast<WPARAM>(index), reinterpret_cast<LPARAM>(&item)))
        return false;
    column.cx = item.cxy;
    column.fmt = item.fmt;
    column.iSubItem = index;
    return true;
}

int ListControlBehaviour::GetColumnWidth(int column) const
{
    HDITEM item { .mask = HDI_WIDTH };
    // A column that doesn't exist has width 0.
    return ::SendMessage(m_header, HDM_GETITEM, static_cast<WPARAM>(column), reinterpret_cast<LPARAM>(&item)) ? item.cxy
                                                                                                              : 0;
}

bool ListControlBehaviour::SetColumnWidth(int column, int width)
{
    // Negative widths are the requests LVSCW_AUTOSIZE and LVSCW_AUTOSIZE_USEHEADER, of which only
    // the second counts the heading.
    if (width < 0)
        width = MeasureColumn(column, width == LVSCW_AUTOSIZE_USEHEADER);
    HDITEM item { .mask = HDI_WIDTH, .cxy = width };
    return ::SendMessage(m_header, HDM_SETITEM, static_cast<WPARAM>(column), reinterpret_cast<LPARAM>(&item));
}

int ListControlBehaviour::MeasureColumn(int column, bool withHeading)
{
    // The widest of a long list is found among the first ones well enough.
    constexpr int MostMeasured = 2000;
    CClientDC dc(nullptr);
    // Extents depend on the selected font, so the list's own has to be in the DC before any text
    // is measured.
    CContextObjHandler font(&dc, Font());
    int width = 0;
    for (int i = 0; i < std::min(GetCount(), MostMeasured); ++i) {
        auto cell = GetCell(i, column);
        int own = dc.GetTextExtent(cell.text).cx;
        // Must follow what PaintCell puts before the text: an indent of 2 with check boxes adds 32
        // + 18 = 50.
        if (column == 0)
            own += Find(i)->indent * 16 + (HasChecks() ? CheckWidth : 0);
        // The first column reserves room for an image even in rows without one, as PaintCell does.
        if (m_images[LVSIL_SMALL] && (column == 0 || cell.image >= 0))
            own += m_images[LVSIL_SMALL]->GetImageSize().cx + 4;
        width = std::max(width, own);
    }
    if (withHeading) {
        // Starts out empty, so a column that can't be read measures as no text; longer headings
        // are cut to the buffer.
        char text[256] = {};
        LVCOLUMN heading { .mask = LVCF_TEXT, .pszText = text, .cchTextMax = sizeof text };
        GetColumn(column, heading);
        width = std::max<int>(width, dc.GetTextExtent(text).cx);
        // The last column takes the rest.
        if (column == GetColumnCount() - 1)
            width = std::max<int>(width + 2 * TextMargin, ClientRect().right - GetColumns().back().rect.left)
                - 2 * TextMargin;
    }
    // Room for the margins that PaintCell takes off both sides. The last column's branch subtracts
    // them beforehand, so 150 free pixels come back as 150 and not as 162.
    return width + 2 * TextMargin;
}

// ---- Places ---------------------------------------------------------------------------------------------------------

int ListControlBehaviour::GetRowHeight() const
{
    if (m_ownRowHeight)
        return m_ownRowHeight;
    auto* images = m_images[LVSIL_SMALL];
    // The taller of text and image decides: a line of 16 gives 21, but images 32 high give 34.
    return std::max<int>(LineHeight() + 5, images ? images->GetImageSize().cy + 2 : 0);
}

CRect ListControlBehaviour::GetRowRect(int index) const
{
    // Rows off the page get a rectangle too, above the header's lower edge if they come before
    // m_top. With a header of 24, rows of 20 and m_top 5, row 7 starts at 64.
    int top = GetHeaderHeight() + (index - m_top) * GetRowHeight();
    int right = GetColumns().back().rect.right;
    // In a report the row ends with its last column, so the space to the right of it belongs to no
    // row.
    return { -m_left, top, IsReport() ? right : ClientRect().right, top + GetRowHeight() };
}

CRect ListControlBehaviour::GetCellRect(int index, int column) const
{
    auto columns = GetColumns();
    CRect row = GetRowRect(index);
    // A column out of range is taken as the nearest one.
    auto& cell = columns[std::clamp(column, 0, static_cast<int>(columns.size()) - 1)].rect;
    return { cell.left, row.top, cell.right, row.bottom };
}

int ListControlBehaviour::HitTest(LVHITTESTINFO& info, bool withColumns)
{
    // Set before any test, so that every early return reports a miss.
    info.flags = LVHT_NOWHERE;
    info.iItem = -1;
    info.iSubItem = 0;
    int header = GetHeaderHeight();
    if (info.pt.y < header || info.pt.y >= ClientRect().bottom || info.pt.x < 0)
        return -1;
    // The reverse of GetRowRect: y 70 with a header of 24, rows of 20 and m_top 5 gives 5 + 46 /
    // 20 = 7.
    int index = m_top + (info.pt.y - header) / GetRowHeight();
    auto columns = GetColumns();
    auto column = std::find_if(columns.begin(), columns.end(),
        [&](auto& each) { return info.pt.x >= each.rect.left && info.pt.x < each.rect.right; });
    if (!Find(index) || column == columns.end())
        return -1;
    int found = static_cast<int>(column - columns.begin());
    // Without full rows only the first column counts as the item.
    if (found > 0 && !withColumns && !(m_extended & LVS_EX_FULLROWSELECT))
        return -1;
    info.iItem = index;
    info.iSubItem = withColumns ? found : 0;
    // The indent counts as part of the check box: at indent 1 the zone is 34 pixels wide from the
    // column's left edge.
    bool isOnCheck = HasChecks() && found == 0 && info.pt.x < column->rect.left + CheckWidth + Find(index)->indent * 16;
    info.flags = isOnCheck ? LVHT_ONITEMSTATEICON : LVHT_ONITEMLABEL;
    return index;
}

void ListControlBehaviour::LayOut()
{
    // A scroll bar that comes or goes changes the client area, which calls here again.
    if (m_isLayingOut || !::IsWindow(m_header))
        return;
    m_isLayingOut = true;
    // The first pass may show or hide a bar, which alters the page and the limits, so a second one
    // computes them again. The limit of two keeps bars that depend on each other from alternating
    // endlessly.
    for (int pass = 0; pass < 2; ++pass) {
        auto client = ClientRect();
        int width = 0;
        // Adding m_left undoes the scroll shift: a right edge at 120 with m_left 30 means 150
        // pixels of content.
        for (auto& column : GetColumns())
            width = std::max<int>(width, column.rect.right + m_left);
        // Content of 500 in a client width of 300 scrolls by 200 at most; content that fits goes
        // back to 0.
        int left = IsReport() ? std::clamp(m_left, 0, std::max(0, width - client.Width())) : 0;
        // The cached rectangles still hold the old shift.
        if (std::exchange(m_left, left) != left)
            m_columns.clear();
        // Windows shows no bar when the page covers the range, hence width - 1: 300 pixels of
        // content in 300 give a maximum of 299 and a page of 300.
        SCROLLINFO across { .fMask = SIF_RANGE | SIF_PAGE | SIF_POS,
            .nMin = 0,
            .nMax = IsReport() ? std::max(0, width - 1) : 0,
            .nPage = static_cast<UINT>(std::max(client.Width(), 1)),
            .nPos = m_left };
        SetScroll(SB_HORZ, across);
        // Comes after the horizontal bar is set, as that can take height from the page. Pulls the
        // list down again when rows were deleted or the window grew, so that no space stays empty
        // below the last row.
        m_top = std::clamp(m_top, 0, std::max(0, GetCount() - GetPageRows()));
        SCROLLINFO down { .fMask = SIF_RANGE | SIF_PAGE | SIF_POS,
            .nMin = 0,
            .nMax = std::max(0, GetCount() - 1),
            .nPage = static_cast<UINT>(GetPageRows()),
            .nPos = m_top };
        SetScroll(SB_VERT, down);
        if (ClientRect() == client)
            break;
    }
    auto client = ClientRect();
    // The header starts as far left as the rows do and is wider by the same amount, so it scrolls
    // with them and still reaches the right edge.
    CWnd::FromHandle(m_header)->MoveWindow(-m_left, 0, client.Width() + m_left, GetHeaderHeight());
    m_isLayingOut = false;
}

void ListControlBehaviour::Scroll(int top)
{
    top = std::clamp(top, 0, std::max(0, GetCount() - GetPageRows()));
    if (std::exchange(m_top, top) == top)
        return;
    // Only the position changes; range and page stay as LayOut set them.
    SCROLLINFO info { .fMask = SIF_POS, .nPos = m_top };
    SetScroll(SB_VERT, info);
    Redraw();
}

void ListControlBehaviour::ScrollAcross(int left)
{
    // May be out of range, even negative, until LayOut clamps it.
    m_left = left;
    m_columns.clear();
    LayOut();
    Redraw();
}

void ListControlBehaviour::EnsureVisible(int index)
{
    if (!Find(index))
        return;
    // Scrolls no further than needed: with a page of 8 and m_top 0, row 10 makes row 3 the top one
    // and itself the last.
    if (index < m_top)
        Scroll(index);
    else if (index >= m_top + GetPageRows())
        Scroll(index - GetPageRows() + 1);
}

// ---- Drawing --------------------------------------------------------------------------------------------------------

void ListControlBehaviour::Paint(CDC& dc, const CRect& clip)
{
    auto client = ClientRect();
    COLORREF back = theme::AdaptGround(m_back != CLR_DEFAULT ? m_back
            : IsEnabled()                                    ? theme::Field
                                                             : theme::DisabledField);
    // CLR_NONE gives the list no colour of its own; the background comes from the answer to
    // WM_CTLCOLORLISTBOX.
    if (m_back == CLR_NONE)
        FillBackground(dc, client, AskColors(dc, WM_CTLCOLORLISTBOX, theme::Field));
    else
        dc.FillSolidRect(clip, back);

    NMCUSTOMDRAW draw { .dwDrawStage = CDDS_PREPAINT, .hdc = dc.GetSafeHdc(), .rc = client };
    NMLVCUSTOMDRAW whole { .nmcd = draw, .clrText = m_textColor, .clrTextBk = back };
    // The answer can end the painting here, or ask through CDRF_NOTIFYITEMDRAW for a notification
    // per row, so it is passed on to PaintRow.
    auto drawing = NotifyParent(m_window, whole.nmcd.hdr, NM_CUSTOMDRAW);
    if (drawing & CDRF_SKIPDEFAULT || !IsAlive())
        return;

    // A copy, since the program's handlers run while the rows are painted and may cause m_columns
    // to be emptied.
    auto columns = GetColumns();
    int height = GetRowHeight(), header = GetHeaderHeight();
    // Only rows that touch the clip are painted. With a header of 24, rows of 20 and m_top 5, a
    // clip from 90 to 104 gives row 8 alone; the - 1 below is there because the bottom edge is
    // exclusive.
    int first = m_top + std::max(0, clip.top - header) / height;
    int last = std::min(GetCount() - 1, m_top + std::max(0, clip.bottom - header - 1) / height);
    for (int i = first; i <= last; ++i)
        PaintRow(dc, i, columns, drawing);

    // Drawn after the rows, whose grounds would cover the lines, and continued below the last row
    // down to the window's edge.
    if (m_extended & LVS_EX_GRIDLINES && IsReport()) {
        for (auto& column : columns)
            dc.FillSolidRect(column.rect.right - 1, header, 1, client.Height(), theme::Adapt(theme::Grid));
        for (int y = header + height - 1; y < client.bottom; y += height)
            dc.FillSolidRect(0, y, client.Width(), 1, theme::Adapt(theme::Grid));
    }
}

void ListControlBehaviour::PaintRow(CDC& dc, int index, const std::vector<Column>& columns, LRESULT drawing)
{
    auto rect = GetRowRect(index);
    auto state = Find(index)->state;
    // Without the focus a selection shows only under LVS_SHOWSELALWAYS.
    bool isSelected = state & LVIS_SELECTED && (HasFocus() || Style() & LVS_SHOWSELALWAYS);
    bool isFocused = state & LVIS_FOCUSED && HasFocus();
    // The program draws the whole row and learns of the selection even when the focus is
    // elsewhere.
    if (IsOwnerDrawn()) {
        UINT drawState = (state & LVIS_SELECTED ? ODS_SELECTED : 0) | (isFocused ? ODS_FOCUS : 0);
        return SendDrawItem(m_window, ODT_LISTVIEW, index, drawState, ODA_DRAWENTIRE, dc, rect,
            static_cast<DWORD_PTR>(Find(index)->data));
    }

    // CLR_NONE leaves the ground that Paint filled.
    COLORREF text = theme::AdaptText(m_textColor != CLR_DEFAULT ? m_textColor : theme::Text), back = CLR_NONE;
    if (m_textBack != CLR_DEFAULT && m_textBack != CLR_NONE)
        back = m_textBack;
    // Goes to the program by reference, so colours its handler writes here become those of the
    // row's cells.
    NMLVCUSTOMDRAW custom { .nmcd = { .dwDrawStage = CDDS_ITEMPREPAINT,
                                .hdc = dc.GetSafeHdc(),
                                .rc = rect,
                                .dwItemSpec = static_cast<DWORD_PTR>(index),
                                .uItemState = isSelected ? 1u : 0u,
                                .lItemlParam = Find(index)->data },
        .clrText = text,
        .clrTextBk = back };
    LRESULT forRow
        = drawing & CDRF_NOTIFYITEMDRAW ? NotifyParent(m_window, custom.nmcd.hdr, NM_CUSTOMDRAW) : CDRF_DODEFAULT;
    // The handler may have closed the window or deleted this row.
    if (forRow & CDRF_SKIPDEFAULT || !IsAlive() || !Find(index))
        return;

    bool isFullRow = m_extended & LVS_EX_FULLROWSELECT;
    for (int i = 0; i < std::ssize(columns); ++i) {
        CRect cell(columns[i].rect.left, rect.top, columns[i].rect.right, rect.bottom);
        if (cell.IsRectEmpty() || !dc.RectVisible(cell))
            continue;
        // Each cell starts from the row's colours, so what the program sets for one doesn't carry
        // over to the next.
        auto own = custom;
        if (forRow & CDRF_NOTIFYSUBITEMDRAW) {
            own.nmcd.dwDrawStage = CDDS_ITEMPREPAINT | CDDS_SUBITEM;
            own.nmcd.rc = cell;
            own.iSubItem = i;
            if (NotifyParent(m_window, own.nmcd.hdr, NM_CUSTOMDRAW) & CDRF_SKIPDEFAULT)
                continue;
        }
        bool isMarked = isSelected && (i == 0 || isFullRow);
        // Comes after the notifications, so the selection colours win over the program's.
        if (isMarked) {
            own.clrTextBk = HasFocus() ? theme::Selection : theme::Adapt(theme::InactiveSelection);
            own.clrText = HasFocus() ? theme::SelectionText : own.clrText;
        }
        if (own.clrTextBk != CLR_NONE && own.clrTextBk != CLR_DEFAULT) {
            // Selection colours are already the theme's final ones; only colours from elsewhere
            // are adapted.
            auto ground = isMarked ? own.clrTextBk : theme::AdaptGround(own.clrTextBk);
            dc.FillSolidRect(cell, ground);
            own.clrText = theme::AdaptText(own.clrText, ground);
        }
        dc.SetTextColor(IsEnabled() ? own.clrText : theme::Adapt(theme::DisabledText));
        PaintCell(dc, index, i, cell, columns[i].format);
    }
    // A selected row needs no ring, as its ground already marks it.
    if (isFocused && !isSelected)
        theme::DrawFocusRing(dc, isFullRow ? rect : GetCellRect(index, 0));
}

void ListControlBehaviour::PaintCell(CDC& dc, int index, int column, const CRect& rect, int format)
{
    auto cell = GetCell(index, column);
    // The left edge moves past indent, check box and image in turn. At indent 1 with a check box
    // and images 16 wide it goes from 0 to 16, 32 and 49, and the margin puts the text at 55.
    CRect text = rect;
    if (column == 0) {
        text.left += Find(index)->indent * 16;
        if (HasChecks()) {
            theme::DrawCheckMark(dc, { text.left + 2, text.top, text.left + CheckWidth, text.bottom },
                { .isDisabled = !IsEnabled(), .check = Find(index)->state & Checked ? BST_CHECKED : BST_UNCHECKED });
            text.left += CheckWidth - 2;
        }
    }
    auto* images = m_images[LVSIL_SMALL];
    if (images && (column == 0 || m_extended & LVS_EX_SUBITEMIMAGES)) {
        auto size = images->GetImageSize();
        if (cell.image >= 0)
            images->Draw(&dc, cell.image, { text.left + 3, text.top + (text.Height() - size.cy) / 2 }, ILD_TRANSPARENT);
        // In the first column a row without an image still gets the gap, so that the texts line
        // up.
        if (column == 0 || cell.image >= 0)
            text.left += size.cx + 1;
    }
    text.DeflateRect(TextMargin, 0);
    // Alignment is a value within the mask and not a set of flags, so it is compared whole.
    int justify = format & LVCFMT_JUSTIFYMASK;
    dc.SetBkMode(TRANSPARENT);
    dc.DrawText(cell.text, &text,
        DT_SINGLELINE | DT_VCENTER | DT_NOPREFIX | DT_END_ELLIPSIS
            | (justify == LVCFMT_RIGHT         ? DT_RIGHT
                    : justify == LVCFMT_CENTER ? DT_CENTER
                                               : DT_LEFT));
}
