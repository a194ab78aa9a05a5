#pragma once

#include "platform/ctl/common.h"
#include "platform/gdi/guards.h"
#include "platform/win/control.h"
#include "platform/win/theme.h"

// What the controls of this folder share: painting for the screen and for WM_PRINT alike, colors from the parent, the
// mouse over them.
class StandardControl : public ControlBehaviour {
public:
    using ControlBehaviour::ControlBehaviour;

    LRESULT Handle(UINT message, WPARAM wParam, LPARAM lParam) override;

protected:
    // The client area. Only what lies in `clip` is needed.
    virtual void Paint(CDC& dc, const CRect& clip) = 0;
    virtual void OnHotChanged() { Redraw(); }
    // Who is asked for colors.
    virtual HWND GetColorist() const { return Parent(); }

    // What the parent wants for text and background. The brush is null for a transparent control.
    struct Colors {
        COLORREF text = theme::Text;
        COLORREF back = theme::Face;
        HBRUSH brush = nullptr;
        bool isTransparent = false;
    };
    Colors AskColors(CDC& dc, UINT message, COLORREF defaultBack) const;
    void FillBackground(CDC& dc, const CRect& rect, const Colors& colors) const;
    COLORREF GetReadableText(const CDC& dc, const Colors& colors) const; // on the ground that was painted

    bool IsAlive() const { return ::IsWindow(m_window); }
    bool IsEnabled() const { return ::IsWindowEnabled(m_window); }
    bool HasFocus() const { return ::GetFocus() == m_window; }
    bool IsHot() const { return m_isHot; }
    DWORD Style() const { return static_cast<DWORD>(::GetWindowLong(m_window, GWL_STYLE)); }
    void SetStyle(DWORD style) { ::SetWindowLong(m_window, GWL_STYLE, static_cast<INT_PTR>(style)); }
    int Id() const { return ::GetDlgCtrlID(m_window); }
    HWND Parent() const { return ::GetParent(m_window); }
    CString Text() const;
    CFont* Font() const;
    int LineHeight() const; // of the font
    CRect ClientRect() const;
    // Of the window's own bars; shown with the next painting, however often it changes until then.
    void SetScroll(int bar, SCROLLINFO info) const;
    void Redraw() const { ::InvalidateRect(m_window, nullptr, FALSE); }
    void Redraw(const CRect& rect) const { ::InvalidateRect(m_window, &rect, FALSE); }

private:
    void TrackMouse(bool isInside);

    bool m_isHot = false;
    mutable int m_lineHeight = 0;
};

// Sends WM_DRAWITEM to the parent of an owner-drawn control.
void SendDrawItem(
    HWND control, UINT kind, int item, UINT state, UINT action, CDC& dc, const CRect& rect, DWORD_PTR data);

// Copies a text to a caller's buffer, cut at a whole character.
void CopyToBuffer(std::string_view text, char* buffer, int size);

// A row by its first letters: keys typed within a second belong together.
class TypeAhead {
public:
    // The prefix to look for after this character.
    const CString& Add(char32_t character, DWORD now);
    // A single letter typed again goes on to the next row that begins with it.
    bool IsRepeated() const { return m_isRepeated; }
    void Clear() { m_typed.Empty(); }

private:
    CString m_typed;
    DWORD m_lastTime = 0;
    bool m_isRepeated = false;
};

bool HasPrefixNoCase(std::string_view text, std::string_view prefix);
