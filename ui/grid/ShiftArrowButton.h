#pragma once

#include "platform/afx.h"
#include "platform/ctl/button.h"

// The usual ones.
enum ColumnArrowId : UINT { ID_COLUMNS_LEFT = 8068, ID_COLUMNS_RIGHT = 8069 };

// One of the small buttons that shift the columns of a table. Its control id is the command that it sends.
class CShiftArrowButton : public CButton {
public:
    explicit CShiftArrowButton(bool pointsRight)
        : m_pointsRight(pointsRight)
    {
    }
    void PaintArrow(CDC* dc, const CRect& rect, bool isPressed = false) const;
    void DrawItem(DRAWITEMSTRUCT* draw) override;

private:
    BOOL OnEraseBkgnd(CDC*) { return TRUE; }
    void OnLButtonUp(UINT flags, CPoint point);

    bool m_pointsRight;

    DECLARE_MESSAGE_MAP()
};
