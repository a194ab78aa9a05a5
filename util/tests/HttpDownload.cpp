#include "util/HttpDownload.h"

#include "platform/file/file.h"
#include "platform/file/path.h"
#include "platform/net/proxy.h"
#include "platform/net/tests/server.h"
#include "platform/testing/app.h"

#include <gtest/gtest.h>

TEST(CHttpDownloadThread, NamesAFileOnlyWhenItIsWhole)
{
    const std::string content = "0123456789", whole = Reply("200 OK", content);
    const std::string head = whole.substr(0, whole.size() - content.size()), cutOff = head + "0123";
    const std::string newer = Reply("200 OK\r\nLast-Modified: Wed, 01 Jan 2025 00:00:00 GMT", "abcdefghij");
    struct {
        const char* what;
        std::vector<std::string> then;
        const char* file;
    } cases[] = {
        { "goes on", { head, Reply("206 Partial\r\nContent-Range: bytes 4-9/10", "456789") }, "0123456789" },
        { "knows no parts", { head, whole, head, whole }, "0123456789" },
        { "changed meanwhile", { newer, newer }, "abcdefghij" },
        { "too short a rest", { head, Reply("206 Partial\r\nContent-Range: bytes 4-5/10", "45") }, nullptr },
        { "refused", { head, Reply("404 Not Found", "nothing") }, nullptr },
    };
    TestApp app;
    CString folder = GetTempFolder() + FormatText("/util-download%d", ::getpid()), target = folder + "/package";
    for (auto& c : cases) {
        DeleteFolder(folder);
        CreateFolder(folder);
        c.then.insert(c.then.begin(), { head, cutOff });
        Server server(c.then);
        auto download = [&] {
            CHttpDownloadThread thread;
            EXPECT_TRUE(thread.SetJob(server.Address("/package"), target) && thread.Start());
            EXPECT_TRUE(app.PumpUntil([&] { return !thread.IsRunning(); }, 20000));
        };
        download();
        EXPECT_FALSE(PathFileExists(target)) << c.what;
        // As a crash leaves it: bytes that its header doesn't know of.
        WriteWholeFile(GetPartFile(target), ReadWholeFile(GetPartFile(target)).value_or("") + "45");
        download();
        EXPECT_EQ(ReadWholeFile(target), c.file ? std::optional<std::string>(c.file) : std::nullopt) << c.what;
    }
    DeleteFolder(folder);
}

TEST(CHttpDownloadThread, NamesTheProxyThatKeptTheFile)
{
    constexpr auto DeadProxy = "127.0.0.1:1";
    TestApp app;
    SetOwnProxy(DeadProxy);
    CHttpDownloadThread thread;
    EXPECT_TRUE(thread.SetJob("https://updates.example/package", "package") && thread.Start());
    EXPECT_TRUE(app.PumpUntil([&] { return !thread.IsRunning(); }, 20000));
    EXPECT_GT(thread.Explain("failed").Find(DeadProxy), 0);
    SetOwnProxy("");
}
