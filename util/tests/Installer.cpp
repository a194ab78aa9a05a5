#include "util/Installer.h"
#include "demo/broker/SignedPackage.h"
#include "libs/files/RegConfig.h"
#include "platform/file/care.h"
#include "platform/file/file.h"
#include "platform/file/path.h"
#include "util/Services.h"

#include <gtest/gtest.h>

// Whoever can change the server's manifest has all that the publisher ever signed, and no more.
TEST(Installer, IsTrustedForWhatThePublisherSigned)
{
    auto folder = CreatePrivateFolder(), before = GetProgramFolder();
    SetProgramFolder(folder);
    SetRegistryFolder(folder);
    CRegConfig settings;
    settings.Init(HKEY_CURRENT_USER, "Software\\Test");
    Services().Set(&settings);
    auto read = [&](const char* release, const CString& name) {
        broker::SignedPackage package("exit\n", release);
        WriteWholeFile(folder + "/Publisher.pem", package.publisherKey);
        WriteWholeFile(folder + "/setup", package.content);
        WriteWholeFile(folder + "/setup.sig", package.signature);
        return ReadTrustedInstaller(folder + "/setup", name);
    };
    auto release = read("Viewer 1.10 /S \"a b\"", "Viewer");
    ASSERT_TRUE(release);
    EXPECT_EQ(release->arguments, (std::vector<CString> { "/S", "a b" }));
    EXPECT_FALSE(read("Other 1.10", "Viewer"));
    EXPECT_FALSE(read("Viewer", "Viewer"));

    RememberComponent(*release);
    EXPECT_TRUE(read("Viewer 1.10", "Viewer"));
    EXPECT_FALSE(read("Viewer 1.9", "Viewer"));
    EXPECT_FALSE(read("Viewer 1.9", ""));

    WriteWholeFile(folder + "/setup", "exit\n#!qo-release Viewer 9\n");
    EXPECT_FALSE(ReadTrustedInstaller(folder + "/setup"));
    Services().Set(static_cast<CRegConfig*>(nullptr));
    SetRegistryFolder("");
    SetProgramFolder(before);
    DeleteFolder(folder);
}
