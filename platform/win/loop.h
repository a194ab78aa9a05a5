#pragma once

#include "platform/win/wnd.h"

// What message loops have in common.

// The window whose end ends this thread; the application's is usually hidden. Null before it exists.
CWnd* AfxGetMainWnd();

// Offers the message to PreTranslateMessage of its window and of all parents up to the top-level one, then to the main
// window. True: somebody took it.
bool PreTranslate(MSG& message);
// Offers, translates and dispatches; the thread's object may take it first.
void ServeMessage(MSG& message);
// Asked before everybody else about each message that a loop of the UI thread serves; true: taken. For open menus.
void SetMessageFilter(bool (*filter)(MSG& message));
// Sees each message that a loop of this thread serves, before its window. For tool tips.
void SetMessageWatcher(void (*watcher)(const MSG& message));
// Waits for a message and serves it. False for WM_QUIT, which is posted again for the loops outside.
bool PumpMessage();
// Serves what waits now and returns.
void PumpWaitingMessages();
