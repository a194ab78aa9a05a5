#pragma once

#include "libs/orders/forms/FormControls.h"
#include "libs/orders/Order.h"
#include "libs/tradegrid/Cells.h"

// The cells in which a row's order is entered. None writes the order: the grid's parent hears of a change and does.
// SetEditable(FALSE) makes one a plain text.

// One of a list; QOT_NM_REPORT_CHOICE.
class CQotRecItemCombo : public CQotBaseRecItem {
public:
    DECLARE_DYNCREATE(CQotRecItemCombo)

    explicit CQotRecItemCombo(int value = 0, std::vector<FormChoice> choices = {});

    int GetValue() const { return m_value; }
    void SetValue(int value) { m_value = value; }
    void SetChoices(std::vector<FormChoice> choices) { m_choices = std::move(choices); }

    CString GetCaption(CXTPReportColumn*) override;
    using CXTPReportRecordItem::GetCaption;
    int GetItemWidth(CDC& dc, CXTPReportColumn* column) override;
    void OnDrawCaption(XTP_REPORTRECORDITEM_DRAWARGS* args, XTP_REPORTRECORDITEM_METRICS* metrics) override;
    BOOL OnClick(XTP_REPORTRECORDITEM_CLICKARGS* args) override;
    void OnBeginEdit(XTP_REPORTRECORDITEM_ARGS*) override { } // nothing is typed

protected:
    void Choose(const XTP_REPORTRECORDITEM_CLICKARGS& args, int value);

    int m_value;
    std::vector<FormChoice> m_choices;
};
using CQotRecItemComboOT = CQotRecItemCombo;
using CQotRecItemComboTT = CQotRecItemCombo;
using CQotRecItemComboCond = CQotRecItemCombo;
using CQotRecItemComboOffset = CQotRecItemCombo;
using CQotRecItemComboBroke = CQotRecItemCombo;

// Buy and sell side by side; its value is a GX_BS.
class CQotRecItemRadio : public CQotRecItemCombo {
public:
    DECLARE_DYNCREATE(CQotRecItemRadio)

    explicit CQotRecItemRadio(GX_BS side = GX_BS_NONE);

    int GetItemWidth(CDC& dc, CXTPReportColumn* column) override;
    void OnDrawCaption(XTP_REPORTRECORDITEM_DRAWARGS* args, XTP_REPORTRECORDITEM_METRICS* metrics) override;
    BOOL OnClick(XTP_REPORTRECORDITEM_CLICKARGS* args) override;
};

// A price or a quantity in shown units: typed, stepped or picked, by the rules of its row's order.
// XTP_NM_REPORT_VALUECHANGED.
class CQotRecItemComboSpin : public CQotBaseRecItem {
public:
    DECLARE_DYNCREATE(CQotRecItemComboSpin)

    enum Kind { Price = 1, Volume = 2 };
    enum Part { Down, Up, Picker, PartCount };

    explicit CQotRecItemComboSpin(double value = 0, Kind kind = Volume);

    double GetValue() const { return m_value; }
    void SetValue(double value) { m_value = value; }
    void SetMost(double units) { m_most = units; } // of a quantity, such as what is held
    // Of a price: the types that its picker offers beside numbers, and the one that stands in place of the number.
    void SetPriceTypes(std::vector<GX_PT> types) { m_priceTypes = std::move(types); }
    GX_PT GetPriceType() const { return m_priceType; }
    void SetPriceType(GX_PT type) { m_priceType = type; }
    static CRect GetPartRect(const CRect& cell, int part);

    CString GetCaption(CXTPReportColumn*) override;
    using CXTPReportRecordItem::GetCaption;
    CString GetEditText(CXTPReportColumn*) override;
    void OnDrawCaption(XTP_REPORTRECORDITEM_DRAWARGS* args, XTP_REPORTRECORDITEM_METRICS* metrics) override;
    BOOL OnClick(XTP_REPORTRECORDITEM_CLICKARGS* args) override;
    BOOL OnDblClick(XTP_REPORTRECORDITEM_CLICKARGS* args) override { return OnClick(args); }
    BOOL OnValidateEdit(XTP_REPORTRECORDITEM_ARGS* args, CString& text) override;
    void OnEditChanged(XTP_REPORTRECORDITEM_ARGS* args, const CString& text) override;
    DWORD GetEditStyle() const override { return ES_DECIMAL; }
    int GetItemWidth(CDC& dc, CXTPReportColumn* column) override;
    int Compare(CXTPReportColumn* column, CXTPReportRecordItem* other) override;

protected:
    double GetMost() const;

private:
    struct Pick {
        double value;
        GX_PT priceType;
        CString text;
    };

    COrder GetOrder() const;
    double Step(int steps) const;
    std::vector<Pick> GetPicks() const;

    double m_value;
    Kind m_kind;
    std::optional<double> m_most;
    GX_PT m_priceType = GX_PT_LIMIT;
    std::vector<GX_PT> m_priceTypes;
};
using CQotRecItemComboSpinButton = CQotRecItemComboSpin;
using CQotRecItemComboSpinButton2 = CQotRecItemComboSpin;
using CQotSellingRecItemComboSpin = CQotRecItemComboSpin;

// A plain number that is typed. XTP_NM_REPORT_VALUECHANGED.
class CQotRecItemEdit : public CXTPReportRecordItemNumber {
public:
    DECLARE_DYNCREATE(CQotRecItemEdit)

    explicit CQotRecItemEdit(double value = 0);

    CQotRecItemEdit* SetDP(int decimals); // more are refused
    CQotRecItemEdit* SetCanMinus(bool isAllowed);
    CQotRecItemEdit* SetMost(double most); // either way from 0

    BOOL OnValidateEdit(XTP_REPORTRECORDITEM_ARGS* args, CString& text) override;

private:
    int m_decimals = 0;
    bool m_canBeNegative = true;
    std::optional<double> m_most;
};
