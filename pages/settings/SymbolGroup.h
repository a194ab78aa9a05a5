#pragma once

#include "libs/controls/IconButton.h"
#include "libs/controls/ToolTip.h"
#include "pages/settings/ModePropertyPage.h"

// One symbol by code and name, with a button to search for another. What the user types is looked up on Enter, when he
// leaves the edit and when the dialog is checked.
class CSymbolField {
public:
    struct Ids {
        int edit, search;
    };
    CSymbolField(CWnd& dialog, Ids ids)
        : m_dialog(dialog)
        , m_ids(ids)
    {
    }

    void Bind(CDataExchange* exchange);
    void OnControl(int id, int notification);
    bool TakesKey(const MSG& message);
    bool TakeTypedText(); // false: it named no symbol, and the old one shows again
    void Require(CDataExchange* exchange); // asks for a symbol where there is none; ends the exchange without one

    void SetSymbol(const CString& symbol);
    const CString& GetSymbol() const { return m_symbol; } // empty when the user has emptied the edit

private:
    CString GetTypedText() const;
    bool IsFocusOnOtherField() const;
    bool Search(const CString& text);

    CWnd& m_dialog;
    Ids m_ids;
    CQOIconButton m_search;
    CQOToolTip m_tip;
    CString m_symbol;
    CString m_shownText;
    bool m_isSearching = false;
};

// The same on a page of settings.
class CSymbolGroup : public CControlGroup, public CSymbolField {
public:
    CSymbolGroup(CModePropertyPage& page, Ids ids)
        : CControlGroup(page)
        , CSymbolField(page, ids)
    {
    }

    void Exchange(CDataExchange* exchange) override;
    void OnControl(int id, int notification) override { CSymbolField::OnControl(id, notification); }
    bool TakesKey(const MSG& message) override { return CSymbolField::TakesKey(message); }
};
