#pragma once

#include "panes/quote/QuoteSorting.h"
#include "platform/afx.h"
#include "services/AutoSort.h"
#include "ui/QuoteLoad.h"

class CQuoteFeed;
class CQuoteRowTable;
class IQuoteTablePane;

// Keeps the rows of a quote table in the order that the user chose, and that order in the settings. Rows keep their
// places while their values change, unless the server sorts them again.
class CQuoteSorter {
public:
    CQuoteSorter(CWnd& window, IQuoteTablePane& pane, CQuoteRowTable& rows, CQuoteFeed& feed);

    QuoteSort GetSort() const { return m_sort; }
    void SetSort(QuoteSort sort); // moves no row, as the next two don't
    void ReadSettings();
    void Reset();

    // A click on the field's title; takes effect as soon as the data of all rows are there. Meanwhile the window hands
    // on the status of jobs and WM_PROGRESS_END.
    void ToggleSort(int field);
    void OnJobStatus(const RwJobStatus& status);
    void OnProgressEnd(WPARAM reason);
    void AbortLoad() { m_load.Abort(); }

    void SortRows(); // and tells the pane
    void OrderRows(); // the cursor stays on its symbol; leaves all rows subscribed
    void RestoreListOrder();
    bool RestoreSavedOrder(); // false: the list has changed since
    void StoreRowOrder();

    // Asks the server to keep these symbols in the present sort, where that is allowed; none: to stop. The window
    // hands on WM_AUTOSORT_RESULT. False: no row has moved.
    void FollowServer(const CString& ids);
    bool TakeServerOrder(WPARAM request);

private:
    void TakeNextSort();
    void ComputeSortKey(CQuoteRowEntry& row);
    void OrderRowsBy(const std::function<void(CQuoteRowEntry&)>& setKey);

    CWnd& m_window;
    IQuoteTablePane& m_pane;
    CQuoteRowTable& m_rows;
    CQuoteFeed& m_feed;
    QuoteSort m_sort;
    CQuoteLoad m_load;
    QuoteSort m_nextSort; // takes effect when the load is done
    CAutoSort m_autoSort;
};
