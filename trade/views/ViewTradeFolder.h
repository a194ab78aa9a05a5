#pragma once

#include "trade/views/QotBucketWnd.h"
#include "trade/views/ViewTitleBase.h"

// The trade page with the order buckets of its main frame, for the market of its group.
class CViewTradeFolder : public CViewStrategyTitleBase {
public:
    DECLARE_DYNCREATE(CViewTradeFolder)

    CViewTradeFolder();

    CQotBucketWnd& GetBuckets() { return m_buckets; }
    void OnInitialUpdate() override;

private:
    void LayOut(CRect area) override { LayoutFooterArea(area, &m_buckets, nullptr, 0); }
    int OnCreate(CREATESTRUCT* create);
    void OnDestroy();
    void OnShowWindow(BOOL isShown, UINT status);
    LRESULT OnTradeAction(WPARAM action, LPARAM payload);

    CQotBucketWnd m_buckets;

    DECLARE_MESSAGE_MAP()
};
