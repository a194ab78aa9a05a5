#include "web/DLProgressDlg.h"

#include "libs/program/Common.h"
#include "libs/text/Texts.h"
#include "platform/ctl/progress.h"
#include "platform/file/path.h"
#include "platform/sec/trust.h"
#include "platform/sys/process.h"
#include "platform/win/thread.h"
#include "shell/AppValues.h"
#include "util/Installer.h"
#include "web/WebAddress.h"

namespace {

constexpr UINT ProgressTemplateId = 362;
constexpr int StatusLine = 1151, ProgressBar = 1295;
constexpr UINT FetchedText = 36074, UnsignedText = 46900, InstallFailedText = 46951;

}

BEGIN_MESSAGE_MAP(CDLProgressDlg, CDialog)
ON_MESSAGE(WM_DOWNLOAD, OnDownload)
END_MESSAGE_MAP()

CDLProgressDlg::CDLProgressDlg(CWnd* parent)
    : CDialog(ProgressTemplateId, parent)
{
}

void CDLProgressDlg::SetJob(const CString& address, const CString& file)
{
    m_address = address;
    m_file = file;
    m_stage = Stage::Installer;
}

bool CDLProgressDlg::DownloadToTemp(CWnd* parent, const CString& address)
{
    auto name = GetLastSegment(address);
    std::string folder = (GetTempFolder() + "/component-XXXXXX").Std();
    if (name.IsEmpty() || name[0] == '.' || name.Find('\\') >= 0 || !mkdtemp(folder.data()))
        return false;
    CDLProgressDlg dialog(parent);
    dialog.SetJob(address, CString(folder) + "/" + name);
    bool isInstalled = qoDoModal(&dialog) == IDOK;
    DeleteFolder(folder);
    return isInstalled;
}

BOOL CDLProgressDlg::OnInitDialog()
{
    CDialog::OnInitDialog();
    Fetch(m_address, m_file);
    return TRUE;
}

void CDLProgressDlg::Fetch(const CString& address, const CString& file)
{
    m_download.Stop();
    m_download.SetProgressWnd(m_hWnd);
    if (!m_download.SetJob(address, file) || !m_download.Start())
        PostMessage(WM_DOWNLOAD, DownloadFailed);
}

LRESULT CDLProgressDlg::OnDownload(WPARAM notice, LPARAM value)
{
    if (notice == DownloadComplete || (notice == DownloadFailed && m_stage == Stage::Signature))
        OnFetched();
    else if (notice == DownloadFailed) {
        SetDlgItemText(StatusLine, GetString(texts::DownloadFailed));
        PostMessage(WM_COMMAND, IDCANCEL);
    } else if (m_stage == Stage::Installer && notice == DownloadTotal) {
        m_totalBytes = value;
        ShowProgress(0);
    } else if (m_stage == Stage::Installer && notice == DownloadProgress)
        ShowProgress(value);
    return 0;
}

void CDLProgressDlg::ShowProgress(long long bytes)
{
    int percent = m_totalBytes > 0 ? static_cast<int>(std::min(bytes, m_totalBytes) * 100 / m_totalBytes) : 0;
    static_cast<CProgressCtrl*>(GetDlgItem(ProgressBar))->SetPos(percent);
    CString label;
    GetDlgItemText(StatusLine, label);
    SetDlgItemText(StatusLine, CString(FormatText("%s: %d%%", label.SpanExcluding(":"), percent)));
}

void CDLProgressDlg::OnFetched()
{
    if (m_stage == Stage::Installer) {
        m_stage = Stage::Signature;
        auto path = m_address.SpanExcluding("?");
        return Fetch(GetSignatureFile(path) + m_address.Mid(path.GetLength()), GetSignatureFile(m_file));
    }
    m_stage = Stage::Ready;
    SetDlgItemText(StatusLine, GetString(FetchedText));
    GetDlgItem(IDCANCEL)->EnableWindow(FALSE);
    PostMessage(WM_COMMAND, IDOK);
}

void CDLProgressDlg::OnOK()
{
    if (m_stage != Stage::Ready)
        return;
    m_stage = Stage::Installing;
    EndDialog(Install() ? IDOK : IDCANCEL);
}

void CDLProgressDlg::OnCancel()
{
    if (m_stage == Stage::Installing)
        return;
    m_download.Stop();
    CDialog::OnCancel();
}

bool CDLProgressDlg::Install()
{
    auto release = ReadTrustedInstaller(m_file);
    if (!release) {
        ShowMessageBoxById(this, UnsignedText);
        return false;
    }
    auto process = StartInstaller(
        m_file, m_file.Find("Silverlight") < 0 ? release->arguments : SplitArguments("/q /doNotRequireDRMPrompt"));
    if (!process)
        return false;
    bool hasEnded = WaitWithMessages(process, INFINITE) == WAIT_OBJECT_0; // else the program itself ends
    DWORD code = 0;
    bool isInstalled = hasEnded && GetExitCodeProcess(process, &code) && code == 0;
    CloseHandle(process);
    if (isInstalled)
        RememberComponent(*release);
    else if (hasEnded)
        ShowMessageBoxById(this, InstallFailedText);
    return isInstalled;
}
