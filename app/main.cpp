#include "app/App.h"
#include "app/ShellCmd.h"
#include "app/StartTimes.h"
#include "platform/web/sanitizer.h"

#include "platform/dlg/msgbox.h"
#include "platform/file/care.h"
#include "platform/file/path.h"
#include "platform/file/registry.h"
#include "platform/net/proxy.h"
#include "platform/res/module.h"
#include "platform/sys/crash.h"
#include "platform/text/time.h"

#include <algorithm>
#include <cstdio>
#include <cstdlib>
#include <filesystem>
#include <unistd.h>

extern "C" const ResourceTable* qoProgramResources();
extern "C" const ResourceTable* qoProgramResourcesCN();

namespace {

CString GetOwnFolder()
{
    auto* data = std::getenv("XDG_DATA_HOME");
    auto* home = std::getenv("HOME");
    return (data && *data ? CString(data) : CString(home) + "/.local/share") + "/qo";
}

// Where several users may write, the folder is that of the first: what he keeps there is closed to the others. Who was
// given the right later keeps his files where they are.
bool MayKeepFilesIn(const CString& folder)
{
    auto files = folder + "/User";
    return access(folder, W_OK) == 0
        && (PathFileExists(files) ? access(files, W_OK) == 0 : !PathFileExists(GetOwnFolder() + "/User"));
}

// Where the program may write: its own folder, or one of the user when it was installed for everybody. A given folder
// holds the settings, too.
void ChooseProgramFolder(const CString& given)
{
    auto installed = GetProgramFolder();
    auto folder = given;
    if (folder.IsEmpty() && MayKeepFilesIn(installed))
        return;
    if (folder.IsEmpty())
        folder = GetOwnFolder();
    CreateFolder(folder);
    MakePrivate(folder);
    SetProgramFolder(folder);
    if (!given.IsEmpty())
        SetRegistryFolder(folder);
    // What the program changes; all else stays where the next version of the installation replaces it.
    if (PathIsDirectory(installed + "/System") && !PathIsDirectory(folder + "/System"))
        CopyFolder(installed + "/System", folder + "/System");
}

CString ToAbsolutePath(const CString& path)
{
    std::error_code error;
    return std::filesystem::absolute(path.Std(), error).string();
}

// The instance that gets a file's name works in another folder.
CString CompleteArgument(const CString& argument)
{
    std::error_code error;
    bool isOurFile = ParseShellCmd(argument) && std::filesystem::is_regular_file(argument.Std(), error);
    return isOurFile ? ToAbsolutePath(argument) : argument;
}

// A file manager starts the program where the opened file lies, among whatever else came with it.
void LeaveGivenFolder()
{
    std::error_code error;
    std::filesystem::current_path("/", error);
}

int ShowCrashMessage(const char* text)
{
    SetProgramResources(qoProgramResources());
    MessageBox(nullptr, text, "qo", MB_OK | MB_ICONERROR);
    return 0;
}

void StartAgain(const CString& root, std::vector<CString> arguments)
{
    if (!root.IsEmpty())
        arguments.insert(arguments.begin(), { "--root", root });
    arguments.insert(arguments.begin(), "qo");
    std::vector<char*> texts;
    for (auto& argument : arguments)
        texts.push_back(const_cast<char*>(argument.GetString()));
    texts.push_back(nullptr);
    close_range(STDERR_FILENO + 1, ~0U, CLOSE_RANGE_CLOEXEC); // else its web pages live on
    execv(GetInstalledFolder() + "/qo", texts.data());
}

bool IsSimplifiedChinese()
{
    for (auto* name : { "LC_ALL", "LC_MESSAGES", "LANG" }) {
        if (auto* language = std::getenv(name); language && *language)
            return std::string_view(language).starts_with("zh_CN") || std::string_view(language).starts_with("zh_SG");
    }
    return false;
}

}

// Only libraries call this, when the display is gone, from within whatever the program was doing. Its objects can't be
// destroyed in that state, and would take along what a crash leaves for the next start.
extern "C" void exit(int code) noexcept
{
    _exit(code);
}

// qo [--root FOLDER] [--times] [--measure] [a file or a command]
int main(int count, char** arguments)
{
    if (count == 3 && arguments[1] == CrashMessageOption)
        return ShowCrashMessage(arguments[2]);
    SetTimeZone("Asia/Taipei"); // that of the exchanges, the broker and all that is stored, wherever the machine is
    CompleteProxyVariables();
    setenv("RES_OPTIONS", "timeout:2 attempts:3", 0); // a dead name server before a good one would outlast an order
    CqoApp::Command command;
    CString root;
    for (int i = 1; i < count; ++i) {
        std::string_view argument = arguments[i];
        if (argument == "--root" && i + 1 < count)
            root = ToAbsolutePath(arguments[++i]);
        else if (argument == "--times" || argument == "--measure") {
            BeginTimes();
            command.isMeasured = argument == "--measure";
        } else {
            command.arguments.push_back(CompleteArgument(arguments[i]));
            std::ranges::fill_n(arguments[i], std::ssize(argument), '\0'); // all users see it, and it may be a token
        }
    }
    LeaveGivenFolder();
    command.hasOwnFolder = !root.IsEmpty();
    ChooseProgramFolder(root);
    SetProgramResources(IsSimplifiedChinese() ? qoProgramResourcesCN() : qoProgramResources());
    int exitCode = GetApp().Start(std::move(command));
    // All is written. The browser engine's threads still run, and would meet what static objects leave behind.
    std::fflush(nullptr);
    if (auto& given = GetApp().GetNextStart())
        StartAgain(root, *given);
    std::quick_exit(exitCode);
}
