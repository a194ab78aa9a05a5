#pragma once

#include "libs/controls/SpinBox.h"
#include "libs/orders/Order.h"
#include "libs/orders/StrategyPack.h"
#include "platform/toolkit/dialogs/ListCtrl.h"
#include "platform/toolkit/dialogs/ResizeDialog.h"
#include "trade/views/AccountBox.h"

#include <optional>

// One order for a whole strategy at the prices of this moment: a single index option or future, or two index options.
// None for any other strategy, and for a leg without a price.
std::optional<COrder> MakeStrategyOrder(const CStrategyPack& pack);

// Asks for the account and the quantity of a strategy's order, and sends it through the main frame. IDOK: it was sent.
class CStrategyConfirmOrderDlg : public CXTResizeDialog {
public:
    DECLARE_DYNAMIC(CStrategyConfirmOrderDlg)

    CStrategyConfirmOrderDlg(const COrder& order, CWnd* parent);

    BOOL OnInitDialog() override;

private:
    void FillAccounts();
    void FillConfirmList();
    void OnSendConfirmed();

    COrder m_order;
    CAccountBox m_account;
    CXTListCtrl m_legs;
    CNumEdit m_quantity;
    CNumSpinCtrl m_quantityArrows;

    DECLARE_MESSAGE_MAP()
};
