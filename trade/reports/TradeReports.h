#pragma once

#include "shell/FrameFeature.h"
#include "trade/reports/TradeReportModeData.h"

class CTradeReportDlg;

// A main frame's floating report window, and the settings that it shares with the docked one.
class CTradeReports : public CFrameFeature {
public:
    explicit CTradeReports(IFeatureFrame& frame);
    ~CTradeReports() override;

    CTradeReportModeData& GetModeData() { return m_settings; }
    CTradeReportDlg& GetWindow() { return *m_dialog; }
    bool IsShown() const;
    void Show(bool isShown);
    void Toggle() { Show(!IsShown()); }

    void LoadSettings() override;
    void OnLogin() override;
    void SaveSettings() override;
    void DestroyWindows() override;

private:
    CTradeReportModeData m_settings;
    std::unique_ptr<CTradeReportDlg> m_dialog;
    bool m_showsAtLogin = false;
};
