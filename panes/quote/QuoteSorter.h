#pragma once

#include "panes/quote/QuoteSorting.h"
#include "platform/afx.h"
#include "services/AutoSort.h"
#include "ui/QuoteLoad.h"

class CPaneWnd;
class CQuoteColumns;
class CQuoteFeed;
class CQuoteGridBlock;
class CQuoteRowTable;
class IQuoteTablePane;

// Keeps and shows the rows of a quote table in the order that the user chose, and keeps that order in the settings.
// Rows keep their places while their values change, unless the server sorts them again. The panes of a warrant page
// share one order.
class CQuoteSorter {
public:
    CQuoteSorter(CPaneWnd& window, IQuoteTablePane& pane, CQuoteRowTable& rows, CQuoteFeed& feed,
        const CQuoteColumns& columns, CQuoteGridBlock& grids);

    QuoteSort GetSort() const { return m_sort; }
    void ReadSettings(); // moves no row, as the next two don't
    void Reset();
    bool CheckField(); // false: it is shown at no title level, and the sort has ended
    void Stop(); // with the window

    // Takes effect as soon as the data of all rows are there. Meanwhile the window hands on the status of jobs and
    // WM_PROGRESS_END.
    void OnHeaderClicked(int column);
    void OnJobStatus(const RwJobStatus& status);
    void OnProgressEnd(WPARAM reason);
    void SetPartialSort(bool isPartial); // the sections of the list apart, or the list as a whole

    // After the rows were built anew
    void RestoreListOrder();
    void OrderBuiltRows(bool keepsSavedOrder); // which are in the list's order
    void TakeEditedOrder(const std::vector<UINT>& positions);

    // Asks the server to keep the rows in the present sort, where that is allowed. The window hands on
    // WM_AUTOSORT_RESULT. False: no row has moved.
    void FollowServer();
    bool TakeServerOrder(WPARAM request);

    void HandleSpecialSymbolListChange(const CString& text); // the order of another pane

private:
    void SetSort(QuoteSort sort);
    void TakeNextSort();
    void SortRows();
    void OrderRows(); // the cursor stays on its symbol; leaves all rows subscribed
    bool RestoreSavedOrder(); // false: the list has changed since
    void StoreRowOrder();
    void ShowSortedRows();
    void ShowRowOrder();
    void ShareSortedOrder();
    void ComputeSortKey(CQuoteRowEntry& row);
    void OrderRowsBy(const std::function<void(CQuoteRowEntry&)>& setKey);

    CPaneWnd& m_window;
    IQuoteTablePane& m_pane;
    CQuoteRowTable& m_rows;
    CQuoteFeed& m_feed;
    const CQuoteColumns& m_columns;
    CQuoteGridBlock& m_grids;
    QuoteSort m_sort;
    CQuoteLoad m_load;
    QuoteSort m_nextSort; // takes effect when the load is done
    CAutoSort m_autoSort;
};
