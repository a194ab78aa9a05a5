/*
 * Draws a leading indicator over the day and, where it has samples, a second chart of the latest
 * minute. LoadData asks for the data and fills m_day and m_minute; OnRwDataNotify brings them up
 * to date and repaints. Draw builds the charts anew through PlaceCharts, and tool tips are
 * answered from those of the last paint. ReadDay has to run before ReadMinute, which may take over
 * its last record.
 */
#include "panes/adv/AdvPaneWnd.h"

#include "libs/controls/FontRef.h"
#include "libs/market/Fields.h"
#include "panes/adv/AdvModeData.h"
#include "panes/adv/LeadingSamples.h"
#include "panes/adv/settings/ModePS_Adv.h"
#include "platform/ctl/tooltip.h"
#include "platform/gdi/guards.h"
#include "shell/AppValues.h"
#include "shell/IMainFrame.h"
#include "util/ColorSet.h"

#include <cmath>

namespace {

constexpr UINT PaneMenu = 8425;
constexpr int Margin = 4, TailMinutes = 5;
constexpr UINT AdvOneLine = DT_SINGLELINE | DT_VCENTER | DT_NOPREFIX;

}

IMPLEMENT_DYNCREATE(CAdvPaneWnd, CDrawnPaneWnd)

BEGIN_MESSAGE_MAP(CAdvPaneWnd, CDrawnPaneWnd)
ON_NOTIFY_EX_RANGE(TTN_NEEDTEXT, 0, 0xFFFF, OnToolTipText)
END_MESSAGE_MAP()

// ---- Settings and menu

CAdvModeData* CAdvPaneWnd::GetSettings() const
{
    return static_cast<CAdvModeData*>(GetModeData(ModeAdv));
}

const LeadingIndicator& CAdvPaneWnd::GetIndicator() const
{
    // Needs settings to be there, so Draw tests them before it calls anything that asks for the
    // indicator.
    return LeadingIndicator::Get(GetSettings()->AdvID);
}

std::unique_ptr<CModePropertySheet> CAdvPaneWnd::CreateSettingsSheet()
{
    return std::make_unique<CModePS_Adv>(this);
}

int CAdvPaneWnd::GetShowTitle() const
{
    return GetSettings()->ShowTitle;
}

void CAdvPaneWnd::SetShowTitle(int isShown)
{
    GetSettings()->ShowTitle = isShown;
}

UINT CAdvPaneWnd::GetMenuId() const
{
    return PaneMenu;
}

CString CAdvPaneWnd::GetDefaultTitle(bool)
{
    return GetIndicator().GetName() + " " + GetModeName();
}

// ---- Data

CStockKey* CAdvPaneWnd::GetSampleKey() const
{
    // Null where the shown indicator has no samples. That also keeps LoadData from asking for
    // sample sets and leaves m_minute empty.
    return GetIndicator().HasSamples() ? m_pool.GetPoolStockKey(LeadingSamples::Symbol) : nullptr;
}

void CAdvPaneWnd::LoadData()
{
    ReleaseData();
    auto& indicator = GetIndicator();
    m_pool.AddPoolStockKey(indicator.index);
    if (auto* key = GetIndexKey()) {
        for (auto set : indicator.GetSets(false))
            key->UpdateTick(set);
    }
    if (indicator.HasSamples())
        m_pool.AddPoolStockKey(LeadingSamples::Symbol);
    // The samples of all indicators are collected, whichever is shown.
    for (int id = 1; GetSampleKey() && id <= LeadingIndicator::OfferedCount; ++id) {
        for (auto set : LeadingIndicator::Get(id).GetSets(true))
            GetSampleKey()->UpdateTick(set);
    }
    ReadDay();
    ReadMinute();
}

void CAdvPaneWnd::ReleaseData()
{
    m_pool.ClearPoolStockKey();
    m_day.clear();
    m_minute.clear();
}

void CAdvPaneWnd::ReloadData()
{
    constexpr int Quote = 1;
    // Has to precede LoadData, which empties the pool that is gone through here.
    m_pool.ForEach([](CStockKey& key) {
        key.ClearBuffer(Quote);
        key.UpdateData(Quote);
    });
    LoadData();
}

bool CAdvPaneWnd::IsClosed() const
{
    auto* key = GetIndexKey();
    return key && key->GetField(market::FieldState) == market::StateClosed;
}

void CAdvPaneWnd::ReadDay()
{
    auto* key = GetIndexKey();
    if (!key)
        return;
    auto& indicator = GetIndicator();
    auto count = indicator.CountRecords(*key);
    // Fewer records than are held means that the list has begun anew, so nothing held can be kept.
    if (count < std::ssize(m_day))
        m_day.clear();
    if (!m_day.empty())
        m_day.pop_back(); // may have changed
    // With 10 held and 12 counted, the tenth has just been dropped and indexes 9, 10 and 11 are
    // read. Earlier records aren't looked at again.
    while (std::ssize(m_day) < count)
        m_day.push_back(indicator.Read(*key, static_cast<int>(m_day.size())));
}

void CAdvPaneWnd::ReadMinute()
{
    auto* key = GetSampleKey();
    m_minute.clear();
    // After the close the day's last record stands in for the samples.
    if (key && IsClosed() && !m_day.empty())
        m_minute = { m_day.back() };
    if (!key || IsClosed())
        return;
    LeadingSamples::Shared().Read(*key);
    m_minute = LeadingSamples::Shared().Get(GetIndicator().id);
}

LeadingRecord CAdvPaneWnd::GetNewest() const
{
    return !m_minute.empty() ? m_minute.back() : !m_day.empty() ? m_day.back() : LeadingRecord();
}

int CAdvPaneWnd::OnRwDataNotify(const DataNotify& notify)
{
    if (!IsInitialized())
        return 0;
    CDrawnPaneWnd::OnRwDataNotify(notify);
    // A hidden pane skips the reading. ReadDay goes by the count, so it picks up missed records at
    // a later notice.
    if (!m_isShown || !notify.IsQuote() || !m_pool.DoRwSDataNotify(notify))
        return 0;
    // Here earlier records may differ too, while ReadDay by itself rereads just the last one it
    // holds.
    if (notify.AsSunrise() || notify.AsTickListChange())
        m_day.clear();
    ReadDay();
    ReadMinute();
    Repaint();
    return 1;
}

// ---- Painting

void CAdvPaneWnd::PlaceCharts(const CRect& area, const CAdvModeData& settings)
{
    constexpr int WideDay = 305, NarrowDay = 125, DayWidth = 200, MinuteWidth = 100;
    auto& labelFont = *settings.GetSmallerFontRef(FontDigit);
    auto& indicator = GetIndicator();
    auto* key = GetIndexKey();
    auto isPrice = indicator.HasVolume();
    LeadingChart::Options options { .indicator = indicator,
        .records = m_day,
        .overlaps = indicator.HasSamples() && settings.Overlap != 0,
        .lineWidth = settings.LineWidth,
        .rowHeight = labelFont.GetHeight() };
    // INT_MIN marks a missing value. The field is a whole number with implied decimals: 2345678
    // with two of them gives 23456.78.
    if (auto reference = isPrice && key ? key->GetField(market::FieldReference) : INT_MIN; reference != INT_MIN)
        options.reference = reference / std::pow(10.0, key->GetDecimalPt());

    // Depending on the indicator and Type, one of the two isn't built below. Left over from the
    // last paint, it would still be drawn and hit by the mouse.
    m_dayChart.reset();
    m_minuteChart.reset();
    auto right = area.right;
    if (indicator.HasSamples()) {
        auto minute = options;
        minute.isMinute = true;
        minute.records = m_minute;
        // The minute chart is set against the day's latest value; without one it keeps the
        // reference copied from the day's options.
        if (auto last = m_day.empty() ? NoNumber : m_day.back().values[LeadingRecord::First];
            isPrice && last != NoNumber)
            minute.reference = last; // of the index itself
        m_minuteChart.emplace(minute, area.top, area.bottom);
        right -= m_minuteChart->MeasureLabels(labelFont);
    } else
        right -= static_cast<int>(labelFont.CalcTextSizeCached(nullptr, "10.00%").cx) + 2 * Margin;

    auto minuteLeft = area.left;
    auto axis = key ? TimeAxis(*key, indicator.HasSamples() ? TailMinutes : 0) : TimeAxis();
    if (!indicator.HasSamples() || settings.Type == CAdvModeData::SinceOpen) {
        m_dayChart.emplace(options, area.top, area.bottom);
        auto left = area.left + m_dayChart->MeasureLabels(labelFont);
        auto room = right - left;
        // With left at 40 and right at 344 the room is 304: the day ends at 240 and the minute
        // chart gets exactly 100 after the margin. One pixel more takes the wide branch, where max
        // still gives 240, so nothing jumps. With right at 440 the day ends at 294. Below a room
        // of 125 the two share it about evenly.
        auto dayRight = !indicator.HasSamples() ? right
            : room >= WideDay                   ? std::max(left + DayWidth, right - right / 3)
            : room >= NarrowDay                 ? right - MinuteWidth - Margin
                                                : right - room / 2 - Margin;
        m_dayChart->Place(left, dayRight, axis);
        minuteLeft = dayRight + Margin;
    }
    if (m_minuteChart)
        m_minuteChart->Place(minuteLeft, right, axis);
}

void CAdvPaneWnd::Draw(CDC* dc)
{
    auto* colors = GetColorSetOf(this);
    auto* settings = GetSettings();
    if (!colors)
        return;
    CRect area;
    GetClientRect(area);
    dc->FillSolidRect(area, colors->GetColor(ColorPaneBack));
    // The background is painted by now, so a pane that isn't ready shows up empty.
    if (!settings || !IsInitialized() || !settings->GetFontRef(FontText))
        return;
    // Comes before the title and the charts, which take their measures from these fonts.
    settings->FitFontTo(area.Size());
    area.DeflateRect(Margin, Margin);
    if (settings->ShowTitle) {
        auto title = area;
        title.bottom = title.top + settings->GetLargerFontRef(FontText)->GetHeight() + 2;
        DrawTitle(*dc, *colors, title);
        area.top = title.bottom + Margin;
    }
    auto& labelFont = *settings->GetSmallerFontRef(FontDigit);
    // With labels 12 pixels high this keeps 6 free above the charts and 14 below.
    area.top += labelFont.GetHeight() / 2;
    area.bottom -= labelFont.GetHeight() + 2;
    PlaceCharts(area, *settings);
    for (auto* chart : { &m_dayChart, &m_minuteChart }) {
        if (*chart)
            (*chart)->Draw(*dc, *colors, labelFont);
    }
}

// What has no room at the right is left out.
void CAdvPaneWnd::DrawTitle(CDC& dc, const CColorSet& colors, const CRect& row)
{
    auto& settings = *GetSettings();
    auto& indicator = GetIndicator();
    auto& text = *settings.GetLargerFontRef(FontText);
    auto& digits = *settings.GetLargerFontRef(FontDigit);
    auto gap = static_cast<int>(text.CalcTextSizeCached(&dc, "國").cx) / 2;
    auto plain = GetNameColor(indicator.index);
    auto left = row.left;
    auto mode = dc.SetBkMode(TRANSPARENT);
    auto advance = [&](CFontRef& font, const CString& part) -> int {
        // An empty part counts as 0, so write arrives at minus the gap and returns: a missing text
        // takes no room.
        return part.IsEmpty() ? 0 : font.CalcTextSizeCached(&dc, part).cx + gap;
    };
    auto write = [&](CFontRef& font, const CString& part, int color) {
        auto width = advance(font, part) - gap;
        // The position stays where it was, so a shorter text after this one may still fit.
        if (width <= 0 || left + width > row.right)
            return;
        CContextObjHandler<CFont> usesFont(&dc, font.GetFont());
        CColorText usesColor(&dc, colors.GetColor(color));
        CRect rect(left, row.top, left + width + 1, row.bottom);
        dc.DrawText(part, &rect, AdvOneLine | DT_LEFT);
        left += width + gap;
    };
    auto newest = GetNewest();
    write(text, indicator.GetName(), plain);
    write(digits, newest.time > 0 ? FormatClock(newest.time) : CString("--"), plain);
    for (std::size_t index = 0; index < indicator.values.size(); ++index) {
        auto& value = indicator.values[index];
        if (value.shape != LeadingValue::Line)
            continue;
        // A figure without a caption takes the colour of the name when the indicator has samples.
        auto isOwn = value.caption || !indicator.HasSamples();
        auto caption = value.caption ? GetString(value.caption) : CString(),
             figure = value.Format(newest.values[index]);
        auto& font = value.unit == LeadingValue::Money || value.unit == LeadingValue::Issues ? text : digits;
        // This is the sum both write calls need. With left at 100, a gap of 8, a caption of 30 and
        // a figure of 50 the end is 100 + 38 + 58 - 8 = 188; the last gap may run over the edge.
        if (left + advance(text, caption) + advance(font, figure) - gap > row.right)
            break; // no caption without its figure
        write(text, caption, value.color);
        write(font, figure, isOwn ? value.color : plain);
    }
    dc.SetBkMode(mode);
}

// ---- Tool tips

std::optional<std::pair<const LeadingChart*, std::vector<LeadingChart::Hit>>> CAdvPaneWnd::FindHits(CPoint point) const
{
    for (auto* chart : { &m_dayChart, &m_minuteChart }) {
        // The pointer leads into a member that PlaceCharts resets, so it is good until the next
        // paint and must not be kept. Where both charts would answer, the day's wins.
        if (auto hits = *chart ? (*chart)->HitTest(point) : std::vector<LeadingChart::Hit>(); !hits.empty())
            return std::pair { &**chart, hits };
    }
    return {};
}

CString CAdvPaneWnd::GetTip(CPoint point) const
{
    auto found = FindHits(point);
    if (!found)
        return {};
    auto& indicator = GetIndicator();
    // The address tells which chart was hit, and with it which records the indexes belong to.
    bool isMinute = m_minuteChart && found->first == &*m_minuteChart;
    auto& records = isMinute ? m_minute : m_day;
    CString tip;
    for (auto [index, number] : found->second) {
        // The chart dates from the last paint, and the records may have been cleared or shortened
        // since.
        if (index >= std::ssize(records))
            continue;
        auto& record = records[index];
        auto& value = indicator.values[number];
        tip += tip.IsEmpty() ? "" : "\r\n";
        tip += (value.name ? GetString(value.name) : indicator.GetName()) + " " + FormatClock(record.time);
        tip += (value.caption ? " " + GetString(value.caption) : CString()) + " "
            + value.Format(record.values[number], isMinute);
    }
    return tip;
}

INT_PTR CAdvPaneWnd::OnToolHitTest(CPoint point, TOOLINFO* info) const
{
    constexpr int PlaceBits = 16;
    auto found = FindHits(point);
    if (!found)
        return -1;
    auto [record, value] = found->second.front();
    // The record plus one fills the low 16 bits, the value's number those above: record 9 of value
    // 2 gives 10 + 131072 = 131082. The id differs from point to point, so MFC sees a new tool and
    // asks for its text again. From record 65535 on it would run into the bits of the value.
    auto tool = static_cast<UINT_PTR>(record + 1) + (static_cast<UINT_PTR>(value) << PlaceBits);
    if (info)
        *info = { .hwnd = GetSafeHwnd(),
            .uId = tool,
            .rect = CRect(point.x - 1, point.y - 1, point.x + 2, point.y + 2),
            .lpszText = LPSTR_TEXTCALLBACK };
    return static_cast<INT_PTR>(tool);
}

BOOL CAdvPaneWnd::OnToolTipText(UINT, NMHDR* header, LRESULT*)
{
    CPoint point;
    GetCursorPos(&point);
    ScreenToClient(&point);
    m_tipText = GetTip(point);
    // The tool tip reads the text through this pointer after the handler has returned, so it has
    // to live in a member and not in a local string.
    reinterpret_cast<TOOLTIPTEXT*>(header)->lpszText = m_tipText;
    return !m_tipText.IsEmpty();
}
