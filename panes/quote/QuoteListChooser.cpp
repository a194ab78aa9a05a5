/*
 * Turns the categories selected in a pane's settings into two boxes, one for the category and one
 * for its lists. FillCategories goes first, because it may bind the settings to another list, and
 * FillLists then reads that binding to find the category whose lists it shows. Both read the
 * symbol lists anew and leave their box as it was while there is no list manager.
 */
#include "panes/quote/QuoteListChooser.h"

#include "libs/symbols/SymbolListMgr.h"
#include "pages/settings/ListCaption.h"
#include "panes/quote/QuoteModeData.h"
#include "services/StockMgr.h"

namespace {

constexpr int SelectorGap = 6;

}

std::vector<QuoteCategory> GetSelectedCategories(const CQuoteModeData& settings)
{
    std::vector<QuoteCategory> categories;
    auto& types = settings.GetGroupTypes();
    auto& groups = settings.GetGroupIDs();
    for (auto index : settings.GetSelectedGroups()) {
        // Types and group ids are parallel arrays; a selected index beyond either one is passed
        // over.
        if (index < types.size() && index < groups.size())
            categories.push_back({ static_cast<int>(types[index]), groups[index] });
    }
    return categories;
}

bool CQuoteListChooser::Create(CWnd& pane)
{
    return m_categories.Create(&pane, ID_QUOTE_CATEGORIES) && m_lists.Create(&pane, ID_QUOTE_LISTS);
}

void CQuoteListChooser::ApplyFont(CFontRef& font)
{
    m_categories.ApplyFont(font);
    m_lists.ApplyFont(font);
}

void CQuoteListChooser::ApplyColors(const CColorSet& colors)
{
    m_categories.ApplyColors(colors);
    m_lists.ApplyColors(colors);
}

// The category box is placed first, since the list box starts from its right edge: an edge at 150
// puts the lists at 156. With no categories the lists start at 0.
int CQuoteListChooser::Place(bool isShown)
{
    auto hasCategories = !m_categories.IsEmpty();
    m_categories.Place(0, isShown && hasCategories);
    m_lists.Place(isShown && hasCategories ? m_categories.GetPlace().right + SelectorGap : 0, isShown);
    return m_lists.GetPlace().right;
}

void CQuoteListChooser::FillCategories(CQuoteModeData& settings)
{
    auto* lists = GetSymbolLists();
    if (!lists)
        return;
    auto& bound = settings.GetBoundListID();
    std::vector<QuoteListChoice> choices;
    std::optional<int> selected;
    m_lacksCategory = false;
    for (auto& category : GetSelectedCategories(settings)) {
        auto name = GetCategoryName(*lists, category);
        auto members = GetListsOfCategory(*lists, category);
        auto isOffered = name && !members.empty();
        // The index is the one that this category gets by the push below. If it has no lists now,
        // -1 still records that the bound list belongs to a selected category, which keeps the
        // settings from being rebound.
        if (category.Holds(bound))
            selected = isOffered ? static_cast<int>(choices.size()) : -1;
        if (isOffered)
            choices.push_back({ members.front().id, *name });
        else
            m_lacksCategory |= category.IsWholeType();
    }
    // No selected category holds the bound list, so the first one offered takes over; value_or(0)
    // below then marks that same item.
    if (!selected && !choices.empty())
        settings.SetListID(choices.front().id);
    m_categories.Fill(std::move(choices), selected.value_or(0));
    m_categories.EnableWindow(!settings.GetLockSymbol() && !settings.GetLockGroup());
}

bool CQuoteListChooser::FillLists(CQuoteModeData& settings)
{
    auto* lists = GetSymbolLists();
    if (!lists)
        return false;
    auto bound = lists->GetShownList(settings.GetBoundListID());
    auto choices = GetListsOfCategory(*lists, QuoteCategory::Of(bound));
    auto found = std::ranges::find(choices, bound, &QuoteListChoice::id);
    // Taken before the push, which may invalidate `found`. With three choices and no match this is
    // 3, the place that the added list gets.
    auto selected = static_cast<int>(found - choices.begin());
    // A list that belongs to no category still has its name shown.
    if (found == choices.end())
        choices.push_back({ bound, GetListCaption(bound) });
    m_lists.Fill(std::move(choices), selected);
    m_lists.EnableWindow(!settings.GetLockSymbol());
    return true;
}

// Goes by the categories in the settings, so one that has no lists at the moment, and is missing
// from the box, still counts. An empty box accepts everything.
bool CQuoteListChooser::Offers(const CQuoteModeData& settings, const CListID& list) const
{
    return m_categories.IsEmpty() || std::ranges::any_of(GetSelectedCategories(settings), [&list](auto& category) {
        return category.Holds(list);
    });
}
