#pragma once

#include "libs/controls/FlatScrollbar.h"
#include "util/FontSize.h"

class CColorSet;

// Where the items of a link grid stand, and where the keys lead.
struct LinkGridShape {
    enum Order { Across, Down };

    int GetRows() const { return columns > 0 ? (count + columns - 1) / columns : 0; }
    int RowOf(int index) const { return order == Across ? index / columns : index % GetRows(); }
    int ColumnOf(int index) const { return order == Across ? index % columns : index / GetRows(); }
    int IndexAt(int row, int column) const; // -1: no item there
    int Move(int hot, UINT key, int pageRows) const; // `hot` may be -1

    Order order = Across;
    int count = 0;
    int columns = 4;
};

// In the WM_NOTIFY, code 0, that tells the parent of a click or of Enter.
struct LinkGridChoice {
    NMHDR header;
    int index;
};

// A title above short texts to choose from, in the largest font whose columns fit.
class CQOLinkGridWnd : public CWnd {
public:
    struct Item {
        CString name;
        CString link; // the owner's
        bool operator==(const Item&) const = default;
    };

    explicit CQOLinkGridWnd(LinkGridShape::Order order = LinkGridShape::Across) { m_shape.order = order; }

    void SetItems(const CString& title, std::vector<Item> items, int columns); // the first one is hot
    void SetMessage(const CString& title, const CString& text); // one line that can't be chosen
    void SetColors(const CColorSet& colors);
    void SetFontSize(int itemSize, int titleSize);

    const std::vector<Item>& GetItems() const { return m_items; }
    bool SetHotItem(int index); // and scrolls to it
    CRect GetItemRect(int index) const;
    void HandleKey(UINT key);
    void Print(CDC& dc, int scale);

private:
    int OnCreate(const CREATESTRUCT* create);
    void OnSize(UINT, int, int) { Arrange(); }
    void OnPaint();
    BOOL OnEraseBkgnd(CDC*) { return TRUE; }
    void OnMouseMove(UINT flags, CPoint point);
    void OnLButtonDown(UINT flags, CPoint point);
    void OnVScroll(UINT code, UINT position, CScrollBar*);
    BOOL OnMouseWheel(UINT flags, short delta, CPoint point);

    void Arrange();
    void FitFont(CDC& dc, int width);
    int MeasureCell(CDC& dc, CFontRef* font) const;
    void ScrollTo(int firstRow);
    int HitTest(CPoint point) const;
    void TellChoice();
    void Draw(CDC& dc) const;

    LinkGridShape m_shape;
    CString m_title;
    std::vector<Item> m_items;
    bool m_isMessage = false;
    int m_hot = -1;
    CPoint m_lastMouse;

    CFontSize m_itemFont, m_titleFont;
    COLORREF m_back = RGB(255, 255, 255), m_titleColor = 0, m_titleBorder = 0, m_textColor = 0, m_hotColor = 0;
    CFlatScrollbar m_scrollBar;
    CRect m_titleRect, m_cellsRect;
    int m_rowHeight = 1, m_pageRows = 0, m_firstRow = 0;

    DECLARE_MESSAGE_MAP()
};

class CQONavigateGridWnd : public CQOLinkGridWnd {
public:
    CQONavigateGridWnd()
        : CQOLinkGridWnd(LinkGridShape::Down)
    {
    }
};
