#include "util/TextLists.h"

#include "platform/net/http.h"
#include "platform/sys/shell.h"

void SplitToArray(const CString& text, CStringArray* pieces, char separator, BOOL dropEmpty)
{
    pieces->RemoveAll();
    int start = 0;
    for (int end; (end = text.Find(separator, start)) >= 0; start = end + 1) {
        if (end > start || !dropEmpty)
            pieces->Add(text.Mid(start, end - start));
    }
    if (start < text.GetLength())
        pieces->Add(text.Mid(start));
}

std::vector<CString> SplitText(const CString& text, char separator)
{
    CStringArray pieces;
    SplitToArray(text, &pieces, separator, TRUE);
    return { pieces.begin(), pieces.end() };
}

CString JoinText(const std::vector<CString>& pieces, char separator)
{
    CString text;
    for (bool isFirst = true; auto& piece : pieces) {
        if (!std::exchange(isFirst, false))
            text += separator;
        text += piece;
    }
    return text;
}

void SplitToIntArray(const CString& text, CUIntArray& numbers, char separator)
{
    CStringArray pieces;
    SplitToArray(text, &pieces, separator, TRUE);
    numbers.RemoveAll();
    for (auto& piece : pieces)
        numbers.Add(static_cast<UINT>(std::atoi(piece)));
}

CString EscapeAmpersands(const CString& text)
{
    CString escaped = text;
    escaped.Replace("&", "&&");
    return escaped;
}

CString WrapHtml(const CString& head, const CString& body)
{
    return "<html><head>" + head + "</head>" + body + "</html>";
}
int ReplaceAll(CString& text, const CString& old, const CString& replacement)
{
    return text.Replace(old, replacement);
}

bool IsValidUrl(const CString& text)
{
    constexpr int MaximumLength = 2047;
    HttpAddress parts;
    return !text.IsEmpty() && text.GetLength() <= MaximumLength && SplitHttpAddress(text, parts);
}

int GetMacAddressList(CStringArray* addresses, BOOL withIp)
{
    addresses->RemoveAll();
    for (auto& adapter : GetNetworkAdapters()) {
        CString text;
        auto isEmpty = true;
        for (int start = 0; start >= 0;) {
            auto byte = adapter.macAddress.Tokenize("-", start);
            if (byte.IsEmpty())
                break;
            auto value = std::strtol(byte, nullptr, 16);
            isEmpty &= value == 0;
            text.AppendFormat(text.IsEmpty() ? "%03d" : "-%03d", value);
        }
        if (!isEmpty)
            addresses->Add(withIp ? text + ": " + adapter.ipAddress : text);
    }
    return addresses->GetSize();
}
