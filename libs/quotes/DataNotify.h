#pragma once

#include "libs/market/rwtypes.h"
#include "platform/base/constants.h"
#include "platform/base/types.h"

#include <initializer_list>
#include <optional>

constexpr UINT WM_RW_NOTIFY = WM_USER + 0x64;

// Kinds of WM_RW_NOTIFY, as windows get them.
enum RwNotifyKind : int {
    RWS_SystemStatus = 0,
    RWS_ExchChange = 1,
    RWS_ExchSymbolChage = 2,
    RWS_Sunrise = 3,
    RWS_SymbolChange = 4,
    RWS_SymbolTick = 5,
    RWS_SymbolTickListChange = 6,
    RWS_DatabaseStatus = 7,
    RWS_DatabaseChange = 8,
    RWS_TechnicalDataChange = 9,
    RWS_HistoryChange = 10,
    RWS_InfoDataChange = 11,
    RWS_DirectoryChange = 12,
    RWS_GropTypeChange = 13,
    RWS_GroupChange = 14,
    RWS_SpreadChange = 15,
    RWS_NewsProviderChange = 16,
    RWS_NewsSunrise = 17,
    RWS_NewsTick = 18,
    RWS_NewsTickList = 19,
    RWS_NewsDetail = 20,
    RWS_SymbolNewsHeadline = 21,
    RWS_SymbolNewsDetail = 22,
    RWS_NewsCategoryChange = 23,
    RWS_FixPageChange = 24,
    RWS_SymbolTickArray = 25,
    RWS_BackProcStatus = 26,
    RWS_BackProcData = 27,
    RWS_BackProcDataDirect = 28,
    RWS_IdChange = 29,
    RWS_Relogin = 30,
    RWS_TradeInfoChange = 31,
    RWS_ProductTradeInfoChange = 32,
    RWS_ExtendedDataChange = 33,
    RWS_ProductExtendedDataChange = 34,
    RWS_ExchChangeStart = 35,
    RWS_ExchChangeEnd = 36,
    RWS_ServerTime = 38,
    RWS_HtmlDataChange = 39,
    RWS_DifferentSession = 40,
    RWS_Warning = 43,
    RWS_InvalidFollow = 44,
    RWS_MsgData = 45,
};

// A notification of the quote service: the one place that knows which record goes with which kind. What the kind
// doesn't carry is null. The record is the sender's, and lives for the call.
class DataNotify {
public:
    DataNotify(int kind, const void* payload)
        : m_kind(static_cast<RwNotifyKind>(kind))
        , m_payload(payload)
    {
    }

    // The parameters of WM_RW_NOTIFY
    static DataNotify FromMessage(WPARAM kind, LPARAM payload)
    {
        return { static_cast<int>(kind), reinterpret_cast<const void*>(payload) };
    }
    WPARAM GetWParam() const { return static_cast<WPARAM>(m_kind); }
    LPARAM GetLParam() const { return reinterpret_cast<LPARAM>(m_payload); }

    RwNotifyKind GetKind() const { return m_kind; }
    bool HasPayload() const { return m_payload != nullptr; }
    bool IsQuote() const { return m_kind >= RWS_Sunrise && m_kind <= RWS_SymbolTickListChange; } // or its data sets

    // Of a symbol's quote, data sets, items, series, history or pages.
    const char* GetSymbolID() const;
    // One of the symbol's data sets may read otherwise now: it is listed or corrected, or everything has changed.
    bool ChangesAnySet(std::initializer_list<int> sets) const;
    bool ListsSet(int set) const; // a tick or a change of the quote names it

    std::optional<int> GetConnCode() const;
    std::optional<int> GetExchange() const;
    std::optional<int> GetInfoTable() const;
    std::optional<int> GetGroupKind() const;
    std::optional<int> GetProduct() const;

    const RwSunrise* AsSunrise() const { return As<RwSunrise, RWS_Sunrise>(); }
    const RwTick* AsTick() const { return As<RwTick, RWS_SymbolChange, RWS_SymbolTick>(); }
    const RwTickListChange* AsTickListChange() const { return As<RwTickListChange, RWS_SymbolTickListChange>(); }
    const RwExchSymbolChange* AsExchSymbolChange() const { return As<RwExchSymbolChange, RWS_ExchSymbolChage>(); }
    const RwItemChange* AsItemChange() const { return As<RwItemChange, RWS_DatabaseChange>(); }
    const RwSeriesChange* AsSeriesChange() const
    {
        return As<RwSeriesChange, RWS_TechnicalDataChange, RWS_BackProcData, RWS_BackProcDataDirect>();
    }
    const RwHistoryChange* AsHistoryChange() const { return As<RwHistoryChange, RWS_HistoryChange>(); }
    const RwGroupChange* AsGroupChange() const { return As<RwGroupChange, RWS_GroupChange>(); }
    const NewsKey* AsNews() const
    {
        return As<NewsKey, RWS_NewsProviderChange, RWS_NewsSunrise, RWS_NewsTick, RWS_NewsTickList, RWS_NewsDetail>();
    }
    const StockNewsKey* AsSymbolNews() const
    {
        return As<StockNewsKey, RWS_SymbolNewsHeadline, RWS_SymbolNewsDetail>();
    }
    const RwPageChange* AsPageChange() const { return As<RwPageChange, RWS_FixPageChange>(); }
    const RwJobStatus* AsJobStatus() const { return As<RwJobStatus, RWS_BackProcStatus>(); }
    const RwHtmlDataChange* AsHtmlDataChange() const { return As<RwHtmlDataChange, RWS_HtmlDataChange>(); }
    const RwWarning* AsWarning() const { return As<RwWarning, RWS_Warning>(); }
    const RwMsgData* AsMsgData() const { return As<RwMsgData, RWS_MsgData>(); }

private:
    template <class Record, RwNotifyKind... kinds> const Record* As() const
    {
        return ((m_kind == kinds) || ...) ? static_cast<const Record*>(m_payload) : nullptr;
    }

    RwNotifyKind m_kind;
    const void* m_payload;
};

// For what shows data: override the handlers of what matters to it. They hear of every symbol that they are given;
// whose it is, is for the caller of Dispatch or for them to ask.
class DataReceiver {
public:
    void Dispatch(const DataNotify& notify);

protected:
    ~DataReceiver() = default;

    virtual void OnConnectionChanged(int connCode) { }
    virtual void OnExchangeChanged(int exchange) { }
    virtual void OnExchangeSymbolsChanged(const RwExchSymbolChange& change) { }
    virtual void OnDirectoryChanged() { }
    virtual void OnInfoTableChanged(int table) { }
    virtual void OnGroupKindChanged(int groupKind) { }
    virtual void OnGroupChanged(const RwGroupChange& change) { }

    virtual void OnSunrise(const RwSunrise& sunrise) { }
    virtual void OnQuoteChanged(const RwTick& change) { } // without a trade
    virtual void OnTick(const RwTick& tick) { }
    virtual void OnTickListChanged(const RwTickListChange& change) { }
    virtual void OnDataItemChanged(const RwItemChange& change) { }
    virtual void OnSeriesChanged(const RwSeriesChange& change) { }
    virtual void OnHistoryChanged(const RwHistoryChange& change) { }
    virtual void OnFixPageChanged(const RwPageChange& change) { }

    virtual void OnJobStatus(const RwJobStatus& status) { }
    virtual void OnHtmlDataChanged(const RwHtmlDataChange& change) { }
    virtual void OnMsgData(const RwMsgData& data) { }
};
