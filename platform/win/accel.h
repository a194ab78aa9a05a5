#pragma once

#include "platform/res/template.h"
#include "platform/win/wnd.h"

#include <vector>

// Keys that stand for commands.

// From the resources; null when they have none of that number. Lives until DestroyAcceleratorTable.
HACCEL LoadAccelerators(UINT id);
HACCEL CreateAcceleratorTable(std::vector<AcceleratorTemplate> keys);
BOOL DestroyAcceleratorTable(HACCEL table);
const std::vector<AcceleratorTemplate>& GetAcceleratorKeys(HACCEL table);

// Sends the command of a key to the window, as WM_COMMAND with 1 in the high word. False when the key has none.
BOOL TranslateAccelerator(HWND window, HACCEL table, const MSG* message);
