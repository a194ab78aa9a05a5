/*
 * Watches the user's alert conditions against incoming quotes, records a hit when one is met and
 * tells the user by sound and window. A notification leads through Check, which walks the missed
 * days, the new trades and the quote, to CheckMoment and Meet; Meet disarms the condition and
 * queues it in m_unstored. Idle work then stores the hits first and the disarmed conditions after
 * them. Conditions, hits and unstored ones are shared under m_lock, which is taken again by nested
 * calls and so must be recursive. Load and GetNewStockKey belong together: the first reads the
 * conditions, the second gives them keys and starts.
 */
#include "libs/alerts/AlertMgr.h"

#include "libs/alerts/AlertDialogs.h"
#include "libs/alerts/WatchedValues.h"
#include "libs/files/UserFile.h"
#include "libs/login/QOSProxy.h"
#include "libs/market/Calendar.h"
#include "libs/market/FieldSet.h"
#include "libs/orders/HeldContract.h"
#include "libs/program/Common.h"
#include "libs/program/SingleDBChecker.h"
#include "libs/program/Unasked.h"
#include "libs/quotes/FieldTraits.h"
#include "libs/quotes/Frequency.h"
#include "libs/quotes/OpeningTrial.h"
#include "libs/quotes/PriceAge.h"
#include "libs/quotes/StockKey.h"
#include "libs/symbols/SymbolTable.h"
#include "libs/symbols/Title.h"
#include "libs/text/Texts.h"
#include "platform/base/clock.h"
#include "platform/file/path.h"
#include "platform/sys/sound.h"
#include "platform/text/number.h"
#include "platform/toolkit/core/DrawHelpers.h"
#include "platform/toolkit/notice/PopupStack.h"

#include <ranges>

namespace {

constexpr const char* HitSound = "Alert.wav"; // the user's own
constexpr UINT BuiltInSound = 825;

// Lower than real dates, yet not 0: a start date of 0 means that the start is still to be taken,
// this one that everything counts.
constexpr int EverBefore = 1; // a trading date

bool IsOfTrades(int field)
{
    static constexpr FieldSet Fields { market::FieldPrice, market::FieldLastVolume, market::FieldVolume,
        market::FieldChange, market::FieldChangeRatio };
    return Fields.Has(field);
}

bool CountsAnewEachDay(int field)
{
    // These begin each day at 0, while a price is compared with the last one of the day before.
    return IsOfTrades(field) && field != market::FieldPrice;
}

// Tells what happened before a condition was set. With a start at 40 trades, trades 0 to 39 of
// that date are earlier and trade 40 is not. A negative number stands for no trade and is never
// earlier on the same date.
bool IsEarlier(int tradingDate, int trade, const AlertMoment& moment)
{
    return tradingDate < moment.tradingDate
        || (tradingDate == moment.tradingDate && trade >= 0 && trade < moment.tradeCount);
}

// A night leads to the next trading date, or belongs to that of its evening when no day session follows.
int GetCalendarDate(const CStockKey& key, int tradingDate, int time)
{
    constexpr int Seconds = 100, FollowingSession = 2; // behind the evening and the night
    // The digits above the last four are the opening time, and two zeros add the seconds: 15000500
    // gives 150000.
    int evening = key.GetTradeTime(0) / 10000 * Seconds, morning = key.GetTradeTime(FollowingSession) / 10000 * Seconds;
    int day = market::TradingDayNumber(tradingDate);
    // Only where a day session follows does the evening belong to the trading date before. For
    // trading date Monday, a trade late in the evening falls on Friday; one after midnight gets a
    // day added below and falls on Saturday.
    if (0 < morning && morning < evening && (time < AlertDayStart || time >= evening))
        tradingDate = market::TradingDate(day - 1);
    return time < AlertDayStart ? market::DateOfDays(market::DaysSince1970(tradingDate) + 1) : tradingDate;
}

// The first price of a bar that meets the condition. It goes through all between its highest and lowest.
std::optional<double> FindMetPrice(CStockKey& key, AlertCondition& condition, const QOHistData& bar)
{
    // Leaves the last price that didn't meet the condition in judged.value, also on success,
    // because GetDirection needs it. For a mark of 100 to be touched, an opening of 98 and a high
    // of 102 return 102.
    for (int price : { bar.Open, bar.High, bar.Low, bar.Close }) {
        auto value = ToShownValue(key, market::FieldPrice, price);
        if (IsAlertMet(condition, condition.judged.value, value))
            return value;
        condition.judged.value = value;
    }
    return {};
}

// A price on its way up is a bull's, a volume nobody's.
int GetDirection(const AlertCondition& condition, double value)
{
    auto kind = GetFieldKind(condition.field);
    if (kind != FieldKind::Price && kind != FieldKind::Change && kind != FieldKind::Percent)
        return 0;
    if (condition.kind != AlertReaches)
        return condition.kind == AlertAtLeast ? AlertBull : AlertBear;
    // Which side it came from shows only in the previous value, so judged.value must not be
    // updated before the hit is made.
    auto last = condition.judged.value;
    if (last == market::NoNumber || last == value)
        return 0;
    return last < value ? AlertBull : AlertBear;
}

}

CString AlertCondition::Describe(const CString& symbol) const
{
    char name[CQOTitleMgr::FieldNameSize] = {};
    CQOTitleMgr::GetFieldName(field, name);
    // Indexed by kind, in the order of the dialog's names; an unknown kind gets no sign.
    constexpr const char* Signs[] = { "≥", "≤", "=" };
    return FormatText("%s %s %s%s", name, kind >= 0 && kind < std::ssize(Signs) ? Signs[kind] : "", priceText,
        GetUnitText(CStockAttr(symbol), field));
}

bool AlertCondition::IsSame(const AlertCondition& other) const
{
    // State, start and judged moment are left out, so a condition is recognised after it was met.
    // Values are compared as text.
    return field == other.field && kind == other.kind && priceText == other.priceText && note == other.note;
}

bool IsAlertMet(const AlertCondition& condition, double last, double value)
{
    // An empty text would be read as 0 by strtod and could then be met.
    if (!condition.active || condition.priceText.IsEmpty() || value == market::NoNumber)
        return false;
    auto limit = std::strtod(condition.priceText, nullptr);
    switch (condition.kind) {
    case AlertAtLeast:
        return value >= limit;
    case AlertAtMost:
        return value <= limit;
    case AlertReaches: // or jumps over it
        // A mark of 100 is met by a step from 99 to 101 as well as by 100 itself. Without a last
        // value only the exact price counts.
        return value == limit
            || (last != market::NoNumber && ((last < limit && limit < value) || (value < limit && limit < last)));
    default:
        return false;
    }
}

CQoAlertMgr::CQoAlertMgr() = default;
CQoAlertMgr::~CQoAlertMgr() = default;

void CQoAlertMgr::ResetFolder(const CString& dataFolder, const CString& soundFolder)
{
    if (dataFolder == m_dataFolder && soundFolder == m_soundFolder)
        return AlertParamUpdate();
    // Has to run while m_dataFolder still names the former user's folder, since that is where
    // WriteFile puts the conditions.
    StoreHits();
    std::lock_guard guard(m_lock);
    // Load keeps the present conditions if the file can't be read, and those of the former user
    // must not survive that way.
    m_alerts.clear();
    m_unstored.clear(); // they are of the former user
    m_dataFolder = dataFolder;
    m_soundFolder = soundFolder;
    m_hits.SetFolder(dataFolder);
    m_isTellingDue = false;
    Load();
}

void CQoAlertMgr::AlertParamUpdate()
{
    std::lock_guard guard(m_lock);
    Load();
}

void CQoAlertMgr::Load()
{
    auto file = m_dataFolder + "\\AlertList.xml";
    XmlDocument document;
    // A missing file is an empty list and clears the conditions. Only one that exists and can't be
    // read leaves them in place.
    if (PathFileExists(file) && !LoadUserFile(document, file, "AlertList"))
        return; // the last good conditions go on
    auto before = std::exchange(m_alerts, {});
    for (auto& alert : document.GetRoot().GetChildren("Alert")) {
        // An entry without a date gets EverBefore and not 0, or GetNewStockKey would let it start
        // only now. The judged moment isn't stored; Check begins again from the start.
        AlertCondition condition { alert.GetAttributeInt("Field", market::FieldPrice),
            alert.GetAttributeInt("Kind", AlertReaches), alert.GetAttributeInt("Active", 1) != 0,
            alert.GetAttribute("Value"), alert.GetAttribute("Note"),
            { alert.GetAttributeInt("Date", EverBefore), alert.GetAttributeInt("Trades"),
                ReadNumber(alert.GetAttribute("Last")).value_or(market::NoNumber), alert.GetAttributeInt("LastDay") } };
        m_alerts[alert.GetAttribute("Symbol")].conditions.push_back(std::move(condition));
    }
    // A price that passes its mark right now must not slip through.
    for (auto& [symbol, entry] : m_alerts)
        entry.progress = before[symbol].progress;
    DisarmUnstored();
    GetNewStockKey();
}

// The file may have come from elsewhere, and must not arm what has just been met here.
void CQoAlertMgr::DisarmUnstored()
{
    for (auto& [symbol, met] : m_unstored) {
        auto entry = m_alerts.find(symbol);
        if (entry == m_alerts.end())
            continue;
        for (auto& condition : entry->second.conditions)
            condition.active = condition.active && !condition.IsSame(met);
    }
}

int CQoAlertMgr::Save()
{
    // The call goes out only when the new file is in place.
    return WriteFile() ? QOSCall("", -1, QOSC_AlertParameters) : 0;
}

bool CQoAlertMgr::WriteFile()
{
    XmlDocument document;
    auto root = document.CreateRoot("AlertList");
    // Takes over the queue that this document covers. Whatever is met while the file is being
    // saved lands in m_unstored again and waits for the next round.
    decltype(m_unstored) written;
    {
        std::lock_guard guard(m_lock);
        m_hits.Finish(); // a hit is rather told twice than lost
        for (auto& [symbol, entry] : m_alerts) {
            for (auto& condition : entry.conditions) {
                auto alert = root.AddChild("Alert");
                alert.SetAttribute("Symbol", symbol);
                alert.SetAttribute("Field", condition.field);
                alert.SetAttribute("Kind", condition.kind);
                alert.SetAttribute("Active", condition.active);
                alert.SetAttribute("Value", condition.priceText);
                alert.SetAttribute("Note", condition.note);
                if (condition.start.tradingDate == EverBefore) // as it stands in older files
                    continue;
                alert.SetAttribute("Date", condition.start.tradingDate);
                alert.SetAttribute("Trades", condition.start.tradeCount);
                if (condition.start.value != market::NoNumber)
                    alert.SetAttribute("Last", CString(FormatText("%.10g", condition.start.value)));
                // Values that are left out come back as the defaults in Load, as with the last
                // value above.
                if (condition.start.lastDay)
                    alert.SetAttribute("LastDay", condition.start.lastDay);
            }
        }
        written.swap(m_unstored);
    }
    // Outside the guarded block, so that a slow disk doesn't hold up the quotes when the caller
    // has no lock.
    if (!m_dataFolder.IsEmpty() && CreateFolder(m_dataFolder)
        && document.SaveFile(m_dataFolder + "\\AlertList.xml", GetXmlEncoding(), true))
        return true;
    std::lock_guard guard(m_lock);
    m_unstored.insert(m_unstored.begin(), written.begin(), written.end()); // and tried again
    return false;
}

// A stock that went to another board since is told under its new id.
void CQoAlertMgr::FollowMovedSymbols()
{
    // Collected first, because changing the map would disturb the loop over it.
    std::vector<std::pair<CString, CString>> moved;
    for (auto& [symbol, entry] : m_alerts) {
        CString present;
        if (CSymbolTableMgr().LookUpSymbolGetString(market::FieldId, symbol, present)
            && present.CompareNoCase(symbol) != 0)
            moved.emplace_back(symbol, present);
    }
    for (auto& [former, present] : moved) {
        // Only the conditions move. The entry with its key and progress belongs to the former id
        // and is dropped; GetNewStockKey then makes a new key.
        auto conditions = std::move(m_alerts.extract(former).mapped().conditions);
        for (auto& condition : conditions)
            condition.start.tradeCount = condition.judged.tradeCount = 0; // of that board
        std::ranges::move(conditions, std::back_inserter(m_alerts[present].conditions));
    }
}

// Gives entries their keys and new conditions their start, and disarms those whose contract has
// ended. It can be called repeatedly: what is already set stays as it is.
void CQoAlertMgr::GetNewStockKey()
{
    std::lock_guard guard(m_lock);
    FollowMovedSymbols();
    for (auto& [symbol, entry] : m_alerts) {
        if (!entry.key) {
            auto key = std::make_shared<CStockKey>();
            // Stays without a key, so OnQuoteNotify passes it over, and is tried again at the next
            // call.
            if (!key->Setup(symbol))
                continue;
            key->UpdateQuote();
            key->UpdateTick(market::SetTrades);
            entry.key = std::move(key);
        }
        for (auto& condition : entry.conditions) {
            if (condition.start.tradingDate == 0) {
                auto present = entry.key->CopyWithMissed();
                // The start records what has already happened, so that only later trades count.
                // The braces are evaluated from left to right, so the trades are updated before
                // the value is read. The date is raised to at least 1, since 0 would make the next
                // call take a new start.
                condition.start
                    = { std::max(present->GetTradingDate(), EverBefore), present->UpdateTick(market::SetTrades),
                          ReadPresent(*present, condition.field), GetLastDay(symbol) };
            }
            if (HasNamePassedOn(symbol, condition.start.lastDay)) // the contract that was meant has ended
                condition.active = false;
        }
    }
}

void CQoAlertMgr::OnQuoteNotify(const DataNotify& notify)
{
    if (!notify.GetSymbolID())
        return WatchListedSymbols();
    auto* tick = notify.AsTick();
    if (!tick)
        return;
    // Gathered under the lock and told after it is released, so that neither the listener nor the
    // sound and window run inside it.
    std::vector<AlertHit> hits;
    {
        std::lock_guard guard(m_lock);
        CString symbol(tick->id);
        auto found = m_alerts.find(symbol.Trim());
        if (found == m_alerts.end() || !found->second.key)
            return;
        Check(found->first, found->second, hits);
    }
    if (hits.empty())
        return;
    for (auto& hit : hits) {
        // Hits of missed days go to the history but not to the listener.
        if (m_listener && GetAlertDay(*hit) == GetAlertDay())
            m_listener(hit);
    }
    // KeepHistory takes a pointer that has moved from here as a sign that somebody is at the
    // screen.
    GetCursorPos(&m_pointerAtHit);
    m_isTellingDue = m_areRowsDue = true;
    if (!m_hasJustTold)
        TellHits();
}

// The table of symbols may have changed.
void CQoAlertMgr::WatchListedSymbols()
{
    GetNewStockKey();
}

void CQoAlertMgr::SetShowAletMsg(int isShown)
{
    m_isShown = isShown != 0;
    TellHits();
}

// The first one at once. Of the hundreds that an opening may bring, all others only with the idle work.
void CQoAlertMgr::TellHits()
{
    // The exchange comes last on purpose: while alerts are hidden or the day is unknown, the flag
    // stays set and the hits are told later.
    if (!m_isShown || GetAlertDay() == 0 || !std::exchange(m_isTellingDue, false))
        return;
    m_hasJustTold = true;
    SoundAndShow();
}

void CQoAlertMgr::SoundAndShow()
{
    if (!PlaySound(m_soundFolder + HitSound))
        PlaySound(BuiltInSound);
    if (OpensHistory())
        ShowHistory(nullptr, SW_SHOWNA); // the user may be typing an order
}

// Returns 1 only if the user agreed and the conditions were saved; a null manager or a failed
// check gives 0.
int CQoAlertMgr::SetupAlert(CQoAlertMgr* manager, const CString& symbol, CWnd* parent)
{
    CSingleDBChecker checker;
    if (!manager || !checker.Check(parent))
        return 0;
    CAlertSetupDlg dialog(*manager, symbol, parent);
    return qoDoModal(&dialog) == IDOK;
}

int CQoAlertMgr::AlertHistory(const CString&, CQoAlertMgr* manager, CWnd* parent)
{
    return manager && manager->ShowHistory(parent, SW_SHOW);
}

bool CQoAlertMgr::ShowHistory(CWnd* parent, int showCommand)
{
    // If opening failed last time or the window was destroyed, the object remains without a handle
    // and is replaced here.
    if (!m_historyWindow || !m_historyWindow->GetSafeHwnd()) {
        m_historyWindow = std::make_unique<CAlertHistDlg>(*this);
        if (!m_historyWindow->Open(parent))
            return false;
    }
    BringDialogTo(*m_historyWindow, parent);
    BeginDay();
    m_historyWindow->ShowHits(m_hits.GetHits());
    // Only a window that the user asked for counts as seen. One that opened by itself waits for
    // the pointer to move or for its closing.
    if (showCommand == SW_SHOW)
        OnHistorySeen();
    if (showCommand == SW_SHOWNA)
        ShowUnasked(*m_historyWindow, nullptr);
    else
        m_historyWindow->ShowWindow(showCommand);
    return true;
}

void CQoAlertMgr::OnHistorySeen()
{
    std::lock_guard guard(m_lock);
    m_hits.MarkSeen();
}

void CQoAlertMgr::CloseHistory()
{
    if (!m_historyWindow || !m_historyWindow->GetSafeHwnd() || !m_historyWindow->IsWindowVisible())
        return;
    m_historyWindow->ShowWindow(SW_HIDE);
    // Hits that were still unseen are due to be told again.
    m_isTellingDue |= !m_hits.AreAllSeen();
}

void CQoAlertMgr::RemoveAlertHistDlg()
{
    m_app = nullptr;
    m_historyWindow.reset();
}

// In a storm one notification stands for many trades, and after a lost connection for all that it has missed. Each of
// them may have touched a price.
void CQoAlertMgr::Check(const CString& symbol, AlertEntry& entry, std::vector<AlertHit>& hits)
{
    // Progress counts the trades looked at for the symbol, while judged holds for each condition
    // the last moment and value it was compared with.
    auto& progress = entry.progress;
    auto date = entry.key->GetTradingDate();
    auto count = std::max(entry.key->UpdateTick(market::SetTrades), 0);
    // Before the connection the day isn't known. With it every symbol is told anew.
    if (date < EverBefore || GetAlertDay() == 0)
        return;
    auto lastDate = std::exchange(progress.tradingDate, date);
    // With 40 trades seen and 43 now, trades 40, 41 and 42 are checked. A new trading date begins
    // at 0.
    auto firstTrade = lastDate == date ? progress.tradeCount : 0;
    progress.tradeCount = count;
    if (date < lastDate) // the user's rights have become fewer: he sees again what he knew
        return;
    for (auto& condition : entry.conditions) {
        auto& judged = condition.judged;
        if (judged.tradingDate == 0)
            judged = condition.start;
        if (judged.tradingDate >= date)
            continue;
        // Other fields can't be read back from price bars, and a condition from EverBefore has no
        // day to begin at.
        if (condition.active && condition.field == market::FieldPrice && judged.tradingDate > EverBefore)
            CheckMissedDays(symbol, *entry.key, condition, hits);
        // The new day begins with trade 0. A price is carried over, so a jump across the mark
        // overnight is noticed.
        judged = { date, 0, CountsAnewEachDay(condition.field) ? 0 : judged.value };
    }
    for (int trade = firstTrade; trade < count; ++trade)
        CheckMoment(symbol, entry, trade, hits);
    if (!IsOpeningTrial(*entry.key)) // nobody trades at its prices
        CheckMoment(symbol, entry, QuoteNow, hits);
}

// The program was closed then, or the machine asleep.
void CQoAlertMgr::CheckMissedDays(
    const CString& symbol, CStockKey& key, AlertCondition& condition, std::vector<AlertHit>& hits)
{
    constexpr int MostBars = 100'000;
    auto meet = [&](int date, int time, double price) {
        // Of a bygone moment only the price is known; the other numbers of the hit stay without
        // value.
        hits.push_back(Meet(symbol, condition, { date, time },
            [price](int field) { return field == market::FieldPrice ? price : market::NoNumber; }));
    };
    auto& judged = condition.judged;
    for (auto& day : key.GetNewHistData(FreqDay, judged.tradingDate, 0, MostBars, 0, false, true)) {
        auto before = judged.value;
        auto price = FindMetPrice(key, condition, day);
        // A daily bar of a later day is proof enough, but it has no time, so 0 is passed.
        if (price && day.Date > judged.tradingDate)
            return meet(day.Date, 0, *price);
        if (!price)
            continue;
        // Of the day that it was judged on, only later trades count.
        judged.value = before;
        // The ticks are asked for from the opening of the session, whose calendar day may be that
        // of the evening before.
        int opening = key.GetTradeTime(0) / 10000 * 100;
        auto trades
            = key.GetNewHistData(FreqTick, GetCalendarDate(key, day.Date, opening), opening, MostBars, 0, false, true);
        // The daily bar also covers prices from before the start. With 40 trades judged, the first
        // 40 are dropped and the rest decide.
        for (auto& trade : trades | std::views::drop(judged.tradeCount)) {
            if (auto met = FindMetPrice(key, condition, trade))
                return meet(trade.Date, trade.Time, *met);
        }
    }
}

void CQoAlertMgr::CheckMoment(const CString& symbol, AlertEntry& entry, int trade, std::vector<AlertHit>& hits)
{
    auto& key = *entry.key;
    auto date = entry.progress.tradingDate;
    for (auto& condition : entry.conditions) {
        auto& judged = condition.judged;
        auto field = condition.field;
        // The quote may be ahead of the trades, whose turn comes with the next notification.
        auto isTradesOwn = trade == QuoteNow && entry.progress.tradeCount > 0 && IsOfTrades(field);
        if (!condition.active || isTradesOwn || IsEarlier(date, trade, judged))
            continue;
        auto value = ReadWatched(key, trade, field);
        if (value == market::NoNumber)
            continue;
        // Gives the first value something to be compared with: with a reference of 100 and a mark
        // of 102, an opening at 103 has passed the mark.
        if (judged.value == market::NoNumber)
            judged.value = CountsAnewEachDay(field) ? 0 : ValueOf(key, market::FieldReference);
        if (IsAlertMet(condition, judged.value, value)) {
            auto moment = GetServerMoment();
            if (trade != QuoteNow) {
                moment.time = market::ClockOfSeconds(key.GetTickField(market::SetTrades, trade, market::FieldTime));
                moment.date = GetCalendarDate(key, date, moment.time);
            }
            auto valueAt = [&](int shown) {
                // What the trade itself doesn't carry is filled in from the quote as it stands
                // now.
                auto ofTrade = trade == QuoteNow ? market::NoNumber : ValueOfTrade(key, trade, shown);
                return ofTrade == market::NoNumber ? ValueOf(key, shown) : ofTrade;
            };
            hits.push_back(Meet(symbol, condition, moment, valueAt, GetPriceAgeMark(key)));
        }
        // Only after Meet, which reads the direction from the previous value.
        judged.value = value;
    }
}

// Turns a met condition into a hit. The caller holds the lock, and judged.value must still be the
// value before this one. Once added, the hit is shared as const and no longer changed.
AlertHit CQoAlertMgr::Meet(const CString& symbol, AlertCondition& condition, const ServerMoment& moment,
    const std::function<double(int field)>& valueAt, const char* priceMark)
{
    BeginDay(); // its hits count too
    condition.active = false;
    // Queued until the file has it as inactive; until then DisarmUnstored keeps a reload from
    // arming it again.
    m_unstored.emplace_back(symbol, condition);
    auto hit = std::make_shared<WVSymbolAlertCenterDataItem>();
    hit->triggerDate = hit->date = moment.date;
    hit->triggerTime = hit->time = moment.time;
    hit->symbol = symbol;
    auto todaysHits = m_hits.GetTodaysHits();
    // After 7 hits today this one is number 8; if 2 of them were of this symbol, its count is 3.
    hit->sequence = static_cast<int>(todaysHits.size()) + 1;
    hit->triggerCount
        = 1 + static_cast<int>(std::ranges::count(todaysHits, symbol, [](auto& other) { return other->symbol; }));
    hit->message = condition.Describe(symbol);
    hit->alertName = condition.note.IsEmpty() ? hit->message : condition.note;
    for (auto& number : GetAlertNumbers())
        (*hit).*number.member = valueAt(number.field);
    hit->priceMark = priceMark;
    SetOwnOrigin(*hit, GetDirection(condition, valueAt(condition.field)));
    m_hits.Add(hit);
    return hit;
}

std::vector<AlertHit> CQoAlertMgr::GetTodaysHits()
{
    std::lock_guard guard(m_lock);
    BeginDay();
    return m_hits.GetTodaysHits();
}

void CQoAlertMgr::BeginDay()
{
    if (!m_hits.BeginDay() || !m_historyWindow)
        return;
    // The hits may be the same pointers as before, and ShowHits would see no change. Emptying the
    // list first has all rows written again.
    m_historyWindow->ShowHits({}); // those that stay are shown with their date now
    m_historyWindow->ShowHits(m_hits.GetHits());
}

// One part at a time, for a click may be waiting.
void CQoAlertMgr::DoIdleWork()
{
    m_idlePart = m_idlePart == IdlePart::Rows ? IdlePart::History : IdlePart(int(m_idlePart) + 1);
    if (m_idlePart == IdlePart::History)
        return KeepHistory();
    if (m_idlePart == IdlePart::Conditions) {
        constexpr std::int64_t RetryPause = 2'000'000; // microseconds; a full disk stays so for a while
        // The hits must be on disk before their conditions are stored as disarmed. A crash in
        // between then repeats a hit, but doesn't lose it.
        if (m_unstored.empty() || !m_hits.IsStored() || GetSteadyTime() < m_nextTryAt)
            return;
        Save();
        // Still unstored means that writing failed: the next try waits two seconds. After a
        // success the next hit is saved without delay.
        m_nextTryAt = m_unstored.empty() ? 0 : GetSteadyTime() + RetryPause;
        return;
    }
    if (std::exchange(m_areRowsDue, false) && m_historyWindow)
        m_historyWindow->ShowHits(m_hits.GetHits());
    // Lets the next hit be told at once again, and tells in one go all that came since the last
    // time.
    m_hasJustTold = false;
    TellHits();
}

void CQoAlertMgr::KeepHistory()
{
    std::lock_guard guard(m_lock);
    BeginDay();
    CPoint pointer;
    GetCursorPos(&pointer);
    // The window may have opened by itself, so being visible isn't enough to count the hits as
    // seen.
    if (pointer != m_pointerAtHit && m_historyWindow && m_historyWindow->GetSafeHwnd()
        && m_historyWindow->IsWindowVisible())
        OnHistorySeen();
    m_hits.Store();
}

void CQoAlertMgr::StoreHits()
{
    std::lock_guard guard(m_lock);
    // Finished before the conditions are written, for the same order as in the idle work.
    // WriteFile is used and not Save, so no call goes out.
    m_hits.Finish();
    if (!m_unstored.empty())
        WriteFile();
}
