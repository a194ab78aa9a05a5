/*
 * Keeps the progress of the setup as a word in an ini file and turns it back into the enum. A
 * missing or unknown word reads as NoFile, and case doesn't matter.
 */
#include "host/companion/SetupStatus.h"

#include "platform/file/ini.h"
#include "platform/file/path.h"

#include <algorithm>

namespace {

constexpr const char* Section = "WVUS_Setup";
constexpr const char* Key = "Progress";
// In the order of SetupProgress, since the position is cast to the enum and back.
constexpr const char* Names[] = { "NoFile", "Begin", "Download", "Setup", "End" };

CString GetFile()
{
    return GetProgramFolder() + "\\SetupStatus.ini";
}

}

SetupProgress ReadSetupProgress()
{
    auto text = GetPrivateProfileString(Section, Key, Names[0], GetFile());
    auto* found = std::ranges::find_if(Names, [&](auto* name) { return text.CompareNoCase(name) == 0; });
    return found == std::end(Names) ? SetupProgress::NoFile : static_cast<SetupProgress>(found - Names);
}

void WriteSetupProgress(SetupProgress progress)
{
    WritePrivateProfileString(Section, Key, Names[static_cast<int>(progress)], GetFile());
}

void ForgetOldSetup()
{
    // A leftover Download or Setup would keep the dialog from starting a new download.
    auto progress = ReadSetupProgress();
    if (progress == SetupProgress::Begin || progress == SetupProgress::Download)
        WriteSetupProgress(SetupProgress::NoFile);
    else if (progress == SetupProgress::Setup)
        WriteSetupProgress(SetupProgress::End);
}
