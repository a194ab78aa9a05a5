#pragma once

#include "platform/toolkit/core/XtDefs.h"

class CToolTipCtrl;

constexpr int xtpToolTipStandard = 5; // the system's plain look

// How the tips of one family of windows look. The windows answer OnToolHitTest.
class CXTPToolTipContext : public CObject {
public:
    DECLARE_DYNCREATE(CXTPToolTipContext)

    void SetStyle(int style) { m_style = style; }
    int GetStyle() const { return m_style; }
    void SetMargin(const CRect& margin) { m_margin = margin; }
    const CRect& GetMargin() const { return m_margin; }
    void SetMaxTipWidth(int width) { m_maximumWidth = width; }
    void SetFont(CFont* font);
    void ShowTitleAndDescription(BOOL showTitle, BOOL showDescription)
    {
        m_showsTitle = showTitle, m_showsDescription = showDescription;
    }
    BOOL IsTitleShown() const { return m_showsTitle; }
    BOOL IsDescriptionShown() const { return m_showsDescription; }

    // Called by a window before its tip shows.
    void Apply();

    // For OnToolHitTest: a tip with this text over a part of the window.
    static void FillInToolInfo(
        TOOLINFO* info, const CWnd* window, const CRect& rect, INT_PTR toolId, const CString& text);

private:
    int m_style = xtpToolTipStandard;
    CRect m_margin { 2, 2, 2, 2 };
    int m_maximumWidth = 240;
    std::unique_ptr<CFont> m_font;
    BOOL m_showsTitle = FALSE;
    BOOL m_showsDescription = TRUE;
};
