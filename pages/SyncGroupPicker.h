#pragma once

#include "platform/afx.h"

#include <optional>

class CPageViewWnd;
class CPaneFrame;

int GetSyncGroupOf(const CPaneFrame& cell);

// The user clicks the cells that shall follow one another's symbols, until Escape or a right click.
class SyncGroupPicker {
public:
    explicit SyncGroupPicker(CPageViewWnd& view)
        : m_view(view)
    {
    }

    bool IsPicking() const { return m_group.has_value(); }
    void Begin(); // with the active cell, or the group that it has
    void End();
    bool TakeInput(const MSG& message); // true: it was meant for the picking, and no pane sees it

private:
    CPageViewWnd& m_view;
    std::optional<int> m_group;
    const CPaneFrame* m_first = nullptr; // a click into it doesn't take it out
};
