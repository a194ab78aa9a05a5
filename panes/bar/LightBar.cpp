/*
 * Turns the values of lights into rectangles and words, and leaves the painting to its caller.
 * LightLayout decides once, from the width of the pane, where titles go, and RowOf then places a
 * row by its index alone. PlaceLightCells divides a bar into two strips and cuts each by its
 * shares, while GetLightTip describes the same two views, the upper one first.
 */
#include "panes/bar/LightBar.h"

#include "platform/res/module.h"
#include "ui/intraday/TimeAxis.h"

#include <deque>

namespace {

// The last two go on counting from 303, as 304 and 305.
enum BarColorId { ColorUpPart = 28, ColorDownPart = 33, ColorEvenPart = 303, ColorLowerLimitPart, ColorUpperLimitPart };

constexpr int Margin = 2, RowGap = 4;

void PlaceStrip(std::vector<LightCell>& cells, const LightParts& parts, bool hasFiveParts, const CRect& strip)
{
    auto shares = CalcLightShares(parts, hasFiveParts);
    // Each number is where a part ends, in ten-thousandths of the strip, not how wide it is.
    std::vector<std::pair<int, int>> ends { { shares[0], ColorDownPart }, { shares[0] + shares[1], ColorUpPart } };
    if (hasFiveParts) {
        // The shares of down and up include those at the limits, which take the outer ends. Shares
        // of 500, 4000, 1000, 5000 and 700 end at 500, 4000, 5000, 9300 and 10000.
        auto [lower, down, unchanged, up, upper] = shares;
        ends = { { lower, ColorLowerLimitPart }, { down, ColorDownPart }, { down + unchanged, ColorEvenPart },
            { down + unchanged + up - upper, ColorUpPart }, { down + unchanged + up, ColorUpperLimitPart } };
    }
    auto left = strip.left;
    for (auto [end, color] : ends) {
        // Measures from the edge of the strip, so that roundings do not add up: 3333 of a strip
        // 200 wide ends at 66. A part without width gets no cell.
        auto right = strip.left + strip.Width() * end / 10000;
        if (right > left)
            cells.push_back({ { left, strip.top, right, strip.bottom }, color });
        left = std::max(left, right);
    }
}

constexpr UINT DayTip = 43127, AgoTip = 43128, FivePartDayTip = 43131, FivePartAgoTip = 43132, AverageTip = 43133;

using Arguments = std::vector<FormatArgument>;

}

LightLayout::LightLayout(const CRect& client, CSize character, int titleWidth, bool showsTitles)
    : m_client(client)
    , m_character(character)
    , m_titleWidth(titleWidth)
    , m_showsTitles(showsTitles)
{
    constexpr int FewestCharactersBeside = 11;
    // With titles 80 wide and characters of 14, 80 + 154 = 234 are needed, so a pane of 230 puts
    // the titles above.
    m_hasTitlesAbove = showsTitles && titleWidth + FewestCharactersBeside * character.cx > client.Width();
}

LightLayout::Row LightLayout::RowOf(int index) const
{
    auto height = m_character.cy;
    // For characters 14 high, the rows are 36 apart with titles above and 18 with titles beside or
    // none.
    auto step = m_hasTitlesAbove ? 2 * (height + Margin) + RowGap : height + RowGap;
    auto top = m_client.top + Margin + step * index;
    // The labels stand on both sides of the bar.
    auto label = m_character.cx + 2 * Margin;
    Row row { .bar = { m_client.left + label, top, m_client.right - label, top + height } };
    if (m_hasTitlesAbove) {
        row.title = { m_client.left, top, m_client.right, top + height };
        row.bar.OffsetRect(0, height + Margin);
    } else if (m_showsTitles) {
        row.title = { m_client.left + Margin, top, m_client.left + Margin + m_titleWidth, top + height };
        // One and a half characters between title and bar make room for the left label.
        row.bar.left = row.title.right + Margin + m_character.cx * 3 / 2;
    }
    return row;
}

std::vector<LightCell> PlaceLightCells(const LightKind& kind, const LightValues& values, const CRect& bar)
{
    auto inside = bar;
    inside.DeflateRect(1, 1);
    // The main view takes two thirds of the height, below the last quarter of an hour and above what was before.
    auto isMainBelow = kind.comparison == LightKind::WithDay;
    // A bar from 0 to 18 with the main view below has the other from 1 to 6 and the main one from
    // 7 to 17, with a line of one pixel between them.
    auto third = bar.Height() / 3;
    auto main = inside, other = inside;
    if (isMainBelow) {
        other.bottom = bar.top + third;
        main.top = other.bottom + 1;
    } else {
        other.top = bar.bottom - third;
        main.bottom = other.top - 1;
    }
    std::vector<LightCell> cells;
    PlaceStrip(cells, values.other, kind.HasFiveParts(), other);
    PlaceStrip(cells, values.main, kind.HasFiveParts(), main);
    return cells;
}

CString GetLightTip(const Light& light, const LightValues& values)
{
    auto& kind = *light.kind;
    auto isDay = kind.comparison == LightKind::WithDay;
    // Averages come in hundredths, so 1234 is told as 12.34.
    auto isAverage = kind.rule == LightKind::AverageSizes;
    auto left = GetString(kind.leftLabel), right = GetString(kind.rightLabel), time = FormatClock(values.time);
    // A growing vector would move the texts that the arguments may refer to.
    std::deque<CString> percents; // stay where they are
    Arguments arguments { light.name, time };
    for (auto* view : { isDay ? &values.other : &values.main, isDay ? &values.main : &values.other }) {
        auto [lower, down, unchanged, up, upper] = *view;
        // Unlike the shares, these parts leave out the limits, so they are added: 3 at the lower
        // limit and 40 down are told as 43.
        if (kind.HasFiveParts())
            arguments.insert(arguments.end(), { lower, lower + down, unchanged, up + upper, upper });
        else if (isAverage)
            arguments.insert(
                arguments.end(), { left, static_cast<double>(lower) / 100, right, static_cast<double>(down) / 100 });
        else
            arguments.insert(arguments.end(), { left, lower, right, down });
        auto shares = CalcLightShares(*view, kind.HasFiveParts());
        for (std::size_t part = 0; part < (kind.HasFiveParts() ? 5 : 2); ++part)
            arguments.emplace_back(percents.emplace_back(FormatText("%.2f", shares[part] / 100.0)));
    }
    // The format has to fit the arguments, which are 2 and then 10 for each view with five parts,
    // or 6 otherwise. Five parts therefore come before averages here, as above.
    auto format = kind.HasFiveParts() ? (isDay ? FivePartDayTip : FivePartAgoTip)
        : isAverage                   ? AverageTip
        : isDay                       ? DayTip
                                      : AgoTip;
    return CString(FormatText(GetString(format).Std(), std::span<const FormatArgument>(arguments)));
}
