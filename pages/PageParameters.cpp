/*
 * Takes the query of a page address apart and applies it to a page set. Parse cuts the marked
 * parts out one by one, and what is left is the text for the panes. ApplyTo first chooses the
 * page, then the tab in its active cell, and then hands out the text or the carried symbol, since
 * the choice of tab decides who gets the text.
 */
#include "pages/PageParameters.h"

#include "pages/PageData.h"
#include "pages/pane/MultiPaneDataSet.h"
#include "pages/settings/AddressedSettings.h"
#include "pages/settings/ModeData.h"

namespace {

// Cuts the first `mark` out that stands at the start or behind "&" or ";"; what follows it up to the next of these.
std::optional<CString> TakeMarked(CString& query, const char* mark)
{
    for (int at = query.Find(mark); at >= 0; at = query.Find(mark, at + 1)) {
        // A mark in the middle of a word is passed over, such as "PG," in "XPG,".
        if (at > 0 && query[at - 1] != '&' && query[at - 1] != ';')
            continue;
        auto whole = query.Mid(at).SpanExcluding("&;");
        // The separator in front goes too: "A;PG,B;x" becomes "A;x". At the very start there is
        // none, hence the lower bound of 0.
        query = query.Left(std::max(0, at - 1)) + query.Mid(at + whole.GetLength());
        return whole.Mid(CString(mark).GetLength());
    }
    return {};
}

std::optional<int> TakeNumber(CString& query, const char* mark)
{
    auto value = TakeMarked(query, mark);
    // A mark without a number behind it counts as 0, which differs from a missing mark.
    return value ? std::optional(atoi(*value)) : std::nullopt;
}

// As the user has locked it. Delivered pages get theirs from their addresses.
bool KeepsItsList(const CMultiPageData& pages, const CPaneData& tab)
{
    auto* settings = tab.GetCurrentModeData();
    bool showsList = tab.GetModeNo() == ModeQuote || tab.GetModeNo() == ModeMultiChart;
    return showsList && !pages.System && settings && settings->GetLockSymbol();
}

// A list is not carried over: the page was opened for its own.
void CarrySymbol(const CPaneData& tab, const CString& symbol)
{
    auto* settings = tab.GetCurrentModeData();
    if (settings && !settings->GetLockSymbol() && !settings->UseUserSymbol)
        settings->SetActiveSymbol(symbol, FALSE, FALSE);
}

}

CString WithoutPageReference(const CString& address)
{
    // "a?;PG,B" becomes "a": all behind the mark goes, and so does a question mark that no longer
    // has a query.
    int reference = address.Find(";PG,");
    return reference < 0 ? address : address.Left(reference).TrimRight('?');
}

PageParameters PageParameters::Parse(const CString& query)
{
    PageParameters parameters { .paneText = query };
    auto& text = parameters.paneText;
    // The list id is cut off, so "PG,ABC|5" carries "ABC".
    parameters.carriedSymbol = TakeMarked(text, "PG,").value_or("").SpanExcluding("|");
    parameters.page = TakeNumber(text, "PageTab=");
    parameters.tab = TakeNumber(text, "PaneTab=");
    if (auto type = TakeNumber(text, "SyncType="))
        parameters.syncsPages = *type != 0;
    // Cut out and dropped, so that it does not reach the panes as part of their text.
    TakeMarked(text, "FitMonitor");
    return parameters;
}

void PageParameters::ApplyTo(CMultiPageData& pages) const
{
    // A page number that does not exist leaves the active page as it is.
    if (page && pages.GetPage(*page))
        pages.SetActiveIndex(*page);
    auto* shownPage = pages.GetActivePage();
    auto* cell = shownPage ? shownPage->GetCell(shownPage->GetActiveCell()) : nullptr;
    if (cell && tab && cell->GetTab(*tab))
        cell->Active = *tab;
    auto* shown = cell ? cell->GetActiveTab() : nullptr;
    std::vector<CPaneData*> tabs;
    for (int i = 0; i < pages.GetPageCount(); ++i)
        std::ranges::copy(pages.GetPage(i)->GetTabs(), std::back_inserter(tabs));
    // One tab that claims the text for the shown tab is enough to keep it from the tabs behind.
    bool isForShownTab = std::ranges::any_of(tabs, [&](auto* record) {
        auto* settings = dynamic_cast<IAddressedSettings*>(record->GetCurrentModeData());
        return settings && settings->IsForShownTab(paneText);
    });
    auto cannotShow = [&](auto* record) {
        auto* settings = record->GetCurrentModeData();
        return settings && !settings->CanShow(paneText);
    };
    // If the settings of even one tab cannot show the text, no tab gets anything, not even the
    // carried symbol. The chosen page and tab still hold.
    if (!paneText.IsEmpty() && std::ranges::any_of(tabs, cannotShow))
        tabs.clear();
    for (auto* record : tabs) {
        bool isMeant = record == shown || !isForShownTab;
        // On a delivered page, tabs that the text is not meant for fall through to the carried
        // symbol.
        if (!paneText.IsEmpty() && isMeant && !KeepsItsList(pages, *record))
            record->ApplyParamToCurrent(paneText, true);
        else if (pages.System && !carriedSymbol.IsEmpty()) // the user's own have theirs
            CarrySymbol(*record, carriedSymbol);
    }
    // Without the mark the page set keeps its own setting; "SyncType=0" switches it off.
    if (syncsPages)
        pages.SyncSymbol = *syncsPages;
}
