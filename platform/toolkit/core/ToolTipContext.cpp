/*
 * Keeps the look of a family of tool tips and hands width and font to the thread's tip control in
 * Apply; FillInToolInfo is independent of that state and only fills a hit-test record.
 */
#include "platform/toolkit/core/ToolTipContext.h"

#include "platform/ctl/tooltip.h"

#include <cstring>

IMPLEMENT_DYNCREATE(CXTPToolTipContext, CObject)

void CXTPToolTipContext::SetFont(CFont* font)
{
    // A null or unreadable font ends here with none, and Apply then leaves the tip's font alone.
    m_font.reset();
    LOGFONT description;
    if (!font || !font->GetLogFont(&description))
        return;
    m_font = std::make_unique<CFont>();
    m_font->CreateFontIndirect(description);
}

void CXTPToolTipContext::Apply()
{
    auto* tip = GetThreadToolTip();
    if (!tip)
        return;
    tip->SetMaxTipWidth(m_maximumWidth);
    if (m_font)
        tip->SetFont(m_font.get());
}

void CXTPToolTipContext::FillInToolInfo(
    TOOLINFO* info, const CWnd* window, const CRect& rect, INT_PTR toolId, const CString& text)
{
    if (!info)
        return;
    info->hwnd = window->GetSafeHwnd();
    info->rect = rect;
    info->uId = static_cast<UINT_PTR>(toolId);
    // One more for the terminating zero: "abc" takes 4 bytes.
    auto size = text.Std().size() + 1;
    info->lpszText = new char[size];
    std::memcpy(info->lpszText, text.GetString(), size);
}
