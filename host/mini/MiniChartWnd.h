/*
 * Narrows two panes to what fits a small window and puts them into a host of their own. The
 * children get their settings, stock key and key pool from that host, so both follow one symbol.
 * The host is a window as well: it takes the messages and passes on what the children need.
 */
#pragma once

#include "panes/tick/chart/TickChartWnd.h"
#include "panes/tick/quotes/TickQuoteWnd.h"
#include "panes/tick/TickHostKey.h"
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
class CMiniWVChartWnd : public CWnd, public LoneTickHost {
public:
    DECLARE_DYNCREATE(CMiniWVChartWnd)

    CMiniWVChartWnd();
    // The window must go while this class still exists; in the base destructor its OnDestroy would
    // no longer be reached.
    ~CMiniWVChartWnd() override { DestroyWindow(); }

    void SetSymbol(const CString& symbol);
    void ShowChildren(bool areShown); // hidden they hold no data

    // The children get the member itself and no copy, so a change made by SetSymbol holds for
    // both.
    CTickModeData* GetTickModeData() override { return &m_settings; }
    CStockKey* GetStockKey() override { return m_stockKey; }
    CStockkeyPoolMgr& GetKeyPool() override { return m_stockKey.GetPool(); }
    bool IsHostReady() const override { return m_isReady; }
    void OpenSymbolPage(const CString& symbol) override;

private:
    int OnCreate(const CREATESTRUCT* create);
    void OnDestroy();
    void OnSize(UINT type, int width, int height);
    void OnPaint();
    // TRUE says that the background is done, so nothing is filled in before OnPaint draws the
    // gradient.
    BOOL OnEraseBkgnd(CDC*) { return TRUE; }
    LRESULT OnQuoteNotify(WPARAM kind, LPARAM payload);
    LRESULT OnReload(WPARAM, LPARAM);
    LRESULT OnColorsChanged(WPARAM, LPARAM);
    DECLARE_MESSAGE_MAP()

    void Arrange();
    void InvalidateName() { m_name.Invalidate(FALSE); }
    // The name is not among them: what has to reach it too needs a step of its own.
    std::array<CTickChildWnd*, 2> GetChildren() { return { &m_chart, &m_quote }; }

    CTickModeData m_settings;
    TickHostKey m_stockKey;
    CMiniQuoteSearchWnd m_name;
    CMiniWVTickChartWnd m_chart;
    CMiniWVQuoteWnd m_quote;
    bool m_isReady = false;
};
