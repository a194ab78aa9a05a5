/*
 * Shows a Report as a virtual grid and keeps it current through a ReportFeed. A single ReportRow
 * record stands in for the rows: before a cell is painted, OnPrepareCell fills it from the report.
 * Notices and requeries mark work as due in the feed, whose answers return to OnAnswer, where the
 * report takes them in. Sorting, answers and the end of the highlight go through Change, which
 * lets scroll position and focus follow their rows and redraws what differs. ShowAccount starts
 * anew with another feed, an empty report and fitting columns.
 */
#include "trade/reports/ReportGrid.h"

#include "libs/broker/GxObj.h"
#include "libs/orders/DealMgr.h"
#include "libs/program/Unasked.h"
#include "libs/text/Texts.h"
#include "libs/tradegrid/StockTradeRec.h"
#include "services/LoginSetting.h"
#include "services/QocMgr.h"
#include "trade/reports/ListAccount.h"
#include "trade/reports/OrderActions.h"

BEGIN_MESSAGE_MAP(CReportGrid, CQotReportCtrl)
ON_WM_DESTROY()
ON_WM_TIMER()
END_MESSAGE_MAP()

namespace {

constexpr UINT_PTR HighlightTimer = 1;
constexpr UINT HighlightMs = 3000;
constexpr int CellMargins = 12;
constexpr UINT ListLacksRowsText = 37489;

// Stands for every row in turn.
class ReportRow : public CStockTradeRec {
public:
    explicit ReportRow(std::span<const ReportColumn> columns)
    {
        // Items are added in the table's order, so an item's index is also its index in the column
        // table, on which GetField and ShowView rely.
        for (auto& column : columns) {
            if (column.field == ReportField::Tick)
                AddItem(new CQotRecItemCheck);
            else if (column.field == ReportField::Actions || column.field == ReportField::Detail)
                AddItem(new CQotRecItemButton);
            else
                AddItem(new CQotBaseRecItem);
        }
    }

    void GetItemMetrics(XTP_REPORTRECORDITEM_DRAWARGS* args, XTP_REPORTRECORDITEM_METRICS* metrics) override
    {
        if (static_cast<CQotReportCtrl*>(args->control)->m_followsColors)
            DoGetItemMetrics2(args, metrics);
        else
            DoGetItemMetrics(args, metrics);
    }

    int side = GX_BS_NONE;

private:
    COLORREF BuySellMode() override
    {
        return side == GX_BS_NONE ? CLR_NONE : GetColor(side == GX_BS_BUY ? QotColorBuyBase : QotColorSellBase);
    }
};

bool KeepsScrollPosition()
{
    auto* settings = GetLoginSetting();
    return settings && settings->GetActReportViewScroll();
}

CString DescribeFailure(const ITSResult& result)
{
    CString text;
    // Codes that the configuration can translate get its text; broker errors and the remaining
    // codes show the code and message that came with the result.
    bool isOurs = result.GetResultCode() != GXP_BROKER_ERROR
        && DealMgr()->GetConfigObject().XferErrorCode(result.GetResultCode(), &text);
    return isOurs ? text : FormatBrokerError(result.GetCodeText(), result.GetMsgText());
}

}

CReportGrid::CReportGrid(Report& report)
    : m_report(report)
{
    SetSingleSelection(TRUE);
}

void CReportGrid::OnDestroy()
{
    // The feed holds a reference to this window and calls back into it, so it has to end first.
    m_feed.reset();
    CQotReportCtrl::OnDestroy();
}

// ---- Account and columns ------------------------------------------------------------------------------------------

void CReportGrid::ShowAccount(const AccInfo* account)
{
    auto tsid = DealMgr()->GetActServiceTSID();
    // Ended before the report is emptied, so that no late answer for the former account lands
    // among the new one's rows.
    m_feed.reset();
    if (account) {
        m_feed = std::make_unique<ReportFeed>(
            tsid, *account, m_report.GetKind(), *this, [this](auto& answer) { OnAnswer(answer); });
        m_feed->AskWhatIsDue(); // first, since long lists take time to free
    }
    m_report.Reset(tsid, account ? *account : AccInfo());
    m_highlightedStamp = 0;
    OnCancelMode(); // a press was meant for the former account
    MarkAsCurrent();
    ExplainNoRows(account ? texts::Asking : GetAbsenceText(!DealMgr()->GetLogins().GetAccounts().empty()));
    // Matches the report, which Reset has left unsorted.
    GetColumns()->SetSortColumn(nullptr);
    BuildColumns(account ? account->kind : GX_ACCOUNT_STOCK);
}

void CReportGrid::BuildColumns(int accountKind)
{
    auto table = GetReportColumns(accountKind, m_report.GetKind());
    // Tables are told apart by address. The same one keeps its columns and record, and only the
    // row count falls to 0.
    if (table.data() == m_table.data())
        return SetVirtualMode(GetVirtualRecord(), 0);
    m_table = table;
    SetVirtualMode(new ReportRow(table), 0);
    CCustomReportHeader::InitHeader(this, MakeColumnTable(table));
    for (int i = 0; i < GetColumns()->GetCount(); ++i) // a long message pushes no button out of sight
        GetColumns()->GetAt(i)->SetAutoSize(GetField(*GetColumns()->GetAt(i)) == ReportField::Error);
    // Items count from 0, so -1 matches no real view, and the next ShowView is sure to be applied
    // to the new columns.
    m_view = { .items = { -1 } };
}

void CReportGrid::ShowView(const ColumnView& view)
{
    if (std::exchange(m_view, view) == view)
        return;
    auto items = view.items;
    for (int item = 0; item < std::ssize(m_table); ++item) {
        auto& column = m_table[item];
        // A view that lists no items gets the usual columns.
        if (view.items.empty() && column.isUsual)
            items.push_back(item);
        // Simulated stock orders have no conditions.
        if (column.field == ReportField::Condition && DealMgr()->IsTradeSimType()
            && m_table.data() == GetReportColumns(GX_ACCOUNT_STOCK, m_report.GetKind()).data())
            std::erase(items, item);
        // Captions go back to the table's first, or those of the former view would remain where
        // the new one sets none.
        GetColumns()->Find(item)->SetCaption(column.caption ? GetString(column.caption) : CString());
    }
    for (auto [item, caption] : view.captions)
        GetColumns()->Find(item)->SetCaption(GetString(caption));
    CCustomReportHeader::ShowColumns(this, items);
    AdjustColWidth();
}

ReportField CReportGrid::GetField(const CXTPReportColumn& column) const
{
    return m_table[column.GetItemIndex()].field;
}

void CReportGrid::ApplySortOrder(CXTPReportColumn* column)
{
    Change([&] { m_report.Sort(GetField(*column), column->GetSortOrder()); });
    // Overrides the scroll position that Change has just kept: a newly sorted list is shown from
    // its start.
    SetTopRow(0);
    AdjustColWidth();
    CQotReportCtrl::ApplySortOrder(column);
}

// Packs column and direction into one number for SortBy: 0 is unsorted, item 2 gives 3 ascending
// and -3 descending. The 1 is added because item 0 couldn't carry a sign.
int CReportGrid::GetSorting()
{
    auto& keys = GetColumns()->GetSortOrder();
    return keys.empty() ? 0 : (keys.front().column->GetItemIndex() + 1) * (keys.front().isAscending ? 1 : -1);
}

void CReportGrid::SortBy(int sorting)
{
    auto* column = GetColumns()->Find(std::abs(sorting) - 1);
    if (!column)
        return;
    GetColumns()->SetSortColumn(column, sorting > 0);
    ApplySortOrder(column);
}

// ---- Queries ------------------------------------------------------------------------------------------------------

void CReportGrid::OnTradeNotice(const GXP_NOTIFY& notice)
{
    bool isOrders = m_report.GetKind() == ReportKind::Orders;
    if (!m_feed)
        return;
    // A state notice with fills also starts the feed's fill echo, so the whole list may be asked
    // for more than once. A notice that names no orders leaves only the whole list to ask for; a
    // fill grid skips it unless it tells of a fill.
    if (notice.kind == GXP_NOTIFY_STATE && notice.hasFill)
        m_feed->WantAllAfterGap();
    else if (notice.kind == GXP_NOTIFY_STATE || (notice.orders.empty() && (isOrders || notice.hasFill)))
        m_feed->WantAll();
    for (auto& order : notice.orders) {
        if (isOrders || order.hasFill)
            m_feed->WantOrder(order.oid);
    }
    m_feed->AskWhatIsDue();
}

void CReportGrid::Requery()
{
    if (!m_feed)
        return;
    m_feed->WantAll();
    m_feed->AskWhatIsDue();
}

void CReportGrid::RequeryForUser()
{
    if (!m_feed)
        return;
    // With 0 here the newest rows light up again even if the answer brings nothing new.
    m_highlightedStamp = 0;
    m_feed->WantAllForUser();
    m_feed->AskWhatIsDue();
}

void CReportGrid::RequeryOrders(const std::set<CString>& oids)
{
    if (!m_feed)
        return;
    for (auto& oid : oids)
        m_feed->WantOrder(oid);
    m_feed->AskWhatIsDue();
}

void CReportGrid::OnAnswer(const ReportFeed::Answer& answer)
{
    int version = m_report.GetVersion(), rowCount = m_report.GetRowCount();
    bool isTaken = false;
    Change([&] {
        isTaken = m_report.Take(answer.result, answer.isWhole);
        // Only a stamp above the last highlighted one starts the highlight, and a further one
        // restarts the 3 seconds. This runs inside Change, so that the rows concerned are redrawn.
        if (m_report.GetNewestStamp() <= m_highlightedStamp)
            return;
        m_highlightedStamp = m_report.GetNewestStamp();
        m_isHighlighting = true;
        SetTimer(HighlightTimer, HighlightMs);
    });
    bool hasChanged = m_report.GetVersion() != version;
    // What is new stands at the top; whoever cancels one order after another below finds the next in its place.
    if (m_report.GetRowCount() > rowCount && !KeepsScrollPosition() && !GetSorting())
        SetTopRow(0);
    OnRecordsTaken(hasChanged);
    // A successful answer about single orders leaves the mark as it is, since it doesn't prove the
    // rest of the list current.
    if (!isTaken)
        MarkAsOld(answer.result.GetMsgText());
    else if (answer.lacksRows)
        MarkAsOld(GetString(ListLacksRowsText));
    else if (answer.isWhole)
        MarkAsCurrent();
    if (isTaken)
        ExplainNoRows(texts::NoData);
    if (onAnswered)
        onAnswered();
    // Only a query that the user asked for reports its failure in a message; the others leave it
    // at the mark.
    if (answer.isForUser && !isTaken)
        ShowUnasked(this, DescribeFailure(answer.result), MB_ICONERROR);
}

void CReportGrid::ExplainNoRows(UINT textId)
{
    auto& shown = GetPaintManager()->m_noItemsText;
    auto text = GetString(textId);
    if (std::exchange(shown, text) != text && GetRows()->GetCount() == 0)
        RedrawControl();
}

// ---- Rows ---------------------------------------------------------------------------------------------------------

std::vector<Report::RowState> CReportGrid::GetRowsInSight()
{
    std::vector<Report::RowState> rows;
    // The inclusive bound adds a row that may be cut off at the bottom: top 5 with 20 page rows
    // gives rows 5 to 25. Rows past the end yield states without a key, so positions still line
    // up.
    for (int row = GetTopRowIndex(); row <= GetTopRowIndex() + GetPageRows(); ++row) {
        rows.push_back(m_report.GetRowState(row));
        // Masked, so that the end of the highlight changes the state and gets the row redrawn.
        rows.back().isNewest &= m_isHighlighting;
    }
    return rows;
}

void CReportGrid::Change(const std::function<void()>& change)
{
    // Rows are remembered by key and leg, as their numbers may mean other rows after the change.
    auto before = GetRowsInSight();
    auto* focusedRow = GetFocusedRow();
    bool isSelected = focusedRow && focusedRow->IsSelected();
    auto focused = m_report.GetRowState(focusedRow ? focusedRow->GetIndex() : -1);
    int top = GetTopRowIndex();
    change();
    if (m_report.GetRowCount() != GetRows()->GetCount())
        SetVirtualMode(GetVirtualRecord(), m_report.GetRowCount());
    // The newest rows push in at the very top; further down the user is reading.
    if (int row = FindRow(before.front()); row >= 0 && top > 0 && row != top) {
        SetTopRow(row);
        RedrawControl();
    }
    if (!focused.key.IsEmpty()) {
        // The focus moves with its key, say from row 2 to row 5 when three rows come in above; -1
        // means the row is gone.
        int row = FindRow(focused);
        SetFocusedRow(row, row < 0);
        if (isSelected)
            SelectRows(row, row);
    }
    auto after = GetRowsInSight();
    for (std::size_t i = 0; i < after.size(); ++i) {
        // Compared by position in the window, so a row that moved counts as a difference at its
        // old place and at its new one.
        if (i >= before.size() || before[i] != after[i])
            RedrawRow(GetTopRowIndex() + static_cast<int>(i));
    }
}

int CReportGrid::FindRow(const Report::RowState& state) const
{
    int row = state.key.IsEmpty() ? -1 : m_report.FindRow(state.key);
    // The legs of a line stand in consecutive rows: a key found at row 4 has its leg 1 at row 5.
    return row < 0 ? -1 : row + state.leg;
}

void CReportGrid::OnTimer(UINT_PTR id)
{
    if (id != HighlightTimer)
        return CQotReportCtrl::OnTimer(id);
    KillTimer(HighlightTimer);
    Change([this] { m_isHighlighting = false; });
}

CString CReportGrid::GetRowName(int row) const
{
    auto state = m_report.GetRowState(row);
    return state.leg ? state.key + "/" + std::to_string(state.leg) : state.key;
}

// ---- Drawing ------------------------------------------------------------------------------------------------------

void CReportGrid::OnPrepareCell(XTP_REPORTRECORDITEM_DRAWARGS* args)
{
    int row = args->row ? args->row->GetIndex() : -1;
    auto state = m_report.GetRowState(row);
    if (state.key.IsEmpty() || !args->item)
        return;
    auto& record = static_cast<ReportRow&>(*GetVirtualRecord());
    // The shared record still holds what the row painted before has left, so side and signal are
    // set again for each cell.
    record.side = GetSideOfLeg(m_report.GetRowOrder(row), state.leg);
    record.SetSignal(m_isHighlighting && state.isNewest);
    PrepareCell(*args->item, GetField(*args->column), row);
}

void CReportGrid::PrepareCell(CXTPReportRecordItem& cell, ReportField field, int row)
{
    auto& order = m_report.GetRowOrder(row);
    int leg = m_report.GetRowState(row).leg;
    cell.SetCaption(FormatReportCell(order, field, leg, m_view.trimsPrices));
    if (field == ReportField::Kind)
        CStockTradeRec::SetBSTextColor(&cell, order, leg);
    if (field == ReportField::FillTime)
        cell.SetTooltip(order.matchTime.Format("%Y/%m/%d %H:%M:%S"));
}

// Columns only grow while reports come, so that no button moves back and forth under the mouse.
void CReportGrid::WidenColumns(const CRect& area)
{
    // A device context of the whole screen serves for measuring; with the grid's own font
    // selected, the widths fit the text as drawn.
    CClientDC dc(nullptr);
    CContextObjHandler font(&dc, GetPaintManager()->GetTextFont());
    // An empty rectangle ends the loop, so only rows that have a place on display are measured.
    for (int row = GetTopRowIndex(); !FindRowRect(row).IsRectEmpty(); ++row) {
        if ((FindRowRect(row) & area).IsRectEmpty())
            continue;
        auto& order = m_report.GetRowOrder(row);
        int leg = m_report.GetRowState(row).leg;
        for (int i = 0; i < GetColumns()->GetCount(); ++i) {
            auto& column = static_cast<CQotReportCol&>(*GetColumns()->GetAt(i));
            if (!column.IsVisible() || !column.FollowsContent())
                continue;
            int width = dc.GetTextExtent(FormatReportCell(order, GetField(column), leg, m_view.trimsPrices)).cx;
            column.GrowTo(width + CellMargins);
        }
    }
}

void CReportGrid::OnDraw(CDC* dc)
{
    if (m_feed)
        m_feed->AskWhatIsDue(); // what came while it was hidden
    CRect area;
    dc->GetClipBox(area);
    // Comes before the drawing, so that this pass already uses the new widths.
    WidenColumns(area);
    CQotReportCtrl::OnDraw(dc);
}

void CFillGrid::SetSummary(bool isSummary)
{
    // Run inside Change, so that row count, focus and scroll position follow whatever the new mode
    // does to the rows.
    Change([&] { m_fills.SetSummary(isSummary); });
}
