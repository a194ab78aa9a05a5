#include "app/dialogs/UserVerDlg.h"

#include "app/frame/AppMenu.h"
#include "app/frame/manager/FirmPrograms.h"
#include "libs/program/Common.h"
#include "libs/program/Unasked.h"
#include "libs/text/Texts.h"
#include "platform/file/path.h"
#include "platform/sec/trust.h"
#include "platform/text/time.h"
#include "services/MgrQos.h"
#include "services/QocMgr.h"
#include "util/ProgramLog.h"

IMPLEMENT_DYNAMIC(CUserVerForceDlg, CDialog)

namespace {

constexpr UINT UpgradePageTemplate = 377;
constexpr UINT ForceTemplate = 385;
constexpr COLORREF MessageColor = RGB(255, 0, 0);

enum : int {
    Message = 651,
    ListLabel = 6644,
    List = 6646,
    FileLabel = 6647,
    File = 6648,
    VersionLabel = 6649,
    Version = 6650,
    Modified = 6651,
    ProgressLabel = 6652,
    Percentage = 6653,
    Received = 6654,
    Total = 6655,
    Progress = 6656,
    CancelButton = 6658,
};

enum : UINT {
    NoUpdateText = 37034,
    InstallNowText = 37042,
    InstallText = 37107,
};

enum { UpgradeNameColumn, VersionColumn, AddressColumn };
constexpr UINT UpgradeColumnTitles[] = { 37108, 37105, 37109 };

// "yyyymmddhhmmss"
CString FormatModified(const CString& text)
{
    int year = 0, month = 0, day = 0, hour = 0, minute = 0, second = 0;
    if (std::sscanf(text, "%4d%2d%2d%2d%2d%2d", &year, &month, &day, &hour, &minute, &second) != 6)
        return {};
    return FormatText("%04d/%02d/%02d %02d:%02d:%02d", year, month, day, hour, minute, second);
}

}

BEGIN_MESSAGE_MAP(CUserVerDlg, CUserForm)
ON_BN_CLICKED(CheckCommand, OnCheck)
ON_BN_CLICKED(DownloadCommand, OnDownload)
ON_BN_CLICKED(CancelButton, EndDownload)
ON_NOTIFY(LVN_ITEMCHANGED, List, OnSelectionChanged)
ON_MESSAGE(WM_DOWNLOAD, OnDownloadNotify)
ON_WM_DESTROY()
END_MESSAGE_MAP()

CUserVerDlg::CUserVerDlg(CAppMenuMap& programs)
    : CUserForm(UpgradePageTemplate)
    , m_programs(programs)
{
}

BOOL CUserVerDlg::OnInitDialog()
{
    CUserForm::OnInitDialog();
    m_progress.SubclassDlgItem(Progress, this);
    m_list.SubclassDlgItem(List, this);
    m_list.InitColumns(UpgradeColumnTitles, false);
    m_list.SetExtendedStyle(m_list.GetExtendedStyle() | LVS_EX_FULLROWSELECT);
    for (auto [column, width] :
        { std::pair(UpgradeNameColumn, 100), std::pair(VersionColumn, 90), std::pair(AddressColumn, 224) })
        m_list.SetColumnWidth(column, width);
    for (auto* control = m_list.GetNextWindow(); control; control = control->GetNextWindow())
        SetResize(control, { 0, 1 }, { 0, 1 });
    SetResize(List, { 0, 0 }, { 1, 1 });
    Refresh();
    return FALSE;
}

void CUserVerDlg::OnDestroy()
{
    EndDownload();
    CUserForm::OnDestroy();
}

// ---- What is shown ------------------------------------------------------------------------------------------------

void CUserVerDlg::Refresh()
{
    if (m_downloading)
        return;
    m_list.DeleteAllItems();
    for (auto& program : m_programs.GetPrograms()) {
        if (!program.HasUpdate())
            continue;
        int row = m_list.InsertItem(m_list.GetItemCount(), program.name);
        m_list.SetItemText(
            row, VersionColumn, CString(FormatText("%s ( %s )", program.offeredVersion, program.upgrade.language)));
        m_list.SetItemText(row, AddressColumn, program.upgrade.address);
        m_list.SetItemData(row, reinterpret_cast<DWORD_PTR>(&program));
    }
    m_list.SetItemState(0, LVIS_SELECTED | LVIS_FOCUSED, LVIS_SELECTED | LVIS_FOCUSED);
    ShowSelected();
}

CAppMenuItem* CUserVerDlg::GetSelected()
{
    int row = m_list.GetNextItem(-1, LVNI_SELECTED);
    return row < 0 ? nullptr : reinterpret_cast<CAppMenuItem*>(m_list.GetItemData(row));
}

void CUserVerDlg::ShowSelected()
{
    EnableControls();
    auto* program = GetSelected();
    auto upgrade = program ? program->upgrade : UpgradeInfo();
    ShowProgress(upgrade.received, upgrade.total);
    SetDlgItemText(File, upgrade.address);
    auto version = program ? program->offeredVersion : CString();
    SetDlgItemText(Version, CString(FormatText("%s %s %s", upgrade.applicationId, version, upgrade.language)));
    SetDlgItemText(Modified, FormatModified(upgrade.modified));
    SetDlgItemText(DownloadCommand, GetString(upgrade.state == UpgradeComplete ? InstallText : texts::DownloadUpdate));
    if (program)
        return;
    for (int field : { Version, Percentage, Received, Total })
        SetDlgItemText(field, "");
}

void CUserVerDlg::ShowProgress(DWORD received, DWORD total)
{
    constexpr int Steps = 1000;
    double share = total ? static_cast<double>(received) / total : 0;
    SetDlgItemText(Percentage, CString(FormatText("%.2f%%", share * 100)));
    SetDlgItemInt(Received, received, FALSE);
    SetDlgItemInt(Total, total, FALSE);
    m_progress.SetRange(0, Steps);
    m_progress.SetPos(static_cast<int>(std::min(share, 1.0) * Steps));
}

void CUserVerDlg::EnableControls()
{
    bool hasChoice = GetSelected() != nullptr;
    for (int control : std::initializer_list<int> { ListLabel, List, CheckCommand })
        GetDlgItem(control)->EnableWindow(!m_downloading);
    for (int control = FileLabel; control <= Progress; ++control)
        GetDlgItem(control)->EnableWindow(hasChoice);
    GetDlgItem(DownloadCommand)->EnableWindow(hasChoice && !m_downloading);
    GetDlgItem(CancelButton)->EnableWindow(m_downloading != nullptr);
}

// ---- Checking -----------------------------------------------------------------------------------------------------

void CUserVerDlg::OnCheck()
{
    GetMgrQos()->CheckVersion();
}

void CUserVerDlg::OnVersionNotify(bool hasUpdate)
{
    if (!GetSafeHwnd() || m_downloading)
        return;
    Refresh();
    if (!IsWindowVisible())
        return;
    Answer(GetString(hasUpdate ? texts::PressToUpdate : NoUpdateText), MB_OK | MB_ICONINFORMATION);
}

// Over this window while the user waits in it.
void CUserVerDlg::Answer(const CString& text, UINT style, const std::function<void(int button)>& onAnswer)
{
    if (GetActiveWindow() == GetTopLevelParent())
        onAnswer(qoShowMessageStr(this, text, style));
    else
        ShowUnasked(this, text, style, onAnswer);
}

// ---- Downloading and installing -----------------------------------------------------------------------------------

void CUserVerDlg::OnDownload()
{
    auto* program = GetSelected();
    if (m_downloading)
        return;
    if (!program)
        OnVersionNotify(false); // the user was sent here for one
    else if (program->upgrade.state == UpgradeComplete)
        Install(*program, true);
    else
        StartDownload(*program);
}

void CUserVerDlg::StartDownload(CAppMenuItem& program)
{
    auto file = program.GetUpgradeFilePath();
    if (!CreateFolder(GetFolderOf(file))) {
        qoShowMessageStr(this, GetString(texts::NoDownloadFolder) + "\n" + file, MB_OK | MB_ICONWARNING);
        return;
    }
    m_downloading = &program;
    m_isFetchingSignature = true;
    QOSSetVersionCheck(FALSE);
    EnableControls();
    m_download.SetUpgradeInfo(nullptr);
    m_download.SetNotifyWnd(m_hWnd);
    m_download.SetJob(GetSignatureFile(program.upgrade.address), GetSignatureFile(file));
    m_download.Start();
}

void CUserVerDlg::FetchPackage()
{
    m_download.Stop();
    m_isFetchingSignature = false;
    m_download.SetUpgradeInfo(&m_downloading->upgrade);
    m_download.SetJob(m_downloading->upgrade.address, m_downloading->GetUpgradeFilePath());
    m_download.Start();
}

void CUserVerDlg::EndDownload()
{
    m_download.Stop(); // brings the program's record up to date
    m_downloading = nullptr;
    QOSSetVersionCheck(TRUE);
    ShowSelected();
}

LRESULT CUserVerDlg::OnDownloadNotify(WPARAM notice, LPARAM value)
{
    auto* program = m_downloading;
    if (!program)
        return 0;
    if (notice == DownloadFailed) {
        auto failure = m_download.Explain(GetString(texts::FileNotDownloaded));
        EndDownload();
        WriteProgramLog(LogInformation, "CUserVerDlg::OnDownloadNotify() - %s", failure);
        Answer(failure, MB_OK | MB_ICONWARNING);
    } else if (m_isFetchingSignature) {
        if (notice == DownloadComplete)
            FetchPackage();
    } else if (notice == DownloadModified && value) {
        SetDlgItemText(Modified, CTime(value).Format("%Y/%m/%d %H:%M:%S"));
    } else if (notice == DownloadTotal) {
        ShowProgress(0, m_totalBytes = static_cast<DWORD>(value));
    } else if (notice == DownloadProgress) {
        ShowProgress(static_cast<DWORD>(value), m_totalBytes);
    } else if (notice == DownloadComplete) {
        EndDownload();
        auto onAnswer = [this, program](int button) {
            if (button == IDYES && GetSafeHwnd() && program->upgrade.state == UpgradeComplete)
                Install(*program, false);
        };
        Answer(GetString(InstallNowText), MB_YESNO | MB_ICONQUESTION | MB_DEFBUTTON2, onAnswer);
    }
    return 0;
}

void CUserVerDlg::Install(CAppMenuItem& program, bool asks)
{
    if (auto* programs = FindFrameMgrFeature<CFirmPrograms>();
        programs && programs->UpgradeInstall(program, asks, this))
        return;
    program.DropDownload();
    Refresh();
}

// ---- The forced update --------------------------------------------------------------------------------------------

CUserVerForceDlg::CUserVerForceDlg(CString message, CWnd* parent)
    : CDialog(ForceTemplate, parent)
    , m_message(std::move(message))
{
}

BOOL CUserVerForceDlg::OnInitDialog()
{
    CDialog::OnInitDialog();
    m_label.SubclassDlgItem(Message, this);
    m_label.SetTextColor(MessageColor);
    m_label.SetWindowText(m_message);
    return TRUE;
}
