#include "pages/pane/CellHeader.h"

#include "pages/pane/PaneCommands.h"
#include "pages/pane/PrintChild.h"
#include "shell/AppValues.h"
#include "ui/table/StripControls.h"
#include "util/ColorSet.h"
#include "util/Services.h"

namespace {

constexpr UINT StripId = 9300;
constexpr UINT ZoomPictures = 93;
constexpr UINT ZoomInTip = 62660;
constexpr UINT ZoomOutTip = 62661;
constexpr int ZoomButtonSize = 16;
constexpr int TabFontRange = 2;

}

void ApplyTabStripColors(CBaseMultiDocTabCtrl& strip)
{
    auto* colors = GetColorSetOf(&strip);
    if (!colors)
        return;
    auto back = colors->GetColor(ColorPaneBack);
    auto selected = colors->GetColor(strip.IsVertical() ? ColorPageTabSelected : ColorTabSelected);
    auto others = colors->GetColor(strip.IsVertical() ? ColorPageTabText : ColorTabText);
    strip.SetColors(back, selected, back, others, back, colors->GetStyleColumn());
}

bool CellHeader::Create(CWnd& cell)
{
    if (!m_tabs.Create(WS_CHILD | WS_CLIPCHILDREN, CRect(), &cell, StripId)
        || !m_zoomButton.Create("", WS_CHILD | BS_CENTER, CRect(), &cell, CmdZoomButton) || !m_toolTip.Create(&cell, 0))
        return false;
    m_tabs.SetOwner(&cell);
    ApplyFont();
    ApplyColors();
    SetZoomed(false);
    return true;
}

void CellHeader::Destroy()
{
    if (m_toolTip.GetSafeHwnd())
        m_toolTip.DestroyWindow();
}

void CellHeader::ApplyColors()
{
    ApplyTabStripColors(m_tabs);
    auto* colors = GetColorSetOf(&m_tabs);
    m_zoomButton.InitBitmap(ZoomPictures, { ZoomButtonSize, ZoomButtonSize }, colors ? colors->GetStyleColumn() : 0);
    if (colors)
        m_zoomButton.SetBackColor(colors->GetColor(ColorPaneBack));
}

void CellHeader::ApplyFont()
{
    auto* fonts = Services().GetFontMgr();
    if (!fonts)
        return;
    if (fonts->GetFontSettingSize() == -1)
        fonts->SetFontSettingSize(fonts->GetRangeSize(TabFontRange));
    m_font.SetSize(fonts->GetFontSettingSize());
    if (auto* font = m_font.GetFontRef())
        m_tabs.SetTabFont(font->GetFont());
}

void CellHeader::SetZoomed(bool isZoomed)
{
    m_zoomButton.SetCheck(isZoomed);
    m_toolTip.AddWindowTool(&m_zoomButton, GetString(isZoomed ? ZoomOutTip : ZoomInTip));
}

int CellHeader::GetHeight() const
{
    auto* fonts = Services().GetFontMgr();
    return std::max(ZoomButtonSize, m_font.GetSize()) + (fonts ? fonts->GetTextHeight(TabFontRange) : 0) + 2;
}

void CellHeader::Place(CRect line, bool hasZoomButton)
{
    CRect button;
    if (hasZoomButton && !line.IsRectEmpty()) {
        button = CRect(line.right - ZoomButtonSize, line.top, line.right, line.bottom);
        line.right = button.left;
    }
    PlaceControl(m_tabs, line);
    PlaceControl(m_zoomButton, button);
}

void CellHeader::Print(CDC& dc, int scale)
{
    PrintChild(dc, m_tabs, scale, [&] { m_tabs.PrintTo(&dc); });
    PrintChild(dc, m_zoomButton, scale, [&] { m_zoomButton.Printing(&dc); });
}
