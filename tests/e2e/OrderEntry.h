#pragma once

#include "tests/e2e/harness/Terminal.h"

constexpr int SendButton = 106;

inline Match InWatchList(const Match& match)
{
    return match.In(Class("CQuoteGrid")).Where("in view", [](auto& seen) { return !seen.rect.IsRectEmpty(); });
}

inline void DoubleClickAsk(Terminal& terminal, const std::string& symbol)
{
    auto heading = terminal.WaitFor(InWatchList(Text("賣出")));
    CPoint cell(heading.rect.right - 6, terminal.WaitFor(InWatchList(Text(symbol))).rect.CenterPoint().y);
    terminal.DoubleClick(
        InWatchList(TextWith("")).Where("the ask", [&](auto& seen) { return seen.rect.PtInRect(cell); }));
}

inline void SendAndConfirm(Terminal& terminal)
{
    terminal.Click(Control(SendButton).In(Class("CTradeBar")));
    terminal.Click(Control(IDOK).In(Window("交易確認")));
    terminal.WaitUntilGone(Window("交易確認"));
}
