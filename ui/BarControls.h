#pragma once

#include "platform/ctl/tooltip.h"
#include "platform/toolkit/barcontrols/ControlComboBox.h"
#include "platform/toolkit/bars/ControlCustom.h"

// Plain buttons that vanish while their bar stands upright.
class CQOControlButton : public CXTPControlButton {
public:
    DECLARE_DYNCREATE(CQOControlButton)

    void OnCalcDynamicSize(DWORD mode) override;
};

using CQOControlStatic = CXTPControlStatic; // which vanishes there by itself

// A box whose list stays usable while a modal dialog runs.
class CQOControlComboBox : public CXTPControlComboBox {
public:
    DECLARE_DYNCREATE(CQOControlComboBox)

    void OnAdded() override;
};

// Shows the whole text of a row that is cut.
class CQOControlTipComboBoxList : public CXTPControlComboBoxList {
public:
    DECLARE_DYNCREATE(CQOControlTipComboBoxList)

    void SetTrackingMode(BOOL on) override;

protected:
    void OnMouseMove(UINT flags, CPoint point);
    void OnMouseLeave() { HideTip(); }
    DECLARE_MESSAGE_MAP()

private:
    void ShowTip(const CString& text, CPoint screen);
    void HideTip();

    CToolTipCtrl m_tip;
};

class CQOControlTipComboBox : public CQOControlComboBox {
public:
    DECLARE_DYNCREATE(CQOControlTipComboBox)

    CQOControlTipComboBox() { SetList(new CQOControlTipComboBoxList); }
};

// Stands for a button of the caption that a full screen lacks.
class CFullScreenButton : public CXTPControlButton {
public:
    DECLARE_DYNCREATE(CFullScreenButton)

    enum Command : UINT { Minimize = 6445, Restore = 6446, Close = 6447 };

    CFullScreenButton() { SetFlags(xtpControlManualUpdate | xtpControlRightAlign); }

    void SetBeginGroup(BOOL) override { }
    CSize GetSize(CDC*) override;
    void Draw(CDC* dc) override;
};

// Hosts a window that wants to hear when the bar selects or clicks its place.
class CXTPControlCustomMsgDelayButton : public CXTPControlCustom {
public:
    DECLARE_DYNCREATE(CXTPControlCustomMsgDelayButton)

    using CXTPControlCustom::CXTPControlCustom;

    void OnClick(BOOL, CPoint) override;
    BOOL OnSetSelected(int selected) override;
};

// As wide as the longest text. With `minimum` at least that wide.
void FitDropDownWidth(CXTPControlComboBox* box, int minimum = 0, bool setsControlWidth = true);
void SetFixedRowList(CXTPControlComboBox* box, int rows); // 13 to 16; any other number changes nothing
// The user's face, in the size for this screen: for bars and menus, and a larger one for fields, lists and tips.
bool CreateCommandBarRegularFont(CFont* font);
bool CreateCommandBarIconFont(CFont* font);
void ApplyCommandBarFonts(); // both, to all bars
