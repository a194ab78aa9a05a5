#include "ui/grid/EmptyNote.h"

#include "platform/win/theme.h"
#include "util/ColorSet.h"

void DrawEmptyNote(CDC& dc, const CColorSet& colors, CRect firstRow)
{
    constexpr UINT NoDataText = 45700;
    CContextObjHandler<CFont> font(&dc, &theme::GetDefaultFont());
    CColorText color(&dc, colors.GetColor(ColorPlain));
    dc.SetBkMode(TRANSPARENT);
    dc.DrawText(GetString(NoDataText), firstRow, DT_CENTER | DT_VCENTER | DT_SINGLELINE | DT_NOPREFIX);
}
