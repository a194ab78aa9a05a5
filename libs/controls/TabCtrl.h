#pragma once

#include "libs/controls/IconButton.h"
#include "platform/win/control.h"

#include <vector>

constexpr int QOTCN_SELCHANGE = 1;
constexpr int QOTCN_ROTATE = 7;

// A strip of tabs with buttons to scroll it, to list its tabs and to let the owner's timer turn them. Tells its parent
// by WM_COMMAND with the codes above.
class CQOTabCtrl : public CWnd {
public:
    DECLARE_DYNCREATE(CQOTabCtrl)

    using CWnd::Create;
    BOOL Create(DWORD style, const RECT& rect, CWnd* parent, UINT id);

    int InsertTab(int position, const char* text, int image = 0);
    BOOL DeleteTab(int index);
    void RemoveAllTabs();
    int GetTabCount() const { return static_cast<int>(m_tabs.size()); }
    int GetCurSel() const { return m_selected; } // -1: none
    BOOL SetCurSel(int index, BOOL notify = FALSE);
    void SetTabBitmap(int kind); // from 1
    void SetBKColor(int colorStyle, COLORREF color);
    void SetTabRotate(BOOL rotate); // shows the button pressed
    BOOL GetTabRotate() const { return m_isRotating; }
    void SetShowRotationBtn(BOOL show);
    void PrintingScrollControl(CDC* dc, BOOL isShown); // the buttons that show

    INT_PTR OnToolHitTest(CPoint point, TOOLINFO* info) const override;

    virtual void RecalcTabLayout();
    virtual CSize MeasureTabText(int index, BOOL selected, const CString& text);
    virtual int GetButtonAreaWidth();
    virtual void GetTabListRect(RECT& rect);
    virtual int HitTestTab(CPoint point, RECT& tab);
    virtual void DrawTabList(CDC* dc, CRect rect);
    virtual void DrawTab(CDC* dc, int index, const CRect& rect);
    virtual void OnMenuButton(); // a menu of all tabs
    virtual void GetToolTipText(int index, CString& text); // by default of tabs whose text is cut
    virtual void GetMenuText(int index, CString& text);
    virtual void PrintToDC(CDC* dc);

protected:
    struct TabRecord {
        CString text;
        int width = 0;
        int image = 0;
    };

    enum : UINT { PreviousButtonId = 1, MenuButtonId, NextButtonId, RotationButtonId };
    static constexpr int SkinKinds = 4;
    static constexpr int SkinStyles = 6;
    static constexpr CSize SkinSize { 450, 18 };

    // Of those buttons that have a window; the edge of their square pictures.
    void SetButtonIconSize(int edge);
    void PlaceButtonsLeftOf(int right); // those that are due

    std::vector<TabRecord> m_tabs;
    int m_selected = -1;
    int m_firstVisible = 0;
    int m_visibleCount = 0;
    BOOL m_isScrolling = FALSE;
    int m_bitmapKind = 1;
    int m_colorStyle = 0;
    COLORREF m_backColor = RGB(255, 255, 255);
    CFont m_tabFont;
    BOOL m_isRotating = FALSE;
    BOOL m_showsRotation = TRUE;
    CQOIconButton m_previousButton;
    CQOIconButton m_menuButton;
    CQOIconButton m_nextButton;
    CQOIconButton m_rotationButton;

    // Element (kind - 1) * 6 + style; filled when the first strip is created.
    static CBitmap m_TagBitmap[SkinKinds * SkinStyles];

    int OnCreate(const CREATESTRUCT* create);
    void OnSize(UINT type, int width, int height);
    void OnPaint();
    BOOL OnEraseBkgnd(CDC*) { return TRUE; }
    LRESULT OnPrintClient(WPARAM wParam, LPARAM lParam);
    void OnLButtonDown(UINT flags, CPoint point);
    void OnPreviousButton() { SetCurSel(m_selected - 1, TRUE); }
    void OnMenuClicked() { OnMenuButton(); }
    void OnNextButton() { SetCurSel(m_selected + 1, TRUE); }
    void OnRotationButton() { NotifyCommand(m_hWnd, QOTCN_ROTATE); }
    DECLARE_MESSAGE_MAP()

private:
    void Paint(CDC& dc);
    void PrepareSkin() const;
    CRect GetTabRect(int index); // empty when it is scrolled away
};
