/*
 * Drives the ladder window through a Terminal, as helpers that end-to-end tests share. A ladder is
 * opened with a symbol first, then its settings are changed, and only with the MIT columns shown
 * can a side and a price be turned into a point to click. Placing a touch order is that click
 * followed by the answer to the confirmation. Nearly all steps wait for a window or control, so
 * that the next one finds what it needs.
 */
#pragma once

#include "tests/e2e/harness/Terminal.h"

inline Match OnLadder(const Match& match)
{
    return match.In(Class("CQTQotReportCtrl4"));
}

// A new one has no symbol, and the keyboard waits for its code.
inline void OpenLadder(Terminal& terminal, const char* code = "2330")
{
    constexpr int SymbolField = 102;
    terminal.Choose({ Command("交易帳務"), Command("閃電下單") });
    // Typing goes to whatever has the focus, so the code must not be sent before the symbol field
    // has it.
    terminal.WaitFor(Class("CEdit").In(Control(SymbolField).In(Class("CQuickTradeDlg"))).Focused());
    terminal.Type(code);
    terminal.Press("Return");
}

constexpr int SingleClick = 1178, TouchBox = 1201;

// Each listed box is clicked once, which turns it over: the list says what to change and not how
// the boxes end up.
inline void SetLadder(Terminal& terminal, std::initializer_list<int> boxes)
{
    constexpr int SettingsLink = 104;
    terminal.Click(Control(SettingsLink).In(Class("CQuickTradeDlg")));
    for (int box : boxes)
        terminal.Click(Control(box));
    terminal.Click(Control(IDOK).In(Class("CQTSettingDlg4")));
    terminal.WaitUntilGone(Class("CQTSettingDlg4"));
}

// Its columns for touch-price orders are there from then on, or gone.
inline void SwitchTouchOrders(Terminal& terminal)
{
    SetLadder(terminal, { SingleClick, TouchBox });
}

inline void OpenTouchLadder(Terminal& terminal)
{
    OpenLadder(terminal);
    SwitchTouchOrders(terminal);
    terminal.WaitFor(OnLadder(Text("MIT")));
}

enum class TouchColumn { Buy, Sell };

inline CPoint FindTouchPrice(Terminal& terminal, TouchColumn side, const std::string& price)
{
    terminal.Hover(OnLadder(Text(price))); // under the pointer rows hold still
    // The heading stands once for each side, and the first match is taken for buy, the last for
    // sell. With the columns switched off there is no match, and front() and back() need at least
    // one.
    auto columns = OnLadder(Text("MIT")).FindAll(terminal.Look());
    auto& column = side == TouchColumn::Buy ? columns.front() : columns.back();
    // The row is looked up anew after the hover, since it may have moved until then. The heading
    // gives x and the row gives y.
    return { column.rect.CenterPoint().x, terminal.WaitFor(OnLadder(Text(price))).rect.CenterPoint().y };
}

// The confirmation is open then.
inline void ClickTouchPrice(Terminal& terminal, TouchColumn side, const std::string& price)
{
    terminal.ClickAt(FindTouchPrice(terminal, side, price));
    terminal.WaitFor(Window("交易確認"));
}

inline void ConfirmTouchPrice(Terminal& terminal)
{
    terminal.Click(Control(IDOK).In(Window("交易確認")));
    terminal.WaitUntilGone(Window("交易確認"));
}

inline void PlaceTouchOrder(Terminal& terminal, TouchColumn side, const std::string& price)
{
    ClickTouchPrice(terminal, side, price);
    ConfirmTouchPrice(terminal);
}

inline void CloseLadder(Terminal& terminal)
{
    terminal.Press("alt+F4");
    terminal.WaitUntilGone(Class("CQuickTradeDlg"));
}
