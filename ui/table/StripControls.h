#pragma once

#include "platform/afx.h"

class CButton;
class CQOToolTip;
class CQOTwoStateBtn;

// The small controls beside a table: its scroll bar, its switches, its arrows. They are made hidden.
bool CreateStripButton(CButton& button, CWnd& parent, UINT id, CQOToolTip& tips, UINT tip);
bool CreateRotateButton(CQOTwoStateBtn& button, CWnd& parent, UINT id, CQOToolTip& tips); // for paging by itself
void PlaceControl(CWnd& control, const CRect& rect); // an empty one hides it
