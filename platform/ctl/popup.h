#pragma once

#include "platform/win/menu.h"

// Shows the menu at a point on the screen and returns the chosen command; 0: none. Messages flow on meanwhile, so the
// owner may be gone afterwards. Implemented in toolkit/, which knows how menus look.
UINT ShowPopupMenu(CMenu& menu, CPoint screen, CWnd& owner);
