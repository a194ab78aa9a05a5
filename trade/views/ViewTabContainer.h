#pragma once

#include "trade/views/TradePageTabs.h"

// A trade page that holds further pages under tabs of its own. Its view data is their number.
class CViewTabContainer : public CViewBase {
public:
    DECLARE_DYNCREATE(CViewTabContainer)

    CViewTabContainer();

    CTradePageTabs& GetTabs() { return m_tabs; }
    CString GetCurrentCaption() const { return m_tabs.GetCaption(m_tabs.GetCurSel()); }

    void OnInitialUpdate() override;
    void DoPropExchange(CXTPPropExchange* exchange) override;
    void EnableDeal(const char* tsid, BOOL enable) override { m_tabs.EnableDeal(tsid, enable); }
    void ResetQuest() override;

private:
    int OnCreate(CREATESTRUCT* create);
    void OnSize(UINT type, int width, int height);

    CTradePageTabs m_tabs;
    int m_firstTab = -1; // until it is shown

    DECLARE_MESSAGE_MAP()
};
