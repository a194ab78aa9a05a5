#pragma once

#include "platform/afx.h"

#include <span>
#include <vector>

// One company, sub-industry or industry of the scatter chart. Turnovers are in the unit of the market's indexes.
struct SectorBubble {
    CString symbol;
    CString name;
    double share = 0; // of the market's turnover in percent, or what it differs from the usual share
    double change = 0; // percent
    double turnover = 0; // 0: it isn't drawn
};

struct ScatterRange {
    // Room around all bubbles.
    static ScatterRange Of(std::span<const SectorBubble> bubbles, bool isDifference);

    double left = 0, right = 0; // shares
    double bottom = 0, top = 0; // changes

    bool operator==(const ScatterRange&) const = default;
};

// Where things stand in the scatter chart.
class ScatterPlot {
public:
    // The labels of the vertical axis stand left of the zero line and have their room there.
    ScatterPlot(const CRect& client, const ScatterRange& range, int labelWidth);

    const CRect& GetRect() const { return m_rect; }
    CPoint GetOrigin() const { return m_origin; }
    bool HasRoomForContent() const { return m_rect.Width() >= 200 && m_rect.Height() >= 100; }
    CPoint ToPoint(double share, double change) const;

    std::vector<double> GetShareTicks(int labelWidth) const;
    std::vector<double> GetChangeTicks(int labelHeight) const;

    // Its area is the part of the market's turnover. `isLarge` draws twice the size, as far as the plot has room.
    int GetRadius(double turnover, double marketTurnover) const;
    CRect GetBubbleRect(const SectorBubble& bubble, double marketTurnover, bool isLarge) const;

private:
    ScatterRange m_range;
    CRect m_rect;
    CPoint m_origin;
};

// One minute of a symbol: the second of the day at which it ends, the close and the turnover within it.
struct TurnoverMinute {
    int time = 0;
    int close = 0;
    double turnover = 0;
};

struct TrailPoint {
    double share = 0;
    double change = 0;

    bool operator==(const TrailPoint&) const = default;
};

// How share and change of a symbol went through the day, from its second minute on. Each market has its own minutes.
std::vector<TrailPoint> MakeTrail(
    std::span<const TurnoverMinute> symbol, std::span<const std::vector<TurnoverMinute>> markets, int referencePrice);
