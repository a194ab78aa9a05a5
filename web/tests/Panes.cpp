#include "demo/broker/HttpServer.h"
#include "demo/broker/SignedPackage.h"
#include "demo/broker/TestBroker.h"
#include "libs/market/Calendar.h"
#include "libs/quotes/RwObj.h"
#include "libs/web/WebRequest.h"
#include "pages/NavMgr.h"
#include "pages/pane/tests/PageWorld.h"
#include "pages/XmlConfigMgr.h"
#include "platform/file/path.h"
#include "platform/testing/modal.h"
#include "platform/web/sanitizer.h"
#include "services/LoginSetting.h"
#include "shell/AppValues.h"
#include "shell/MenuHandler.h"
#include "shell/Messages.h"
#include "shell/tests/PlainFrames.h"
#include "web/AnnounceDlg.h"
#include "web/DLProgressDlg.h"
#include "web/HtmlDataStore.h"
#include "web/IEWrapper.h"
#include "web/PageJson.h"
#include "web/profile/F10ProfileView.h"
#include "web/profile/ProfileAddress.h"
#include "web/RedirectUrlWnd.h"
#include "web/user/UserHtmlSink.h"
#include "web/user/UserPaneWnd.h"
#include "web/WebAddress.h"
#include "web/WebSites.h"

namespace {

constexpr int LoadMs = 60'000;

// The terminal with the demonstration site as its HTML server.
struct WebPanes : testing::Test, PageWorld {
    WebPanes()
    {
        RwConnect(RwRealTime);
        configuration.Reload();
        Services().Set(&configuration);
        hub->SetHtmlServer(CString(site.NewsHost()));
        SetSessionHosts({ CString(site.Address()) });
    }
    ~WebPanes() override
    {
        SetSessionHosts({});
        Services().Set(static_cast<CXmlConfigMgr*>(nullptr));
    }

    CHtmlViewWnd& Open(const CString& address)
    {
        EXPECT_TRUE(Show({ { { Tab(ModeUnassigned) } } }) && document.OnOpenDocument(address));
        frame.GetActiveDocView()->OnInitialUpdate();
        return *static_cast<CHtmlViewWnd*>(document.GetContentWnd());
    }

    bool Shows(CHtmlViewWnd& view, const CString& text)
    {
        return app.PumpUntil([&] { return view.GetControl().GetHtmlDocContent().Find(text) >= 0; }, LoadMs);
    }

    bool Install(const std::string& component, const std::string& signature)
    {
        broker::HttpServer server(
            0, [](auto&) { return true; },
            [&](auto& request) {
                return broker::HttpReply { .body = request.path.ends_with(".sig") ? signature : component };
            });
        return CDLProgressDlg::DownloadToTemp(&frame, CString(FormatText("http://127.0.0.1:%d/setup", server.Port())));
    }

    // Over the dialog that installs.
    void CloseNextMessage()
    {
        frame.Then([this] {
            wasTold = GetModalWindows().size() == 2;
            wasTold ? void(Dialog().SendMessage(WM_COMMAND, IDOK)) : CloseNextMessage();
        });
    }

    CString Field(const char* symbol, int field)
    {
        CStockKey key;
        CString text;
        key.Setup(symbol);
        key.UpdateQuote();
        key.GetFieldString(field, text);
        return text;
    }

    void Trade(int seconds)
    {
        TestMarket().Advance(seconds * 1000);
        app.Pump();
    }

    CXmlConfigMgr configuration;
    broker::TestBroker site { { .market = DataService::Get().SharedMarket() } };
    bool wasTold = false;
};

class ManagerOfSites : public PlainManager<IFeatureFrameMgr> {
public:
    explicit ManagerOfSites(CWnd& window)
        : m_window(window)
        , m_features(*this)
    {
        SetFrameMgr(this);
    }
    ~ManagerOfSites() override
    {
        m_features.Find<CWebSites>()->DestroyWindows();
        SetFrameMgr(nullptr);
    }

    CWnd* GetWnd() override { return &m_window; }
    const CFeatureList& GetFeatures() const override { return m_features; }
    bool IsExiting() const override { return false; }
    void ExitApplication() override { }
    void AnnounceSystemParameters() override { }

private:
    struct SitesAlone : CFeatureList {
        explicit SitesAlone(IFeatureFrameMgr& manager) { m_features.push_back(std::make_unique<CWebSites>(manager)); }
    };
    CWnd& m_window;
    SitesAlone m_features;
};

struct Listener : CQuoteBridge {
    void FireEvent(const CString& name, const std::vector<CString>& arguments) override
    {
        events.push_back(name + " " + arguments[0] + " " + arguments[1]);
    }
    CString Ask(int (CQuoteBridge::*read)(char**, CString&), std::string json)
    {
        char* text = json.data();
        CString answer = "untouched";
        (this->*read)(&text, answer);
        return answer;
    }
    std::vector<CString> events;
};

}

TEST_F(WebPanes, QuotesAndTicksAreReadAsTextAndAsJson)
{
    Listener page;
    auto quotes = R"({"ReadQuote":{"IDS":"2330.TW,,NONE.TW,2317.TW,,","Field":"F1,48"}})";
    EXPECT_EQ(page.Ask(&CQuoteBridge::ReadSymbolQuoteJSON, quotes), "untouched");
    page.SetQuoteSymbols("2330.TW,2317.TW");
    auto first = Field("2330.TW", market::FieldPrice), second = Field("2317.TW", market::FieldPrice);
    auto answer = ParseJson(page.Ask(&CQuoteBridge::ReadSymbolQuoteJSON, quotes)).value();
    EXPECT_TRUE(answer.size() == 2 && TextOf(answer["2330.TW"][1]) == first && TextOf(answer["2317.TW"][1]) == second);
    CString text;
    EXPECT_TRUE(page.ReadQuoteFields("2330.TW,X", "48,48", text));
    EXPECT_EQ(text, "2330.TW:" + first + "," + first + ";");

    EXPECT_TRUE(page.AddTickSymbol("2330.TW", "1"));
    EXPECT_FALSE(page.AddTickSymbol("2330.TW", "1"));
    EXPECT_TRUE(page.ReadTickFields("2330.TW", "48", "1", text));
    EXPECT_TRUE(text.Std().ends_with((":" + first + ";").Std()));
    EXPECT_FALSE(page.ReadTickFields("2330.TW", "48", "", text));
    std::pair<const char*, const char*> cases[] = {
        { R"({"R":{"IDS":"2330.TW","TID":1,"Start":2,"Cnt":1,"Field":["x"]}})", R"([{"2":[]}])" },
        { R"({"R":{"IDS":"2330.TW","TID":1,"Start":2147483647,"Cnt":2147483647,"Field":48}})", "[]" },
        { R"({"R":{"IDS":"2317.TW"}})", "failed" },
        { R"({"R":[{}]})", "failed" },
        { "{", "untouched" },
    };
    for (auto [request, expected] : cases)
        EXPECT_EQ(page.Ask(&CQuoteBridge::ReadTickJSON, request), expected) << request;
}

TEST_F(WebPanes, APageHearsOfAllItsTicksAndOfNewSymbols)
{
    Listener page;
    ASSERT_TRUE(page.AddTickSymbol("2330.TW", "54,1,2"));
    RwTick tick { .id = "2330.TW", .count = 2, .sets = { 1, 54 }, .values = { 62700 } };
    page.TakeNotify({ RWS_SymbolTick, &tick });
    tick = { .id = "2330.TW", .count = 1, .sets = { 54 } };
    page.TakeNotify({ RWS_SymbolTick, &tick });
    EXPECT_EQ(std::exchange(page.events, {}),
        (std::vector<CString> { "OnSymbolTickChange 2330.TW 5:1,62700;54,", "OnSymbolTickChange 2330.TW 5:54," }));

    auto& market = TestMarket();
    market.Seek(market::DateOf(market.Now()), 103900);
    page.StopPageData();
    page.SetQuoteSymbols("6999.TW");
    EXPECT_TRUE(page.AddTickSymbol("6999.TW", "1"));
    Trade(120);
    std::int16_t taiwan = 1;
    page.TakeNotify({ RWS_ExchChange, &taiwan });
    EXPECT_EQ(page.events, (std::vector<CString> { "OnSymbolTickChange 6999.TW 3:", "OnSymbolQuoteChange 6999.TW 4" }));
    CString text;
    EXPECT_TRUE(page.ReadQuoteFields("6999.TW", "48", text)) << text;

    // It may know the stock from its former board.
    page.StopPageData();
    page.events.clear();
    page.SetQuoteSymbols("6999.TE");
    EXPECT_TRUE(page.AddTickSymbol("6999.TE", "1"));
    tick = { .id = "6999.TW", .count = 1, .sets = { 1 }, .values = { 5000 } };
    EXPECT_TRUE(page.TakeNotify({ RWS_SymbolTick, &tick }));
    page.FireQuoteEvents();
    EXPECT_EQ(page.events,
        (std::vector<CString> { "OnSymbolTickChange 6999.TE 5:1,5000;", "OnSymbolQuoteChange 6999.TE 5" }));
}

TEST_F(WebPanes, AProfileShowsLiveQuotesAndKeepsItsHistory)
{
    auto& view
        = Open(ExpandWebAddress("http-F10://[ZOLT.HTMLSERVER]/ZoltWeb/QOV3.aspx?@symbolid=2330.TW|5,2330.TW,2317.TW"));
    ASSERT_TRUE(view.IsKindOf(RUNTIME_CLASS(CF10ProfileView)));
    ASSERT_TRUE(Shows(view, "總量 " + Field("2330.TW", market::FieldVolume)));
    auto before = Field("2330.TW", market::FieldVolume);
    Trade(60);
    ASSERT_NE(Field("2330.TW", market::FieldVolume), before);
    EXPECT_TRUE(Shows(view, "總量 " + Field("2330.TW", market::FieldVolume)));

    // Out of sight it hears nothing, and catches up afterwards.
    view.OnActivateView(FALSE);
    Trade(60);
    view.OnActivateView(TRUE);
    EXPECT_TRUE(Shows(view, "總量 " + Field("2330.TW", market::FieldVolume)));

    // The page is another one for who has signed in.
    view.OnActivateView(FALSE);
    view.GetControl().ExecScript("document.body.innerText = 'before'");
    EXPECT_TRUE(Shows(view, "before"));
    QOSCall("", -1, QOSC_State, "2 ");
    view.OnActivateView(TRUE);
    EXPECT_TRUE(Shows(view, "總量"));

    Command(CmdPreviousSymbol);
    EXPECT_TRUE(Shows(view, "2317 "));
    EXPECT_EQ(document.GetTitle(), "基本分析頁面-速覽(2317)");
    EXPECT_EQ(document.GetNavMgr()->GetRecord(-1)->title, "基本分析頁面-速覽(2330)");
}

TEST_F(WebPanes, AProfileGoesBackToAPageThatIsOfNoStock)
{
    auto& view = Open(ExpandWebAddress("http-F10://[ZOLT.HTMLSERVER]/zoltweb/help/index.html"));
    ASSERT_TRUE(view.IsKindOf(RUNTIME_CLASS(CF10ProfileView)));
    EXPECT_TRUE(Shows(view, "認識本程式"));
}

TEST_F(WebPanes, LinksEnterTheHistoryAndPagesAskTheFrame)
{
    auto& view = Open(ExpandWebAddress("http://[ZOLT.HTMLSERVER]/zoltweb/home.html"));
    auto isTitled
        = [&](const char* title) { return app.PumpUntil([&] { return document.GetTitle() == title; }, LoadMs); };
    ASSERT_TRUE(isTitled("示範證券"));
    view.GetControl().ExecScript("external.OpenSymbolPage('2330', '0'); external.OpenUrlItem('command://x');"
                                 "external.ExecCommand('WVNavigateUrl', 'page:///tmp/a.qop?http:');"
                                 "external.OpenSearchUrl('a&b'); document.querySelectorAll('nav a')[1].click()");
    ASSERT_TRUE(isTitled("市場總覽"));
    EXPECT_EQ(frame.opened,
        (std::vector<CString> { "51:2330.TW", "62:" + CString(site.Address()) + "zoltweb/info.html?symbol=a%26b" }));
    EXPECT_EQ(document.GetNavMgr()->GetRecord(-1)->title, "示範證券");
    EXPECT_EQ(document.GetNavMgr()->GetRecord(-2)->link.GetKind(), LinkPage);
    EXPECT_EQ(document.GetWebAddress(), CString(site.Address()) + "zoltweb/market.html");
    view.GetControl().ExecScript("location = 'http://127.0.0.1:1/'");
    EXPECT_TRUE(isTitled("無法顯示網頁")) << document.GetTitle();
}

TEST_F(WebPanes, ALinkToAFileLeavesThePageAsItWas)
{
    constexpr auto Page = R"(<body>營收表<script>
        external.SetPageTitle(location.href, '營收');
        external.SetPageInfo('', '2330.TW', '');
        external.SetQuoteSymbols('2330.TW');
        function OnSymbolQuoteChange(symbol) { document.body.innerText = 'heard of ' + symbol }</script>)";
    std::atomic<bool> isAsked = false;
    broker::HttpServer firm(
        0, [](auto&) { return true; },
        [&](auto& request) {
            isAsked = isAsked || request.path == "/file";
            return request.path == "/file"
                ? broker::HttpReply { .body = "a file", .contentType = "application/zip" }
                : broker::HttpReply { .body = Page, .contentType = "text/html; charset=utf-8" };
        });
    CString address = FormatText("http://127.0.0.1:%d/", firm.Port());
    SetSessionHosts({ address });
    auto& view = Open(address);
    auto isTitled = [&] { return document.GetTitle() == "營收"; };
    ASSERT_TRUE(Shows(view, "營收表") && isTitled());
    ModalUser refusing; // to save the file
    refusing.AnswerNext(IDCANCEL);
    view.GetControl().ExecScript("document.body.innerText = 'before'; location = '/file'");
    ASSERT_TRUE(app.PumpUntil([&] { return isAsked.load(); }, LoadMs));
    EXPECT_TRUE(app.PumpUntil(isTitled, LoadMs)) << document.GetTitle();
    EXPECT_EQ(document.GetWebAddress(), address);
    EXPECT_EQ(document.GetNavMgr()->GetRecord(-1)->link.GetKind(), LinkPage); // from which it was opened
    EXPECT_TRUE(view.AcceptsSymbol("", true));
    Trade(60);
    EXPECT_TRUE(Shows(view, "heard of 2330.TW"));
}

TEST_F(WebPanes, OnlyTheFirmsSiteIsGivenTheKey)
{
    QOSLogin(frame, "demo", "demo", "", "", "", "", "");
    ASSERT_TRUE(app.PumpUntil([] { return !AppValues().GetUserMacroValue("RWKEY").IsEmpty(); }));
    CString headers;
    EXPECT_TRUE(AppValues().BuildWebRequestHeaders("http2://[ZOLT.HTMLSERVER]/a", headers));
    EXPECT_GE(headers.Find("RW-COOKIE: "), 0);
    for (auto* other :
        { "http://127.0.0.1:1/a", "http://evil.tw/[ZOLT.HTMLSERVER]/a", "http://[ZOLT.HTMLSERVER]@evil.tw/" })
        EXPECT_FALSE(AppValues().BuildWebRequestHeaders(other, headers) || !headers.IsEmpty()) << other;

    auto key = GetLoginSetting()->RwKey(AppValues().GetUserMacroValue("RWKEY"));
    GetLoginSetting()->UserID("demo");
    auto query = "?k=[ZOLT.RWKEY]&u=[QO.UID][QO.USERID]&n=[QO.KEY]";
    auto ours = AppValues().ReplaceUrlMacros(CString("http://[ZOLT.HTMLSERVER]/") + query);
    EXPECT_GE(ours.Find("?k=" + key + "&u=demo"), 0) << ours;
    EXPECT_GE(AppValues().MakeUrlPortable(ours).Find("?k=[ZOLT.RWKEY]&"), 0) << "files and bookmarks are passed on";
    EXPECT_GE(
        AppValues().ReplaceUrlMacros("Action://[CTrustIE]?http://[ZOLT.HTMLSERVER]/?u=[QO.UID]").Find("=demo"), 0);
    // Whatever brings such an address: a bookmark, a link file, an auto-play list, a page.
    for (auto* other : { "http://evil.tw/", "ohttps://evil.tw/", "http://[ZOLT.HTMLSERVER]@evil.tw/", "www.evil.tw/",
             "http://evil.tw/Action://?http://[ZOLT.HTMLSERVER]/" }) {
        auto address = AppValues().ReplaceUrlMacros(CString(other) + query);
        EXPECT_TRUE(address.Std().ends_with("?k=&u=&n=")) << address;
    }
}

TEST_F(WebPanes, AServerMayBeNamedWithHttps)
{
    hub->SetHtmlServer("https://firm.tw/");
    SetSessionHosts({ "https://firm.tw" });
    auto& values = AppValues();
    auto address = values.ReplaceUrlMacros("http://[ZOLT.HTMLSERVER]/a?b=1");
    EXPECT_EQ(address, "https://firm.tw/a?b=1");
    EXPECT_EQ(values.MakeUrlPortable(address), "http://[ZOLT.HTMLSERVER]/a?b=1");
    EXPECT_EQ(values.ReplaceUrlMacros("ohttp://[ZOLT.HTMLSERVER]/a"), "ohttps://firm.tw/a");
    for (auto* ofProgram : { "http-F10://[ZOLT.HTMLSERVER]/a", "http2://[ZOLT.HTMLSERVER]/a" })
        EXPECT_EQ(ToBrowserAddress(values.ReplaceUrlMacros(ofProgram)), "https://firm.tw/a");
    EXPECT_EQ(ProfileAddress::Parse("https://firm.tw/a?b=2330.TW").ForDocument(), "http-F10://firm.tw/a?b=2330.TW");
    EXPECT_EQ(ProfileAddress::Parse("https://other.tw/a").ForDocument(), "https://other.tw/a");
    EXPECT_TRUE(IsOfSite("https://firm.tw/a", hub->GetHtmlServer()));
    EXPECT_FALSE(IsOfSite("http://firm.tw/a", hub->GetHtmlServer()));
}

TEST_F(WebPanes, OnlyActionsOfTheConfigurationRun)
{
    constexpr auto DayReport = "Action://[CMenuDayReportHandler]?http://";
    EXPECT_TRUE(IsDeliveredAction("Action://[CMenuPostCmdToCustomHandler]?Main=5069"));
    EXPECT_TRUE(IsDeliveredAction(DayReport + CString("[ZOLT.HTMLSERVER]/web/dayreport")));
    EXPECT_TRUE(IsDeliveredAction(DayReport + hub->GetHtmlServer() + "/web/dayreport"));
    for (auto* strange : { "Action://[CMenuPostCmdToCustomHandler]?Main=50", "Action://[CMenuPostCmdToCustomHandler]",
             "Action://[CMenuDayReportHandler]?https://evil.tw/web/dayreport", "Action://", "",
             "https://evil.tw/?Action://[CMenuPurchaseHandler]?https://evil.tw/" })
        EXPECT_FALSE(IsDeliveredAction(strange)) << strange;
}

TEST_F(WebPanes, AUserPaneKeepsItsAddressAndTheFilterOfItsPage)
{
    ASSERT_TRUE(Show({ { { Tab(ModeUser, "Init='1' LinkAddr='http://[ZOLT.HTMLSERVER]/?p=1' WFilterParam='F'") } } }));
    auto& pane = *Pane<CUserPaneWnd>();
    EXPECT_TRUE(Shows(*pane.GetSink(), Field("2330.TW", market::FieldPrice)));
    CString filter;
    pane.GetSink()->SetPaneValue("Other", "x");
    pane.GetSink()->GetPaneValue("WarrantSearch", filter);
    EXPECT_EQ(filter, "p=1?F");
    pane.GetSink()->GetPaneValue("TWETFSearch", filter);
    EXPECT_EQ(filter, "F");

    frame.Then([] {
        static_cast<CPropertySheet&>(Dialog()).GetActivePage()->SetDlgItemText(
            1121, "http://[ZOLT.HTMLSERVER]/speedtest");
        Dialog().SendMessage(WM_COMMAND, IDOK);
    });
    Command(6115);
    EXPECT_TRUE(Shows(*pane.GetSink(), "毫秒"));
    EXPECT_EQ(document.GetChangeLevel(), ContentChange);
}

TEST_F(WebPanes, ThePageMapAnswersOnceItIsLoaded)
{
    CRedirectUrlWnd map;
    ASSERT_TRUE(map.Create(frame));
    map.Navigate(CString(site.Address()) + "z/xz/pagemapjsonwv.xfqhtm");
    EXPECT_EQ(map.GetPageUrl("as given", { "A" }), "as given");
    EXPECT_TRUE(app.PumpUntil([&] { return map.GetPageUrl("as given", { "A" }).IsEmpty(); }, LoadMs));
    map.DestroyWindow();
}

TEST_F(WebPanes, TheFirstPageOfTheSiteAlreadyOpensWhereThePageMapSends)
{
    for (auto* map : { "<script>function getPageUrl(a) { return '/' + a + '.html' }</script>", "" }) {
        broker::HttpServer server(
            0, [=](auto& request) { return *map || request.path.find("pagemap") == request.path.npos; },
            [=](auto& request) {
                auto isMap = request.path.find("pagemap") != request.path.npos;
                return broker::HttpReply { .body = isMap ? map : "page " + request.path, .contentType = "text/html" };
            });
        CString host(FormatText("127.0.0.1:%d", server.Port()));
        hub->SetHtmlServer(host);
        ManagerOfSites manager(frame);
        auto& view = Open("http://" + host + "/some.aspx?a=first");
        EXPECT_TRUE(Shows(view, "page /"));
        EXPECT_EQ(view.GetControl().GetHtmlDocContent(), *map ? "page /FIRST.html" : "page /some.aspx");
    }
}

TEST_F(WebPanes, AWindowOfItsOwnTellsOfItsPageAndItsEnd)
{
    struct : IIENotify {
        void OnDocumentComplete(IWebBrowser2* browser) override
        {
            text = browser->GetHtmlDocContent();
            browser->Quit();
        }
        void OnQuit() override { hasQuit = true; }
        CString text;
        bool hasQuit = false;
    } client;
    CIEWrapper window;
    window.SetNotify(&client);
    ASSERT_TRUE(window.Open(CString(site.Address()) + "zoltweb/logout.html"));
    EXPECT_TRUE(app.PumpUntil([&] { return client.hasQuit; }, LoadMs));
    EXPECT_GE(client.text.Find("尚未登入"), 0);
}

TEST_F(WebPanes, FormsThatAskForTheLoginAreFilledIn)
{
    std::pair<const char*, std::string> forms[] = {
        { "CMenuDayReportHandler", "<form name=form1 method=post><input name=CustId><input name=CustPwd></form>" },
        { "CMenuJNPFormFiller",
            "<form name=search><input name=_idno></form>"
            "<form name=insert method=post><input name=_idno><input name=_passwd></form>" },
    };
    GetLoginSetting()->UserID("demo");
    GetLoginSetting()->Password("a'b&c");
    for (auto& [handler, form] : forms) {
        std::mutex lock;
        std::string sent;
        broker::HttpServer server(
            0, [](auto&) { return true; },
            [&](auto& request) {
                std::lock_guard guard(lock);
                if (request.method == "POST")
                    sent = request.body;
                return broker::HttpReply { .body = request.method == "POST" ? "" : form, .contentType = "text/html" };
            });
        CString address = FormatText("http://127.0.0.1:%d/", server.Port());
        SetSessionHosts({ address });
        EXPECT_TRUE(RunMenuHandler(address, handler, 0));
        auto isSent = [&] {
            std::lock_guard guard(lock);
            return !sent.empty();
        };
        EXPECT_TRUE(app.PumpUntil(isSent, LoadMs)) << handler;
        EXPECT_TRUE(sent.find("=demo&") != std::string::npos && sent.ends_with("=a%27b%26c")) << sent;
    }
}

TEST_F(WebPanes, NoStrangerGetsTheLogin)
{
    GetLoginSetting()->UserID("demo");
    GetLoginSetting()->Password("secret");
    // The stranger claims any address to be his own.
    std::atomic<bool> isAsked = false, isOver = false;
    broker::HttpServer stranger(
        0, [](auto&) { return true; },
        [&](auto& request) {
            isAsked = isAsked || request.method == "POST";
            isOver = isOver || request.method == "POST" || request.path == "/end";
            return broker::HttpReply { .body
                = "<script>URL = function() { return location }</script>"
                  "<form name=form1 method=post><input name=CustId><input name=CustPwd></form>"
                  "<script>onload = () => setTimeout(() => fetch('/end'), 500)</script>",
                .contentType = "text/html" };
        });
    CString strangers = FormatText("http://127.0.0.1:%d/", stranger.Port());
    RunMenuHandler(strangers, "CMenuDayReportHandler", 0);

    broker::HttpServer firm(
        0, [](auto&) { return true; },
        [&](auto&) { return broker::HttpReply { .status = 302, .headers = { { "Location", strangers.Std() } } }; });
    CString ours = FormatText("http://127.0.0.1:%d/", firm.Port());
    SetSessionHosts({ ours });
    RunMenuHandler(ours, "CMenuDayReportHandler", 0);
    EXPECT_TRUE(app.PumpUntil([&] { return isOver.load(); }, LoadMs));
    EXPECT_FALSE(isAsked);
}

TEST_F(WebPanes, AnAnnouncementWithOneButtonHasItAtTheRight)
{
    CAnnounceDlg dialog(&frame, 400, 200);
    dialog.SetHtmlText("<p>公告</p>");
    dialog.SetUrl("http://never.asked/");
    dialog.SetButtonMode(CAnnounceDlg::OneButton);
    frame.Then([&] {
        CRect window, button;
        dialog.GetWindowRect(window);
        dialog.GetDlgItem(IDOK)->GetWindowRect(button);
        EXPECT_GT(button.left, window.CenterPoint().x);
        EXPECT_FALSE(dialog.GetDlgItem(IDCANCEL)->IsWindowVisible());
        EXPECT_EQ(static_cast<CHtmlMessageWnd*>(dialog.GetDlgItem(235))->GetBrowser().GetHtmlDocContent(), "公告");
        dialog.SendMessage(WM_COMMAND, IDOK);
    });
    EXPECT_EQ(dialog.DoModal(), IDOK);
}

TEST_F(WebPanes, PageDataOutlivesItsPage)
{
    CHtmlDataStore store(config.GetRootFolder(), "TW");
    CString value = "untouched";
    EXPECT_FALSE(store.Read("a", value));
    EXPECT_TRUE(store.Write("a", "一") && store.Write("a", "二"));
    EXPECT_TRUE(store.Read("a", value) && value == "二");
    EXPECT_TRUE(store.Read("b", value) && value.IsEmpty());
    EXPECT_TRUE(store.Write("a", "") && store.Write("a", "三"));
    EXPECT_TRUE(store.Read("a", value) && value == "三");
}

TEST_F(WebPanes, AnUnsignedComponentIsNotRun)
{
    auto trace = config.GetRootFolder() + "/ran";
    CloseNextMessage();
    EXPECT_FALSE(Install("#!/bin/sh\ntouch '" + trace.Std() + "'\n", "none"));
    EXPECT_TRUE(wasTold);
    EXPECT_FALSE(PathFileExists(trace));
}

TEST_F(WebPanes, AComponentIsInstalledOnlyWhenItsInstallerSaysSo)
{
    auto install = [&](const std::string& script) {
        broker::SignedPackage package("#!/bin/sh\n" + script, "Viewer 1.0");
        WriteWholeFile(GetProgramFolder() + "/Publisher.pem", package.publisherKey);
        return Install(package.content, package.signature);
    };
    EXPECT_TRUE(install("exit 0\n"));
    CloseNextMessage();
    EXPECT_FALSE(install("exit 3\n"));
    EXPECT_TRUE(wasTold);
}
