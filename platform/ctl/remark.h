#pragma once

#include "platform/win/wnd.h"

// A word on what the user has just done in the window: a tip that takes nothing, and stands for a while or until he
// goes on.
void ShowRemark(const CWnd& window, CPoint onScreen, const CString& text);
void HideRemark();
