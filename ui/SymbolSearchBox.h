#pragma once

#include "ui/SymbolBox.h"
#include "ui/SymbolSearch.h"

class CFAPSymbolComboBox;

class CFAPSymbolComboBoxEditCtrl : public CXTPControlComboBoxEditCtrl {
public:
    DECLARE_DYNCREATE(CFAPSymbolComboBoxEditCtrl)

    // Fills the list with recent symbols now and starts a search in the background.
    void StartSearch(const CString& text);
    void SearchChangedText();
    // The text has been entered: it needs no suggestions until the user changes it.
    void EndSearch();

protected:
    void OnSetFocus(CWnd* old);
    void OnKillFocus(CWnd* next);
    void OnTimer(UINT_PTR id);
    void OnLButtonUp(UINT flags, CPoint point);
    LRESULT OnSearchResult(WPARAM, LPARAM result);
    DECLARE_MESSAGE_MAP()

private:
    CFAPSymbolComboBox* GetBox() const;

    CString m_searched; // results for other texts are too late
    bool m_isSearching = false;
};

// A symbol box that also searches all symbols while the user types.
class CFAPSymbolComboBox : public CSymbolComboBox {
public:
    DECLARE_DYNCREATE(CFAPSymbolComboBox)

    // At most 50 of them below the recent ones; more: a last row that leads to the whole search. The hot row stays hot.
    void FillSearchResults(const CSearchResultParam& result);
    CFAPSymbolComboBoxEditCtrl* GetSymbolEdit() const
    {
        return static_cast<CFAPSymbolComboBoxEditCtrl*>(GetEditCtrl());
    }
    // None: those of the user.
    void SetSearchExchanges(std::vector<int> exchanges) { m_searchExchanges = std::move(exchanges); }
    bool HasHotRow() const { return IsDropped() && GetCurSel() >= 0; } // by a key or the mouse
    bool QueueSearch(const CString& text); // false: the text names an exchange that is not allowed here
    void ShowSearchResults(const CSearchResultParam& result);

    void UpdateMatches() override { GetSymbolEdit()->SearchChangedText(); }
    CXTPControlComboBoxEditCtrl* CreateEditControl() override { return new CFAPSymbolComboBoxEditCtrl; }
    void OnEditChanged() override;
    void OnExecute() override;
    void OnSetFocus() override;
    void OnKillFocus() override;
    BOOL OnSetPopup(BOOL open) override;

protected:
    void OfferMatches(const CString& text) override { GetSymbolEdit()->StartSearch(text); }

private:
    std::vector<int> m_searchExchanges;
    bool m_waitsForRows = false; // the list was to open and had none yet
};

// The search box of order tickets and panes: what stands in it counts as entered when the user leaves it.
class CQOSymbolEditComboBox : public CFAPSymbolComboBox {
public:
    DECLARE_DYNCREATE(CQOSymbolEditComboBox)

    void SetTextColor(COLORREF color);
    void SetExecuteOnKillFocus(bool executes) { m_executesOnLeaving = executes; }

    void GetDefaultCharFormat(XTPEDITFORMAT* format) const override;
    void DrawEditText(CDC* dc, CRect rect) override;
    void OnExecute() override;
    void OnSetFocus() override;
    void OnKillFocus() override;

private:
    std::optional<COLORREF> m_textColor;
    bool m_executesOnLeaving = true;
    CString m_executedText; // is not entered a second time
};
