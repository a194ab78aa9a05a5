#pragma once

#include "panes/option/grids/ContractQuotePane.h"
#include "panes/option/grids/OptCallPutContractWnd.h"

// One call and one put in depth, with their Greeks between them: up to three windows below the table.
class COptionContracts {
public:
    COptionContracts(CWnd& pane, const COptionModeData& settings); // those that its layout needs
    ~COptionContracts();

    void Place(const CRect (&places)[3]); // call, Greeks, put
    void ShowContract(const CString& symbol, bool isCall);
    void ApplyFonts(const COptionModeData& settings);
    void Activate(bool isShown);
    void Send(UINT message); // to all

private:
    std::unique_ptr<CContractQuotePaneWnd> m_call, m_put;
    COptCallPutContractWnd m_values;
};
