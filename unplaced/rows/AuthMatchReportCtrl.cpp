/*
 * Sizes the columns of a report grid to its window, scrolls it by key and wheel, and turns column
 * visibility and sorting into text and back. Filling through Query and choosing columns from the
 * menu both end in the same fitting step, so widths follow new content and newly shown columns.
 * Vertical scrolling by key is sent as a scroll message and so reaches the same handler as the
 * scroll bar, which tells the parent. The layout functions share one text format, and changing it
 * in one place means changing it in the others.
 */
#include "unplaced/rows/AuthMatchReportCtrl.h"

#include "platform/toolkit/bars/CommandBars.h"
#include "platform/win/menu.h"

IMPLEMENT_DYNCREATE(CZoltReportPaintManager, CQotRepPaintMgr)
IMPLEMENT_DYNCREATE(CAuthMatchReportCtrl, CQotReportCtrl)

BEGIN_MESSAGE_MAP(CAuthMatchReportCtrl, CQotReportCtrl)
ON_WM_KEYDOWN()
ON_WM_VSCROLL()
ON_WM_MOUSEWHEEL()
END_MESSAGE_MAP()

namespace {

constexpr UINT AllColumnsText = 50001, FitText = 50002;
// Ends in its comma, so that skipping its length lands right on the sort direction.
constexpr std::string_view SortMark = "SORTCOLUMN,";

std::vector<CXTPReportColumn*> ListColumns(CXTPReportControl& grid, auto isWanted)
{
    std::vector<CXTPReportColumn*> columns;
    for (int i = 0; auto* column = grid.GetColumns()->GetAt(i); ++i) {
        if (isWanted(*column))
            columns.push_back(column);
    }
    return columns;
}

}

// Both colors start as the base's background, so rows show no bands until SetRowColors is called.
CZoltReportPaintManager::CZoltReportPaintManager()
    : m_rowColors(m_backColor, m_backColor)
{
    m_headerColor = RGB(241, 242, 242);
}

std::pair<COLORREF, COLORREF> CZoltReportPaintManager::SetRowColors(COLORREF even, COLORREF odd)
{
    return std::exchange(m_rowColors, { even, odd });
}

void CZoltReportPaintManager::FillRow(CDC* dc, CXTPReportRow* row, const CRect& rect)
{
    dc->FillSolidRect(rect, row->GetIndex() % 2 ? m_rowColors.second : m_rowColors.first);
}

CAuthMatchReportCtrl::CAuthMatchReportCtrl()
{
    SetPaintManager(new CZoltReportPaintManager);
}

void CAuthMatchReportCtrl::ClearReport()
{
    Clear();
    GetColumns()->Clear();
    Populate();
}

// ---- Columns ------------------------------------------------------------------------------------------------------

void CAuthMatchReportCtrl::FitColumnsToList(bool stretches, std::span<const LeastWidth> yielding)
{
    // Setting widths can itself change the room there is, so it is compared afterwards. There is
    // at most one second pass, which keeps a scroll bar that comes and goes from causing an
    // endless loop.
    int width = GetReportRectangle().Width();
    if (width <= 0)
        return;
    Fit(stretches, yielding);
    if (GetReportRectangle().Width() != width) // the scroll bar has come or gone
        Fit(stretches, yielding);
}

void CAuthMatchReportCtrl::Fit(bool stretches, std::span<const LeastWidth> yielding)
{
    constexpr int Margins = 10, SortMarkWidth = 27;
    CClientDC dc(nullptr);
    CContextObjHandler font(&dc, GetPaintManager()->GetCaptionFont());
    std::vector<std::pair<CXTPReportColumn*, int>> widths;
    int spare = GetReportRectangle().Width();
    for (auto* column : ListColumns(*this, [](auto& one) { return one.IsVisible(); })) {
        int width = dc.GetTextExtent(column->GetCaption()).cx + (column->GetSortOrder() ? SortMarkWidth : 0);
        for (int i = 0; auto* record = GetRecords()->GetAt(i); ++i)
            CalcMaxItemWidth(column, record, width);
        // Columns that can't be resized keep their width and only use up room; they never enter
        // the list that is adjusted below.
        spare -= column->IsResizable() ? widths.emplace_back(column, width + Margins).second : column->GetWidth();
    }
    // Spare is negative while the columns are too wide. With -30 to spare, a column of 80 that may
    // shrink to 60 gives 20, and the next one named gives at most the last 10. Hidden columns are
    // not in the list and give nothing, nor does the default item index of -1.
    for (auto [item, least] : yielding) {
        auto found = std::ranges::find(widths, item, [](auto& one) { return one.first->GetItemIndex(); });
        if (found == widths.end() || spare >= 0)
            continue;
        int given = std::clamp(found->second - least, 0, -spare);
        found->second -= given;
        spare += given;
    }
    // The remainder goes to the first columns, one pixel each: 11 over 3 columns adds 4, 4 and 3.
    // With no resizable column the loop doesn't run, so nothing is divided by zero.
    int extra = stretches ? std::max(spare, 0) : 0, count = static_cast<int>(widths.size());
    BeginUpdate();
    for (int i = 0; auto [column, width] : widths)
        column->SetWidth(width + extra / count + (i++ < extra % count));
    EndUpdate();
}

bool CAuthMatchReportCtrl::ChooseColumns(CPoint onScreen, const std::set<int>& fixedItems)
{
    enum Command : UINT { FitCommand = 498, AllCommand, FirstColumn };
    auto columns = ListColumns(*this, [&](auto& one) { return !fixedItems.contains(one.GetItemIndex()); });
    // Taken before the menu opens, because the loop that applies the choice changes visibility as
    // it goes.
    bool showsAll = std::ranges::all_of(columns, &CXTPReportColumn::IsVisible);
    CMenu menu;
    menu.CreatePopupMenu();
    menu.AppendMenu(showsAll ? MF_CHECKED : MF_STRING, AllCommand, GetString(AllColumnsText));
    menu.AppendMenu(MF_SEPARATOR);
    for (UINT id = FirstColumn; auto* column : columns)
        menu.AppendMenu(column->IsVisible() ? MF_CHECKED : MF_STRING, id++, column->GetCaption());
    menu.AppendMenu(MF_SEPARATOR);
    menu.AppendMenu(MF_STRING, FitCommand, GetString(FitText));
    auto chosen = static_cast<UINT>(
        CXTPCommandBars::TrackPopupMenu(&menu, TPM_RETURNCMD | TPM_NONOTIFY, onScreen.x, onScreen.y, this));
    if (!chosen)
        return false;
    // Ids are counted in the same order as when the menu was built. The increment must stay in the
    // first comparison, which is evaluated for every column. The fit command matches none and goes
    // straight on to the fitting.
    for (UINT id = FirstColumn; auto* column : columns) {
        if (chosen == id++ || chosen == AllCommand)
            column->SetVisible(chosen == AllCommand ? !showsAll : !column->IsVisible());
    }
    FitColumnsToOne(true);
    return true;
}

CString CAuthMatchReportCtrl::SaveColumnLayout(
    const CString& name, const CString& closingName, std::span<const CString> keys)
{
    // The cast makes a negative item index huge, so columns without a key drop out.
    auto columns = ListColumns(*this, [&](auto& one) { return std::size_t(one.GetItemIndex()) < keys.size(); });
    CString text = name + ",", sort = "0_";
    // A grid without such columns is saved with every key shown.
    for (auto& key : columns.empty() ? keys : std::span<const CString>())
        text += key + ",1,";
    for (auto* column : columns) {
        auto& key = keys[column->GetItemIndex()];
        text.AppendFormat("%s,%d,", key, column->IsVisible() != 0);
        if (column->GetSortOrder())
            sort = FormatText("%d_%s", column->GetSortOrder(), key);
    }
    return text + CString(SortMark) + sort + "," + closingName + ";";
}

void CAuthMatchReportCtrl::ApplySort(int item, int direction)
{
    // Direction 1 sorts ascending, any other but 0 descending; 0 passes no column.
    GetColumns()->SetSortColumn(direction ? GetColumns()->Find(item) : nullptr, direction == 1);
}

std::pair<int, int> ReadSortColumn(const CString& layout, std::span<const CString> keys)
{
    // Reads the first mark only, so pass the layout of a single grid. From "-1_key," the key is
    // cut between the underscore and the comma, and atoi stops at the underscore. The "0_" of an
    // unsorted grid has an empty key.
    int mark = layout.Find(CString(SortMark));
    auto part = mark < 0 ? CString() : layout.Mid(mark + static_cast<int>(SortMark.size()));
    int split = part.Find('_'), end = part.Find(',');
    auto key = split >= 0 && end > split ? std::ranges::find(keys, part.Mid(split + 1, end - split - 1)) : keys.end();
    return key == keys.end() ? std::pair(-1, 0) : std::pair(static_cast<int>(key - keys.begin()), atoi(part));
}

CString ReplaceLayoutPart(const CString& layouts, const CString& name, const CString& closingName, const CString& part)
{
    // The added semicolon lets the first layout match too, and shifts the result so that it is the
    // name's own position in the unprefixed text. The comma keeps a name from matching a longer
    // one that begins with it.
    int start = (";" + layouts).Find(";" + name + ",");
    int end = start < 0 ? -1 : layouts.Find(closingName + ";", start);
    return end < 0 ? layouts + part : layouts.Left(start) + part + layouts.Mid(end + closingName.GetLength() + 1);
}

// ---- Rows ---------------------------------------------------------------------------------------------------------

bool CAuthMatchReportCtrl::Query(const std::function<bool()>& fill, bool clears)
{
    // Read before clearing and restored last, once expanding has brought back the child rows.
    int top = GetTopRowIndex();
    if (clears)
        Clear();
    if (!m_hWnd || !fill())
        return false;
    Populate();
    ExpandAll();
    FitColumnsToOne(true);
    SetTopRow(top);
    return true;
}

CString CAuthMatchReportCtrl::GetScrollPageText()
{
    // With 45 rows and 10 to a page there are 5 pages; top row 5 already counts as page 2. An
    // empty list gives "1/1".
    int page = GetPageRows(), pages = std::max(GetRows()->GetCount() - 1, 0) / page + 1;
    return FormatText("%d/%d", std::min((GetTopRowIndex() + page - 1) / page + 1, pages), pages);
}

void CAuthMatchReportCtrl::TellScrolled()
{
    GetParent()->Invalidate();
    GetParent()->PostMessage(WM_SCROLLED);
}

void CAuthMatchReportCtrl::OnKeyDown(UINT key, UINT repeat, UINT flags)
{
    constexpr std::pair<UINT, UINT> Scrolls[]
        = { { VK_PRIOR, SB_PAGEUP }, { VK_NEXT, SB_PAGEDOWN }, { VK_HOME, SB_TOP }, { VK_END, SB_BOTTOM },
              { VK_UP, SB_LINEUP }, { VK_DOWN, SB_LINEDOWN }, { VK_LEFT, SB_LINEUP }, { VK_RIGHT, SB_LINEDOWN } };
    auto found = std::ranges::find(Scrolls, key, &std::pair<UINT, UINT>::first);
    if (found == std::end(Scrolls))
        return CQotReportCtrl::OnKeyDown(key, repeat, flags);
    // Left and right go out as horizontal scrolling, which this class doesn't handle itself, so
    // the parent isn't told of them here.
    SendMessage(key == VK_LEFT || key == VK_RIGHT ? WM_HSCROLL : WM_VSCROLL, found->second);
}

void CAuthMatchReportCtrl::OnVScroll(UINT code, UINT position, CScrollBar* bar)
{
    // The base scrolls first, so the parent finds the new position when it asks for the page text.
    CQotReportCtrl::OnVScroll(code, position, bar);
    TellScrolled();
}

BOOL CAuthMatchReportCtrl::OnMouseWheel(UINT flags, short delta, CPoint point)
{
    BOOL isHandled = CQotReportCtrl::OnMouseWheel(flags, delta, point);
    TellScrolled();
    return isHandled;
}
