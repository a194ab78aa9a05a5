#pragma once

#include "charts/engine/TABar.h"
#include "platform/afx.h"

#include <functional>
#include <optional>
#include <span>

class CBalloonHelp;
class CColorSet;
class CStockKey;

// A day on which a symbol went ex-dividend or ex-rights.
struct DRDateInfo {
    enum { Dividend = 1, Rights = 2, Both = 3 };

    int Date = 0;
    CString Text;
    int Kind = 0;
};

// The bar of its period. A day without a bar belongs to the one before, unless that is last year's or the newest.
std::optional<int> FindExDateBar(std::span<const TABar> bars, int frequency, int date);

struct DRTip {
    CString title;
    CString text;
};
DRTip DescribeExDates(std::span<const DRDateInfo> events);

// The marks of one symbol's ex-dates on a chart, and the tip that tells about the one under the mouse.
class CDRMarkSet {
public:
    explicit CDRMarkSet(CWnd& owner);
    ~CDRMarkSet();

    void Load(CStockKey* key); // null: none
    // `anchorOf` gives the point above which a bar's mark stands; none for a bar that has none now.
    void Draw(CDC& dc, const CColorSet& colors, const CRect& area, std::span<const TABar> bars, int frequency,
        const std::function<std::optional<CPoint>(int bar)>& anchorOf);
    int HitTest(CPoint point) const; // -1: no mark
    void UpdateTip(CPoint point);
    void CloseTip();

private:
    struct CDRInfo {
        int bar = 0;
        CRect Box;
        std::vector<DRDateInfo> Dates;
    };

    CWnd& m_owner;
    std::vector<DRDateInfo> m_events; // by date
    std::vector<CDRInfo> m_marks;
    std::unique_ptr<CBalloonHelp> m_tip;
    int m_lastHit = -1;
};
