/*
 * Prints the visible children of a window, from the top of the Z order down, into the parent's DC
 * by shifting its origin for each child and restoring it at the end.
 */
#include "ui/ChildPrinting.h"

#include "platform/dlg/dialog.h"

#include <algorithm>

void PrintChildren(CWnd& parent, CDC& dc, std::initializer_list<const CWnd*> exceptions)
{
    auto origin = dc.GetWindowOrg();
    for (auto* child = parent.GetWindow(GW_CHILD); child; child = child->GetWindow(GW_HWNDNEXT)) {
        // The child's own style bit counts, so children of a parent that is itself hidden are
        // printed too.
        if (!(child->GetStyle() & WS_VISIBLE) || std::ranges::count(exceptions, child))
            continue;
        CRect place;
        child->GetWindowRect(place);
        parent.ScreenToClient(place);
        // The origin moves against the offset: from 0, a child at 20 sets -20, and its own 0 lands
        // on 20.
        dc.SetWindowOrg(origin.x - place.left, origin.y - place.top);
        child->Print(&dc, DYNAMIC_DOWNCAST(CDialog, child) ? PRF_CLIENT | PRF_CHILDREN : PRF_CLIENT);
    }
    dc.SetWindowOrg(origin.x, origin.y);
}
