/*
 * Two small dialogs for a figure's colors and its line, with the functions that open them. Both
 * edit the caller's record through a reference, so it has to outlive the dialog.
 */
#pragma once

#include "libs/controls/ComboBoxes.h"
#include "pages/pane/ToolData.h"
#include "platform/dlg/dialog.h"
#include "platform/toolkit/dialogs/ColorPicker.h"

class CToolPaneBase;

// True: the user has said OK, and the chart is still there.
bool RunToolDialog(CToolPaneBase& host, CDialog& dialog);
// A false result doesn't prove that the record is unchanged: OK may have written to it before the
// chart went away.
bool AskForColors(CToolPaneBase& host, ToolData& record);
bool AskForLineStyle(CToolPaneBase& host, ToolData& record);

// A color button that offers the program's own colors.
class CQoColorPicker : public CXTColorPicker {
public:
    DECLARE_DYNAMIC(CQoColorPicker)

    void Init(COLORREF color, COLORREF defaultColor);

private:
    LRESULT OnShowPopup(WPARAM, LPARAM);

    DECLARE_MESSAGE_MAP()
};

class CToolColorDlg : public CDialog {
public:
    CToolColorDlg(CWnd* parent, ToolData& record, const ToolData& defaults);

private:
    void DoDataExchange(CDataExchange* exchange) override;
    BOOL OnInitDialog() override;
    void OnOK() override;
    // Goes by the defaults, not by the record: FillDefaultColors gives NoColor to kinds without a
    // fill color.
    bool HasFill() const { return m_defaults.FillColor != ToolData::NoColor; }

    ToolData& m_record;
    ToolData m_defaults;
    CQoColorPicker m_line;
    CQoColorPicker m_fill;
};

class CToolLineDlg : public CDialog {
public:
    CToolLineDlg(CWnd* parent, ToolData& record);

private:
    void DoDataExchange(CDataExchange* exchange) override;
    BOOL OnInitDialog() override;
    void OnOK() override;

    ToolData& m_record;
    CQoLineWidthComboBox m_width;
    CQoLineStyleComboBox m_style;
};
