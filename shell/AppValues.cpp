/*
 * Answers what windows ask about the running program, turns macros in addresses into values and
 * back, and prepares headers, cookies and style sheets for web pages. One shared object holds the
 * identity, options and server settings, while the user's own values are looked up at each call.
 * ReplaceUrlMacros first settles the host of an address and then decides whether FillUserMacros
 * puts in the user's key; MakeUrlPortable goes the other way. BuildWebRequestHeaders relies on
 * ReplaceUrlMacros and ToBrowserAddress to know the site. SetIdentity has to come before questions
 * about the identity, and LoadServerSetting before CheckFuncTagEx can count the server's list.
 */
#include "shell/AppValues.h"

#include "libs/files/RegConfig.h"
#include "libs/login/QOSProxy.h"
#include "libs/program/Common.h"
#include "libs/symbols/SymbolTable.h"
#include "libs/text/StrUtil.h"
#include "libs/text/Texts.h"
#include "libs/web/WebRequest.h"
#include "platform/file/ini.h"
#include "platform/file/path.h"
#include "platform/net/cookies.h"
#include "platform/win/loop.h"
#include "services/LoginControl.h"
#include "services/LoginItems.h"
#include "services/LoginSetting.h"
#include "services/QocMgr.h"
#include "services/StockMgr.h"
#include "shell/IFrameMgr.h"
#include "shell/IMainFrame.h"
#include "shell/LinkUrl.h"
#include "util/ColorSet.h"
#include "util/Config.h"
#include "util/FontMgr2.h"
#include "util/Services.h"
#include "util/SysParam.h"
#include "util/TextLists.h"

namespace {

constexpr UINT XmlHeaderText = 36075;
constexpr UINT XmlEncodingTW = 36076;
constexpr UINT XmlEncodingCN = 36077;
constexpr int DefaultSymbolCount = 6;

constexpr std::string_view FuncTag = ";FUNC:";
constexpr std::string_view RcFileMark = "[ZOLT.RCFILE]";

constexpr int RealTimeNumber = 28; // of the login information, by exchange

// A failed query and a text that doesn't begin with a number both give 0, which the callers take
// as no real-time data. The buffer starts as zeros and its last byte isn't offered, so the text
// stays terminated.
int ReadRealTimeNumber(const CString& exchange)
{
    char text[64] = {};
    return QOSGetLoginInfo(RealTimeNumber, text, sizeof text - 1, exchange) ? atoi(text) : 0;
}

// Calls choose with each exchange and its number from the login. An empty answer drops the
// exchange without leaving a stray comma.
template <class Choose> CString JoinExchanges(Choose&& choose)
{
    CString result;
    for (auto& exchange : SplitText(GetUserItem(UserItem::Exchanges), ',')) {
        if (auto chosen = choose(exchange, ReadRealTimeNumber(exchange)); !chosen.IsEmpty())
            result += (result.IsEmpty() ? "" : ",") + chosen;
    }
    return result;
}

CString Decimal(int number)
{
    return FormatText("%d", number);
}

// Exchanges 10 to 12 count only with real-time data, the others only without it.
CString ChooseRealTime(const CString& exchange, int number)
{
    // With number 5, "10" gives "5" and "3" is dropped. With number 0, "10" is dropped and "3"
    // stays "3".
    bool needsRealTime = exchange == "10" || exchange == "11" || exchange == "12";
    if (needsRealTime != (number != 0))
        return {};
    return needsRealTime ? Decimal(number) : exchange;
}

CString GetExchangeNames()
{
    auto* hub = GetSymbolHub();
    auto* tables = hub ? hub->GetSymbolTableMgr() : nullptr;
    return tables ? tables->MapExchIDsToExchName(GetUserItem(UserItem::Exchanges)) : CString();
}

constexpr const char* HtmlServerMacro = "[ZOLT.HTMLSERVER]";
constexpr const char* ServiceKeyMacro = "[ZOLT.RWKEY]";
// FillUserMacros has to fill each macro listed here, because ReplaceUrlMacros uses this list to
// blank them for other hosts.
constexpr const char* UserMacros[] = { ServiceKeyMacro, "[QO.USERID]", "[QO.UID]", "[QO.KEY]" };

CString GetHtmlServer()
{
    auto* hub = GetSymbolHub();
    return hub ? hub->GetHtmlServer() : CString();
}

// Encoded for use in an address. MakeUrlPortable looks for this same encoded form, so both
// directions have to take the key from here.
CString GetServiceKey()
{
    auto* login = GetLoginSetting();
    return login ? CUrlEncoder::Encode(login->RwKey()) : CString();
}

CString WithoutScheme(const CString& site)
{
    return site.Mid(site.Find("://") + 3);
}

// The configuration says "http://" before each server. One that is named with https keeps its own scheme.
void PutServer(CString& address, const CString& macro, const CString& server)
{
    auto site = GetSiteAddress(server);
    address.Replace("http://" + macro, site);
    address.Replace(macro, WithoutScheme(site));
}

CString GetBrokerId()
{
    return GetSiteSetting("BrokerId", "8840");
}

}

CAppValues& AppValues()
{
    static CAppValues values;
    return values;
}

// ---- Identity -----------------------------------------------------------------------------------------------------

CString CAppValues::GetAppInfo(const CString& key) const
{
    auto* folders = Services().GetConfig();
    if (key == "APPVERSION")
        return m_identity.fullVersion;
    if (key == "DDESERVERNAME")
        return GetString(texts::SheetApplication);
    if (key == "APPID")
        return m_identity.id;
    if (key == "APPLANG")
        return m_identity.language;
    // The keys above need only the identity and the texts, so they are answered even when there is
    // no configuration; the folders below are not.
    if (!folders)
        return {};
    if (key == "UserPath")
        return folders->GetUserFolder();
    if (key == "UserDataPath")
        return folders->GetUserDataFolder();
    if (key == "InstallFolder")
        return folders->GetRootFolder();
    if (key == "DefaultUserFolder")
        return folders->GetUserRootFolder();
    return {};
}

CString CAppValues::GetXmlEncoding() const
{
    return m_langCode == "TW" ? GetString(XmlEncodingTW) : m_langCode == "CN" ? GetString(XmlEncodingCN) : CString();
}

CString CAppValues::GetXmlHeader() const
{
    CString header;
    header.Format(XmlHeaderText, GetXmlEncoding());
    return header;
}

// ---- Entitlements -------------------------------------------------------------------------------------------------

CString CAppValues::GetUserMacroValue(const CString& name) const
{
    // The table is built once and shared, so its functions capture nothing and get the object as
    // an argument. A new macro needs only a new row here.
    static const std::map<CString, CString (*)(const CAppValues&)> sources {
        { "USERIDFULL", [](auto&) { return GetUserItem(UserItem::FullId); } },
        { "RWKEY", [](auto&) { return GetUserItem(UserItem::DataServiceKey); } },
        { "FULLMENUKEY", [](auto&) { return GetExtraValue("FullMenuKey"); } },
        { "RWINITSTRING", [](auto&) { return GetExtraValue("RwInitString"); } },
        { "HTMLKEY", [](auto& self) { return self.GetHtmlKey(true); } },
        { "NEWSAUTH", [](auto&) { return GetUserItem(UserItem::NewsProviders); } },
        { "FEATURES", [](auto& self) { return self.GetFeatures(); } },
        { "DATASET", [](auto&) { return GetExtraValue("DataSet"); } },
        { "RMENUEXCHAUTH", [](auto&) { return GetExchangeNames(); } },
        { "EXCHAUTH", [](auto&) { return GetUserItem(UserItem::Exchanges); } },
        { "RTEXCHAUTH",
            [](auto&) {
                // Unlike REALTIMEEXCHAUTH this keeps every exchange: one with a number is given by
                // that number, one without by its own name.
                return JoinExchanges([](auto& exchange, int number) { return number ? Decimal(number) : exchange; });
            } },
        { "REALTIMEEXCHAUTH", [](auto&) { return JoinExchanges(ChooseRealTime); } },
        { "KEYTIME", [](auto&) { return GetUserItem(UserItem::KeyTime); } },
        { "NewsEmbedAPI", [](auto&) { return GetExtraValue("NewsEmbedAPI"); } },
    };
    auto source = sources.find(name);
    // An unknown name gives an empty text, the same as a known one without a value. Blanks at the
    // end of a value are cut.
    return source == sources.end() ? CString() : source->second(*this).TrimRight();
}

bool CAppValues::HasRealTimeExchange(int exchange) const
{
    // Commas at both ends make only whole entries match: 1 is looked for as ",1," and so isn't
    // found in ",10,11,".
    return ("," + GetUserMacroValue("REALTIMEEXCHAUTH") + ",").Find("," + Decimal(exchange) + ",") >= 0;
}

CString CAppValues::GetFeatures(bool decorated) const
{
    auto features = GetExtraValue("Features").TrimRight();
    // An empty list stays empty even when decorated, instead of becoming a lone "@";
    // BuildWebRequestHeaders tests for that to send its own default. Otherwise "A;Fq09" becomes
    // "@A@Fq10@", while the plain form keeps "Fq09".
    if (!decorated || features.IsEmpty())
        return features;
    CString result = "@";
    for (auto& feature : SplitText(features, ';'))
        result += (feature == "Fq09" ? CString("Fq10") : feature) + "@";
    return result;
}

CString CAppValues::GetHtmlKey(bool keepCN) const
{
    auto key = GetExtraValue("HtmlKey");
    // Without keepCN the one market stands for its two exchanges: "TW;CN" becomes "TW;SZ;SH".
    if (!keepCN)
        key.Replace("CN", "SZ;SH");
    return key;
}

CString CAppValues::GetServerSetting(const CString& key) const
{
    // The key is found in any case, because LoadServerSetting stores under the upper-case name.
    // Before that call the answer is empty.
    auto found = m_serverSettings.find(CString(key).MakeUpper());
    return found == m_serverSettings.end() ? CString() : found->second;
}

void CAppValues::LoadServerSetting(const CString& key)
{
    if (key.CompareNoCase("UIFUNC") == 0)
        m_serverSettings["UIFUNC"] = GetExtraValue("UIFunc");
}

bool CAppValues::TakeFuncTag(CString& text, const CString& allowed) const
{
    if (text.IsEmpty())
        return false;
    constexpr int TagLength = static_cast<int>(FuncTag.size());
    int tag = text.Find(FuncTag);
    // "Page;FUNC:Abc" has the tag at 4, so the name "Abc" is read from 10 and the text becomes
    // "Page". Without the semicolon the text is taken to begin with "FUNC:"; five characters are
    // skipped, and the text itself stays as it was. The name has to be read before the text is
    // cut.
    auto name = text.Mid(tag < 0 ? TagLength - 1 : tag + TagLength);
    if (tag >= 0)
        text = text.Left(tag);
    auto names = SplitText(allowed, ';');
    return std::find(names.begin(), names.end(), name) != names.end();
}

bool CAppValues::CheckFuncTagEx(CString& text) const
{
    // The user's features and the server's UIFUNC list count alike. The tag is cut off whether or
    // not the function is allowed.
    return TakeFuncTag(text, GetFeatures() + ";" + GetServerSetting("UIFUNC"));
}

// ---- Addresses ----------------------------------------------------------------------------------------------------

// Addresses without the macro may have the folder of all users. What lies in it may be named like it.
static void PutUserFolder(CString& address, const CConfig& folders)
{
    constexpr std::string_view AllUsers = "\\User";
    auto userFolder = CString(AllUsers) + folders.GetUserSubFolder(TRUE);
    // An address that had the macro, or already lies in this user's folder, is finished. Going on
    // could put the subfolder in a second time.
    if (address.Replace("\\[ZOLT.USER]", userFolder) > 0 || address.Find(userFolder + "\\") >= 0)
        return;
    int root = address.Find(folders.GetRootFolder());
    // The search starts behind the installation folder, whose own path may contain "\User\". With
    // the root "C:\User\App", the address "C:\User\App\User\x.htm" is changed at 11 and not at 2.
    int at = address.Find(CString(AllUsers) + "\\", root < 0 ? 0 : root + folders.GetRootFolder().GetLength());
    if (at >= 0)
        address = address.Left(at) + userFolder + address.Mid(at + static_cast<int>(AllUsers.size()));
}

CString CAppValues::ReplaceUrlMacros(const CString& address, const char* symbol) const
{
    auto result = address;
    if (auto* folders = Services().GetConfig()) {
        // The extension is read without the query. Addresses of .tmp files keep their folders, and
        // a user macro in them isn't filled.
        if (GetFileExtension(result.SpanExcluding("?")).CompareNoCase(".tmp") != 0)
            PutUserFolder(result, *folders);
        result.Replace("[ZOLT.INSTALLFOLDER]", folders->GetRootFolder());
        result.Replace("[ZOLT.SYSTEMPAGEFOLDER]", folders->GetSystemFolder() + "\\Page");
    }
    PutServer(result, HtmlServerMacro, GetHtmlServer());
    if (symbol) {
        CString text = symbol;
        result.Replace("[ZOLT.SYMBOL]", text);
        // For the symbol "A.B.10|C" the id is "A.B.10", and the macro without the exchange gets
        // "A.B", cut at the last dot. Without a dot that macro stays in the address.
        auto id = text.SpanExcluding("|");
        if (int dot = id.ReverseFind('.'); dot >= 0)
            result.Replace("[ZOLT.SYMBOLUNEXCH]", id.Left(dot));
    }
    result.Replace("[QO.APPNAME]", m_identity.name);
    result.Replace("[QO.ZOLTAPPID]", m_identity.id);
    if (result.Find("[ZOLT.QOS]") >= 0) {
        CString server, path;
        GetLoginServer(server, path);
        result.Replace("[ZOLT.QOS]", server);
    }
    PutServer(result, "[OMBREL.HTMLSERVER]", GetSiteSetting("PartnerServer", "127.0.0.1"));

    CLinkUrl link;
    // Links to outside sites lose everything from the first "|" on. This comes after the symbol
    // was put in, so a "|" that the symbol brought along cuts as well.
    if (link.Parse(result) && (link.GetKind() == LinkOutside || link.GetKind() == LinkOutsideSecure))
        result = result.SpanExcluding("|");

    result.Replace("[QO.BID]", GetBrokerId());
    ReplaceDefSymbolMacros(result);
    auto target = result.Find("Action://") == 0 ? result.Mid(result.Find('?') + 1) : result;
    if (IsSessionHost(ToBrowserAddress(target).SpanExcluding("?")))
        return FillUserMacros(result);
    for (auto* macro : UserMacros)
        result.Replace(macro, "");
    return result;
}

// Doesn't look at the host: the caller has to decide that first, as ReplaceUrlMacros does. Without
// a login the user's id is empty, and the link key is then computed from the broker's id alone.
CString CAppValues::FillUserMacros(const CString& text) const
{
    auto* hub = GetSymbolHub();
    auto* login = GetLoginSetting();
    auto result = text;
    auto user = login ? login->UserID() : CString();
    result.Replace(ServiceKeyMacro, GetServiceKey());
    result.Replace("[QO.USERID]", hub ? hub->GetUserId() : CString());
    result.Replace("[QO.UID]", user);
    result.Replace("[QO.KEY]", Decimal(ComputeLinkKey(GetBrokerId() + user)));
    return result;
}

bool CAppValues::ReplaceDefSymbolMacros(CString& text) const
{
    if (text.Find("[ZOLT.DEFSYMBOL") < 0)
        return false;
    for (int i = 0; i < DefaultSymbolCount; ++i) {
        auto symbol = GetString(texts::FirstDefaultSymbol + static_cast<UINT>(i)).SpanExcluding(",");
        // Stops at the first number that the text really uses. For "[ZOLT.DEFSYMBOL2]" the rounds
        // 0 and 1 replace nothing and round 2 replaces each occurrence; macros with other numbers
        // stay. The result is true even if nothing could be replaced.
        if (!symbol.IsEmpty() && text.Replace(FormatText("[ZOLT.DEFSYMBOL%d]", i), symbol) > 0)
            break;
    }
    return true;
}

// Listings give paths with slashes, where the program's folders have backslashes.
static void SpellAsFolder(CString& address, const CString& folder)
{
    // The separator at the end keeps "C:/App" from matching in "C:/App2/x". Slashes turn only up
    // to the query, and as the length stays the same, the rest can be joined on by position.
    auto slashed = folder + "\\";
    slashed.Replace('\\', '/');
    int start = address.Find(slashed);
    if (start < 0)
        return;
    auto path = address.Mid(start).SpanExcluding("?");
    path.Replace('/', '\\');
    address = address.Left(start) + path + address.Mid(start + path.GetLength());
}

CString CAppValues::MakeUrlPortable(const CString& address) const
{
    auto result = address;
    // An empty text would be found everywhere.
    if (auto key = GetServiceKey(); !key.IsEmpty())
        result.Replace(key, ServiceKeyMacro);
    if (auto server = GetHtmlServer(); !server.IsEmpty()) {
        auto site = GetSiteAddress(server);
        result.Replace(site, CString("http://") + HtmlServerMacro);
        result.Replace(WithoutScheme(site), HtmlServerMacro);
    }
    if (auto* folders = Services().GetConfig(); folders && !folders->GetRootFolder().IsEmpty()) {
        // The order matters: the folder is found only once it has backslashes, and the user's
        // folder below is recognized by the installation macro that the next line puts in.
        SpellAsFolder(result, folders->GetRootFolder());
        result.Replace(folders->GetRootFolder(), "[ZOLT.INSTALLFOLDER]");
        // With an empty subfolder the pattern would be "\User\", the folder of all users, and
        // would wrongly be stored as the user's own.
        if (auto user = folders->GetUserSubFolder(TRUE); !user.IsEmpty())
            result.Replace("[ZOLT.INSTALLFOLDER]\\User" + user + "\\", "[ZOLT.INSTALLFOLDER]\\[ZOLT.USER]\\");
    }
    return result;
}

CString CAppValues::GetRcFileName(const CString& address)
{
    // One more character than the mark is skipped, the separator: "[ZOLT.RCFILE]/a.htm" gives
    // "a.htm". The mark counts only at the very start.
    return std::string_view(address).starts_with(RcFileMark) ? address.Mid(static_cast<int>(RcFileMark.size()) + 1)
                                                             : CString();
}

CString ToBrowserAddress(const CString& address)
{
    CLinkUrl link;
    if (!link.Parse(address) || link.GetKind() == LinkPage || link.GetKind() == LinkModule)
        return address;
    auto rest = address.Mid(address.Find("://"));
    // These two say nothing of security: the site does.
    bool isOfProgram = link.GetKind() == LinkProfile || link.GetKind() == LinkHttp2;
    // For these two kinds https is chosen when the host is a session host with https but not with
    // http. If both or neither are known, this test doesn't choose it.
    bool isSecureSite = isOfProgram && IsSessionHost("https" + rest.SpanExcluding("?"))
        && !IsSessionHost("http" + rest.SpanExcluding("?"));
    return (link.IsSecure() || isSecureSite ? "https" : "http") + rest;
}

int ComputeLinkKey(const CString& text)
{
    constexpr int Multiplier = 131, Addend = 7, Modulus = 9973;
    int key = 0;
    // Bytes count as 0 to 255, also those above 127. "A" gives (0 + 65) * 131 + 7 = 8522; "AB"
    // goes on with (8522 + 66) * 131 + 7 = 1125035, which leaves 8059. An empty text gives 0. No
    // step exceeds 1339744, so int is enough.
    for (unsigned char byte : text.Std())
        key = ((key + byte) * Multiplier + Addend) % Modulus;
    return key;
}

namespace {

CString FindGroup(const CString& address)
{
    for (auto& item : SplitText(CString(address).MakeUpper(), '&')) {
        if (int at = item.Find("A="); at >= 0)
            return item.Mid(at + 2);
    }
    return {};
}

// What comes from the login goes into a header as one line.
CString OneLine(CString text)
{
    text.Remove('\r');
    text.Remove('\n');
    return text;
}

}

bool CAppValues::BuildWebRequestHeaders(const CString& address, CString& headers) const
{
    auto key = OneLine(GetUserItem(UserItem::DataServiceKey));
    auto user = OneLine(GetUserItem(UserItem::WebName));
    auto server = ToBrowserAddress(ReplaceUrlMacros(address));
    // Emptied before the tests, so that a false result never leaves the caller with old headers.
    headers.Empty();
    if (key.IsEmpty() || !IsSessionHost(GetOrigin(server.SpanExcluding("?"))))
        return false;
    // A null header or cookie name leaves out that half. Cookies are set for the address without
    // its query.
    auto add = [&](const char* header, const char* cookie, const CString& value) {
        if (header)
            headers.AppendFormat("%s: %s\r\n", header, value);
        if (cookie)
            SetCookie(server.SpanExcluding("?"), cookie, value);
    };
    if (auto group = OneLine(FindGroup(address)); !group.IsEmpty())
        add("ZoltGroup", "ZoltGroup", group);
    add("HELPTREE", "HELPTREE", "1");
    add("RW-COOKIE", "RW_COOKIE", key);
    add("ZoltUser", "ZoltUser", user);
    // Has to follow the plain user: both write the cookie ZoltUser for the same address, and the
    // later one stays. The headers have different names and are both sent.
    if (auto full = OneLine(GetUserItem(UserItem::FullId)); !full.IsEmpty())
        add("ZoltUser2", "ZoltUser", full);
    add("FullAppVersion", nullptr, m_identity.fullVersion);
    auto versions = m_identity.fullVersion + "," + GetHtmlKey(true);
    // A semicolon would end the value of a cookie, so "1.0,TW;CN" is sent as "1.0,TW:CN".
    versions.Replace(';', ':');
    add(nullptr, "FullAppVersion", versions);
    if (auto start = OneLine(GetExtraValue("RwInitString")); !start.IsEmpty())
        add("RwInitString", "RwInitString", start);
    auto features = OneLine(GetFeatures(true));
    add("Features", "Features", features.IsEmpty() ? CString("@WV@") : features);
    CRegKey settings;
    // Taken from the registry setting of the Windows user, not from the login value that the
    // DATASET macro gives.
    auto dataSet = settings.Open(HKEY_CURRENT_USER, GetApplicationKeyPath() + "\\Settings")
        ? settings.GetString("DataSet")
        : CString();
    add("DataSet", "DataSet", dataSet.IsEmpty() ? GetString(texts::DefaultDataSet) : dataSet);
    return true;
}

bool CAppValues::ExpandFontSizeMacros(CString& out, const int* fontSize, const CColorSet* colors) const
{
    if (!colors)
        return false;
    auto* parameters = Services().GetSysParam();
    auto* fonts = Services().GetFontMgr();
    // The caller's size comes before the user's default, and 15 is the last resort. Without a font
    // manager, 15 gives 14 for small, 16 for large, and 13, 12 and 11 for the three smallest.
    int normal = fontSize ? *fontSize : parameters ? parameters->DefaultFont : 15;
    int small = fonts ? fonts->OffsetSize(normal, -1) : normal - 1;
    out = colors->GetHtmlStyle();
    struct {
        const char* macro;
        int size;
    } sizes[] = {
        { "[FONTSIZE_SMALL]", small },
        { "[FONTSIZE_NORMAL]", normal },
        { "[FONTSIZE_LARGE]", fonts ? fonts->OffsetSize(normal, 1) : normal + 1 },
        { "[FONTSIZE_XSMALL]", small - 1 },
        { "[FONTSIZE_XXSMALL]", small - 2 },
        { "[FONTSIZE_XXXSMALL]", small - 3 },
    };
    for (auto& [macro, size] : sizes)
        out.Replace(macro, Decimal(size));
    return true;
}

bool CAppValues::GetStyleSheet(CString& out, const int* fontSize) const
{
    auto* previewed = GetColorSetOf(AfxGetMainWnd()); // the frame manager has no colors
    // Without a window only GetMainFrameOf can still find colors. If it finds none either, the
    // result is false and the text stays untouched.
    return ExpandFontSizeMacros(out, fontSize, previewed ? previewed : GetColorSetOf(nullptr));
}

// ---- Windows ------------------------------------------------------------------------------------------------------

CColorSet* GetColorSetOf(const CWnd* window)
{
    if (auto* frame = GetMainFrameOf(window))
        return frame->GetColorSet();
    // The nearest window that owns colors wins, beginning with the window itself. The walk ends at
    // a window without a handle.
    for (auto* next = const_cast<CWnd*>(window); next && next->GetSafeHwnd(); next = next->GetParent()) {
        if (auto* owner = dynamic_cast<IColorSetOwner*>(next))
            return owner->GetOwnColorSet();
    }
    return nullptr;
}

int ShowMessageBox(CWnd* parent, const CString& text, UINT style)
{
    constexpr UINT IconBits = 0xF0, ButtonBits = 0xF;
    auto buttons = style & ButtonBits;
    bool isPlain = buttons == MB_OK || buttons == MB_OKCANCEL || buttons == MB_YESNOCANCEL || buttons == MB_YESNO;
    // MB_YESNO (0x04) becomes 0x34 with the warning icon. A style that names an icon, or has other
    // buttons such as MB_RETRYCANCEL, passes unchanged.
    return qoShowMessageStr(parent, text, !(style & IconBits) && isPlain ? style | MB_ICONEXCLAMATION : style);
}

int ShowMessageBoxById(CWnd* parent, UINT textId, UINT style)
{
    return ShowMessageBox(parent, GetString(textId), style);
}
