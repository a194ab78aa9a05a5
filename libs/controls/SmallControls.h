#pragma once

#include "platform/ctl/edit.h"
#include "platform/toolkit/dialogs/Button.h"
#include "platform/toolkit/dialogs/ColorPicker.h"

// A small button for a corner; variant 0 closes.
class CVariantButton : public CXTButton {
public:
    DECLARE_DYNCREATE(CVariantButton)

    explicit CVariantButton(int variant = 0)
        : m_variant(variant)
    {
    }
    void DrawItem(DRAWITEMSTRUCT* draw) override;

private:
    int m_variant;
};

// Selects its text when it gets the focus.
class CFocusEdit : public CEdit {
public:
    DECLARE_DYNCREATE(CFocusEdit)

protected:
    void OnSetFocus(CWnd* old);
    void OnLButtonUp(UINT flags, CPoint point);
    DECLARE_MESSAGE_MAP()

private:
    bool m_selectsOnRelease = false;
};

// Colors to choose from; it deletes itself.
class CMyXTColorPopup : public CXTColorPopup {
public:
    DECLARE_DYNCREATE(CMyXTColorPopup)

    using CXTColorPopup::CXTColorPopup;
};
