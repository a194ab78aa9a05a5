/*
 * Downloads the companion's installer, checks it and runs it, with the progress shown in the
 * dialog. OnStart fetches the signature file first, FetchPackage then the installer, and Install
 * hands it over once the notice of completion has come. The setup status in the ini file decides
 * whether a start or a cancel is still allowed, so each way out of a download has to set it.
 */
#include "host/companion/UserWVUSDlg.h"

#include "host/companion/CompanionProgram.h"
#include "host/companion/SetupStatus.h"
#include "libs/orders/ActReportConfig.h"
#include "libs/orders/DealMgr.h"
#include "libs/program/Common.h"
#include "libs/program/Unasked.h"
#include "libs/text/Texts.h"
#include "platform/file/path.h"
#include "platform/sec/trust.h"
#include "shell/IFrameMgr.h"

namespace {

constexpr UINT WM_INSTALLED = WM_USER + 0x22b;
constexpr int RateLimit = 102400;
enum Control : int { InstallingLabel = 6645, Percentage = 6653, Progress = 6656, CancelButton = 6658 };
enum : UINT {
    AskCancelText = 64629,
    SettingUpText = 64630,
    NoAddressText = 64631,
};

CString GetInstallerAddress()
{
    // Stays empty if the active service has no configuration or no address in it; OnStart then
    // gives up with a message.
    CString address;
    if (auto* config = GetActReportConfig(DealMgr()->GetActServiceTSID()))
        config->GetExtraConfigValue(CActReportConfig::WVUSDownload, address);
    return address;
}

// The server's text names no other folder.
CString GetTarget(const CString& address)
{
    // The query is cut off before the file name is taken: "get/Setup.exe?v=2" becomes
    // "___Setup.exe" in the Download folder.
    auto name = GetFileName(address.SpanExcluding("?"));
    return GetProgramFolder() + "\\Download\\___" + (name.IsEmpty() ? CString("QoSetup.exe") : name);
}

}

BEGIN_MESSAGE_MAP(CUserWVUSDlg, CDialog)
ON_COMMAND(Start, OnStart)
ON_COMMAND(CancelButton, OnCancelDownload)
ON_MESSAGE(WM_DOWNLOAD, OnDownloadNotify)
ON_MESSAGE(WM_INSTALLED, OnInstalled)
ON_WM_DESTROY()
END_MESSAGE_MAP()

BOOL CUserWVUSDlg::OnInitDialog()
{
    CDialog::OnInitDialog();
    m_progress.SubclassDlgItem(Progress, this);
    // FALSE tells Windows not to set the focus to the first control.
    return FALSE;
}

void CUserWVUSDlg::OnDestroy()
{
    // If the window goes during a download, the status must not stay at Download, or the next
    // OnStart would return without doing anything. The base class comes last, as StopDownload
    // still needs the button.
    if (m_download.IsRunning())
        StopDownload();
    CDialog::OnDestroy();
}

void CUserWVUSDlg::OnCancel()
{
    // While a download runs, closing the dialog means cancelling it, and the user is asked first.
    if (m_download.IsRunning())
        OnCancelDownload();
    else
        CDialog::OnCancel();
}

// The user may begin it again.
void CUserWVUSDlg::StopDownload()
{
    m_download.Stop();
    WriteSetupProgress(SetupProgress::NoFile);
    GetDlgItem(CancelButton)->EnableWindow(FALSE);
}

void CUserWVUSDlg::Leave(UINT textId)
{
    // The close is posted, so the calling handler can finish first. The message belongs to the
    // parent because this dialog may close while it is still open.
    PostMessage(WM_COMMAND, IDCANCEL);
    qoShowMessage(GetParent(), textId, MB_OK | MB_ICONWARNING);
}

// ---- The download -------------------------------------------------------------------------------------------------

void CUserWVUSDlg::OnStart()
{
    auto progress = ReadSetupProgress();
    if (progress == SetupProgress::Download)
        return;
    if (progress == SetupProgress::Setup)
        return Leave(SettingUpText);
    GetDlgItem(InstallingLabel)->ShowWindow(SW_HIDE);
    m_address = GetInstallerAddress();
    m_file = GetTarget(m_address);
    if (m_address.IsEmpty()) {
        WriteSetupProgress(SetupProgress::NoFile);
        return Leave(NoAddressText);
    }
    if (!CreateFolder(GetFolderOf(m_file))) {
        WriteSetupProgress(SetupProgress::NoFile);
        qoShowMessageStr(this, GetString(texts::NoDownloadFolder) + "\n" + m_file, MB_OK | MB_ICONWARNING);
        return;
    }
    GetDlgItem(CancelButton)->EnableWindow();
    // Removes what an earlier try has left, so that the check before the setup can't meet an old
    // installer or signature.
    for (auto& old : { m_file, GetPartFile(m_file), GetSignatureFile(m_file) })
        DeleteFile(old);
    WriteSetupProgress(SetupProgress::Download);
    // Both downloads send the same notices, and this flag tells them apart. It must be set before
    // the start.
    m_isFetchingSignature = true;
    m_download.SetNotifyWnd(m_hWnd);
    m_download.SetRateLimit(RateLimit);
    m_download.SetJob(GetSignatureFile(m_address), GetSignatureFile(m_file));
    m_download.Start();
}

void CUserWVUSDlg::FetchPackage()
{
    // The same download object is used again, so the finished job is stopped before the next one
    // is set.
    m_download.Stop();
    m_isFetchingSignature = false;
    m_download.SetJob(m_address, m_file);
    m_download.Start();
}

void CUserWVUSDlg::OnCancelDownload()
{
    // The question lets messages through, so the download can complete and the setup begin while
    // it is open. The status is therefore read after the answer. No is the default button.
    if (qoShowMessage(this, AskCancelText, MB_YESNO | MB_ICONQUESTION | MB_DEFBUTTON2) != IDYES
        || ReadSetupProgress() != SetupProgress::Download) // it has ended meanwhile
        return;
    StopDownload();
    CDialog::OnCancel();
}

LRESULT CUserWVUSDlg::OnDownloadNotify(WPARAM notice, LPARAM value)
{
    if (notice == DownloadFailed) {
        auto failure = m_download.Explain(GetString(texts::FileNotDownloaded));
        StopDownload();
        ShowUnasked(this, failure, MB_OK | MB_ICONWARNING);
    } else if (m_isFetchingSignature) {
        // Size and progress of the signature are ignored, so the bar shows the installer alone.
        if (notice == DownloadComplete)
            FetchPackage();
    } else if (notice == DownloadTotal) {
        m_totalBytes = static_cast<DWORD>(value);
        m_progress.SetRange(0, static_cast<int>(m_totalBytes));
        m_progress.SetPos(0);
    } else if (notice == DownloadProgress) {
        // The lower bound of 1 avoids a division by zero while the size is unknown. With 512 of
        // 2048 bytes the text is 25.00%.
        SetDlgItemText(Percentage,
            CString(FormatText("%.2f%%", static_cast<double>(value) * 100 / std::max<DWORD>(m_totalBytes, 1))));
        m_progress.SetPos(static_cast<int>(value));
    } else if (notice == DownloadComplete)
        Install();
    return 0;
}

// ---- The installer ------------------------------------------------------------------------------------------------

void CUserWVUSDlg::Install()
{
    m_download.Stop();
    // From here on there is no download to cancel.
    GetDlgItem(CancelButton)->EnableWindow(FALSE);
    // A rejected installer sets the status back to NoFile, so the user can start again.
    if (!CompanionProgram::MayInstall(m_file)) {
        WriteSetupProgress(SetupProgress::NoFile);
        CString text;
        text.Format(texts::BadInstaller, CString(ToNativePath(m_file)));
        ShowUnasked(this, text, MB_OK | MB_ICONWARNING);
        return;
    }
    GetDlgItem(InstallingLabel)->ShowWindow(SW_SHOW);
    CompanionProgram::Install(m_file, m_hWnd, WM_INSTALLED);
}

LRESULT CUserWVUSDlg::OnInstalled(WPARAM, LPARAM)
{
    // Posted, so the dialog closes only after this handler has returned and m_companion can still
    // be used below.
    PostMessage(WM_COMMAND, IDCANCEL);
    // End alone only says that the installer has run. The page is opened if the program can be
    // found as well.
    if (ReadSetupProgress() == SetupProgress::End && !CompanionProgram::GetPath().IsEmpty())
        m_companion.OpenPage("01");
    return 1;
}
