#pragma once

#include "platform/text/string.h"

#include <array>
#include <list>
#include <map>

struct QosLoginRecord;

class CNetConfig {
public:
    int AutoProxy = 1; // the system's proxy
    CString ProxyIP;
    int ProxyPort = 0;
    int AuthProxy = 0;
    CString AuthID;
    CString AuthPwd;
    int AutoRT = 1; // the real-time mode is chosen automatically
    int NonAutoRTOption = 0;

    void LoadSave(bool isLoad);
    CString GetOwnProxy() const; // "user:password@host:port"; empty: the system's
};

// Ways to log in to a trade service.
enum LoginKind : int {
    LoginByPersonId = 1,
    LoginByStockAccount = 2,
    LoginByFutureAccount = 4,
    LoginByOther = 8,
};

// What the trade login dialogs keep.
struct TradeLoginSetting {
    CString QuoteUser; // whose it is; empty where trading is the only login
    CString TradePID;
    CString TradeIVACNO;
    CString TradeFOID;
    CString TradeGenID;
    CString TradePWD;
    CString TradePIDPWD;
    CString TradeBID;
    CString TradeFutOptPass;
    CString LoginSerial; // suffix of the account: "-2"
    int TradeMethod = 0; // a LoginKind
    int TradeRemPID = 1;
    int TradeRemAcc = 1;
    int TradeFutOptContinue = 0;
    int TradeKeepPass = 0;
    int TradeKeepAccPass = 0;
    int TradeKeepFutOptPass = 0;
    int BookKeeping = 0;

    void LoadSave(bool isLoad);
    void ForgetPasswords(); // in memory; those that the user has kept stay in the store
    void RecallPasswords(); // those, once they are forgotten

private:
    bool m_hasForgotten = false;
};

enum AutoLoginMode : int { AutoLoginOff = 0, AutoLoginOn = 1, AutoLoginForced = 2 }; // the last by the installation

// Texts of the login, in stored order.
enum class LoginText {
    UserID,
    Password,
    RwKey,
    AppID,
    ExchID,
    NewsID,
    LastAuthTime,
    DefExch,
    DefExchPush,
    UserIDFull,
    AutoLogoutTime, // from here on for this run only
    ServiceCatalog,
    UserKey,
    UserIDFull2, // of the last user
    Count
};

// The login of the user and what it brought, kept between runs. User-interface thread.
class CLoginSetting {
public:
    // An empty value only reads; Clear empties.
    CString UserID(const CString& value = {}) { return Text(LoginText::UserID, value); }
    CString Password(const CString& value = {}) { return Text(LoginText::Password, value); }
    CString RwKey(const CString& value = {}) { return Text(LoginText::RwKey, value); }
    CString AppID(const CString& value = {}) { return Text(LoginText::AppID, value); }
    CString ExchID(const CString& value = {}) { return Text(LoginText::ExchID, value); }
    CString NewsID(const CString& value = {}) { return Text(LoginText::NewsID, value); }
    CString LastAuthTime(const CString& value = {}) { return Text(LoginText::LastAuthTime, value); }
    CString DefExch(const CString& value = {}) { return Text(LoginText::DefExch, value); }
    CString DefExchPush(const CString& value = {}) { return Text(LoginText::DefExchPush, value); }
    CString UserIDFull(const CString& value = {}) { return Text(LoginText::UserIDFull, value); }
    CString UserIDFull2(const CString& value = {}) { return Text(LoginText::UserIDFull2, value); }
    CString AutoLogoutTime(const CString& value = {})
    {
        return Text(LoginText::AutoLogoutTime, value);
    } // yyyymmdd-hhmmss
    CString ServiceCatalog(const CString& value = {}) { return Text(LoginText::ServiceCatalog, value); }
    CString UserKey(const CString& value = {}) { return Text(LoginText::UserKey, value); }
    CString Text(LoginText member, const CString& value = {});
    CString RecallPassword(); // for a login without the user; empty when he didn't ask for that
    void ForgetPassword(const CString& refused); // in the store, too, if it is this one
    void Clear(LoginText member);

    int SysMsgSeq = 0; // last message seen
    int SysMsgSeq2 = 0;
    int AutoPro = AutoLoginOff; // an AutoLoginMode
    int ManualRT = 0;
    int ShowPopup = 1;
    bool IsRefreshedInSession = false; // the system files
    bool IsInitStateTold = false;
    bool IsTestAccount = false;
    CString TitleLabel; // ends the titles of the main frames; for this run only

    // The trade login
    TradeLoginSetting Trade;
    int GetLoginKind() const { return Trade.TradeMethod; }
    CString GetAccountText(int kind) const;
    void SetAccountText(int kind, const CString& account);
    CString GetLoginAccountText() const { return GetAccountText(Trade.TradeMethod); }
    CString TradePassword(const CString& value = {}); // of the login kind
    CString BranchID(const CString& value = {});
    CString FuturePassword(const CString& value = {});
    // Wherever the old one is remembered, in memory and in the store. An empty one: it is forgotten.
    void ReplaceTradePassword(const CString& old, const CString& fresh);
    void ReloadTrade(); // as it was stored: what was typed for a login that failed is forgotten
    void RecallTrade(); // before a login: what whoever is signed in to the quotes has kept

    // Given by the program that started this one.
    struct Launch {
        CString account;
        CString value;
        CString token;
        bool isLaunched = false;
    };
    Launch LaunchedBy;

    // Network
    void GetNetConfig(CNetConfig& config) const { config = m_net; }
    const CNetConfig& GetNetConfig() const { return m_net; }
    void SetNetConfig(const CNetConfig& config);
    void UpdateManualRT() { ManualRT = !m_net.AutoRT; }

    // Pop-ups of order reports; all but the style live in the login service's store.
    enum Item : int {
        AutoTradeItem = 18,
        ReportAutoItem = 19,
        ReportWarnItem = 20,
        ReportLightItem = 21,
        ReportSoundItem = 22,
        ReportAutoCloseItem = 32,
        ReportCloseTimeItem = 33,
        ReportScrollItem = 34,
    };
    int GetActReportStyle() const { return m_actReportStyle; }
    void SetActReportStyle(int style) { m_actReportStyle = style; }
    int GetAutoTrade() const { return GetItem(AutoTradeItem); }
    int GetActReportAuto() const { return GetItem(ReportAutoItem); }
    void SetActReportAuto(int value) { SetItem(ReportAutoItem, value); }
    int GetActReportWarn() const { return GetItem(ReportWarnItem); }
    void SetActReportWarn(int value) { SetItem(ReportWarnItem, value); }
    int GetActReportLight() const { return GetItem(ReportLightItem); }
    void SetActReportLight(int value) { SetItem(ReportLightItem, value); }
    int GetActReportSound() const { return GetItem(ReportSoundItem); }
    void SetActReportSound(int value) { SetItem(ReportSoundItem, value); }
    int GetActReportAutoCloseV2() const { return GetItem(ReportAutoCloseItem); }
    void SetActReportAutoCloseV2(int value) { SetItem(ReportAutoCloseItem, value); }
    int GetActReportAutoCloseTime() const { return GetItem(ReportCloseTimeItem); }
    void SetActReportAutoCloseTime(int value) { SetItem(ReportCloseTimeItem, value); }
    int GetActReportViewScroll() const { return GetItem(ReportScrollItem); }
    void SetActReportViewScroll(int value) { SetItem(ReportScrollItem, value); }

    void SetFromLoginRecord(const QosLoginRecord& record);
    void SetExtraValues(const std::map<CString, CString>& values);
    const std::map<CString, CString>& GetExtraValues() const { return m_extraValues; }

    void LoadSave(bool isLoad);
    void LoadSaveAutoTrade(bool isLoad);
    void LoadReportSettings();

    // Single stored values
    void RTMsgReadList(std::list<CString>& messages, bool isLoad);

private:
    void GiveTradeToItsUser();
    static int GetItem(int item);
    static void SetItem(int item, int value);

    std::array<CString, static_cast<std::size_t>(LoginText::Count)> m_texts;
    CNetConfig m_net;
    std::map<CString, CString> m_extraValues;
    int m_actReportStyle = 0;
};
