#pragma once

#include "libs/controls/FlatScrollbar.h"

#include <optional>

class CColorSet;
class RowView;

// The scroll bar of a RowView. Whether it can be seen is up to its place alone; while all rows fit it is grey.
class CRowScrollBar : public CFlatScrollbar {
public:
    bool CreateIn(CWnd* parent, UINT id, const CColorSet* colors, bool isHorizontal = false);
    void SetColors(const CColorSet* colors);
    void ShowView(const RowView& view);
    // WM_VSCROLL has only 16 bits for it.
    int GetThumbPosition(UINT ofMessage) const;
};

std::optional<int> GetScrollCodeOfKey(UINT key);
