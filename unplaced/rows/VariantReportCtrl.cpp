/*
 * Shows several cells stacked in one grid cell and makes the row and column large enough for them.
 * The stacked cell keeps its parts in an inner record with a parallel list of heights. Row height,
 * column width and the joined caption all come from the same list of lines, while drawing walks
 * the parts themselves and gives each a band below the last.
 */
#include "unplaced/rows/VariantReportCtrl.h"

#include "libs/orders/OrderUtil.h"

IMPLEMENT_DYNAMIC(CZoltReportRecordItemVariant, CXTPReportRecordItem)
IMPLEMENT_DYNCREATE(CZoltVariantReportCtrl, CQotReportCtrl)

namespace {

// An ordinary cell yields its caption as the only line, so callers need not tell the two kinds
// apart.
std::vector<CString> GetLines(CXTPReportRecordItem& cell)
{
    auto* stack = dynamic_cast<CZoltReportRecordItemVariant*>(&cell);
    std::vector<CString> lines;
    for (int i = 0; stack && stack->GetSubItem(i); ++i)
        lines.push_back(stack->GetSubItem(i)->GetCaption());
    return stack ? lines : std::vector { cell.GetCaption() };
}

class CZoltVariantReportRow : public CXTPReportRow {
public:
    int GetHeight(CDC* dc, int width) override
    {
        constexpr int Leading = 4;
        int height = CXTPReportRow::GetHeight(dc, width);
        for (int i = 0; GetRecord() && i < GetRecord()->GetItemCount(); ++i) {
            auto* stack = dynamic_cast<CZoltReportRecordItemVariant*>(GetRecord()->GetItem(i));
            int needed = 0;
            // Empty lines add no height. The tallest stack in the row decides, and the normal
            // height stays the minimum.
            for (auto& line : stack ? GetLines(*stack) : std::vector<CString>())
                needed += line.IsEmpty() ? 0 : dc->GetTextExtent(line).cy + Leading;
            height = std::max(height, needed);
        }
        return height;
    }
};

}

CXTPReportRecordItem* CZoltReportRecordItemVariant::AddSubItem(CXTPReportRecordItem* item, int height)
{
    // Both lists must grow together, since the height is looked up by the index of the part.
    m_heights.push_back(height);
    return m_stack.AddItem(item);
}

CString CZoltReportRecordItemVariant::GetCaption(CXTPReportColumn*)
{
    CString caption;
    // Empty lines at the start vanish, but later ones keep their break: "", "A", "", "B" gives A,
    // an empty line, then B.
    for (auto& line : GetLines(*this))
        caption += caption.IsEmpty() ? line : "\n" + line;
    return caption;
}

int CZoltReportRecordItemVariant::Compare(CXTPReportColumn* column, CXTPReportRecordItem* other)
{
    // Compares as text, so "10" sorts before "9".
    return GetCaption(column).Compare(other->GetCaption(column));
}

void CZoltReportRecordItemVariant::OnDrawCaption(
    XTP_REPORTRECORDITEM_DRAWARGS* args, XTP_REPORTRECORDITEM_METRICS* metrics)
{
    auto band = *args;
    band.textAlign |= DT_VCENTER | DT_SINGLELINE;
    band.rect.bottom = band.rect.top;
    for (int i = 0; (band.item = GetSubItem(i)); ++i) {
        band.rect.top = band.rect.bottom;
        // A share is taken from the full height, even if other parts have fixed heights: a cell 90
        // high with three parts gives 30 each.
        band.rect.bottom
            += GetSubItemHeight(i) > 0 ? GetSubItemHeight(i) : args->rect.Height() / m_stack.GetItemCount();
        // A fresh copy for each part, so that one part's colours don't carry over to the next.
        auto look = *metrics;
        band.item->GetItemMetrics(&band, &look);
        look.text = band.item->GetCaption(args->column);
        CColorText ink(args->dc, look.foreground);
        args->control->GetPaintManager()->DrawItemCaption(&band, &look);
    }
}

CXTPReportRow* CZoltVariantReportCtrl::CreateRow()
{
    return new CZoltVariantReportRow;
}

void CZoltVariantReportCtrl::CalcMaxItemWidth(CXTPReportColumn* column, CXTPReportRecord* record, int& width)
{
    auto* cell = record && column ? record->GetItem(column) : nullptr;
    if (!cell)
        return;
    CClientDC dc(nullptr);
    // Text must be measured in the grid's own font, not in the default one of the screen.
    CContextObjHandler font(&dc, GetPaintManager()->GetTextFont());
    // The widest single line counts, and the width passed in is never reduced.
    for (auto& line : GetLines(*cell))
        width = std::max<int>(width, dc.GetTextExtent(COrderUtil::ConvertNumber(line)).cx);
}
