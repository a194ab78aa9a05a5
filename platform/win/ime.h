#pragma once

#include "platform/base/types.h"

#include <string_view>

// Keys for a window with this extended style, or for one inside it, pass through the input method although it is no
// field. It gets WM_IME_STARTCOMPOSITION through the queue; when the focus then goes to a field, the composition goes
// on there. Otherwise the finished text arrives as WM_CHAR.
constexpr DWORD WS_EX_COMPOSES = 0x40000000;

// ---- For the display
bool DoesFocusCompose();
void QueueCompositionStart();
void QueueComposedText(std::string_view text);
