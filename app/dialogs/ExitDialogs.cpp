#include "app/dialogs/ExitDialogs.h"

#include "platform/ctl/button.h"
#include "util/DialogParts.h"

namespace {

constexpr UINT ChoiceTemplate = 228;
constexpr UINT ConfirmTemplate = 229;

enum : int { Body = 235, Question = 651, ThisFrameRadio = 1178, WholeProgramRadio = 1179 };

}

CExitConfirmDlg::CExitConfirmDlg(CWnd* parent, int width, int height)
    : CXTResizeDialog(ConfirmTemplate, parent)
    , m_size(width, height)
{
}

BOOL CExitConfirmDlg::OnInitDialog()
{
    CXTResizeDialog::OnInitDialog();
    if (!m_body.Create(nullptr, "", WS_CHILD | WS_VISIBLE | WS_CLIPCHILDREN, TakeControlPlace(*this, Body), this, Body))
        return TRUE;
    SetResize(Body, { 0, 0 }, { 1, 1 });
    for (int control : std::initializer_list<int> { Question, IDOK, IDCANCEL })
        SetResize(control, { 1, 1 }, { 1, 1 });
    if (!m_caption.IsEmpty())
        SetWindowText(m_caption);
    if (m_size.cx && m_size.cy)
        SetWindowPos(nullptr, 0, 0, m_size.cx, m_size.cy, SWP_NOMOVE | SWP_NOZORDER);

    constexpr int LargerByPixels = 3;
    LOGFONT font;
    GetFont()->GetLogFont(&font);
    font.lfHeight += font.lfHeight < 0 ? -LargerByPixels : LargerByPixels;
    m_questionFont.CreateFontIndirect(font);
    GetDlgItem(Question)->SetFont(&m_questionFont);
    CenterWindow();
    if (m_address.IsEmpty())
        m_body.SetHtmlText(m_html);
    else
        m_body.SetHtmlUrl(m_address);
    return TRUE;
}

CAppExistDlg::CAppExistDlg(CWnd* parent)
    : CDialog(ChoiceTemplate, parent)
{
}

BOOL CAppExistDlg::OnInitDialog()
{
    CDialog::OnInitDialog();
    CheckDlgButton(m_choice == ThisFrame ? ThisFrameRadio : WholeProgramRadio, BST_CHECKED);
    return TRUE;
}

void CAppExistDlg::OnOK()
{
    m_choice = IsDlgButtonChecked(WholeProgramRadio) ? WholeProgram : ThisFrame;
    CDialog::OnOK();
}
