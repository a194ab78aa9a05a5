#pragma once

#include "ui/grid/QuoteCellText.h"

class CFontRef;

// The system parameter ShowDataUpdateBkClr; other values mark nothing.
enum ChangeMark : int { ChangeMarkNone = -1, ChangeMarkFrame = 0, ChangeMarkFill = 1, ChangeMarkLine = 3 };

struct QuoteCellStyle {
    CFontRef* font = nullptr; // none: nothing is drawn
    int changeMark = ChangeMarkNone;
    int textColorId = -1; // in place of the field's own color
    bool showsPriceMarker = false;
    bool showsTriangle = false; // before a change
    bool spreadsShortNames = false; // two characters take the room of three
    bool showsTrial = false; // IsShowingSimQuote
};

// One field of one symbol with the marks that belong to it: the change mark in `cell`, all else in `textRect`. Nothing
// reaches beyond them, and the background is the caller's. Answers the place of the text, as far as it was drawn.
CRect DrawQuoteCell(CDC* dc, const CColorSet& colors, const CRect& cell, const CRect& textRect,
    const QuoteCellSource& source, const QuoteCellStyle& style);

bool IsMarkedAsChanged(const CQuoteDataItem* item);
void FillCellBackground(CDC* dc, const CColorSet* colors, const CRect& cell); // as a changed cell

CString SpreadShortName(const CStockKey* key, const CString& name);

// What stands before the cursor row; empty in the compact display.
CString GetMoreMark(const CWnd* window);
