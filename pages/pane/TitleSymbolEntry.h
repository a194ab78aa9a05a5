#pragma once

#include "platform/afx.h"

#include <functional>

class CFontRef;

// Lets the user type another symbol over a pane's title: when the mouse has rested on the name, a symbol box covers it,
// until he enters a symbol, which goes to the pane, or leaves the box. Only in the active pane, and only when the
// system parameters ask for it.
class CTitleSymbolEntry {
public:
    struct Title {
        CString symbol;
        CRect place; // of the name, in the owner
        CFontRef* font = nullptr;
    };

    // The owner is a pane or a window inside one. It should clip its children.
    CTitleSymbolEntry(CWnd& owner, std::function<Title()> describe);
    ~CTitleSymbolEntry();

    void TrackHover(bool isOverName); // with each move of the mouse, and when it leaves
    void Hide();
    bool IsShown() const;
    CRect GetRect() const; // in the owner; empty while hidden

private:
    class Bar;

    CWnd& m_owner;
    std::function<Title()> m_describe;
    std::unique_ptr<Bar> m_bar; // made at the first hover
};
