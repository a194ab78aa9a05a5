#pragma once

#include "libs/qoUI/ComboBoxes.h"
#include "panes/quote/QuoteListCatalog.h"

class CColorSet;
class CFontRef;

enum QuoteSelectorId : UINT { ID_QUOTE_CATEGORIES = 1275, ID_QUOTE_LISTS = 1276 };

// A box in the caption band of a quote pane, each of whose items stands for a symbol list.
class CQuoteListSelector : public CQOCustomizeComboBox {
public:
    BOOL Create(CWnd* pane, UINT id);
    void ApplyFont(CFontRef& font);
    void ApplyColors(const CColorSet& colors);

    // The same choices again leave an open list as it is.
    void Fill(std::vector<QuoteListChoice> choices, int selected);
    bool IsEmpty() const { return m_choices.empty(); }
    std::optional<CListID> GetChoice() const;

    // Closed, in the pane's client coordinates; empty while hidden.
    CRect GetPlace() const;
    void Place(int left, bool isShown);
    int GetClosedHeight() const;

private:
    void FitDroppedWidth();

    std::vector<QuoteListChoice> m_choices;
};
