#pragma once

#include "panes/quote/QuoteListCatalog.h"
#include "panes/quote/QuoteModeData.h"
#include "trade/mini/MiniTradeBaseWnd.h"
#include "trade/mini/MiniTradeQuotePaneWnd.h"

class CXTPControlComboBox;

// One of the user's lists, with a bar to choose and to edit it.
class CMiniTradeUDQuoteWnd : public CMiniTradeBaseWnd {
public:
    DECLARE_DYNCREATE(CMiniTradeUDQuoteWnd)

    CMiniTradeUDQuoteWnd();
    ~CMiniTradeUDQuoteWnd() override;

    CQuoteModeData& GetSettings() { return m_settings; }
    CMiniTradeQuotePaneWnd& GetPane() { return m_pane; }
    void ApplyFontSize(int size) override;
    void FillListBox(); // the lists or their names have changed
    void SelectList(int index);

protected:
    CMiniTradeUDQuoteWnd(int listType, UINT barId);

    void LayOut(CRect area) override { m_pane.MoveWindow(area); }
    int OnCreate(const CREATESTRUCT* create);
    void OnDestroy();
    BOOL OnNotify(WPARAM wParam, LPARAM lParam, LRESULT* result) override;
    LRESULT OnColorsChanged(WPARAM wParam, LPARAM lParam);
    LRESULT OnShowFirstList(WPARAM, LPARAM);
    void OnFontCommand(UINT id);
    void OnEditSymbols() { m_pane.EditList(); }
    void OnEditColumns() { m_pane.EditColumns(); }
    void OnFitColumns();
    DECLARE_MESSAGE_MAP()

private:
    UINT m_barId;
    CQuoteModeData m_settings; // outlives the pane
    CMiniTradeQuotePaneWnd m_pane;
    CXTPControlComboBox* m_listBox = nullptr; // the bar's
    std::vector<QuoteListChoice> m_lists;
};

// The same for the holdings of his accounts.
class CMiniTradeTSQuoteWnd : public CMiniTradeUDQuoteWnd {
public:
    DECLARE_DYNCREATE(CMiniTradeTSQuoteWnd)

    CMiniTradeTSQuoteWnd();
};
