#pragma once

#include "ui/SymbolBoxList.h"

// The field on a bar where the user types a code, a part of a name or an id; its list offers those of his recent
// symbols that match. Enter and a chosen row execute the control.
class CSymbolComboBox : public CXTPControlComboBox {
public:
    DECLARE_DYNCREATE(CSymbolComboBox)

    static constexpr const char* SeparatorRow = "-";
    static constexpr const char* MoreRow = ">";

    CSymbolComboBox();

    void FillRecentMatches(const CString& text);
    virtual void UpdateMatches() { } // when the list may lag behind what is typed
    void SetAllowedExchanges(const CString& exchanges) { m_allowedExchanges = exchanges; } // "TW,HK"; empty: all
    void OfferRecent(bool offers) { m_offersRecent = offers; }

    void ChooseRow(int index);
    // The user chose the row for more: this execution is to open the search.
    bool TakeWantsSearch() { return std::exchange(m_wantsSearch, false); }

    void OnEditChanged() override;
    void OnClick(BOOL isKeyboard = FALSE, CPoint point = CPoint()) override;
    int OnHookKeyDown(UINT key, LPARAM lParam) override;
    void OnKillFocus() override;

protected:
    // Before the list opens.
    virtual void OfferMatches(const CString& text) { FillRecentMatches(text); }
    CSymbolComboBoxList& GetSymbolList() const { return *static_cast<CSymbolComboBoxList*>(GetList()); }

    CString m_allowedExchanges;

private:
    bool m_wantsSearch = false;
    bool m_offersRecent = true;
};

// The same without a list.
class CSymbolEditBox : public CXTPControlEdit {
public:
    DECLARE_DYNCREATE(CSymbolEditBox)

    int OnHookKeyDown(UINT key, LPARAM lParam) override;
    void OnKillFocus() override;
};
