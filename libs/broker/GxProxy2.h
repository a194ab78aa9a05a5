#pragma once

#include "libs/broker/gxconfig.h"
#include "libs/broker/gxrecords.h"
#include "libs/broker/RequestTracker.h"
#include "platform/base/constants.h"
#include "platform/sec/secret.h"

#include <deque>
#include <optional>

// The line to the brokers. Each trade service has a plug-in and one thread that calls it; no call here waits for the
// network. Functions answer non-zero on success. A query:
//
//     CComPtr<ITSRequest> request;
//     GxPRequest_QueryOrders(service, &request);
//     request->SetAccountInfo(account);
//     request->Call({ m_hWnd, WM_TRADEREQUEST, tag });
//     ... on the message: request->GetResult(&result); GxPResult_Orders(result, &orders);

class ICAPlugin;

constexpr UINT WM_TRADEREQUEST = WM_USER + 0x139; // lParam: the value given to Call

enum GXP_RESULT : int {
    GXP_OK = 0,
    GXP_UPDATE_FIRST = 17, // login: the program is too old
    GXP_INTERNAL_ERROR = 8000,
    GXP_NOT_LOGGED_IN = 8002, // the login had ended before the request left
    GXP_NOT_SUPPORTED = 8003, // by the plug-in, or the broker has no such page
    GXP_PASSWORD_REFUSED = 8113, // before, so that it isn't sent again
    GXP_BROKER_ERROR = 8200, // of transport, cipher or server; the code text tells more
};

// Code texts of the broker that the program acts on.
constexpr auto GXP_CODE_CHANGE_PASSWORD = "E003";
constexpr auto GXP_CODE_SESSION_ENDED = "E005";

enum GXP_CONNSTATE : int { GXP_IDLE = 0, GXP_LOGGING_IN = 1, GXP_LOGGED_IN = 2, GXP_WITH_REPORTS = 3 };

// Who asks.
struct GXP_ACCOUNT_INFO {
    GXP_ACCOUNT_INFO() = default;
    GXP_ACCOUNT_INFO(const AccInfo& account, const char* orderSource = "5");

    CString uid;
    CString account;
    CString tradeKey;
    CSecret password;
    CString creator;
    int accountKind = GX_ACCOUNT_NONE;
    CString source = "5";
};

// One trade service, as the program sees it. Any thread. Its plug-in is an ITSObj.
class ITSObject : public GxCounted {
public:
    virtual CString GetTSID() const = 0;
    virtual CString GetName() const = 0;
    virtual ITSConfig* GetConfig() const = 0; // never null, never changes

    // The accounts that the user trades with, in the order of the logins.
    virtual std::vector<AccInfo> GetAccounts() const = 0;
    virtual void SetAccounts(const std::vector<AccInfo>& accounts) = 0;
    int GetAccountCount() const;
    int GetAccount(int index, AccInfo& account) const;
    std::optional<AccInfo> FindAccount(const CString& id, int kind = GX_ACCOUNT_NONE) const;
    // Without a user id: of the first login that has one.
    virtual int GetCAInfo(int accountKind, GXP_CAINFO& info, const CString& uid = {}) const = 0;

    // False: the broker has refused the one that is known. Its user is asked to sign in anew
    // (GXP_STATE_PASSWORDREFUSED), and until then nothing leaves that needs it.
    virtual bool RequirePassword(const GXP_ACCOUNT_INFO& account) = 0;

    // Written by the trade-session manager; the report channel moves it between the last two.
    virtual int GetConnState() const = 0;
    virtual void SetConnState(int state) = 0;
    virtual bool HearsReports() const = 0; // the channels of all its logins stand
    bool IsLoggedIn() const { return GetConnState() >= GXP_LOGGED_IN; }
    // Changes with every logout, or with those of one user: what was prepared under another number belongs to a login
    // that has ended.
    virtual int GetLoginSerial(const CString& uid = {}) const = 0;

    virtual std::optional<GXP_TDATE> GetTDate(int dateType) const = 0; // kept current while logged in
    virtual bool IsHalted(int dateType) const = 0;
    virtual std::int64_t GetServerTime() const = 0; // seconds since 1970
    virtual void DoubtServerTime() = 0; // a clock was set: the next reply is believed
    virtual void SetSimulation(bool isOn) = 0;
};

// The parameters of a page.
class ITSParam : public GxCounted {
public:
    void SetCount(int count) { values.resize(static_cast<std::size_t>(count)); }
    int GetCount() const { return static_cast<int>(values.size()); }
    void SetParam(int index, const CString& text) { values.at(index) = text; }

    std::vector<CString> values;
};

class ITSResult : public GxCounted {
public:
    virtual int GetResultCode() const = 0; // GXP_RESULT
    virtual CString GetCodeText() const = 0;
    virtual CString GetMsgText() const = 0;
    virtual GXP_TIME GetServerTime() const = 0;
    virtual CString GetXML() const = 0; // Result/Data with Info/Data, Summary, Records/Record
    virtual CString GetInfoXML() const = 0; // its Info element alone
};

// Runs once. It may be dropped while it runs.
class ITSRequest : public GxCounted {
public:
    virtual int SetAccountInfo(const GXP_ACCOUNT_INFO& account) = 0; // again for each further one; negative on failure
    // Returns at once; negative on failure. At the end the message is posted with wParam 0 and the value.
    virtual int Call(const GXP_NOTIFYPARAM& notify = {}) = 0;
    virtual bool IsBusy() const = 0;
    virtual void Cancel() = 0; // it posts nothing then
    // Until it has ended or was cancelled, with the windows alive. False after a time-out.
    virtual bool Wait(int seconds) = 0;
    virtual int GetResult(ITSResult** result) const = 0; // 0 until it has ended, and after Cancel
    virtual int GetID() const = 0; // of this request, above 0

    // Signs what needs a signature, before Call, on the user-interface thread. 0: nothing of it may be sent.
    virtual int Sign() = 0;
    virtual CString GetSignError() const = 0;
};

// Records keep their addresses for as long as the list lives.
template <class Record> class ITSRecords : public GxCounted {
public:
    int GetCount() const { return static_cast<int>(records.size()); }
    Record* GetAt(int index) { return index >= 0 && index < GetCount() ? &records[std::size_t(index)] : nullptr; }

    std::deque<Record> records;
};
using ITSResultQueryOrder = ITSRecords<GXP_ORDER_RECORD>;
using ITSResultTFXQueryOrder = ITSResultQueryOrder;
using ITSResultHKQueryOrder = ITSResultQueryOrder;
using ITSResultQueryMatch = ITSRecords<GXP_MATCH_RECORD>;
using ITSResultTFXQueryMatch = ITSResultQueryMatch;
using ITSResultHKQueryMatch = ITSResultQueryMatch;
using ITSResultHolding = ITSRecords<GXP_HOLDING>;
using ITSResultHKHolding = ITSResultHolding;
using ITSResultTFXQueryOI = ITSRecords<GXP_TFX_QUERYOI_REC>;
using ITSResultTDate = ITSRecords<GXP_TDATE>;

// ---- Services ----

struct GxTSInfo {
    CString id;
    CString name;
};
int GxPGetTSCount();
int GxPGetTSInfo(int index, GxTSInfo* info);
int GxPGetTSObject(const char* tsid, ITSObject** service);
int GxPGetCAObject(ICAPlugin** plugin); // initialised
int GxPCreateTSParam(ITSParam** parameters);

// ---- Lists. The first three take the market from the kind of their accounts. ----

int GxPRequest_QueryOrders(ITSObject* service, ITSRequest** request, const GXP_QUERY_INFO& query = {});
int GxPRequest_QueryMatches(ITSObject* service, ITSRequest** request, const GXP_QUERY_INFO& query = {});
int GxPRequest_QueryHoldings(
    ITSObject* service, ITSRequest** request, const GXP_QUERY_INFO2& query = {}); // one account
int GxPRequest_TFXQueryOI(ITSObject* service, ITSRequest** request, const GXP_TFX_QUERYOI_INFO& query = {});
int GxPRequest_TFXQueryOI2(
    ITSObject* service, ITSRequest** request, const GXP_TFX_QUERYOI_INFO& query = {}); // two legs
// Everything of an account at once; its result serves all of the GxPResult functions below.
int GxPRequest_QueryTrade(ITSObject* service, ITSRequest** request);

// 0 for a failed result.
int GxPResult_Orders(ITSResult* result, ITSResultQueryOrder** orders, const GXP_FILTER_INFO* filter = nullptr);
int GxPResult_Matches(ITSResult* result, ITSResultQueryMatch** fills, const GXP_FILTER_INFO* filter = nullptr);
int GxPResult_Holdings(ITSResult* result, ITSResultHolding** holdings, const GXP_FILTER_INFO* filter = nullptr);
int GxPResult_TFXQueryOI(ITSResult* result, ITSResultTFXQueryOI** positions, const GXP_FILTER_INFO* filter = nullptr);

int GxPRequest_TDate(ITSObject* service, ITSRequest** request); // needs no account
int GxPResult_TDate(ITSResult* result, ITSResultTDate** dates);

// ---- Pages, read from the result's XML ----

// Any page by its name ("eQuota2"); its Data element comes back as it is.
int GxPRequest_MIXQueryData(ITSObject* service, ITSRequest** request, const CString& page, const ITSParam* = nullptr);
// A command of the plug-in, such as a statement; rows come back as Record elements with F0, F1 ...
int GxPRequest_Command(
    ITSObject* service, ITSRequest** request, oryx::Market market, int command, const ITSParam* = nullptr);

// The names that each market's windows know these by.
inline constexpr auto GxPRequest_QueryAll = GxPRequest_QueryOrders, GxPRequest_TFXQueryAll = GxPRequest_QueryOrders,
                      GxPRequest_HKQueryMergeOrder = GxPRequest_QueryOrders;
inline constexpr auto GxPRequest_QueryMatch = GxPRequest_QueryMatches,
                      GxPRequest_TFXQueryMatch = GxPRequest_QueryMatches,
                      GxPRequest_HKQueryMatch = GxPRequest_QueryMatches;
inline constexpr auto GxPRequest_QueryHolding = GxPRequest_QueryHoldings,
                      GxPRequest_HKQueryHolding = GxPRequest_QueryHoldings;
