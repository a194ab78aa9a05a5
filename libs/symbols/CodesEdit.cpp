/*
 * Catches the three ways in which a paste reaches the field and inserts the clipboard's text as
 * one line.
 */
#include "libs/symbols/CodesEdit.h"

#include "platform/win/clipboard.h"

LRESULT CCodesEdit::WindowProc(UINT message, WPARAM wParam, LPARAM lParam)
{
    constexpr WPARAM ControlV = 22;
    auto isPaste = message == WM_PASTE || (message == WM_CHAR && wParam == ControlV)
        || (message == WM_KEYDOWN && wParam == VK_INSERT && GetKeyState(VK_SHIFT) < 0);
    if (!isPaste)
        return CEdit::WindowProc(message, wParam, lParam);
    auto text = GetClipboardData(CF_TEXT).value_or("");
    // "2330", a line break and "2317" become codes parted by blanks. The character is unsigned
    // because bytes above 127 could otherwise be negative and be blanked, too.
    std::ranges::replace_if(text, [](unsigned char character) { return character < ' '; }, ' ');
    ReplaceSel(CString(text).Trim(), TRUE);
    return 0;
}
