#pragma once

#include "platform/toolkit/report/Columns.h"

// The column captions. Replaceable: the grid only asks for its height, lets it draw and hands it the mouse.
class CXTPReportHeader : public CObject {
public:
    DECLARE_DYNAMIC(CXTPReportHeader)

    CXTPReportHeader(CXTPReportControl* control, CXTPReportColumns* columns)
        : m_control(control)
        , m_columns(columns)
    {
    }

    CXTPReportControl* GetControl() const { return m_control; }
    CXTPReportColumns* GetColumns() const { return m_columns; }

    virtual int GetHeight(CDC* dc, int width);
    // Places the columns in the rectangle, which may begin left of the window when the grid is scrolled.
    virtual void AdjustLayout(const CRect& rect);
    const CRect& GetRect() const { return m_rect; }
    virtual void Draw(CDC* dc, const CRect& rect);

    virtual CXTPReportColumn* HitTest(CPoint point) const;
    // The column whose right border is there.
    virtual CXTPReportColumn* HitTestBorder(CPoint point) const;

    // Sorts by the column; by the one that sorts already in the opposite order.
    virtual void OnClickColumn(CXTPReportColumn* column);

    virtual void OnLButtonDown(CPoint point);
    virtual void OnMouseMove(CPoint point);
    virtual void OnLButtonUp(CPoint point);
    virtual void OnCancelMode();
    bool IsTracking() const { return m_track != Track::None; }
    CXTPReportColumn* GetHotColumn() const { return m_hot; }
    CXTPReportColumn* GetPressedColumn() const { return m_track == Track::Press ? m_tracked : nullptr; }
    void SetHotColumn(CXTPReportColumn* column);

    BOOL m_allowsResize = TRUE;
    BOOL m_allowsReorder = TRUE;
    BOOL m_allowsSort = TRUE;

protected:
    CXTPReportControl* m_control;
    CXTPReportColumns* m_columns;
    CRect m_rect;

private:
    enum class Track { None, Press, Resize, Move };
    int GetDropPosition(CPoint point) const;

    Track m_track = Track::None;
    CXTPReportColumn* m_tracked = nullptr;
    CXTPReportColumn* m_hot = nullptr;
    CPoint m_start;
    int m_startWidth = 0;
    int m_dropPosition = -1;
};
