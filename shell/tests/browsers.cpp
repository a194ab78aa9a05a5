/*
 * Tests that an address with a secret reaches the desktop's browser by way of a page in a private
 * folder, not in the command line, which other users of the machine can read. A script named
 * xdg-open, put first in PATH, records what it was given, and the test reads that record. PATH and
 * the session hosts belong to the whole process and are set back at the end.
 */
#include "libs/web/WebRequest.h"
#include "platform/file/care.h"
#include "platform/file/file.h"
#include "platform/file/path.h"
#include "platform/testing/app.h"
#include "shell/DesktopBrowser.h"

#include <cstdlib>
#include <gtest/gtest.h>
#include <sys/stat.h>

TEST(DesktopBrowser, OtherUsersSeeNoTokenInItsArguments)
{
    TestApp app;
    CWnd window;
    window.CreateEx(0, nullptr, "", WS_POPUP, CRect(), nullptr, 0);
    auto folder = CreatePrivateFolder(), opener = folder + "/xdg-open", told = folder + "/told";
    // Writes down what it was started with, and the rights and text of the page.
    WriteWholeFile(opener,
        "#!/bin/sh\n{ echo \"$1\"; stat -c %a \"$(dirname \"$1\")\"; cat \"$1\"; } >'" + told.Std()
            + ".part' 2>/dev/null\n" + "mv '" + told.Std() + ".part' '" + told.Std() + "'\n");
    chmod(opener, 0700);
    std::string path = getenv("PATH");
    setenv("PATH", (folder.Std() + ":" + path).c_str(), 1);
    SetSessionHosts({ "https://firm.tw" });

    auto show = [&](auto& shows, const char* address) {
        // The record of the call before would end the wait at once.
        DeleteFile(told);
        shows(&window, address);
        // The script writes to a ".part" file and renames it, so a record that exists is whole.
        EXPECT_TRUE(app.PumpUntil([&] { return PathFileExists(told); }));
        return CString(ReadWholeFile(told).value_or(""));
    };
    for (auto& text : { show(ShowInDesktopBrowser, "https://firm.tw/?key=secret"),
             show(ShowTokenInDesktopBrowser, "https://store.tw/?token=secret") }) {
        // The first line is the argument, the second the rights of the page's folder, and the page
        // itself follows.
        EXPECT_EQ(text.SpanExcluding("\n").Find("secret"), -1) << text;
        EXPECT_GE(text.Find("\n700\n"), 0) << text;
        EXPECT_GE(text.Find("=secret\""), 0) << text;
    }
    // Not a session host, so the address is passed as it is.
    EXPECT_EQ(show(ShowInDesktopBrowser, "https://other.tw/a?b=1").SpanExcluding("\n"), "https://other.tw/a?b=1");

    SetSessionHosts({});
    setenv("PATH", path.c_str(), 1);
    DeleteFolder(folder);
}
