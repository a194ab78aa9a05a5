#pragma once

#include "platform/win/menu.h"

// Shows the menu at a point on the screen and returns the chosen command; 0: none. Messages flow on meanwhile, so the
// owner may be gone afterwards. Implemented in toolkit/, which knows how menus look.
UINT ShowPopupMenu(CMenu& menu, CPoint screen, CWnd& owner);

// The same below a field or button, whose place is on the screen, or above or beside it where there is no room: it
// stays in sight. The keys begin at `current`, where the menu stands for a list.
UINT DropPopupMenu(CMenu& menu, const CRect& field, CWnd& owner, UINT current = 0);
