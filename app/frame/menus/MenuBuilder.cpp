/*
 * Walks a configuration node and turns its children into separators, plain items, pop-ups or
 * generated lists of symbol groups and news providers. Build and AddPopup call each other for
 * nested menus, and the boolean they pass up tells whether a pop-up is worth keeping. The marks in
 * an address are cut off first and compared with the user's rights. What remains goes through
 * AddMenuItem, which gets a number from the command map and appends the entry under it. The
 * callbacks are optional, and each is tested before it is called.
 */
#include "app/frame/menus/MenuBuilder.h"

#include "app/frame/menus/MenuAddress.h"
#include "libs/quotes/RwProxy.h"
#include "libs/symbols/SymbolListMgr.h"
#include "libs/text/Texts.h"
#include "pages/PageNoFile.h"
#include "pages/XmlConfig.h"
#include "services/StockMgr.h"
#include "util/ProgramLog.h"
#include "util/Values.h"

namespace {

constexpr const char* FunctionMark = ";FUNC:";
constexpr const char* EntitlementMark = "EXCHAUTH:";
constexpr const char* SmartOrderMark = "?SAGELOT";
constexpr UINT NewsMenuText = 36012;
constexpr UINT NewsDescription = 43693;
enum Extension { SymbolGroups = 1, NewsProviders = 2 };

// Once appended, a pop-up belongs to its parent menu. Without Detach the local CMenu would destroy
// it at the end of its scope.
UINT_PTR TakeHandle(CMenu& menu)
{
    return reinterpret_cast<UINT_PTR>(menu.Detach());
}

bool RemoveMark(CString& text, const char* mark)
{
    return text.Replace(mark, "") > 0;
}

// An empty mark asks for nothing, so an address without marks is allowed to everybody.
bool IsAllowed(const MenuMarks& marks, const MenuRights& rights)
{
    return (marks.function.IsEmpty() || rights.hasFunction(marks.function))
        && (marks.exchanges.IsEmpty() || rights.isEntitled(marks.exchanges));
}

}

CString GetCommandCaption(UINT id)
{
    auto text = GetString(id);
    // For a text of one line ReverseFind gives -1, and Mid(0) returns it whole.
    return text.Mid(text.ReverseFind('\n') + 1);
}

CString EscapeCaption(const CString& caption)
{
    CString escaped;
    for (int i = 0; i < caption.GetLength(); ++i) {
        // "A&B" becomes "A&&B" and shows a plain ampersand, while "Window(&W)" stays as it is and
        // keeps its key. The checks on i keep both neighbours inside the string.
        bool isKey = caption[i] == '&' && i > 0 && caption[i - 1] == '(' && i + 2 < caption.GetLength()
            && caption[i + 2] == ')';
        escaped += caption[i];
        if (caption[i] == '&' && !isKey)
            escaped += '&';
    }
    return escaped;
}

MenuMarks TakeMenuMarks(CString& address)
{
    MenuMarks marks;
    // The browser marks go first, because ";FUNC:" takes the rest of the text and would swallow
    // one that follows it.
    marks.isForOldBrowsers = RemoveMark(address, ";IE:6.0");
    RemoveMark(address, ";IE:7.0");
    if (int at = address.Find(FunctionMark); at >= 0) {
        marks.function = address.Mid(at + CString(FunctionMark).GetLength());
        address = address.Left(at);
    }
    // From "page:/x?EXCHAUTH:SH,SZ;a=1;FUNC:F" the step above took "F". This one takes "SH,SZ" and
    // leaves "page:/x;a=1": the "?" goes with its mark, and what follows the exchanges is joined
    // on again.
    if (int at = address.Find(EntitlementMark); at >= 0) {
        auto rest = address.Mid(at + CString(EntitlementMark).GetLength());
        marks.exchanges = rest.SpanExcluding(";");
        address = address.Left(at).TrimRight("?") + rest.Mid(marks.exchanges.GetLength());
    }
    return marks;
}

bool CMenuBuilder::Build(const XmlNode& node, CMenu& menu)
{
    bool isHandled = false;
    // The |= doesn't short-circuit, so later children are still added after one has succeeded.
    for (auto& child : node.GetChildren())
        isHandled |= AddChild(child, menu);
    return isHandled;
}

bool CMenuBuilder::AddChild(const XmlNode& child, CMenu& menu)
{
    auto text = child.GetAttribute("Text");
    // A missing Text skips the child, while an empty one makes a separator further down. The test
    // for an empty text keeps an unset hiddenCaption from matching separators.
    if (!child.HasAttribute("Text") || (!text.IsEmpty() && text == m_rights.hiddenCaption))
        return false;
    if (child.GetFirstChild())
        return AddPopup(child, menu);
    if (text.IsEmpty())
        return menu.AppendMenu(MF_SEPARATOR);
    auto address = child.GetAttribute("Url");
    if (address.IsEmpty())
        return false;
    switch (child.GetAttributeInt("ExtType", -1)) {
    case SymbolGroups:
        return IsAllowed(TakeMenuMarks(address), m_rights)
            && AddSymbolGroupItems(menu, address, child.GetAttribute("ExtParam"));
    case NewsProviders:
        return AddNewsProviderItems(menu, address);
    default:
        return AddPlainItem(child, menu);
    }
}

bool CMenuBuilder::AddPopup(const XmlNode& child, CMenu& menu)
{
    CMenu popup;
    popup.CreatePopupMenu();
    if (!Build(child, popup))
        return false;
    auto text = child.GetAttribute("Text");
    // A pop-up has its marks in the caption, and they are cut off before it is shown. If it isn't
    // allowed, its handle stays with the local CMenu and is destroyed with it.
    if (IsAllowed(TakeMenuMarks(text), m_rights))
        menu.AppendMenu(MF_POPUP, TakeHandle(popup), EscapeCaption(text));
    return true;
}

bool CMenuBuilder::AddPlainItem(const XmlNode& child, CMenu& menu)
{
    auto text = child.GetAttribute("Text"), description = child.GetAttribute("Desc"),
         address = child.GetAttribute("Url");
    auto marks = TakeMenuMarks(address);
    // Page numbers are reported before any right is checked, so a number is known even when its
    // item is left out below. Code 7 adds " [07]" to the caption.
    if (int code = child.GetAttributeInt("Code", -1);
        code >= 0 && (code < CPageNoFile::FirstUserNumber || (GetVersionType() && CPageNoFile::IsReportNumber(code)))) {
        if (onPageNumber)
            onPageNumber(code, address, description.IsEmpty() ? text : description);
        text += CString(FormatText(" [%02d]", code));
    }
    // An item barred here counts as absent. One that fails the checks further down still returns
    // true, so its pop-up is kept.
    if (marks.isForOldBrowsers || (!marks.function.IsEmpty() && !m_rights.hasFunction(marks.function)))
        return false;
    // This also comes before the exchange check, so the key is mapped for users who won't see the
    // item.
    if (auto tag = child.GetAttribute("WVUSTag"); onCompanionPage && !tag.IsEmpty() && !marks.exchanges.IsEmpty()) {
        auto key = MakeCompanionKeyOfItem(address);
        onCompanionPage(key, tag);
        WriteProgramLog(LogInformation, "CMainFrame:BuildMenuItem2() build WVUS map Key:%s Tag:%s", key, tag);
    }
    bool isLeftOut = (!marks.exchanges.IsEmpty() && !m_rights.isEntitled(marks.exchanges))
        || (address.Find(SmartOrderMark) >= 0 && !m_rights.hasSmartOrders);
    if (!isLeftOut)
        AddMenuItem(menu, address, text, description);
    return true;
}

void CMenuBuilder::AddMenuItem(CMenu& menu, const CString& address, const CString& caption, const CString& description)
{
    auto id = m_commands.AddCommand(address, caption, description);
    // Without a number the entry could not be told apart when chosen, so it is not appended.
    if (!id)
        return;
    menu.AppendMenu(MF_STRING, id, EscapeCaption(caption));
    if (onDescription && !description.IsEmpty())
        onDescription(address, description);
}

bool CMenuBuilder::AddSymbolGroupItems(CMenu& menu, const CString& address, const CString& listName)
{
    constexpr int MarketGroups = 1;
    auto* lists = GetSymbolLists();
    if (!lists || listName.IsEmpty())
        return false;
    // Noted before the lookup, so that a group which can't be found is listed in GetExpandedGroups
    // too.
    m_expandedGroups.insert(CString(FormatText("%d,%s", MarketGroups, listName)));
    void* group = nullptr;
    if (!lists->GetGroupHandle(MarketGroups, listName, &group))
        return false;
    CString groupName;
    lists->GetGroupName(MarketGroups, group, groupName);
    bool isAdded = false;
    GroupInfo info {};
    for (int i = 0; i < lists->GetGroupCount(MarketGroups, group); ++i) {
        if (!lists->GetGroupInfo(MarketGroups, group, i, &info) || !*info.id || !*info.name)
            continue;
        // Type, list and id are joined by commas into one argument, as the address has one place
        // for them.
        CString argument(FormatText("%d,%s,%s", static_cast<int>(ListGroup), listName, info.id));
        AddMenuItem(menu, FillAddress(address, { argument }), info.name,
            groupName.IsEmpty() ? CString(info.name) : groupName + " - " + info.name);
        isAdded = true;
    }
    return isAdded;
}

bool CMenuBuilder::AddNewsProviderItems(CMenu& menu, const CString& address)
{
    auto providers = RwGetNewsProviderInfos();
    if (providers.empty())
        return false;
    auto add = [&](CMenu& target, const CString& code, const CString& name) {
        CString description;
        description.Format(NewsDescription, name);
        AddMenuItem(target, FillAddress(address, { code }), name, description);
    };
    // A single provider needs no choice: the entry for all news stands directly in the menu
    // instead of in a pop-up.
    if (providers.size() == 1) {
        add(menu, GetString(texts::AllProviders), GetString(texts::AllNews));
        menu.AppendMenu(MF_SEPARATOR);
        return true;
    }
    CMenu popup;
    popup.CreatePopupMenu();
    add(popup, GetString(texts::AllProviders), GetString(texts::AllNews));
    for (auto& provider : providers)
        add(popup, provider.code, provider.name);
    menu.AppendMenu(MF_POPUP, TakeHandle(popup), EscapeCaption(GetString(NewsMenuText)));
    menu.AppendMenu(MF_SEPARATOR);
    return true;
}
