/*
 * Edits the order options of a settings object owned by the caller. The form fills the controls
 * from it at the start and reads them back at OK. The dialog only keeps a reference, so the
 * settings must outlive it.
 */
#include "unplaced/QTSetDlg4.h"

#include "util/Fitting.h"

BEGIN_MESSAGE_MAP(CQTSetDlg4, CDialog)
ON_WM_PAINT()
ON_BN_CLICKED(OrderOptionsForm::LaysOrders, OnSpreadBox)
END_MESSAGE_MAP()

namespace {

constexpr UINT DialogId = 11054;
constexpr int FirstSeparator = 1151, LastSeparator = 1154, LadderKeySeparatorMargin = 7;

}

CQTSetDlg4::CQTSetDlg4(CWnd* parent, CQTModeData4& settings)
    : CDialog(DialogId, parent)
    , m_settings(settings)
{
}

BOOL CQTSetDlg4::OnInitDialog()
{
    CDialog::OnInitDialog();
    // Only after the base class, whose initialization completes the dialog's controls.
    m_form.Show(m_settings);
    return TRUE;
}

void CQTSetDlg4::OnPaint()
{
    CPaintDC dc(this);
    for (int control = FirstSeparator; control <= LastSeparator; ++control)
        DrawGroupSeparator(&dc, this, control, LadderKeySeparatorMargin);
}

void CQTSetDlg4::OnOK()
{
    // A refused entry ends here: nothing is saved and the dialog stays open.
    if (auto refusal = m_form.Read(m_settings, false))
        return m_form.Refuse(*refusal);
    m_form.LogConfirmation();
    m_settings.SaveToRegistry();
    CDialog::OnOK();
}
