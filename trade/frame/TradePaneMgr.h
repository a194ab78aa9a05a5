#pragma once

#include "libs/orders/forms/TradeBar.h"
#include "libs/orders/TradeLayouts.h"
#include "platform/toolkit/docking/PaneManager.h"
#include "trade/frame/HtmlPaneWnd.h"

// The docking pane with the order bar of one trade service.
class CTradePane : public CXTPDockingPane {
public:
    const CString& GetServiceId() const { return m_serviceId; }
    CString GetServiceName() const;
    CQotAppProp* GetAppProp(); // read when it is first asked for; null when the service has no layout

    bool CreateContent(CWnd& site);
    CTradeBar& GetTradeBar() { return m_bar; } // without a window before it is first shown
    CHtmlPaneWnd* GetWebBar()
    {
        return m_webBar.m_hWnd ? &m_webBar : nullptr;
    } // in its place, where the broker says so
    void OpenServiceWebPage() const;

private:
    friend class CTradePaneManager;

    bool CreateWebBar(CWnd& site);
    void FitBar(int width);
    void OnSizeParent(CWnd* parent, CRect rect, void* layout) override;

    CString m_serviceId;
    CTradeBar m_bar;
    CHtmlPaneWnd m_webBar;
    std::unique_ptr<CQotAppProp> m_layout;
    bool m_wasFloating = false;
};

// The trade panes of a main frame: an order bar for each service, one of them active, and the reports.
class CTradePaneManager : public CXTPDockingPaneManager {
public:
    static constexpr int FirstOrderPane = 6600, LastOrderPane = 6619, ReportPane = 6703;

    CTradePaneManager();
    ~CTradePaneManager() override;

    // All hidden. Again for services that have come since.
    void CreatePanes(CWnd& site);
    std::vector<CTradePane*> GetOrderPanes() const;
    CTradePane* GetActivePane() const { return dynamic_cast<CTradePane*>(FindPane(m_activeId)); }
    CTradePane* FindPaneByService(const CString& serviceId) const;
    void ActivatePane(int id); // its service becomes that of the deal manager

    static bool IsPaneShown(const CXTPDockingPane* pane) { return pane && pane->GetContainer(); }
    // One that floated comes back floating, unless it is given another side than its last.
    void ShowOrderBar(XTPDockingPaneDirection side, bool redocks = false);
    void HideOrderBar();
    void ShowReports(XTPDockingPaneDirection side);
    void HideReports();
    int GetReportExtent(bool isAtSide) const;
    void SetReportExtents(CSize extents);

    CXTPDockingPaneBase* OnCreatePane(XTPDockingPaneType type) override;

    std::function<void(CPoint)> onFloatingMenu; // asked for at this point of the screen, on an order bar's caption

private:
    CPoint GetReportCorner() const;
    void NoteReportsMoved(CPoint from); // by the order bar

    int m_activeId = FirstOrderPane;
    std::unique_ptr<class CTradeReportPane> m_reports;
    CSize m_reportExtents; // its width at a side, its height otherwise
};
