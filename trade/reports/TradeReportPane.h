#pragma once

#include "libs/controls/SmallControls.h"
#include "trade/reports/ReportPanel.h"
#include "trade/reports/TradeReportModeData.h"

// Orders and fills of one account: in one grid, side by side, or one above the other. It stands in a docking pane,
// or in the floating report window.
class CTradeReportPane : public CReportPanel {
public:
    DECLARE_DYNAMIC(CTradeReportPane)

    enum Control : int {
        OrdersLabel = 650,
        FillsLabel = 651,
        StyleButton = 741,
        CloseButton = 743,
        FirstMarketButton = 1178, // securities, futures and options, overseas
        LastMarketButton = 1180,
        FilterBox = 1276,
        FillViewBox = 1277,
    };
    enum class Host { Docked, Floating };
    static constexpr UINT DockingPaneId = 6703;

    // The settings outlive it. Without any it takes those of the main frame around it.
    explicit CTradeReportPane(CTradeReportModeData* settings = nullptr, Host host = Host::Docked);
    ~CTradeReportPane() override { DestroyWindow(); }

    void SetDockSide(bool isAtSide); // left or right: one grid above the other

    BOOL OnInitDialog() override;

private:
    using Layout = CTradeReportModeData::Layout;

    void RestoreChoices() override;
    void OnMarketChosen() override;
    ColumnView GetView(ReportKind kind) const override;
    void Arrange(CRect client) override;
    void ArrangeToolRows(CRect& area);
    void ArrangeSideBySide(const CRect& area);
    void ArrangeStacked(const CRect& area);
    void FillChoices();
    void ShowQueryPage(const COrder& order);

    void OnMarketButton(UINT id);
    void OnStyleButton();
    void OnCloseButton();
    void OnFilterChosen();
    void OnFillViewChosen();
    void OnPaint();
    void OnLButtonDown(UINT flags, CPoint point);
    void OnLButtonUp(UINT flags, CPoint point);
    void OnMouseMove(UINT flags, CPoint point);
    BOOL OnSetCursor(CWnd* window, UINT hit, UINT message);
    DECLARE_MESSAGE_MAP()

    CTradeReportModeData m_ownSettings; // outside a main frame
    CTradeReportModeData* m_settings;
    Host m_host;
    Layout m_shownLayout = Layout::Combined;
    CXTButton m_marketButtons[LastMarketButton - FirstMarketButton + 1];
    CVariantButton m_closeButton;
    CComboBox m_filterBox, m_fillViewBox;
    CRect m_splitter;
};
