#pragma once

#include "platform/toolkit/report/Items.h"

// The bases of the trade grids' own cells.

class CQotBaseRecItem : public CXTPReportRecordItem {
public:
    DECLARE_DYNCREATE(CQotBaseRecItem)

    virtual int GetItemWidth(CDC& dc, CXTPReportColumn* column); // of its content, without margins
};

class CQotBaseRecItemText : public CXTPReportRecordItemText {
public:
    DECLARE_DYNCREATE(CQotBaseRecItemText)
    using CXTPReportRecordItemText::CXTPReportRecordItemText;
};

class CQotBaseRecItemNumber : public CXTPReportRecordItemNumber {
public:
    DECLARE_DYNCREATE(CQotBaseRecItemNumber)
    using CXTPReportRecordItemNumber::CXTPReportRecordItemNumber;
};

// With thousands separators. A value that is no number shows "--".
class CReportRecordItemNumber : public CQotBaseRecItemNumber {
public:
    DECLARE_DYNCREATE(CReportRecordItemNumber)

    // Decimals below 0: as many as it has.
    explicit CReportRecordItemNumber(
        double value = 0, int decimals = -1, const CString& prefix = {}, const CString& suffix = {});

    void SetInvalidValueShowSpace(BOOL on) { m_isBlankWhenInvalid = on; }
    CString GetCaption(CXTPReportColumn* column) override;
    using CXTPReportRecordItem::GetCaption;
    int Compare(CXTPReportColumn* column, CXTPReportRecordItem* other) override;

private:
    int m_decimals;
    CString m_prefix, m_suffix;
    BOOL m_isBlankWhenInvalid = FALSE;
};

// Money, in whole dollars.
class CReportRecordItemAmount : public CReportRecordItemNumber {
public:
    DECLARE_DYNCREATE(CReportRecordItemAmount)

    explicit CReportRecordItemAmount(double value = 0)
        : CReportRecordItemNumber(value, 0)
    {
    }
};

// A product, which sorts by its id where it has one.
class CReportRecordItemProdID : public CQotBaseRecItemText {
public:
    DECLARE_DYNCREATE(CReportRecordItemProdID)

    explicit CReportRecordItemProdID(const CString& text = {}, const CString& id = {})
        : CQotBaseRecItemText(text)
        , m_id(id)
    {
    }

    const CString& GetID() const { return m_id; }
    int Compare(CXTPReportColumn* column, CXTPReportRecordItem* other) override;

private:
    CString m_id;
};

// Sorts by the kind of its row's order: side, order type, trade type.
class CReportRecordTypeSortItem : public CQotBaseRecItemText {
public:
    DECLARE_DYNCREATE(CReportRecordTypeSortItem)
    using CQotBaseRecItemText::CQotBaseRecItemText;

    int Compare(CXTPReportColumn* column, CXTPReportRecordItem* other) override;
};

// A click tells the grid's parent with XTP_NM_REPORT_CHECKED.
class CQotRecItemCheck : public CQotBaseRecItem {
public:
    DECLARE_DYNCREATE(CQotRecItemCheck)

    explicit CQotRecItemCheck(BOOL isChecked = FALSE, const CString& caption = {});
    int GetItemWidth(CDC& dc, CXTPReportColumn* column) override;
    int Compare(CXTPReportColumn* column, CXTPReportRecordItem* other) override;
};
