/*
 * Turns layout texts in XML into records of groups and view sets that are looked up by id.
 * ReadLayout finds the root, ReadText and ReadNumber fetch the values, and the constructor of a
 * group collects its views as XML for others to build. View sets are loaded once and then kept,
 * while a group can be loaded again at any time, which ends the pointers that FindGroup gave for
 * it.
 */
#include "pages/TradeLayoutMgr.h"

#include "libs/files/AttrSet.h"

namespace {

constexpr int TradeBookGroup = 513; // its last view is that of sub-brokerage
constexpr int SubBrokerage = 0x10;
constexpr int MostViews = 256;
constexpr const char* NoDescription = "Unkown";
constexpr const char* LocationNames[CTradeGroupItem::LocationKindCount]
    = { "QueryView", "MatchView", "OrderBucket", "OrderView", "TrackView", "PreOrderView" };

// Layouts that are not compact hold their values as elements.
CString ReadText(const XmlNode& element, const char* name, const char* missing = "")
{
    auto child = element.GetFirstChild(name);
    // The child's text is the fallback for the attribute. A child that is there but empty gives an
    // empty text, not `missing`.
    return element.GetAttribute(name, child ? child.GetText() : CString(missing));
}

int ReadNumber(const XmlNode& element, const char* name, int missing = 0)
{
    int number = 0;
    return attr_text::Read(ReadText(element, name), number) ? number : missing;
}

XmlNode ReadLayout(const CString& xml)
{
    XmlDocument document;
    // An empty node stands for a text that can't be parsed as well as for one with another root.
    return document.LoadText(xml) ? document.SelectNode("/KVConfig") : XmlNode();
}

template <class Item> const Item* Find(const std::map<int, Item>& items, int id)
{
    auto found = items.find(id);
    return found == items.end() ? nullptr : &found->second;
}

}

// ---- A group ------------------------------------------------------------------------------------------------------

CTradeGroupItem::CTradeGroupItem(const XmlNode& element, int supportTrade)
    : ID(ReadNumber(element, "ID"))
    , HtmlMode(ReadNumber(element, "HtmlMode") == 1)
    , PreCreate(ReadNumber(element, "PreCreate") == 1)
    , InitView(ReadNumber(element, "InitView", -1))
{
    for (std::size_t kind = 0; kind < m_locations.size(); ++kind) {
        // x is the group and y the view. A place that can't be read leaves both at -1.
        if (POINT place {}; attr_text::Read(ReadText(element, LocationNames[kind]), place))
            m_locations[kind] = { place.x, place.y };
    }
    // Bounds what a wrong count can cost: -3 gives no views, 1000 gives 256.
    int count = std::clamp(ReadNumber(element, "ViewCount"), 0, MostViews);
    // Drops the last view when the account's kinds lack the bit 0x10. With a count of 5,
    // supportTrade 0x03 leaves 4 views, while 0x13 and 0 leave 5. A count of 0 becomes -1, and the
    // loop then adds nothing.
    if (ID == TradeBookGroup && supportTrade != 0 && !(supportTrade & SubBrokerage))
        --count;
    for (int index = 0; index < count; ++index) {
        // The names count from View-0. Each index gets an entry, even at a gap, so an index here
        // means the same view as in the layout.
        auto view = element.GetFirstChild(FormatText("View-%d", index).c_str());
        m_views.push_back({ view.GetXml(), ReadText(view, "Description", NoDescription) });
    }
}

const CTradeGroupItem::View* CTradeGroupItem::FindView(int index) const
{
    return index >= 0 && index < GetViewCount() ? &m_views[index] : nullptr;
}

CString CTradeGroupItem::GetViewXml(int index) const
{
    return FindView(index) ? FindView(index)->xml : CString();
}

CString CTradeGroupItem::GetViewDescription(int index) const
{
    return FindView(index) ? FindView(index)->description : CString(NoDescription);
}

CTradeGroupItem::ViewLocation CTradeGroupItem::GetViewLocation(int kind) const
{
    return kind >= 0 && kind < LocationKindCount ? m_locations[kind] : ViewLocation();
}

// ---- The view sets ------------------------------------------------------------------------------------------------

bool CTradeViewSetMgr::LoadFromXml(const CString& xml)
{
    if (m_isLoaded)
        return true;
    auto root = ReadLayout(xml);
    for (auto& element : root.GetChildren("TradeViewSet")) {
        CTradeViewSetItem set { ReadNumber(element, "ID", -1), ReadNumber(element, "TradeBar") != 0,
            ReadNumber(element, "TradeBarType"), ReadText(element, "TradeBarLayout"), {} };
        // No supportTrade is passed, so a group inside a set keeps its last view whatever the
        // account can do.
        if (auto group = element.GetFirstChild("GroupDoc"))
            set.Group.emplace(group);
        // The last set with an id wins; sets without one share -1.
        m_sets[set.ID] = set;
    }
    return m_isLoaded = static_cast<bool>(root);
}

const CTradeViewSetItem* CTradeViewSetMgr::FindSet(int id) const
{
    return Find(m_sets, id);
}

// ---- The store ----------------------------------------------------------------------------------------------------

const CTradeGroupItem* CTradeLayoutMgr::FindGroup(int id) const
{
    return Find(m_groups, id);
}

bool CTradeLayoutMgr::ReloadGroup(const XmlNode& node, int id, int supportTrade)
{
    if (!node)
        return false;
    // Erased before the search, so that a node without this group leaves no outdated one behind.
    m_groups.erase(id);
    for (auto& element : node.SelectNodes(".//GroupDoc")) {
        if (ReadNumber(element, "ID") == id)
            m_groups.insert_or_assign(id, CTradeGroupItem(element, supportTrade));
    }
    return m_groups.contains(id);
}

bool CTradeLayoutMgr::LoadGroupXml(const CString& xml, int id, int supportTrade)
{
    return ReloadGroup(ReadLayout(xml), id, supportTrade);
}

CTradeLayoutMgr& GetTradeLayoutMgr()
{
    static CTradeLayoutMgr layouts;
    return layouts;
}
