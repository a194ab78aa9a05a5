#include "pages/PageSplitWnd.h"
#include "pages/PageViewWnd.h"
#include "pages/pane/PaneWnd.h"
#include "pages/View.h"
#include "platform/doc/print.h"

namespace {

CPoint GetPlaceIn(const CWnd& window, CWnd& ancestor)
{
    CPoint corner;
    window.MapWindowPoints(&ancestor, &corner, 1);
    return corner;
}

// The pane as it is on the screen, whatever it would do with pages of its own.
void PrintCellAt(CDC& dc, CPaneFrame& cell, CPoint place, int scale)
{
    cell.PrintCell(&dc, scale, place.x * scale, place.y * scale);
    auto* pane = cell.GetActivePane();
    if (!pane || !(pane->GetStyle() & WS_VISIBLE))
        return;
    place += GetPlaceIn(*pane, cell);
    CRect client;
    pane->GetClientRect(client);
    int state = dc.SaveDC();
    dc.OffsetViewportOrg(place.x * scale, place.y * scale);
    dc.IntersectClipRect(client);
    pane->Paint(&dc, scale);
    dc.RestoreDC(state);
}

}

void CPageViewWnd::OnPrint(CDC* dc, int mode, int, CPrintInfo* info)
{
    if (!m_activeCell)
        return;
    int scale = std::max<int>(1, dc->GetViewportExt().cx / std::max<int>(1, dc->GetWindowExt().cx));
    if (mode != PrintActivePart && !IsCellZoomed()) {
        GetActiveSplitWnd()->ForEachCell(
            [&](CPaneFrame& cell) { PrintCellAt(*dc, cell, GetPlaceIn(cell, *GetParent()), scale); });
        return;
    }
    // A pane with a scale of its own lays itself out on the paper.
    if (int own = 0; info && GetActivePane()->GetPrintScale(own))
        GetActivePane()->PaintAt(dc, scale, static_cast<int>(info->m_nCurPage), info->m_rectDraw, 0, 0);
    else
        PrintCellAt(*dc, *m_activeCell, {}, scale);
}
