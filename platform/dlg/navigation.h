#pragma once

#include "platform/win/wnd.h"

// Keyboard navigation of dialogs, form views, dialog bars and sheets: Tab, arrows inside a group, mnemonics, Enter,
// Escape.

// True when the message was a key for the navigation and is done.
BOOL IsDialogMessage(CWnd* dialog, MSG* message);

// Tab order runs through panes with WS_EX_CONTROLPARENT. Null when nothing else takes the focus.
CWnd* GetNextDlgTabItem(CWnd* dialog, CWnd* from, bool backwards = false);
// The user leaves that part of a window by Tab, for the next control of the same dialog or for another part of the
// frame around it, which gets WM_LEAVEBYTAB. False: there is nothing else.
bool LeaveByTab(CWnd& part, bool isBackwards);
constexpr UINT WM_LEAVEBYTAB = 0x1511; // whether backwards, and the part; TRUE: the keyboard has gone on elsewhere
// Inside the group from WS_GROUP to WS_GROUP, round its ends.
CWnd* GetNextDlgGroupItem(CWnd* dialog, CWnd* from, bool backwards = false);

// Moves the focus, selects the text of an edit field and moves the look of the default button along.
void FocusDialogControl(CWnd* control);
// The button that Enter presses now: the focused push button, else the default one. Null: none.
CWnd* GetDefaultButton(CWnd* dialog);
// Gives the look of the default button from the old one to the new one.
void MoveDefaultLook(CWnd* dialog, UINT oldId, UINT newId);

// DM_* of a dialog
constexpr UINT DM_GETDEFID = WM_USER;
constexpr UINT DM_SETDEFID = WM_USER + 1;
constexpr WORD DC_HASDEFID = 0x534B;
