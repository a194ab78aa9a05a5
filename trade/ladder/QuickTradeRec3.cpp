/*
 * Draws the rows of the ladder. Show copies a cell's state into its item, and the grid later asks
 * for it through GetItemMetrics and Draw. The row supplies defaults that each item may override.
 */
#include "trade/ladder/QuickTradeRec3.h"

#include "libs/orders/TradeColor.h"
#include "libs/tradegrid/ActionCells.h"
#include "libs/tradegrid/QotReportCtrl.h"
#include "platform/win/theme.h"

IMPLEMENT_DYNCREATE(CQTReportItemText, CQotBaseRecItemText)
IMPLEMENT_DYNCREATE(CQuickTradeRec3, CStockTradeRec)

namespace {

constexpr COLORREF SelectedRow = RGB(196, 223, 155), Grey = RGB(128, 128, 128);

}

void CQTReportItemText::Show(const LadderCell& cell, bool isHovered, bool isFlashing)
{
    SetValue(cell.text + cell.mark);
    m_brief = cell.brief;
    SetBackgroundColor(isFlashing ? theme::Accent : cell.background);
    SetTextColor(isFlashing ? theme::SelectionText : cell.color);
    SetBold(cell.isCurrent);
    m_isHovered = isHovered;
    // A flash must be visible, so it suspends the cell's wish to keep its ground.
    m_keepsGround = cell.keepsGround && !isFlashing;
}

void CQTReportItemText::GetItemMetrics(XTP_REPORTRECORDITEM_DRAWARGS* args, XTP_REPORTRECORDITEM_METRICS* metrics)
{
    CQotBaseRecItemText::GetItemMetrics(args, metrics);
    metrics->keepsGround = m_keepsGround;
    if (m_brief.IsEmpty())
        return;
    constexpr int Margins = 8;
    CContextObjHandler font(args->dc, metrics->font);
    // Needs the text and font the base class has just set. In a cell of 60 pixels a text of 52
    // still fits, while one of 53 gives way to the brief form.
    if (args->dc->GetTextExtent(metrics->text).cx > args->rect.Width() - Margins)
        metrics->text = m_brief;
}

int CQTReportItemText::Draw(XTP_REPORTRECORDITEM_DRAWARGS* args)
{
    if (!args->dc->RectVisible(args->rect))
        return 0;
    CQotBaseRecItemText::Draw(args);
    // Drawn after the base class, which would otherwise paint over the frame.
    if (m_isHovered)
        args->dc->Draw3dRect(args->rect, theme::Accent, theme::Accent);
    return 0;
}

CQuickTradeRec3::CQuickTradeRec3()
{
    // Items are added in column order, so an item's index is its LadderColumn.
    for (int column = 0; column < LadderColumnCount; ++column) {
        if (IsDeleteColumn(column))
            AddItem(new CQotRecItemButton({ { RowDelete, PictureDelete } }));
        else
            AddItem(new CQTReportItemText);
    }
}

void CQuickTradeRec3::GetItemMetrics(XTP_REPORTRECORDITEM_DRAWARGS* args, XTP_REPORTRECORDITEM_METRICS* metrics)
{
    // Set before the item is asked, so that the item's own background can replace it.
    metrics->background = GetColor(QotColorQuickTradeRow);
    args->item->GetItemMetrics(args, metrics);
    if (auto* look = args->control->GetPaintManager()) {
        // Taken after the item has chosen its color, so text in a selected row keeps it. The paint
        // manager belongs to the control, not the cell, hence the renewal for each one.
        look->m_highlightTextColor = metrics->foreground;
        look->m_highlightColor = SelectedRow;
        look->m_greyColor = Grey;
    }
}
