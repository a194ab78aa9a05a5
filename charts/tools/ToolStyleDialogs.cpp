/*
 * Lets the user change a figure's colors or its line width and style in a modal dialog. Each Ask
 * function builds its dialog on the caller's record and passes it to RunToolDialog. The dialog
 * shows the record's values in OnInitDialog and writes the choices back in OnOK, so Cancel leaves
 * the record as it was.
 */
#include "charts/tools/ToolStyleDialogs.h"

#include "charts/tools/ToolRecords.h"
#include "libs/controls/SmallControls.h"
#include "libs/program/Common.h"
#include "libs/program/SingleDBChecker.h"
#include "pages/pane/ToolPaneBase.h"
#include "util/ColorSet.h"

IMPLEMENT_DYNAMIC(CQoColorPicker, CXTColorPicker)

BEGIN_MESSAGE_MAP(CQoColorPicker, CXTColorPicker)
ON_MESSAGE(WM_XT_SHOWCOLORPOPUP, OnShowPopup)
END_MESSAGE_MAP()

namespace {

constexpr UINT LineDialogId = 11065, ColorDialogId = 11066;
constexpr int LinePickerId = 1101, FillPickerId = 1102, FillLabelId = 1152, WidthListId = 1275, StyleListId = 1276;
constexpr int ChoiceCount = 5;

void FillWithNumbers(CComboBox& list, int first, int chosen)
{
    for (int number = first; number < first + ChoiceCount; ++number)
        list.AddString(FormatText("%d", number).c_str());
    // Row 0 stands for `first`. A number outside the list picks the nearest row: 9 in a list from
    // 1 to 5 gives row 4.
    list.SetCurSel(std::clamp(chosen, first, first + ChoiceCount - 1) - first);
}

}

bool RunToolDialog(CToolPaneBase& host, CDialog& dialog)
{
    CSingleDBChecker checker;
    // Set up before the modal loop, during which the host may be destroyed, and read last, once
    // the dialog has closed.
    WindowGuard alive(&host);
    return checker.Check(&host) && qoDoModal(&dialog) == IDOK && alive;
}

bool AskForColors(CToolPaneBase& host, ToolData& record)
{
    // If FillDefaultColors returns false, this copy still has the record's own colors, and they
    // serve as the defaults.
    auto defaults = record;
    FillDefaultColors(host, defaults);
    CToolColorDlg dialog(&host, record, defaults);
    return RunToolDialog(host, dialog);
}

bool AskForLineStyle(CToolPaneBase& host, ToolData& record)
{
    CToolLineDlg dialog(&host, record);
    return RunToolDialog(host, dialog);
}

void CQoColorPicker::Init(COLORREF color, COLORREF defaultColor)
{
    ModifyCPStyle(0, xtColorShowMore);
    SetDefaultColor(defaultColor);
    SetColor(color == ToolData::NoColor ? defaultColor : color);
}

LRESULT CQoColorPicker::OnShowPopup(WPARAM, LPARAM)
{
    std::array<COLORREF, 64> colors {};
    LoadSelectSymbolColorList(colors.data(), static_cast<int>(colors.size()));
    CRect anchor;
    GetWindowRect(anchor);
    anchor.DeflateRect(1, 1);
    auto* popup = new CMyXTColorPopup; // deletes itself
    popup->Create(anchor, this, GetCPStyle(), colors, GetColor(), GetDefaultColor());
    return 0;
}

CToolColorDlg::CToolColorDlg(CWnd* parent, ToolData& record, const ToolData& defaults)
    : CDialog(ColorDialogId, parent)
    , m_record(record)
    , m_defaults(defaults)
{
}

void CToolColorDlg::DoDataExchange(CDataExchange* exchange)
{
    DDX_Control(exchange, LinePickerId, m_line);
    DDX_Control(exchange, FillPickerId, m_fill);
}

BOOL CToolColorDlg::OnInitDialog()
{
    // The base call runs DoDataExchange, which attaches the pickers; they can't be used before it.
    CDialog::OnInitDialog();
    m_line.Init(m_record.LineColor, m_defaults.LineColor);
    // Without a fill, a record that has NoColor shows the face color of a button in the disabled
    // picker.
    m_fill.Init(m_record.FillColor, HasFill() ? m_defaults.FillColor : GetSysColor(COLOR_BTNFACE));
    m_fill.EnableWindow(HasFill());
    GetDlgItem(FillLabelId)->EnableWindow(HasFill());
    return TRUE;
}

void CToolColorDlg::OnOK()
{
    m_record.LineColor = m_line.GetColor();
    // Without a fill the picker's color is just for show and must not get into the record.
    if (HasFill())
        m_record.FillColor = m_fill.GetColor();
    CDialog::OnOK();
}

CToolLineDlg::CToolLineDlg(CWnd* parent, ToolData& record)
    : CDialog(LineDialogId, parent)
    , m_record(record)
{
}

void CToolLineDlg::DoDataExchange(CDataExchange* exchange)
{
    DDX_Control(exchange, WidthListId, m_width);
    DDX_Control(exchange, StyleListId, m_style);
}

BOOL CToolLineDlg::OnInitDialog()
{
    CDialog::OnInitDialog();
    FillWithNumbers(m_width, 1, m_record.PenWidth);
    FillWithNumbers(m_style, 0, m_record.PenStyle);
    return TRUE;
}

void CToolLineDlg::OnOK()
{
    // Widths count from 1 and styles from 0, as the lists were filled.
    m_record.PenWidth = m_width.GetCurSel() + 1;
    m_record.PenStyle = m_style.GetCurSel();
    CDialog::OnOK();
}
