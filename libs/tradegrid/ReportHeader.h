#pragma once

#include "libs/tradegrid/ReportColumn.h"
#include "platform/toolkit/report/Header.h"

#include <map>
#include <span>

// The header of a trade grid. Clicks on a caption sort ascending, descending, and not at all.
class CCustomReportHeader : public CXTPReportHeader {
public:
    DECLARE_DYNAMIC(CCustomReportHeader)

    explicit CCustomReportHeader(CXTPReportControl* control);

    // Empties the grid and gives it these columns. After a failure those before it stay.
    static bool InitHeader(CXTPReportControl* control, std::span<const ZoltFieldReport> table);
    // Only these, by their item indexes and in this order.
    static void ShowColumns(CXTPReportControl* control, std::span<const int> items);

    int GetSortStatus() const; // 1 ascending, -1 descending, 0 none
    void DoSortReset() { m_columns->SetSortColumn(nullptr); }
    void OnClickColumn(CXTPReportColumn* column) override;
};

// With the captions of groups above those of their columns.
class CTreeReportHeader : public CCustomReportHeader {
public:
    DECLARE_DYNAMIC(CTreeReportHeader)

    explicit CTreeReportHeader(CXTPReportControl* control);

    // Gives the grid such a header. The leaves of the tree, from left to right, are the columns of the second table,
    // which InitHeader then builds.
    static bool InitTreeReportHeader(CXTPReportControl* control, std::span<const TreeReportHeaderField> tree,
        std::span<const ZoltFieldReport> leaves);

    int GetHeight(CDC* dc, int width) override;
    void AdjustLayout(const CRect& rect) override;
    void Draw(CDC* dc, const CRect& rect) override;

private:
    struct Group {
        CString caption;
        std::vector<int> items;
        CRect rect;
    };

    std::vector<Group> m_groups;
};
