#pragma once

#include "libs/market/DataSets.h"
#include "libs/market/Fields.h"
#include "libs/quotes/DataNotify.h"
#include "libs/quotes/HistData.h"
#include "libs/quotes/StockAttr.h"
#include "libs/quotes/StockData.h"
#include "platform/coll/arrays.h"

#include <climits>
#include <set>
#include <vector>

struct RwExch;
struct RwExtAttr;
using ExchInfo = RwExch;
using CInfoArray = CTypedPtrArray<CPtrArray, CStringArray*>;

struct FixPageAttr {
    int kind = 0; // 1 = text page
    int fieldCount = 0;
    int fieldWidth = 0;
};

// A light handle on a symbol's live data. It belongs to one pool or owner; all handles of a symbol read the same store,
// only the "updated" marks are their own. Integer fields without value are INT_MIN, doubles -2147483648.0, texts "--".
class CStockKey : public CStockAttr {
public:
    CStockKey() = default;
    ~CStockKey() override;
    CStockKey(const CStockKey&) = delete;
    CStockKey& operator=(const CStockKey&) = delete;

    // FALSE for an unknown symbol.
    BOOL Setup(const char* id, int mode = 0, void* extra = nullptr, const char* appId = nullptr, int = 1, int = 0);
    BOOL SetupFixPage(const char* id);

    // Live fields. Modes: 0 normal; 1 a change without its sign; 2 a signed ratio without "%".
    int GetFieldString(int field, CString& text, int mode = 0);
    int GetField(int field);
    double GetDoubleFieldString(int field, CString& text);
    int UpdateQuote(); // subscribes at the first use; non-zero when there is data
    BOOL IsQuoteValid();
    double GetStockValue();
    static BOOL IsShowStockValueFieldAsVol(int type);
    void UpdateOtherQuote();

    std::unique_ptr<CStockKey> next; // the associated object: spot of a contract, near contract of an index

    // Data sets; index 0 is the oldest record.
    int UpdateTick(int set);
    int GetTickCurrentIndex(int set); // number of records; below 0 when not subscribed
    int GetTickField(int set, int index, int field);
    double GetDoubleTickField(int set, int index, int field);
    int GetTickFieldString(int set, int index, int field, CString& text, int mode = 0);
    BOOL IsTickUpdated(int set);
    void AddTickID(int set);
    void RemoveTickID(int set);
    static int ModifyHKTickID(int set);
    // Where the set's n-th value (from 1) stands among the values of a trade's notification; -1: it isn't there.
    static int GetTickIndexInBaseAttr(int set, int n);

    // The intrinsic value of an option or warrant at each minute of its underlying: fields 47 and 48, in its own
    // prices.
    int GetInnerValueCurrentIndex();
    int GetInnerValueTickField(int index, int field);
    double GetInnerValueByPreClose();
    // What the symbol's whole market has traded up to that record of set 51.
    double GetFundFlowTickField(int index);

    // Notifications: non-zero when this symbol, its exchange or its tables are concerned.
    virtual int OnRwSDataNotify(const DataNotify& notify);
    virtual BOOL IsNotifyForMe(const DataNotify& notify) const;
    // One of these data sets of this symbol has to be read again.
    bool Concerns(const DataNotify& notify, std::initializer_list<int> sets) const;
    // Bits: 1 quote and data sets, 2 database items, 4 history bars, 8 series.
    void UpdateData(int mask);
    void ClearBuffer(int mask);

    // Database items: rows of texts
    int UpdateDBData(int item);
    int GetDBItemCount(int item);
    CStringArray* GetDBItemStringArrayAt(int item, int row, const CString& param = {});
    int GetDBItemDateAt(int item, int row); // -1 none
    int GetDBDataDate(int item);
    BOOL GetDBBlockData(int item, CString& text, const CString& param = {});

    // Program-wide tables
    static CInfoArray* GetInfoArray(int type); // null for an unknown table
    static BOOL GetInfoStringArray(int type, const char* key, CStringArray** row);
    static void AddInfoData(int type) { GetInfoArray(type); }
    static void SetInfoData(int type); // reads it anew
    static CInfoArray* GetInfoData(int type) { return GetInfoArray(type); }
    static void FreeInfoData();

    // Extended attributes: V1=".." tokens
    BOOL GetExtAttrField(int kind, const char* key, CString& value) const;
    BOOL GetExtAttrIntField(int kind, const char* key, int& value) const;
    BOOL GetExtendAttr(int kind, CString& text) const;
    static BOOL ParseExtAttr(const CString& text, const char* key, CString& value);
    static BOOL ParseExtAttr(const CString& text, const char* key, int& value);
    int ReadExtendAttr(std::vector<std::pair<int, CString>>& entries) const;

    // History, always ascending. Date -1: from the newest.
    std::vector<QOHistData> GetNewHistData(
        int frequency, int date, int time, int count, int stamp, bool backward, bool inclusive);
    std::vector<QOHistData> GetNewKData(
        int frequency, int date, int time, int count, int stamp, bool backward, bool inclusive);
    int GetHistAckDate(int frequency); // the last date that history holds, 0 none
    int GetDBLotSize(int frequency);
    BOOL IsAdjustDataAvailable();
    int GetTradingDate(); // yyyymmdd or INT_MIN

    // Series beside the bars
    BOOL IsTADataTypeSupported(int type, int frequency);
    std::vector<TAData> GetNewTAData(int type, int frequency, const char* param, int date, int count, bool backward);

    // Option and warrant values. Inputs: volatility, assumed price of the underlying, years.
    double GetWarrantFieldString(
        int field, CStockKey* underlying, const std::vector<double>& inputs, CString& text, bool useUnderlying);
    double GetOptFieldString(int field, CStockKey* underlying, const std::vector<double>& inputs, CString& text,
        int mode, bool useUnderlying);

    // What an option follows now: its index, or the future of its month while that doesn't trade.
    CStockKey* GetLiveSpot(CStockKey* spot = nullptr);

    // An independent copy for a worker, fixed at this moment.
    std::unique_ptr<CStockKey> fnDupCopy();
    // Such a copy for what waits for trades from now on: it also has those that this one misses while the line is lost.
    std::unique_ptr<CStockKey> CopyWithMissed();

    // Values that the user keeps per symbol and per symbol type
    BOOL fnStockDataGetInt(const char* name, int& value) const;
    void fnStockDataSetInt(const char* name, int value);
    int fnStockDataGetSizeOfStringArray(const char* name) const;
    CString fnStockDataGetStringFromArray(const char* name, int index) const;
    int fnStockDataGetIntFromArray(const char* name, int index) const;
    void fnStockDataArrayAddString(const char* name, const char* text);
    void fnStockDataArrayAddInt(const char* name, int value);
    void fnStockDataRemoveStringArray(const char* name);
    void fnStockDataRemoveIntArray(const char* name);
    static BOOL fnUpdateStockFile();
    static BOOL fnSymbolTypeGetInt(int type, const char* name, int& value);
    static void fnSymbolTypeSetInt(int type, const char* name, int value);

    // Fixed pages (teletext)
    void AddFixPage(int page);
    void RemoveFixPage(int page);
    BOOL GetFixPageAttr(int page, FixPageAttr& attributes);
    int GetFixPageAttrCount();
    int ReadFixPageField(int page, int first, int count, const char*& text); // valid until the next call

    int GetServerStockInfoString(int field, CString& text) { return GetFieldString(field, text); }
    char GetExChar() const { return Info().board; }

protected:
    StockData* GetData() const { return m_data.get(); }

private:
    void AttachAssociated();
    std::vector<QOHistData> ReadBars(const market::BarQuery& query) const;
    int FormatField(int field, int value, CString& text, int mode);
    int GetTextField(int field, CString& text);
    double PriceNow();
    CStockKey* Spot(); // the underlying, of a warrant too
    int InnerValueAt(int spotPrice);

    std::shared_ptr<StockData> m_data;
    std::unique_ptr<CStockKey> m_warrantSpot, m_marketIndex, m_futures; // made at their first use
    bool m_isQuoteSubscribed = false;
    std::set<int> m_subscribedSets;
    bool m_isQuoteMarked = false;
    std::uint64_t m_markedSets = 0;
    std::map<int, int> m_seenCounts; // of each set at its last UpdateTick
    std::map<int, std::vector<CStringArray>> m_itemRows;
    std::map<int, market::FixedPage> m_pages;
    std::set<int> m_markedPages;
    std::string m_pageText;
};

// The day's bars in a frequency of the charts.
class CTAStockKey : public CStockKey {
public:
    std::vector<QOMinTick> GetNewMinTickData(int set, int frequency, bool all);

    // Today's record of a series from the live quote; 0 when there is none.
    int GetInstant_OpenBidAsk(TAData_2* out, bool excludeWarrants);
    int GetInstant_InOut(TAData_2* out);
    int GetInstant_BidAsk(TAData_3* out);
    int GetInstant_AvgBidAsk(TAData_2* out);
    int GetInstant_AvgTrade(TAData_1* out);
    int GetInstant_OI(TAData_1* out);
    int GetInstant_BasDif(TAData_1* out);
    int GetInstant_StockValue(TAData_1* out);
    // Option values by series: 24 intrinsic, 28 time value, 29 volatility, 30 to 34 Greeks, 35 theoretical price, 36 to
    // 38 probability, implied volatility, implied probability, 39 and 40 put/call ratio of volume and of open interest.
    int GetInstant_Option(int series, TAData_1* out);

private:
    template <class Record> int Instant(Record* out, std::initializer_list<double> values);
};

class CWarrantCalcEngine {
public:
    static bool IsWarrantSymbol(int type, int subType)
    {
        return (type == 1 && subType == 2) || (type == 16 && subType == 204);
    }
    static bool GetRemDay(CStockKey* key, int& days);
};

class COptCalcEngine {
public:
    static double CalcYearPeriod(int days) { return days / 365.0; }
};

// Texts of chart axes; atof of the text gives the value back.
CString GetOPTVolatilityString(double value);
CString GetBaseDifString(double value, int mode = 0);
CString GetInnerValueString(double value, int mode = 0);
CString GetTheoryPriceString(double value, int mode = 0);

// The hub hands every notification here after its fan-out; other messages are ignored.
void qoStockRwSDataNotify(const DataNotify& notify);
int qoStockGetFieldString(int field, int mode, const char* id, CString& text);
void qoStockFini();
// Where the per-symbol values of the user are kept.
void qoStockSetValueFile(const CString& path);
