#pragma once

#include "platform/toolkit/barcontrols/ControlComboBox.h"
#include "ui/SymbolSearch.h"

// The field on a bar where the user types a code, a part of a name or an id. While he types, the list offers his recent
// symbols at once and those that a search finds a moment later. Enter and a chosen row execute the control.

class CQOSymbolEditComboBox;

class CQOSymbolEditComboBoxEditCtrl : public CXTPControlComboBoxEditCtrl {
public:
    DECLARE_DYNCREATE(CQOSymbolEditComboBoxEditCtrl)

    // Fills the list with recent symbols now and starts a search in the background.
    void StartSearch(const CString& text);
    void SetAllowedExchanges(const CString& exchanges) { m_allowedExchanges = exchanges; } // "TW,HK"; empty: all
    const CString& GetAllowedExchanges() const { return m_allowedExchanges; }

protected:
    void OnSetFocus(CWnd* old);
    void OnKillFocus(CWnd* next);
    void OnTimer(UINT_PTR id);
    void OnLButtonUp(UINT flags, CPoint point);
    LRESULT OnSearchResult(WPARAM, LPARAM result);
    DECLARE_MESSAGE_MAP()

private:
    CQOSymbolEditComboBox* GetBox() const;

    CString m_searched; // results for other texts are too late
    CString m_allowedExchanges;
};

class CQOSymbolEditComboBoxList : public CXTPControlComboBoxList {
public:
    DECLARE_DYNCREATE(CQOSymbolEditComboBoxList)

    BOOL CreateListBox() override;
    BOOL Popup(CXTPControlPopup* control, BOOL selectFirst = FALSE) override;
    int OnHookKeyDown(UINT key, LPARAM lParam) override;
    void SetHighlight(const CString& text) { m_highlight = text; } // drawn bold in the rows

protected:
    BOOL OnChildNotify(UINT message, WPARAM wParam, LPARAM lParam, LRESULT* result) override;
    void OnLButtonUp(UINT flags, CPoint point);
    void OnNcCalcSize(BOOL, RECT* rect);
    UINT OnNcHitTest(CPoint screen);
    void OnNcPaint();
    void OnNcLButtonUp(UINT hitTest, CPoint point);
    void OnSizing(UINT edge, RECT* rect);
    DECLARE_MESSAGE_MAP()

private:
    CString GetRow(int index) const;
    void DrawRow(CDC& dc, CRect rect, const CString& row, bool isSelected);
    int GetMinimumHeight() const;

    CString m_highlight;
};

class CQOSymbolEditComboBox : public CXTPControlComboBox {
public:
    DECLARE_DYNCREATE(CQOSymbolEditComboBox)

    CQOSymbolEditComboBox();

    void SetShowRecent(BOOL show) { m_showsRecent = show; }
    void ShowRecentMatches(const CString& text, const CString& allowedExchanges);
    // At most 50 of them below the recent ones; more: a last row that leads to the whole search.
    void ShowSearchResults(const CSearchResultParam& result, const CString& allowedExchanges);
    CQOSymbolEditComboBoxEditCtrl* GetSymbolEdit() const { return static_cast<CQOSymbolEditComboBoxEditCtrl*>(GetEditCtrl()); }

    // The user chose the last row: the next execution is to open the search.
    bool TakeWantsSearch() { return std::exchange(m_wantsSearch, false); }
    void ChooseRow(int index);

    CXTPControlComboBoxEditCtrl* CreateEditControl() override { return new CQOSymbolEditComboBoxEditCtrl; }
    void OnEditChanged() override;
    void OnClick(BOOL isKeyboard = FALSE, CPoint point = CPoint()) override;
    int OnHookKeyDown(UINT key, LPARAM lParam) override;

    static constexpr const char* SeparatorRow = "-";
    static constexpr const char* MoreRow = ">";

private:
    CQOSymbolEditComboBoxList* GetSymbolList() const { return static_cast<CQOSymbolEditComboBoxList*>(GetList()); }

    BOOL m_showsRecent = TRUE;
    bool m_wantsSearch = false;
};
