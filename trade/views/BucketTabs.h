#pragma once

#include "trade/views/BucketOrderMgr.h"
#include "trade/views/TradePageTabs.h"
#include "ui/DropDownButton.h"

// A tab for each order bucket of a group. The button at their left drops the menu of the buckets.
class CBuketTabControl : public CTradePageTabs {
public:
    DECLARE_DYNAMIC(CBuketTabControl)

    CBuketTabControl();

    void SetMenu(CMenu* menu) { m_menu = menu; } // which stays the caller's
    void SetCommandTarget(CWnd* target) { m_target = target; }

    void InsertBucket(int index, const CBucketTabItem& bucket, const CString& pageXml);
    void RemoveBucket(int index);
    void ClearBuckets();
    void FollowOrder(const std::vector<CBucketTabItem*>& buckets);
    int FindBucket(const CString& key) const; // -1: it has no tab
    CString GetBucketKey(int index) const;

private:
    void OnPageCreated(int index, CViewBase& page) override;
    CString GetPageName(int index) const override { return GetBucketKey(index); }

    int OnCreate(CREATESTRUCT* create);
    void OnSize(UINT type, int width, int height);
    void OnRButtonDown(UINT flags, CPoint point);
    void OnMenuButton();

    std::vector<CString> m_keys;
    CDropDownButton m_menuButton;
    CMenu* m_menu = nullptr;
    CWnd* m_target = nullptr;

    DECLARE_MESSAGE_MAP()
};
