#pragma once

#include "panes/quote/QuoteListCatalog.h"
#include "ui/PaneSelector.h"

enum QuoteSelectorId : UINT { ID_QUOTE_CATEGORIES = 1275, ID_QUOTE_LISTS = 1276 };

// A box in the caption band of a quote pane, each of whose items stands for a symbol list.
class CQuoteListSelector : public CPaneSelector {
public:
    void Fill(std::vector<QuoteListChoice> choices, int selected);
    bool IsEmpty() const { return m_choices.empty(); }
    std::optional<CListID> GetChoice() const;
    void Place(int left, bool isShown);

private:
    std::vector<QuoteListChoice> m_choices;
};
