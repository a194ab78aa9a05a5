#pragma once

#include "platform/afx.h"

// To the strip's owner.
constexpr UINT WM_DOCTAB_SELECTED = WM_USER + 0x25c; // wParam: tab
constexpr UINT WM_DOCTAB_CLOSE = WM_USER + 0x25e; // the shown tab
constexpr UINT WM_DOCTAB_MENU
    = WM_USER + 0x260; // wParam: address of the POINT that was clicked, in the owner's coordinates

// What the owner answers.
constexpr LRESULT DocTabDone = 1;
constexpr LRESULT DocTabNothingChosen = 255;
constexpr LRESULT DocTabImpossible = -1;

// The tabs of a page's cell, above its panes, or of the pages, at the left edge. The owner keeps what they stand for
// and selects: a click only tells it.
class CBaseMultiDocTabCtrl : public CWnd {
public:
    DECLARE_DYNCREATE(CBaseMultiDocTabCtrl)

    using CWnd::Create;
    BOOL Create(DWORD style, const RECT& rect, CWnd* parent, UINT id, BOOL isVertical = FALSE);

    // The strip, text and back of the selected tab, text and back of the others.
    void SetColors(
        COLORREF strip, COLORREF selectedText, COLORREF selectedBack, COLORREF text, COLORREF back, int colorStyle);
    void SetTabFont(const CFont* font, BOOL redraw = TRUE); // copied

    // The shown tab has a button that closes it while this holds.
    void SetCloseCondition(std::function<bool()> canClose) { m_canClose = std::move(canClose); }

    int InsertTab(int index, const char* text);
    BOOL DeleteTab(int index);
    void DeleteAllTabs();
    int GetTabCount() const { return static_cast<int>(m_tabs.size()); }
    int GetCurSel() const { return m_selected; }
    void SelectTab(int index); // the owner is not told
    CString GetTabText(int index) const;
    void SetTabText(int index, const char* text);
    const CString& GetCaptionText() const { return m_caption; }
    void SetCaptionText(const char* text); // at the end of a horizontal strip
    BOOL IsVertical() const { return m_isVertical; }
    void Recalc();
    void PrintTo(CDC* dc);

    INT_PTR OnToolHitTest(CPoint point, TOOLINFO* info) const override;

protected:
    int OnCreate(const CREATESTRUCT* create);
    void OnSize(UINT type, int width, int height);
    void OnPaint();
    BOOL OnEraseBkgnd(CDC*) { return TRUE; }
    LRESULT OnPrintClient(WPARAM wParam, LPARAM lParam);
    void OnLButtonDown(UINT flags, CPoint point);
    void OnRButtonDown(UINT flags, CPoint point);
    void OnContextMenu(CWnd*, CPoint) { } // shown on the press
    void OnMouseMove(UINT flags, CPoint point);
    void OnMouseLeave();
    BOOL OnMouseWheel(UINT flags, short delta, CPoint point);
    DECLARE_MESSAGE_MAP()

private:
    struct Tab {
        CString text;
        int length = 0; // along the strip, as its text needs it
        CRect place; // empty while it is scrolled away
    };

    int HitTest(CPoint point) const;
    CRect GetCloseRect() const; // on the selected tab, while the mouse is over it
    void ChooseTabAt(CPoint point);
    void AskForMenu(CPoint point);
    void Place();
    void Draw(CDC& dc);
    void DrawTab(CDC& dc, const Tab& tab, bool isSelected, bool isHot);
    LRESULT TellOwner(UINT message, WPARAM wParam = 0);

    std::vector<Tab> m_tabs;
    std::function<bool()> m_canClose;
    int m_selected = -1;
    int m_first = 0; // scrolled to
    int m_hot = -1;
    CString m_caption;
    CRect m_captionRect;
    CRect m_moreRect; // opens the menu of all tabs when some are scrolled away
    BOOL m_isVertical = FALSE;
    CFont m_font;
    int m_colorStyle = 0;
    COLORREF m_strip = RGB(0, 0, 0);
    COLORREF m_selectedText = RGB(255, 255, 255);
    COLORREF m_selectedBack = RGB(0, 0, 0);
    COLORREF m_text = RGB(160, 160, 160);
    COLORREF m_back = RGB(0, 0, 0);
};
