/*
 * Stands in for a quote pane in tests: it implements IQuoteGridPane over data that it owns and
 * hosts a real CQuoteGrid. The constructor sets the title fields, makes a list from the symbols,
 * fills pool, entries and buffer from it, and only then creates the grid. When the grid calls
 * back, queries are answered from these members and actions are logged in requests.
 */
#pragma once

#include "libs/controls/FontRef.h"
#include "libs/quotes/StockKeyPool.h"
#include "libs/symbols/Title.h"
#include "panes/quote/QuoteGrid.h"
#include "services/StockList.h"
#include "services/StockMgr.h"
#include "services/TitleList.h"
#include "ui/quote/QuoteDataBuf.h"

// A quote grid with the data that a pane would keep for it; needs the symbol hub. Writes down what the grid asks for.
class GridPane final : public IQuoteGridPane {
public:
    GridPane(
        CWnd& parent, const CRect& rect, const CString& symbols, const char* fields, std::initializer_list<UINT> widths)
    {
        auto& hub = *GetSymbolHub();
        // Changes title 0 in the hub's own manager, which has to happen before LoadByID reads the
        // default. Another GridPane made later replaces the fields there.
        hub.GetTitleMgr()->GetTitle(0)->ChangeTitleField(fields);
        m_titles.LoadByID({}); // the default
        CListID id(ListExplicit, symbols);
        m_list = hub.CreateStockList(&id);
        CUIntArray rowKeys, columnWidths;
        for (int index = 0; index < m_list->GetCount(); ++index) {
            auto& entry = entries.emplace_back(CQuoteRowEntry { .listIndex = index });
            m_list->GetSymbolCodeText(index, entry.code);
            pool.AddPoolStockKey(entry.code);
            rowKeys.Add(static_cast<UINT>(index));
        }
        buffer.BuildRows(&pool, &pool, m_list.get(), &m_titles, rowKeys, nullptr, {});
        for (auto width : widths)
            columnWidths.Add(width);

        grid.Create(&parent, 8050);
        grid.SetListHolder(&m_list);
        grid.SetShowSubTitleRows(true);
        grid.BuildColumns(columnWidths);
        grid.MoveWindow(&rect);
        ShowEntries();
    }
    // Members declared after grid, such as the list and the fonts, are destroyed before it, so its
    // window must go while they still exist.
    ~GridPane() { grid.DestroyWindow(); }

    // Has to follow a change to entries, since the grid is told the rows and their number here.
    void ShowEntries()
    {
        grid.SetRows(entries, static_cast<int>(entries.size()));
        grid.SetRowCount(static_cast<int>(entries.size()));
        grid.Invalidate();
    }

    QuoteGridContent GetGridContent() override
    {
        return { &m_titles, &buffer, &m_textFont, &m_digitFont, sortField, sortMark };
    }
    CString GetCursorMarkText() override { return ">>"; }
    CStockKey* GetRowKey(int listIndex) override { return m_list->GetStockKey(listIndex); }
    CStockKey* GetUnderlyingKey(CStockKey* key) override { return key->next.get(); }
    std::optional<QuoteKBar> GetKBar(int listIndex) override
    {
        auto* key = m_list->GetStockKey(listIndex);
        if (!key)
            return {};
        return QuoteKBar { key->GetField(7), key->GetField(8), key->GetField(9), key->GetField(48) };
    }
    void PassSymbol(const CString& symbol) override { requests.push_back("pass " + symbol); }
    void OpenSymbol(CStockKey* key) override
    {
        CString symbol;
        key->GetID(symbol);
        requests.push_back("open " + symbol);
    }
    // Logs the field number, not the column position: the first column, with field 1, gives "menu
    // 2 1" on row 2.
    void ShowCellMenu(int row, int field, CPoint) override { requests.push_back(FormatText("menu %d %d", row, field)); }

    CStockkeyPoolMgr pool;
    CQuoteDataBuf buffer;
    std::vector<CQuoteRowEntry> entries;
    int sortField = -1;
    int sortMark = SortMarkNone;
    std::vector<CString> requests;
    CQuoteGrid grid { *this };

private:
    std::unique_ptr<CStockList> m_list;
    CTitleList m_titles { GetSymbolHub(), GetSymbolHub()->GetTitleMgr() };
    CFontRef m_textFont { std::make_unique<CFont>("新細明體", -15) };
    CFontRef m_digitFont { std::make_unique<CFont>("Verdana", -15) };
};
