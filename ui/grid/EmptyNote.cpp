/*
 * Centres the no-data text in the first row's rectangle; without a font it draws nothing.
 */
#include "ui/grid/EmptyNote.h"

#include "libs/controls/FontRef.h"
#include "libs/text/Texts.h"
#include "ui/grid/GridLook.h"
#include "util/ColorSet.h"

void DrawEmptyNote(CDC& dc, const CColorSet& colors, CFontRef* font, const CRect& firstRow)
{
    if (font)
        DrawGridLabel(&dc, font->GetFont(), colors.GetColor(ColorPlain), GetString(texts::NoData), firstRow, DT_CENTER);
}
