/*
 * Marks a symbol's ex-dates on its chart and shows a balloon for the mark under the mouse. Load
 * reads the events and sorts them by date, Draw finds their bars and notes where each mark stands,
 * and HitTest and UpdateTip work on those boxes. They therefore know only the marks of the latest
 * Draw, and none between a Load and the next Draw.
 */
#include "charts/engine/DRMarkSet.h"

#include "charts/engine/Periods.h"
#include "charts/engine/ShowPic.h"
#include "libs/controls/Balloon.h"
#include "libs/market/DataSets.h"
#include "libs/quotes/Frequency.h"
#include "libs/quotes/StockKey.h"
#include "util/ColorSet.h"

#include <algorithm>

namespace {

constexpr UINT FirstKindText = 44321, FirstDayText = 44324; // each by kind

CString NameOfKind(UINT firstText, int kind)
{
    // The texts are numbered in the order of the kinds: kind 2 takes 44322 as title and 44325 as
    // day label. Other kinds give an empty text.
    return kind >= DRDateInfo::Dividend && kind <= DRDateInfo::Both ? GetString(firstText + kind - 1) : CString();
}

}

std::optional<int> FindExDateBar(std::span<const TABar> bars, int frequency, int date)
{
    // The bars must be in ascending order of date. The search finds the first bar of a later
    // period, so the one before it is the last that can hold the date.
    int period = GetPeriodOf(frequency, date);
    auto behind
        = std::ranges::upper_bound(bars, period, {}, [=](auto& bar) { return GetPeriodOf(frequency, bar.date); });
    if (behind == bars.begin())
        return {};
    auto& bar = *(behind - 1);
    bool isOfDays = IsIntraday(frequency) || CFrequencyUtility::IsDAdjustD(frequency);
    // With bars on 20240105 and 20240109, the date 20240108 goes to the first of them. After a
    // last bar of 20231229, 20240101 gets none, as the years differ.
    bool isHoliday = isOfDays && behind != bars.end() && bar.date / 10000 == date / 10000;
    if (GetPeriodOf(frequency, bar.date) != period && !isHoliday)
        return {};
    return static_cast<int>(behind - 1 - bars.begin());
}

DRTip DescribeExDates(std::span<const DRDateInfo> events)
{
    DRTip tip;
    int kind = events.empty() ? 0 : events.front().Kind;
    for (auto& event : events) {
        auto label = NameOfKind(FirstDayText, event.Kind);
        tip.text += (tip.text.IsEmpty() ? "" : "\n") + (label.IsEmpty() ? label : label + ":")
            + FormatBarDate(FreqDay, event.Date, 0) + "\n" + event.Text;
        // Events of different kinds under one mark share the title for both: a dividend followed
        // by rights turns 1 into 3.
        if (event.Kind != kind)
            kind = DRDateInfo::Both;
    }
    tip.title = NameOfKind(FirstKindText, kind);
    return tip;
}

CDRMarkSet::CDRMarkSet(CWnd& owner)
    : m_owner(owner)
{
}

// Defined here because the header only declares CBalloonHelp, and deleting the tip needs the
// complete type.
CDRMarkSet::~CDRMarkSet() = default;

void CDRMarkSet::Load(CStockKey* key)
{
    // The tip goes first, since m_lastHit is an index into the marks cleared below.
    CloseTip();
    m_events.clear();
    m_marks.clear();
    if (!key)
        return;
    key->UpdateDBData(market::ItemExDates);
    int today = key->GetTradingDate();
    for (int row = 0; row < key->GetDBItemCount(market::ItemExDates); ++row) {
        auto* texts = key->GetDBItemStringArrayAt(market::ItemExDates, row);
        if (!texts || texts->GetSize() < 3)
            continue;
        // Text that isn't a number reads as 0 and drops the row. Events after the trading date are
        // left out, unless that date is unknown.
        if (int date = std::atoi((*texts)[0]); date > 0 && (today <= 0 || date <= today))
            m_events.push_back({ date, (*texts)[1], std::atoi((*texts)[2]) });
    }
    // Draw relies on this order; events of the same day stay in the order of their rows.
    std::ranges::stable_sort(m_events, {}, &DRDateInfo::Date);
}

void CDRMarkSet::Draw(CDC& dc, const CColorSet& colors, const CRect& area, std::span<const TABar> bars, int frequency,
    const std::function<std::optional<CPoint>(int bar)>& anchorOf)
{
    m_marks.clear();
    CShowPic picture;
    picture.SetClamp(true);
    for (auto& event : m_events) {
        auto bar = FindExDateBar(bars, frequency, event.Date);
        auto anchor = bar ? anchorOf(*bar) : std::nullopt;
        if (!anchor)
            continue;
        // Sorted events of one bar follow each other, so a look at the last mark is enough to
        // gather them under one picture.
        if (m_marks.empty() || m_marks.back().bar != *bar) {
            picture.Draw(&dc, area, anchor->x, anchor->y, colors.GetStyleColumn());
            m_marks.push_back({ *bar, picture.GetRect() });
        }
        m_marks.back().Dates.push_back(event);
    }
}

int CDRMarkSet::HitTest(CPoint point) const
{
    auto found = std::ranges::find_if(m_marks, [point](auto& mark) { return mark.Box.PtInRect(point); });
    return found == m_marks.end() ? -1 : static_cast<int>(found - m_marks.begin());
}

void CDRMarkSet::UpdateTip(CPoint point)
{
    int hit = HitTest(point);
    // The balloon can close by itself, so the same mark counts as served only while its window
    // exists.
    if (hit == m_lastHit && m_tip && m_tip->GetSafeHwnd())
        return;
    CloseTip();
    if (hit < 0)
        return;
    // Set after CloseTip, which resets it to -1.
    m_lastHit = hit;
    auto& mark = m_marks[hit];
    auto [title, text] = DescribeExDates(mark.Dates);
    auto anchor = mark.Box.CenterPoint();
    m_owner.ClientToScreen(&anchor);
    m_tip = std::make_unique<CBalloonHelp>();
    // The balloon closes on mouse moves; the tolerance lets small ones within the mark pass.
    m_tip->SetMouseMoveTolerance(mark.Box.Height());
    m_tip->Create(title, text, anchor, CBalloonHelp::unCLOSE_ON_MOUSE_MOVE, &m_owner);
}

void CDRMarkSet::CloseTip()
{
    m_tip.reset();
    m_lastHit = -1;
}
