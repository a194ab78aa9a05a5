#include "libs/files/CheckFileName.h"

#include "libs/program/Common.h"
#include "platform/res/texts.h"

bool CCheckFileName::IsFileName(std::string_view name)
{
    constexpr std::string_view Forbidden = "\\/:*?\"<>|", Edges = " .";
    return !name.empty() && Edges.find(name.front()) == Edges.npos && Edges.find(name.back()) == Edges.npos
        && std::ranges::none_of(name, [&](char each) {
               return (each >= 0 && each < ' ') || each == 0x7F || Forbidden.find(each) != Forbidden.npos;
           });
}

BOOL CCheckFileName::IsValidName(CWnd* window, const CString& name, int)
{
    if (IsFileName(name))
        return TRUE;
    qoShowMessageStr(window, CString(BadFileName), MB_OK | MB_ICONEXCLAMATION);
    return FALSE;
}
