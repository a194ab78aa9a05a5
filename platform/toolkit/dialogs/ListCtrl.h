#pragma once

#include "platform/ctl/listctrl.h"

// What lists in report style need everywhere. Second base of a list control.
class CXTListBase {
public:
    explicit CXTListBase(CListCtrl* list)
        : m_list(list)
    {
    }
    virtual ~CXTListBase() = default;

    // As texts, or as numbers where the texts are some; equal rows keep their order.
    void SortColumn(int column, BOOL isAscending, BOOL isNumeric = FALSE);
    int GetSortedColumn() const { return m_sortedColumn; }
    BOOL IsSortedAscending() const { return m_isAscending; }
    // As wide as headings and contents need.
    void AutoSizeColumn(int column = -1); // -1: all
    int GetColumnCount() const;
    void SetRowStyle(BOOL hasGridLines, BOOL hasCheckBoxes = FALSE);

private:
    CListCtrl* m_list;
    int m_sortedColumn = -1;
    BOOL m_isAscending = TRUE;
};

class CXTListCtrl : public CListCtrl, public CXTListBase {
public:
    DECLARE_DYNCREATE(CXTListCtrl)

    CXTListCtrl()
        : CXTListBase(this)
    {
    }
};
