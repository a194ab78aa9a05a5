#pragma once

#include "platform/gdi/picture.h"

#include <vector>

// What an HICON or HCURSOR points to.
struct IconData {
    // The smallest picture that is at least that many pixels wide, else the largest.
    const Surface& ForWidth(int pixels) const
    {
        return picture.sharp && pixels > picture.plain->DeviceWidth() ? *picture.sharp : *picture.plain;
    }

    Picture picture; // empty for system cursors
    CPoint hotSpot;
    int systemCursor = 0;
    bool isShared = false;
};

// The icons of message boxes and of windows without their own.
Picture DrawSystemIcon(UINT id, int size);
