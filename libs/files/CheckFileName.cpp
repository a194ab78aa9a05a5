/*
 * Checks names for files and makes usable ones from titles. IsFileName refuses what MakeFileName
 * replaces with "_", and both rely on the same two character tests, so a change there reaches
 * both.
 */
#include "libs/files/CheckFileName.h"

#include "libs/program/Common.h"
#include "platform/res/texts.h"
#include "platform/text/mbcs.h"

#include <algorithm>

namespace {

bool IsForbidden(char each)
{
    constexpr std::string_view Forbidden = "\\/:*?\"<>|";
    // Bytes of multi-byte characters are negative where char is signed and must not count as
    // control characters.
    return (each >= 0 && each < ' ') || each == 0x7F || Forbidden.find(each) != Forbidden.npos;
}

bool IsForbiddenAtEdge(char each)
{
    return each == ' ' || each == '.';
}

}

bool CCheckFileName::IsFileName(std::string_view name)
{
    return !name.empty() && !IsForbiddenAtEdge(name.front()) && !IsForbiddenAtEdge(name.back())
        && std::ranges::none_of(name, IsForbidden);
}

CString CCheckFileName::MakeFileName(std::string_view title)
{
    constexpr int Longest = 120; // the file system counts up to twice as much, and a number may follow
    std::string name(title.empty() ? "_" : MbLeft(title, Longest).Std());
    std::ranges::replace_if(name, IsForbidden, '_');
    // Comes after the cut, which may leave a space or period at the end. " a:b." becomes "_a_b_".
    for (auto* edge : { &name.front(), &name.back() })
        *edge = IsForbiddenAtEdge(*edge) ? '_' : *edge;
    return CString(name);
}

BOOL CCheckFileName::IsValidName(CWnd* window, const CString& name)
{
    if (IsFileName(name))
        return TRUE;
    qoShowMessageStr(window, CString(BadFileName), MB_OK | MB_ICONEXCLAMATION);
    return FALSE;
}
