#pragma once

#include "platform/afx.h"

// Prints a child window at its place in its parent, whose units are `scale` device units.
void PrintChild(CDC& dc, const CWnd& child, int scale, auto print)
{
    CRect client, place;
    child.GetClientRect(client);
    if (client.IsRectEmpty() || !(child.GetStyle() & WS_VISIBLE))
        return;
    child.GetWindowRect(place);
    child.GetParent()->ScreenToClient(place);
    int state = dc.SaveDC();
    dc.OffsetViewportOrg(place.left * scale, place.top * scale);
    dc.IntersectClipRect(client);
    print();
    dc.RestoreDC(state);
}
