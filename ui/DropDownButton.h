#pragma once

#include "platform/afx.h"
#include "platform/toolkit/dialogs/Button.h"
#include "platform/win/menu.h"

#include <map>

// A push button with a menu, which its host drops when the button is clicked.
class CDropDownButton : public CXTButton {
public:
    CDropDownButton() { m_menu.CreatePopupMenu(); }

    CMenu& GetMenu() { return m_menu; } // for separators and check marks
    void AddItem(UINT id, const CString& text, std::function<void()> handler = {});
    void ClearMenu();
    // Under the button. Runs the chosen item's handler and answers its id; 0 when the menu was dismissed.
    UINT TrackMenu();

    void DrawItem(DRAWITEMSTRUCT* draw) override;

private:
    CMenu m_menu;
    std::map<UINT, std::function<void()>> m_handlers;
};

// The same without the arrow.
class CDropDownButton2 : public CDropDownButton {
public:
    void DrawItem(DRAWITEMSTRUCT* draw) override { CXTButton::DrawItem(draw); }
};
