/*
 * Holds together what a bid/ask page works with: the key of a stock, the rows of running totals
 * read from it, and a split window with the chart and the table. The table keeps no rows of its
 * own. It finds this pane through GetBidAskPane and takes the rows and settings from it each time
 * it draws, so a change here shows once the table draws again.
 */
#pragma once

#include "libs/quotes/StockKeyPool.h"
#include "pages/Doc.h"
#include "pages/pane/PaneWnd.h"
#include "panes/bidask/BidAskSplitWnd.h"

#include <functional>

// What a market has ordered and traded over the day, as a chart and as a table.
class CBidAskPaneWnd : public CPaneWnd {
public:
    DECLARE_DYNCREATE(CBidAskPaneWnd)

    enum Command : UINT {
        // The ids run on without gaps from 8512, which makes the first statistic 8515; a command
        // added before it moves the ones that follow.
        CmdEveryMinute = 8512,
        CmdEveryFiveMinutes,
        CmdEveryRecord,
        CmdFirstStatistic, // in the order of BidAskStatistic
        CmdLastStatistic = CmdFirstStatistic + StatisticCount - 1,
    };

    CBidAskModeData* GetBidAskModeData() const;
    CStockKey* GetStockKey() const { return m_stockKey; }
    // A view into the vector inside m_rows, good only until rows are next loaded, added or
    // cleared. Take it afresh instead of keeping it.
    std::span<const BidAskRow> GetRows() const { return m_rows.Get(); }
    CBidAskSplitWnd& GetSplitWnd() { return m_splitWnd; }

    void SelectStatistic(UINT statistic);
    void ToggleRotation();
    void StoreHeights(int chart, int table);
    void ApplySettings(const CBidAskModeData& edited, ChangeLevel level = ContentChange);

    // CPaneWnd
    void Initialize() override;
    void Activate(bool isShown) override;
    void Refresh() override;
    void Draw(CDC* dc) override;
    void Paint(CDC* dc, int scale) override;
    void OnModeDataChanged(CModeData* edited) override;
    CString GetDefaultTitle(bool withSymbol) override;
    bool IsPaneHotKey(const MSG* message) override;
    bool HandleKeyText(const CString& code) override;
    CWnd* GetToolTarget() override { return m_splitWnd.GetChart(); }

private:
    BOOL PreCreateWindow(CREATESTRUCT& create) override;
    int OnRwDataNotify(const DataNotify& notify) override;
    void ShowPutOff() override { m_splitWnd.OnRowsChanged(); }
    int OnCreate(const CREATESTRUCT* create);
    void OnDestroy();
    void OnSize(UINT type, int width, int height);
    // Reports the background as erased without painting it, so that no blank area flashes up
    // before the drawing.
    BOOL OnEraseBkgnd(CDC*) { return TRUE; }
    void OnContextMenu(CWnd* window, CPoint point);
    void OnLButtonDown(UINT flags, CPoint point);
    void OnKeyDown(UINT key, UINT repeats, UINT flags);
    BOOL OnMouseWheel(UINT flags, short delta, CPoint point);
    LRESULT OnSetSymbol(WPARAM symbol, LPARAM);
    LRESULT OnShowTool(WPARAM tool, LPARAM isShown);
    LRESULT OnColorsChanged(WPARAM, LPARAM);
    LRESULT OnReload(WPARAM, LPARAM);

    void OnShowTitle();
    void OnFrequency(UINT id);
    // Turns the id back into an index that starts at 0: 8516 gives 1.
    void OnStatistic(UINT id) { SelectStatistic(id - CmdFirstStatistic); }
    void OnFontSize(UINT id);
    void OnSettings();
    void OnRestoreSystemPage();
    void OnUpdateCommand(CCmdUI* command);
    void OnUpdateFontSize(CCmdUI* command);

    void Edit(const std::function<void(CBidAskModeData&)>& change, ChangeLevel level = ContentChange);
    void LoadKey();
    void Layout();
    int GetTitleHeight() const;
    CString GetTitleText() const;

    CStockkeyPoolMgr m_pool;
    CStockKey* m_stockKey = nullptr;
    BidAskRows m_rows;
    CBidAskSplitWnd m_splitWnd;

    DECLARE_MESSAGE_MAP()
};

CBidAskPaneWnd* GetBidAskPane(const CWnd& child); // the one around it
