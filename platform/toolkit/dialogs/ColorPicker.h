#pragma once

#include "platform/toolkit/dialogs/Button.h"
#include "platform/win/control.h"

#include <span>

// Asks a color button to open its pop-up.
constexpr UINT WM_XT_SHOWCOLORPOPUP = 0x2745;
// WM_COMMAND code to the parent: a color was chosen.
constexpr int XTN_COLORCHOSEN = 10028;

constexpr DWORD xtColorShowMore = 64; // with a way to all other colors

// Squares of colors to choose from. Tells its owner by XTN_COLORCHOSEN and closes. The owner keeps the keyboard, and
// the keys come from there: a window manager gives it to a new window late or never.
class CXTColorPopup : public CWnd, private MessageObserver {
public:
    DECLARE_DYNCREATE(CXTColorPopup)

    explicit CXTColorPopup(BOOL isSelfDeleting = TRUE)
        : m_isSelfDeleting(isSelfDeleting)
    {
    }
    ~CXTColorPopup() override;

    using CWnd::Create;
    // Below the anchor, which is on the screen, or above it where there is more room. CLR_DEFAULT: there is no default.
    BOOL Create(const CRect& anchor, CWnd* owner, DWORD style, std::span<const COLORREF> colors, COLORREF current,
        COLORREF defaultColor);

    COLORREF GetColor() const { return m_color; }

protected:
    virtual void OnColorChosen(COLORREF color);
    void PostNcDestroy() override;

    void OnPaint();
    void OnMouseMove(UINT flags, CPoint point);
    void OnLButtonDown(UINT flags, CPoint point);
    void OnRButtonDown(UINT flags, CPoint point) { OnLButtonDown(flags, point); }
    void OnLButtonUp(UINT flags, CPoint point);
    void OnCaptureChanged(CWnd* next);
    DECLARE_MESSAGE_MAP()

private:
    enum : int { None = -1, Default = -2, More = -3 };
    CRect GetCellRect(int cell) const;
    int HitTest(CPoint point) const;
    bool OnObserved(HWND window, UINT message, WPARAM wParam, LPARAM lParam, LRESULT& result) override;
    void OnKey(UINT key);
    void Choose(int cell);
    void Close();

    BOOL m_isSelfDeleting;
    HWND m_owner = nullptr;
    DWORD m_style = 0;
    std::vector<COLORREF> m_colors;
    COLORREF m_color = 0;
    COLORREF m_default = CLR_DEFAULT;
    int m_hot = None;
    bool m_isBusy = false; // while the dialog of all colors is open
};

// A button that shows its color and opens the pop-up.
class CXTColorPicker : public CXTButton {
public:
    DECLARE_DYNCREATE(CXTColorPicker)

    COLORREF GetColor() const { return m_color == CLR_DEFAULT ? m_default : m_color; }
    void SetColor(COLORREF color); // CLR_DEFAULT: the default one
    COLORREF GetDefaultColor() const { return m_default; }
    void SetDefaultColor(COLORREF color);
    void ModifyCPStyle(DWORD remove, DWORD add) { m_style = (m_style & ~remove) | add; }
    DWORD GetCPStyle() const { return m_style; }

    void DrawItem(DRAWITEMSTRUCT* draw) override;

protected:
    LRESULT OnShowPopup(WPARAM wParam, LPARAM lParam);
    void OnClicked();
    BOOL OnCommand(WPARAM wParam, LPARAM lParam) override;
    DECLARE_MESSAGE_MAP()

private:
    DWORD m_style = 0;
    COLORREF m_color = CLR_DEFAULT;
    COLORREF m_default = RGB(0, 0, 0);
};
