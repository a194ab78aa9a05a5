#pragma once

#include "libs/qoUI/IconButton.h"
#include "pages/settings/ModePropertyPage.h"

// One symbol by code and name, with a button to search for another. What the user types is looked up on Enter, when he
// leaves the edit and when the page is checked.
class CSymbolGroup : public CControlGroup {
public:
    struct Ids {
        int edit, search;
    };
    CSymbolGroup(CModePropertyPage& page, Ids ids)
        : CControlGroup(page)
        , m_ids(ids)
    {
    }

    void Exchange(CDataExchange* exchange) override;
    void OnControl(int id, int notification) override;
    bool TakesKey(const MSG& message) override;

    void SetSymbol(const CString& symbol);
    const CString& GetSymbol() const { return m_symbol; } // empty when the user has emptied the edit

private:
    CString GetTypedText() const;
    void TakeTypedText();
    void Search(const CString& text);

    Ids m_ids;
    CQOIconButton m_search;
    CString m_symbol;
    CString m_shownText;
    bool m_isSearching = false;
};
