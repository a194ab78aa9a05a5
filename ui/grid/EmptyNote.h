#pragma once

#include "platform/afx.h"

class CColorSet;
class CFontRef;

// What a table without rows says, in the place of its first row: that row's painting takes it away.
void DrawEmptyNote(CDC& dc, const CColorSet& colors, CFontRef* font, const CRect& firstRow);
