/*
 * Holds the alert hits of the current day, with those carried over unseen, and mirrors them in one
 * XML file per day. They stand in one vector whose first m_seenCount entries are the seen ones, a
 * border that adding, dropping and reading have to keep. Writing runs on another thread with a
 * copy of the vector, while m_isStored and m_writing together tell whether the file is up to date.
 * Nothing is stored until a folder is set and BeginDay has found a day.
 */
#include "libs/alerts/HitHistory.h"

#include "libs/files/UserFile.h"
#include "libs/market/Calendar.h"
#include "libs/market/Fields.h"
#include "libs/program/Common.h"
#include "libs/quotes/ServerMoment.h"
#include "libs/text/Texts.h"

#include <algorithm>

namespace {

constexpr int KeptDays = 7; // older files are deleted
constexpr UINT OwnSource = 64126;

constexpr AlertNumber Numbers[] = {
    { "Price", &WVSymbolAlertCenterDataItem::price, market::FieldPrice },
    { "Vol", &WVSymbolAlertCenterDataItem::vol, market::FieldLastVolume },
    { "Change", &WVSymbolAlertCenterDataItem::periodChange, market::FieldChange },
    { "Ratio", &WVSymbolAlertCenterDataItem::periodRatio, market::FieldChangeRatio },
    { "PreClose", &WVSymbolAlertCenterDataItem::preClose, market::FieldReference },
    { "Bid", &WVSymbolAlertCenterDataItem::bid, market::FieldBid },
    { "Ask", &WVSymbolAlertCenterDataItem::ask, market::FieldAsk },
    { "TotalVol", &WVSymbolAlertCenterDataItem::totalVol, market::FieldVolume },
    { "UpLimit", &WVSymbolAlertCenterDataItem::upLimit, market::FieldUpLimit },
    { "DownLimit", &WVSymbolAlertCenterDataItem::downLimit, market::FieldDownLimit },
};

// Counts in days, so that months are crossed rightly: one day before 20240301 is 20240229.
int DaysBefore(int date, int days)
{
    return market::DateOfDays(market::DaysSince1970(date) - days);
}

// Hits of the night belong to the day before: 20240302 at 43000 gives 20240301, at 50000 it stays
// 20240302.
int GetAlertDayAt(int date, int hhmmss)
{
    return hhmmss < AlertDayStart ? DaysBefore(date, 1) : date;
}

bool WriteHits(const CString& file, const std::vector<AlertHit>& hits, std::size_t seenCount)
{
    XmlDocument document;
    auto root = document.CreateRoot("AlertHist");
    root.SetAttribute("Seen", static_cast<int>(seenCount));
    for (auto& hit : hits) {
        auto element = root.AddChild("Hit");
        element.SetAttribute("No", hit->sequence);
        element.SetAttribute("Count", hit->triggerCount);
        element.SetAttribute("Date", hit->triggerDate);
        element.SetAttribute("Time", hit->triggerTime);
        element.SetAttribute("Direction", hit->direction);
        element.SetAttribute("Symbol", hit->symbol);
        element.SetAttribute("Name", hit->alertName);
        element.SetAttribute("Message", hit->message);
        for (auto& number : Numbers)
            element.SetAttribute(number.name, CString(FormatText("%.10g", (*hit).*number.member)));
        element.SetAttribute("PriceMark", hit->priceMark);
    }
    return document.SaveFile(file, GetXmlEncoding());
}

}

int GetAlertDay()
{
    auto [date, time] = GetServerMoment();
    return date < 1 ? 0 : GetAlertDayAt(date, time);
}

int GetAlertDay(const WVSymbolAlertCenterDataItem& hit)
{
    return GetAlertDayAt(hit.triggerDate, hit.triggerTime);
}

std::span<const AlertNumber> GetAlertNumbers()
{
    return Numbers;
}

void SetOwnOrigin(WVSymbolAlertCenterDataItem& hit, int direction)
{
    constexpr int AsDelivered = 4;
    hit.volKind = AsDelivered;
    hit.source.LoadString(OwnSource);
    hit.direction = direction;
    if (direction != 0)
        hit.bsType.LoadString(direction == AlertBull ? texts::Bull : texts::Bear);
}

void HitHistory::SetFolder(const CString& folder)
{
    // The hits must reach the old folder before the reset forgets them. The reset also makes m_day
    // 0, so the next BeginDay counts as a start.
    Finish();
    *this = {};
    m_folder = folder;
}

bool HitHistory::BeginDay()
{
    auto today = GetAlertDay();
    if (today == 0 || today == m_day || m_folder.IsEmpty())
        return false;
    Finish();
    DropSeen();
    // Only at a start, when m_day was 0, are earlier files searched. Later the unseen hits are
    // still in memory, and Read leaves them alone when today has no file.
    bool isStart = std::exchange(m_day, today) == 0;
    if (Read(today) || !isStart)
        return true;
    for (int days = 1; days <= KeptDays; ++days) {
        if (Read(DaysBefore(today, days)))
            break;
    }
    // Only the unseen hits of the older file go on. They enter today's file with the next Add or
    // MarkSeen; until then the older file still has them.
    DropSeen();
    return true;
}

void HitHistory::DropSeen()
{
    m_hits.erase(m_hits.begin(), m_hits.begin() + static_cast<std::ptrdiff_t>(m_seenCount));
    m_seenCount = 0;
}

void HitHistory::Add(AlertHit hit)
{
    // After a time without the program those of several days come at once, symbol by symbol.
    auto when = [](auto& other) { return std::pair(other->triggerDate, other->triggerTime); };
    // Only the unseen part is searched, so the seen ones stay in front. Equal times keep the order
    // of arrival: with 90000 and 90500 unseen, another 90000 goes between them.
    auto firstUnseen = m_hits.begin() + static_cast<std::ptrdiff_t>(m_seenCount);
    m_hits.insert(std::ranges::upper_bound(firstUnseen, m_hits.end(), when(hit), {}, when), hit);
    m_isStored = false;
}

void HitHistory::MarkSeen()
{
    if (std::exchange(m_seenCount, m_hits.size()) != m_hits.size())
        m_isStored = false;
}

std::vector<AlertHit> HitHistory::GetTodaysHits() const
{
    auto hits = m_hits;
    std::erase_if(hits, [this](auto& hit) { return GetAlertDay(*hit) != m_day; });
    return hits;
}

CString HitHistory::GetFile(int day) const
{
    return FormatText("%s\\AlertHist%d.xml", m_folder, day);
}

bool HitHistory::Read(int day)
{
    XmlDocument document;
    if (!LoadUserFile(document, GetFile(day), "AlertHist"))
        return false;
    m_hits.clear();
    for (auto& element : document.GetRoot().GetChildren("Hit")) {
        auto hit = std::make_shared<WVSymbolAlertCenterDataItem>();
        hit->triggerDate = hit->date = element.GetAttributeInt("Date", day);
        hit->triggerTime = hit->time = element.GetAttributeInt("Time");
        hit->symbol = element.GetAttribute("Symbol");
        hit->alertName = element.GetAttribute("Name");
        hit->message = element.GetAttribute("Message");
        hit->sequence = element.GetAttributeInt("No");
        hit->triggerCount = element.GetAttributeInt("Count");
        for (auto& number : Numbers)
            (*hit).*number.member = std::strtod(element.GetAttribute(number.name), nullptr);
        hit->priceMark = element.GetAttribute("PriceMark");
        SetOwnOrigin(*hit, element.GetAttributeInt("Direction"));
        m_hits.push_back(std::move(hit));
    }
    auto count = static_cast<int>(m_hits.size());
    // Without the attribute all count as seen. The limit matters because DropSeen erases that
    // many: 9 for a file of 5 hits becomes 5.
    m_seenCount = static_cast<std::size_t>(std::clamp(document.GetRoot().GetAttributeInt("Seen", count), 0, count));
    m_isStored = true;
    return true;
}

bool HitHistory::IsWriting()
{
    // Taking the result empties the future, so it is used once. A failure makes m_isStored false
    // and a later Store tries again; a success doesn't cover up a hit added meanwhile, as false
    // stays false.
    if (m_writing.valid() && m_writing.wait_for(std::chrono::seconds(0)) == std::future_status::ready)
        m_isStored &= m_writing.get();
    return m_writing.valid();
}

bool HitHistory::IsStored()
{
    return !IsWriting() && m_isStored;
}

// The texts of hundreds of hits, and the disk, would keep a click waiting.
void HitHistory::Store()
{
    if (IsWriting() || m_isStored || m_day == 0)
        return;
    // Set before the thread starts, so that an Add or MarkSeen during the write can clear it
    // again.
    m_isStored = true;
    m_writing = std::async(std::launch::async, WriteHits, GetFile(m_day), m_hits, m_seenCount);
}

void HitHistory::Finish()
{
    auto wait = [this] {
        if (m_writing.valid())
            m_writing.wait();
    };
    // Store does nothing while a write is running, so that one has to end before the newest state
    // can be written.
    wait();
    Store();
    wait();
}
