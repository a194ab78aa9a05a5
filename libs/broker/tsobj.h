#pragma once

#include "platform/sec/secret.h"

#include <array>
#include <charconv>
#include <cstdlib>
#include <map>
#include <memory>
#include <string_view>
#include <unordered_map>
#include <vector>

// What a trade-service plug-in and its proxy share. Both are built together, so the classes cross the border as they
// are. All texts are UTF-8; the plug-in speaks Big5 to the broker.

using TSTexts = std::vector<CString>;

// ---- What the caller of a run hands over --------------------------------------------------------------------------

struct TSAccount {
    CString BlockId; // names the account's block in an order of several markets
    CString AccountId;
    CString FieldU3; // trade key
    CSecret Password;
    CString UserId;
    int MarketKind = 0; // 1 securities, 2 futures and options, 3 Hong Kong
    CString FieldU6; // order source; "5" when empty
    CString FieldU10; // creator
};
using TSAccounts = std::vector<const TSAccount*>;

// Signature of an order: signed text, signature, time of signing, signer, record type, certificate serial, nothing.
using TSCARecord = std::array<CString, 7>;

using TSRows = std::vector<TSTexts>; // each row: the parameters of one order or query
using TSRowObjects = std::vector<const TSTexts*>; // further texts for each row; may hold nulls

// Orders of one account within an order of several markets.
struct TSBlock {
    TSCARecord CA;
    TSRows Rows;
    TSRowObjects RowObjects;
    TSAccounts Accounts;
};
using TSBlockMap = std::map<int, TSBlock>; // numbered from 0

// One exchange that the caller carries over its own connection.
struct TSApiPacket {
    CString ApiName;
    std::string Body; // the form, before enciphering
    CString BodyForLog;
    TSTexts Headers; // name, value, name, value ... of the request, then of the reply
    std::string Data; // bytes to send, then the bytes received
    std::size_t RowCount = 1; // orders in it; the reply must tell of each
    int Timeout = 0; // seconds
    int Duration = 0; // milliseconds, told by the caller
};

// ---- What a run leaves behind -------------------------------------------------------------------------------------

// One record of a result: an order, a fill, a holding. Dates are yyyymmdd, times hhmmss.
class CResultCache {
public:
    CResultCache() = default;
    CResultCache(const CResultCache&) = delete;
    CResultCache& operator=(const CResultCache&) = delete;
    virtual ~CResultCache() = default;
    virtual int GetCreateDate() const { return 0; }
    virtual int GetCreateTime() const { return 0; }
    virtual int GetUpdateDate() const { return 0; }
    virtual int GetUpdateTime() const { return 0; }
    virtual double GetCreateTimeValue() const { return GetCreateTime(); }
    virtual double GetUpdateTimeValue() const { return GetUpdateTime(); }
    virtual int HasTimeValue() const { return 0; }
    // Empties the list and fills it; 0 leaves it alone.
    virtual int GetKeys(TSTexts& keys) const { return 0; }

    CString AID;
    CString ErrCode;
    CString ErrMsg;
    CString GroupKind; // type of the reply's group, set by the queries that ask for everything at once
    bool IsKeyed = false; // the result set knows it by its keys
    bool IsAnswered = false; // of an order that was sent: the reply tells what became of it

protected:
    static int Number(const CString& text) { return static_cast<int>(std::strtol(text, nullptr, 10)); }
    static double Value(const CString& text)
    {
        double value = 0;
        std::from_chars(text.GetString(), text.GetString() + text.GetLength(), value);
        return value;
    }
    static CString Key(std::initializer_list<std::string_view> parts)
    {
        std::size_t length = parts.size() - 1;
        for (auto part : parts)
            length += part.size();
        std::string key(length, '_');
        for (auto* place = key.data(); auto part : parts)
            place += part.copy(place, part.size()) + 1;
        return key;
    }
};

// An event in the life of an order.
class CResultOrderDetail {
public:
    virtual ~CResultOrderDetail() = default;

    CString Action;
    CString Date;
    CString Time;
};
using CResultOrderDetails = std::vector<std::unique_ptr<CResultOrderDetail>>;

class CResultStockOrderDetail : public CResultOrderDetail {
public:
    CString Qcancel, Qcurrent, ODID, TDate, TT, StockID, BS, OT, Price, QtyMatch, OrderNo, MatchTime, Fee, Tax, OID,
        OMID, CID, Source, ConfirmDate, ConfirmTime;
};

// A securities order. Quantities are shares.
class CResultOrder : public CResultCache {
public:
    int GetCreateDate() const override { return Number(CreateDate); }
    int GetCreateTime() const override { return Number(CreateTime); }
    int GetUpdateDate() const override { return Number(UpdateDate); }
    int GetUpdateTime() const override { return Number(UpdateTime); }
    double GetCreateTimeValue() const override { return Value(CreateTimeMs); }
    double GetUpdateTimeValue() const override { return Value(UpdateTimeMs); }
    int HasTimeValue() const override { return 1; }
    int GetKeys(TSTexts& keys) const override
    {
        keys.clear();
        for (auto* number : { &OrderNo, &OID }) {
            if (!number->IsEmpty())
                keys.push_back(Key({ AID, TT, StockID, *number, TDate }));
        }
        return !keys.empty();
    }

    CString TDate;
    CString TT;
    CString StockID;
    CString BS; // 1 to 6: B, S, MB, MS, OB, OS
    CString OT;
    CString PriceType;
    CString Price;
    CString Qoriginal;
    CString OrderNo;
    CString PreOrder; // "1" or "0"
    CString Qmatched;
    CString Qreduced; // taken off the order
    CString Permissions; // 1 cancel, 2 change, 4 change the price
    CString CreateDate;
    CString CreateTime;
    CString StateFlag; // "1" failed
    CString State;
    CString StateMsg;
    CString OID;
    CString ROID;
    CString Source;
    CString CID;
    CString Code;
    CString CodeMsg;
    CString Qcurrent;
    CString Qopen; // Qcurrent less Qmatched
    CString PayType;
    CString AvgPrice;
    CString UpdateDate;
    CString UpdateTime;
    CString Mode; // "1": the reply carried the whole order
    CString Spare;
    CString PromoteBroker;
    CString Amt;
    CString ConfirmDate;
    CString ConfirmTime;
    CString Cond; // 0 to 2: ROD, FOK, IOC
    CResultOrderDetails Details;
    CString CreateTimeMs; // "hhmmss.mmm", like the next two
    CString UpdateTimeMs;
    CString ConfirmTimeMs;
};

class CResultMatch : public CResultCache {
public:
    int GetCreateDate() const override { return Number(MatchDate); }
    int GetCreateTime() const override { return Number(MatchTime); }
    int GetUpdateDate() const override { return Number(MatchDate); }
    int GetUpdateTime() const override { return Number(MatchTime); }
    double GetCreateTimeValue() const override { return Value(MatchTimeMs); }
    int HasTimeValue() const override { return 1; }
    int GetKeys(TSTexts& keys) const override
    {
        keys.clear();
        if (!OrderNo.IsEmpty() && !OMID.IsEmpty())
            keys.push_back(Key({ AID, TT, StockID, OrderNo, OMID, TDate }));
        return !keys.empty();
    }

    CString TDate, TT, StockID, StockName, BS, OT, Price, Qmatched, Amount, OrderNo, MatchDate, MatchTime, Fee, Tax,
        OID, OMID, Source, CID, Spare, Cond, MatchTimeMs;
};

// All in shares: previous balance, today's, buys ordered and filled, sells ordered and filled.
struct HoldingQtyGroup {
    CString Info1, NetQty, Info2, Info4, Info3, Info5, Info6;
};

class CResultHolding : public CResultCache {
public:
    int GetKeys(TSTexts& keys) const override
    {
        keys.clear();
        if (!StockID.IsEmpty())
            keys.push_back(Key({ "", StockID }));
        return !keys.empty();
    }

    CString TT; // "5" emerging stock
    CString StockID;
    CString StockName;
    HoldingQtyGroup Qty0; // whole units
    HoldingQtyGroup Qty1; // margin
    HoldingQtyGroup Qty2; // short
    HoldingQtyGroup Qty3; // odd shares
    CString Reserved;
    CString MarketPrice, DayTradeQty, DayTradeOrder, DayTradeMatch, QtyToday;
    CString QtyUnlimit;
};

// An order that a conditional or time-sliced order gave.
class CResultIOrderDetail : public CResultOrderDetail {
public:
    CString AID, CreateTime, TDate, TT, OT, Closed, BS, StockID, Qoriginal, Price, PriceType, OrderNo, Qcurrent, Qnext,
        Qmatched, ConfirmTime, Code, CodeMsg, Source, PayType, PromoteBroker, AvgPrice, UpdateTime, State, LastStatus,
        StateMsg, Qexec;
};

// A conditional or a time-sliced securities order.
class CResultIOrder : public CResultCache {
public:
    int GetCreateDate() const override { return Number(CreateDate); }
    int GetCreateTime() const override { return Number(CreateTime); }

    CString Date, FromDate, EndDate, TT, StockID, BS, OT, PriceType, Price, Qoriginal, IOID, Qmatched, Qfail, Qcancel;
    CString Permissions; // 1 cancel, 2 execute, 4 suspend
    CString CreateDate, CreateTime, StateFlag, State, StateMsg, IOID2, Source, Extra, Code, CodeMsg, Qcurrent, Qopen,
        PayType, AvgPrice, UpdateDate, UpdateTime, TargetTime, Mode, PromoteBroker;
    CResultOrderDetails Details;
    CString TTime, ReachFlag, ComparePrice, CompareQty;
    CString TQty, TSec; // quantity and seconds of a step
    CString Exch, State2, SAAID, TDate, ExecDate, ExecTime, Qexec, ServerID, PID;
};

// ---- Futures and options ------------------------------------------------------------------------------------------

class CResultTfxOrderDetail : public CResultOrderDetail {
public:
    CString Qcancel, Qcurrent, ODID, TDate, ProductType, CommID, CommName, BS, PriceMatch, QtyMatch, Offset, CommID2,
        CommName2, BS2, PriceMatch2, QtyMatch2, OrderNo, MatchTime, Fee, Tax, Currency, OID, OMID, CID, Source,
        ConfirmDate, ConfirmTime, PriceBefore, PriceAfter, PriceType, Cond, Price, Session;
};

class CResultTfxOrder : public CResultCache {
public:
    int GetCreateDate() const override { return Number(CreateDate); }
    int GetCreateTime() const override { return Number(CreateTime); }
    int GetUpdateDate() const override { return Number(UpdateDate); }
    int GetUpdateTime() const override { return Number(UpdateTime); }
    int GetKeys(TSTexts& keys) const override
    {
        keys.clear();
        for (auto* number : { &OrderNo, &OID }) {
            if (!number->IsEmpty())
                keys.push_back(Key({ AID, ProductType, CommID, CommID2, *number, TDate, Session }));
        }
        return !keys.empty();
    }

    CString TDate;
    CString ProductType; // 0 futures, 1 option, 2 option combination, 3 futures spread
    CString CommID;
    CString CommName;
    CString BS;
    CString PriceType;
    CString Price;
    CString Qoriginal;
    CString Offset;
    CString Cond;
    CString CommID2;
    CString CommName2;
    CString BS2;
    CString Type; // "1" pre-order
    CString OrderNo;
    CString Qmatched;
    CString QCancel;
    CString Permissions; // 1 cancel, 2 change
    CString CreateDate;
    CString CreateTime;
    CString StateFlag;
    CString State;
    CString StateMsg;
    CString OID;
    CString ROID;
    CString Source;
    CString CID;
    CString Qcurrent;
    CString Qopen;
    CString AvgPrice;
    CString UpdateDate;
    CString UpdateTime;
    CString Mode;
    CString Spare;
    CString Code;
    CString CodeMsg;
    CString Amt;
    CString ConfirmDate;
    CString ConfirmTime;
    CString OrgPrice;
    CString OrgPriceType;
    CString OrgCond;
    CString Session; // "0" regular, "1" after hours, "999" unknown
    CString RejectedPrice;
    CString Remark;
    CResultOrderDetails Details;
};

class CResultTfxIOrderDetail : public CResultOrderDetail {
public:
    CString AID, TDate, OrderNo, TT, ProductType, CommID, CommName, BS, CommID2, CommName2, BS2, PriceType, Price,
        CreateTime, Cond, Offset, Qoriginal, Qcurrent, Qmatched, ConfirmTime, Code, CodeMsg, Source, OrgID, UpdateTime,
        State, StateMsg, LastStatus;
};

class CResultTfxIOrder : public CResultCache {
public:
    int GetCreateDate() const override { return Number(CreateDate); }
    int GetCreateTime() const override { return Number(CreateTime); }

    CString Date, FromDate, EndDate, ProductType, CommID, CommName, BS, PriceType, Price, Qoriginal, Offset, Cond,
        CommID2, CommName2, BS2, IsPreOrder, IOID, Qmatched, Qcancel;
    CString Permissions; // 1 cancel, 2 execute, 4 suspend
    CString CreateDate, CreateTime, StateFlag, State, StateMsg, Spare1, Source, Spare2, Qcurrent, Qopen, AvgPrice,
        UpdateDate, UpdateTime, TargetTime, Mode, Spare3, Code, CodeMsg;
    CResultOrderDetails Details;
    CString TTime, ReachFlag, ComparePrice, CompareQty, TQty, TSec, Exch, Qfail, State2;
};

class CResultTfxMatch : public CResultCache {
public:
    int GetCreateDate() const override { return Number(WDate); }
    int GetCreateTime() const override { return Number(MatchTime); }
    int GetUpdateDate() const override { return Number(WDate); }
    int GetUpdateTime() const override { return Number(MatchTime); }
    int GetKeys(TSTexts& keys) const override
    {
        keys.clear();
        if (!OrderNo.IsEmpty() && !OMID.IsEmpty())
            keys.push_back(Key({ AID, ProductType, CommID, CommID2, OrderNo, OMID, TDate }));
        return !keys.empty();
    }

    CString TDate, ProductType, CommID, CommName, BS, Spare, PriceMatch, QtyMatch, Offset, Cond, CommID2, CommName2,
        BS2, PriceMatch2, QtyMatch2, OrderNo, MatchTime, Fee, Tax, Currency, OID, OMID, Source, CID, Session, WDate;
};

class CResultTfxPosition : public CResultCache {
public:
    CString ProductType, CommID, CommName, BS, CommID2, CommName2, BS2, Qty, Price, Gain, MarketPrice, Deposit, TDate,
        Qty2, Price2, Gain2, RealPrice2, Deposit2, PreTDate, Cost, Cost2, Currency, DayTrade, Symb2, BQty, SQty, BMQty,
        SMQty, ChargeQty, MixQty, SetQty, CID, Source, RealPrice, Offset, OrderNo, OrderNo2, TradeType, MatchDate1,
        OverPrice1, MatchDate2, OverPrice2, MatchNo1, OMID, MatchNo2, SeprateNo2;
};

class CResultTfxPositionSum : public CResultCache {
public:
    CString ProductType, CommID, CommName, BS, QtyPreB, QtyPreS, QtyOrderB, QtyOrderS, QtyMatchB, QtyMatchS, Qty,
        AvgCost, UnGain, CommID2, CommName2, BS2, Qty2, AvgCost2, UnGain2, CurPrice, Currency, MPrice1, MPrice2;
};

class CResultTfxOldPosition : public CResultCache {
public:
    CString ProductType, CommID, BS, CommLongName, CommName, Qty, Price, Gain, RealPrice, Deposit, CommID2, BS2,
        CommLongName2, CommName2, Qty2, Price2, Gain2, RealPrice2, Deposit2, ChargeQty, MixQty, SetQty, CID, Source,
        Currency, SortKey;
};

// ---- Hong Kong and overseas: quantities may be fractions ----------------------------------------------------------

class CResultHKOrder : public CResultCache {
public:
    int GetCreateDate() const override { return Number(CreateDate); }
    int GetCreateTime() const override { return Number(CreateTime); }

    CString TDate, TT, StockID, StockName, BS, OT, PriceType, Price, Qoriginal, OrderNo, Qmatched, Qcancel, Permissions,
        CreateDate, CreateTime, StateFlag, State, StateMsg, OID, Source, Session, Code, CodeMsg, Currency, AvgPrice,
        IsPreOrder, StopPrice, Fee, Qcurrent, Spare1, CID, Spare2, Kind;
};

class CResultHKMatch : public CResultCache {
public:
    int GetCreateDate() const override { return Number(TDate); }
    int GetCreateTime() const override { return Number(MatchTime); }

    CString TDate, TT, StockID, BS, OT, Price, Qmatched, Amount, OrderNo, MatchDate, MatchTime, CID, Fee, OID, Session,
        Currency, Source, PriceType, UpdateDate, UpdateTime, UBID, OMID, Spare, Kind;
};

class CResultHKHolding : public CResultCache {
public:
    CString StockID, QtyInfo1, NetQty, QtyInfo2, QtyInfo4, QtyInfo3, QtyInfo5, Spare, Currency, StockName, TT, StopQty,
        QtyNow, QtyReal, QtyCost, AvgPrice, Gain, PointRate, TWDCost, Further1, Further2, Further3, Kind;
};

// ---- The result set -----------------------------------------------------------------------------------------------

using CResultRecords = std::vector<std::unique_ptr<CResultCache>>;

// The records of one block of an order of several markets.
struct CResultBlock {
    CString id;
    CString mk; // S, EMG, F or HK
    CResultRecords Records;
};

// Filled by one run; give every run an empty one.
class CResultSet {
public:
    // The keyed records by each of their keys; of those that share one, the last. Made anew for each caller, since the
    // lists of busy accounts are long and most callers look for nothing.
    std::unordered_map<std::string, CResultCache*> KeyMap() const
    {
        std::unordered_map<std::string, CResultCache*> map;
        TSTexts keys;
        for (auto& record : Records) {
            if (!record->IsKeyed || !record->GetKeys(keys))
                continue;
            for (auto& key : keys) {
                if (!key.IsEmpty())
                    map.insert_or_assign(key.Std(), record.get());
            }
        }
        return map;
    }

    bool WantsRowsInXml = true; // false: the caller reads them here, and the result document goes without
    CString Code; // "0": success
    CString CodeText;
    CString Message;
    CString ServerTime;
    CString CodeSource; // "1": the run failed before there was a reply to read
    bool IsUnclear = false; // the run answered TSRUN_UNCLEAR
    std::size_t ReplyMark = 0; // of an action: an earlier reply that comes again has the same; 0: none came
    CResultRecords Records;
    std::vector<std::unique_ptr<CResultBlock>> Inputs;
    int LatestDate = 0; // of the newest change seen
    double LatestTime = 0;
    CString ResetTime1;
    CString ResetTime2;
};

// ---- The service --------------------------------------------------------------------------------------------------

class IUnitSizeProvider {
public:
    virtual ~IUnitSizeProvider() = default;
    // Shares in a trading unit; `isFound` tells whether the stock is known. During a run several threads may ask at
    // once.
    virtual int GetUnitSize(const CString& stockId, int* isFound) = 0;
};

// What the runs answer.
enum TSRUN : int {
    TSRUN_FAILURE = 0, // nothing was done at the broker
    TSRUN_SUCCESS = 1,
    TSRUN_AGAIN = 2, // the result is a `Request` document, which the caller runs next
    // Orders only: some may or may not have been taken, because the connection broke after sending or the reply was
    // unreadable, about others or an error that says nothing of them. Ask for the account's orders before anything is
    // sent again. What became of the others stands in their records (IsAnswered).
    TSRUN_UNCLEAR = 3,
};

// When a run ends although nothing has ended it; 0: when it is configured to.
struct TSPatience {
    int silence = 0; // seconds, like the next
    int connecting = 0;
};

// The one object of a plug-in, or a line of it. One thread calls it at a time. No operation throws. The rest of the
// program sees the service that is made of it, an ITSObject.
class ITSObj {
public:
    virtual void Release() = 0; // before the library is unloaded; records of its runs are gone by then
    virtual int GetServiceName(CString* name) = 0;
    virtual int GetTSID(CString* id) = 0;
    // A TSInitData document: servers, time-outs and so on. `KeyFile` names the file with the texts that the ciphers are
    // made from; without it Plugin/tsOryx.keys in the program folder. 0 when anything is missing or wrong.
    virtual int Init(const CString& configuration) = 0;
    virtual CString GetUnreadKeyFile() const = 0; // why Init answered 0; empty for another reason
    virtual int SetLoginContext(
        const CString& proxy, const CString& proxyBypass, const CString& text3, const CString& text4)
        = 0;
    virtual int RunBatchByUrl(int market, int command, const TSAccounts& accounts, const TSCARecord* ca,
        const TSRows& rows, const TSRowObjects* rowObjects, CString& result, CResultSet* set)
        = 0;
    virtual int RunByApi(int market, int command, const TSAccounts& accounts, const TSCARecord* ca, const TSRows& rows,
        const TSRowObjects* rowObjects, TSApiPacket& packet, CString& result, CResultSet* set)
        = 0;
    virtual int RunByUrl(int market, int command, const CString& callerText, const TSAccounts& accounts,
        const TSRows& rows, const TSBlockMap* blocks, CString& result, CResultSet* set)
        = 0;
    virtual int RunByApi2(int market, int command, const CString& callerText, const TSAccounts& accounts,
        const TSRows& rows, const TSBlockMap* blocks, TSApiPacket& packet, CString& result, CResultSet* set)
        = 0;
    virtual int RunByApi3(int market, int command, TSApiPacket& packet, CString& result, CResultSet* set) = 0;
    virtual int GetSocketOrder() = 0;
    virtual void CheckTradeConnection(int market) = 0;
    virtual int AdvanceResetTime(int market) = 0; // 1: a new trading day has begun
    virtual HBITMAP LoadLogoBitmap() = 0; // the caller's
    virtual const char* GetTextResource(int index) = 0; // 0 to 4; the plug-in's
    virtual void SetSupportFlags(DWORD flags) = 0; // GX_SUPPORT
    virtual DWORD GetSupportFlags() = 0;
    virtual void SetGlobalOption(int clockOffset) = 0; // seconds, local clock less the server's
    virtual void SetAuxText(const CString& text) = 0;
    virtual void SetClientText(const CString& text) = 0;
    virtual void SetSessionLists(const TSTexts& userIds, const TSTexts& accountIds, const CString& loginInfo) = 0;
    virtual int LoadTextResources() = 0;
    virtual int GetQOSEncrypt() = 0;
    virtual CString GetQOSEncryptMethod() = 0;
    virtual int GetStockOrderExpireTime() = 0;
    virtual int GetFutureOrderExpireTime() = 0;
    virtual CString GetApiLevel() = 0;
    virtual void SetUnitSizeProvider(IUnitSizeProvider* provider) = 0; // stays the caller's
    virtual void SetServers(const CString& query, const CString& order, const CString& hkQuery, const CString& hkOrder)
        = 0;
    virtual CString GetProtocolVersion() = 0;
    virtual void SetSimulation(int isOn) = 0;
    virtual int SetAesSeed(const CString& userId, const CString& seed) = 0;
    virtual int SetUserKey(const CString& userId, const CString& checkKey) = 0;
    virtual int SetLoginInfoText(const CString& text) = 0;
    // From any thread: breaks the exchange under way off, and all later ones until it is switched off again.
    virtual void SetInterrupted(int isOn) = 0;
    virtual void SetPatience(const TSPatience& patience) = 0; // of the next runs
    // From any thread: another object with a configuration of its own, so that runs needn't wait for each other. Its
    // Release ends it. The clock, the logs and the unit sizes are those of the one object.
    virtual ITSObj* OpenLine() = 0;

protected:
    ~ITSObj() = default;
};

// What the plug-in exports as "GetTSObject": always the same object; 0 for a null argument.
using GetTSObjectFunction = int(ITSObj** object);
