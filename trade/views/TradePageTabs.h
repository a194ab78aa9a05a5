#pragma once

#include "libs/controls/MainTab.h"
#include "libs/orders/forms/ViewBase.h"
#include "pages/TradeLayoutMgr.h"
#include "trade/views/TradeLayoutOwner.h"

// The pages of a group, one for each tab. A page is made when its tab is first shown, by the name of its class; the tab
// of a class that the program lacks keeps its index and is never seen.
class CTradePageTabs : public CQotMainTab {
public:
    DECLARE_DYNAMIC(CTradePageTabs)

    std::function<void()> onPageShown;

    using CQotMainTab::Create;
    BOOL Create(CWnd& holder, UINT id);

    void SetPlace(const TradePlace& place) { m_place = place; } // its pages stand in it
    // With a state, pages come back as they were left, and Clear writes them there.
    void Fill(const CTradeGroupItem& group, CQotViewInterface* host, std::shared_ptr<TradeGroupState> state = {});
    // Single pages, after Clear. `xml` describes the page as a group does.
    void SetHost(CQotViewInterface* host) { m_host = host; }
    void InsertPage(int index, const CString& caption, const CString& xml);
    void RemovePage(int index); // shows a neighbour
    void MovePage(int from, int to);
    void Clear();
    void SaveState();
    void Place(CRect area);

    bool HasPage(int index) const;
    CViewBase* GetPage(int index) const; // null before it is made
    CViewBase* GetShownPage() const { return GetPage(GetCurSel()); }
    CString GetCaption(int index) const;

    bool Select(int index); // false: no such page
    void SelectOrFirst(int index);
    void SelectNext(int step);
    void ActivateShownPage();
    void EnableDeal(const char* tsid, BOOL enable);

    static bool CanShow(const XmlNode& view);

protected:
    void OnSelectionChanged(CXTPTabManagerItem* previous) override;
    virtual void OnPageCreated(int index, CViewBase& page) { }
    virtual CString GetPageName(int index) const; // which it keeps

private:
    CViewBase* CreatePage(int index);

    TradePlace m_place { {}, {} };
    std::vector<CString> m_descriptions;
    CQotViewInterface* m_host = nullptr;
    std::shared_ptr<TradeGroupState> m_state;
    int m_activeTab = -1;
    bool m_hasStrip = true;
    CRect m_area;
};
