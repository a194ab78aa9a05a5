#pragma once

#include "platform/ctl/listbox.h"
#include "platform/dlg/dialog.h"

// Turns the intraday chart's indicator on or off, and picks one of those that the symbol's type offers.
class CIndicatorDlg : public CDialog {
public:
    enum Control : UINT { DrawBox = 1198, List = 1225 };

    CIndicatorDlg(int drawIndicator, int symbolType, int subType, int indicatorId, CWnd* parent);

    int GetDrawIndicator() const { return m_drawIndicator; }
    int GetIndicatorId() const { return m_indicatorId; }

protected:
    void DoDataExchange(CDataExchange* exchange) override;
    BOOL OnInitDialog() override;
    void OnOK() override;

    void OnDrawClicked();
    void OnListDoubleClicked();
    DECLARE_MESSAGE_MAP()

private:
    int m_drawIndicator;
    int m_indicatorId;
    std::vector<int> m_offered; // by line
    CListBox m_list;
};
