#pragma once

#include "shell/IFrameMgr.h"
#include "ui/grid/GridLook.h"
#include "ui/quote/PressedQuote.h"

class CQuoteDataArray;

// A list of quotes whose symbols are links. It scrolls by whole rows: an "entry" counts in the whole list, a "row" from
// the top of what is shown.
class CLiveGrid : public CGrid, private IServerTimeNotify {
public:
    DECLARE_DYNAMIC(CLiveGrid)

    ~CLiveGrid() override;

    BOOL Create(CWnd* parent, UINT id);
    void EnableServerTime(bool isEnabled); // the clock's tick ends the change marks; on after Create
    int GetTopRow() const { return m_topRow; }

protected:
    virtual std::optional<GridCell> FindLink(CPoint point) const = 0; // the cell whose symbol's text lies there
    virtual CString GetTipText(UINT_PTR tool) const = 0;
    virtual bool IsListEmpty() const = 0;
    virtual bool IsStill() const = 0; // the user moves borders: change marks stay meanwhile
    virtual CQuoteDataArray* FindRowData(int row) const = 0; // null: it has none
    virtual int GetShownField(int column) const = 0;
    virtual CFontRef* GetTextFont() const = 0; // null: nothing is written

    void ForgetMarks() { m_alertMarks.Reset(GetSafeHwnd()); } // rows or symbols have moved
    void MoveTopRow(int entry);
    bool IsHot(const GridCell& cell) const { return m_hotCell == Place { m_topRow + cell.row, cell.column }; }
    virtual COLORREF GetRowColor(int row) const;
    INT_PTR OfferTip(UINT_PTR tool, const CRect& rect, TOOLINFO* info) const; // from OnToolHitTest
    void PassMenuOn(CPoint screen); // to the parent

    int GetTextHeight() const override;
    void DrawBackground(CDC* dc, const CRect& clip) override;

    void OnDestroy();
    void OnPaint();
    void OnMouseMove(UINT flags, CPoint point);
    void OnMouseLeave();
    void OnLButtonUp(UINT flags, CPoint point);
    BOOL OnToolTipText(UINT id, NMHDR* header, LRESULT* result);
    DECLARE_MESSAGE_MAP()

    struct Place {
        int entry = -1;
        int column = -1;
        bool operator==(const Place&) const = default;
    };
    int m_topRow = 0;
    Place m_hotCell; // its symbol's text is under the mouse
    int m_hotHeader = -1;
    PressedQuote m_pressed; // a double click is for this alone
    GridAlertMarks m_alertMarks;

private:
    void OnServerTimeNotify() override;
    void SetHotCell(Place place);
    void SetHotHeader(int column);

    CString m_tipText;
};
