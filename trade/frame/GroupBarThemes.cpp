#include "trade/frame/GroupBarThemes.h"

#include "platform/toolkit/bars/CommandBar.h"

namespace {

constexpr const char* TabImage = "CONTEXTTABBLUE";
constexpr const char* SeparatorImage = "CONTEXTTABSEPARATOR";
constexpr int HotState = 3, CheckedState = 4;
constexpr int MarkHeight = 2;

}

void CGroupDocBarTabTheme::DrawControlEntry(CDC* dc, CXTPControl* control)
{
    CRect rect = control->GetRect();
    rect.top -= 1;
    rect.right -= 1;
    rect.bottom -= 1;
    bool isHot = control->GetSelected(), isChecked = control->GetChecked();
    if (isHot || isChecked)
        DrawThemeImage(dc, rect, TabImage, isChecked || control->IsFocused() ? CheckedState : HotState);
    auto drawSeparator = [&](int x) { DrawThemeImage(dc, { x, rect.top, x + 1, rect.bottom - 1 }, SeparatorImage, 0); };
    if (control->GetBeginGroup() || control->IsFirstInRow())
        drawSeparator(rect.left);
    auto* next = control->GetParent()->GetControls()->GetNextVisible(control);
    if (!next || next->GetBeginGroup() || next->IsFirstInRow())
        drawSeparator(rect.right - 1);
    dc->SetTextColor(GetColor(xtpColorBarText));
}

CSize CGroupDocBarTabTheme::DrawControlToolBarParent(CDC* dc, CXTPControl* control, BOOL draw)
{
    if (control->GetType() != xtpControlButton)
        return CXTPPaintManager::DrawControlToolBarParent(dc, control, draw);
    auto icon = control->GetParent()->GetIconSize();
    if (control->GetStyle() != xtpButtonCaption && control->GetStyle() != xtpButtonIconAndCaption) {
        auto& rect = control->GetRect();
        if (draw)
            DrawIcon(dc, control, CRect(CPoint(rect.CenterPoint().x - icon.cx / 2, rect.top + 1), icon));
        return { icon.cx + 2, icon.cy + 2 };
    }
    if (!draw) {
        auto text = DrawControlText(dc, control, {}, FALSE);
        return { std::max(icon.cx + 2, text.cx + 12), std::max(icon.cy + 2, text.cy + 6) };
    }
    DrawControlEntry(dc, control);
    CRect rect = control->GetRect();
    if (control->GetPressed())
        rect.OffsetRect(1, 1);
    return DrawControlText(dc, control, rect, TRUE);
}

CRect CGroupDocBarTheme::GetCommandBarBorders(CXTPCommandBar* bar)
{
    return bar->GetType() == xtpBarTypePopup ? CRect(1, 1, 1, 1) : CRect(4, 2, 0, 2);
}

void CGroupDocBarTheme::DrawControlEntry(CDC* dc, CXTPControl* control)
{
    DrawFlatButton(*dc, control->GetRect(), control->GetSelected() || control->GetPressed(), control->GetChecked());
    dc->SetBkMode(TRANSPARENT);
    dc->SetTextColor(GetColor(xtpColorBarText));
}

CSize CGroupDocBarTheme::DrawControlToolBarParent(CDC* dc, CXTPControl* control, BOOL draw)
{
    constexpr CSize Room { 12, 4 };
    if (draw && control->GetStyle() == xtpButtonIcon)
        DrawControlEntry(dc, control);
    return CGroupDocBarTabTheme::DrawControlToolBarParent(dc, control, draw) + Room;
}

void DrawFlatButton(CDC& dc, CRect rect, bool isHot, bool isChecked)
{
    auto* look = XTPPaintManager();
    if (isHot || isChecked)
        dc.FillSolidRect(rect, look->GetColor(xtpColorHot));
    rect.top = rect.bottom - MarkHeight;
    if (isChecked)
        dc.FillSolidRect(rect, look->GetColor(xtpColorAccent));
}
