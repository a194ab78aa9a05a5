#pragma once

#include "platform/afx.h"
#include "platform/xml/dom.h"

#include <array>
#include <map>
#include <optional>

// How the trade service wants its views arranged. All texts have the root "KVConfig". Loading replaces records, so
// whoever keeps one copies it.

// A group of trade views, shown as tabs: an element "GroupDoc".
class CTradeGroupItem {
public:
    enum LocationKind { QueryView, MatchView, OrderBucket, OrderView, TrackView, PreOrderView, LocationKindCount };
    struct ViewLocation {
        int group = -1;
        int view = -1;
        bool operator==(const ViewLocation&) const = default;
    };

    // `supportTrade`: the account's kinds of trading, 0 when they don't matter.
    explicit CTradeGroupItem(const XmlNode& element, int supportTrade = 0);

    int GetViewCount() const { return static_cast<int>(m_views.size()); }
    CString GetViewXml(int index) const; // empty when there is none
    CString GetViewDescription(int index) const; // the text of its tab
    ViewLocation GetViewLocation(int kind) const; // where this group sends for a view of that kind

    int ID = 0;
    bool HtmlMode = false; // one view, without tabs
    bool PreCreate = false; // all views are made at once
    int InitView = -1;

private:
    struct View {
        CString xml;
        CString description;
    };
    const View* FindView(int index) const;

    std::vector<View> m_views;
    std::array<ViewLocation, LocationKindCount> m_locations;
};

// What a page shows of the trade side: a group, perhaps below an order bar.
struct CTradeViewSetItem {
    int ID = -1;
    bool TradeBar = false;
    int TradeBarType = 0;
    CString TradeBarLayout; // a class name
    std::optional<CTradeGroupItem> Group;
};

class CTradeViewSetMgr {
public:
    bool IsLoaded() const { return m_isLoaded; }
    bool LoadFromXml(const CString& xml); // only the first text that can be read counts
    void Reset() { *this = {}; } // for another trade service
    const CTradeViewSetItem* FindSet(int id) const;

private:
    std::map<int, CTradeViewSetItem> m_sets;
    bool m_isLoaded = false;
};

class CTradeLayoutMgr {
public:
    const CTradeGroupItem* FindGroup(int id) const;
    // From the groups at any depth below `node`. False: it has none of that id, and neither has the store now.
    bool ReloadGroup(const XmlNode& node, int id, int supportTrade = 0);
    bool LoadGroupXml(const CString& xml, int id, int supportTrade); // a text that can't be read changes nothing
    CTradeViewSetMgr& GetViewSets() { return m_viewSets; }

private:
    std::map<int, CTradeGroupItem> m_groups;
    CTradeViewSetMgr m_viewSets;
};

CTradeLayoutMgr& GetTradeLayoutMgr();
