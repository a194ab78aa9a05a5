#pragma once

#include "platform/afx.h"

// The steps of a wizard, one below the other. A click sends the parent WM_LBUTTONDOWN with the entry's index as lParam.
class CVerticalTab : public CWnd {
public:
    DECLARE_DYNCREATE(CVerticalTab)

    using CWnd::Create;
    BOOL Create(DWORD style, const RECT& rect, CWnd* parent, UINT id);

    void AddHeader(const char* title, const char* description);
    void RemoveAll();
    void SetActiveTab(int index);
    void SetFixedTab(int index); // marked
    int GetActiveTab() const { return m_active; }
    int GetTabCount() const { return static_cast<int>(m_steps.size()); }

protected:
    void OnPaint();
    BOOL OnEraseBkgnd(CDC*) { return TRUE; }
    void OnLButtonDown(UINT flags, CPoint point);
    void OnMouseMove(UINT flags, CPoint point);
    void OnMouseLeave();
    DECLARE_MESSAGE_MAP()

private:
    struct Step {
        CString title;
        CString description;
    };
    CRect GetStepRect(int index) const;
    int HitTest(CPoint point) const;

    std::vector<Step> m_steps;
    int m_active = -1;
    int m_fixed = -1;
    int m_hot = -1;
};
