#pragma once

#include "libs/quotes/StockKeyPool.h"
#include "panes/tick/TickChildWnd.h"
#include "services/AutoSort.h"
#include "services/StockList.h"
#include "ui/grid/TickGrid.h"
#include "ui/quote/QuoteDataBuf.h"
#include "ui/quote/QuoteSortState.h"
#include "ui/QuoteLoad.h"
#include "ui/table/RowScrollBar.h"
#include "ui/table/RowView.h"

struct ProductColumn {
    int field;
    UINT title;
};

struct ProductColumns {
    std::span<const ProductColumn> all;
    std::span<const int> givenUp; // in that order, where the room is short
};

struct RowRange {
    int first = 0;
    int end = 0; // exclusive
    bool operator==(const RowRange&) const = default;
};

// The rows whose quotes a list of that many keeps up to date: a page above the shown one and one below it, or 20.
RowRange GetLiveRows(int count, int pageRows, int topRow);

// The quotes of other symbols that have to do with the page's.
class CProductListWnd : public CTickNoToolChildWnd, protected ITickGridOwner {
public:
    DECLARE_DYNAMIC(CProductListWnd)

    void OnShowChild(bool isShown) override;
    void OnPaneActivate(bool isActive) override;
    void OnSymbolChange() override;
    void OnRwDataNotify(const DataNotify& notify, bool isForPaneSymbol) override;
    void OnReload() override { Reload(true); }
    void OnFontChange() override { PlaceControls(); }
    void OnColorChange() override;
    void OnDraw(CDC* dc) override { DrawBackground(dc); }
    void Print(CDC* dc, int scale) override;

    CTickGrid& GetGrid() { return m_grid; }

protected:
    explicit CProductListWnd(const ProductColumns& columns)
        : m_columns(columns)
    {
    }

    virtual int GetProductItem() const = 0; // the database item that names the products
    virtual std::vector<CString> FindProducts(CStockKey& key) const = 0;
    virtual bool IsListSupported() const { return true; }
    virtual bool IsServerSorted() const { return true; }
    virtual CRect GetListArea() const; // of grid and scroll bar

    // The last column of the item's last row of that kind.
    static CString FindProductText(CStockKey& key, int item, const char* kind);

    // ITickGridOwner
    CFontRef* GetGridFont(bool ofDigits) override;
    void ScrollGridTo(int topRow) override;
    void StoreGridSort(const TickGridSort& sort) override;
    bool IsSplitterDragged() override;
    void PassSymbol(const CString& symbol) override { TellPage(symbol, false); }
    void OpenSymbol(const CString& symbol) override;
    void ShowSymbolMenu(const CString& symbol, CPoint onScreen) override;

    BOOL OnNotify(WPARAM wParam, LPARAM lParam, LRESULT* result) override;
    int OnCreate(const CREATESTRUCT* create);
    void OnDestroy();
    void OnSize(UINT type, int width, int height);
    void OnKeyDown(UINT key, UINT repeats, UINT flags);
    void OnVScroll(UINT code, UINT position, CScrollBar* bar);
    BOOL OnMouseWheel(UINT flags, short delta, CPoint point);
    void OnTimer(UINT_PTR id);
    LRESULT OnLoginNotify(WPARAM kind, LPARAM record);
    LRESULT OnSortResult(WPARAM request, LPARAM);
    DECLARE_MESSAGE_MAP()

private:
    void ShowSymbol(const TickGridSort& sort); // from the top
    void Reload(bool refreshesQuotes); // and stay where the user is
    void LoadList();
    void Subscribe(const std::vector<int>& rows, bool keepsOthers);
    void SubscribeAll();
    void SubscribeVisible();
    void Unsubscribe();
    void RebuildQuoteBuffer();
    void UpdateRow(int row, bool isTrade);

    TickGridSort LoadGridSort(); // as the page keeps it
    void OnHeaderClicked(int column);
    void OnQuotesLoaded();
    void SortByClickedColumn();
    void RestartAutoSort();

    void MoveSelection(UINT key);
    void TellPage(const CString& symbol, bool opens);

    void PlaceControls();
    void ShareRoom();
    void FitColumns();
    int MeasureColumn(int column) const;
    void OnViewMoved();

    const ProductColumns m_columns;
    CTickGrid m_grid { static_cast<ITickGridOwner&>(*this) };
    CRowScrollBar m_scrollBar;
    RowView m_view;

    std::vector<CString> m_symbols; // by row
    CStockTable m_rows; // ids to rows
    CStockkeyPoolMgr m_pool;
    unsigned long m_quoteList = 0;
    std::vector<int> m_liveRows;
    CQuoteDataBuf m_buffer;
    CQuoteSortState m_textState;
    bool m_isFitDue = false;

    CQuoteLoad m_load { *this }; // before a sort
    int m_clickedColumn = -1; // while its quotes load
    CAutoSort m_autoSort;
};
