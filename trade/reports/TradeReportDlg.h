#pragma once

#include "libs/qoUI/CaptionDlg.h"
#include "trade/reports/TradeReportPane.h"

// The floating report window. It hides instead of closing, and a pin in its caption keeps it on top.
class CTradeReportDlg : public COwnerDrawCaptionDlg {
public:
    DECLARE_DYNAMIC(CTradeReportDlg)

    explicit CTradeReportDlg(CTradeReportModeData& settings);
    ~CTradeReportDlg() override { DestroyWindow(); }

    // The window is made when it is first shown.
    void Show(CWnd* owner);
    void Hide();
    bool IsShown() const { return m_hWnd && IsWindowVisible(); }
    CTradeReportPane& GetPane() { return m_pane; }

    bool LoadDlgProp(const CRegConfig& config); // true: it was shown
    void SaveDlgProp(CRegConfig& config, bool isShown);

    BOOL OnInitDialog() override;
    void OnOK() override { }
    void OnCancel() override { Hide(); }

private:
    bool IsVertical() const { return m_settings.GetLayout() == CTradeReportModeData::Vertical; }
    void PlaceByLayout(const CWnd* owner);
    void RememberSize();
    CRect GetPinRect() const;
    bool IsOnPin(CPoint screen) const;
    void ApplyTopMost();
    void DrawTitleBarDetail(CDC* dc, const CCaptionRect& caption) override;
    void SetupToolTip() override;

    void OnDestroy();
    void OnSize(UINT type, int width, int height);
    void OnSysCommand(UINT id, LPARAM lParam);
    void OnNcMouseMove(UINT hitTest, CPoint screen);
    void OnNcLButtonDown(UINT hitTest, CPoint screen);
    DECLARE_MESSAGE_MAP()

    CTradeReportModeData& m_settings;
    CTradeReportPane m_pane;
    CSize m_size, m_verticalSize; // 0: by the screen
    bool m_isTopMost = true;
    bool m_isPinHot = false;
};
