/*
 * Finds the companion program through the registry and its main window, starts it, and runs its
 * installer on a thread of its own. The setup status tells other code how far that is, and a
 * posted message tells the window when to read it.
 */
#include "host/companion/CompanionProgram.h"

#include "host/companion/SetupStatus.h"
#include "libs/files/RegConfig.h"
#include "platform/file/path.h"
#include "platform/sys/process.h"
#include "platform/win/remote.h"
#include "util/Installer.h"

#include <thread>

namespace {

constexpr UINT ListText = 51472; // its place in the settings
constexpr const char* MainWindowClass = "ZoltFrameMgrZoltUS";

// Gives an empty text if the registry key is missing.
CString ReadValue(const char* name)
{
    auto path = GetString(ListText);
    path.Replace("[COMPANY]", GetProductNames().company);
    CRegKey key;
    return key.Open(HKEY_CURRENT_USER, path) ? key.GetString(name).Trim() : CString();
}

}

CString CompanionProgram::GetPath()
{
    // The registry entry may outlast the file, so the path counts only if it still exists.
    auto path = ReadValue("FullPath");
    return PathFileExists(path) ? path : CString();
}

CString CompanionProgram::GetUserKey()
{
    return ReadValue("KVRwKey");
}

bool CompanionProgram::IsRunning()
{
    return HasRemoteWindow(MainWindowClass);
}

bool CompanionProgram::Launch(const CString& parameters, const CString& userKey)
{
    auto process = StartProcess(GetPath(), { parameters }, {}, { "WVUS_RWKEY=" + userKey });
    if (process)
        CloseHandle(process);
    return process != nullptr;
}

bool CompanionProgram::MayInstall(const CString& installer)
{
    return ReadTrustedInstaller(installer, GetFileName(GetString(ListText))).has_value();
}

void CompanionProgram::Install(const CString& installer, HWND notify, UINT message)
{
    // Set before the thread starts, so a second attempt sees the running setup at once.
    WriteSetupProgress(SetupProgress::Setup);
    CString folder = ToNativePath(GetProgramFolder() + "\\WVUS");
    // The thread outlives this call and so works on copies. The installer is checked here, before
    // the thread begins.
    std::thread([=, mayRun = MayInstall(installer)] {
        auto process = mayRun ? StartInstaller(installer, { "/S", "/D=" + folder }) : nullptr;
        if (process) {
            WaitForSingleObject(process, INFINITE);
            CloseHandle(process);
        }
        // The status must be written before the message is posted, as the window reads it on
        // arrival. End means that the installer has run, whatever its result.
        WriteSetupProgress(process ? SetupProgress::End : SetupProgress::NoFile);
        PostMessage(notify, message, 0, 0);
    }).detach();
}
