/*
 * Exchanges data with other programs as a list of typed byte strings. A format number is first
 * turned into a type name, and setting or getting a number that has none fails. Setting a format
 * changes the shared list and hands the whole of it to the display again, while reading asks the
 * display and not the list.
 */
#include "platform/win/clipboard.h"

#include "platform/win/dispatch.h"

#include <cctype>

namespace {

constexpr UINT FirstOwnFormat = 0xC000;

std::vector<CString>& Names()
{
    // Never freed, so the names stay usable while other statics are destroyed at exit.
    static auto* names = new std::vector<CString>;
    return *names;
}

std::vector<std::pair<CString, std::string>> theContent;

CString TypeOf(UINT format)
{
    if (format == CF_TEXT)
        return "text/plain";
    auto index = format - FirstOwnFormat;
    if (format < FirstOwnFormat || index >= Names().size())
        return {};
    // A format registered as "Rich Text" becomes application/x-rich-text.
    std::string type = "application/x-";
    for (char character : Names()[index].Std())
        type += std::isalnum(static_cast<unsigned char>(character)) ? static_cast<char>(std::tolower(character)) : '-';
    return type;
}

}

UINT RegisterClipboardFormat(const char* name)
{
    auto& names = Names();
    auto found = std::find_if(names.begin(), names.end(), [&](auto& known) { return known.CompareNoCase(name) == 0; });
    if (found == names.end())
        found = names.insert(names.end(), name);
    return FirstOwnFormat + static_cast<UINT>(found - names.begin());
}

BOOL EmptyClipboard()
{
    theContent.clear();
    if (auto* display = FindDisplay())
        display->SetClipboard({});
    return TRUE;
}

BOOL SetClipboardData(UINT format, const std::string& bytes)
{
    auto type = TypeOf(format);
    auto* display = FindDisplay();
    if (type.IsEmpty() || !display)
        return FALSE;
    // Setting a format again replaces its bytes and moves it to the end.
    std::erase_if(theContent, [&](auto& part) { return part.first == type; });
    theContent.emplace_back(type, bytes);
    display->SetClipboard(theContent);
    return TRUE;
}

std::optional<std::string> GetClipboardData(UINT format)
{
    auto type = TypeOf(format);
    auto* display = FindDisplay();
    if (type.IsEmpty() || !display)
        return {};
    auto bytes = format == CF_TEXT ? display->GetClipboardText().Std() : display->GetClipboardData(type);
    // Empty bytes count as absent, so IsClipboardFormatAvailable answers FALSE for them too.
    return bytes.empty() ? std::nullopt : std::optional(std::move(bytes));
}

BOOL IsClipboardFormatAvailable(UINT format)
{
    return GetClipboardData(format).has_value();
}
