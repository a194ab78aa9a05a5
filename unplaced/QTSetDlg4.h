#pragma once

#include "platform/dlg/dialog.h"
#include "trade/ladder/OrderOptionsForm.h"

// The options of ordering alone; the sheet has all settings.
class CQTSetDlg4 : public CDialog {
public:
    CQTSetDlg4(CWnd* parent, CQTModeData4& settings); // which change with OK

    BOOL OnInitDialog() override;
    void OnOK() override;

protected:
    void OnPaint();
    void OnSpreadBox() { m_form.EnableSpread(); }
    DECLARE_MESSAGE_MAP()

private:
    CQTModeData4& m_settings;
    OrderOptionsForm m_form { *this };
};
