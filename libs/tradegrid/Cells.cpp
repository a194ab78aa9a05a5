/*
 * Cells that show, measure and sort values in the trade grids. The Compare methods put one special
 * key first, such as a product id or an order's kind, and leave ties to the base class, so rows
 * that are equal in that key still sort by it.
 */
#include "libs/tradegrid/Cells.h"

#include "libs/orders/OrderUtil.h"
#include "libs/tradegrid/StockTradeRec.h"

#include <cmath>

IMPLEMENT_DYNCREATE(CQotBaseRecItem, CXTPReportRecordItem)
IMPLEMENT_DYNCREATE(CQotBaseRecItemText, CXTPReportRecordItemText)
IMPLEMENT_DYNCREATE(CQotBaseRecItemNumber, CXTPReportRecordItemNumber)
IMPLEMENT_DYNCREATE(CReportRecordItemNumber, CQotBaseRecItemNumber)
IMPLEMENT_DYNCREATE(CReportRecordItemAmount, CReportRecordItemNumber)
IMPLEMENT_DYNCREATE(CReportRecordItemProdID, CQotBaseRecItemText)
IMPLEMENT_DYNCREATE(CReportRecordTypeSortItem, CQotBaseRecItemText)
IMPLEMENT_DYNCREATE(CQotRecItemCheck, CQotBaseRecItem)

int CQotBaseRecItem::GetItemWidth(CDC& dc, CXTPReportColumn* column)
{
    return dc.GetTextExtent(GetCaption(column)).cx;
}

CReportRecordItemNumber::CReportRecordItemNumber(
    double value, int decimals, const CString& prefix, const CString& suffix)
    : CQotBaseRecItemNumber(value, "")
    , m_decimals(decimals)
    , m_prefix(prefix)
    , m_suffix(suffix)
{
}

CString CReportRecordItemNumber::GetCaption(CXTPReportColumn*)
{
    // A caption set by hand goes before the number, and gets no prefix, suffix or separators.
    if (!m_caption.IsEmpty())
        return m_caption;
    // Covers infinity as well as NaN; the placeholder stands without prefix and suffix.
    if (!std::isfinite(m_value))
        return m_isBlankWhenInvalid ? "" : "--";
    // A format set on the cell goes before the number of decimals.
    CString number
        = m_format.IsEmpty() ? COrderUtil::FormatPrice(m_value, m_decimals) : CString(FormatText(m_format, m_value));
    return m_prefix + COrderUtil::ConvertNumber(number) + m_suffix;
}

int CReportRecordItemNumber::Compare(CXTPReportColumn* column, CXTPReportRecordItem* other)
{
    auto* number = dynamic_cast<CXTPReportRecordItemNumber*>(other);
    // NaN compares false with every number, which would leave the sort without a consistent order.
    // Here it comes before all numbers: against 5 the result is 0 - 1 = -1, and two NaNs are
    // equal.
    if (number && (std::isnan(m_value) || std::isnan(number->GetValue())))
        return std::isnan(number->GetValue()) - std::isnan(m_value);
    return CQotBaseRecItemNumber::Compare(column, other);
}

int CReportRecordItemProdID::Compare(CXTPReportColumn* column, CXTPReportRecordItem* other)
{
    auto* product = dynamic_cast<CReportRecordItemProdID*>(other);
    // An empty id sorts before a filled one; equal ids, two empty ones included, fall back to the
    // text.
    int order = product ? m_id.Compare(product->m_id) : 0;
    return order ? order : CQotBaseRecItemText::Compare(column, other);
}

int CReportRecordTypeSortItem::Compare(CXTPReportColumn* column, CXTPReportRecordItem* other)
{
    auto kindOf = [](CXTPReportRecordItem* item) {
        auto* order = CStockTradeRec::OrderOf(item->GetRecord());
        // A row without an order counts as (0, 0, 0), so it can be compared with the others.
        return order ? std::tuple<int, int, int>(order->side, order->orderType, order->tradeType) : std::tuple(0, 0, 0);
    };
    auto order = kindOf(this) <=> kindOf(other);
    // The tuples compare from the left: the order type matters only when the sides are equal, and
    // the trade type only when both are.
    return order < 0 ? -1 : order > 0 ? 1 : CQotBaseRecItemText::Compare(column, other);
}

CQotRecItemCheck::CQotRecItemCheck(BOOL isChecked, const CString& caption)
{
    SetCheckboxShown(TRUE);
    SetChecked(isChecked);
    SetCaption(caption);
}

int CQotRecItemCheck::GetItemWidth(CDC& dc, CXTPReportColumn* column)
{
    // Room for the checkbox, which the width of the caption doesn't include.
    constexpr int BoxWidth = 16;
    return BoxWidth + CQotBaseRecItem::GetItemWidth(dc, column);
}

int CQotRecItemCheck::Compare(CXTPReportColumn*, CXTPReportRecordItem* other)
{
    // A BOOL may be any nonzero value, so both are made 0 or 1 first. Unchecked rows come before
    // checked ones.
    return (IsChecked() != 0) - (other->IsChecked() != 0);
}
