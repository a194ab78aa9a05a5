/*
 * Keeps the orders of a page as grid rows and finds them by bucketKey. Lookups and lists walk
 * through the records, and orders are handed out as copies, so a caller can keep them after a row
 * is gone. Quote notices refresh the price cells of the rows they concern.
 */
#include "trade/views/multi/MultiOrderGrid.h"

BOOL CMultiOrderGrid::CreateWithColumns(CWnd& parent)
{
    if (!Create(&parent) || !CCustomReportHeader::InitHeader(this, m_page.MakeColumnTable()))
        return FALSE;
    AllowEdit(TRUE);
    return TRUE;
}

std::vector<CQNVStockTradeRec*> CMultiOrderGrid::GetOrderRows()
{
    std::vector<CQNVStockTradeRec*> rows;
    // The cast isn't checked, so every record in this grid has to be a CQNVStockTradeRec, as those
    // added by Put are.
    for (int i = 0; i < GetRecords()->GetCount(); ++i)
        rows.push_back(static_cast<CQNVStockTradeRec*>(GetRecords()->GetAt(i)));
    return rows;
}

CQNVStockTradeRec* CMultiOrderGrid::Find(const CString& orderKey)
{
    auto rows = GetOrderRows();
    auto found = std::ranges::find(rows, orderKey, [](auto* row) { return row->Order().bucketKey; });
    return found == rows.end() ? nullptr : *found;
}

void CMultiOrderGrid::Put(const COrder& order, bool isTicked)
{
    auto* row = Find(order.bucketKey);
    if (row)
        row->SetTo(order);
    else
        AddRecord2(row = new CQNVStockTradeRec(order, m_page));
    row->SetTicked(isTicked);
    RedrawControl();
}

std::vector<COrder> CMultiOrderGrid::GetOrders()
{
    std::vector<COrder> orders;
    for (auto* row : GetOrderRows())
        orders.push_back(row->Order());
    return orders;
}

std::vector<COrder> CMultiOrderGrid::GetTickedOrders()
{
    std::vector<COrder> orders;
    for (auto* row : GetOrderRows()) {
        // A tick alone isn't enough: a row that is no longer open is left out.
        if (row->IsTicked() && row->IsOpen())
            orders.push_back(row->Order());
    }
    return orders;
}

void CMultiOrderGrid::FocusRow(const CString& orderKey)
{
    SetFocus();
    HandleFocusRow(Find(orderKey));
}

void CMultiOrderGrid::ShowQuote(const DataNotify& notice)
{
    bool isLonger = false;
    for (auto* row : GetOrderRows()) {
        if (!notice.GetConnCode() && !row->IsQuotedBy(notice)) // a lost line makes all old
            continue;
        // The |= evaluates its right side each time, so every row concerned gets its price even
        // after one has grown. The columns are then widened once, after the loop.
        isLonger |= row->ShowLastPrice();
        if (row->GetRow())
            RedrawRow(row->GetRow()->GetIndex());
    }
    if (isLonger)
        GrowColumns();
}

void CMultiOrderGrid::ShowField(OrderField field, bool isShown)
{
    if (auto* column = GetColumns()->Find(m_page.FindColumn(field)))
        column->SetVisible(isShown);
}

OrderField CMultiOrderGrid::FieldOf(const CXTPReportColumn& column) const
{
    // The item index is the place in the page's column list, as MakeColumnTable assigns it, and
    // not the place on the screen.
    return m_page.columns[column.GetItemIndex()].field;
}
