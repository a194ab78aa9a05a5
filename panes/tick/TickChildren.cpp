/*
 * Makes tick children on demand, moves the page from one set of shown children to another, and
 * works out which tabs a symbol gets. Get keeps what it made in m_all, so a child outlives being
 * hidden, and m_shown merely points into that map. BuildTypeList filters the types from the
 * settings, or else from the configuration, by symbol; ResolveChildType then turns the chosen type
 * into the one to show.
 */
#include "panes/tick/TickChildren.h"

#include "libs/files/AttrSet.h"
#include "libs/market/Exchanges.h"
#include "libs/quotes/ExchAuth.h"
#include "libs/quotes/StockKey.h"
#include "pages/XmlConfigMgr.h"
#include "panes/tick/TickModeData.h"
#include "services/StockMgr.h"
#include "shell/AppValues.h"

namespace {

constexpr int RelatedFuturesAttribute = 21;

bool SuitsSymbol(int type, CStockKey& key)
{
    if (CString futures; type == ChildRelatedFutures)
        return key.GetExtAttrField(RelatedFuturesAttribute, "V1", futures) && !futures.IsEmpty();
    // This one depends on the user's features alone, whatever the symbol is.
    if (type == ChildMajorDetail)
        return AppValues().GetFeatures(true).Find("@BS@") >= 0;
    return !IsDelayedHongKongStock(&key) || (IsTypeAllowedDelayed(type) && type != ChildHongKong);
}

bool IsKnownToHub(const CStockKey& key)
{
    CString id;
    key.GetID(id);
    int isEntitled = 0;
    return GetSymbolHub() && GetSymbolHub()->LookUpSymbolClass(id, &isEntitled);
}

}

CTickChildWnd* CTickChildren::Get(int type)
{
    // The entry is made even when no class is found, so such a type is looked up once and answers
    // null from then on.
    auto [entry, isNew] = m_all.try_emplace(type);
    auto& child = entry->second;
    if (auto* kind = isNew ? m_findClass(type) : nullptr; kind && kind->IsDerivedFrom(RUNTIME_CLASS(CTickChildWnd))) {
        child.reset(static_cast<CTickChildWnd*>(kind->CreateObject()));
        child->SetParentPane(&m_page);
        child->SetChildType(type);
    }
    return child.get();
}

void CTickChildren::Show(const Types& types, bool isNewSymbol)
{
    Shown next {};
    for (std::size_t position = 0; position < next.size(); ++position) {
        auto* child = types[position] ? Get(types[position]) : nullptr;
        // A type given twice keeps its first position: { 3, 3 } leaves the second null, since one
        // window can't stand in two places.
        next[position] = std::ranges::count(next, child) ? nullptr : child;
    }
    // Emptied before any child hears of it, so IsShown is already false for those that are being
    // hidden.
    auto before = std::exchange(m_shown, {});
    for (auto* child : before) {
        if (child && !std::ranges::count(next, child))
            child->ShowChild(false);
    }
    for (std::size_t position = 0; position < next.size(); ++position) {
        auto* child = next[position];
        // CreateChild adds 1 to the index, which makes the control id equal to the type. On
        // failure the position stays null.
        if (!child || !child->CreateChild(&m_page, child->GetChildType() - 1))
            continue;
        m_shown[position] = child;
        if (!std::ranges::count(before, child))
            child->ShowChild(true);
        else if (isNewSymbol)
            child->ChangeSymbol();
    }
}

void CTickChildren::DestroyWindows()
{
    Show({}, false);
    ForEachWindow([](CTickChildWnd& child) { child.DestroyWindow(); });
}

std::vector<int> GetConfiguredChildTypes(int symbolType, int subType)
{
    std::vector<int> types;
    if (auto* configuration = GetXmlConfigMgr()) {
        auto modes = configuration->GetTickModeMgr();
        CString text;
        attr_text::Read(modes.GetModeList(symbolType, subType, text) ? text : modes.GetDefaultModeList(), types);
    }
    return types;
}

OfferedTypes BuildTypeList(const CTickModeData& settings, CStockKey* key, const std::function<bool(int)>& isSupported)
{
    if (!key)
        return {};
    int layout = settings.GetLayout(); // zooming leaves the tabs as they are
    std::vector<int> wanted(settings.GetRotateList().begin(), settings.GetRotateList().end());
    if (wanted.empty())
        wanted = GetConfiguredChildTypes(key->GetSymbolType(), key->GetSubType());
    std::erase_if(wanted, [&](int type) { return IsFixedLayoutType(type, layout); });
    if (wanted.empty())
        wanted = { GetDefaultSwitchType(layout) };
    // A symbol that the hub doesn't know, or a missing hub, drops all wanted tabs and leads to the
    // fallback below.
    if (!IsKnownToHub(*key))
        wanted.clear();

    OfferedTypes offered;
    for (int type : wanted) {
        if (!offered.Has(type) && SuitsSymbol(type, *key) && isSupported(type))
            offered.types.push_back(type);
    }
    if (!offered.types.empty())
        return offered;
    int fallback = GetDefaultSwitchType(layout);
    if (fallback == ChildTrades && !CDirectoryExchAuthUtil::IsRT(key->GetExchID()))
        fallback = ChildQuickView;
    return { isSupported(fallback) ? std::vector { fallback } : std::vector<int>(), true };
}

int OfferedTypes::ResolveChildType(int type, int layout, const CStockKey* key) const
{
    // Asked before Has, because the fallback type itself may be in the list and would otherwise
    // win.
    if (isFallback && layout == LayoutSingle && IsDelayedHongKongStock(key))
        return ChildQuickView;
    if (Has(type))
        return type;
    // A type that isn't offered gives way to the first tab, and that one still has to pass the
    // test for delayed data.
    type = types.empty() ? GetDefaultSwitchType(layout) : types.front();
    bool isDelayed = key && key->GetExchID() == market::ExchangeHongKong
        && !CDirectoryExchAuthUtil::IsRT(market::ExchangeHongKong);
    return isDelayed && !IsTypeAllowedDelayed(type) ? ChildQuickView : type;
}
