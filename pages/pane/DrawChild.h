#pragma once

#include "platform/afx.h"

// For pictures and paper: runs `draw` with the context's origin at the child's corner, clipped to the child.
template <class Draw> void DrawChildAt(CDC& dc, CWnd& parent, CWnd& child, Draw draw)
{
    CPoint corner, origin = dc.GetWindowOrg();
    CRect client;
    child.GetClientRect(client);
    child.MapWindowPoints(&parent, &corner, 1);
    int state = dc.SaveDC();
    dc.SetWindowOrg(origin.x - corner.x, origin.y - corner.y);
    dc.IntersectClipRect(client);
    draw();
    dc.RestoreDC(state);
}
