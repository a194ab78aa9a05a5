#pragma once

#include "platform/afx.h"

#include <unordered_map>

// A font with its measures. One for each face, size and kind, shared; the font manager owns it.
class CFontRef {
public:
    explicit CFontRef(std::unique_ptr<CFont> font);

    CFont* GetFont() const { return m_font.get(); } // null: nothing is drawn
    // Whatever font the context has selected, it stays so.
    CSize CalcTextSize(CDC* dc, const CString& text);
    CSize CalcTextSizeCached(CDC* dc, const CString& text);
    // For texts of numbers: every digit counts as "0".
    CSize CalcValueSizeCached(CDC* dc, const CString& text);
    int GetHeight();

    // Average pixels for one Big5 byte of Latin text, of ideographs and of digits.
    int ufnGetEngWidth();
    int ufnGetDigitWidth();

private:
    int WidthOf(const CString& probe);

    std::unique_ptr<CFont> m_font;
    std::unordered_map<CString, CSize> m_sizes;
    int m_height = 0;
};
