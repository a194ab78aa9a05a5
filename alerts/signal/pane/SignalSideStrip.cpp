/*
 * Places the controls of a strip and keeps them in step with the table beside it. Create comes
 * first; Place then shares out the strip from the top down. ShowRows and ShowColumns copy the
 * table's present state into the scroll bar and the arrows, so they are needed again after it has
 * moved.
 */
#include "alerts/signal/pane/SignalSideStrip.h"

#include "alerts/signal/pane/SignalScrollGrid.h"
#include "libs/text/Texts.h"
#include "ui/table/StripControls.h"

namespace {

constexpr UINT ScrollBarId = 9183;
constexpr UINT NewestTip = 47332;

}

bool SignalSideStrip::Create(CWnd& pane)
{
    constexpr UINT NewestStrip = 57;
    constexpr int IconSize = 16, NewestIcon = 9;
    m_newest.SetBitmap(NewestStrip, IconSize, IconSize, NewestIcon);
    return m_toolTip.Create(&pane, 0) && m_scrollBar.CreateIn(&pane, ScrollBarId, nullptr)
        && CreateStripButton(m_left, pane, CmdSignalColumnsLeft, m_toolTip, texts::ColumnLeft)
        && CreateStripButton(m_right, pane, CmdSignalColumnsRight, m_toolTip, texts::ColumnRight)
        && CreateStripButton(m_newest, pane, CmdNewestSignal, m_toolTip, NewestTip);
}

void SignalSideStrip::Place(const CRect& strip, int headerHeight, Needs needs)
{
    auto rest = strip;
    // Cuts a piece off the top of what is left, never more than there is. A control that isn't
    // needed uses up no room.
    auto take = [&](int height, bool isShown) {
        auto place = rest;
        place.bottom = std::min<int>(rest.top + height, rest.bottom);
        if (!isShown)
            return CRect();
        rest.top = place.bottom;
        return place;
    };
    PlaceControl(m_left, take(headerHeight / 2, needs.arrows));
    // Takes the odd pixel: 21 is split into 10 and 11.
    PlaceControl(m_right, take(headerHeight - headerHeight / 2, needs.arrows));
    PlaceControl(m_newest, take(headerHeight, needs.scrollBar));
    PlaceControl(m_scrollBar, needs.scrollBar ? rest : CRect());
}

void SignalSideStrip::ShowRows(const CSignalScrollGrid& table, int count)
{
    SCROLLINFO info {};
    info.cbSize = sizeof info;
    info.fMask = SIF_ALL | SIF_DISABLENOSCROLL;
    // Windows takes nMax as the last row, so 50 rows with 20 in view end at 49 - 20 + 1 = 30, as
    // GetOverflow does.
    info.nMax = std::max(count - 1, 0);
    info.nPage = static_cast<UINT>(table.GetVisibleRowCount());
    info.nPos = table.GetTopRow();
    m_scrollBar.SetScrollInfo(info);
}

void SignalSideStrip::ShowColumns(const CSignalScrollGrid& table, int firstColumn)
{
    auto first = table.GetFirstScrollColumn();
    GridColumn info;
    auto isFirstWhole = table.GetColumnInfo(first, info) && info.rect.Width() >= info.width;
    auto last = table.GetColumnCount() - 1;
    // Hidden columns at the end are nothing to scroll to.
    while (last > first && !table.IsColumnShown(last))
        --last;
    auto isLastWhole = table.GetColumnInfo(last, info) && info.inView && info.rect.Width() >= info.width;
    m_left.EnableWindow(first > firstColumn || !isFirstWhole);
    m_right.EnableWindow(first < last && !isLastWhole);
}
