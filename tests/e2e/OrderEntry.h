/*
 * Gives the tests short ways to take a quote from the watch list, fill in the order form and send
 * it. The usual path is a double click on a price or a filled form, then the sending with its
 * confirmation.
 */
#pragma once

#include "tests/e2e/harness/Terminal.h"

constexpr int SendButton = 106;

inline Match InWatchList(const Match& match)
{
    // A row may be found with an empty rectangle, which has no place to click, so such finds are
    // left out.
    return match.In(Class("CQuoteGrid")).Where("in view", [](auto& seen) { return !seen.rect.IsRectEmpty(); });
}

inline void DoubleClickQuote(Terminal& terminal, const std::string& symbol, const std::string& column)
{
    auto heading = terminal.WaitFor(InWatchList(Text(column)));
    // The quote stands where the heading's right edge, less six pixels, crosses the middle of the
    // symbol's row.
    CPoint cell(heading.rect.right - 6, terminal.WaitFor(InWatchList(Text(symbol))).rect.CenterPoint().y);
    terminal.DoubleClick(
        InWatchList(TextWith("")).Where("the quote", [&](auto& seen) { return seen.rect.PtInRect(cell); }));
}

inline void DoubleClickAsk(Terminal& terminal, const std::string& symbol)
{
    DoubleClickQuote(terminal, symbol, "賣出");
}

inline void SendAndConfirm(Terminal& terminal)
{
    terminal.Click(Control(SendButton).In(Class("CTradeBar")));
    terminal.Click(Control(IDOK).In(Window("交易確認")));
    // Waits for the dialog to close, so that the caller's next click or key does not reach it.
    terminal.WaitUntilGone(Window("交易確認"));
}

// On the page that is open.
inline void FillInBuy(Terminal& terminal, const std::string& symbol, const std::string& price)
{
    constexpr int SymbolField = 102, PriceField = 104, SideField = 125;
    auto bar = Class("CTradeBar");
    terminal.Click(Class("CEdit").In(Control(SymbolField).In(bar)));
    terminal.Type(symbol);
    // Return enters the symbol before side and price are set.
    terminal.Press("Return");
    terminal.Click(Text("買進").In(Control(SideField).In(bar)));
    terminal.Click(Class("CNumEdit").In(Control(PriceField).In(bar)));
    // An empty price types nothing and leaves the field as it was.
    terminal.Type(price);
}
