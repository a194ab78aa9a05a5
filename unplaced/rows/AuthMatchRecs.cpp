/*
 * Builds the report rows for order, fill, credit and holding queries and colors their cells by
 * side, status and quote. A row's constructor adds its cells from left to right through Add, which
 * stores an Ink for each; when a cell is painted, GetItemMetrics looks up its Ink by the same
 * index and works out the colors from the quote as it is then. Fills become child rows, with
 * blanks in front to bring their values under the right columns. The numbers in the enums are
 * places in the shared color table.
 */
#include "unplaced/rows/AuthMatchRecs.h"

#include "libs/market/Fields.h"
#include "libs/market/SymbolTypes.h"
#include "libs/orders/ActReportConfig.h"
#include "libs/orders/DealMgr.h"
#include "libs/orders/OrderUtil.h"
#include "libs/orders/StockMgr2.h"
#include "libs/orders/TradeFormatUtil.h"
#include "libs/quotes/PriceAge.h"
#include "libs/quotes/StockKey.h"
#include "libs/text/Texts.h"
#include "libs/tradegrid/Cells.h"
#include "platform/toolkit/report/ReportControl.h"

#include <cmath>

namespace {

enum : UINT {
    BuyText = 37201,
    SellText = 37202,
    SharesMark = 47099,
    // The first text of a run: the value of the status, action or offset is added to it, so the
    // runs must keep the order of their enums.
    FirstStatusText = 50350,
    FirstActionText = 50353,
    FirstOffsetText = 50356,
};

// Colors that the lists of orders have in common.
enum SharedColor { UnfilledColor = 34, FilledColor = 35, FillPriceColors = 36, LastPriceColors = 39 };

class CAuthMatchReportRecordItemNumber : public CReportRecordItemNumber {
public:
    CAuthMatchReportRecordItemNumber(
        double value, bool hidesZero, int decimals, CString prefix = {}, CString suffix = {})
        : CReportRecordItemNumber(value, decimals, prefix, suffix)
        , m_hidesZero(hidesZero)
    {
    }

    CString GetCaption(CXTPReportColumn* column) override
    {
        // The caption alone is emptied; the cell keeps its value of 0.
        return m_hidesZero && m_value == 0 ? CString() : CReportRecordItemNumber::GetCaption(column);
    }

private:
    bool m_hidesZero;
};

// `first` is the color of buying; that of selling follows it, and those of both with fills follow these.
int ColorOfSide(GX_BS side, int first)
{
    return side == GX_BS_BUY ? first : side == GX_BS_SELL ? first + 1 : CReportColor::Plain;
}

// Takes four colors from `first` on. In CMatchSortRec, where they start at 29, an unfilled buy
// gets 29, an unfilled sell 30, and with fills they get 31 and 32.
int ColorOfSideAndStatus(GX_BS side, MatchEntry::Status status, int first)
{
    if (status == MatchEntry::NoStatus)
        return CReportColor::Plain;
    return ColorOfSide(side, status == MatchEntry::Unfilled ? first : first + 2);
}

CString GetSideText(GX_BS side)
{
    return side == GX_BS_BUY ? GetString(BuyText) : side == GX_BS_SELL ? GetString(SellText) : CString();
}

CString NameOrderType(GX_OT type, bool isShort)
{
    // The naming belongs to COrder, so an order with nothing but its type set is made for it.
    COrder order;
    order.orderType = type;
    return order.FormatOTString(1, isShort);
}

CString GetKindText(const MatchEntry& entry)
{
    return NameOrderType(entry.orderType, true) + GetSideText(entry.side);
}

CString GetActionText(const MatchEntry& entry)
{
    return entry.action ? GetString(FirstActionText + UINT(entry.action) - 1) : CString();
}

CString GetOffsetText(GX_OFFSET offset)
{
    // Values above 2 share the third text.
    return offset == GX_OFFSET_AUTO ? CString() : GetString(FirstOffsetText + UINT(std::min<int>(offset, 2)));
}

}

int MatchEntry::GetLotSize() const
{
    return market == GX_DEAL_STOCK ? COrderUtil::GetVolUnit(market, tradeType, symbol) : 1;
}

int MatchEntry::GetRemainingVolume() const
{
    // `filled` and `fills` are added up, so a fill may stand in one of them only. An order with
    // two legs has its volume on both: 3 in `filled` and 3 in `fills` make 3 matched, and 2 remain
    // of 5. The result is in lots, with the rest of the division dropped, so a caller that passes
    // it to AddVolume multiplies it by the lot size again.
    int matched = filled.volume;
    for (auto& fill : fills)
        matched += fill.volume;
    return (volume - (HasTwoLegs() ? matched / 2 : matched)) / GetLotSize();
}

double GetMaintenanceRatio(std::span<const FinanceEntry> entries, const std::function<double(const CString&)>& priceOf)
{
    // The entries are added up before the division, so the result is the ratio of the whole and no
    // average. A margin entry worth 150,000 with a collateral of 60,000 gives 250. A short one
    // with 90,000 and 100,000 against a value of 100,000 gives 190; both together give 340,000 to
    // 160,000, or 212.5. Where nothing is owed, the result is 0.
    double security = 0, owed = 0;
    for (auto& entry : entries) {
        double value = priceOf(entry.symbol) * entry.volume;
        if (entry.type == GX_OT_MARGIN)
            security += value, owed += entry.collateral;
        else if (entry.type == GX_OT_SHORT)
            security += entry.guarantee + entry.collateral, owed += value;
    }
    return owed != 0 ? security / owed * 100 : 0;
}

// ---- Colors ------------------------------------------------------------------------------------------------------

CAuthMatchReportRec::CAuthMatchReportRec(CStockKey* quote, Colors colors, int evenRowColor)
    : m_quote(quote)
    , m_colors(std::move(colors))
    , m_evenRowColor(evenRowColor)
{
}

// Gives 0 for a cell that marks no limit. A cell that follows the quote is judged by the current
// price and not by its own value, which AddQuoteField fills with the unscaled number of whatever
// field it shows.
int CAuthMatchReportRec::GetLimitColor(int item) const
{
    auto& ink = m_inks.at(item);
    auto* cell = dynamic_cast<CXTPReportRecordItemNumber*>(GetItem(item));
    if (!ink.marksLimits || !m_quote || !cell)
        return 0;
    auto price = ink.followsQuote ? COrderUtil::GetFieldPrice(m_quote, market::FieldPrice) : cell->GetValue();
    auto isAt = [&](int limit) {
        // The price is brought to the whole number that the quote uses, 10.5 to 1050 with a base
        // of 100, because comparing fractions could miss an equal price. A price of 0 means none
        // and matches no limit.
        return price && *price != 0
            && COrderUtil::Double2Long(*price * CStockMgr2::GetDecimalBase(m_quote)) == m_quote->GetField(limit);
    };
    return isAt(market::FieldUpLimit)  ? CReportColor::LimitUp
        : isAt(market::FieldDownLimit) ? CReportColor::LimitDown
                                       : 0;
}

COLORREF CAuthMatchReportRec::GetRowBackColor(bool isEven) const
{
    // Even rows take the row color itself and odd ones the next, so a list that starts at 19 uses
    // 19 and 20 and has its cell colors from 21 on.
    return m_colors->GetColor(m_evenRowColor + !isEven);
}

COLORREF CAuthMatchReportRec::GetCellBackColor(int item, COLORREF rowBack) const
{
    int limit = GetLimitColor(item);
    return limit ? m_colors->GetColor(limit) : rowBack;
}

COLORREF CAuthMatchReportRec::GetCellTextColor(int item) const
{
    auto& ink = m_inks.at(item);
    int change = m_quote ? m_quote->GetField(market::FieldChange) : INT_MIN;
    // At a limit the background carries the message and the text turns plain. It is plain as well
    // where a quote cell has no change to go by.
    if (GetLimitColor(item) || (ink.followsQuote && change == INT_MIN))
        return m_colors->GetColor(CReportColor::Plain);
    // A quote cell uses three colors in a row, for up, unchanged and down: from 39 on, a falling
    // price gets 41.
    return m_colors->GetColor(ink.id + (!ink.followsQuote || change > 0 ? 0 : change == 0 ? 1 : 2));
}

void CAuthMatchReportRec::GetItemMetrics(XTP_REPORTRECORDITEM_DRAWARGS* args, XTP_REPORTRECORDITEM_METRICS* metrics)
{
    CXTPReportRecord::GetItemMetrics(args, metrics);
    metrics->background = GetRowBackColor(args->row->GetIndex() % 2 == 0);
    int item = IndexOf(args->item);
    // A cell without an Ink keeps the colors set so far, and `at` below would throw for it.
    if (item < 0 || item >= std::ssize(m_inks))
        return;
    metrics->background = GetCellBackColor(item, metrics->background);
    metrics->foreground = GetCellTextColor(item);
    // The paint manager has one link color for the whole control, so it is set anew for each cell
    // with a link.
    if (args->item->GetHyperlinksCount())
        args->control->GetPaintManager()->m_hyperlinkColor = metrics->foreground;
    if (args->row->IsSelected())
        args->row->SetSelected(FALSE);
}

// ---- Cells --------------------------------------------------------------------------------------------------------

CXTPReportRecordItem* CAuthMatchReportRec::Add(CXTPReportRecordItem* cell, Ink ink)
{
    // The place in m_inks must equal the place of the cell in the record, so cells have to be
    // added here and not by AddItem directly.
    m_inks.push_back(ink);
    return AddItem(cell);
}

void CAuthMatchReportRec::AddText(const CString& text, Ink ink)
{
    Add(new CXTPReportRecordItemText(text), ink);
}

void CAuthMatchReportRec::AddBlanks(int count)
{
    while (count-- > 0)
        AddText("");
}

void CAuthMatchReportRec::AddProduct(const CString& code, bool showsCode, Ink ink)
{
    CString id, name;
    // The names from the code serve as a fallback; a quote replaces them with its own. The link is
    // added just where there is a quote.
    COrderUtil::ConvertSymbol(code, GX_DEAL_STOCK, id, name);
    if (m_quote) {
        m_quote->GetID(id);
        m_quote->GetName(name);
    }
    auto* cell = Add(new CReportRecordItemProdID(COrderUtil::FormatSymbolString(id, name, showsCode), id), ink);
    cell->SetTooltip(id);
    if (m_quote)
        cell->AddHyperlink(new CXTPReportHyperlink(0, 0));
}

void CAuthMatchReportRec::AddTime(CTime time, Ink ink, const char* format, const char* none)
{
    // The cell may show just the day or the hour, so the tooltip has the full time. Without a
    // time, the caption is `none`.
    if (time.GetTime() <= 0)
        Add(new CXTPReportRecordItemDateTime, ink)->SetCaption(none);
    else
        Add(new CXTPReportRecordItemDateTime(COleDateTime(time), format), ink)
            ->SetTooltip(time.Format("%Y/%m/%d %H:%M:%S"));
}

void CAuthMatchReportRec::AddNumber(double value, Ink ink, bool hidesZero, const CString& prefix)
{
    Add(new CAuthMatchReportRecordItemNumber(value, hidesZero, -1, prefix), ink);
}

void CAuthMatchReportRec::AddPercent(double value, Ink ink, bool hidesZero)
{
    Add(new CAuthMatchReportRecordItemNumber(value, hidesZero, 2, "", "%"), ink);
}

void CAuthMatchReportRec::AddPrice(double price, Ink ink, bool hidesZero)
{
    Add(new CAuthMatchReportRecordItemNumber(price, hidesZero, m_quote ? m_quote->GetDecimalPt() : 2), ink);
}

void CAuthMatchReportRec::AddQuoteField(int field, Ink ink)
{
    // INT_MIN is the quote's sign for no value, and a row without a quote is treated alike: both
    // show the text for no value. The age mark goes behind a price alone.
    int value = m_quote ? m_quote->GetField(field) : INT_MIN;
    auto text = GetString(texts::NoValue);
    if (value != INT_MIN)
        m_quote->GetFieldString(field, text);
    if (value != INT_MIN && field == market::FieldPrice)
        text += GetPriceAgeMark(*m_quote);
    Add(new CXTPReportRecordItemNumber(value), ink)->SetCaption(text);
}

void CAuthMatchReportRec::AddVolume(const MatchEntry& entry, int shares, Ink ink, bool hidesZero)
{
    // Odd and emerging trades have the mark for shares in front of the number, to tell it from a
    // number of lots.
    bool isInShares = entry.tradeType == GX_TT_ODD || entry.tradeType == GX_TT_EMERGING;
    AddNumber(shares / entry.GetLotSize(), ink, hidesZero, isInShares ? GetString(SharesMark) : "");
}

void CAuthMatchReportRec::AddStatus(const MatchEntry& entry)
{
    // An entry without a status gets a space as its caption; the subtraction would otherwise reach
    // below the first text. Unfilled is 0 in the run.
    Add(new CXTPReportRecordItemNumber(entry.status), entry.status > MatchEntry::Unfilled ? FilledColor : UnfilledColor)
        ->SetCaption(entry.status ? GetString(FirstStatusText + UINT(entry.status - MatchEntry::Unfilled)) : " ");
}

void CAuthMatchReportRec::AddSource(const MatchEntry& entry)
{
    auto name = GetString(texts::NoValue);
    if (auto* config = GetActReportConfig(DealMgr()->GetActServiceTSID()))
        config->LookupSource(entry.source, name);
    AddText(name);
}

CAuthMatchReportRec& CAuthMatchReportRec::AddChild(CStockKey* quote)
{
    // The child takes over the colors of its parent, but its own quote, since a leg may be another
    // product with other limits and decimals.
    auto* child = new CAuthMatchReportRec(quote, m_colors, m_evenRowColor);
    GetChilds()->Add(child);
    return *child;
}

void CAuthMatchReportRec::AddFillRows(const MatchEntry& entry, int blanks, int volumeColor)
{
    for (auto& fill : entry.fills) {
        auto& row = AddChild(m_quote);
        // `blanks` is the number of columns before the fill price, and the three blanks at the end
        // fill up the row. In CMatchSortRec, 8 blanks, 2 values and 3 blanks match its 13 cells.
        row.AddBlanks(blanks);
        row.AddPrice(
            fill.price, { ColorOfSide(entry.HasTwoLegs() ? fill.legSide : entry.side, FillPriceColors), true }, true);
        // With two legs each fill has its own side, which may differ from that of the order.
        row.AddVolume(entry, fill.volume, volumeColor);
        row.AddBlanks(3);
    }
}

// ---- Rows ---------------------------------------------------------------------------------------------------------

CFinanceQueryPreRec::CFinanceQueryPreRec(const FinanceEntry& entry, CStockKey* quote, Colors colors, bool showsPrice)
    : CAuthMatchReportRec(quote, std::move(colors), 163)
{
    enum { MarginColor = 165, ShortColor };
    bool isCredit = entry.type == GX_OT_MARGIN || entry.type == GX_OT_SHORT;
    Ink ink = !isCredit ? int(CReportColor::Plain) : entry.type == GX_OT_MARGIN ? MarginColor : ShortColor;
    bool isInShares = entry.symbol.Right(3) == ".TE" || entry.symbol.Right(3) == ".HK";
    // Without a price the value is 0, which makes the ratio 0 for both kinds of credit, and its
    // cell stays empty.
    auto priceOf = [=](auto&) { return quote ? COrderUtil::GetFieldPrice(quote, market::FieldPrice).value_or(0) : 0; };

    AddProduct(entry.symbol, true, ink);
    AddText(isCredit ? NameOrderType(entry.type, false) : "", ink);
    AddNumber(entry.volume / (isInShares ? 1 : COrderUtil::GetVolUnit(GX_DEAL_STOCK, GX_TT_BOARD, entry.symbol)), ink);
    if (showsPrice)
        AddPrice(entry.price, ink);
    AddTime(entry.date, ink, "%Y/%m/%d");
    AddNumber(entry.collateral, ink);
    AddNumber(entry.guarantee, ink);
    AddPercent(entry.ratio, ink);
    AddPercent(GetMaintenanceRatio({ &entry, 1 }, priceOf), ink, true);
    AddQuoteField(market::FieldPrice, ink);
}

CMatchQueryRec::CMatchQueryRec(const MatchEntry& entry, CStockKey* quote, Colors colors)
    : CAuthMatchReportRec(quote, std::move(colors), 56)
{
    enum { SideColors = 58, QuoteColors = 60 };
    int side = ColorOfSide(entry.side, SideColors);
    AddText(entry.orderNo, side);
    AddProduct(entry.symbol, false, side);
    AddText(GetKindText(entry), side);
    AddVolume(entry, entry.volume, side);
    AddPrice(entry.price, { side, true });
    AddNumber(entry.amount, side);
    AddTime(entry.orderTime, side);
    // Change and volume take their color from the quote too, but the price alone is marked at a
    // limit.
    for (int field : { market::FieldPrice, market::FieldChange, market::FieldVolume })
        AddQuoteField(field, { QuoteColors, field == market::FieldPrice, true });
    AddSource(entry);
}

CMatchSortRec::CMatchSortRec(const MatchEntry& entry, CStockKey* quote, Colors colors)
    : CAuthMatchReportRec(quote, std::move(colors), 19)
{
    enum { Time = 21, Number, Product, Action = 28, StateColors, Volume = 33, FilledVolume = 38 };
    int state = ColorOfSideAndStatus(entry.side, entry.status, StateColors);
    AddTime(entry.orderTime, Time);
    AddText(entry.orderNo, Number);
    AddProduct(entry.symbol, false, Product);
    AddText(GetKindText(entry), state);
    AddText(GetActionText(entry), Action);
    AddPrice(entry.price, { state, true });
    AddVolume(entry, entry.volume, Volume);
    AddStatus(entry);
    AddPrice(entry.filled.price, { ColorOfSide(entry.side, FillPriceColors), true }, true);
    AddVolume(entry, entry.filled.volume, FilledVolume, true);
    // AddVolume divides by the lot size, so the remaining lots are turned back into shares first.
    AddVolume(entry, entry.GetRemainingVolume() * entry.GetLotSize(), Volume);
    AddQuoteField(market::FieldPrice, { LastPriceColors, true, true });
    AddSource(entry);
    AddFillRows(entry, 8, FilledVolume);
}

CMatchTradeMergerRec::CMatchTradeMergerRec(const MatchEntry& entry, CStockKey* quote, Colors colors)
    : CAuthMatchReportRec(quote, std::move(colors), 77)
{
    enum { Number = 79, Product, Volume = 85, StateColors, Time = 90, FilledVolume, SideColors = 94, FillTime = 98 };
    int state = ColorOfSideAndStatus(entry.side, entry.status, StateColors), side = ColorOfSide(entry.side, SideColors);
    // The order and its fills share these six columns. The order hides zeros and shows what
    // remains; a fill shows its zeros, leaves that column blank and has "--" for a missing time.
    auto addFill = [&](CAuthMatchReportRec& row, const MatchEntry::Fill& fill) {
        bool isOrder = &row == this;
        row.AddVolume(entry, fill.volume, FilledVolume, isOrder);
        isOrder ? row.AddVolume(entry, entry.GetRemainingVolume() * entry.GetLotSize(), Volume) : row.AddBlanks(1);
        row.AddVolume(entry, fill.accumulated, side, isOrder);
        row.AddPrice(fill.price, { side, true }, isOrder);
        row.AddNumber(fill.total, side, isOrder);
        row.AddTime(fill.time, FillTime, "%H:%M:%S", isOrder ? " " : "--");
    };
    AddText(entry.orderNo, Number);
    AddProduct(entry.symbol, false, Product);
    AddText(GetKindText(entry), state);
    AddVolume(entry, entry.volume, Volume);
    AddPrice(entry.price, { state, true });
    AddTime(entry.orderTime, Time);
    addFill(*this, entry.filled);
    AddSource(entry);
    for (auto& fill : entry.fills) {
        auto& row = AddChild(quote);
        // Number, product, kind, volume, price and time come before the first fill column.
        row.AddBlanks(6);
        addFill(row, fill);
    }
}

CMatchFutOptQueryRec::CMatchFutOptQueryRec(
    const MatchEntry& entry, CStockKey* quote, CStockKey* legQuote, Colors colors)
    : CAuthMatchReportRec(quote, std::move(colors), 176)
{
    enum { Time = 178, Number, Product, StateColors, Action = 189, Volume = 194, FilledVolume = 199 };
    // Futures have no marks for the limits here. A row without a quote may ask for them, as
    // GetLimitColor finds none without one.
    bool marksLimits = !quote || quote->GetSymbolType() != market::TypeFutures;
    auto addFill = [&](CAuthMatchReportRec& row, const MatchEntry::Fill& fill, GX_BS side) {
        row.AddPrice(fill.price, { ColorOfSide(side, FillPriceColors), marksLimits }, true);
        row.AddVolume(entry, fill.volume, FilledVolume, true);
        &row == this ? row.AddNumber(entry.GetRemainingVolume(), Volume) : row.AddBlanks(1);
        row.AddQuoteField(market::FieldPrice, { LastPriceColors, marksLimits, true });
    };
    auto side = entry.HasTwoLegs() ? entry.filled.legSide : entry.side;
    int state = ColorOfSideAndStatus(side, entry.status, StateColors);
    AddTime(entry.orderTime, Time);
    AddText(entry.orderNo, Number);
    AddProduct(entry.symbol, false, Product);
    AddText(GetSideText(side), state);
    AddText(GetOffsetText(entry.offset), state);
    AddText(GetActionText(entry), Action);
    // A market order has no price of its own, so the name of the price type stands in that column.
    if (entry.priceType == GX_PT_MARKET)
        Add(new CXTPReportRecordItemNumber, state)->SetCaption(CTradeFormatUtil::GetPriceTypeString(GX_PT_MARKET));
    else
        AddPrice(entry.price, { state, marksLimits });
    AddVolume(entry, entry.volume, Volume);
    AddStatus(entry);
    addFill(*this, entry.filled, side);
    AddSource(entry);
    if (!entry.HasTwoLegs() || entry.fills.empty()) {
        AddFillRows(entry, 9, FilledVolume);
        return;
    }
    // The row of the order shows the first leg from `filled`; the second leg gets a row of its
    // own, with its quote and the side, price and volume of the first entry in `fills`. All fills
    // of both legs then hang below this row. Its 2 blanks, product, side and 5 blanks make 9
    // cells, so the fill price comes under that of the order.
    auto& first = entry.fills.front();
    auto& leg = AddChild(legQuote);
    leg.AddBlanks(2);
    leg.AddProduct(entry.legSymbol, false, Product);
    leg.AddText(GetSideText(first.legSide), ColorOfSideAndStatus(first.legSide, entry.status, StateColors));
    leg.AddBlanks(5);
    addFill(leg, first, first.legSide);
    leg.AddFillRows(entry, 9, FilledVolume);
}

CStoreQueryBaseRec::CStoreQueryBaseRec(const StoreEntry& entry, CStockKey* quote, Colors colors, bool showsChange)
    : CAuthMatchReportRec(quote, std::move(colors), 142)
{
    enum { Held = 144, QuoteColors };
    AddProduct(entry.symbol, true, Held);
    // Both cells ask for limit marks, and these go by the price for any quote cell, so the change
    // is marked along with the price.
    for (int field : { market::FieldPrice, showsChange ? market::FieldChange : market::FieldChangeRatio })
        AddQuoteField(field, { QuoteColors, true, true });
    for (int quantity : entry.quantities)
        AddNumber(quantity, Held);
}
