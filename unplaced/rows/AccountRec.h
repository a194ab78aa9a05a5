/*
 * Gives rows of account lists their common cells, added in the order of the calls, with the values
 * taken from an order that the row keeps as its own copy. The methods that read Order() need a row
 * built from an order, or one given by SetOrder before.
 */
#pragma once

#include "trade/rows/LinkedRec.h"

// The cells that the rows of account lists have in common. Each appends itself, from the row's own copy of the order.
template <class Base> class AccountRec : public Base {
protected:
    AccountRec() = default;
    explicit AccountRec(const COrder& order) { this->SetOrder(std::make_unique<COrder>(order)); }

    const COrder& Order() const { return *this->GetOrder(); }

    CXTPReportRecordItem* AddText(const CString& text = {}) { return this->AddItem(new CQotBaseRecItemText(text)); }
    CXTPReportRecordItem* AddValue(double value, int decimals = -1)
    {
        return this->AddItem(new CReportRecordItemNumber(value, decimals));
    }
    void AddBlanks(int count)
    {
        while (count-- > 0)
            AddText();
    }
    void AddProduct() { this->AddItem(new CReportRecordItemProdID(Order().FormatSymbolString(1), Order().symbol)); }
    void AddTime(CTime time, const char* format = "%Y/%m/%d %H:%M:%S")
    {
        // A missing time still takes up a cell, so that the cells after it stay under their
        // columns.
        if (time.GetTime() > 0)
            this->AddItem(new CXTPReportRecordItemDateTime(COleDateTime(time), format));
        else
            AddText();
    }
    void AddDay(CTime day) { AddTime(day, "%Y/%m/%d"); }
    void AddOrderType()
    {
        // The color of the side goes on the cell just added, so buying and selling differ in the
        // order type too.
        this->SetBSTextColor(this->AddItem(new CReportRecordTypeSortItem(Order().FormatOTString())), Order());
    }
    void AddUnits(int shares) { AddValue(shares / Order().GetVolUnit()); }
};
