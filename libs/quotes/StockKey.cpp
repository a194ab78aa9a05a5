/*
 * Gives one user a handle on a symbol: the data lies in a StockData shared with other handles,
 * while the key remembers what this user has subscribed, read and been told. Setup must come
 * first, as it binds the symbol, takes its StockData and attaches the spot, if there is one, as
 * next. UpdateQuote and UpdateTick subscribe at their first call, and the destructor gives those
 * subscriptions back. OnRwSDataNotify marks what a notice has changed, for the reading methods to
 * act on. Missing numbers are handed on as INT_MIN or NoNumber, which callers must test before
 * they calculate.
 */
#include "libs/quotes/StockKey.h"

#include "libs/market/Calendar.h"
#include "libs/market/DataSets.h"
#include "libs/market/Exchanges.h"
#include "libs/market/FieldSet.h"
#include "libs/market/Payload.h"
#include "libs/market/rwtypes.h"
#include "libs/market/SymbolTypes.h"
#include "libs/quotes/ExchAuth.h"
#include "libs/quotes/ExtAttr.h"
#include "libs/quotes/FieldTraits.h"
#include "libs/quotes/Frequency.h"
#include "libs/quotes/PriceAge.h"

#include <cmath>
#include <cstring>

using enum market::SymbolType;

namespace {

// The shares that a volume of an emerging stock has beyond its whole lots; 0 for other fields.
int GetOddSharesField(int field)
{
    using enum market::Field;
    constexpr std::pair<FieldRun, int> Shares[] = { { FieldPreviousVolume, FieldPreviousVolumeShares },
        { Levels(FieldBidVolumes), FieldEmergingBidShares }, { Levels(FieldAskVolumes), FieldEmergingAskShares },
        { FieldLastVolume, FieldOddLotLastVolume }, { FieldVolume, FieldVolumeShares },
        { FieldBestBidVolume, FieldBestBidShares }, { FieldBestAskVolume, FieldBestAskShares } };
    // A field keeps its distance within a run: the third of the bid volumes gives
    // FieldEmergingBidShares + 2.
    for (auto [run, shares] : Shares) {
        if (field >= run.first && field <= run.last)
            return shares + field - run.first;
    }
    return 0;
}

bool FormatLotsAndShares(int lots, int shares, CString& text)
{
    // Without odd shares the caller formats the lots in the ordinary way. 12 lots and 50 shares
    // give "12.050", so the digits after the point are shares, padded to three.
    if (lots == INT_MIN || shares <= 0)
        return false;
    text.Format("%d.%03d", lots, shares);
    return true;
}

// Of Taiwan's clock, wherever the machine stands.
CString DayText(int secondsSince1970)
{
    constexpr int HoursAhead = 8;
    // The hours are added before the day is cut off: 17:00 UTC already belongs to the next day.
    // The date comes as one number, such as 20240305, which is taken apart below.
    int date = market::DateOf(secondsSince1970 * market::Second + HoursAhead * 60 * market::Minute);
    return FormatText("%04d/%02d/%02d", date / 10000, date / 100 % 100, date % 100);
}

}

CStockKey::~CStockKey()
{
    if (!m_data)
        return;
    // One call for each set matches the one Subscribe of AddTickID. The quote is counted apart, as
    // set 0.
    for (auto set : m_subscribedSets)
        m_data->Unsubscribe(set);
    if (m_isQuoteSubscribed)
        m_data->Unsubscribe(0);
}

BOOL CStockKey::Setup(const char* id, int, void*, const char*, int, int)
{
    if (!BindSymbol(id))
        return FALSE;
    m_data = StockData::Get(m_symbol);
    AttachAssociated();
    // A symbol that was bound still fails here when no feed is open, as Get then returns null.
    return m_data != nullptr;
}

BOOL CStockKey::SetupFixPage(const char* id)
{
    return Setup(id);
}

void CStockKey::AttachAssociated()
{
    auto& symbol = Info();
    auto wantsSpot = (symbol.type == TypeFutures && symbol.subType != market::SubTypeSpread)
        || symbol.type == TypeForeignIndexFutures || symbol.type == TypeOption || symbol.type == TypeMarketIndex;
    // A symbol that names itself as its spot gets none.
    if (!wantsSpot || symbol.spotId.empty() || symbol.spotId == symbol.id)
        return;
    // The spot does not attach its own.
    auto associated = std::make_unique<CStockKey>();
    // Setup would attach a spot again, and two symbols that name each other would go on without
    // end.
    if (!associated->BindSymbol(symbol.spotId.c_str()))
        return;
    associated->m_data = StockData::Get(associated->m_symbol);
    next = std::move(associated);
}

int CStockKey::UpdateQuote()
{
    if (!m_data)
        return 0;
    // The flag keeps this handle from being counted twice, since the destructor takes back just
    // one.
    if (!m_isQuoteSubscribed) {
        m_data->Subscribe(0);
        m_isQuoteSubscribed = true;
    }
    return m_data->HasQuote();
}

void CStockKey::UpdateOtherQuote()
{
    if (next)
        next->UpdateQuote();
}

BOOL CStockKey::IsQuoteValid()
{
    return m_data && m_data->HasQuote();
}

static constexpr int WeekChange = market::FieldFirstExtraRatio, MonthChange = WeekChange + 1,
                     QuarterChange = WeekChange + 2;

// In hundredths of a percent, of the price against the close so many trading days ago.
static int GetChangeSince(StockData& data, int days)
{
    auto price = data.GetQuote().Get(market::FieldPrice), close = data.GetOldClose(days);
    // An unknown close is 0 and gives no change. A price of 110 against a close of 100 gives 1000,
    // which is shown as 10.00%.
    return price != INT_MIN && close > 0
        ? static_cast<int>(std::lround(CStockAttr::CalcPriceRatio(price - close, close)))
        : INT_MIN;
}

// Does not subscribe: without UpdateQuote or UpdateTick, nothing makes sure that notices keep the
// quote up to date. What the symbol table knows is answered from there.
int CStockKey::GetField(int field)
{
    if (!m_data)
        return INT_MIN;
    auto& symbol = Info();
    auto& quote = m_data->GetQuote();
    switch (field) {
    case market::FieldSymbolType:
        return symbol.type;
    case market::FieldSubType:
        return symbol.subType;
    case market::FieldExchange:
        return symbol.exchange;
    case market::FieldVolumeUnit:
    case market::FieldTradingUnit:
        return symbol.unitShares;
    case market::FieldEntitlement:
        return symbol.authority;
    case market::FieldTableDecimals:
        return symbol.decimals;
    case market::FieldTableSpreadRule:
        return symbol.spreadRule;
    case market::FieldBestBidVolume:
        // The first level of the run is the best one.
        return quote.Get(market::FieldBidVolumes);
    case market::FieldBestAskVolume:
        return quote.Get(market::FieldAskVolumes);
    case market::FieldRate:
        return quote.Get(market::FieldPrice);
    case market::FieldPreviousRate:
        return quote.Get(market::FieldPreviousPrice);
    case market::FieldDaysToExpiry: {
        int days = 0;
        // A failed calculation must not give 0, which would read as the day of expiry.
        return CWarrantCalcEngine::GetRemDay(this, days) ? days : INT_MIN;
    }
    case WeekChange:
        // A week is taken as 5 trading days, a month as 20 and a quarter as 60.
        return GetChangeSince(*m_data, 5);
    case MonthChange:
        return GetChangeSince(*m_data, 20);
    case QuarterChange:
        return GetChangeSince(*m_data, 60);
    default:
        return quote.Get(field);
    }
}

int CStockKey::GetTextField(int field, CString& text)
{
    // The call fills text before it is tested; the feed is asked only when the stock information
    // has nothing. A text has no number, so INT_MIN is returned either way.
    if (GetStockInfoString(field, text); text != "--")
        return INT_MIN;
    text = m_data->GetText(field);
    if (text.IsEmpty())
        text = "--";
    return INT_MIN;
}

int CStockKey::FormatField(int field, int value, CString& text, int mode)
{
    auto kind = GetFieldKind(field);
    // Caught before the arithmetic below, where std::abs of INT_MIN would overflow. Prices go on,
    // because GetPriceString gets to see the missing ones itself.
    if (value == INT_MIN && kind != FieldKind::Price) {
        text = "--";
        return value;
    }
    switch (kind) {
    case FieldKind::Price:
        return GetPriceString(value, text, mode);
    case FieldKind::Change:
        return GetPriceChangeString(value, text, mode);
    case FieldKind::Percent:
        // Mode 1 drops the sign and mode 2 keeps it, both without the percent sign: -250 gives
        // "2.50" and "-2.50", otherwise "-2.50%". A rise gets its plus below.
        text.Format(mode == 2 || mode == 1 ? "%.2f" : "%.2f%%", (mode == 1 ? std::abs(value) : value) / 100.0);
        if (value > 0 && mode != 1)
            text = "+" + text;
        return value;
    case FieldKind::Code:
        text = value ? CString(static_cast<char>(value)) : CString("--");
        return value;
    case FieldKind::Seconds:
        // Midnight itself counts as no time. 32400 gives 09:00:00, and hours past 24 wrap round.
        if (value <= 0)
            text = "--";
        else
            text.Format("%02d:%02d:%02d", value / 3600 % 24, value / 60 % 60, value % 60);
        return value;
    case FieldKind::Day:
        text = value > 0 ? DayText(value) : CString("--");
        return value;
    case FieldKind::Average:
        text.Format("%.2f", value / 100.0);
        return value;
    default:
        text.Format("%d", value);
        return value;
    }
}

int CStockKey::GetFieldString(int field, CString& text, int mode)
{
    // Set at once, so that the early returns and a negative ratio leave it standing.
    text = "--";
    if (!m_data)
        return INT_MIN;
    // Such a number is a double and does not fit the result, so the caller gets it as text alone.
    if (market::Quote::IsNumber(field)) {
        GetDoubleFieldString(field, text);
        return INT_MIN;
    }
    if (GetFieldKind(field) == FieldKind::Text)
        return GetTextField(field, text);
    if (field == market::FieldExerciseProbability || field == market::FieldImpliedExerciseProbability) {
        GetOptFieldString(field, nullptr, {}, text, mode, true);
        return INT_MIN;
    }
    auto value = GetField(field);
    // The result is still the whole lots; the odd shares appear in the text alone.
    if (GetSymbolType() == TypeEmergingStock && FormatLotsAndShares(value, GetField(GetOddSharesField(field)), text))
        return value;
    // 40000 means 40 percent at the bid and is shown as 60.00.
    if (field == market::FieldInnerOuterRatio && value >= 0)
        text.Format("%.2f", 100.0 - value / 1000.0); // the number is the share at the bid, the text that at the ask
    else if (field != market::FieldInnerOuterRatio)
        FormatField(field, value, text, mode);
    return value;
}

double CStockKey::GetDoubleFieldString(int field, CString& text)
{
    text = "--";
    auto value = m_data ? m_data->GetQuote().GetNumber(field) : market::NoNumber;
    if (value == market::NoNumber)
        return value;
    text.Format(field == market::FieldValue || field == market::FieldIssuedVolume ? "%.0f" : "%.2f", value);
    return value;
}

double CStockKey::GetStockValue()
{
    return m_data ? m_data->GetQuote().GetNumber(market::FieldValue) : market::NoNumber;
}

BOOL CStockKey::IsShowStockValueFieldAsVol(int type)
{
    return market::IsExchangeIndex(type) || market::IsTypeAmong(type, TypeOtherIndex, TypeEmergingIndex);
}

void CStockKey::AddTickID(int set)
{
    // The insertion tells whether the set is new to this handle, so repeated calls from UpdateTick
    // count once.
    if (m_data && m_subscribedSets.insert(set).second)
        m_data->Subscribe(set);
}

void CStockKey::RemoveTickID(int set)
{
    if (m_data && m_subscribedSets.erase(set) > 0)
        m_data->Unsubscribe(set);
    // Without a seen count, IsTickUpdated goes by the marks alone.
    m_seenCounts.erase(set);
}

int CStockKey::UpdateTick(int set)
{
    if (!m_data)
        return 0;
    // Must come before the reading, since GetRecords has nothing for a set without a subscriber.
    AddTickID(set);
    return m_seenCounts[set] = m_data->GetRecords(set).Size();
}

int CStockKey::GetTickCurrentIndex(int set)
{
    // This is the number of records, not the last index. A subscription by another handle is
    // enough, and the seen count stays as it is.
    return m_data && m_data->IsSubscribed(set) ? m_data->GetRecords(set).Size() : -1;
}

int CStockKey::GetTickField(int set, int index, int field)
{
    return m_data ? m_data->GetRecords(set).Get(index, field) : INT_MIN;
}

double CStockKey::GetDoubleTickField(int set, int index, int field)
{
    auto value = GetTickField(set, index, field);
    // Tested before scaling, so that a missing value stays recognisable. With two decimals, 12345
    // gives 123.45.
    return value == INT_MIN ? market::NoNumber : value / std::pow(10.0, GetDecimalPt());
}

int CStockKey::GetTickFieldString(int set, int index, int field, CString& text, int mode)
{
    auto value = GetTickField(set, index, field);
    if (GetFieldKind(field) == FieldKind::Text) {
        text = market::Records::Text(value);
        if (text.IsEmpty())
            text = "--";
        return value;
    }
    if (GetSymbolType() == TypeEmergingStock
        && FormatLotsAndShares(value, GetTickField(set, index, GetOddSharesField(field)), text))
        return value;
    constexpr int ThreeDecimals = 3;
    // With two decimals, 12345 gives "123.450". Values that are no price take the ordinary way
    // below.
    if (mode == ThreeDecimals && GetFieldKind(field) == FieldKind::Price && HasPrice(value)) {
        text.Format("%.3f", value / std::pow(10.0, GetDecimalPt()));
        return value;
    }
    return FormatField(field, value, text, mode);
}

BOOL CStockKey::IsTickUpdated(int set)
{
    // Only sets 1 to 63 are looked up in the mask; others go by their count alone.
    if (set > 0 && set < 64 && (m_markedSets & market::SetBit(set)) != 0)
        return TRUE;
    auto seen = m_seenCounts.find(set);
    // After UpdateTick has seen 10 records, a count of 12 is news. A set that was not read yet is
    // news only when marked.
    return seen != m_seenCounts.end() && GetTickCurrentIndex(set) > seen->second;
}

int CStockKey::ModifyHKTickID(int set)
{
    return set == market::SetMakers && !CDirectoryExchAuthUtil::IsRT(market::ExchangeHongKong) ? market::SetBrokerLevels
                                                                                               : set;
}

int CStockKey::GetTickIndexInBaseAttr(int set, int n)
{
    // n counts from 1 and the result from 0; -1 means there is no such value.
    return set == market::SetTrades && n >= 1 && n <= std::ssize(market::TickValueFields) ? n - 1 : -1;
}

BOOL CStockKey::IsNotifyForMe(const DataNotify& notify) const
{
    // A notice with a symbol is judged by that alone; the wider kinds below concern notices
    // without one.
    if (auto* id = notify.GetSymbolID())
        return IsMyID(id);
    if (notify.GetKind() == RWS_ExchChange)
        return notify.GetExchange() == GetExchID();
    // Of a change in the list of symbols, a key needs to know only when its own number is no
    // longer the right one.
    if (notify.AsExchSymbolChange())
        return stock_source::HasMoved(m_symbol);
    return notify.GetKind() == RWS_InfoDataChange || notify.GetKind() == RWS_DirectoryChange;
}

bool CStockKey::Concerns(const DataNotify& notify, std::initializer_list<int> sets) const
{
    return notify.ChangesAnySet(sets) && IsMyID(notify.GetSymbolID());
}

int CStockKey::OnRwSDataNotify(const DataNotify& notify)
{
    // A notice for the spot is reported to the caller but marks nothing in this key.
    if (!IsNotifyForMe(notify))
        return next && next->IsNotifyForMe(notify);
    if (notify.ChangesAnySet({})) // everything is new
        m_pages.clear();
    if (notify.AsSunrise()) {
        m_isQuoteMarked = true;
        m_markedSets = ~std::uint64_t { 0 };
        // The new day starts with fewer records, and against the old counts they would not look
        // like news.
        m_seenCounts.clear();
        m_itemRows.clear();
    } else if (auto* tick = notify.AsTick()) {
        m_isQuoteMarked = true;
        // A tick without a count marks all sets. Otherwise the marks start from none, so those of
        // an earlier notice are replaced.
        m_markedSets = tick->count == 0 ? ~std::uint64_t { 0 } : 0;
        for (auto set : tick->sets) {
            // The quote is set 0 and has its own mark; the upper bound keeps the shift within the
            // mask.
            if (set > 0 && set < market::DataSetLimit)
                m_markedSets |= market::SetBit(set);
        }
    } else if (auto* list = notify.AsTickListChange()) {
        m_markedSets = market::SetBit(list->set);
    } else if (auto* item = notify.AsItemChange()) {
        m_itemRows.erase(item->item);
    } else if (auto* page = notify.AsPageChange()) {
        // The old page stays for now; ReadFixPageField reads it again because of this mark.
        m_markedPages.insert(page->page);
    }
    return TRUE;
}

void CStockKey::UpdateData(int mask)
{
    if ((mask & 1) != 0)
        UpdateQuote();
}

void CStockKey::ClearBuffer(int mask)
{
    if (!m_data)
        return;
    // This reaches the shared data, so other handles of the symbol have to read again too. Bit 1
    // stands for quote and records, bit 2 for tables.
    m_data->Forget((mask & 1) != 0, (mask & 2) != 0);
    if ((mask & 1) != 0)
        m_seenCounts.clear();
    if ((mask & 2) != 0)
        m_itemRows.clear();
}

BOOL CStockKey::GetExtendAttr(int kind, CString& text) const
{
    auto* feed = stock_source::GetFeed();
    text = feed && m_symbol != market::NoSymbol ? CString(feed->ExtendedAttribute(m_symbol, kind)) : CString();
    return !text.IsEmpty();
}

BOOL CStockKey::GetExtAttrField(int kind, const char* key, CString& value) const
{
    CString text;
    return GetExtendAttr(kind, text) && ParseAttribute(text, key, value);
}

BOOL CStockKey::GetExtAttrIntField(int kind, const char* key, int& value) const
{
    CString text;
    return GetExtendAttr(kind, text) && ParseExtAttr(text, key, value);
}

BOOL CStockKey::ParseExtAttr(const CString& text, const char* key, CString& value)
{
    return ParseAttribute(text, key, value);
}

BOOL CStockKey::ParseExtAttr(const CString& text, const char* key, int& value)
{
    CString found;
    if (!ParseAttribute(text, key, found))
        return FALSE;
    // Text without a number gives 0 and still counts as found. If the key is missing, value is
    // left alone.
    value = std::atoi(found);
    return TRUE;
}

int CStockKey::ReadExtendAttr(std::vector<std::pair<int, CString>>& entries) const
{
    entries.clear();
    auto* feed = stock_source::GetFeed();
    if (!feed || m_symbol == market::NoSymbol)
        return 0;
    for (auto& [kind, text] : feed->ExtendedAttributes(m_symbol))
        entries.emplace_back(kind, CString(text));
    return static_cast<int>(entries.size());
}

int CStockKey::GetTradingDate()
{
    auto date = m_data ? m_data->GetQuote().date : 0;
    // INT_MIN, because CTAStockKey::Instant takes it as the sign that there is no date.
    return date > 0 ? date : INT_MIN;
}

std::unique_ptr<CStockKey> CStockKey::fnDupCopy()
{
    auto copy = std::make_unique<CStockKey>();
    copy->m_symbol = m_symbol;
    // The copy gets the symbol and frozen data, but no subscriptions, spot, pages or marks, so its
    // destructor has nothing to give back.
    copy->m_data = m_data ? m_data->Freeze() : nullptr;
    return copy;
}

std::unique_ptr<CStockKey> CStockKey::CopyWithMissed()
{
    auto copy = fnDupCopy();
    if (m_data && !AreQuotesLive()) {
        // Made directly and not by Get, so it is not in the shared list and no notice moves it on.
        copy->m_data = std::make_shared<StockData>(m_symbol);
        copy->AddTickID(market::SetTrades); // fixes its moment
    }
    return copy;
}

void CStockKey::AddFixPage(int page)
{
    auto* feed = stock_source::GetFeed();
    if (!feed || !m_data)
        return;
    // If the read fails, a page that was read before stays in place.
    if (auto read = feed->ReadPage(m_symbol, page, m_data->GetMoment()))
        m_pages[page] = std::move(*read);
}

void CStockKey::RemoveFixPage(int page)
{
    m_pages.erase(page);
    m_markedPages.erase(page);
}

BOOL CStockKey::GetFixPageAttr(int page, FixPageAttr& attributes)
{
    if (!m_pages.contains(page))
        AddFixPage(page);
    auto found = m_pages.find(page);
    if (found == m_pages.end())
        return FALSE;
    attributes = { found->second.kind, found->second.fieldCount, found->second.fieldWidth };
    return TRUE;
}

int CStockKey::GetFixPageAttrCount()
{
    constexpr int FirstPageAttribute = 201, LastPageAttribute = 300;
    std::vector<std::pair<int, CString>> entries;
    ReadExtendAttr(entries);
    return static_cast<int>(std::ranges::count_if(
        entries, [](auto& entry) { return entry.first >= FirstPageAttribute && entry.first <= LastPageAttribute; }));
}

int CStockKey::ReadFixPageField(int page, int first, int count, const char*& text)
{
    text = nullptr;
    // The mark is erased first, whether or not the page is there, so one change causes one new
    // read.
    if (m_markedPages.erase(page) > 0 || !m_pages.contains(page))
        AddFixPage(page);
    auto found = m_pages.find(page);
    if (found == m_pages.end())
        return 0;
    auto& fields = found->second.fields;
    // Text is cut or padded to this width and the color follows it. With fieldWidth 10 it has 8
    // characters, so "AB" gets six spaces.
    auto width = static_cast<std::size_t>(std::max(found->second.fieldWidth - 2, 0));
    m_pageText.clear();
    // The end counts from first as given: first -1 and count 3 yield fields 0 and 1.
    for (int i = std::max(first, 0); i < first + count && i < std::ssize(fields); ++i) {
        auto& [fieldText, color] = fields[i];
        auto bytes = fieldText.substr(0, width);
        bytes.resize(width, ' ');
        m_pageText += bytes;
        m_pageText.append(reinterpret_cast<const char*>(&color), sizeof color);
    }
    // Points into this key, so it holds only until the next call or the end of the key.
    text = m_pageText.data();
    return static_cast<int>(m_pageText.size());
}

void qoStockRwSDataNotify(const DataNotify& notify)
{
    if (auto table = notify.GetInfoTable())
        CStockKey::SetInfoData(*table);
}

int qoStockGetFieldString(int field, int mode, const char* id, CString& text)
{
    // Lives for this one reading and subscribes nothing. If nobody else has subscribed the symbol
    // either, Get answers as of now.
    CStockKey key;
    if (key.Setup(id))
        return key.GetFieldString(field, text, mode);
    text = "--";
    return INT_MIN;
}

void qoStockFini()
{
    CStockKey::FreeInfoData();
    // From here on Setup fails, since StockData::Get needs the feed.
    stock_source::Close();
}
