#pragma once

#include "alerts/monitor/trades/MatchCells.h"
#include "ui/grid/StreamGrid.h"

class RIRMatchGrids;

// One of the tables side by side that make up the tape of trades. What it shows is its owner's.
class CMatchGrid : public CStreamGrid<CString> {
public:
    DECLARE_DYNAMIC(CMatchGrid)

    CMatchGrid(RIRMatchGrids& owner, int number)
        : m_owner(owner)
        , m_number(number)
    {
    }

    int GetTextHeight() const override;

protected:
    void DrawBackground(CDC* dc, const CRect& clip) override;
    void DrawHeaderCell(int column, const CRect& cell, CDC* dc) override;
    void DrawGridRow(int row, const CRect& rowRect, CDC* dc) override;
    void DrawGridCell(int row, int column, const CRect& cell, CDC* dc) override;

private:
    struct SymbolHit {
        CString symbol;
        GridCell cell;
    };
    CString GetItem(int row) const override; // the symbol of its trade
    std::optional<SymbolHit> HitSymbol(CPoint point) const; // the text of a code or name
    int GetPageRow(int row) const;
    void SetHot(std::optional<std::pair<int, int>> cell);

    BOOL OnSetCursor(CWnd* window, UINT hitTest, UINT message);
    void OnMouseMove(UINT flags, CPoint point);
    void OnMouseLeave() { SetHot({}); }
    void OnLButtonDown(UINT flags, CPoint point);
    void OnLButtonDblClk(UINT flags, CPoint point);
    void OnContextMenu(CWnd* window, CPoint screen);

    RIRMatchGrids& m_owner;
    int m_number;
    std::optional<std::pair<int, int>> m_hot; // row and column
    CString m_pressedSymbol; // the second click of two is for it, too, wherever the trades have moved

    DECLARE_MESSAGE_MAP()
};
