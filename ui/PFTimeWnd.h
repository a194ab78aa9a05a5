#pragma once

#include "libs/controls/IconButton.h"
#include "platform/ctl/edit.h"

// Shows a range of dates. It takes no input.
class CPFEdit : public CEdit {
public:
    void SetRange(int start, int end);
    void Print(CDC& dc, const CRect& place);

private:
    void OnChar(UINT, UINT, UINT) { }
    void OnButton(UINT, CPoint) { }

    DECLARE_MESSAGE_MAP()
};

// A range of dates (yyyymmdd) with a menu of the standard periods. The menu's commands go through the main frame to the
// pane around it, which answers with SetPeriod.
class CPFTimeWnd : public CWnd {
public:
    static constexpr UINT FirstPeriodCommand = 60026, LastPeriodCommand = 60035;

    CPFTimeWnd();

    int GetFullWidth();
    void SetRange(int start, int end) { m_range.SetRange(start, end); }
    void SetPeriod(int period, int end); // 1 to 10, by the commands' order; any other changes nothing
    void Print(CDC& dc);

private:
    BOOL PreCreateWindow(CREATESTRUCT& create) override;
    int OnCreate(const CREATESTRUCT* create);
    void OnSize(UINT type, int width, int height);
    void OnPaint();
    BOOL OnEraseBkgnd(CDC*) { return TRUE; }
    void OnPeriodButton();
    void DrawBackground(CDC& dc);

    CQOIconButton m_periodButton;
    CPFEdit m_range;
    CFont m_rangeFont;
    CFont m_labelFont;
    CRect m_labelRect;

    DECLARE_MESSAGE_MAP()
};
