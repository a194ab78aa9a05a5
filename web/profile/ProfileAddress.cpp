#include "web/profile/ProfileAddress.h"

#include "libs/text/StrUtil.h"
#include "shell/AppValues.h"

namespace {

// Where the symbol begins; -1 without one.
int FindSymbol(const CString& address)
{
    for (std::string_view key : { "@symbolid=", "?b=", "&b=" }) {
        if (int at = address.Find(key); at >= 0)
            return at + static_cast<int>(key.size());
    }
    return -1;
}

}

ProfileAddress ProfileAddress::Parse(const CString& text)
{
    ProfileAddress parts { ToBrowserAddress(text) };
    auto& address = parts.address;
    address.Replace("&amp;", "&");
    address.Replace(";SetSymbolToDoc", "");
    if (int pipe = address.Find('|'); pipe >= 0) {
        auto list = address.Mid(pipe + 1).SpanExcluding("&");
        address.Delete(pipe, list.GetLength() + 1);
        parts.list = CUrlEncoder::Decode(list.SpanExcluding(";"));
    }
    if (int at = FindSymbol(address); at >= 0)
        parts.symbol = CUrlEncoder::Decode(address.Mid(at).SpanExcluding("&#"));
    return parts;
}

bool ProfileAddress::IsOfStock() const
{
    return FindSymbol(address) >= 0;
}

CString ProfileAddress::ForDocument() const
{
    auto text = address;
    if (int at = FindSymbol(text); at >= 0 && !list.IsEmpty())
        text.Insert(at + text.Mid(at).SpanExcluding("&#").GetLength(), "|" + CUrlEncoder::Encode(list));
    auto asProfile = [](const CString& page) { return "http-F10" + page.Mid(page.Find("://")); };
    bool isSafe = text.Left(5) == "http:" || ToBrowserAddress(asProfile(address)) == address; // it stays encrypted
    return isSafe ? asProfile(text) : text;
}
