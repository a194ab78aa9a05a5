/*
 * Declares the service object that the program drives through ITSObj, and the ids of the texts it
 * looks up. Session lists come first, then Init, then runs; server addresses set before Init are
 * overwritten by those in its document. A run goes either over the object's own HTTP line or as a
 * packet that RunByApi or RunByApi2 fills, the caller carries and RunByApi3 reads. An object
 * opened as a line has its own settings and request manager.
 */
#pragma once

#include "libs/broker/tsobj.h"
#include "modules/tsOryx/engine/ReqMgr.h"
#include "modules/tsOryx/requests/Commands.h"

#include <mutex>

namespace oryx {

// The module's own texts.
enum ModuleText : UINT {
    IdServiceId = 2000,
    IdServiceName = 2001,
    IdApiLevel = 2002,
    IdProtocolVersion = 2003,
    // Fail in ReqMgr.cpp formats this text with one integer, as it does IdNetworkError and the
    // IdCannot texts, so each may hold one number placeholder at most.
    IdServerStatus = 4000,
    IdNetworkError = 4001,
    IdWrongFormat = 4002,
    IdUnexpectedFormat = 4003,
    IdCannotEncipher = 4005,
    IdCannotInflate = 4006,
    IdCannotDecipher = 4007,
    IdCertificateDoubtful = 4011,
    IdCertificateExpired = 4012,
    IdUnreachable = 4013,
};
CString GetModuleText(UINT id);

// The one service object, or a line of it.
class RIRObj final : public ITSObj {
public:
    void Release() override;
    int GetServiceName(CString* name) override;
    int GetTSID(CString* id) override;
    int Init(const CString& configuration) override;
    CString GetUnreadKeyFile() const override { return m_unreadKeyFile; }
    int SetLoginContext(
        const CString& proxy, const CString& proxyBypass, const CString& text3, const CString& text4) override;
    // This and the other runs return TSRUN_FAILURE, with result untouched, while there is no
    // request manager.
    int RunBatchByUrl(int market, int command, const TSAccounts& accounts, const TSCARecord* ca, const TSRows& rows,
        const TSRowObjects* rowObjects, CString& result, CResultSet* set) override;
    // Fills the packet and leaves result alone on success; the caller sends it and hands the
    // answer to RunByApi3 in the same packet.
    int RunByApi(int market, int command, const TSAccounts& accounts, const TSCARecord* ca, const TSRows& rows,
        const TSRowObjects* rowObjects, TSApiPacket& packet, CString& result, CResultSet* set) override;
    int RunByUrl(int market, int command, const CString& callerText, const TSAccounts& accounts, const TSRows& rows,
        const TSBlockMap* blocks, CString& result, CResultSet* set) override;
    int RunByApi2(int market, int command, const CString& callerText, const TSAccounts& accounts, const TSRows& rows,
        const TSBlockMap* blocks, TSApiPacket& packet, CString& result, CResultSet* set) override;
    int RunByApi3(int market, int command, TSApiPacket& packet, CString& result, CResultSet* set) override;
    int GetSocketOrder() override { return m_settings.SocketOrder; }
    void CheckTradeConnection(int market) override;
    int AdvanceResetTime(int market) override;
    HBITMAP LoadLogoBitmap() override;
    const char* GetTextResource(int index) override;
    void SetSupportFlags(DWORD flags) override { m_supportFlags = flags; }
    DWORD GetSupportFlags() override { return m_supportFlags; }
    void SetGlobalOption(int clockOffset) override;
    void SetAuxText(const CString&) override { } // nothing reads it
    void SetClientText(const CString& text) override { m_clientText = text; }
    void SetSessionLists(const TSTexts& userIds, const TSTexts& accountIds, const CString& loginInfo) override;
    int LoadTextResources() override;
    int GetQOSEncrypt() override { return m_settings.QOSEncrypt; }
    CString GetQOSEncryptMethod() override { return m_settings.QOSEncryptMethod; }
    int GetStockOrderExpireTime() override { return m_settings.StockOrderExpireTime; }
    int GetFutureOrderExpireTime() override { return m_settings.FutureOrderExpireTime; }
    CString GetApiLevel() override { return GetModuleText(IdApiLevel); }
    void SetUnitSizeProvider(IUnitSizeProvider* provider) override { m_unitSizeProvider = provider; }
    void SetServers(
        const CString& query, const CString& order, const CString& hkQuery, const CString& hkOrder) override;
    CString GetProtocolVersion() override { return GetModuleText(IdProtocolVersion); }
    // Switches only the stock servers; Hong Kong has no simulated pair.
    void SetSimulation(int isOn) override { m_isSimulation = isOn; }
    int SetAesSeed(const CString& userId, const CString& seed) override;
    int SetUserKey(const CString& userId, const CString& checkKey) override;
    int SetLoginInfoText(const CString& text) override;
    // May come from another thread while a run waits, since m_line has its own lock.
    void SetInterrupted(int isOn) override { m_line.SetInterrupted(isOn); }
    // Copied into the records that RunUrls makes; packets carry only a timeout.
    void SetPatience(const TSPatience& patience) override { m_patience = patience; }
    ITSObj* OpenLine() override;

    // Shares in a unit; 1000 for a stock that nobody knows, with the flag left alone.
    int GetUnitSize(const CString& stockId, int* isFound);

private:
    // The TSInitData document, element by element.
    struct Settings {
        // The ForTrade addresses take orders, the others queries; a missing ForTrade element takes
        // the value of its plain one.
        CString StockServer, HKStockServer, StockServerForTrade, HKStockServerForTrade, StockServerSim,
            StockServerSimForTrade;
        CString EncryptMethod, QOSEncryptMethod;
        int StockTradeCheckPeriod = 0; // seconds, like all times here
        int HKStockTradeCheckPeriod = 0;
        int StockPwdLevel = 0;
        int FuturePwdLevel = 0;
        int HKPwdLevel = 0;
        int Encrypt = 1;
        int SocketEncrypt = 0;
        int LogLevel = 7; // whose replies are logged: 1 orders, 2 signed requests, 4 all
        int SocketOrder = 0;
        int StockOrderExpireTime = 30;
        int FutureOrderExpireTime = 30;
        int StockResetTime = 200; // hhmm
        int FutureResetTime = 130;
        int QOSEncrypt = 1;
        int SocketTimeout = 120;
        int HttpTimeout = 120;
        int TradeSocketTimeout = 120;
        int TradeHttpTimeout = 120;
        int MultiTradeSocketTimeout = 120;
        int MultiTradeHttpTimeout = 120;
    };
    struct Servers {
        CString query;
        CString order;
    };
    struct Run; // Run.cpp

    bool ReadSettings(XmlElement root);
    void CreateRequestManager();
    int PasswordMode(int market) const;
    Servers StockServers() const;
    Servers HKServers() const { return { m_settings.HKStockServer, m_settings.HKStockServerForTrade }; }
    int SelectTimeout(bool isOrder, int market, int command, bool isSocket) const;
    bool IsCheckDue(int market, int period);
    void MarkTradeActivity(int market);

    void Prepare(CXMLParser& request) const;
    // Defined in Run.cpp, so only code there can instantiate it.
    template <class Build>
    int RunUrls(int market, int command, const TSAccounts* identities, CString& result, CResultSet* set, Build build);
    // Takes commands that give exactly one order request, since a packet holds one body.
    template <class Build>
    int PrepareApi(int market, int command, TSApiPacket& packet, CString& result, CResultSet* set, Build build);
    // Needs m_requests; sends in order and stops at the first failure.
    void SendAll(int market, Run& run);
    void ReadReplies(Run& run);
    // May take the reply text out of the record, so it comes after everything that reads it.
    void LogRun(const char* kind, const CXMLParser& request, TSRequestRecord& record, const CString& target,
        const CBrenFmt& writer, bool hasFailed) const;

    bool m_isLine = false; // which its Release deletes
    Settings m_settings;
    // Seconds since 1970; from this moment on AdvanceResetTime returns 1.
    std::int64_t m_nextStockReset = 0;
    std::int64_t m_nextFutureReset = 0;
    // Has to stay above m_requests: the manager holds a reference to it, and members are destroyed
    // from the bottom up.
    CHttpLine m_line;
    std::unique_ptr<CReqMgr> m_requests;
    // As many as TextIds in RIRObj.cpp, and filled by position from it.
    std::string m_texts[5];
    bool m_hasTexts = false;
    DWORD m_supportFlags = 0;
    // Empty leaves each request its own text.
    CString m_clientText;
    std::mutex m_lock; // of the next
    std::int64_t m_lastTradeActivity[2] = {}; // securities with futures; Hong Kong
    // Borrowed and not deleted here, so it must outlive its use.
    IUnitSizeProvider* m_unitSizeProvider = nullptr;
    // The first user and the first account become the manager's default ids.
    TSTexts m_userIds;
    TSTexts m_accountIds;
    CString m_loginInfo;
    // Holds a path only when the cipher engine could not start with that file.
    CString m_unreadKeyFile;
    int m_isSimulation = 0;
    TSPatience m_patience;
};

RIRObj& GetServiceObject();

}
