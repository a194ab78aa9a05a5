#pragma once

#include "panes/option/OptionPane.h"
#include "ui/grid/Grid.h"
#include "ui/quote/PressedQuote.h"

class CFontRef;
struct QuoteCellSource;

// The calls or the puts of an option chain. It has no quotes of its own: the pane tells it what stands where.
class COptGrid : public CGrid {
public:
    DECLARE_DYNAMIC(COptGrid)

    COptGrid(IOptionPane& pane, OptionControlId id); // CallGridId or PutGridId
    ~COptGrid() override;

    BOOL Create(); // a child of the pane

    // ---- Columns: fields, or contracts while the pane is transposed
    void SetColumns(const std::vector<CString>& titles, const std::vector<UINT>& widths); // as many as each other
    std::vector<UINT> GetWidths() const;
    void ResizeColumn(int column, int width); // by the user, so the pane saves it
    void ResetScroll();
    void ShiftColumns(bool isRight); // to the next one that is cut
    void SetLeftAligned(bool isLeftAligned); // else, when all columns fit, the room left over stands before them
    void RecalcLayout() override;
    int GetTextHeight() const override;
    std::optional<int> HitTestColumn(CPoint onScreen) const; // by its heading

    // ---- Changes. Cheap enough for every tick: a cell is painted once, when the ticks in hand are done.
    void RepaintField(int row, int field); // of the page

protected:
    void DrawBackground(CDC* dc, const CRect& clip) override;
    void DrawHeaderCell(int column, const CRect& cell, CDC* dc) override;
    void DrawGridRow(int row, const CRect& rowRect, CDC* dc) override;
    void DrawGridCell(int row, int column, const CRect& cell, CDC* dc) override; // its background too
    void RedrawCells(std::span<const GridCell> cells, CDC* dc) override;

    virtual bool HasRow(int row) const;
    // True: the order form would take that cell, and has taken it as it was pressed unless that `onlyAsks`.
    virtual bool OfferToTrade(const GridCell& cell, bool onlyAsks);
    // By the first click of two. The second is for the same content alone, at the prices of that moment.
    virtual void NotePressed(const std::optional<GridCell>& cell);
    virtual bool IsPressed(const GridCell& cell) const;
    CFontRef* GetFontOf(int kind) const; // by FontKind; null without settings
    COLORREF GetRowColor(int row) const;
    void DrawRowBackground(CDC* dc, const GridCell& cell);
    void DrawContent(CDC* dc, const GridCell& cell, const QuoteCellSource& source, int colorId = -1);

    void OnSize(UINT type, int width, int height);
    BOOL OnSetCursor(CWnd* window, UINT hitTest, UINT message);
    void OnMouseMove(UINT flags, CPoint point);
    void OnMouseLeave();
    void OnLButtonDown(UINT flags, CPoint point);
    void OnLButtonUp(UINT flags, CPoint point);
    void OnLButtonDblClk(UINT flags, CPoint point);
    DECLARE_MESSAGE_MAP()

    IOptionPane& m_pane;

private:
    struct Content {
        const OptionRow* row = nullptr;
        int pageRow = 0;
        int field = 0;
        CStockKey* key = nullptr;
    };

    bool IsCallSide() const { return m_id == CallGridId; }
    const std::vector<OptionRow*>* GetPageRows() const;
    std::optional<Content> GetContent(int row, int column) const; // none for a gap
    void DrawQuote(CDC* dc, const Content& content, const GridCell& cell);
    void DrawComputed(CDC* dc, const Content& content, const GridCell& cell);
    bool OfferArbitrage(const Content& content, bool onlyAsks);
    void SetHotHeader(int column);

    OptionControlId m_id;
    bool m_isLeftAligned = true;
    int m_hotHeader = -1;
    PressedQuote m_pressed;
};
