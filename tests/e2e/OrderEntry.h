#pragma once

#include "tests/e2e/harness/Terminal.h"

constexpr int SendButton = 106;

inline void SendAndConfirm(Terminal& terminal)
{
    terminal.Click(Control(SendButton).In(Class("CTradeBar")));
    terminal.Click(Control(IDOK).In(Window("交易確認")));
    terminal.WaitUntilGone(Window("交易確認"));
}
