/*
 * Hands fonts and font settings to add-ons. Sizes and faces come from the system parameters, the
 * fonts themselves from the font manager, and a missing source gives 0, an empty text or FALSE.
 */
#include "host/plugins/WVFontImp.h"

#include "util/FontMgr2.h"
#include "util/Services.h"
#include "util/SysParam.h"

int CWVFontImp::GetDefaultFontSize()
{
    return Services().GetSysParam() ? Services().GetSysParam()->DefaultFont : 0;
}

CString CWVFontImp::GetDigitFontFace()
{
    return Services().GetSysParam() ? Services().GetSysParam()->DigitFont : CString();
}

CString CWVFontImp::GetTextFontFace()
{
    return Services().GetSysParam() ? Services().GetSysParam()->TextFont : CString();
}

BOOL CWVFontImp::GetFont(const char* face, int size, BOOL bold, CFont** font)
{
    return m_pFontMgr && face && *face && size > 0 && font && m_pFontMgr->GetFont(face, size, bold, *font);
}

BOOL CWVFontImp::GetFontByKind(int kind, const char* face, int size, CFont** font)
{
    if (!m_pFontMgr || !font)
        return FALSE;
    // A size of 0 or less asks for the manager's default size; if that isn't positive either, the
    // call fails.
    int height = size > 0 ? size : m_pFontMgr->GetDefaultFontSize();
    return height > 0 && m_pFontMgr->GetFontByKind(kind, face ? face : "", height, *font);
}

BOOL CWVFontImp::NewFont(const char* face, int size, BOOL bold, CFont** font)
{
    // On failure *font keeps its former value, so callers have to test the result.
    if (!m_pFontMgr || !face || !*face || size <= 0 || !font)
        return FALSE;
    *font = CFontMgr2::NewFont(face, size, bold).release();
    return TRUE;
}

BOOL CWVFontImp::NewFontByKind(int kind, const char* face, int size, CFont** font)
{
    if (!m_pFontMgr || !font)
        return FALSE;
    // release() gives the font up to the caller, who has to delete it. Past the first check,
    // failure sets *font to null.
    int height = size > 0 ? size : m_pFontMgr->GetDefaultFontSize();
    *font = height > 0 ? m_pFontMgr->NewFontByKind(kind, face ? face : "", height).release() : nullptr;
    return *font != nullptr;
}

int CWVFontImp::OffsetSize(int size, int steps)
{
    // Without a manager this gives -1, StepSize 0.
    return m_pFontMgr ? m_pFontMgr->OffsetSize(size, steps) : -1;
}

int CWVFontImp::StepSize(int size, BOOL up)
{
    return m_pFontMgr ? m_pFontMgr->StepSize(size, up != 0) : 0;
}
