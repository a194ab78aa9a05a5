#pragma once

#include "platform/gdi/imagelist.h"
#include "platform/toolkit/dialogs/Button.h"

// A picture to choose: the owner checks the chosen one of a row.
class CQOModeIcon : public CXTButton {
public:
    DECLARE_DYNCREATE(CQOModeIcon)

    // The list outlives the button.
    void SetImage(CImageList* images, int index, CSize size);
    void SetCheck(int check) { SetChecked(check != 0); }
    int GetCheck() const { return GetChecked(); }
    void SetTipText(const char* text);

    void DrawItem(DRAWITEMSTRUCT* draw) override;
    INT_PTR OnToolHitTest(CPoint point, TOOLINFO* info) const override;

private:
    CImageList* m_images = nullptr;
    int m_index = 0;
    CSize m_size;
    CString m_tip;
};
