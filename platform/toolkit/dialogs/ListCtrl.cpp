/*
 * Sorts the rows of a report list by one column and sets its column widths and row style. Sorting
 * lends each row's item data to the sort: the data are saved, replaced by row numbers for the
 * comparison and put back afterwards.
 */
#include "platform/toolkit/dialogs/ListCtrl.h"

#include <cstdlib>

IMPLEMENT_DYNCREATE(CXTListCtrl, CListCtrl)

namespace {

// "1,200" gives 1200; text that doesn't start with a number counts as 0.
double NumberIn(CString text)
{
    text.Remove(',');
    return std::strtod(text, nullptr);
}

struct RowKey {
    CString text;
    double number = 0;
};

// The rows' data hold their keys while the list sorts.
struct RowOrder {
    std::vector<RowKey> keys;
    std::vector<DWORD_PTR> data;
    bool isNumeric;
    int sign;

    static int Compare(LPARAM first, LPARAM second, LPARAM param)
    {
        auto& order = *reinterpret_cast<RowOrder*>(param);
        // The item data passed in are the row numbers from before the sort, which index the keys.
        auto& a = order.keys[first];
        auto& b = order.keys[second];
        int result = order.isNumeric ? (a.number > b.number) - (a.number < b.number) : MbCompareNoCase(a.text, b.text);
        // The sign is not applied to ties, so equal rows keep their order when descending too.
        return result ? result * order.sign : static_cast<int>(first - second);
    }
};

}

void CXTListBase::SortColumn(int column, BOOL isAscending, BOOL isNumeric)
{
    m_sortedColumn = column;
    m_isAscending = isAscending;
    RowOrder order { .isNumeric = isNumeric != FALSE, .sign = isAscending ? 1 : -1 };
    int count = m_list->GetItemCount();
    for (int i = 0; i < count; ++i) {
        auto text = m_list->GetItemText(i, column);
        order.keys.push_back({ text, isNumeric ? NumberIn(text) : 0 });
        order.data.push_back(m_list->GetItemData(i));
        m_list->SetItemData(i, static_cast<DWORD_PTR>(i));
    }
    m_list->SortItems(RowOrder::Compare, reinterpret_cast<DWORD_PTR>(&order));
    // Each row's data still tell its old number, which finds the saved value wherever the row has
    // gone.
    for (int i = 0; i < count; ++i)
        m_list->SetItemData(i, order.data[m_list->GetItemData(i)]);
}

int CXTListBase::GetColumnCount() const
{
    auto* header = m_list->GetHeaderCtrl();
    return header ? header->GetItemCount() : 0;
}

void CXTListBase::AutoSizeColumn(int column)
{
    // A negative column means the range from 0 to the column count, another one just itself.
    int first = column < 0 ? 0 : column, end = column < 0 ? GetColumnCount() : column + 1;
    for (int i = first; i < end; ++i)
        m_list->SetColumnWidth(i, LVSCW_AUTOSIZE_USEHEADER);
}

void CXTListBase::SetRowStyle(BOOL hasGridLines, BOOL hasCheckBoxes)
{
    m_list->SetExtendedStyle(
        LVS_EX_FULLROWSELECT | (hasGridLines ? LVS_EX_GRIDLINES : 0) | (hasCheckBoxes ? LVS_EX_CHECKBOXES : 0));
}
