#pragma once

#include "trade/reports/QuickReportModeData.h"
#include "trade/reports/ReportPanel.h"

// The orders or the fills of one account, in the colors of the page. Its market is that of the chosen account.
class CQuickReportPane : public CReportPanel, public IReportView {
public:
    DECLARE_DYNCREATE(CQuickReportPane)

    enum Control : int { StatusButton = 741, ShowButton = 743 };
    static constexpr UINT CmdToggleStyle = 745;

    CQuickReportPane();
    ~CQuickReportPane() override { DestroyWindow(); }

    BOOL CreateView(CWnd* parent, const Setup& setup) override;
    void RefreshAfterTradeLogin() override { CReportPanel::RefreshAfterTradeLogin(); }

    void SetLayout(ReportLayout layout);
    ReportLayout GetLayout() const { return m_layout.ToLayout(); }
    std::function<void(ReportLayout)> onLayoutChanged; // with the market or the style

    BOOL OnInitDialog() override;

private:
    void RestoreChoices() override;
    void OnMarketChosen() override;
    void OnAccountShown() override;
    ColumnView GetView(ReportKind kind) const override;
    void Arrange(CRect client) override;
    void TakeLayout(ListLayout layout);

    void ApplyFilter(OrderFilter filter);
    void OnStatusButton();
    void OnShowButton();
    void OnToggleStyle();
    DECLARE_MESSAGE_MAP()

    ListLayout m_layout;
    bool m_isOfPage = false; // which stores the market
    bool m_startsWithSummary = false;
    std::optional<int> m_shownMarket;
    CDropDownButton m_statusButton, m_showButton;
    CString m_statusCaption;
};
