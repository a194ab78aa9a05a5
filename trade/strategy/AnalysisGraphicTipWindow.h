#pragma once

#include "platform/afx.h"

#include <vector>

// Beside the pointer: what the curves say at its price.
class CAnalysisGraphicTipWindow : public CWnd {
public:
    struct Line {
        CString name, value;
        COLORREF color = CLR_DEFAULT;
    };

    ~CAnalysisGraphicTipWindow() override;

    BOOL CreateTip(CWnd* parent);
    // The first lines are a heading, which a line parts from the others.
    void Show(std::vector<Line> lines, int headingLines, CPoint pointer);
    void Hide() { ShowWindow(SW_HIDE); }

private:
    void OnPaint();
    void OnMouseMove(UINT, CPoint) { Hide(); }

    std::vector<Line> m_lines;
    int m_headingLines = 0;

    DECLARE_MESSAGE_MAP()
};
