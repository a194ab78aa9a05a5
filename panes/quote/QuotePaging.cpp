/*
 * Works out paging from three counts and the first row shown: where a scroll lands, which grid
 * holds a row, and which rows to subscribe to.
 */
#include "panes/quote/QuotePaging.h"

#include "platform/base/constants.h"

#include <algorithm>

int QuotePaging::ClampScreenStart(int start) const
{
    // The max comes last: 30 rows on a screen for 40 give -10, which becomes 0.
    return std::max(0, std::min(start, rowCount - GetRowsPerScreen()));
}

int QuotePaging::GetGridOfRow(int row, int start) const
{
    return row >= start && row - start < GetRowsPerScreen() ? (row - start) / rowsPerGrid : -1;
}

int QuotePaging::GetScreenStartFor(int row, int start) const
{
    auto screen = GetRowsPerScreen();
    // A row that already heads the screen stays there; others go to their page. With 50 rows and
    // 20 per screen, row 47 gives 40, clamped to 30.
    return screen > 0 ? ClampScreenStart(row == start ? row : row / screen * screen) : start;
}

std::optional<int> QuotePaging::Scroll(int start, unsigned code, int thumb, bool wrapsAround) const
{
    auto screen = GetRowsPerScreen();
    switch (code) {
    case SB_LINEUP:
        return ClampScreenStart(start - 1);
    case SB_LINEDOWN:
        return ClampScreenStart(start + 1);
    case SB_PAGEUP:
        return ClampScreenStart(start - screen);
    case SB_PAGEDOWN:
        return wrapsAround && start + screen >= rowCount ? 0 : ClampScreenStart(start + screen);
    case SB_THUMBPOSITION:
        return ClampScreenStart(thumb);
    default:
        return {};
    }
}

int QuotePaging::GetSubscriptionStart(int start) const
{
    return std::max(0, start - GetRowsPerScreen());
}

int QuotePaging::GetSubscriptionLength() const
{
    return std::min(rowCount, 3 * GetRowsPerScreen());
}
