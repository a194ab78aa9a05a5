#pragma once

#include "platform/afx.h"
#include "platform/ctl/button.h"

// Their control ids are the commands that they send.
enum ColumnArrowId : UINT { ID_COLUMNS_LEFT = 8068, ID_COLUMNS_RIGHT = 8069 };

// One of the two small buttons that shift the columns of a pane.
class CColumnArrowButton : public CButton {
public:
    void PaintArrow(CDC* dc, const CRect& rect, UINT id, bool isPressed = false) const;
    void DrawItem(DRAWITEMSTRUCT* draw) override;

private:
    BOOL OnEraseBkgnd(CDC*) { return TRUE; }
    void OnLButtonUp(UINT flags, CPoint point);

    DECLARE_MESSAGE_MAP()
};
