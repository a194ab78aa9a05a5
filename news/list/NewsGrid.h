#pragma once

#include "libs/controls/ToolTip.h"
#include "libs/market/rwtypes.h"
#include "news/list/NewsCursor.h"
#include "ui/grid/Grid.h"

class CFontRef;
class CNewsArray;

// Whose headlines a grid shows. Null: there are none yet, or no settings to take a font from.
class INewsListOwner {
public:
    virtual const CNewsArray* GetNews() const = 0;
    virtual CFontRef* GetNewsFont() const = 0;

protected:
    ~INewsListOwner() = default;
};

// Headlines, a row each. Clicks reach the parent as GridRowClicked, double clicks as they are.
class CNewsGrid : public CGrid {
public:
    explicit CNewsGrid(const INewsListOwner& owner)
        : m_owner(owner)
    {
    }

    BOOL CreateGrid(CWnd* parent, UINT id);
    void UpdateFont();
    void FitColumns();

    // After the list was changed or replaced. What was selected and what stood at the top stay; nothing is selected
    // while that headline is gone. Who has the newest one at the top and hasn't chosen it follows it.
    void FollowList();
    void GoToNewest(); // also in a list that has still to come; nothing is chosen any more
    bool HandleKey(UINT key); // true: the selection may be another
    bool Scroll(int code, int thumbPosition);
    void Select(int index);
    void ChooseSelected() { m_isChosen = m_cursor.GetCount() > 0; }
    void SetFocusLook(bool hasFocus);
    void SetSelectedColor(int id) { m_selectedColor = id; }

    const NewsCursor& GetCursor() const { return m_cursor; }
    int HitTestRow(CPoint point) const; // the headline's place in the list; -1: none
    void Draw(CDC& dc) { PaintTo(&dc); }
    int GetRowHeight() const override { return CGrid::GetRowHeight() + 2; }

protected:
    void DrawBackground(CDC* dc, const CRect& clip) override;
    void DrawGridRow(int row, const CRect& rowRect, CDC* dc) override;
    void DrawGridCell(int row, int column, const CRect& cell, CDC* dc) override;

private:
    enum Column { MarkerColumn, TimeColumn, TitleColumn, ColumnCount };

    const CNewsArray* GetNews() const { return m_owner.GetNews(); }
    void ShowList(int selected, int top);
    void Remember();
    void SetHover(int index);
    void ShowTip();

    void OnSize(UINT type, int width, int height);
    void OnMouseMove(UINT flags, CPoint point);
    void OnMouseLeave() { SetHover(-1); }
    void OnLButtonDblClk(UINT flags, CPoint point);

    const INewsListOwner& m_owner;
    NewsCursor m_cursor;
    std::optional<RwNewsHeadline> m_selectedNews, m_topNews;
    bool m_isChosen = false; // the selected one, by the reader
    int m_hover = -1; // a place in the list
    bool m_hasFocusLook = true;
    int m_selectedColor = 204; // the row's ground, in the color set
    CQOToolTip m_toolTip;

    DECLARE_MESSAGE_MAP()
};

// "03/15 09:30"
CString FormatNewsTime(const RwNewsHeadline& headline);
