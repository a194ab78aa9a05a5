#pragma once

#include "panes/tick/chart/TickChartWnd.h"
#include "panes/tick/TabContainerWnd.h"
#include "panes/tick/TickHostKey.h"
#include "panes/tick/TickModeData.h"
#include "trade/mini/MiniQuoteSearchWnd.h"
#include "trade/mini/MiniTradeBaseWnd.h"

class CFAPSymbolComboBox;
class COrder;

// The intraday chart without what only a page has room for.
class CMQTickChartWnd : public CTickChartWnd {
public:
    DECLARE_DYNCREATE(CMQTickChartWnd)

protected:
    TickChartOptions GetChartOptions(CTickModeData& settings, CStockKey& key) const override;
};

// One symbol in the children of a tick page, without a page. In the mini trade window it follows the order forms, and
// they follow it, while the user wants that.
class CMiniTradeQuoteWnd : public CMiniTradeBaseWnd, public LoneTickHost, public IOrderFormHost {
public:
    DECLARE_DYNCREATE(CMiniTradeQuoteWnd)

    CMiniTradeQuoteWnd();
    ~CMiniTradeQuoteWnd() override;

    void SetSymbol(const CString& symbol); // an unknown one changes nothing
    void TrackTradeSymbol(const COrder& order); // of the shown form, or of a price that the user has clicked
    void ApplyFontSize(int size) override;

    // ITickHost
    CTickModeData* GetTickModeData() override { return &m_settings; }
    CStockKey* GetStockKey() override { return m_stockKey; }
    CStockkeyPoolMgr& GetKeyPool() override { return m_stockKey.GetPool(); }
    bool IsHostReady() const override { return m_pages.GetSafeHwnd() != nullptr; }
    void OpenSymbolPage(const CString&) override { }

    // IOrderFormHost
    bool FillOrderFromQuote(CStockKey& quote, int field, bool onlyAsks) override;

    BOOL PreTranslateMessage(MSG* message) override;

protected:
    void LayOut(CRect area) override;

    int OnCreate(const CREATESTRUCT* create);
    void OnDestroy();
    LRESULT OnQuoteNotify(WPARAM kind, LPARAM payload);
    LRESULT OnColorsChanged(WPARAM, LPARAM);
    LRESULT OnReload(WPARAM, LPARAM);
    BOOL OnNotify(WPARAM wParam, LPARAM lParam, LRESULT* result) override;
    void OnSwitchSymbol() { TakeTypedSymbol(false); }
    void OnSearchSymbol() { TakeTypedSymbol(true); }
    void OnSynchronize();
    void OnFontCommand(UINT id);
    DECLARE_MESSAGE_MAP()

    CTickModeData m_settings;

private:
    bool CreateSymbolBar();
    void ShowSynchronization();
    void TakeTypedSymbol(bool searches);
    void SetSymbolFromUser(const CString& symbol);

    TickHostKey m_stockKey;
    CTabContainerWnd m_pages;
    CMiniQuoteSearchWnd m_header;
    CFAPSymbolComboBox* m_symbolBox = nullptr; // the bar's
};
