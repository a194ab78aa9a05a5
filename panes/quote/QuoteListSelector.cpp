/*
 * Keeps a list id for each name in a selector box, so that the chosen item's index leads back to
 * its list.
 */
#include "panes/quote/QuoteListSelector.h"

namespace {

constexpr int Width = 150;

}

void CQuoteListSelector::Fill(std::vector<QuoteListChoice> choices, int selected)
{
    // Names are copied out before the choices are moved, so both keep the same order.
    std::vector<CString> names;
    for (auto& choice : choices)
        names.push_back(choice.name);
    m_choices = std::move(choices);
    SetItems(std::move(names), selected);
}

std::optional<CListID> CQuoteListSelector::GetChoice() const
{
    auto item = GetCurSel();
    // No selection, or an index beyond the choices, gives no list.
    if (item < 0 || item >= std::ssize(m_choices))
        return {};
    return m_choices[item].id;
}

void CQuoteListSelector::Place(int left, bool isShown)
{
    CPaneSelector::Place(isShown ? CRect(left, 0, left + Width, 1) : CRect());
}
