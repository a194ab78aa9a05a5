#pragma once

#include "libs/broker/gxtypes.h"
#include "platform/toolkit/report/Record.h"
#include "unplaced/rows/ReportColor.h"

class CStockKey;

// Rows for the accounts of a salesman's customers. Quantities are given in shares.

struct FinanceEntry {
    CString symbol;
    int volume = 0;
    GX_OT type = GX_OT_MARGIN;
    CTime date;
    double collateral = 0, guarantee = 0, ratio = 0, price = 0;
};

struct MatchEntry {
    enum Action { NoAction, Deleted, Reduced, Repriced };
    enum Status { NoStatus = 0, Unfilled = 500, PartlyFilled, Filled };

    struct Fill {
        int volume = 0, accumulated = 0;
        double total = 0, price = 0;
        CTime time;
        GX_BS legSide = GX_BS_NONE;
    };

    GX_DEAL market = GX_DEAL_STOCK;
    GX_TT tradeType = GX_TT_BOARD;
    CString orderNo, symbol, legSymbol, source;
    GX_BS side = GX_BS_NONE;
    GX_OT orderType = GX_OT_CASH;
    GX_OFFSET offset = GX_OFFSET_AUTO;
    GX_PT priceType = GX_PT_LIMIT;
    int volume = 0;
    double price = 0, amount = 0;
    CTime orderTime;
    Action action = NoAction;
    Status status = NoStatus;
    Fill filled; // what its own row shows
    std::vector<Fill> fills; // each has a row beneath it

    bool HasTwoLegs() const { return market == GX_DEAL_OPTION2 || market == GX_DEAL_FUTURES2; }
    int GetLotSize() const;
    int GetRemainingVolume() const; // in lots
};

struct StoreEntry {
    CString symbol;
    // Previous, bought, sold, remaining and usable: of cash, agency and certificate. Then the day trades.
    std::array<int, 16> quantities {};
};

// Its cells name their colors, which are looked up at each paint. Rows never show as selected.
class CAuthMatchReportRec : public CXTPReportRecord {
public:
    using Colors = std::shared_ptr<CReportColor>;

    // The quote may be null, and must outlive the row.
    CAuthMatchReportRec(CStockKey* quote, Colors colors, int evenRowColor);

    const Colors& GetReportColor() const { return m_colors; }
    void SetReportColor(Colors colors) { m_colors = std::move(colors); }
    COLORREF GetRowBackColor(bool isEven) const;
    COLORREF GetCellBackColor(int item, COLORREF rowBack) const;
    COLORREF GetCellTextColor(int item) const;
    void GetItemMetrics(XTP_REPORTRECORDITEM_DRAWARGS* args, XTP_REPORTRECORDITEM_METRICS* metrics) override;

protected:
    struct Ink {
        Ink(int id = CReportColor::Plain, bool marksLimits = false, bool followsQuote = false)
            : id(id)
            , marksLimits(marksLimits)
            , followsQuote(followsQuote)
        {
        }

        int id; // when it follows the quote, the first of up, unchanged and down
        bool marksLimits;
        bool followsQuote;
    };

    CXTPReportRecordItem* Add(CXTPReportRecordItem* cell, Ink ink);
    void AddText(const CString& text, Ink ink = {});
    void AddBlanks(int count);
    void AddProduct(const CString& code, bool showsCode, Ink ink);
    void AddTime(CTime time, Ink ink, const char* format = "%H:%M:%S", const char* none = "--");
    void AddNumber(double value, Ink ink, bool hidesZero = false, const CString& prefix = {});
    void AddPercent(double value, Ink ink, bool hidesZero = false);
    void AddPrice(double price, Ink ink, bool hidesZero = false);
    void AddQuoteField(int field, Ink ink);

    // Of orders and fills.
    void AddVolume(const MatchEntry& entry, int shares, Ink ink, bool hidesZero = false);
    void AddStatus(const MatchEntry& entry);
    void AddSource(const MatchEntry& entry);
    CAuthMatchReportRec& AddChild(CStockKey* quote);
    void AddFillRows(const MatchEntry& entry, int blanks, int volumeColor);

    CStockKey* m_quote;

private:
    friend struct CMatchTradeMergerRec;
    friend struct CMatchFutOptQueryRec;

    int GetLimitColor(int item) const; // 0: at no limit

    Colors m_colors;
    int m_evenRowColor;
    std::vector<Ink> m_inks;
};

struct CFinanceQueryPreRec : CAuthMatchReportRec {
    CFinanceQueryPreRec(const FinanceEntry& entry, CStockKey* quote, Colors colors, bool showsPrice = false);
};

struct CFinanceDetailPreRec : CFinanceQueryPreRec {
    CFinanceDetailPreRec(const FinanceEntry& entry, CStockKey* quote, Colors colors)
        : CFinanceQueryPreRec(entry, quote, std::move(colors), true)
    {
    }
};

struct CMatchQueryRec : CAuthMatchReportRec {
    CMatchQueryRec(const MatchEntry& entry, CStockKey* quote, Colors colors);
};

struct CMatchSortRec : CAuthMatchReportRec {
    CMatchSortRec(const MatchEntry& entry, CStockKey* quote, Colors colors);
};

struct CMatchTradeMergerRec : CAuthMatchReportRec {
    CMatchTradeMergerRec(const MatchEntry& entry, CStockKey* quote, Colors colors);
};

struct CMatchFutOptQueryRec : CAuthMatchReportRec {
    CMatchFutOptQueryRec(const MatchEntry& entry, CStockKey* quote, CStockKey* legQuote, Colors colors);
};

struct CStoreQueryBaseRec : CAuthMatchReportRec {
    CStoreQueryBaseRec(const StoreEntry& entry, CStockKey* quote, Colors colors, bool showsChange = false);
};
using CStoreQueryOtherRec = CStoreQueryBaseRec;

struct CStoreQueryQNVRec : CStoreQueryBaseRec {
    CStoreQueryQNVRec(const StoreEntry& entry, CStockKey* quote, Colors colors)
        : CStoreQueryBaseRec(entry, quote, std::move(colors), true)
    {
    }
};

// In percent, of these positions together at these prices; 0 when nothing is owed.
double GetMaintenanceRatio(std::span<const FinanceEntry> entries, const std::function<double(const CString&)>& priceOf);
