/*
 * Divides the inside of a pane into one area or two above each other, and fills each area with a
 * child window of its own class.
 */
#include "pages/pane/PaneSplitWnd.h"

IMPLEMENT_DYNCREATE(CPaneSplitWnd, CQOSplitWnd)

void CPaneLayout::SplitVertical(bool showsFirst, bool showsSecond, int firstWeight, int secondWeight)
{
    CRect whole(m_gap, m_gap, m_size.cx - m_gap, m_size.cy - m_gap);
    m_paneCount = showsFirst && showsSecond ? 2 : 1;
    SetPaneRect(0, whole);
    if (m_paneCount == 1)
        return;
    auto sum = std::int64_t { firstWeight } + secondWeight;
    // The product is taken in 64 bits, as height times weight can exceed an int. Height 400 with
    // weights 3 and 1 cuts at 300; with a gap of 1 the areas run from 1 to 299 and from 301 to
    // 399.
    int cut = sum ? static_cast<int>(std::int64_t { m_size.cy } * firstWeight / sum) : 0;
    if (cut <= 0 || cut > m_size.cy)
        cut = m_size.cy;
    SetPaneRect(0, CRect(whole.left, whole.top, whole.right, cut - m_gap));
    SetPaneRect(1, CRect(whole.left, cut + m_gap, whole.right, whole.bottom));
}

bool CPaneSplitWnd::CreatePanes(const CArea& area, void* parameter, std::span<CRuntimeClass* const> classes)
{
    SetArea(area);
    for (int index = 0; index < area.GetPaneCount(); ++index) {
        // An area beyond the given classes gets null as its class.
        SetPaneClass(index < std::ssize(classes) ? classes[index] : nullptr);
        if (!CreatePaneWindow(index, area.GetPaneRect(index), GetNextPaneID(), parameter))
            return false;
        GetPaneWnd(index)->ShowWindow(SW_SHOW);
    }
    SaveLastArea();
    return true;
}
