/*
 * Draws a row of equally wide buttons in one grid cell and handles the mouse on them. Drawing and
 * hit testing both take their places from GetButtonRect, so what is seen is what can be pressed. A
 * click that counts is passed on as a notification with the button's command, and the cell itself
 * carries out nothing.
 */
#include "libs/tradegrid/ActionCells.h"

#include "libs/orders/TradeFormatUtil.h"
#include "libs/tradegrid/QotReportCtrl.h"
#include "platform/toolkit/core/ImageManager.h"
#include "platform/win/adapt.h"
#include "platform/win/theme.h"

IMPLEMENT_DYNCREATE(CQotRecItemButton, CQotBaseRecItem)

namespace {

constexpr int PictureSize = 16;
constexpr int TextMargins = 4;
constexpr int CornerRadius = 3;

// The standard controls follow their frame; a dark grid in a light window brings its own colors.
void DrawButtonFace(CDC& dc, const CRect& rect, const CQotRepPaintMgr* darkLook, bool isEnabled)
{
    if (darkLook)
        theme::FillRoundRect(
            dc, rect, CornerRadius, darkLook->m_headerColor, darkLook->m_headerColor, darkLook->m_gridLineColor);
    else
        theme::DrawPushButton(dc, rect, { .isDisabled = !isEnabled });
}

// Follows the same choice of look as DrawButtonFace, so that text and face match.
COLORREF GetButtonTextColor(const CQotRepPaintMgr* darkLook, bool isEnabled)
{
    if (darkLook)
        return isEnabled ? darkLook->m_textColor : darkLook->m_greyColor;
    return theme::Adapt(isEnabled ? theme::Text : theme::DisabledText);
}

}

CQotRecItemButton::CQotRecItemButton(CActionArgs actions)
    : m_actions(std::move(actions))
{
    SetEditable(FALSE);
}

CRect CQotRecItemButton::GetButtonRect(const CRect& cell, std::size_t index) const
{
    // Needs at least one action, as it divides by their number. The division drops the remainder:
    // 3 buttons in 100 pixels get 33 each, and the last pixel belongs to none.
    int width = cell.Width() / static_cast<int>(m_actions.size());
    int left = cell.left + width * static_cast<int>(index);
    return { left, cell.top, left + width, cell.bottom };
}

// The result points into m_actions, so it holds only until that list changes. Disabled buttons are
// found too; callers check isEnabled.
const CArgs* CQotRecItemButton::HitTestButton(const CRect& cell, CPoint point) const
{
    for (std::size_t i = 0; i < m_actions.size(); ++i) {
        if (GetButtonRect(cell, i).PtInRect(point))
            return &m_actions[i];
    }
    return nullptr;
}

int CQotRecItemButton::GetItemWidth(CDC& dc, CXTPReportColumn*)
{
    int widest = 0;
    for (auto& action : m_actions)
        widest
            = std::max<int>(widest, action.picture < 0 ? dc.GetTextExtent(action.text).cx + TextMargins : PictureSize);
    // All buttons share one width, so the widest content sets it for each of them.
    return widest * static_cast<int>(m_actions.size());
}

void CQotRecItemButton::OnDrawCaption(XTP_REPORTRECORDITEM_DRAWARGS* args, XTP_REPORTRECORDITEM_METRICS* metrics)
{
    auto& dc = *args->dc;
    auto* look = dynamic_cast<CQotRepPaintMgr*>(args->control->GetPaintManager());
    // Stays null for a light grid or another paint manager, and the standard look is then used.
    auto* darkLook = look && look->IsDark() ? look : nullptr;
    for (std::size_t i = 0; i < m_actions.size(); ++i) {
        auto& action = m_actions[i];
        // The place goes by index, so a picture that is skipped leaves a gap and the others don't
        // move.
        CRect rect = GetButtonRect(args->rect, i);
        // A row of grey pictures would only hide the few that can be pressed.
        if (action.picture >= 0 && !action.isEnabled)
            continue;
        DrawButtonFace(dc, rect, darkLook, action.isEnabled);
        if (action.picture < 0) {
            CContextObjHandler font(&dc, metrics->font);
            CColorText color(&dc, GetButtonTextColor(darkLook, action.isEnabled));
            dc.SetBkMode(TRANSPARENT);
            // DT_NOPREFIX shows an "&" in the text as it is instead of underlining the next
            // letter.
            dc.DrawText(action.text, rect, AlignCenter | DT_SINGLELINE | DT_NOPREFIX);
        } else if (auto* image = args->control->GetImageManager()->GetImage(static_cast<UINT>(action.picture)))
            image->Draw(&dc, rect.CenterPoint() - CSize(PictureSize / 2, PictureSize / 2));
    }
}

BOOL CQotRecItemButton::OnClick(XTP_REPORTRECORDITEM_CLICKARGS* args)
{
    auto* action = HitTestButton(args->rect, args->pt);
    // Press and release must fall on the same button, so dragging off it before letting go cancels
    // the click.
    if (!action || !action->isEnabled || action != HitTestButton(args->rect, args->pressed))
        return FALSE;
    QOT_NM_REPORTBUTTON notification { { .row = args->row, .item = this, .column = args->column, .pt = args->pt },
        action->command };
    args->control->NotifyItem(QOT_NM_REPORT_BUTTON, notification);
    return TRUE;
}

void CQotRecItemButton::OnMouseMove(UINT, CPoint point, XTP_REPORTRECORDITEM_CLICKARGS* args)
{
    auto* action = HitTestButton(args->rect, point);
    // Only pictures need a name, as the other buttons show their text. The empty string otherwise
    // clears the tooltip of the button left before.
    bool isNamed = action && action->isEnabled && action->picture >= 0;
    SetTooltip(isNamed ? CTradeFormatUtil::GetProcessString(static_cast<int>(action->command)) : CString());
}
