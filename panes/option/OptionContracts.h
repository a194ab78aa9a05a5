#pragma once

#include "panes/option/OptionModeData.h"
#include "panes/option/OptionPane.h"

class COptCallPutContractWnd;
class CPaneWnd;

// One call and one put in depth, with their Greeks between them: three windows below the table.
class COptionContracts {
public:
    // The windows that the layout (COptionModeData::ShowType) needs.
    COptionContracts(CWnd& pane, const COptionModeData& settings);
    ~COptionContracts();

    void Place(const CRect (&places)[3]); // call pane, values, put pane
    void ShowContract(const CString& symbol, bool isCall);
    void ApplyFonts(const COptionModeData& settings);
    void Activate(bool isShown);
    void Send(UINT message); // to all

private:
    std::vector<CPaneWnd*> GetQuotePanes() const;
    void FitLettersOfValues();

    std::unique_ptr<CPaneWnd> m_callPane, m_putPane;
    std::unique_ptr<COptCallPutContractWnd> m_values;
    COptionModeData m_looks; // of the values
};
