#pragma once

#include "panes/quote/QuoteListSelector.h"

class CQuoteModeData;

// Where the user chooses a list: a box with the categories that he switches between, and one with the lists of the
// category on show.
class CQuoteListChooser {
public:
    bool Create(CWnd& pane);
    void ApplyFont(CFontRef& font);
    void ApplyColors(const CColorSet& colors);
    int Place(bool isShown); // from the pane's left edge to the place that it returns
    int GetHeight() const { return m_lists.GetClosedHeight(); }

    // Both whenever the settings or the lists have changed. Without its category, the settings take the first one's
    // list.
    void FillCategories(CQuoteModeData& settings);
    bool FillLists(CQuoteModeData& settings);

    std::optional<CListID> GetChosenCategory() const { return m_categories.GetChoice(); } // its first list
    std::optional<CListID> GetChosenList() const { return m_lists.GetChoice(); }
    bool Offers(const CQuoteModeData& settings, const CListID& list) const;
    bool LacksCategory() const { return m_lacksCategory; } // one of them has no lists at the moment

private:
    CQuoteListSelector m_categories;
    CQuoteListSelector m_lists;
    bool m_lacksCategory = false;
};

std::vector<QuoteCategory> GetSelectedCategories(const CQuoteModeData& settings);
