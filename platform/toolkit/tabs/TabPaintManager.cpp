/*
 * Measures and paints tabs for CXTPTabManager, which asks for heights and lengths while placing
 * them and later passes the finished rectangles back for drawing. Measuring and drawing must agree
 * on font, icon size, gap and margins, or captions no longer fit their tabs. Images and icons come
 * from the manager, colours from m_colors and the shared paint manager.
 */
#include "platform/toolkit/tabs/TabPaintManager.h"

#include "platform/gdi/icon.h"
#include "platform/toolkit/core/PaintManager.h"
#include "platform/toolkit/tabs/TabManager.h"
#include "platform/win/theme.h"

IMPLEMENT_DYNCREATE(CXTPTabPaintManager, CObject)

namespace {

constexpr int TabIconGap = 4;
constexpr int MarkThickness = 2;

// The side of a tab or of its strip that touches the page.
CRect GetPageEdge(CRect rect, XTPTabPosition position, int thickness)
{
    // Tabs at the top have the page below them, so their bottom edge counts: a rectangle from 0 to
    // 26 with thickness 2 gives 24 to 26. The other positions follow the same way.
    if (position == xtpTabTop)
        rect.top = rect.bottom - thickness;
    else if (position == xtpTabBottom)
        rect.bottom = rect.top + thickness;
    else if (position == xtpTabLeft)
        rect.left = rect.right - thickness;
    else
        rect.right = rect.left + thickness;
    return rect;
}

}

CFont* CXTPTabPaintManager::GetFont()
{
    // Without a font of its own the tab uses the shared regular one.
    return m_font.GetSafeHandle() ? &m_font : XTPPaintManager()->GetRegularFont();
}

void CXTPTabPaintManager::SetFont(const LOGFONT& font)
{
    // The old font must be released before the object can hold a new one.
    m_font.DeleteObject();
    m_font.CreateFontIndirect(font);
}

int CXTPTabPaintManager::GetTabHeight(CXTPTabManager* manager)
{
    CClientDC dc(nullptr);
    CContextObjHandler font(&dc, GetFont());
    TEXTMETRIC metrics;
    dc.GetTextMetrics(&metrics);
    // One height for all tabs: the taller of text and image, so tabs with and without an image
    // line up.
    int content
        = std::max<int>(metrics.tmHeight, m_showsIcons && manager->GetTabImages() ? manager->GetItemImageWidth() : 0);
    return content + m_buttonMargin.top + m_buttonMargin.bottom;
}

int CXTPTabPaintManager::GetTabLength(CDC* dc, CXTPTabManager* manager, CXTPTabManagerItem* item)
{
    if (m_layout == xtpTabFixed)
        return m_fixedWidth;
    // The selected tab is measured in bold if DrawTab will paint it so; its length can therefore
    // change with the selection.
    CContextObjHandler font(
        dc, m_isSelectedBold && item->IsSelected() ? XTPPaintManager()->GetRegularBoldFont() : GetFont());
    bool hasIcon = m_showsIcons && (item->GetImageIndex() >= 0 || manager->GetItemIcon(item));
    int text = dc->GetTextExtent(item->GetCaption()).cx;
    // The gap counts only between icon and text. A 40 wide caption with a 16 wide icon needs 16 +
    // 4 + 40 = 60 plus margins, an icon alone 16 plus margins.
    return text + (hasIcon ? manager->GetItemImageWidth() + (text ? TabIconGap : 0) : 0) + m_buttonMargin.left
        + m_buttonMargin.right;
}

void CXTPTabPaintManager::FillStrip(CDC* dc, CXTPTabManager*, const CRect& strip)
{
    dc->FillSolidRect(strip, m_colors.strip);
    // The border goes on before the tabs, which then paint their own page edge over it.
    dc->FillSolidRect(GetPageEdge(strip, m_position, 1), m_colors.border);
}

void CXTPTabPaintManager::DrawTab(
    CDC* dc, CXTPTabManager* manager, CXTPTabManagerItem* item, const CRect& rect, int state)
{
    COLORREF fill = state == 3 ? m_colors.selected
        : state == 2           ? m_colors.pressed
        : state == 1           ? m_colors.hot
                               : m_colors.normal;
    dc->FillSolidRect(rect, fill);
    // The selected tab gets an accent mark in place of the border line, which sets it apart from
    // its neighbours.
    if (state == 3)
        dc->FillSolidRect(GetPageEdge(rect, m_position, MarkThickness), XTPPaintManager()->GetColor(xtpColorAccent));
    else
        dc->FillSolidRect(GetPageEdge(rect, m_position, 1), m_colors.border);

    CRect inner = rect;
    inner.DeflateRect(m_buttonMargin.left, 1, m_buttonMargin.right, 1);
    auto* images = manager->GetTabImages();
    auto icon = manager->GetItemIcon(item);
    if (m_showsIcons && (icon || (images && item->GetImageIndex() >= 0))) {
        int size = manager->GetItemImageWidth();
        CPoint at { inner.left, inner.top + (inner.Height() - size) / 2 };
        // An icon from the manager takes precedence over the image list.
        if (icon)
            dc->DrawIconEx(at.x, at.y, icon, size, size);
        else if (item->IsEnabled())
            images->Draw(dc, item->GetImageIndex(), at, ILD_TRANSPARENT);
        else
            images->DrawDisabled(dc, item->GetImageIndex(), at);
        // The caption is centred in what remains beside the icon, not in the whole tab.
        inner.left += size + TabIconGap;
    }
    CContextObjHandler font(dc, m_isSelectedBold && state == 3 ? XTPPaintManager()->GetRegularBoldFont() : GetFont());
    dc->SetBkMode(TRANSPARENT);
    // Disabled comes first, so a selected tab that is disabled still gets grey text on the
    // selected fill.
    dc->SetTextColor(!item->IsEnabled() ? m_colors.disabledText : state == 3 ? m_colors.selectedText : m_colors.text);
    // DT_NOPREFIX shows an ampersand in a caption as it is, and a tab that was cut short ends its
    // text in an ellipsis.
    dc->DrawText(item->GetCaption(), &inner, DT_SINGLELINE | DT_VCENTER | DT_CENTER | DT_NOPREFIX | DT_END_ELLIPSIS);
}

void CXTPTabPaintManager::DrawNavigateButton(
    CDC* dc, const CRect& rect, int kind, BOOL isEnabled, BOOL isHot, BOOL isPressed)
{
    auto* painter = XTPPaintManager();
    // Only an enabled button gets a frame for hot and pressed; a disabled one shows just its mark.
    if (isEnabled)
        painter->DrawRectangle(dc, rect, isHot, isPressed, TRUE, 0, FALSE, xtpBarTypeNormal, xtpBarTop);
    COLORREF color = isEnabled ? m_colors.text : m_colors.disabledText;
    if (kind) {
        // Upright strips scroll up and down, so their arrows turn with them.
        auto arrow = IsVertical() ? (kind < 0 ? theme::Arrow::Up : theme::Arrow::Down)
            : kind < 0            ? theme::Arrow::Left
                                  : theme::Arrow::Right;
        theme::DrawArrow(*dc, rect, arrow, color);
        return;
    }
    // In the Marlett symbol font the letter r is the close cross.
    CFont marks("Marlett", 12);
    CContextObjHandler font(dc, &marks);
    CRect box = rect;
    dc->SetBkMode(TRANSPARENT);
    dc->SetTextColor(color);
    dc->DrawText("r", &box, DT_SINGLELINE | DT_VCENTER | DT_CENTER | DT_NOPREFIX);
}
