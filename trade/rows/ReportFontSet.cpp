/*
 * Finds fonts through the program's font manager by kind, face and size, and measures rows with
 * them. Nothing is cached here: each getter asks the manager again.
 */
#include "trade/rows/ReportFontSet.h"

#include "util/FontMgr2.h"
#include "util/Services.h"
#include "util/SysParam.h"

namespace {

CFont* FindFont(FontKind kind, const CString& face, int size)
{
    // Null without a font manager or a font; MeasureHeight then gives 0.
    auto* fonts = Services().GetFontMgr();
    auto* font = fonts ? fonts->GetFont(kind, face, size) : nullptr;
    return font ? font->GetFont() : nullptr;
}

int MeasureHeight(CDC& dc, CFont* font, const char* sample)
{
    if (!font)
        return 0;
    CContextObjHandler selected(&dc, font);
    return dc.GetTextExtent(sample).cy;
}

}

ReportFontSet::ReportFontSet(int firstSize, int secondSize)
{
    CString text, digit;
    if (auto* parameters = Services().GetSysParam())
        parameters->GetDefaultFontFaces(text, digit);
    m_first = { text, digit, firstSize, firstSize };
    m_second = { text, digit, secondSize, secondSize };
}

CFont* ReportFontSet::GetTextFont(const Pair& pair)
{
    return FindFont(FontText, pair.textFace, pair.textSize);
}

CFont* ReportFontSet::GetDigitFont(const Pair& pair)
{
    return FindFont(FontDigit, pair.digitFace, pair.digitSize);
}

int ReportFontSet::GetRowHeight(const Pair& pair, CWnd* window)
{
    CClientDC dc(window);
    // The taller sample decides: 16 for the text font and 13 for the digits give 16.
    return std::max(MeasureHeight(dc, GetTextFont(pair), "國"), MeasureHeight(dc, GetDigitFont(pair), "W"));
}
