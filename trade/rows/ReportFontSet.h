#pragma once

#include "platform/afx.h"

// Two pairs of fonts, each for text and for digits. A font is null while the program has no font manager.
class ReportFontSet {
public:
    struct Pair {
        CString textFace, digitFace;
        int textSize = 0, digitSize = 0;
    };

    // In the program's faces; a size of 0 is its default size.
    explicit ReportFontSet(int firstSize = 0, int secondSize = 0);
    ReportFontSet(Pair first, Pair second)
        : m_first(std::move(first))
        , m_second(std::move(second))
    {
    }

    CFont* GetTextFont() const { return GetTextFont(m_first); }
    CFont* GetDigitFont() const { return GetDigitFont(m_first); }
    CFont* GetSecondTextFont() const { return GetTextFont(m_second); }
    int GetRowHeight(CWnd* window) const { return GetRowHeight(m_first, window); }

private:
    static CFont* GetTextFont(const Pair& pair);
    static CFont* GetDigitFont(const Pair& pair);
    static int GetRowHeight(const Pair& pair, CWnd* window);

    Pair m_first, m_second;
};
