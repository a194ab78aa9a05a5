#include "app/dialogs/AboutDlg.h"

#include "libs/text/Texts.h"
#include "shell/AppValues.h"
#include "util/DialogParts.h"

namespace {

constexpr UINT AboutTemplate = 357;
constexpr UINT AgreementTemplate = 399;
constexpr UINT AgreementText = 43786;

enum : int { AboutBody = 1121, NameLine = 1151, VersionLine = 1152, LegalLine = 1153 };

// The window's text is the format.
template <class... Texts> void FillIn(CWnd& window, const Texts&... texts)
{
    CString format;
    window.GetWindowText(format);
    window.SetWindowText(CString(FormatText(format, texts...)));
}

}

CVersionTextDlg::CVersionTextDlg(UINT templateId, UINT textId, CWnd* parent)
    : CDialog(templateId, parent)
    , m_textId(textId)
{
}

BOOL CVersionTextDlg::OnInitDialog()
{
    CDialog::OnInitDialog();
    auto& identity = AppValues().Identity();
    FillIn(*this, GetString(ProgramTitleText));
    FillIn(*GetDlgItem(NameLine), identity.company, identity.name);
    FillIn(*GetDlgItem(VersionLine), identity.shortVersion, identity.language);
    FillIn(*GetDlgItem(LegalLine), identity.legal, identity.company);
    SetDlgItemText(AboutBody, GetString(m_textId));
    GotoDlgCtrl(GetDlgItem(IDOK)); // the text would be selected
    return FALSE;
}

CAboutDlg::CAboutDlg(CWnd* parent)
    : CVersionTextDlg(AboutTemplate, texts::Disclaimer, parent)
{
}

CAgreementDlg::CAgreementDlg(CWnd* parent)
    : CVersionTextDlg(AgreementTemplate, AgreementText, parent)
{
}
