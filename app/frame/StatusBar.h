#pragma once

#include "platform/toolkit/status/StatusBar.h"
#include "platform/toolkit/tabs/TabControl.h"

// What a tab of the main frame leads to; kind 0 can't be chosen.
enum WorkKind : int {
    WorkNone = 0,
    WorkQuotes = 1,
    WorkReports = 2,
    WorkTrade = 3,
    WorkWealth = 4, // to 6
};

// The mode tabs at the left of the status bar.
class CZoltFlatTabCtrl : public CXTPTabControl {
public:
    DECLARE_DYNCREATE(CZoltFlatTabCtrl)

    struct Item_Property {
        int id = 0;
        int kind = WorkNone;
    };

    CZoltFlatTabCtrl();

    void InsertTab(int index, const char* caption, Item_Property property);
    void DeleteItem(int index) override;
    const Item_Property* GetProperty(int index) const; // null outside
    int FindTab(int id) const; // index; -1: none

protected:
    BOOL OnBeforeItemClick(CXTPTabManagerItem* item) override;

private:
    std::vector<Item_Property> m_properties;
};

// A line of one channel of order reports.
struct ReportChannel {
    CString name;
    CString address;
    int port = 0;
    bool isConnected = false;
};

// The status bar of a main frame: mode tabs, messages, connections and the clock.
class CQOStatusBar : public CXTPStatusBar {
public:
    DECLARE_DYNCREATE(CQOStatusBar)

    enum PaneId : UINT {
        TabsPane = 5061,
        ConnectionPane = 5065,
        ClockPane = 5066,
        LoginPane = 5075,
        ReportPane = 5076,
    };
    static constexpr UINT TabCommand = 9450; // plus the tab's id, to the main frame

    BOOL CreateBar(CWnd* parent, int quoteTabs, DWORD style = WS_CHILD | WS_VISIBLE, UINT id = AFX_IDW_STATUS_BAR);

    // Tabs
    int GetItemState(int tabId) const; // its kind; 0: no such tab
    int GetCurrentTabId() const; // -1: none
    int GetCurrentTabIndex() const { return m_tabs.GetCurSel(); }
    void SelectTabIndex(int index);
    void SelectTabById(int tabId);
    int GetTradeTabId() const;
    void SetTabVisible(int index, BOOL visible);
    BOOL SetQuoteTabCaption(int index, const CString& caption);
    BOOL AddReportTab(int salesMode);
    BOOL RemoveReportTab(int salesMode) { return salesMode && RemoveTab(ReportTab); }
    BOOL AddWealthTab(int tabId); // 6 to 8
    BOOL RemoveTab(int tabId);

    // Connections. The text is the pane's new tip.
    void SetLoginState(int state); // 1 logged in, 2 logged out, 3 logging in
    CString SetConnectState(int state); // 0 none, 4 connected, 5 lost, 6 connecting
    BOOL AddReportConnectionPane();
    CString UpdateReportConnectionPane(const std::vector<ReportChannel>& channels, int* state = nullptr);
    void SetClock(long long time = 0); // 0: now

    // Shown in the message pane from time to time
    void SetNoticeInterval(int seconds);
    void SetNoticeText(UINT textId) { m_noticeTextId = textId; }
    void CancelNotice();

protected:
    void OnTimer(UINT_PTR id);
    void OnDestroy();
    void OnRButtonDown(UINT flags, CPoint point);
    void OnTabSelected(NMHDR* header, LRESULT* result);
    void OnUpdatePane(CCmdUI* command) { command->Enable(); }

private:
    static constexpr int ReportTab = 4;

    void AddIndicatorPane(CXTPStatusBarPane* pane, UINT captionId);
    int GetTextWidth(const char* text) const;
    void FitTabs();
    void SelectQuoteTab();
    void RunNotice();
    void StopAnimation();

    CZoltFlatTabCtrl m_tabs;
    UINT m_noticeTextId = 0;
    int m_noticeSeconds = 600;
    long long m_nextNotice = 0;
    long long m_noticeEnd = 0; // 0: none is shown
    int m_animationFrame = -1; // -1: at rest

    DECLARE_MESSAGE_MAP()
};
