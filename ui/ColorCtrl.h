/*
 * Wraps label classes so that they bring their own font and colors. CFontCtrl derives its font
 * from the one the window already has, while CColorCtrl answers the color messages that the parent
 * reflects to the control. Both hand on to Base, so they can be stacked. A label without a ground
 * of its own doesn't erase its old text, which is why SetLabelText has the parent repaint the
 * place.
 */
#pragma once

#include "platform/afx.h"

// Labels in a font and in colors of their own, such as CColorCtrl<CFontCtrlEx<CStatic, FontBold, 14>>.

enum FontStyle : int { FontBold = 1, FontItalic = 2, FontUnderline = 4, FontStrikeOut = 8 };

// The window's own font with these changes. A style that is cleared is off, also when it is set.
template <class Base> class CFontCtrl : public Base {
public:
    explicit CFontCtrl(int setStyles = 0, int clearedStyles = 0, int heightAt96Dpi = 0)
        : m_setStyles(setStyles)
        , m_clearedStyles(clearedStyles)
        , m_height(heightAt96Dpi)
    {
    }

    // Builds on the window's current font, and changes nothing if none has been set.
    void ApplyFont(bool redraws)
    {
        LOGFONT font;
        if (!this->GetFont() || !this->GetFont()->GetLogFont(&font))
            return;
        auto isOn = [this](int style, bool was) { return !(m_clearedStyles & style) && (m_setStyles & style || was); };
        // Weights in between are not kept: 600 is below FW_BOLD and becomes FW_NORMAL unless bold
        // is set.
        font.lfWeight = isOn(FontBold, font.lfWeight >= FW_BOLD) ? FW_BOLD : FW_NORMAL;
        font.lfItalic = isOn(FontItalic, font.lfItalic);
        font.lfUnderline = isOn(FontUnderline, font.lfUnderline);
        font.lfStrikeOut = isOn(FontStrikeOut, font.lfStrikeOut);
        // Zero keeps the font's own height. 14 at 120 DPI is 17.5, which MulDiv rounds to 18, so
        // the height becomes -18.
        if (m_height)
            font.lfHeight = -MulDiv(m_height, CClientDC(nullptr).GetDeviceCaps(LOGPIXELSY), 96);
        // The window may be using this very font, so it is deleted only after its description has
        // been copied out.
        m_ownFont.DeleteObject();
        m_ownFont.CreateFontIndirect(font);
        this->SetFont(&m_ownFont, redraws);
    }

protected:
    void PreSubclassWindow() override
    {
        // A window created in code may have no font yet at this point. ApplyFont must then be
        // called again once it has one.
        ApplyFont(false);
        Base::PreSubclassWindow();
    }

private:
    int m_setStyles;
    int m_clearedStyles;
    int m_height;
    CFont m_ownFont;
};

template <class Base, int Styles, int Height> class CFontCtrlEx : public CFontCtrl<Base> {
public:
    CFontCtrlEx()
        : CFontCtrl<Base>(Styles, 0, Height)
    {
    }
};

// Stands on its parent's ground until it is given one.
template <class Base> class CColorCtrl : public Base {
public:
    void SetTextColor(COLORREF color) { m_textColor = color; }
    void SetBkColor(COLORREF color)
    {
        // The old brush has to go before the object can hold a new one. Nothing is redrawn here,
        // so the color shows at the next painting.
        m_ground.DeleteObject();
        m_ground.CreateSolidBrush(color);
    }

protected:
    BOOL OnChildNotify(UINT message, WPARAM wParam, LPARAM lParam, LRESULT* result) override
    {
        if (message != WM_CTLCOLORSTATIC && message != WM_CTLCOLORBTN)
            return Base::OnChildNotify(message, wParam, lParam, result);
        auto* dc = CDC::FromHandle(reinterpret_cast<HDC>(wParam));
        dc->SetTextColor(m_textColor);
        dc->SetBkMode(TRANSPARENT);
        *result = m_ground.GetSafeHandle() ? reinterpret_cast<LRESULT>(m_ground.GetSafeHandle())
                                           : reinterpret_cast<LRESULT>(GetStockObject(NULL_BRUSH));
        // TRUE marks the message as handled, so the parent's own choice of colors is not asked
        // for. The brush is a member because the control still paints with it after this returns.
        return TRUE;
    }

private:
    COLORREF m_textColor = GetSysColor(COLOR_BTNTEXT);
    CBrush m_ground;
};

// The parent paints the ground of a transparent label.
inline void SetLabelText(CWnd& label, const CString& text)
{
    label.SetWindowText(text);
    CRect place;
    label.GetWindowRect(place);
    label.GetParent()->ScreenToClient(place);
    label.GetParent()->RedrawWindow(&place, nullptr, RDW_INVALIDATE | RDW_ERASE | RDW_ALLCHILDREN);
}
