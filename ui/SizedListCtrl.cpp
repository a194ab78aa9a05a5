#include "ui/SizedListCtrl.h"

IMPLEMENT_DYNCREATE(CSizedListCtrl, CXTListCtrl)

BEGIN_MESSAGE_MAP(CSizedListCtrl, CXTListCtrl)
ON_NOTIFY_REFLECT(LVN_COLUMNCLICK, OnColumnClick)
END_MESSAGE_MAP()

void CSizedListCtrl::InitColumns(std::span<const UINT> titleIds, bool hasCheckBoxes)
{
    for (auto title : titleIds)
        InsertColumn(GetColumnCount(), GetString(title));
    SetExtendedStyle(LVS_EX_GRIDLINES | LVS_EX_INFOTIP | (hasCheckBoxes ? LVS_EX_CHECKBOXES : 0));
    if (auto* header = GetHeaderCtrl())
        m_header.SubclassWindow(header->m_hWnd);
}

void CSizedListCtrl::OnColumnClick(NMHDR* header, LRESULT*)
{
    int column = reinterpret_cast<NMLISTVIEW*>(header)->iSubItem;
    bool isAscending = column != GetSortedColumn() || !IsSortedAscending();
    m_header.SetSortImage(column, isAscending);
    SortColumn(column, isAscending);
}
