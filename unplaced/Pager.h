#pragma once

#include "platform/ctl/common.h"

constexpr UINT PGN_SCROLL = -901;
constexpr UINT PGN_CALCSIZE = -902;
constexpr DWORD PGF_CALCWIDTH = 1;
constexpr DWORD PGF_CALCHEIGHT = 2;

// How large the child wants to be; the parent writes its answer.
struct NMPGCALCSIZE {
    NMHDR hdr;
    DWORD dwFlag = 0;
    int iWidth = 0;
    int iHeight = 0;
};

struct NMPGSCROLL {
    NMHDR hdr;
    int iDir = 0; // below 0: up
    int iScroll = 0; // pixels; the parent may change it
};

// Shows a part of a taller child, with buttons to scroll where something is hidden.
class CXTPagerCtrl : public CWnd {
public:
    DECLARE_DYNCREATE(CXTPagerCtrl)

    using CWnd::Create;
    BOOL Create(DWORD style, const RECT& rect, CWnd* parent, UINT id);

    void SetChild(CWnd* child);
    void SetButtonSize(int size) { m_buttonSize = size; }
    void SetBorder(int border) { m_border = border; }
    void RecalcSize();
    int GetPos() const { return m_position; }
    void SetPos(int position);

protected:
    void OnSize(UINT type, int width, int height);
    void OnPaint();
    void OnLButtonDown(UINT flags, CPoint point);
    void OnLButtonUp(UINT flags, CPoint point);
    void OnTimer(UINT_PTR id);
    BOOL OnMouseWheel(UINT flags, short delta, CPoint point);
    BOOL OnCommand(WPARAM wParam, LPARAM lParam) override;
    DECLARE_MESSAGE_MAP()

private:
    CRect GetButton(bool isUp) const; // empty when there is nothing to see that way
    int GetRange() const;
    void Scroll(int direction);
    void Place();

    HWND m_child = nullptr;
    int m_buttonSize = 12;
    int m_border = 0;
    int m_position = 0;
    int m_childHeight = 0;
    int m_direction = 0;
};
