#pragma once

#include "trade/reports/TradeReportPane.h"
#include "ui/PinnedDlg.h"

// The floating report window.
class CTradeReportDlg : public CPinnedDlg {
public:
    DECLARE_DYNAMIC(CTradeReportDlg)

    explicit CTradeReportDlg(CTradeReportModeData& settings);
    ~CTradeReportDlg() override { DestroyWindow(); }

    // The window is made when it is first shown.
    void Show(CWnd* owner);
    void Hide() override;
    bool IsShown() const { return m_hWnd && IsWindowVisible(); }
    CTradeReportPane& GetPane() { return m_pane; }

    bool LoadDlgProp(const CRegConfig& config); // true: it was shown
    void SaveDlgProp(CRegConfig& config, bool isShown);

    BOOL OnInitDialog() override;

private:
    bool IsVertical() const { return m_settings.GetLayout() == CTradeReportModeData::Vertical; }
    void PlaceByLayout(const CWnd* owner);
    void RememberSize();

    void OnSize(UINT type, int width, int height);
    DECLARE_MESSAGE_MAP()

    CTradeReportModeData& m_settings;
    CTradeReportPane m_pane;
    CSize m_size, m_verticalSize; // 0: by the screen
};
