#pragma once

#include "platform/win/menu.h"

// Shows the menu at a point on the screen and returns the chosen command; 0: none. Messages flow on meanwhile, so the
// owner may be gone afterwards. Implemented in toolkit/, which knows how menus look. The keys begin at `current`, where
// the menu stands for a list.
UINT ShowPopupMenu(CMenu& menu, CPoint screen, CWnd& owner, UINT current = 0);
