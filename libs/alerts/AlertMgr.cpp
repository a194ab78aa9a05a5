#include "libs/alerts/AlertMgr.h"

#include "libs/alerts/AlertDialogs.h"
#include "libs/files/UserFile.h"
#include "libs/login/QOSProxy.h"
#include "libs/market/FieldSet.h"
#include "libs/program/Common.h"
#include "libs/program/SingleDBChecker.h"
#include "libs/program/Unasked.h"
#include "libs/quotes/FieldKinds.h"
#include "libs/quotes/PriceAge.h"
#include "libs/quotes/RwProxy.h"
#include "libs/quotes/StockKey.h"
#include "libs/symbols/Title.h"
#include "libs/text/Texts.h"
#include "platform/file/path.h"
#include "platform/sys/sound.h"
#include "platform/toolkit/core/DrawHelpers.h"

#include <cmath>

namespace {

constexpr double NoValue = -2147483648.0;
constexpr const char* HitSound = "Alert.wav"; // the user's own
constexpr UINT BuiltInSound = 825;

struct HitNumber {
    const char* name;
    double WVSymbolAlertCenterDataItem::* member;
    int field;
};
constexpr HitNumber HitNumbers[] = {
    { "Price", &WVSymbolAlertCenterDataItem::price, 48 },
    { "Vol", &WVSymbolAlertCenterDataItem::vol, 51 },
    { "Change", &WVSymbolAlertCenterDataItem::periodChange, 78 },
    { "Ratio", &WVSymbolAlertCenterDataItem::periodRatio, 79 },
    { "PreClose", &WVSymbolAlertCenterDataItem::preClose, 6 },
    { "Bid", &WVSymbolAlertCenterDataItem::bid, 49 },
    { "Ask", &WVSymbolAlertCenterDataItem::ask, 50 },
    { "TotalVol", &WVSymbolAlertCenterDataItem::totalVol, 52 },
    { "UpLimit", &WVSymbolAlertCenterDataItem::upLimit, 10 },
    { "DownLimit", &WVSymbolAlertCenterDataItem::downLimit, 11 },
};

constexpr UINT OwnSource = 64126;
constexpr int QuoteNow = -1; // instead of a trade

// As the user reads it: a price with its point, a ratio in percent.
double ToShownValue(CStockKey& key, int field, int value)
{
    auto kind = GetFieldKind(field);
    if (value == INT_MIN
        || (kind == FieldKind::Price && (!key.HasPrice(value) || std::abs(value) == market::MarketPrice)))
        return NoValue;
    if (kind == FieldKind::Price || kind == FieldKind::Change)
        return value / std::pow(10.0, key.GetDecimalPt());
    return kind == FieldKind::Percent ? value / 100.0 : value;
}

double ValueOf(CStockKey& key, int field)
{
    CString text;
    if (market::Quote::IsNumber(field))
        return key.GetDoubleFieldString(field, text);
    return ToShownValue(key, field, key.GetField(field));
}

double ValueOfTrade(CStockKey& key, int trade, int field)
{
    return ToShownValue(key, field, key.GetTickField(market::SetTrades, trade, field));
}

bool IsOfTrades(int field)
{
    static constexpr FieldSet Fields { market::FieldPrice, market::FieldLastVolume, market::FieldVolume,
        market::FieldChange, market::FieldChangeRatio };
    return Fields.Has(field);
}

int ToClock(int secondsOfDay)
{
    return secondsOfDay / 3600 * 10000 + secondsOfDay / 60 % 60 * 100 + secondsOfDay % 60;
}

// A price on its way up is a bull's, a volume nobody's.
int GetDirection(const AlertCondition& condition, double value, const std::map<int, double>& lastValues)
{
    auto kind = GetFieldKind(condition.field);
    if (kind != FieldKind::Price && kind != FieldKind::Change && kind != FieldKind::Percent)
        return 0;
    if (condition.kind != AlertReaches)
        return condition.kind == AlertAtLeast ? AlertBull : AlertBear;
    auto last = lastValues.find(condition.field);
    if (last == lastValues.end() || last->second == value)
        return 0;
    return last->second < value ? AlertBull : AlertBear;
}

void SetOrigin(WVSymbolAlertCenterDataItem& hit, int direction)
{
    constexpr int AsDelivered = 4;
    hit.volKind = AsDelivered;
    hit.source.LoadString(OwnSource);
    hit.direction = direction;
    if (direction != 0)
        hit.bsType.LoadString(direction == AlertBull ? texts::Bull : texts::Bear);
}

}

CString AlertCondition::Describe() const
{
    char name[CQOTitleMgr::FieldNameSize] = {};
    CQOTitleMgr::GetFieldName(field, name);
    constexpr const char* Signs[] = { "≥", "≤", "=" };
    return FormatText("%s %s %s", name, kind >= 0 && kind < std::ssize(Signs) ? Signs[kind] : "", priceText);
}

bool IsAlertMet(const AlertCondition& condition, const double* last, double value)
{
    if (!condition.active || condition.priceText.IsEmpty() || value == NoValue)
        return false;
    auto limit = std::strtod(condition.priceText, nullptr);
    switch (condition.kind) {
    case AlertAtLeast:
        return value >= limit;
    case AlertAtMost:
        return value <= limit;
    case AlertReaches: {
        auto [low, high] = std::minmax(last ? *last : value, value);
        return low <= limit && limit <= high;
    }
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
    StoreHits();
    if (m_history)
        m_history->ShowHits({});
    std::lock_guard guard(m_lock);
    m_alerts.clear();
    m_dataFolder = dataFolder;
    m_soundFolder = soundFolder;
    m_historyDate = 0;
    m_hits.clear();
    m_storedHits = 0;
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
    if (PathFileExists(file) && !LoadUserFile(document, file, "AlertList"))
        return; // the last good conditions go on
    auto before = std::exchange(m_alerts, {});
    for (auto& alert : document.GetRoot().GetChildren("Alert")) {
        AlertCondition condition { alert.GetAttributeInt("Field", market::FieldPrice),
            alert.GetAttributeInt("Kind", AlertReaches), alert.GetAttributeInt("Active", 1) != 0,
            alert.GetAttribute("Value"), alert.GetAttribute("Note") };
        m_alerts[alert.GetAttribute("Symbol")].conditions.push_back(std::move(condition));
    }
    // A price that passes its mark right now must not slip through.
    for (auto& [symbol, entry] : m_alerts)
        entry.progress = before[symbol].progress;
    GetNewStockKey();
}

int CQoAlertMgr::Save()
{
    XmlDocument document;
    auto root = document.CreateRoot("AlertList");
    {
        std::lock_guard guard(m_lock);
        for (auto& [symbol, entry] : m_alerts) {
            for (auto& condition : entry.conditions) {
                auto alert = root.AddChild("Alert");
                alert.SetAttribute("Symbol", symbol);
                alert.SetAttribute("Field", condition.field);
                alert.SetAttribute("Kind", condition.kind);
                alert.SetAttribute("Active", condition.active);
                alert.SetAttribute("Value", condition.priceText);
                alert.SetAttribute("Note", condition.note);
            }
        }
    }
    if (m_dataFolder.IsEmpty() || !CreateFolder(m_dataFolder)
        || !document.SaveFile(m_dataFolder + "\\AlertList.xml", GetXmlEncoding(), true))
        return 0;
    return QOSCall("", -1, QOSC_AlertParameters);
}

void CQoAlertMgr::GetNewStockKey()
{
    std::lock_guard guard(m_lock);
    for (auto& [symbol, entry] : m_alerts) {
        auto key = std::make_shared<CStockKey>();
        if (key->Setup(symbol))
            key->UpdateQuote();
        else
            key.reset();
        if (key && entry.progress.tradingDate == 0) { // trades from now on count
            entry.progress.tradingDate = key->GetTradingDate();
            entry.progress.tradeCount = key->UpdateTick(market::SetTrades);
        }
        for (auto& condition : entry.conditions) {
            auto value = key ? ValueOf(*key, condition.field) : NoValue;
            if (value != NoValue)
                entry.progress.lastValues.try_emplace(condition.field, value);
        }
        entry.key = std::move(key);
    }
}

void CQoAlertMgr::OnQuoteNotify(const DataNotify& notify)
{
    auto* tick = notify.AsTick();
    if (!tick)
        return;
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
    Save();
    Announce(hits);
}

void CQoAlertMgr::Announce(const std::vector<AlertHit>& hits)
{
    for (auto& hit : hits) {
        if (m_listener)
            m_listener(hit);
    }
    if (m_history)
        m_history->ShowHits(GetTodaysHits());
    if (!m_isShown)
        return;
    if (PathFileExists(m_soundFolder + HitSound))
        PlaySound(m_soundFolder + HitSound);
    else
        PlaySound(BuiltInSound);
    if (OpensHistory())
        ShowHistory(nullptr, SW_SHOWNA); // the user may be typing an order
}

int CQoAlertMgr::SetupAlert(const CString&, CQoAlertMgr* manager, const CString& symbol, CWnd* parent)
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
    bool isOpen = m_history && m_history->GetSafeHwnd() && m_history->IsWindowVisible();
    if (!m_history || !m_history->GetSafeHwnd()) {
        m_history = std::make_unique<CAlertHistDlg>(*this);
        if (!m_history->Open(parent))
            return false;
    }
    m_history->ShowHits(GetTodaysHits());
    if (showCommand == SW_SHOWNA && !isOpen)
        ShowUnasked(*m_history, nullptr);
    else
        m_history->ShowWindow(showCommand);
    // A pinned order window would hide it.
    m_history->SetWindowPos(&CWnd::wndTopMost, 0, 0, 0, 0, SWP_NOMOVE | SWP_NOSIZE | SWP_NOACTIVATE);
    return true;
}

void CQoAlertMgr::RemoveAlertHistDlg()
{
    m_app = nullptr;
    m_history.reset();
}

// In a storm one notification stands for many trades, and after a lost connection for all that it has missed. Each of
// them may have touched a price.
void CQoAlertMgr::Check(const CString& symbol, AlertEntry& entry, std::vector<AlertHit>& hits)
{
    auto& progress = entry.progress;
    auto date = entry.key->GetTradingDate();
    auto count = entry.key->UpdateTick(market::SetTrades);
    if (std::exchange(progress.tradingDate, date) != date)
        progress.tradeCount = 0;
    for (int trade = progress.tradeCount; trade < count; ++trade)
        CheckMoment(symbol, entry, trade, hits);
    progress.tradeCount = std::max(count, 0);
    CheckMoment(symbol, entry, QuoteNow, hits);
}

void CQoAlertMgr::CheckMoment(const CString& symbol, AlertEntry& entry, int trade, std::vector<AlertHit>& hits)
{
    auto& lastValues = entry.progress.lastValues;
    std::map<int, double> values;
    for (auto& condition : entry.conditions) {
        auto [found, isNew] = values.try_emplace(condition.field, NoValue);
        // The quote may be ahead of the trades, whose turn comes with the next notification.
        auto isTradesOwn = trade == QuoteNow && entry.progress.tradeCount > 0 && IsOfTrades(condition.field);
        if (isNew && !isTradesOwn)
            found->second = trade == QuoteNow ? ValueOf(*entry.key, condition.field)
                                              : ValueOfTrade(*entry.key, trade, condition.field);
        auto last = lastValues.find(condition.field);
        if (!IsAlertMet(condition, last == lastValues.end() ? nullptr : &last->second, found->second))
            continue;
        condition.active = false;
        hits.push_back(MakeHit(symbol, entry, condition, trade));
        m_hits.push_back(hits.back());
    }
    for (auto& [field, value] : values) {
        if (value != NoValue)
            lastValues[field] = value;
    }
}

AlertHit CQoAlertMgr::MakeHit(const CString& symbol, AlertEntry& entry, const AlertCondition& condition, int trade)
{
    LoadHistory(); // its hits count too
    auto& key = *entry.key;
    auto valueAt = [&](int field) {
        auto value = trade == QuoteNow ? NoValue : ValueOfTrade(key, trade, field);
        return value == NoValue ? ValueOf(key, field) : value;
    };
    auto hit = std::make_shared<WVSymbolAlertCenterDataItem>();
    hit->triggerDate = hit->date = static_cast<int>(RwGetServerDate());
    hit->triggerTime = hit->time = static_cast<int>(RwGetServerTime());
    if (trade != QuoteNow)
        hit->time = ToClock(key.GetTickField(market::SetTrades, trade, market::FieldTime));
    hit->symbol = symbol;
    hit->sequence = static_cast<int>(m_hits.size()) + 1;
    hit->triggerCount
        = 1 + static_cast<int>(std::ranges::count(m_hits, symbol, [](auto& other) { return other->symbol; }));
    hit->alertName = condition.note.IsEmpty() ? condition.Describe() : condition.note;
    hit->message = condition.Describe();
    for (auto& number : HitNumbers)
        (*hit).*number.member = valueAt(number.field);
    hit->priceMark = GetPriceAgeMark(key);
    SetOrigin(*hit, GetDirection(condition, valueAt(condition.field), entry.progress.lastValues));
    return hit;
}

std::vector<AlertHit> CQoAlertMgr::GetTodaysHits()
{
    std::lock_guard guard(m_lock);
    LoadHistory();
    return m_hits;
}

CString CQoAlertMgr::GetHistoryFile() const
{
    return FormatText("%s\\AlertHist%d.xml", m_dataFolder, m_historyDate);
}

void CQoAlertMgr::LoadHistory()
{
    auto today = static_cast<int>(RwGetServerDate());
    if (today < 1 || today == m_historyDate || m_dataFolder.IsEmpty())
        return;
    m_historyDate = today;
    std::erase_if(m_hits, [today](auto& hit) { return hit->triggerDate != today; });
    m_storedHits = 0;
    XmlDocument document;
    if (!LoadUserFile(document, GetHistoryFile(), "AlertHist"))
        return;
    std::vector<AlertHit> stored;
    for (auto& element : document.GetRoot().GetChildren("Hit")) {
        auto hit = std::make_shared<WVSymbolAlertCenterDataItem>();
        hit->triggerDate = hit->date = today;
        hit->triggerTime = element.GetAttributeInt("Time");
        hit->time = element.GetAttributeInt("DataTime", hit->triggerTime);
        hit->symbol = element.GetAttribute("Symbol");
        hit->alertName = element.GetAttribute("Name");
        hit->message = element.GetAttribute("Message");
        hit->sequence = element.GetAttributeInt("No");
        hit->triggerCount = element.GetAttributeInt("Count");
        for (auto& number : HitNumbers)
            (*hit).*number.member = std::strtod(element.GetAttribute(number.name), nullptr);
        hit->priceMark = element.GetAttribute("PriceMark");
        SetOrigin(*hit, element.GetAttributeInt("Direction"));
        stored.push_back(std::move(hit));
    }
    m_storedHits = stored.size();
    stored.insert(stored.end(), m_hits.begin(), m_hits.end());
    m_hits = std::move(stored);
}

void CQoAlertMgr::StoreHits()
{
    std::lock_guard guard(m_lock);
    auto shownDate = m_historyDate;
    LoadHistory();
    if (m_history && m_historyDate != shownDate) // left open over the night
        m_history->ShowHits(m_hits);
    if (m_historyDate == 0 || m_hits.size() == m_storedHits)
        return;
    XmlDocument document;
    auto root = document.CreateRoot("AlertHist");
    for (auto& hit : m_hits) {
        auto element = root.AddChild("Hit");
        element.SetAttribute("No", hit->sequence);
        element.SetAttribute("Count", hit->triggerCount);
        element.SetAttribute("Time", hit->triggerTime);
        element.SetAttribute("DataTime", hit->time);
        element.SetAttribute("Direction", hit->direction);
        element.SetAttribute("Symbol", hit->symbol);
        element.SetAttribute("Name", hit->alertName);
        element.SetAttribute("Message", hit->message);
        for (auto& number : HitNumbers)
            element.SetAttribute(number.name, CString(FormatText("%.10g", (*hit).*number.member)));
        element.SetAttribute("PriceMark", hit->priceMark);
    }
    if (document.SaveFile(GetHistoryFile(), GetXmlEncoding()))
        m_storedHits = m_hits.size();
}
