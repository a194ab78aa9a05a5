/*
 * Builds, takes apart and judges the addresses that pass between web pages and the terminal.
 * Values go through EscapeValue before they are put into an address, so a "&" in one arrives as
 * "%26" and starts no new parameter. MayPageOpen sorts an address by its scheme and link kind, and
 * leaves plain pages to IsInPageFolder. Nothing is kept between calls, but macros, folders and the
 * settings store are read anew, so an answer can change with them.
 */
#include "web/WebAddress.h"

#include "libs/text/StrUtil.h"
#include "libs/web/WebRequest.h"
#include "pages/XmlConfig.h"
#include "platform/file/registry.h"
#include "shell/AppValues.h"
#include "shell/LinkUrl.h"
#include "util/Config.h"
#include "util/Services.h"
#include "util/TextLists.h"

namespace {

// Symbols stay readable.
CString EscapeValue(const CString& value)
{
    CString escaped;
    // The value is taken byte by byte, so a character of several bytes becomes several escapes.
    // "0700.HK" stays as it is, and "A B" becomes "A%20B".
    for (unsigned char byte : std::string_view(value)) {
        bool isPlain = byte < 0x80
            && (std::isalnum(byte) || std::string_view(".-_,").find(static_cast<char>(byte)) != std::string_view::npos);
        escaped.AppendFormat(isPlain ? "%c" : "%%%02X", static_cast<int>(byte));
    }
    return escaped;
}

bool IsInPageFolder(CString path)
{
    path.Replace('/', '\\');
    if (path.Find("..") >= 0)
        return false;
    // An empty path and one that names a resource pass without a look at the folders.
    if (path.IsEmpty() || !CAppValues::GetRcFileName(path).IsEmpty())
        return true;
    auto* folders = Services().GetConfig();
    if (!folders)
        return false;
    path = AppValues().ReplaceUrlMacros(path);
    // The macros may have brought in forward slashes, and the comparison below knows only
    // backslashes.
    path.Replace('/', '\\');
    return std::ranges::any_of(
        std::array { folders->GetUserFolder(), folders->GetSystemFolder() }, [&](CString folder) {
            folder.Replace('/', '\\');
            return path.Find(folder + "\\Page\\") == 0;
        });
}

}

CString FillAddressTemplate(const CString& address, const std::vector<CString>& values)
{
    std::vector<CString> escaped;
    std::ranges::transform(values, std::back_inserter(escaped), EscapeValue);
    return FillAddress(address, escaped);
}

CString ExpandWebAddress(const CString& address, const CString& symbol)
{
    auto escaped = EscapeValue(symbol);
    return AppValues().ReplaceUrlMacros(address, symbol.IsEmpty() ? nullptr : escaped.GetString());
}

CString DefuseAddress(CString address)
{
    // One escaped character is enough to break each pattern, and a server still decodes it to the
    // same text. The search minds upper and lower case.
    address.Replace("[ZOLT.", "%5BZOLT.");
    address.Replace("[QO.", "%5BQO.");
    address.Replace("command://", "command%3A//");
    address.Replace("Action://", "Action%3A//");
    return address;
}

CString StripPipeSegment(const CString& address)
{
    // "p?a=1|x&c=2" becomes "p?a=1&c=2". Without a "|", or without "&c" behind it, the address
    // comes back unchanged.
    int pipe = address.Find('|');
    int end = pipe < 0 ? -1 : address.Find("&c", pipe);
    return end < 0 ? address : address.Left(pipe) + address.Mid(end);
}

CString GetLastSegment(const CString& address)
{
    auto path = address.SpanExcluding("?#");
    return path.Mid(path.ReverseFind('/') + 1);
}

bool IsOfSite(const CString& address, const CString& site)
{
    auto origin = GetOrigin(address.SpanExcluding("?"));
    // A site named without a scheme also matches over https; one that names its scheme must match
    // with it.
    bool isNamedSecure = site.Find("://") >= 0;
    return !origin.IsEmpty()
        && (origin == GetOrigin(GetSiteAddress(site)) || (!isNamedSecure && origin == GetOrigin("https://" + site)));
}

std::optional<PageKeys> ReadPageKeys(const CString& address)
{
    if (address.Find("aspx?") < 0 || address.Find("KorlWeb") >= 0)
        return {};
    auto items = SplitText(address.Mid(address.Find('?')).TrimLeft('?').MakeUpper(), '&');
    PageKeys keys;
    // "x.aspx?a=10&b=7" gives A "10" and B "7", and namesGroup is true as there are two items. A
    // repeated letter keeps its last value.
    for (auto& item : items) {
        if (item.GetLength() >= 2 && item[1] == '=' && item[0] >= 'A' && item[0] <= 'C')
            keys.values[item[0] - 'A'] = item.Mid(2);
    }
    keys.namesGroup = items.size() > 1 && !keys.values[0].IsEmpty();
    return keys;
}

CString ApplyMenuParameters(CString address, const CString& parameters)
{
    for (auto& item : SplitText(parameters, ',')) {
        if (auto parts = SplitText(item, '$'); !parts.empty())
            address.Replace(parts[0], parts.size() == 2 ? EscapeValue(parts[1]) : CString());
    }
    return address;
}

bool MayPageOpen(const CString& address)
{
    if (address.Find("Action://") == 0)
        return IsDeliveredAction(address);
    // The frame finds these anywhere in an address.
    CLinkUrl link;
    if (address.Find("Action://") >= 0 || address.Find("command://") >= 0 || !link.Parse(address))
        return false;
    return link.GetKind() != LinkPage || IsInPageFolder(link.GetPath());
}

bool HasStoredValue(const CString& path)
{
    int first = path.Find('\\'), last = path.ReverseFind('\\');
    auto root = path.Left(std::max(first, 0));
    // There must be a key between the root and the name: in "HKEY_CURRENT_USER\Soft\Name" the
    // backslashes are at 17 and 22, which leaves "Soft" as the key. One backslash alone, or one at
    // the end, is refused.
    if (last <= first + 1 || last == path.GetLength() - 1
        || (root != "HKEY_LOCAL_MACHINE" && root != "HKEY_CURRENT_USER"))
        return false;
    CRegKey key;
    return key.Open(root == "HKEY_CURRENT_USER" ? HKEY_CURRENT_USER : HKEY_LOCAL_MACHINE,
               path.Mid(first + 1, last - first - 1))
        && key.Query(path.Mid(last + 1));
}
