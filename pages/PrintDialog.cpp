/*
 * Extends the print dialog with two radio buttons for portrait and landscape, whose choice goes
 * into the printer settings on OK. The callers' permissions and the chosen range decide which
 * buttons are enabled.
 */
#include "pages/PrintDialog.h"

IMPLEMENT_DYNAMIC(CQOPrintDialog, CPrintDialog)

namespace {

constexpr UINT OrientationTemplate = 8433;

enum : int {
    AllRange = 1056,
    SelectionRange = 1057,
    PagesRange = 1058,
    Portrait = 8431,
    Landscape = 8432,
};

}

BEGIN_MESSAGE_MAP(CQOPrintDialog, CPrintDialog)
ON_COMMAND_RANGE(AllRange, PagesRange, OnRange)
END_MESSAGE_MAP()

CQOPrintDialog::CQOPrintDialog(CWnd* parent)
    : CPrintDialog(FALSE, PD_HIDEPRINTTOFILE | PD_USEDEVMODECOPIES | PD_ENABLEPRINTTEMPLATE, parent)
{
    m_pd.lpPrintTemplateName = OrientationTemplate;
}

PrintMode CQOPrintDialog::GetPrintMode() const
{
    // The three ranges exclude one another, so what is neither pages nor selection is the whole.
    return PrintRange() ? PrintSomePages : PrintSelection() ? PrintActivePart : PrintWhole;
}

BOOL CQOPrintDialog::OnInitDialog()
{
    auto result = CPrintDialog::OnInitDialog();
    CheckRadioButton(Portrait, Landscape, m_printer.isLandscape ? Landscape : Portrait);
    GetDlgItem(AllRange)->EnableWindow(m_allowsAll);
    // Called by hand, since no click has yet set the orientation buttons to match the initial
    // range.
    OnRange(PrintSelection() ? SelectionRange : AllRange);
    return result;
}

void CQOPrintDialog::OnRange(UINT id)
{
    for (int button : { Portrait, Landscape })
        GetDlgItem(button)->EnableWindow(id != SelectionRange || m_allowsOrientationWithSelection);
}

void CQOPrintDialog::OnOK()
{
    // Stored before the base class ends the dialog.
    m_printer.isLandscape = IsDlgButtonChecked(Landscape) != 0;
    CPrintDialog::OnOK();
}
