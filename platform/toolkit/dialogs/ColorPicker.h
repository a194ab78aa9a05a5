#pragma once

#include "platform/toolkit/dialogs/Button.h"

#include <span>

// Asks a colour button to open its pop-up.
constexpr UINT WM_XT_SHOWCOLORPOPUP = 0x2745;
// WM_COMMAND code to the parent: a colour was chosen.
constexpr int XTN_COLORCHOSEN = 10028;

constexpr DWORD xtColorShowMore = 64; // with a way to all other colours

// Squares of colours to choose from. Tells its owner by XTN_COLORCHOSEN and closes.
class CXTColorPopup : public CWnd {
public:
    DECLARE_DYNCREATE(CXTColorPopup)

    explicit CXTColorPopup(BOOL isSelfDeleting = TRUE, BOOL = FALSE)
        : m_isSelfDeleting(isSelfDeleting)
    {
    }
    ~CXTColorPopup() override;

    using CWnd::Create;
    // Below the anchor, which is on the screen, or above it where there is more room. CLR_DEFAULT: there is no default.
    BOOL Create(const CRect& anchor, CWnd* owner, DWORD style, std::span<const COLORREF> colours, COLORREF current,
        COLORREF defaultColour);

    COLORREF GetColor() const { return m_colour; }

protected:
    virtual void OnColorChosen(COLORREF colour);
    void PostNcDestroy() override;

    void OnPaint();
    void OnMouseMove(UINT flags, CPoint point);
    void OnLButtonUp(UINT flags, CPoint point);
    void OnKeyDown(UINT key, UINT repeat, UINT flags);
    void OnKillFocus(CWnd* next);
    UINT OnGetDlgCode() { return DLGC_WANTALLKEYS; }
    DECLARE_MESSAGE_MAP()

private:
    enum : int { None = -1, Default = -2, More = -3 };
    CRect GetCellRect(int cell) const;
    int HitTest(CPoint point) const;
    void Choose(int cell);
    void Close();

    BOOL m_isSelfDeleting;
    HWND m_owner = nullptr;
    DWORD m_style = 0;
    std::vector<COLORREF> m_colours;
    COLORREF m_colour = 0;
    COLORREF m_default = CLR_DEFAULT;
    int m_hot = None;
    bool m_isBusy = false; // while the dialog of all colours is open
};

// A button that shows its colour and opens the pop-up.
class CXTColorPicker : public CXTButton {
public:
    DECLARE_DYNCREATE(CXTColorPicker)

    COLORREF GetColor() const { return m_colour == CLR_DEFAULT ? m_default : m_colour; }
    void SetColor(COLORREF colour); // CLR_DEFAULT: the default one
    COLORREF GetDefaultColor() const { return m_default; }
    void SetDefaultColor(COLORREF colour);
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
    COLORREF m_colour = CLR_DEFAULT;
    COLORREF m_default = RGB(0, 0, 0);
};

void DDX_ColorPicker(class CDataExchange* exchange, int id, COLORREF& colour);
