#pragma once

#include "libs/quotes/RwObj.h"
#include "libs/quotes/tests/TickStorm.h"
#include "libs/symbols/SymbolListMgr.h"
#include "libs/symbols/Title.h"
#include "pages/pane/tests/PageWorld.h"
#include "panes/quote/QuoteGrid.h"
#include "panes/quote/QuoteModeData.h"
#include "panes/quote/QuotePaneWnd.h"
#include "platform/testing/clock.h"
#include "platform/testing/drawn.h"

// A page of quote panes on the demo market. Market and clock stand still until a test moves them.
class QuoteWorld : public PageWorld {
public:
    QuoteWorld() { RwConnect(RwRealTime); }

    // The settings of a pane as a page stores them; those given replace the ordinary ones.
    using Attributes = std::map<CString, CString>;
    static CString QuoteTab(Attributes attributes, int syncID = -1)
    {
        attributes.insert({ { "Init", "1" }, { "ShowTitle", "1" }, { "LockSymbol", "0" }, { "LockGroup", "0" },
            { "Column", "1" }, { "CycleMode", "0" }, { "CycleTime", "3" }, { "SortColumn", "-1" }, { "Ascending", "0" },
            { "TitleListID", "SYS01" } });
        CString text;
        for (auto& [name, value] : attributes)
            text += name + "='" + value + "' ";
        return Tab(ModeQuote, text, syncID);
    }
    // One pane over the whole frame.
    CQuotePaneWnd& Open(Attributes attributes)
    {
        EXPECT_TRUE(Show({ { { QuoteTab(std::move(attributes)) } } }));
        return Quotes();
    }

    // A list of the user, saved; "#text" is a heading. Gives its ListID attribute.
    CString AddList(const CString& name, const CString& entries)
    {
        Lists().RemoveSymbolList(name);
        Lists().AddSymbolList(name, ListUser, name, entries);
        Lists().SaveSymbolList();
        return CListID(ListUser, name).ToString();
    }
    // Changes the columns that panes show unless they name others: "1,2,48:78".
    void SetColumns(const CString& fields) { hub->GetTitleMgr()->GetTitle(0)->ChangeTitleField(fields); }
    CQOSymbolListMgr& Lists() { return *hub->GetSymbolListMgr(); }

    static std::vector<CString> MostTraded(int count) { return GetMostTraded(count); }
    static CString Join(std::span<const CString> ids)
    {
        CString text;
        for (auto& id : ids)
            text += text.IsEmpty() ? id : "," + id;
        return text;
    }

    static market::DemoMarket& Market() { return TestMarket(); }
    // Trades happen, and timers tick.
    void Advance(int milliseconds)
    {
        constexpr int Step = 500;
        for (; milliseconds > 0; milliseconds -= Step) {
            Market().Advance(std::min(milliseconds, Step));
            clock.Advance(app, std::min(milliseconds, Step), Step);
        }
    }
    // As another program of the user would send it.
    void Broadcast(int command, const char* text = "")
    {
        QosCommand notice { .command = command };
        CopyFixed(notice.text, text);
        hub->SendMessage(WM_QOS_NOTIFY, QOS_Command, reinterpret_cast<LPARAM>(&notice));
        app.Pump();
    }

    CQuotePaneWnd& Quotes(int cell = 0) { return *Pane<CQuotePaneWnd>(cell); }
    CQuoteModeData& Settings(int cell = 0) { return *Quotes(cell).GetQuoteModeData(); }
    CQuoteGrid& Grid(int index = 0, int cell = 0) { return *Quotes(cell).GetGrids().GetGrid(index); }
    CString CursorSymbol(int cell = 0) { return Quotes(cell).GetRows().GetCursorSymbol(); }
    // Codes and "#headings" from the top of the screen.
    std::vector<CString> ScreenRows(int cell = 0)
    {
        std::vector<CString> rows;
        for (auto& entry : Quotes(cell).GetScreenRows())
            rows.push_back(entry.IsSection() ? "#" + entry.text : entry.code);
        return rows;
    }
    // What is painted in a cell, without the cursor mark.
    static CString CellText(CQuoteGrid& grid, int row, int column)
    {
        CString text;
        for (auto& drawn : DrawnTexts(grid)) {
            if (grid.GetCellRect(row, column).PtInRect(drawn.rect.CenterPoint()) && drawn.text != ">>")
                text += drawn.text;
        }
        return text;
    }
    void ClickCell(CQuoteGrid& grid, int row, int column)
    {
        user.Click(grid, grid.GetCellRect(row, column).CenterPoint());
    }

    TestClock clock;
};
