#pragma once

#include "libs/controls/DrawFunc.h"
#include "platform/afx.h"

#include <array>

enum CAreaSplit {
    AreaSplitBelow = 0,
    AreaSplitBeside = 1,
};

// An area that panes share without gaps but the bars between them. A bar starts where the pane before it ends.
class CArea : public CObject {
public:
    DECLARE_DYNCREATE(CArea)

    static constexpr int MaximumPanes = 32;

    CArea() = default;
    CArea(const CArea& other)
        : CObject()
    {
        *this = other;
    }
    CArea& operator=(const CArea& other);

    void SetBar(int width) { m_bar = width; }
    void SetBorder(int width) { m_border = width; }
    void SetMinSize(int size) { m_minimumSize = size; }
    int GetBar() const { return m_bar; }
    int GetBorder() const { return m_border; }
    int GetMinSize() const { return m_minimumSize; }
    CSize GetAreaSize() const { return m_size; }
    void SetAreaSize(CSize size) { m_size = size; } // the panes stay; ScaleTo moves them
    int GetPaneCount() const { return m_paneCount; }
    const CRect& GetPaneRect(int pane) const { return m_panes[pane]; }
    void SetPaneRect(int pane, const CRect& rect) { m_panes[pane] = rect; }

    BOOL IsValid() const;
    BOOL CanSplit(int pane, int type) const;
    // Halves the pane; the new one comes last.
    BOOL Split(int pane, int type);
    // Its neighbours on one side take its room; FALSE when none fit. The panes behind it move up.
    BOOL Remove(int pane);
    // Takes the panes on that side in: 0 left, 1 above, 2 right, 3 below. Their indices; empty: nothing changed.
    std::vector<int> Absorb(int pane, int side);
    // All panes in proportion.
    void ScaleTo(CSize size);
    CSize GetSmallestSize() const;

    // The frame's left, top and right line, the bars, the frame's bottom line.
    int LayoutToLines(CLine* lines, int maximum) const;
    BOOL LinesToLayout(const CLine* lines, int count);

    // Panes on both sides of the bar at a point.
    struct Bar {
        bool isVertical = false;
        int position = 0;
        std::vector<int> before;
        std::vector<int> after;
    };
    std::optional<Bar> FindBar(CPoint point) const;
    // As far as both sides keep `least` pixels; returns where it stands then.
    int MoveBar(Bar& bar, int position, int least);

protected:
    CSize m_size;
    int m_paneCount = 0;
    std::array<CRect, MaximumPanes> m_panes {};
    int m_bar = 2;
    int m_border = 1;
    int m_minimumSize = 1;

private:
    std::vector<int> FindNeighbours(int pane, int side) const;
};
