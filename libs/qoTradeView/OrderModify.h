#pragma once

#include "libs/qoTrade/Order.h"
#include "platform/dlg/dialog.h"

// Asks what to change of a working order. After OK the order has its `newQty`, or its new price and price type, for
// CDealMgr::SendOrder with AUTH_CHANGEQTY or AUTH_CHANGEPRICE. As it is, for overseas orders.
class COrderModify : public CDialog {
public:
    enum ModifyType { Price = 0, Quantity = 1 };

    COrderModify(COrder* order, CWnd* parent);
    ~COrderModify() override;

    int m_nModifyType = Quantity;
    void SetCreditType(int) { } // all services name their order types alike

    BOOL OnInitDialog() override;
    void OnOK() override;

private:
    struct Fields;

    COrder& m_order;
    std::unique_ptr<Fields> m_fields;
};

using COrderModifyStock = COrderModify;
using COrderModifyFutOpt = COrderModify;
