#pragma once

#include "panes/tick/TickChildWnd.h"
#include "panes/tick/TickPlaces.h"

#include <map>

// The children of a tick page: made when they are first asked about, given a window when first shown, and kept.
class CTickChildren {
public:
    using Types = std::array<int, TickPositionCount>; // by position; 0: none
    using ClassFinder = std::function<CRuntimeClass*(int type)>;

    CTickChildren(CWnd& page, ClassFinder findClass)
        : m_page(page)
        , m_findClass(std::move(findClass))
    {
    }

    CTickChildWnd* Get(int type); // null: the program has none
    CTickChildWnd* At(int position) const { return m_shown[position]; }
    bool IsShown(const CWnd* child) const { return child && std::ranges::count(m_shown, child); }
    int GetShownCount() const { return TickPositionCount - static_cast<int>(std::ranges::count(m_shown, nullptr)); }

    // Those that are shown already stay; they hear of a new symbol, the others find it when they appear.
    void Show(const Types& types, bool isNewSymbol);
    void DestroyWindows();

    void ForEachShown(auto visit) const
    {
        for (auto* child : Shown(m_shown)) {
            if (child)
                visit(*child);
        }
    }
    void ForEachWindow(auto visit) const
    {
        for (auto& [type, child] : m_all) {
            if (child && child->GetSafeHwnd())
                visit(*child);
        }
    }

private:
    using Shown = std::array<CTickChildWnd*, TickPositionCount>;

    CWnd& m_page;
    ClassFinder m_findClass;
    std::map<int, std::unique_ptr<CTickChildWnd>> m_all;
    Shown m_shown {};
};

// The child types that the configuration gives to such a symbol.
std::vector<int> GetConfiguredChildTypes(int symbolType, int subType);

// The tabs for a symbol.
struct OfferedTypes {
    std::vector<int> types;
    bool isFallback = false; // nothing that was asked for fits

    bool Has(int type) const { return std::ranges::count(types, type) != 0; }
    // What the switchable position shows when that type is the chosen one.
    int ResolveChildType(int type, int layout, const CStockKey* key) const;
};
OfferedTypes BuildTypeList(const CTickModeData& settings, CStockKey* key, const std::function<bool(int)>& isSupported);
