#pragma once

#include "platform/afx.h"

class CFontRef;

// The two texts at the right end of a quote pane's caption band that act as buttons, and the room left beside them.
class CQuoteCaptionBand {
public:
    enum class Button { None, EditSymbols, Columns };

    // `free` is the band right of the list selectors. A button that doesn't fit there is left out.
    void Arrange(CDC& dc, CFontRef& font, const CRect& free, bool showsEditSymbols, bool showsColumns);
    Button HitTest(CPoint point) const;
    CRect GetButtonRect(Button button) const; // empty when it is not shown

    void SetHovered(CWnd& pane, Button button);

    void DrawButtons(CDC& dc, CFontRef& font, COLORREF color) const;
    CRect GetTitleRect() const { return m_title; }

private:
    CRect m_editSymbols;
    CRect m_columns;
    CRect m_title;
    Button m_hovered = Button::None;
};

void DrawCaptionText(CDC& dc, CFontRef& font, COLORREF color, const CString& text, CRect rect);
