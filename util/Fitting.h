#pragma once

#include "platform/afx.h"

class CFontRef;

// Copies a rectangle to the same place of another context.
BOOL CopyDCByTiles(CDC* target, CDC* source, const RECT& rect);
inline BOOL CopyDCByTiles(CDC* target, CDC* source, int left, int top, int right, int bottom)
{
    return CopyDCByTiles(target, source, CRect(left, top, right, bottom));
}

// Makes a cell's text fit: emptied when hardly anything would be left, else with its alignment (0 left, 2 right).
int FitTextToRect(CDC* dc, CFontRef* font, CString& text, int& align, const RECT& rect, int field);
void TruncateTextToWidth(CDC* dc, CFontRef* font, CString& text, const RECT& rect); // with "..."

// An etched line from a control's left edge to the client's right one, less a margin in dialog units.
void DrawGroupSeparator(CDC* dc, CWnd* dialog, int controlId, int margin);
int ScaleByScreenDpi(int value);
