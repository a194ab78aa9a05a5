#pragma once

#include "libs/alerts/SymbolAlertMgr.h"
#include "ui/grid/Grid.h"

class CFontRef;
class CSysParam;
class IMainFrame;

// What all tables of quotes look like.

constexpr int GridTextMargin = 2;

enum SortMark : int { SortMarkNone = 0, SortMarkDescending = 1, SortMarkAscending = 2 };

struct GridHeading {
    CString title;
    CFontRef* font = nullptr;
    int indent = 0; // past the cursor mark
    int field = 0;
    bool isText = false;
    bool isHot = false;
    bool isPressed = false;
    bool isAutoSorted = false;
    int sortMark = SortMarkNone;
};

const CSysParam& GridParameters(); // the user's, or the defaults
bool HasRowLines();
bool HasColumnLines();

void DrawGridHeading(CDC* dc, const CColorSet& colors, const CRect& cell, const GridHeading& heading);
void DrawGridLabel(CDC* dc, CFont* font, COLORREF color, const CString& text, CRect rect, UINT align = DT_LEFT);
void DrawGridLines(CDC* dc, const GridColumns& columns, const CRect& rowRect, int row, bool dividesColumns = true);
CRect GetInsideOfCell(const GridCell& cell, int clientRight); // without the grid lines

// The marks beside the names of symbols that have alerts, by row.
class GridAlertMarks {
public:
    // Shortens the text's room where it draws one.
    void Draw(CDC* dc, HWND grid, int row, const CString& symbol, CRect& textRect);
    void Publish(HWND grid, IMainFrame* frame); // after a paint
    void Reset(HWND grid); // rows or symbols have moved
    bool IsOver(int row, CPoint point) const; // the one that is drawn there

private:
    SymbolAlertMarks m_marks;
    std::vector<bool> m_areDrawn; // of them
    bool m_isPublished = true;
};
