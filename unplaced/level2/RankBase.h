#pragma once

#include "libs/quotes/StockKeyPool.h"
#include "panes/tick/tables/TickRowsWnd.h"
#include "ui/table/ColumnFit.h"
#include "unplaced/level2/RankFit.h"

// Two lists of what the service ranks among the stocks of Shanghai, for its A or B shares. The records of a ranking
// are those of a symbol made for it. Names can be clicked.
class CRankBase : public CTickRowsWnd {
public:
    DECLARE_DYNAMIC(CRankBase)

    bool IsSymbolSupported() override;
    CStockKey* GetStockKey() const override { return m_keys[0]; } // not that of the page
    void OnShowChild(bool isShown) override;
    void OnSymbolChange() override { } // the page's symbol plays no part
    void OnReload() override;
    void OnModeDataChanged() override;
    void OnRwDataNotify(const DataNotify& notify, bool isForPaneSymbol) override;

protected:
    struct Column {
        enum Content {
            Rank,
            Stock,
            Industry,
            Time,
            Count,
            Price,
            Amount, // with a factor, in ten thousands
            Hundreds, // the same figure from hundreds
        };

        UINT titleId;
        Content content;
        int field = 0;
        int color = ColorValue;
    };
    struct Kind {
        const char* symbols; // what their ids begin with
        bool hasSides; // a symbol for each list
        std::array<UINT, 2> titleIds;
        std::array<std::vector<Column>, 2> columns; // as many in each list
    };
    struct Record {
        CStockKey* key = nullptr;
        int set = 0;
        int index = 0;

        explicit operator bool() const { return key != nullptr; }
        CString GetText(int field) const;
        CString GetStock() const;
        CString GetNumber(int field, double divisor, int decimals) const;
    };
    static const Column RankColumn, StockColumn;

    explicit CRankBase(const Kind& kind);

    virtual RankStack MakeStack(int list) const; // a list with its titles; none stands in the other
    virtual Record FindRecord(int list, int row) const; // none: "--"
    virtual int GetRowColor(const RankLine& line) const;
    virtual int GetNameIndent(int list) const { return 0; }
    virtual void DrawMarker(CDC* dc, const RankLine& line, const CRect& cell) { }
    virtual void OnRowClick(const RankLine& line, bool isDouble);
    virtual void OnRankingChosen() { }

    ValueCell GetCell(const RankLine& line, const Column& column) const;
    CRect GetListRect() const;
    CRect GetLineRect(int stack, int slot) const;
    int GetStripLeft() const { return m_stripLeft; } // of what is free beside the market buttons
    int GetLineHeight() const { return m_lineHeight; }
    std::optional<RankLine> HitTest(CPoint point) const; // a row whose name is there
    CString GetTimeText() const { return GetTimeText(0); }

    void LoadRows(CStockKey& key, Start start) override;
    void TakeChange(CStockKey&, const DataNotify&) override { Rearrange(); }
    void Arrange(CStockKey& key) override;
    void DrawContent(CDC* dc, CStockKey& key) override;
    bool CreateControls() override;
    bool IsSupported(CStockKey&) override { return true; }

    static constexpr int StripHeight = 30; // of the market buttons

private:
    static constexpr UINT MarketAId = 1101, MarketBId = 1102;

    int GetMarket() const; // 0 A shares, 1 B shares
    void Attach();
    void OnMarketButton(UINT id);

    CString GetTimeText(int list) const;
    void MeasureColumns();
    void PlaceMarketButtons();
    void PlaceBars(const RankFit& fit, const CRect& list);
    void DrawTitle(CDC* dc, int list, const CRect& line);
    void DrawColumnTitles(CellPainter& painter, int list, int stack, const CRect& line);
    void DrawRow(CellPainter& painter, const RankLine& line, int stack, const CRect& rect);

    void OnHScroll(UINT code, UINT position, CScrollBar* bar);
    void OnKeyDown(UINT key, UINT repeats, UINT flags);
    BOOL OnSetCursor(CWnd* window, UINT hitTest, UINT message);
    void OnLButtonDown(UINT flags, CPoint point);
    void OnLButtonDblClk(UINT flags, CPoint point);
    void OnContextMenu(CWnd* window, CPoint onScreen);

    const Kind& m_kind;
    CStockkeyPoolMgr m_pool;
    std::array<CStockKey*, 2> m_keys {};
    int m_market = 0; // of the keys
    std::vector<RankStack> m_stacks;
    ColumnFit m_widths;
    std::array<ColumnFit, 2> m_placed; // in each stack
    int m_lineHeight = 1, m_stripLeft = 0;
    RowView m_pixels; // across
    CRowScrollBar m_horizontalBar;
    CButton m_marketAButton, m_marketBButton;
    std::optional<RankLine> m_hot;
    CString m_pressedStock; // a double click is for it alone: the places follow the market

    DECLARE_MESSAGE_MAP()
};
