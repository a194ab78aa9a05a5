#pragma once

#include "platform/coll/arrays.h"

// Pieces between separators; the rest behind the last one only when it isn't empty.
void SplitToArray(const CString& text, CStringArray* pieces, char separator, BOOL dropEmpty);
inline void SplitText(const CString& text, CStringArray* pieces, char separator, BOOL dropEmpty)
{
    SplitToArray(text, pieces, separator, dropEmpty);
}
std::vector<CString> SplitText(const CString& text, char separator); // without empty pieces
CString JoinText(const std::vector<CString>& pieces, char separator = ',');
void SplitToIntArray(const CString& text, CUIntArray& numbers, char separator = ',');
inline void SplitToUIntArray(const CString& text, CUIntArray& numbers, char separator = ',')
{
    SplitToIntArray(text, numbers, separator);
}

CString EscapeAmpersands(const CString& text); // for menus and buttons
inline void EscapeAmpersands(CString& escaped, const CString& text)
{
    escaped = EscapeAmpersands(text);
}
CString WrapHtml(const CString& head, const CString& body);
int ReplaceAll(CString& text, const CString& old, const CString& replacement);
bool IsValidUrl(const CString& text);
// "001-002-...", with the address when asked.
int GetMacAddressList(CStringArray* addresses, BOOL withIp);
