#pragma once

#include "platform/toolkit/status/StatusBar.h"
#include "platform/toolkit/tabs/TabControl.h"
#include "shell/FrameCommands.h"
#include "shell/IFeatureFrame.h"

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

// Times the notice in the message pane of the bar, its parent. Never seen itself.
class CTextMarquee2 : public CWnd {
public:
    static constexpr UINT WM_NOTICEOVER = 2023;

    void Start();
    void Stop();
    bool IsShown() const { return m_isShown; }

private:
    void OnTimer(UINT_PTR id);

    bool m_isShown = false;

    DECLARE_MESSAGE_MAP()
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
    enum Light : int {
        LightCleared,
        LightLoggedIn,
        LightLoggedOut,
        LightLoggingIn,
        LightConnected,
        LightLost,
        LightConnecting
    };
    static constexpr UINT TabCommand = FirstWorkspace; // plus the tab's id, to the main frame

    BOOL CreateBar(CWnd* parent, int quoteTabs, DWORD style = WS_CHILD | WS_VISIBLE, UINT id = AFX_IDW_STATUS_BAR);

    // Tabs
    int GetItemState(int tabId) const; // its kind; 0: no such tab
    int GetTabId(int index) const; // -1: none
    int GetCurrentTabId() const { return GetTabId(GetCurrentTabIndex()); }
    int GetCurrentTabIndex() const { return m_tabs.GetCurSel(); }
    void SelectTabIndex(int index);
    void SelectTabById(int tabId);
    BOOL SetQuoteTabCaption(int index, const CString& caption);
    BOOL AddReportTab(int salesMode);
    BOOL AddWealthTab(int tabId); // 6 to 8
    BOOL RemoveTab(int tabId);

    // Connections. The text is the pane's new tip.
    void SetLoginState(int state); // a Light of the login
    CString SetConnectState(int state); // a Light of the quotes
    BOOL AddReportConnectionPane();
    CString UpdateReportConnectionPane(int* state = nullptr); // state: 0 no channel, 1 all connected, 2 not all
    void SetClock(long long time = 0); // 0: now

    // Shown in the message pane from time to time
    void SetNoticeInterval(int seconds);
    void SetNoticeText(UINT textId) { m_noticeTextId = textId; }
    BOOL ShowNotice(const CString& text); // FALSE: the bar is hidden
    void HideNotice();
    void CancelNotice(); // it comes again soon

protected:
    void DrawPane(CDC* dc, CXTPStatusBarPane* pane, CRect rect) override;
    void OnTimer(UINT_PTR id);
    void OnSize(UINT type, int width, int height);
    LRESULT OnNoticeOver(WPARAM, LPARAM);
    LRESULT OnSetText(WPARAM, LPARAM text);
    void OnDestroy();
    void OnRButtonDown(UINT flags, CPoint point);
    void OnTabSelected(NMHDR* header, LRESULT* result);
    LRESULT OnIdleUpdate(WPARAM, LPARAM) { return 0; } // no pane is a command, which the frame would grey

private:
    static constexpr int ReportTab = 4;

    void AddIndicatorPane(CXTPStatusBarPane* pane, UINT captionId);
    int GetTextWidth(const char* text) const;
    void FitTabs();
    CString MakeUniqueCaption(int index, const CString& name) const;
    void SelectQuoteTab();
    void RunNotice();
    void StepAnimation();
    void StopAnimation();

    CZoltFlatTabCtrl m_tabs;
    UINT m_noticeTextId = 0;
    int m_noticeSeconds = 600;
    long long m_nextNotice = 0;
    CTextMarquee2 m_notice;
    int m_animationFrame = -1; // -1: at rest

    DECLARE_MESSAGE_MAP()
};
