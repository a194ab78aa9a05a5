/*
 * Spreads a new symbol over the cells of a page as its rule demands. Under one rule it goes to the
 * tabs of every cell; under two others the symbols related to it are looked up and sent to the
 * lists in the cells of higher index. The last underlying is remembered by the address of the
 * page, so Forget has to be called before a page goes, or a new one at the same address would
 * inherit it.
 */
#include "pages/PageRuleMgr.h"

#include "libs/quotes/StockAttr.h"
#include "libs/text/Texts.h"
#include "pages/PageData.h"
#include "pages/pane/PaneFrame.h"
#include "pages/pane/PaneWnd.h"
#include "pages/settings/ModeData.h"
#include "shell/Messages.h"

namespace {

constexpr int ListOfUnderlyings = 0; // PRIndex; the cells of higher ones show what is related
constexpr int RelatedSymbolsAttribute = 16;

// By handle: a pane may close the page when it gets a symbol.
template <class Visit> void ForEachCellWindow(const CPageData& page, Visit visit)
{
    std::vector<HWND> handles;
    for (int i = 0; i < page.GetCellCount(); ++i) {
        if (auto* window = page.GetCell(i)->Window)
            handles.push_back(window->GetSafeHwnd());
    }
    for (auto handle : handles) {
        if (auto* cell = static_cast<CPaneFrame*>(CWnd::FromHandle(handle)))
            visit(*cell);
    }
}

CPaneWnd* GetRelatedList(CPaneFrame& cell)
{
    auto* pane = cell.GetActivePane();
    return cell.GetCellData().PRIndex > ListOfUnderlyings && pane && pane->GetTraits().isSymbolList ? pane : nullptr;
}

}

CPaneWnd* CPageRuleMgr::FindRelatedList(const CPageData& page)
{
    for (int i = 0; i < page.GetCellCount(); ++i) {
        auto* window = page.GetCell(i)->Window;
        // Cells without a window are skipped, so before the windows exist there is no list to
        // find.
        if (auto* list = window ? GetRelatedList(*window) : nullptr)
            return list;
    }
    return nullptr;
}

bool CPageRuleMgr::TakeSymbol(const CPageData& page, const CString& symbol, CPaneWnd* source)
{
    if (IsComRule(&page)) {
        ForEachCellWindow(page,
            [&](CPaneFrame& cell) { cell.GetRelay().ApplySymbolToTabs(symbol, true, source, CPaneData::NoSyncGroup); });
        return true;
    }
    auto* cell = source ? source->GetPaneFrame() : nullptr;
    // Just a symbol from a cell of the underlyings sets the related lists going. In the other
    // cases false leaves it to the sync groups.
    if (!cell || cell->GetCellData().PRIndex != ListOfUnderlyings || !(IsWarrantRule(&page) || IsPreferredRule(&page)))
        return false;
    // "ABC|7" and "ABC" are the same underlying, so the list id is cut off before comparing.
    auto underlying = symbol.SpanExcluding("|");
    // Stores the new underlying and compares the old one in one go. The same one again, even in
    // other letter case, causes no second lookup.
    if (std::exchange(m_underlyings[&page], underlying).CompareNoCase(underlying) != 0)
        ShowRelatedSymbols(page, underlying);
    return true;
}

void CPageRuleMgr::ShowRelatedSymbols(const CPageData& page, const CString& underlying)
{
    CString symbols;
    // The result is not needed: symbols that stay empty lead to the notice in ShowSymbols.
    CStaticKey().GetExtAttrField(underlying, RelatedSymbolsAttribute, "V1", symbols);
    ShowSymbols(page, symbols);
}

void CPageRuleMgr::ShowSymbols(const CPageData& page, const CString& symbols)
{
    const CListID related(ListExplicit, symbols);
    ForEachCellWindow(page, [&](CPaneFrame& cell) {
        auto* pane = GetRelatedList(cell);
        if (!pane)
            return;
        // With nothing found the pane gets the notice but no message, so it is not told of an
        // empty list.
        cell.ShowNotice(symbols.IsEmpty() ? GetString(texts::NothingFound) : CString());
        // Must be sent, not posted: the message carries the address of a local list.
        if (!symbols.IsEmpty())
            pane->SendMessage(WM_PANE_LISTCHANGED, reinterpret_cast<WPARAM>(&related));
    });
}
