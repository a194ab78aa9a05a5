#pragma once

#include "platform/win/wnd.h"

#include <functional>

// To a text field, before what the user types, pastes or composes takes the place of the selection: a CString that the
// field may change. Emptied, it is refused.
constexpr UINT EM_TAKEINPUT = 0x1510;

// Takes it as a number. When `accepts` refuses the whole text that would come of it, nothing changes, and a tip says
// why unless it was a single key. A point or comma that is typed always stays.
void TakeNumber(
    CWnd& field, CString& input, const std::function<bool(const CString& whole)>& accepts, const CString& complaint);
