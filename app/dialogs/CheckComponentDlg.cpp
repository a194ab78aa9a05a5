#include "app/dialogs/CheckComponentDlg.h"

#include "libs/text/Texts.h"
#include "platform/file/file.h"
#include "platform/file/path.h"
#include "platform/sec/trust.h"
#include "platform/sys/process.h"
#include "platform/xml/dom.h"
#include "shell/AppValues.h"
#include "util/ProgramLog.h"

#include <cmath>
#include <filesystem>

namespace {

constexpr UINT DialogId = 397, LinesId = 1121, BusyBarId = 1152;
constexpr UINT InstallingText = 36079, InstalledText = 36080, NotInstalledText = 36081, UnsignedText = 46950,
               InstallFailedText = 46951;
constexpr UINT PollTimer = 2, PollMs = 20;
constexpr int ManifestTimeoutMs = 5000;

CString GetManifestAddress()
{
    auto& identity = AppValues().Identity();
    return AppValues().ReplaceUrlMacros(
        CString(FormatText("http://[ZOLT.HTMLSERVER]/vandrel_zolt_aspx/wvwebInstallV2.aspx?A=%s&b=%d", identity.id,
            static_cast<int>(std::lround(std::atof(identity.shortVersion) * 100)))));
}

// Empty for a name that would lead out of the folder.
CString GetLocalFile(const CString& address)
{
    auto path = address.SpanExcluding("?"), name = path.Mid(path.ReverseFind('/') + 1);
    auto folder = GetProgramFolder() + "\\Download";
    if (name.IsEmpty() || name[0] == '.' || name.Find('\\') >= 0)
        return {};
    std::error_code ignored;
    std::filesystem::create_directory(CString(ToNativePath(folder)).Std(), ignored);
    return folder + "\\" + name;
}

}

std::deque<Component> FindOutdatedComponents(
    std::string_view manifest, const std::function<CString(const CString&)>& getInstalledVersion)
{
    XmlDocument document;
    document.LoadBytes(manifest);
    std::deque<Component> outdated;
    for (auto& module : document.GetRoot().GetFirstChild("Modules").GetChildren()) {
        auto name = module.GetAttribute("Name");
        auto has = [&](const char* attribute) {
            if (!module.HasAttribute(attribute))
                WriteProgramLog(LogError, "Modules XML %s %s Is Empty", name, attribute);
            return module.HasAttribute(attribute);
        };
        if (!has("UnInstallKey") || !has("Version") || !has("MustRemove") || !module.GetAttributeInt("MustRemove"))
            continue;
        auto key = module.GetAttribute("UnInstallKey"), version = module.GetAttribute("Version");
        auto installed = getInstalledVersion(key);
        if ((installed.IsEmpty() || IsOlderVersion(installed, version)) && has("Path"))
            outdated.push_back({ name, key, version, installed, module.GetAttribute("Path"),
                module.GetAttributeInt("InstantInstall") == 1 });
    }
    return outdated;
}

BEGIN_MESSAGE_MAP(CCheckComponentDlg, CDialog)
ON_WM_TIMER()
ON_MESSAGE(WM_DOWNLOAD, OnDownload)
END_MESSAGE_MAP()

CCheckComponentDlg::CCheckComponentDlg(CWnd* parent)
    : CDialog(DialogId, parent)
{
}

CCheckComponentDlg::~CCheckComponentDlg()
{
    m_session.Cancel();
    if (m_process)
        CloseHandle(m_process);
}

BOOL CCheckComponentDlg::OnInitDialog()
{
    CDialog::OnInitDialog();
    m_busy.AttachTo(this, BusyBarId);
    m_busy.Start();
    m_download.SetProgressWnd(m_hWnd);
    HttpRequest request { .address = GetManifestAddress(), .totalTimeoutMs = ManifestTimeoutMs };
    m_manifest = std::async(std::launch::async, [this, request] { return m_session.Send(request); });
    SetTimer(PollTimer, PollMs, nullptr);
    return TRUE;
}

void CCheckComponentDlg::OnTimer(UINT_PTR)
{
    if (m_manifest.valid() && m_manifest.wait_for(std::chrono::seconds(0)) == std::future_status::ready) {
        if (auto reply = m_manifest.get(); reply && !reply.body.empty())
            m_components = FindOutdatedComponents(reply.body, GetInstalledVersion);
        else
            WriteProgramLog(LogInformation, "ComponentsInfo Is Empty %s", reply.errorText);
        StartNext();
    } else if (m_process && WaitForSingleObject(m_process, 0) == WAIT_OBJECT_0) {
        DWORD code = 0;
        GetExitCodeProcess(m_process, &code);
        CloseHandle(std::exchange(m_process, nullptr));
        if (code == 0) {
            RememberComponent(*m_release);
            Report(GetString(InstalledText));
        }
        Finish(code == 0 ? 0 : InstallFailedText);
    }
}

void CCheckComponentDlg::StartNext()
{
    if (m_components.empty()) {
        m_busy.End();
        KillTimer(PollTimer);
        if (!m_hasFailed)
            EndDialog(IDOK);
        return;
    }
    auto& component = m_components.front();
    Report(component.name + " "
        + (component.installedVersion.IsEmpty() ? GetString(NotInstalledText) : component.installedVersion));
    Report(GetString(texts::DownloadUpdate));
    component.address = AppValues().ReplaceUrlMacros(component.address);
    m_installer = GetLocalFile(component.address);
    m_hasInstaller = false;
    Download(component.address, m_installer);
}

void CCheckComponentDlg::Download(const CString& address, const CString& file)
{
    m_download.Stop();
    if (!m_download.SetJob(address, file) || !m_download.Start())
        Finish(texts::DownloadFailed);
}

LRESULT CCheckComponentDlg::OnDownload(WPARAM notice, LPARAM)
{
    if (m_components.empty() || (notice != DownloadFailed && notice != DownloadEnded))
        return 0;
    if (notice == DownloadFailed)
        Finish(m_hasInstaller ? UnsignedText : texts::DownloadFailed);
    else if (!std::exchange(m_hasInstaller, true))
        Download(GetSignatureFile(m_components.front().address.SpanExcluding("?")), GetSignatureFile(m_installer));
    else
        Install();
    return 0;
}

void CCheckComponentDlg::Install()
{
    auto& component = m_components.front();
    if (!component.installsAtOnce)
        return Finish();
    m_release = ReadTrustedInstaller(m_installer, component.key);
    if (!m_release)
        return Finish(UnsignedText);
    Report(GetString(InstallingText));
    m_process = StartInstaller(m_installer, m_release->arguments);
    if (!m_process)
        Finish(InstallFailedText);
}

void CCheckComponentDlg::Finish(UINT failureText)
{
    if (failureText)
        Report(m_download.Explain(GetString(failureText)));
    m_hasFailed |= failureText != 0;
    m_components.pop_front();
    StartNext();
}

void CCheckComponentDlg::Report(const CString& line)
{
    CString lines;
    GetDlgItemText(LinesId, lines);
    SetDlgItemText(LinesId, lines + line + "\r\n");
}
