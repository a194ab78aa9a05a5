#pragma once

#include "libs/tradegrid/QotReportCtrl.h"

// A cell that shows several cells, one above the other.
class CZoltReportRecordItemVariant : public CXTPReportRecordItem {
public:
    DECLARE_DYNAMIC(CZoltReportRecordItemVariant)

    CXTPReportRecordItem* AddSubItem(CXTPReportRecordItem* item, int height = 0); // owned; below 1: an equal share
    CXTPReportRecordItem* GetSubItem(int index) const { return m_stack.GetItem(index); } // null outside
    int GetSubItemHeight(int index) const { return m_heights.at(index); }
    CXTPReportRecord& GetSubRecord() { return m_stack; }

    CString GetCaption(CXTPReportColumn* column) override;
    using CXTPReportRecordItem::GetCaption;
    int Compare(CXTPReportColumn* column, CXTPReportRecordItem* other) override;
    void OnDrawCaption(XTP_REPORTRECORDITEM_DRAWARGS* args, XTP_REPORTRECORDITEM_METRICS* metrics) override;

private:
    CXTPReportRecord m_stack;
    std::vector<int> m_heights;
};

// A grid whose rows are as high as such cells need.
class CZoltVariantReportCtrl : public CQotReportCtrl {
public:
    DECLARE_DYNCREATE(CZoltVariantReportCtrl)

    CXTPReportRow* CreateRow() override;
    void CalcMaxItemWidth(CXTPReportColumn* column, CXTPReportRecord* record, int& width) override;
};
