#pragma once

#include "libs/quotes/StockKeyPool.h"
#include "panes/tick/chart/TickChartWnd.h"
#include "panes/tick/quotes/TickQuoteWnd.h"
#include "panes/tick/TickModeData.h"
#include "trade/mini/MiniQuoteSearchWnd.h"

// The intraday chart of the floating window, without what needs more room.
class CMiniWVTickChartWnd : public CTickChartWnd {
public:
    DECLARE_DYNCREATE(CMiniWVTickChartWnd)

    void DrawBackground(CDC* dc) override;
    bool CanUseTool(int) const override { return false; }

protected:
    TickChartOptions GetChartOptions(CTickModeData& settings, CStockKey& key) const override;
};

// The first rows of the quote panel.
class CMiniWVQuoteWnd : public CTickQuoteWnd {
public:
    DECLARE_DYNCREATE(CMiniWVQuoteWnd)

    void DrawBackground(CDC* dc) override;
    int GetPreferredHeight(CDC* dc) const override;

protected:
    QuoteForm GetForm(const CStockKey&) const override { return QuoteForm::Rows; }
};

// Both of them, one above the other, below the name of their symbol.
class CMiniWVChartWnd : public CWnd, public ITickHost {
public:
    DECLARE_DYNCREATE(CMiniWVChartWnd)

    CMiniWVChartWnd();
    ~CMiniWVChartWnd() override { DestroyWindow(); }

    void SetSymbol(const CString& symbol);
    void ShowChildren(bool areShown); // hidden they hold no data

    CTickModeData* GetTickModeData() override { return &m_settings; }
    CStockKey* GetStockKey() override { return m_stockKey; }
    CStockkeyPoolMgr& GetKeyPool() override { return m_pool; }
    bool IsHostReady() const override { return m_isReady; }
    CPaneWnd* GetHostPane() override { return nullptr; }
    bool IsChildTypeAvailable() override { return true; }
    bool PutOffRepaint() override { return false; }
    void NotifyPageChanged(int) override { } // its settings are never stored
    void ScrollChildren(int) override { }
    bool OnChildKey(UINT) override { return false; }
    void LinkSymbolToPage(const CString&, bool, bool) override { }
    void OpenSymbolPage(const CString& symbol) override;
    void TrackSymbolMenu(const CString&, CPoint) override { }
    void SetActiveToolChild(CTickChildWnd*) override { }
    void OnChildShowWindow(CTickChildWnd*, bool) override { }
    void EndToolModeOfTarget() override { }

private:
    int OnCreate(const CREATESTRUCT* create);
    void OnDestroy();
    void OnSize(UINT type, int width, int height);
    void OnPaint();
    BOOL OnEraseBkgnd(CDC*) { return TRUE; }
    LRESULT OnQuoteNotify(WPARAM kind, LPARAM payload);
    LRESULT OnReload(WPARAM, LPARAM);
    DECLARE_MESSAGE_MAP()

    void Arrange();
    void InvalidateName() { m_name.Invalidate(FALSE); }
    std::array<CTickChildWnd*, 2> GetChildren() { return { &m_chart, &m_quote }; }

    CTickModeData m_settings;
    CStockkeyPoolMgr m_pool; // outlives the children
    CStockKey* m_stockKey = nullptr;
    CMiniQuoteSearchWnd m_name;
    CMiniWVTickChartWnd m_chart;
    CMiniWVQuoteWnd m_quote;
    bool m_isReady = false;
};
