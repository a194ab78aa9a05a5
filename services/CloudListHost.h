#pragma once

#include "platform/afx.h"

// To a window that waits for the lists which the broker keeps. wParam: 1 when he has refused them; lParam: his reason,
// a CString.
constexpr UINT WM_CLOUD_LISTS_END = WM_USER + 0x13c;

// Answers for these lists.
class ICloudListHost {
public:
    virtual ~ICloudListHost() = default;
    virtual bool TellWhenListsEnd(HWND window) = 0; // false: none are on their way
    virtual bool MustWaitForLists() = 0; // at the end of the program: what the user has changed isn't stored yet
};
