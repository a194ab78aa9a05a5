#pragma once

#include "alerts/signal/pane/SignalModeData.h"
#include "services/signal/SignalItem.h"
#include "ui/grid/StreamGrid.h"

class CFontRef;
class CSignalPaneWnd;
class CSignalUIDataManager;
struct SignalCell;

// The table of signals, the newest on top. The pane has its scroll bar and its arrows.
class CSignalScrollGrid : public CStreamGrid<SignalItemPtr> {
public:
    DECLARE_DYNAMIC(CSignalScrollGrid)

    CSignalScrollGrid(CSignalPaneWnd& pane, const CSignalUIDataManager& data)
        : m_pane(pane)
        , m_data(data)
    {
    }

    BOOL Create(UINT id);

    void BuildColumns(); // for the selected tab; all of another font or order
    void FitColumn(int column);
    std::vector<int> GetWidths() const; // by position
    bool NeedsColumnShift(int room) const;

    // Whoever has scrolled keeps his place while newer signals come in above it.
    void ReadNewSignals();
    int GetTopRow() const { return m_topRow; }
    int GetOverflow() const; // rows that there is no room for
    void ScrollTo(int row); // as the user wishes
    void Scroll(UINT code, int position); // as WM_VSCROLL

private:
    SignalItemPtr GetItem(int row) const override;
    void ShowFrom(int row);
    bool IsCombined() const;
    CFontRef* GetFontOf(int field) const;
    int GetFieldOf(int column) const;
    int GetSampleWidth(CDC& dc, int field) const;
    CString GetMessageText(const CSignalItem& item) const;
    int GetTextWidth(CDC* dc, int field, const CString& text) const;
    bool TakeLongerTexts(); // of the rows in view; true: columns need more room

    int GetTextHeight() const override;
    void DrawBackground(CDC* dc, const CRect& clip) override;
    void DrawHeaderCell(int column, const CRect& cell, CDC* dc) override;
    void DrawGridRow(int row, const CRect& rowRect, CDC* dc) override;
    void DrawGridCell(int row, int column, const CRect& cell, CDC* dc) override;
    void DrawValue(CDC& dc, const SignalCell& value, int field, CRect place);

    int FindSymbolText(CPoint point) const; // its row, or -1
    void SetHotRow(int row);
    INT_PTR OnToolHitTest(CPoint point, TOOLINFO* info) const override;
    BOOL OnToolTipText(UINT id, NMHDR* header, LRESULT* result);
    void OnSize(UINT type, int width, int height);
    void OnMouseMove(UINT flags, CPoint point);
    void OnMouseLeave() { SetHotRow(-1); }
    BOOL OnSetCursor(CWnd* window, UINT hitTest, UINT message);
    void OnLButtonDown(UINT flags, CPoint point);
    void OnLButtonDblClk(UINT flags, CPoint point);
    void OnContextMenu(CWnd* window, CPoint screen);
    DECLARE_MESSAGE_MAP()

    CSignalPaneWnd& m_pane;
    const CSignalUIDataManager& m_data;
    int m_topRow = 0;
    SignalItemPtr m_topItem; // while the user has scrolled
    int m_hotRow = -1;
    CString m_pressedSymbol; // the second click of two is for it, too, wherever the signals have moved
    std::array<CString, SignalFieldCount> m_longest; // by field
    CString m_tipText;
};
