#include "ui/grid/EmptyNote.h"

#include "libs/text/Texts.h"
#include "platform/win/theme.h"
#include "util/ColorSet.h"

void DrawEmptyNote(CDC& dc, const CColorSet& colors, CRect firstRow)
{
    CContextObjHandler<CFont> font(&dc, &theme::GetDefaultFont());
    CColorText color(&dc, colors.GetColor(ColorPlain));
    dc.SetBkMode(TRANSPARENT);
    dc.DrawText(GetString(texts::NoData), firstRow, DT_CENTER | DT_VCENTER | DT_SINGLELINE | DT_NOPREFIX);
}
