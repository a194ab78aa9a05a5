#pragma once

#include "libs/controls/MainTab.h"
#include "libs/orders/forms/ViewBase.h"
#include "pages/TradeLayoutMgr.h"

class PlaceMemory;

// The pages of a group, one for each tab. A page is made when its tab is first shown, by the name of its class; the tab
// of a class that the program lacks keeps its index and is never seen.
class CTradePageTabs : public CQotMainTab {
public:
    DECLARE_DYNAMIC(CTradePageTabs)

    std::function<void()> onPageShown;

    using CQotMainTab::Create;
    BOOL Create(CWnd& holder, UINT id);

    void SetPlace(const TradePlace& place) { m_place = place; } // its pages stand in it
    // With `comesBack`, the user finds the pages as he left them in this place.
    void Fill(const CTradeGroupItem& group, CQotViewInterface* host, bool comesBack = false);
    int GetLastTab() const; // -1: he wasn't here yet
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
    PlaceMemory* FindMemory() const; // null: the pages don't come back, or were those of the last user

    TradePlace m_place;
    std::vector<CString> m_descriptions;
    CQotViewInterface* m_host = nullptr;
    bool m_comesBack = false;
    CString m_service, m_user; // for whom they were made
    int m_activeTab = -1;
    bool m_hasStrip = true;
    CRect m_area;
};
