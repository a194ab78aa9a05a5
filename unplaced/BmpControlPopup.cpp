/*
 * Sizes and draws a toolbar pop-up by its picture, and leaves both to the base class while there
 * is none.
 */
#include "unplaced/BmpControlPopup.h"

#include "libs/controls/Pictures.h"
#include "platform/toolkit/core/PaintManager.h"

IMPLEMENT_DYNCREATE(CBmpControlPopup, CXTPControlPopup)

namespace {

constexpr int FaceMargin = 2;

}

CSize CBmpControlPopup::GetSize(CDC* dc)
{
    return m_face ? m_face.Size() + CSize(2 * FaceMargin, 2 * FaceMargin) : CXTPControlPopup::GetSize(dc);
}

void CBmpControlPopup::Draw(CDC* dc)
{
    if (!m_face) {
        CXTPControlPopup::Draw(dc);
        return;
    }
    GetPaintManager()->DrawControlEntry(dc, this);
    // Left-aligned and centered vertically: half the picture's height above the middle of the
    // control.
    PaintPicture(*dc, { GetRect().left + FaceMargin, GetRect().CenterPoint().y - m_face.Size().cy / 2 }, m_face);
}
