/*
 * Answers an add-on's color questions from the color set of one main frame. Colors() looks the set
 * up anew at each call, so a frame that gets or loses its set needs no notice here.
 */
#include "host/plugins/WVColorSetImp.h"

#include "shell/IMainFrame.h"
#include "util/ColorSet.h"

constexpr int Opaque = 255;

CColorSet* CWVColorSetImp::Colors() const
{
    return m_pFrame ? m_pFrame->GetColorSet() : nullptr;
}

int CWVColorSetImp::GetStyle()
{
    return Colors() ? Colors()->GetStyleColumn() : 0;
}

COLORREF CWVColorSetImp::GetColor(int id)
{
    return Colors() ? Colors()->GetColor(id) : 0;
}

int CWVColorSetImp::GetAlpha(int)
{
    return Colors() ? Opaque : 0;
}

COLORREF CWVColorSetImp::GetSymbolColor(const CString& symbol)
{
    return Colors() && !symbol.IsEmpty() ? ::GetSymbolColor(symbol, Colors()) : 0;
}

COLORREF CWVColorSetImp::GetStyleColor(int id, int style)
{
    return Colors() ? Colors()->GetStyleColor(id, style) : 0;
}

COLORREF CWVColorSetImp::GetStyleSymbolColor(const CString& symbol, int style)
{
    // -1 asks for no particular style, so the symbol's plain color is the answer.
    if (style == -1)
        return GetSymbolColor(symbol);
    return Colors() && !symbol.IsEmpty() ? GetSymbolColorOfStyle(symbol, Colors(), style) : 0;
}
