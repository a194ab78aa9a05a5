#pragma once

#include "trade/reports/QuickReportPane.h"

// The holdings or open positions of one account, in a window of their own.
class CQuickTradeHoldingDlg : public CDialog {
public:
    explicit CQuickTradeHoldingDlg(const AccInfo& account, CWnd* parent = nullptr);
    ~CQuickTradeHoldingDlg() override { DestroyWindow(); }

    using CDialog::Create;
    BOOL Create(CWnd* parent);
    BOOL OnInitDialog() override;
    void OnOK() override { }

private:
    void FitView();
    void OnSize(UINT type, int width, int height);
    DECLARE_MESSAGE_MAP()

    AccInfo m_account;
    std::unique_ptr<CWnd> m_view;
};
