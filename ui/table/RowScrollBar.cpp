/*
 * Mirrors the state of a RowView in a scroll bar and translates thumb messages and keys into
 * positions and scroll codes.
 */
#include "ui/table/RowScrollBar.h"

#include "ui/table/RowView.h"
#include "util/ColorSet.h"

bool CRowScrollBar::CreateIn(CWnd* parent, UINT id, const CColorSet* colors, bool isHorizontal)
{
    // Created without WS_VISIBLE and with an empty rectangle, so it has to be sized and shown
    // afterwards.
    return Create(nullptr, nullptr, WS_CHILD, CRect(), parent, id, isHorizontal, colors ? colors->GetStyleColumn() : 0);
}

void CRowScrollBar::SetColors(const CColorSet* colors)
{
    if (colors)
        ColorSetChange(colors->GetStyleColumn());
}

void CRowScrollBar::ShowView(const RowView& view)
{
    SCROLLINFO shown, wanted { .fMask = SIF_RANGE | SIF_PAGE | SIF_POS | SIF_DISABLENOSCROLL };
    if (view.NeedScrollBar()) {
        // The range includes both ends, so 100 rows give 99. Without a need to scroll, all values
        // stay 0.
        wanted.nMax = view.GetRowCount() - 1;
        wanted.nPage = static_cast<UINT>(view.GetPageRows());
        wanted.nPos = view.GetPosition();
    }
    // Sets the values only if they differ or can't be read; shown isn't looked at after a failure.
    if (!GetScrollInfo(shown) || shown.nMax != wanted.nMax || shown.nPage != wanted.nPage || shown.nPos != wanted.nPos)
        SetScrollInfo(wanted);
}

int CRowScrollBar::GetThumbPosition(UINT ofMessage) const
{
    // A message carries 16 bits. At position 70000 the low word is 4464, so a message with 4464
    // gives 70000; any other value is returned as it came.
    return LOWORD(GetScrollPos()) == LOWORD(ofMessage) ? GetScrollPos() : LOWORD(ofMessage);
}

std::optional<int> GetScrollCodeOfKey(UINT key)
{
    switch (key) {
    case VK_PRIOR:
        return SB_PAGEUP;
    case VK_NEXT:
        return SB_PAGEDOWN;
    case VK_UP:
        return SB_LINEUP;
    case VK_DOWN:
        return SB_LINEDOWN;
    default:
        return {};
    }
}
