/*
 * Holds the rectangles and texts of the column's lines plus two hits, the hot and the pressed one,
 * that the mouse moves and painting can read. The column is no window itself, so whoever changes a
 * hit passes in the pane.
 */
#pragma once

#include "platform/afx.h"

#include <vector>

class CColorSet;
class CFontRef;

// The column between calls and puts: the strikes or months, each with an arrow to the contract on either side.
class COptionStrikeColumn {
public:
    struct Line {
        CString text; // empty: nothing is there
        CRect cell;
        bool isAtTheMoney = false;
    };
    enum Part { None, Cell, CallMark, PutMark };
    struct Hit {
        Part part = None;
        int line = -1;
        bool operator==(const Hit&) const = default;
    };

    void SetLines(std::vector<Line> lines, int markWidth, bool hasCallMarks, bool hasPutMarks);
    void Clear() { SetLines({}, 0, false, false); }
    Hit HitTest(CPoint point) const;
    CRect GetRect(Hit hit) const;
    int GetLineCount() const { return static_cast<int>(m_lines.size()); }

    void SetHot(CWnd& pane, Hit hit) { Change(pane, m_hot, hit); }
    void SetPressed(CWnd& pane, Hit hit) { Change(pane, m_pressed, hit); }
    Hit GetPressed() const { return m_pressed; }
    void Draw(CDC& dc, const CColorSet& colors, CFontRef& font) const;

private:
    void Change(CWnd& pane, Hit& which, Hit hit);
    void DrawMark(CDC& dc, const CColorSet& colors, Hit hit) const;

    std::vector<Line> m_lines;
    int m_markWidth = 0;
    bool m_hasCallMarks = false;
    bool m_hasPutMarks = false;
    Hit m_hot, m_pressed;
};
