#include "services/LoginSetting.h"

#include "libs/files/RegConfig.h"
#include "libs/login/QOSObj.h"
#include "libs/login/QOSProxy.h"
#include "libs/text/StrUtil.h"
#include "platform/file/ini.h"
#include "platform/file/path.h"
#include "platform/net/proxy.h"
#include "platform/sec/cipher.h"
#include "platform/sec/protect.h"
#include "platform/sec/secret.h"
#include "services/MgrRw.h"
#include "services/QocMgr.h"
#include "util/Services.h"

namespace {

constexpr const char* Section = "Settings";
constexpr int Missing = -1;
constexpr std::size_t StoredTexts = 10; // of LoginText, from the first

struct StoredText {
    const char* name;
    CString* text;
    bool isSecret = false;
};

int LoadNumber(const char* name, int defaultValue, const char* section = Section)
{
    auto* store = Services().GetRegConfig();
    return store ? store->Load(section, name, defaultValue) : defaultValue;
}

void SaveNumber(const char* name, int value, const char* section = Section)
{
    if (auto* store = Services().GetRegConfig())
        store->Save(section, name, value);
}

CString LoadText(const char* name, const char* section = Section)
{
    auto* store = Services().GetRegConfig();
    return store ? store->Load(section, name, "") : CString();
}

void SaveText(const char* name, const CString& text, const char* section = Section)
{
    if (auto* store = Services().GetRegConfig())
        store->Save(section, name, text.GetString());
}

// A missing or empty value leaves the text alone.
void Load(const StoredText& value, const char* section = Section)
{
    auto stored = LoadText(value.name, section);
    if (stored.IsEmpty())
        return;
    if (value.isSecret)
        *value.text = UnprotectText(stored);
    else if (auto decoded = DecodeBase64(stored))
        *value.text = *decoded;
}

void Save(const StoredText& value, const char* section = Section)
{
    if (!value.text->IsEmpty())
        SaveText(value.name, value.isSecret ? ProtectText(*value.text) : CString(EncodeBase64(*value.text)), section);
}

struct ReportItem {
    const char* name;
    int item;
    int defaultValue;
};
constexpr ReportItem ReportItems[] = {
    { "ActReportAuto", CLoginSetting::ReportAutoItem, 2 },
    { "ActReportWarn", CLoginSetting::ReportWarnItem, 3 },
    { "ActReportLight", CLoginSetting::ReportLightItem, 1 },
    { "ActReportSound", CLoginSetting::ReportSoundItem, 1 },
    { "ActReportAutoCloseV2", CLoginSetting::ReportAutoCloseItem, 0 },
    { "ActReportAutoCloseTime", CLoginSetting::ReportCloseTimeItem, 0 },
    { "ActReportViewScroll", CLoginSetting::ReportScrollItem, 0 },
};

CString SectionOf(const TradeLoginSetting& trade)
{
    return trade.QuoteUser.IsEmpty() ? CString(Section) : Section + ("\\" + trade.QuoteUser);
}

std::array<StoredText, 8> TextsOf(TradeLoginSetting& trade)
{
    return { {
        { "TradePID", &trade.TradePID },
        { "TradeIVACNO", &trade.TradeIVACNO },
        { "TradeFOID", &trade.TradeFOID },
        { "TradeGenID", &trade.TradeGenID },
        { "TradePWD", &trade.TradePWD, true },
        { "TradePIDPWD", &trade.TradePIDPWD, true },
        { "TradeBID", &trade.TradeBID },
        { "TradeFutOptPass", &trade.TradeFutOptPass, true },
    } };
}

// What the installation gives to users who are logged in without being asked.
CString GetInstalledPassword()
{
    return GetPrivateProfileString("User", "AutoPassword", "", FindInstalledFile("qo.ini"));
}

}

void CNetConfig::LoadSave(bool isLoad)
{
    CString autoProxy = FormatText("%d", AutoProxy), port = FormatText("%d", ProxyPort),
            auth = FormatText("%d", AuthProxy);
    CString automatic = isLoad ? "1" : FormatText("%d", AutoRT), option = FormatText("%d", NonAutoRTOption);
    StoredText values[] = {
        { "AutoProxy", &autoProxy },
        { "ProxyIP", &ProxyIP },
        { "ProxyPort", &port },
        { "AuthProxy", &auth },
        { "AuthID", &AuthID },
        { "AuthPwd", &AuthPwd, true },
        { "AutoRT", &automatic },
        { "NonAutoRTOption", &option },
    };
    if (!isLoad) {
        for (auto& value : values)
            value.text->IsEmpty() ? SaveText(value.name, "") : Save(value);
        return;
    }
    for (auto& value : values)
        Load(value);
    AutoProxy = std::atoi(autoProxy);
    ProxyPort = std::atoi(port);
    AuthProxy = std::atoi(auth);
    AutoRT = std::atoi(automatic);
    if (AutoRT == 0 && automatic != "0")
        AutoRT = 1;
    NonAutoRTOption = 0;
}

CString CNetConfig::GetOwnProxy() const
{
    if (AutoProxy || ProxyIP.IsEmpty())
        return {};
    auto encode = CUrlEncoder::Encode;
    auto user = AuthProxy ? encode(AuthID) + ":" + encode(AuthPwd) + "@" : CString();
    return FormatText("%s%s:%d", user, ProxyIP, ProxyPort);
}

void TradeLoginSetting::LoadSave(bool isLoad)
{
    auto section = SectionOf(*this);
    auto texts = TextsOf(*this);
    std::pair<const char*, int*> numbers[] = {
        { "TradeMethod", &TradeMethod },
        { "TradeRemPID", &TradeRemPID },
        { "TradeRemAcc", &TradeRemAcc },
        { "TradeFutOptContinue", &TradeFutOptContinue },
        { "TradeKeepPass", &TradeKeepPass },
        { "TradeKeepAccPass", &TradeKeepAccPass },
        { "TradeKeepFutOptPass", &TradeKeepFutOptPass },
        { "BookKeeping", &BookKeeping },
    };
    if (isLoad) {
        for (auto& text : texts)
            Load(text, section);
        for (auto& [name, number] : numbers)
            *number = LoadNumber(name, 0, section);
        if (TradeRemAcc)
            LoginSerial = LoadText("LoginSerial", section);
        return;
    }
    auto isRemembered = TradeRemAcc || TradeRemPID;
    for (auto& text : texts) {
        bool isFuturesPassword = text.text == &TradeFutOptPass && TradeMethod != LoginByFutureAccount;
        bool isItsOwner = text.text == &TradeFOID && TradeKeepFutOptPass;
        if (isFuturesPassword   ? TradeKeepFutOptPass
                : text.isSecret ? TradeKeepPass
                                : isRemembered || isItsOwner || text.text == &TradeBID)
            Save(text, section);
        else if (!LoadText(text.name, section).IsEmpty())
            SaveText(text.name, "", section);
    }
    for (auto& [name, number] : numbers)
        SaveNumber(name, *number, section);
    if (TradeRemAcc)
        SaveText("LoginSerial", LoginSerial, section);
}

void TradeLoginSetting::ForgetPasswords()
{
    for (auto* password : { &TradePWD, &TradePIDPWD, &TradeFutOptPass })
        WipeText(*password);
    m_hasForgotten = true;
}

// One that the broker has refused stays forgotten.
void TradeLoginSetting::RecallPasswords()
{
    if (!std::exchange(m_hasForgotten, false))
        return;
    for (auto& text : TextsOf(*this)) {
        if (text.isSecret)
            Load(text, SectionOf(*this));
    }
}

void CLoginSetting::Clear(LoginText member)
{
    WipeText(m_texts[static_cast<std::size_t>(member)]);
}

CString CLoginSetting::RecallPassword()
{
    auto& password = m_texts[static_cast<std::size_t>(LoginText::Password)];
    if (AutoPro == AutoLoginOff)
        return {};
    if (password.IsEmpty())
        Load({ "Password", &password, true });
    return password.IsEmpty() && AutoPro == AutoLoginForced ? Password(GetInstalledPassword()) : password;
}

void CLoginSetting::ForgetPassword(const CString& refused)
{
    CSecret stored;
    Load({ "Password", &stored, true });
    if (stored == refused)
        SaveText("Password", "");
    if (Password() == refused)
        Clear(LoginText::Password);
}

CString CLoginSetting::Text(LoginText member, const CString& value)
{
    auto& text = m_texts[static_cast<std::size_t>(member)];
    if (!value.IsEmpty())
        text = value;
    return text;
}

CString CLoginSetting::GetAccountText(int kind) const
{
    switch (kind) {
    case LoginByPersonId:
        return Trade.TradePID;
    case LoginByStockAccount:
        return Trade.TradeIVACNO;
    case LoginByFutureAccount:
        return Trade.TradeFOID;
    case LoginByOther:
        return Trade.TradeGenID;
    default:
        return {};
    }
}

void CLoginSetting::SetAccountText(int kind, const CString& account)
{
    if (account.IsEmpty())
        return;
    switch (kind) {
    case LoginByPersonId:
        Trade.TradePID = account;
        break;
    case LoginByStockAccount:
        Trade.TradeIVACNO = account;
        break;
    case LoginByFutureAccount:
        Trade.TradeFOID = account;
        break;
    case LoginByOther:
        Trade.TradeGenID = account;
        break;
    default:
        break;
    }
}

namespace {

CString* PasswordOf(TradeLoginSetting& trade)
{
    switch (trade.TradeMethod) {
    case LoginByPersonId:
        return &trade.TradePIDPWD;
    case LoginByStockAccount:
    case LoginByOther:
        return &trade.TradePWD;
    case LoginByFutureAccount:
        return &trade.TradeFutOptPass;
    default:
        return nullptr;
    }
}

}

CString CLoginSetting::TradePassword(const CString& value)
{
    auto* password = PasswordOf(Trade);
    if (!password)
        return {};
    if (!value.IsEmpty())
        *password = value;
    return *password;
}

CString CLoginSetting::BranchID(const CString& value)
{
    if (!value.IsEmpty())
        Trade.TradeBID = value;
    return Trade.TradeBID;
}

CString CLoginSetting::FuturePassword(const CString& value)
{
    if (!value.IsEmpty())
        Trade.TradeFutOptPass = value;
    return Trade.TradeFutOptPass;
}

void CLoginSetting::ReplaceTradePassword(const CString& old, const CString& fresh)
{
    auto section = SectionOf(Trade);
    for (auto& text : TextsOf(Trade)) {
        if (!text.isSecret || old.IsEmpty())
            continue;
        CSecret stored;
        Load({ text.name, &stored, true }, section);
        if (stored == old)
            SaveText(text.name, fresh.IsEmpty() ? CString() : ProtectText(fresh), section);
        if (*text.text == old) {
            WipeText(*text.text);
            *text.text = fresh;
        }
    }
}

void CLoginSetting::ReloadTrade()
{
    auto user = Trade.QuoteUser;
    Trade.ForgetPasswords();
    Trade = {};
    Trade.QuoteUser = user;
    Trade.LoadSave(true);
}

void CLoginSetting::RecallTrade()
{
    auto user = IsTradeLoginMode() ? CString() : UserID();
    if (Trade.QuoteUser.CompareNoCase(user) == 0)
        return Trade.RecallPasswords();
    Trade.QuoteUser = user;
    ReloadTrade();
}

// An earlier version had one for all who sign in to the quotes. It goes to the last of them.
void CLoginSetting::GiveTradeToItsUser()
{
    if (!Trade.TradeMethod || IsTradeLoginMode() || UserID().IsEmpty())
        return RecallTrade();
    Trade.QuoteUser = UserID();
    Trade.LoadSave(false);
    TradeLoginSetting none;
    none.TradeRemPID = none.TradeRemAcc = 0;
    none.LoadSave(false);
}

void CLoginSetting::SetNetConfig(const CNetConfig& config)
{
    m_net = config;
    SetOwnProxy(m_net.GetOwnProxy());
    UpdateManualRT();
}

int CLoginSetting::GetItem(int item)
{
    char text[32];
    return QOSGetLoginInfo(item, text, sizeof text - 1) ? std::atoi(text) : 0;
}

void CLoginSetting::SetItem(int item, int value)
{
    QOSSetLoginInfo(item, CString(FormatText("%d", value)));
}

void CLoginSetting::SetFromLoginRecord(const QosLoginRecord& record)
{
    ExchID(record.ExchID);
    NewsID(record.NewsID);
    AppID(record.AppID);
    LastAuthTime(record.LastAuthTime);
    RwKey(record.RwKey);
    DefExch(record.DefExch);
    DefExchPush(record.DefExchPush);
    if (auto sequence = std::strtoul(record.SysMsgSeq, nullptr, 10);
        !record.SysMsgSeq.IsEmpty() && sequence != 0xFFFFFFFF)
        SysMsgSeq = SysMsgSeq2 = static_cast<int>(sequence);
    UserIDFull(record.UserIDFull);
    AutoLogoutTime(record.AutoLogoutTime);
    UserKey(record.UserKey);
    SetExtraValues(record.ExtraValues);
}

void CLoginSetting::SetExtraValues(const std::map<CString, CString>& values)
{
    m_extraValues = values;
    std::erase_if(m_extraValues, [](auto& entry) { return entry.first.IsEmpty() || entry.second.IsEmpty(); });
}

void CLoginSetting::LoadSave(bool isLoad)
{
    CRegBatch batch;
    Trade.LoadSave(isLoad);
    m_net.LoadSave(isLoad);
    SetOwnProxy(m_net.GetOwnProxy());

    constexpr const char* Names[StoredTexts] = { "Name", "Password", "Key", "AppID", "ExchID", "NewsID", "LastAuthTime",
        "DefExch", "DefExchPush", "UserIDFull" };
    for (std::size_t i = 0; i < StoredTexts; ++i) {
        auto member = static_cast<LoginText>(i);
        StoredText value { Names[i], &m_texts[i], member == LoginText::Password || member == LoginText::RwKey };
        if (isLoad)
            Load(value);
        else if (member == LoginText::Password && AutoPro == AutoLoginOff)
            SaveText(value.name, ""); // nobody asked to have it kept
        else
            Save(value);
    }
    if (!isLoad) {
        SaveNumber("SysMsgSeq", SysMsgSeq);
        SaveNumber("AutoPro", AutoPro == AutoLoginOn);
        SaveNumber("ShowPopup", ShowPopup);
        for (auto& report : ReportItems)
            SaveNumber(report.name, GetItem(report.item));
        SaveNumber("ActReportStyle", m_actReportStyle);
        LoadSaveAutoTrade(false);
        return;
    }

    UserIDFull2(UserIDFull());
    if (DefExch().IsEmpty()) {
        if (auto* quotes = GetMgrRw()) {
            CString exchanges;
            DefExch(quotes->GetDefaultExchanges(exchanges));
        }
    }
    if (auto sequence = LoadNumber("SysMsgSeq", Missing); sequence != Missing)
        SysMsgSeq = SysMsgSeq2 = sequence;
    AutoPro = LoadNumber("AutoPro", 0) == 1;
    auto* store = Services().GetRegConfig();
    if (auto user = store ? store->Load("Qos", "UserAuto", "").Trim() : CString(); !user.IsEmpty()) {
        UserID(user);
        if (Password().IsEmpty())
            Password(GetInstalledPassword());
        AutoPro = AutoLoginForced;
    }
    GiveTradeToItsUser();
    ShowPopup = LoadNumber("ShowPopup", 1);
    LoadReportSettings();
    UpdateManualRT();
    LoadSaveAutoTrade(true);
}

void CLoginSetting::LoadReportSettings()
{
    for (auto& report : ReportItems)
        SetItem(report.item, LoadNumber(report.name, report.defaultValue));
    m_actReportStyle = LoadNumber("ActReportStyle", 1);
}

void CLoginSetting::LoadSaveAutoTrade(bool isLoad)
{
    if (!isLoad)
        SaveNumber("AutoTrade", GetAutoTrade());
    else if (auto value = LoadNumber("AutoTrade", Missing); value != Missing)
        SetItem(AutoTradeItem, value);
}

void CLoginSetting::RTMsgReadList(std::list<CString>& messages, bool isLoad)
{
    constexpr const char* Name = "RTMsgReaded";
    if (isLoad) {
        messages.clear();
        auto text = LoadText(Name);
        for (int start = 0; start >= 0 && start < text.GetLength();) {
            if (auto message = text.Tokenize(";", start); !message.IsEmpty())
                messages.push_back(message);
        }
        return;
    }
    CString text;
    for (auto& message : messages)
        text += (text.IsEmpty() ? "" : ";") + message;
    SaveText(Name, text);
}
