/*
 * Paints the captions, splitters, empty pane areas and floating frames of the docking layout, in
 * colours asked from XTPPaintManager() at the time of drawing. DrawCaption fills the strip, has
 * DrawCaptionButton draw the visible buttons and gives the space left of them to the icon and the
 * title. The caption height is either fixed by m_captionHeight or measured once from the font and
 * kept in m_measuredHeight until RefreshMetrics clears it.
 */
#include "platform/toolkit/docking/DockingPaintManager.h"

#include "platform/toolkit/core/ImageManager.h"
#include "platform/toolkit/core/PaintManager.h"
#include "platform/toolkit/docking/PaneManager.h"

IMPLEMENT_DYNCREATE(CXTPDockingPanePaintManager, CObject)

namespace {

constexpr int DockingIconSize = 16;

// Except for the pin, the symbols are letters that become pictures in the Marlett font. An unknown
// button draws nothing.
void DrawGlyph(CDC* dc, UINT button, const CRect& rect, COLORREF color)
{
    const char* symbol = nullptr;
    switch (button) {
    case XTP_IDS_DOCKINGPANE_CLOSE:
        symbol = "r";
        break;
    case XTP_IDS_DOCKINGPANE_MAXIMIZE:
        symbol = "1";
        break;
    case XTP_IDS_DOCKINGPANE_RESTORE:
        symbol = "2";
        break;
    case XTP_IDS_DOCKINGPANE_MENU:
        symbol = "6";
        break;
    case XTP_IDS_DOCKINGPANE_AUTOHIDE: {
        // With the centre at (10, 10) the box covers x 8 to 12 and y 6 to 10, the bar x 7 to 13 at
        // y 11, and the needle x 10 from y 12 to 14.
        CPoint centre = rect.CenterPoint();
        dc->Draw3dRect(centre.x - 2, centre.y - 4, 5, 5, color, color);
        dc->FillSolidRect(centre.x - 3, centre.y + 1, 7, 1, color);
        dc->FillSolidRect(centre.x, centre.y + 2, 1, 3, color);
        return;
    }
    default:
        return;
    }
    static CFont symbols("Marlett", 14);
    CContextObjHandler font(dc, &symbols);
    CColorText selected(dc, color);
    dc->SetBkMode(TRANSPARENT);
    CRect place = rect;
    dc->DrawText(symbol, place, DT_CENTER | DT_VCENTER | DT_SINGLELINE | DT_NOPREFIX);
}

}

CXTPDockingPanePaintManager::CXTPDockingPanePaintManager()
    : m_tabPaintManager(std::make_unique<CXTPTabPaintManager>())
{
    m_tabPaintManager->SetPosition(xtpTabBottom);
}

CXTPDockingPanePaintManager::~CXTPDockingPanePaintManager() = default;

void CXTPDockingPanePaintManager::RefreshMetrics()
{
    // Zero means not measured. Without this call a change of font or of m_captionButtonSize leaves
    // the old height in use.
    m_measuredHeight = 0;
}

void CXTPDockingPanePaintManager::SetTabPaintManager(CXTPTabPaintManager* manager)
{
    // Takes ownership and deletes the former manager, so a pointer from GetTabPaintManager must
    // not be kept across this call. Null brings a default one.
    m_tabPaintManager.reset(manager ? manager : new CXTPTabPaintManager);
}

int CXTPDockingPanePaintManager::GetCaptionHeight()
{
    if (m_captionHeight)
        return m_captionHeight;
    if (!m_measuredHeight) {
        CClientDC dc(nullptr);
        CContextObjHandler font(&dc, XTPPaintManager()->GetRegularFont());
        TEXTMETRIC metrics;
        dc.GetTextMetrics(&metrics);
        // A font 13 high beside buttons of 16 gives 20; a font 20 high gives 24.
        m_measuredHeight = std::max<int>(metrics.tmHeight, m_captionButtonSize) + 4;
    }
    return m_measuredHeight;
}

void CXTPDockingPanePaintManager::DrawCaption(CDC* dc, CXTPDockingPaneTabbedContainer* container, CRect rect)
{
    auto* look = XTPPaintManager();
    dc->FillSolidRect(rect, look->GetColor(xtpColorCaption));
    // The lowest row marks the active container, which is why the text rectangle below ends one
    // pixel higher.
    dc->FillSolidRect(rect.left, rect.bottom - 1, rect.Width(), 1,
        look->GetColor(container->IsActive() ? xtpColorAccent : xtpColorSeparator));

    COLORREF color = look->GetColor(xtpColorBarText);
    int right = rect.right - 4;
    for (auto& button : container->GetCaptionButtons()) {
        if (button->GetRect().IsRectEmpty())
            continue;
        // Taking the minimum makes the order of the buttons irrelevant: starting from 196, buttons
        // whose left edges are 180 and 160 leave 156 as the end of the title.
        right = std::min<int>(right, button->GetRect().left - 4);
        DrawCaptionButton(dc, button.get(), color);
    }
    auto* pane = container->GetSelectedPane();
    CRect text { rect.left + 6, rect.top, right, rect.bottom - 1 };
    auto* manager = container->GetDockingPaneManager();
    if (auto* icon = pane->GetIconID()
            ? manager->GetImageManager()->GetImage(static_cast<UINT>(pane->GetIconID()), DockingIconSize)
            : nullptr) {
        icon->Draw(dc, CPoint(text.left, text.CenterPoint().y - icon->GetSize().cy / 2));
        // The title moves right only if an icon was really drawn: with an icon 16 wide it starts
        // at 26 instead of 6.
        text.left += icon->GetSize().cx + 4;
    }
    if (text.Width() <= 0)
        return;
    CContextObjHandler font(dc, look->GetRegularFont());
    CColorText selected(dc, color);
    dc->SetBkMode(TRANSPARENT);
    dc->DrawText(pane->GetTitle(), text, DT_SINGLELINE | DT_VCENTER | DT_END_ELLIPSIS | DT_NOPREFIX);
}

void CXTPDockingPanePaintManager::DrawCaptionButton(CDC* dc, CXTPDockingPaneCaptionButton* button, COLORREF color)
{
    CRect rect = button->GetRect();
    if (button->IsHot() || button->IsPressed())
        XTPPaintManager()->DrawRectangle(
            dc, rect, button->IsHot(), button->IsPressed(), TRUE, 0, FALSE, xtpBarTypeNormal, xtpBarTop);
    // The glyph comes last, since the highlight of a hot or pressed button would cover it.
    DrawGlyph(dc, button->GetID(), rect, color);
}

void CXTPDockingPanePaintManager::DrawSplitter(CDC* dc, const CRect& rect, BOOL)
{
    dc->FillSolidRect(rect, XTPPaintManager()->GetColor(xtpColorSite));
}

void CXTPDockingPanePaintManager::FillPane(CDC* dc, const CRect& rect)
{
    dc->FillSolidRect(rect, XTPPaintManager()->GetColor(xtpColorSite));
}

void CXTPDockingPanePaintManager::DrawFloatingFrame(CDC* dc, const CRect& rect)
{
    dc->FillSolidRect(rect, XTPPaintManager()->GetColor(xtpColorSite));
    dc->Draw3dRect(
        rect, XTPPaintManager()->GetColor(xtpColorFloatingFrame), XTPPaintManager()->GetColor(xtpColorFloatingFrame));
}
