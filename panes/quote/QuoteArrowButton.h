#pragma once

#include "platform/afx.h"
#include "platform/ctl/button.h"

// Their control ids are the commands that they send.
enum QuoteArrowId : UINT { ID_QUOTE_COLUMNLEFT = 8068, ID_QUOTE_COLUMNRIGHT = 8069 };

// One of the two small buttons that shift the columns of a quote pane.
class CQuoteArrowButton : public CButton {
public:
    void PaintArrow(CDC* dc, const CRect& rect, UINT id, bool isPressed = false) const;
    void DrawItem(DRAWITEMSTRUCT* draw) override;

private:
    BOOL OnEraseBkgnd(CDC*) { return TRUE; }
    void OnLButtonUp(UINT flags, CPoint point);

    DECLARE_MESSAGE_MAP()
};
