#pragma once

#include "libs/symbols/ListID.h"
#include "platform/afx.h"

#include <optional>

// What the user has chosen for the mini window. It shares minimode.xml with the hot keys.
struct MiniSettings {
    CString list; // empty: the user's default list
    int opacity = 100; // percent
    bool fadesChart = false;
    std::optional<CPoint> place;

    static MiniSettings Load(const CString& file);
    bool Save(const CString& file) const;
};
