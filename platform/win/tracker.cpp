/*
 * Lays a patterned inversion over a screen rectangle by giving each window only the part that
 * shows in it. Windows are taken in list order, front to back, and what one covers is cut from the
 * remainder before the next is asked. So no pixel is inverted twice, which would undo it.
 */
#include "platform/win/tracker.h"

#include "platform/win/dispatch.h"

namespace {

// The part that no child covers is the window's own. `area` is measured on the screen.
void InvertInside(WindowRecord& record, const CRect& area, CBrush& halftone)
{
    auto client = record.ClientOnScreen();
    RectSet own;
    own.Add(area & client);
    for (auto* child : record.children) {
        if (!(child->style & WS_VISIBLE) || child->isBehind)
            continue;
        // Child places count from the parent's client corner: with that corner at (100, 50), a
        // child at (10, 5) lies at (110, 55) on the screen.
        auto place = child->rect + client.TopLeft();
        auto covered = own;
        covered.Clip(place);
        for (auto& part : covered.Rects())
            InvertInside(*child, part, halftone);
        own.Subtract(place);
    }
    if (own.IsEmpty())
        return;
    CClientDC dc(CWnd::FromHandle(record.handle));
    // The pattern runs on from one window into the next.
    dc.SetBrushOrg(-client.left, -client.top);
    auto* old = dc.SelectObject(&halftone);
    for (auto& part : own.Rects()) {
        auto inner = part - client.TopLeft();
        dc.PatBlt(inner.left, inner.top, inner.Width(), inner.Height(), PATINVERT);
    }
    dc.SelectObject(old);
}

}

void InvertTracker(const CRect& screen)
{
    CBrush halftone;
    halftone.CreateHalftoneBrush();
    RectSet rest;
    rest.Add(screen);
    for (auto* top : GetTopLevels()) {
        if (!top->IsShown() || top->style & WS_MINIMIZE)
            continue;
        auto covered = rest;
        covered.Clip(top->rect);
        for (auto& part : covered.Rects())
            InvertInside(*top, part, halftone);
        rest.Subtract(top->rect);
    }
}
