#pragma once

#include "pages/pane/PaneWnd.h"

class CFontRef;

// What a tab without content shows: an invitation to choose some, in a flashing frame. Also stands in for a kind of
// pane that this program lacks.
class CUnassignedPaneWnd : public CPaneWnd {
public:
    DECLARE_DYNCREATE(CUnassignedPaneWnd)

    void Draw(CDC* dc) override;

private:
    int OnCreate(const CREATESTRUCT* create);
    void OnSize(UINT, int, int) { Invalidate(FALSE); }
    void OnTimer(UINT_PTR id);
    void OnKeyDown(UINT key, UINT repeats, UINT flags);
    void OnLButtonDown(UINT flags, CPoint point);
    void OnLButtonDblClk(UINT flags, CPoint point);
    BOOL OnSetCursor(CWnd* window, UINT hitTest, UINT message);
    LRESULT OnLookChanged(WPARAM, LPARAM);

    bool IsStandingIn() const;
    CFontRef* ChooseCaptionFont(CDC* dc, const CString& caption, int width) const;
    void DrawMissingKindNote(CDC* dc, CRect place, COLORREF color) const;

    bool m_isFlashed = false;
    CRect m_frame; // as last drawn

    DECLARE_MESSAGE_MAP()
};
