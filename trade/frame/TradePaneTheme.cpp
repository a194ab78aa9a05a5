/*
 * Sets the size of the caption buttons and the tab style of the trade panes, and draws a question
 * mark on the help button over what the base class has painted.
 */
#include "trade/frame/TradePaneTheme.h"

#include "platform/toolkit/core/PaintManager.h"

namespace {

constexpr int ButtonSize = 18;
constexpr int TabAppearance = 6, TabColors = 32, TabLayout = 1;

// A question mark, seen from its anchor.
constexpr POINT Glyph[] = { { -1, -2 }, { 0, -3 }, { 2, -3 }, { 3, -2 }, { 3, -1 }, { 1, 1 }, { 1, 3 } };
constexpr POINT Dot { 1, 4 };

// LineTo leaves out the last pixel of a line, so the stroke ends at y 2 and the dot at y 4 stands
// apart from it.
void DrawQuestionMark(CDC& dc, CPoint at, COLORREF color)
{
    CPen pen(PS_SOLID, 1, color);
    CContextObjHandler selected(&dc, &pen);
    dc.MoveTo(at + Glyph[0]);
    for (auto& point : Glyph)
        dc.LineTo(at + point);
    dc.FillSolidRect(CRect(at + Dot, CSize(1, 1)), color);
}

}

CTradePanePaintManager::CTradePanePaintManager()
{
    // Comes before RefreshMetrics(), which styles the tabs only if they have a paint manager.
    SetTabPaintManager(new CXTPTabPaintManager);
    RefreshMetrics();
}

void CTradePanePaintManager::RefreshMetrics()
{
    CXTPDockingPanePaintManager::RefreshMetrics();
    m_captionButtonSize = ButtonSize;
    if (auto* tabs = GetTabPaintManager()) {
        tabs->SetAppearance(TabAppearance);
        tabs->SetColor(TabColors);
        tabs->SetLayout(TabLayout);
    }
}

CRect CTradePanePaintManager::GetLitRect(CRect button, int usualSize)
{
    if (button.Height() <= usualSize)
        return button;
    // A button from 0 to 30 with a usual size of 18 has its middle at 15 and a reach of 10, hence
    // 5 to 25. The limits keep the result inside a button that is barely higher than usual.
    int middle = button.CenterPoint().y, reach = usualSize / 2 + 1;
    button.top = std::max<int>(button.top, middle - reach);
    button.bottom = std::min<int>(button.bottom, middle + reach);
    return button;
}

void CTradePanePaintManager::DrawCaptionButton(CDC* dc, CXTPDockingPaneCaptionButton* button, COLORREF color)
{
    CXTPDockingPanePaintManager::DrawCaptionButton(dc, button, color);
    if (button->GetID() != HelpButton)
        return;
    auto rect = GetLitRect(button->GetRect(), m_captionButtonSize);
    auto middle = rect.CenterPoint();
    // Drawn twice, one pixel apart, for a bolder mark.
    for (int shift : { 2, 1 })
        DrawQuestionMark(*dc, CPoint(middle.x - shift, middle.y - 1), color);
}
