#pragma once

#include "libs/orders/forms/OrderDialogs.h"
#include "libs/orders/StockMgr2.h"
#include "libs/orders/Verdict.h"

// Asks what to change of a working order. After OK the order has its `newQty`, or its new price and price type, for
// CDealMgr::SendOrder with AUTH_CHANGEQTY or AUTH_CHANGEPRICE. As it is, for overseas orders.
class COrderModify : public CTradeDialog {
public:
    enum ModifyType { Price = 0, Quantity = 1 };
    static constexpr UINT EntryId = 101;

    COrderModify(COrder* order, CWnd* parent);

    int m_nModifyType = Quantity;

    BOOL OnInitDialog() override;
    void OnOK() override;

private:
    LRESULT WindowProc(UINT message, WPARAM wParam, LPARAM lParam) override;
    bool IsAboutPrice(const DataNotify& notice) const;
    void TakeFills();
    double FindPrice() const; // to start from
    void Step(int steps);
    Verdict Apply(COrder& order) const; // the entry
    void ShowFacts();

    COrder& m_order;
    PooledKey m_key;
    CFormTable m_facts;
    CEntryBox m_entry;
};

using COrderModifyStock = COrderModify;
using COrderModifyFutOpt = COrderModify;
