#pragma once

#include "platform/toolkit/dialogs/ResizeDialog.h"
#include "trade/strategy/StrategyPane.h"

// Compares the packs of a strategy's rule by premium, expected return, chance and risk. After IDOK the chosen ones are
// for an order page; an order that the user sent from here ends it with IDCANCEL.
class CStrategyLookDlg : public CXTResizeDialog {
public:
    CStrategyLookDlg(CStrategyPane& tile, CWnd* parent);

    const CStrategyPackVector& GetChosenPacks() const { return m_chosen; }

private:
    CStrategyPane& m_tile;
    CStrategyPackVector m_chosen;
};
