/*
 * Loads the description of a broker's service from an XML file and answers questions about it.
 * ServiceFile::Load puts the text into the user's words, settles the server's address and has
 * ConfigReader fill an ITSConfig with lists and texts. The methods of ITSConfig then search these
 * lists, and some parse a kept text as XML once more when asked. The server must be known before
 * ConfigReader runs, since it is written into the addresses as they are read.
 */
#include "libs/broker/Service.h"

#include "libs/program/Script.h"
#include "platform/xml/dom.h"

#include <algorithm>

namespace {

XmlNode ParseElement(const CString& text)
{
    XmlDocument document;
    document.LoadText(text);
    return document.GetRoot();
}

template <class Matches> std::optional<GXP_PAGE> FindPage(const std::vector<GXP_PAGE>& pages, Matches matches)
{
    // The first match counts and is handed out as a copy, which doesn't depend on the list.
    auto found = std::ranges::find_if(pages, matches);
    return found == pages.end() ? std::nullopt : std::optional(*found);
}

}

CString ITSConfig::GetText(const CString& name) const
{
    auto found = texts.find(name);
    return found == texts.end() ? CString() : found->second;
}

bool ITSConfig::XferErrorCode(int code, CString* text) const
{
    // An unknown code leaves text as it was; text may be null if only the answer matters.
    auto error = std::ranges::find(errors, gxp::NumberText(code), &GXP_NAMEDCODE::code);
    if (error != errors.end() && text)
        *text = error->name;
    return error != errors.end();
}

CString ITSConfig::GetErrorText(int code) const
{
    constexpr auto NoReason = "8112";
    auto number = gxp::NumberText(code);
    auto find = [this](const CString& wanted) {
        auto found = std::ranges::find(errors, wanted, &GXP_NAMEDCODE::code);
        return found == errors.end() ? CString() : found->name;
    };
    auto text = find(number);
    // An unknown code 42 gives the general reason followed by " (42)". Without a general reason
    // TrimLeft takes off the blank and "(42)" remains.
    return text.IsEmpty() ? (find(NoReason) + " (" + number + ")").TrimLeft() : text;
}

const GXP_VIEWSETTING* ITSConfig::FindViewSetting(int id) const
{
    // The pointer leads into viewSettings and holds as long as the configuration and this list do.
    auto found = std::ranges::find(viewSettings, id, &GXP_VIEWSETTING::id);
    return found == viewSettings.end() ? nullptr : &*found;
}

std::optional<GXP_PAGE> ITSConfig::GetHtmlTextMessage(int id, const CString& key) const
{
    // Either the id or the key will do, whichever page comes first. An empty key is left out, or
    // it would match the pages that have none.
    return FindPage(notices, [&](auto& page) { return page.id == id || (!key.IsEmpty() && page.key == key); });
}

std::optional<GXP_PAGE> ITSConfig::GetFooter(int id) const
{
    return FindPage(footers, [&](auto& page) { return page.id == id; });
}

CString ITSConfig::GetBrokerName(const CString& brokerId) const
{
    auto branch = std::ranges::find(branches, brokerId, &GXP_BRANCH::code);
    // A number that isn't among the branches is returned in place of a name.
    return branch == branches.end() ? brokerId : branch->name;
}

bool ITSConfig::HasMarket(const CString& code) const
{
    return std::ranges::find(markets, code, &GXP_MARKET::code) != markets.end();
}

bool ITSConfig::GetTradeDefaultSetting(TradeDefaultSetting& setting) const
{
    auto defaults = ParseElement(GetText("TradeDefault"));
    // What the caller has put into setting is the default for a missing attribute, so it must be
    // filled in beforehand. The result tells whether the element was there.
    setting.allowsLongValid = defaults.GetAttributeInt("LongValid", setting.allowsLongValid);
    return static_cast<bool>(defaults);
}

bool ITSConfig::GetTradeBarSetting(int market, TradeBarSetting& setting) const
{
    // Market 3 has its settings under "TradeBar3". As above, missing attributes leave the caller's
    // values.
    auto bar = ParseElement(GetText(FormatText("TradeBar%d", market)));
    setting.barsLimitFOK = bar.GetAttributeInt("NoLimitFOK", setting.barsLimitFOK);
    setting.barsLimitIOC = bar.GetAttributeInt("NoLimitIOC", setting.barsLimitIOC);
    return static_cast<bool>(bar);
}

int ITSConfig::GetTradeBarType() const
{
    // Without the text the type is 0.
    return atoi(GetText("TradeBarType"));
}

namespace gxp {

namespace {

// Turns the parsed root element into an ITSConfig. The server it is given must already end with a
// slash, unless it is empty.
class ConfigReader {
public:
    ConfigReader(const XmlNode& root, const CString& server)
        : m_root(root)
        , m_server(server)
    {
    }

    CComPtr<ITSConfig> Read() const
    {
        CComPtr<ITSConfig> config(new ITSConfig);
        config->server = m_server;
        config->loginKinds = m_root.GetAttributeInt("LoginKinds", GXP_LOGIN_ID);
        config->supportTrade = Bits(m_root, "SupportTrade");
        config->broker = Branch(m_root.GetFirstChild("Broker"));
        config->homePage = Address(m_root.GetFirstChild("Broker").GetAttribute("Url"));
        auto password = m_root.GetFirstChild("Password");
        // The limits that a new ITSConfig starts with stay in force where the file names none.
        config->minPasswordLength = password.GetAttributeInt("Min", config->minPasswordLength);
        config->maxPasswordLength = password.GetAttributeInt("Max", config->maxPasswordLength);
        config->branches = Each("Broker/Branch", Branch);
        config->markets = Each("Market", Market);
        config->currencies = Each("Currency", NamedCode);
        config->exchanges = Each("Exchange", NamedCode);
        config->sources = Each("Source", NamedCode);
        config->errors = Each("Error", NamedCode);
        config->reportKinds = Each("Report", ReportKind);
        // Views and pages contain addresses and need the reader's server, hence the lambdas; the
        // readers passed by name are static.
        config->viewSettings = Each("View", [this](auto& node) { return ViewSetting(node); });
        config->notices = Each("Notice", [this](auto& node) { return Page(node); });
        config->footers = Each("Footer", [this](auto& node) { return Page(node); });
        for (auto& node : m_root.GetFirstChild("Texts").GetChildren())
            config->texts[node.GetName()] = Address(node.GetAttributes().empty() ? node.GetText() : node.GetXml());
        return config;
    }

private:
    template <class Reader>
    std::vector<std::invoke_result_t<Reader, const XmlNode&>> Each(const char* path, Reader read) const
    {
        // Keeps the order of the file, which matters where a search takes the first match. A path
        // without nodes gives an empty list.
        std::vector<std::invoke_result_t<Reader, const XmlNode&>> list;
        std::ranges::transform(m_root.SelectNodes(path), std::back_inserter(list), read);
        return list;
    }

    CString Address(CString text) const
    {
        // The slash belongs to the pattern because the server brings its own: with the server
        // "S/", "{server}/a" becomes "S/a".
        text.Replace("{server}/", m_server);
        return text;
    }

    static DWORD Bits(const XmlNode& node, const char* name)
    {
        // Base 0 lets the file write flags as "16" or "0x10" alike, but a leading 0 means octal. A
        // missing attribute gives no flags.
        return static_cast<DWORD>(std::strtoul(node.GetAttribute(name), nullptr, 0));
    }

    static GXP_NAMEDCODE NamedCode(const XmlNode& node)
    {
        return { node.GetAttribute("Code"), node.GetAttribute("Name") };
    }

    static GXP_BRANCH Branch(const XmlNode& node)
    {
        return { node.GetAttribute("Code"), node.GetAttribute("Name"), node.GetAttribute("Kind", "S") };
    }

    static GXP_MARKET Market(const XmlNode& node)
    {
        // Prices have two decimals and quantities none unless the file says otherwise.
        return { node.GetAttribute("Code"), node.GetAttribute("Name"), node.GetAttribute("Short"),
            static_cast<GX_DEAL>(node.GetAttributeInt("Deal")), static_cast<GX_TT>(node.GetAttributeInt("TT")),
            node.GetAttribute("Currency"), node.GetAttributeInt("PriceDecimals", 2),
            node.GetAttributeInt("QtyDecimals") };
    }

    static GXP_REPORTKIND ReportKind(const XmlNode& node)
    {
        // A report is shown unless the file sets Show to 0.
        return { node.GetAttributeInt("Code"), Bits(node, "Flags"), node.GetAttributeInt("Show", 1) != 0,
            node.GetAttribute("Name"), node.GetAttribute("Action") };
    }

    GXP_VIEWSETTING ViewSetting(const XmlNode& node) const
    {
        return { node.GetAttributeInt("ID"), node.GetAttributeInt("Kind"), node.GetAttributeInt("Months"),
            Address(node.GetAttribute("Url")), node.GetAttributeInt("Height"), node.GetAttribute("Param") };
    }

    GXP_PAGE Page(const XmlNode& node) const
    {
        return { node.GetAttributeInt("ID"), node.GetAttribute("Key"), Address(node.GetAttribute("Url")),
            node.GetText(), node.GetAttributeInt("Width"), node.GetAttributeInt("Height") };
    }

    XmlNode m_root;
    CString m_server;
};

}

std::optional<ServiceFile> ServiceFile::Load(const CString& path, const CString& server)
{
    XmlDocument document;
    // A file that can't be read and one with another root element are treated alike: there is no
    // service.
    if (!document.LoadFile(path) || document.GetRoot().GetName() != "TradeService")
        return {};
    // The whole text is converted and parsed again, so that all names and messages read below are
    // in the user's words. The root has to be fetched anew after it.
    document.LoadText(InUsersWords(document.GetRoot().GetXml()));
    auto root = document.GetRoot();
    // A server given by the caller goes before the one in the file.
    ServiceFile file { .module = root.GetAttribute("Module"),
        .name = root.GetAttribute("Name"),
        .server = server.IsEmpty() ? root.GetAttribute("Server") : server,
        .loginPath = root.GetAttribute("LoginPath"),
        .settings = root.GetFirstChild("TSInitData").GetXml() };
    // Address relies on this slash when it replaces "{server}/". An empty server stays empty.
    if (!file.server.IsEmpty() && file.server.Right(1) != "/")
        file.server += '/';
    file.config = ConfigReader(root, file.server).Read();
    return file;
}

}
