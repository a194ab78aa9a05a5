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

// On the ladder, whose window is open: buys as soon as the market trades there.
inline void WaitForPrice(Terminal& terminal, const std::string& price)
{
    constexpr int SettingsLink = 104, TouchBox = 1201;
    auto ladder = Class("CQTQotReportCtrl4");
    terminal.Click(Control(SettingsLink).In(Class("CQuickTradeDlg")));
    terminal.Click(Control(TouchBox));
    terminal.Click(Control(IDOK).In(Class("CQTSettingDlg4")));
    auto column = terminal.WaitFor(Text("MIT").In(ladder)).rect.CenterPoint().x;
    CPoint cell(column, terminal.WaitFor(Text(price).In(ladder)).rect.CenterPoint().y);
    terminal.ClickAt(cell);
    terminal.ClickAt(cell);
    terminal.Click(Control(IDOK).In(Window("交易確認")));
    terminal.WaitUntilGone(Window("交易確認"));
}

inline void SendAndConfirm(Terminal& terminal)
{
    terminal.Click(Control(SendButton).In(Class("CTradeBar")));
    terminal.Click(Control(IDOK).In(Window("交易確認")));
    terminal.WaitUntilGone(Window("交易確認"));
}
