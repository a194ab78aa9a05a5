/*
 * Checks how texts and files from outside are read: web pages, fee rules, an animation, and the
 * package that carries a user's settings between machines. The settings tests follow one path:
 * fill a folder, export it, change the folder, import, and see which contents won. ShowImportFiles
 * works on the folder given to SetSettingsFolder, so that call comes before it. It also asks in
 * message boxes, so something must stand ready to answer them, either a timer or a ModalUser.
 */
#include "libs/controls/Gif.h"
#include "libs/files/ImportJudge.h"
#include "libs/files/PackageFile.h"
#include "libs/files/RcFile.h"
#include "libs/files/SettingsFile.h"
#include "libs/files/SqlStore.h"
#include "libs/orders/FeeSpec.h"
#include "libs/web/HtmlCtrl.h"
#include "libs/web/HtmlText.h"
#include "platform/file/care.h"
#include "platform/file/file.h"
#include "platform/file/path.h"
#include "platform/res/module.h"
#include "platform/testing/app.h"
#include "platform/testing/modal.h"
#include "platform/text/mbcs.h"
#include "platform/win/modal.h"

#include <gtest/gtest.h>

#include <filesystem>
#include <fstream>

TEST(HtmlText, ReadsLikeThePage)
{
    // A "<" opens a tag only if a real tag name follows and ends there: "<30%", "<NT$50" and
    // "<B公司" remain text, and <header> is not taken for <head>. Inside <pre> blanks and line
    // breaks count, except for a break right at its start. An unknown entity stays as written, and
    // &#133; is read as the Windows character, an ellipsis.
    struct {
        const char* html;
        const char* text;
    } cases[] = {
        { "<html><head><title>A</title><style>p{}</style></head><body><p>甲 &amp;\n  "
          "乙</p><p>丙<br>丁</p></body></html>",
            "甲 & 乙\n\n丙\n丁" },
        { "<table><tr><td>成交</td><td>100</td></tr><tr><td>漲跌</td><td>&#43;5</td></tr></table>",
            "成交\t100\n漲跌\t+5" },
        { "<ul><li>一</li><li>二</li></ul>", "• 一\n• 二" },
        { "a &lt;b&gt; & &#x4e00;", "a <b> & 一" },
        { "<script>if (a<b) x()</script>y<!-- <b> -->z", "yz" },
        { "unfinished <b", "unfinished" },
        { "<p>毛利率<30%，P/E < 10</p><p>乙</p>", "毛利率<30%，P/E < 10\n\n乙" },
        { "<b>股價</b><NT$50、毛利<B公司<br/>乙", "股價<NT$50、毛利<B公司\n乙" },
        { "<pre>\n甲  1\r\n\r\n乙</pre>丙\n丁", "甲  1\n\n乙\n丙 丁" },
        { "&hellip;&ldquo;&eacute;&nbsp;&#133;&none;", "…“é …&none;" },
        { "<head><title>A</title><body>甲<header>乙</header>", "甲乙" },
        { "", "" },
    };
    for (auto& c : cases)
        EXPECT_EQ(TextOfHtml(c.html), c.text) << c.html;
    EXPECT_EQ(TextOfTag("<HEAD><Title>今日 新聞</Title></HEAD>", "title"), "今日 新聞");
    // The class has no quotes and the address has single ones; the entity in the address must be
    // decoded too.
    auto links = LinksOfHtml("<p>see <a class=x href='http://a.tw/?a=1&amp;b=2'>this</a></p>");
    ASSERT_EQ(links.size(), 1u);
    EXPECT_EQ(links[0].address, "http://a.tw/?a=1&b=2");
    EXPECT_EQ(links[0].text, "this");
    // Big5 is recognised without a hint, while the GBK text comes with its charset in the content
    // type.
    EXPECT_EQ(DecodeHtml(ToBig5("台甲電")), "台甲電");
    EXPECT_EQ(DecodeHtml(ToGbk("台湾"), "text/html; charset=GB2312"), "台湾");
}

TEST(CFeeSpec, TakesTheRateOfTheDealOrTheCommonOne)
{
    CFeeSpec fees;
    // A rule is a key, a rate and perhaps a least fee after a comma. "0B" matches market 0 and
    // side B, and "*" takes whatever no other rule does.
    ASSERT_TRUE(fees.Setup("0B=0.001425,20;*=0.003", "FeeRate"));
    EXPECT_DOUBLE_EQ(fees.Calculate(100'000, 0, 'B'), 142.5);
    // 1000 * 0.001425 is 1.425, raised to the least fee of 20.
    EXPECT_DOUBLE_EQ(fees.Calculate(1000, 0, 'B'), 20);
    EXPECT_DOUBLE_EQ(fees.Calculate(1000, 1, 'S'), 3);
    ASSERT_TRUE(fees.Setup("*=0.003;0*=0.001;0S=0.002", "TaxRate"));
    // The symbol has a say too: 0050.TW takes "0*" and pays 1, where 2330.TW takes "0S" and pays
    // 2. That "*" comes first in the text gives it no precedence.
    EXPECT_DOUBLE_EQ(fees.Calculate(1000, 0, 'S', "0050.TW"), 1);
    EXPECT_DOUBLE_EQ(fees.Calculate(1000, 0, 'S', "2330.TW"), 2);
    EXPECT_DOUBLE_EQ(fees.Calculate(1000, 1, 'S', "2330.TW"), 3);
    for (auto* broken : { "", "0B", "=1", "0B=x", "0B=1,", "0B=1,2,3", "0B=-1" }) {
        EXPECT_FALSE(fees.Setup(broken, "")) << broken;
        // The rules of the Setup before must not survive a failed one, so the fee is 0 and not an
        // old rate.
        EXPECT_EQ(fees.Calculate(1000, 0, 'B'), 0) << broken;
    }
}

TEST(DecodeGif, ReadsTheProgramsAnimationAndStopsWhereAFileIsCut)
{
    // The resource lookup below searches this module, so it has to be set first.
    AfxSetResourceHandle(LoadLibrary("qoVersion"));
    auto* table = AfxFindResourceHandle(ResourceKind::AniGif, 1000);
    ASSERT_TRUE(table);
    auto file = table->FindResource(ResourceKind::AniGif, 1000);
    auto frames = DecodeGif(file);
    ASSERT_EQ(frames.size(), 8u);
    EXPECT_EQ(frames[0].picture->Width(), 100);
    EXPECT_EQ(frames[0].delayMs, 100);
    // Cuts the file at every 37th byte, which falls at many different points of its blocks.
    // Whatever can be read, there are never more frames than in the whole file.
    for (std::size_t length = 0; length < file.size(); length += 37)
        EXPECT_LE(DecodeGif(file.first(length)).size(), 8u);
}

TEST(CQOHtmlCtrl, TellsItsWindowAboutPagesAndPrintsThem)
{
    // The parent window is also the receiver of page events and keeps the addresses in order of
    // arrival.
    struct Window : CWnd, CHtmlExternal {
        std::vector<CString> complete;
        void OnDocumentComplete(const CString& address) override { complete.push_back(address); }
    } window;
    TestApp app;
    window.CreateEx(0, nullptr, "", WS_POPUP | WS_VISIBLE, CRect(0, 0, 400, 300), nullptr, 0);
    CQOHtmlCtrl browser;
    ASSERT_TRUE(browser.Create({ 0, 0, 400, 300 }, &window, 1, 3, 0, WS_CHILD | WS_VISIBLE));
    browser.SetHtmlExternal(&window);
    EXPECT_TRUE(browser.Navigate2("about:blank"));
    CString page = "<title>公告</title>";
    for (int line = 0; line < 200; ++line)
        page.AppendFormat("<p>第 %d 行</p>", line);
    browser.SetHTML(page, "http://news.tw/1");
    // Both pages are complete when the calls return; no messages are pumped in between.
    EXPECT_EQ(window.complete, (std::vector<CString> { "about:blank", "http://news.tw/1" }));
    CString text = "untouched";
    // The page has no such handler, so the text passed in must come back unchanged.
    browser.FireEvent("OnSetCSS", {}, text);
    EXPECT_EQ(text, "untouched");
    EXPECT_TRUE(browser.GetHtmltagContent("title", text));
    EXPECT_EQ(text, "公告");
    EXPECT_GT(browser.GetHtmlDocHeight(), 300);
    browser.SetHtmlExternal(nullptr);
    browser.SetHTML("");
    // Without a receiver the new page loads but is told to nobody.
    EXPECT_EQ(window.complete.size(), 2u);
    browser.DestroyWindow();
    EXPECT_FALSE(browser.Navigate2("about:blank"));
}

TEST(SettingsFile, BringsBackAllButSecretsAndTrustsNoName)
{
    TestApp app;
    // The process id keeps test runs at the same time out of each other's folder.
    auto folder = GetTempFolder() + FormatText("/settings-file%d", getpid()), file = folder + ".qsf";
    auto write = [&](const CString& name, const char* text) {
        CreateFolder(GetFolderOf(folder + name));
        std::ofstream((folder + name).Std()) << text;
    };
    auto read = [&](const char* name) {
        std::ifstream stream((folder + name).Std());
        return std::string { std::istreambuf_iterator<char>(stream), {} };
    };
    DeleteFolder(folder);
    write("/Data/SysParam.xml", "<old/>");
    write("/Data/LoginInfo.xml", "secret");
    write("/Page/My account.qop", "page");
    write("/other/Data/SysParam.xml", "another user's");
    // These belong to the machine they were written on. They are set to "new" after the export,
    // and the import must leave them so.
    constexpr const char* OfThisMachine[] = { "/Data/WaitingOrders.txt", "/Data/MatchReport.xml",
        "/Data/StrategyHistory.xml", "/Data/HtmlDataTW.db", "/Cloud/SymbolList-K200000001.xml" };
    for (auto* name : OfThisMachine)
        write(name, "old");
    write("/Data/Orders.xml", "<a account='1234567'/>");
    // Gets the bare file name and returns the content to pack, here without the account number.
    auto filter = [](auto& name, std::string content) {
        return std::optional(name == "Orders.xml" ? "<a/>" : std::move(content));
    };
    ASSERT_TRUE(ExportSettings(file, folder, "qo", filter));
    EXPECT_FALSE(ExportSettings(file, folder + "/none", "qo", filter)); // and leaves the first as it is
    write("/Sound/Long.wav", "");
    // One byte above the limit. The export still succeeds, leaves this file out and returns its
    // name.
    std::filesystem::resize_file((folder + "/Sound/Long.wav").Std(), LargestImportedFile + 1);
    EXPECT_EQ(ExportSettings(file, folder, "qo", filter), std::vector<CString> { "Sound/Long.wav" });
    for (auto* name : OfThisMachine)
        write(name, "new");
    write("/Data/SysParam.xml", "new");
    write("/Data/LoginInfo.xml", "newer secret");
    write("/Page/My account.qop", "newer page");
    write("/other/Data/SysParam.xml", "newer");

    // Message boxes are answered at once.
    CWnd answerer;
    answerer.CreateEx(0, nullptr, "", WS_POPUP, CRect(0, 0, 10, 10), nullptr, 0);
    // A message box blocks the call that shows it, so a timer looks for the topmost one and
    // presses Yes, or Cancel where there is no Yes.
    answerer.SetTimer(1, 1, [](HWND, UINT, UINT_PTR, DWORD) {
        if (GetModalWindows().empty())
            return;
        auto* box = CWnd::FromHandle(GetModalWindows().back());
        box->PostMessage(WM_COMMAND, box->GetDlgItem(IDYES) ? IDYES : IDCANCEL);
    });
    SetSettingsFolder(folder);
    CString names;
    // The package says it is from "qo", so for another program the import fails and touches
    // nothing.
    EXPECT_FALSE(ShowImportFiles(nullptr, file, names, "other", {}));
    EXPECT_EQ(read("/Data/SysParam.xml"), "new");
    std::string before;
    EXPECT_TRUE(
        ShowImportFiles(nullptr, file, names, "qo", { .onChange = [&] { before = read("/Data/SysParam.xml"); } }));
    // onChange runs before the first file is replaced, so it still reads the present content.
    EXPECT_EQ(before, "new");
    EXPECT_EQ(read("/Data/SysParam.xml"), "<old/>");
    EXPECT_EQ(read("/Data/Orders.xml"), "<a/>");
    for (auto* name : OfThisMachine)
        EXPECT_EQ(read(name), "new") << name;
    EXPECT_EQ(read("/Data/LoginInfo.xml"), "newer secret");
    EXPECT_EQ(read("/Page/My account.qop"), "page");

    // Builds a package by hand, with names that an export would not write. Each content goes under
    // "file/", "Files" lists the names one per line, and "AppId" must match the importing program.
    auto pack = [&](const std::vector<std::pair<std::string, std::string>>& files) {
        SSFILEHANDLE package;
        ASSERT_GE(ssFileOpen(file, "qsf", 0, SSFILE_CREATE, package), 0);
        auto add = [&](const std::string& name, std::string_view text) {
            package->Create(name), package->Write(name, text.data(), static_cast<int>(text.size()));
        };
        std::string list;
        for (auto& [name, text] : files) {
            add("file/" + name, text);
            list += name + "\n";
        }
        add("AppId", "qo");
        add("Files", list);
    };

    // What a review lets through can't take another file's place, nor does any file that of another user's.
    pack({ { "Data/../other/Data/SysParam.xml", "<bad/>" }, { "../outside.xml", "<bad/>" },
        { "Data/Guarded.xml.NEW", "<bad/>" }, { "Data/Guarded.xml.new", "<bad/>" }, { "Data/Guarded.xml", "<good/>" },
        { "Data/Pages.db-journal", "bad" }, { "Data/OrderBucket.xml/x", "<bad/>" },
        { "Data/StrategyHistory.xml", "<bad/>" } });
    // The callback accepts Guarded.xml only with the right content and lets all other names pass.
    // Whatever else is kept out must therefore be stopped by the import itself.
    EXPECT_TRUE(ShowImportFiles(nullptr, file, names, "qo",
        { .allows = [](auto& name, auto content) { return name != "Guarded.xml" || content == "<good/>"; } }));
    EXPECT_EQ(names, "Data/Guarded.xml\n");
    EXPECT_EQ(read("/Data/Guarded.xml"), "<good/>");
    // A file that doesn't exist reads as empty text.
    EXPECT_EQ(read("/../outside.xml"), "");
    EXPECT_EQ(read("/Data/Pages.db-journal"), ""); // or the store would do what it says
    EXPECT_EQ(read("/other/Data/SysParam.xml"), "newer");
    EXPECT_FALSE(PathFileExists(folder + "/Data/OrderBucket.xml")); // which could never be saved

    // One that can't be written, and none comes in.
    CreateFolder(folder + "/Data/Blocked.xml.new");
    pack({ { "Data/SysParam.xml", "<bad/>" }, { "Data/Blocked.xml", "<bad/>" } });
    EXPECT_FALSE(ShowImportFiles(nullptr, file, names, "qo", {}));
    // SysParam.xml is first in the list and could be written, yet it keeps its content: nothing is
    // replaced until every new file has been written.
    EXPECT_EQ(read("/Data/SysParam.xml"), "<old/>");
    DeleteFolder(folder);
    DeleteFile(file);
}

// What he agrees to there may go on the broker's record.
TEST(SettingsFile, IsReviewedOnlyForAUserWhoReplacesHisOwn)
{
    TestApp app;
    auto folder = CreatePrivateFolder(), file = folder + "/all.qsf", data = folder + "/Data";
    ASSERT_TRUE(CreateFolder(data) && WriteWholeFile(data + "/TradeSetting.xml", "<theirs/>"));
    ASSERT_TRUE(ExportSettings(file, folder, "qo", [](auto&, std::string content) { return std::optional(content); }));
    ASSERT_TRUE(WriteWholeFile(data + "/TradeSetting.xml", "<mine/>"));
    SetSettingsFolder(folder);
    ModalUser user;
    user.AnswerNext(IDNO);
    CString names;
    bool isReviewed = false;
    // The assignment both notes the call and answers true.
    EXPECT_FALSE(
        ShowImportFiles(nullptr, file, names, "qo", { .allows = [&](auto&, auto) { return isReviewed = true; } }));
    // The question was asked and answered with No, and the contents were not looked at before
    // that.
    EXPECT_TRUE(user.IsDone() && !isReviewed);
    DeleteFolder(folder);
}

TEST(SettingsFile, JoinsTheDeliveredPagesOfTwoMachines)
{
    TestApp app;
    auto folder = CreatePrivateFolder(), file = folder + "/home.qsf", data = folder + "/Data";
    auto store = data + "/QoSysFileSQLiteTW.db";
    auto save = [](const CString& name, const CString& text) {
        CString error;
        EXPECT_TRUE(qoRcSaveSysFile(name, text, text.GetLength(), error)) << error;
    };
    auto expect = [](const char* chart, const char* index) {
        EXPECT_EQ(qoRcLoadOwnFile("Chart.qop"), chart);
        EXPECT_EQ(qoRcLoadOwnFile("Index.qop"), index);
    };
    // Runs one import that is answered with Yes. Only Chart.qop is in the package, so only its
    // title may be asked for.
    auto import = [&](const std::function<void()>& onAgreed) {
        std::vector<CString> named;
        auto getTitle = [&](auto& name) { return named.emplace_back(name); };
        CString names;
        ModalUser user;
        user.AnswerNext(IDYES);
        bool isDone = ShowImportFiles(nullptr, file, names, "qo", { .getPageTitle = getTitle, .onAgreed = onAgreed });
        EXPECT_EQ(named, std::vector<CString> { "Chart.qop" });
        return isDone;
    };
    // The save function writes into the store of this folder, so the path comes first.
    qoRCSetPath(data);
    save("Chart.qop", "home");
    ASSERT_TRUE(ExportSettings(file, folder, "qo", [](auto&, std::string content) { return std::optional(content); }));
    SetSettingsFolder(folder);

    save("Chart.qop", "office");
    save("Index.qop", "office");
    // Pads the ids with blanks at the end; the import must still find the page it replaces and not
    // add a second one.
    ASSERT_TRUE(RunSql(OpenSqlFile(store, BlobTable).get(), "UPDATE tn_string_data SET id = id || '  '"));
    CreateFolder(store + ".new"); // so that nothing can be written
    EXPECT_FALSE(import([] { }));
    // After the failure both pages are as they were, not just the one that was to be replaced.
    expect("office", "office");
    DeleteFolder(store + ".new");
    // Saves a page after the user has agreed but before the stores are joined. It must survive, so
    // the join has to start from the store as it is then and not from an earlier copy.
    EXPECT_TRUE(import([&] { save("Index.qop", "just now"); }));
    expect("home", "just now");
    DeleteFolder(folder);
}
