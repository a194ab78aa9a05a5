/*
 * Runs the symbol box of a tool bar in a real window with simulated keys, mouse and search
 * results. BoxSite is the owner: it lets the bar create its controls and writes down each
 * execution. The fixture builds the bar, and most tests then feed results straight to the edit
 * control, which makes late or changed answers repeatable. The last tests turn to the search task
 * itself, whose answer comes back as a window message.
 */
#include "ui/SymbolBox.h"
#include "demo/testing/TestMarket.h"
#include "platform/res/module.h"
#include "platform/testing/app.h"
#include "platform/testing/inject.h"
#include "platform/toolkit/toolkit.h"
#include "platform/win/hand.h"
#include "ui/ToolBar.h"
#include "util/RecentSymbols.h"
#include "util/Services.h"
#include "util/SysParam.h"

#include <gtest/gtest.h>

namespace {

class BoxSite : public CWnd, public CXTPCommandBarsSiteBase {
public:
    BoxSite()
    {
        auto* name = AfxRegisterWndClass(CS_DBLCLKS, LoadCursor(IDC_ARROW));
        CreateEx(0, name, "Bars", WS_OVERLAPPEDWINDOW, 100, 100, 900, 300, nullptr, nullptr);
        InitCommandBars(this);
        ShowWindow(SW_SHOW);
    }
    // The bars see each message first; otherwise keys meant for a box or its list would be handled
    // as ordinary input of the window.
    BOOL PreTranslateMessage(MSG* message) override
    {
        return GetCommandBars()->PreTranslateMessage(message) || CWnd::PreTranslateMessage(message);
    }
    BOOL OnNotify(WPARAM wParam, LPARAM lParam, LRESULT* result) override
    {
        auto* notification = reinterpret_cast<const NMXTPCONTROL*>(lParam);
        if (notification->hdr.code != XTP_NOTIFY_EXECUTE)
            return CWnd::OnNotify(wParam, lParam, result);
        // Each execution adds the text and a space, or "? " when the box wants the search. So "23?
        // 2330.TW " means a search for 23 and then a symbol, and a doubled entry would show.
        if (auto* box = DYNAMIC_DOWNCAST(CFAPSymbolComboBox, notification->control))
            executed += box->GetEditText() + (box->TakeWantsSearch() ? "? " : " ");
        *result = 1;
        return TRUE;
    }
    // The bar replaces the entry of a group by its own controls here; without this handler the
    // symbol box would not come about.
    LRESULT OnCreateControl(WPARAM, LPARAM request)
    {
        auto& create = *reinterpret_cast<XTPCREATECONTROL*>(request);
        if (auto* bar = DYNAMIC_DOWNCAST(CQOToolBar, create.bar))
            bar->CreateGroupControl(create);
        return 0;
    }
    CString executed;
    DECLARE_MESSAGE_MAP()
};
BEGIN_MESSAGE_MAP(BoxSite, CWnd)
ON_MESSAGE(WM_XTP_CREATECONTROL, OnCreateControl)
END_MESSAGE_MAP()

class SymbolBoxTest : public testing::Test {
protected:
    SymbolBoxTest()
    {
        Services().Set(&parameters);
        bar = DYNAMIC_DOWNCAST(CQOToolBar, site.GetCommandBars()->Add("Bar", xtpBarTop, RUNTIME_CLASS(CQOToolBar), 1));
        constexpr UINT Buttons[] = { 1, SymbolBoxGroup };
        bar->SetButtons(Buttons, 2);
        // The box can be asked for only after the layout is finished and the pending messages are
        // done.
        bar->FinishLayout();
        app.Pump();
        box = bar->GetSymbolBox();
    }
    ~SymbolBoxTest() override
    {
        // The window goes first, while the parameters can still be reached; then Services must
        // forget them, since it was given a pointer to a member of this fixture.
        site.DestroyWindow();
        Services() = CServices();
    }
    CString Rows() const
    {
        CString rows;
        for (int i = 0; i < box->GetCount(); ++i)
            rows += box->GetText(i) + " ";
        return rows;
    }

    TestApp app;
    CSysParam parameters;
    BoxSite site;
    CQOToolBar* bar = nullptr;
    CFAPSymbolComboBox* box = nullptr;
};

}

TEST_F(SymbolBoxTest, AGroupStandsForItsControls)
{
    ASSERT_TRUE(box);
    EXPECT_FALSE(bar->GetControls()->FindControl(UINT(SymbolBoxGroup)));
    // The single button and the group, two entries in all, have become six controls.
    EXPECT_EQ(bar->GetControls()->GetCount(), 6);
    EXPECT_TRUE(box->GetSymbolEdit());
}

TEST_F(SymbolBoxTest, ShowsFiftyResultsAndALineForMore)
{
    // The 51 symbols are one more than the list shows, so row 50 is the line for more. With
    // exactly 50 that line is missing, and a symbol of an exchange that isn't allowed gets no row.
    CSearchResultParam result { "23", {} };
    for (int i = 0; i < 51; ++i)
        result.symbols.push_back(CString(FormatText("23%02d.TW", i)));
    box->FillSearchResults(result);
    EXPECT_EQ(box->GetCount(), 51);
    EXPECT_EQ(box->GetText(50), CFAPSymbolComboBox::MoreRow);
    result.symbols.pop_back();
    box->FillSearchResults(result);
    EXPECT_EQ(box->GetCount(), 50);
    result.symbols = { "2330.TW", "2388.HK" };
    box->SetAllowedExchanges("TW");
    box->FillSearchResults(result);
    EXPECT_EQ(Rows(), "2330.TW ");
}

TEST_F(SymbolBoxTest, AChosenRowExecutesOnceAndTheLastAsksForTheSearch)
{
    box->AddString("2330.TW");
    box->AddString(CFAPSymbolComboBox::SeparatorRow);
    box->AddString(CFAPSymbolComboBox::MoreRow);
    box->SetEditText("23");
    // The separator can't be chosen, so nothing executes. The line for more executes the typed
    // text, not its own. After a symbol was chosen, the loss of the focus must not execute it
    // again.
    box->ChooseRow(1);
    EXPECT_EQ(site.executed, "");
    box->ChooseRow(2);
    EXPECT_EQ(site.executed, "23? ");
    box->ChooseRow(0);
    site.SetFocus();
    EXPECT_EQ(site.executed, "23? 2330.TW ");
}

TEST_F(SymbolBoxTest, LateResultsAreDropped)
{
    auto* edit = box->GetSymbolEdit();
    edit->SetFocus();
    edit->StartSearch("233");
    // The result is allocated here and never deleted, as whoever receives the message takes it
    // over. It counts only if its text is the one last searched for: 23 comes too late once 233
    // was started.
    auto answer = [&](const char* text) {
        edit->SendMessage(
            WM_SYMBOLSEARCH_RESULT, 0, reinterpret_cast<LPARAM>(new CSearchResultParam { text, { "2330.TW" } }));
    };
    answer("23");
    EXPECT_EQ(Rows(), "");
    answer("233");
    EXPECT_EQ(Rows(), "2330.TW ");
}

TEST_F(SymbolBoxTest, AListWithoutRowsClosesAndComesBackWithThem)
{
    TestUser user(app);
    auto* edit = box->GetSymbolEdit();
    auto answer = [&](const CString& text, std::vector<CString> symbols) {
        auto* result = new CSearchResultParam { text, std::move(symbols) };
        edit->SendMessage(WM_SYMBOLSEARCH_RESULT, 0, reinterpret_cast<LPARAM>(result));
    };
    edit->SetFocus();
    user.Type("23");
    answer("23", { "2317.TW" });
    ASSERT_TRUE(box->IsDropped());
    user.Type("99");
    box->UpdateMatches();
    // The answer must bear the text now in the box: 23 and 99 make 2399, and two backspaces lead
    // back to 23. No symbols close the list, but that must not keep it from opening again.
    answer("2399", {});
    EXPECT_FALSE(box->IsDropped());
    user.Key(VK_BACK);
    user.Key(VK_BACK);
    box->UpdateMatches();
    answer("23", { "2317.TW" });
    EXPECT_TRUE(box->IsDropped());
}

TEST_F(SymbolBoxTest, TheRowThatTheUserChoosesIsTheOneHeSaw)
{
    TestUser user(app);
    auto* edit = box->GetSymbolEdit();
    auto answer = [&](const char* text, std::vector<CString> symbols) {
        auto* result = new CSearchResultParam { text, std::move(symbols) };
        edit->SendMessage(WM_SYMBOLSEARCH_RESULT, 0, reinterpret_cast<LPARAM>(result));
    };
    // Selects the old text first, so that typing replaces it and each scene starts with 2317 and
    // 2330 in the list.
    auto openList = [&] {
        edit->SetFocus();
        edit->SetSel(0, -1);
        user.Type("23");
        answer("23", { "2317.TW", "2330.TW" });
    };
    openList();
    user.Key(VK_DOWN);
    user.Key(VK_DOWN);
    // The second row is selected when a new row comes in above it. The selection has to stay with
    // 2330.TW and not with the row number, which would now mean 2317.TW.
    answer("23", { "1233.TW", "2317.TW", "2330.TW" });
    user.Key(VK_RETURN);
    EXPECT_EQ(std::exchange(site.executed, {}), "2330.TW ");

    openList();
    user.Type("30"); // the rows are still those of the shorter text
    // The box says 2330 but the rows belong to 23, so the arrow finds nothing to choose and Return
    // enters the typed text.
    user.Key(VK_DOWN);
    user.Key(VK_RETURN);
    EXPECT_EQ(std::exchange(site.executed, {}), "2330 ");

    CPoint firstRow(10, 5);
    openList();
    user.Move(*box->GetList(), firstRow);
    answer("23", { "2317.TW", "2330.TW" });
    user.Key(VK_RETURN);
    EXPECT_EQ(std::exchange(site.executed, {}), "23 ") << "the mouse has only crossed it";
    openList();
    // Resting on a row doesn't select it for the keyboard either: the arrow starts at the first
    // row instead of going on to the second.
    user.Move(*box->GetList(), firstRow + CPoint(1, 0));
    user.Key(VK_DOWN);
    user.Key(VK_RETURN);
    EXPECT_EQ(std::exchange(site.executed, {}), "2317.TW ") << "the first one";

    openList();
    NoteLook();
    // The row under the pointer turns from 2317 into 2330 just before a hurried click, which must
    // then count for nothing.
    answer("23", { "2330.TW" });
    user.isHurried = true;
    user.Click(*box->GetList(), firstRow);
    user.isHurried = false;
    EXPECT_EQ(site.executed, "") << "he aimed at the one before";

    openList();
    user.Press(*box->GetList(), firstRow);
    // Here the row changes between press and release, so this click is void too, while the next
    // full click on the same spot takes 2330.TW.
    answer("23", { "2330.TW" });
    user.Release(*box->GetList(), firstRow);
    EXPECT_EQ(site.executed, "");
    user.Click(*box->GetList(), firstRow);
    EXPECT_EQ(site.executed, "2330.TW ");
}

TEST_F(SymbolBoxTest, TheListOpensForTypingOnly)
{
    TestUser user(app);
    auto* edit = box->GetSymbolEdit();
    auto opensFor = [&](const char* text) {
        auto* result = new CSearchResultParam { text, { "2330.TW" } };
        edit->SendMessage(WM_SYMBOLSEARCH_RESULT, 0, reinterpret_cast<LPARAM>(result));
        return box->IsDropped();
    };
    edit->SetFocus();
    user.Type("23");
    EXPECT_TRUE(opensFor("23"));

    // The owner refuses the choice and leaves the keyboard here.
    box->ChooseRow(0);
    // The timer message is sent by hand instead of waited for. The text is now the chosen symbol,
    // and an answer to it must not open the list, although the edit still has the focus.
    edit->SendMessage(WM_TIMER, 1001);
    EXPECT_FALSE(opensFor("2330.TW"));

    // An answer that arrives after Return finds the entry finished and leaves the list closed.
    user.Type("11");
    user.Key(VK_RETURN);
    EXPECT_FALSE(opensFor("11"));

    // With this setting off, typing on to 110 gets its rows but no open list; the rows are checked
    // to tell this from a dropped answer.
    parameters.RemRecentSymbol = false;
    user.Type("0");
    edit->SendMessage(WM_TIMER, 1001);
    EXPECT_FALSE(opensFor("110"));
    EXPECT_EQ(Rows(), "2330.TW ");
}

TEST_F(SymbolBoxTest, ABoxOfATicketEntersItsTextOnceWhenItIsLeft)
{
    auto* ticket = new CQOSymbolEditComboBox;
    bar->GetControls()->Add(ticket, 2);
    ticket->SetDropDownListStyle(TRUE);
    ticket->SetWidth(120);
    app.Pump();
    TestUser user(app);
    // Types, presses the key unless it is 0, then takes the focus away and returns what was
    // executed in between. Return followed by leaving must give the symbol once, and Escape must
    // give nothing even though the focus goes afterwards.
    auto enter = [&](const char* text, int key) {
        ticket->GetEditCtrl()->SetFocus();
        user.Type(text);
        if (key)
            user.Key(key);
        site.SetFocus();
        return std::exchange(site.executed, {});
    };
    EXPECT_EQ(enter("2330", 0), "2330 ");
    EXPECT_EQ(enter("2317", VK_RETURN), "2317 ");
    EXPECT_EQ(enter("1101", VK_ESCAPE), "");

    ticket->GetEditCtrl()->SetFocus();
    user.Type("11");
    ticket->ShowSearchResults({ "11", { "1101.TW" } });
    EXPECT_TRUE(ticket->IsDropped());
    // The 11 typed above is still there, as this call types nothing more. Escape with the list
    // open must discard it as well and bring back 2317, the last text entered.
    EXPECT_EQ(enter("", VK_ESCAPE), "") << "with the list open";
    EXPECT_EQ(ticket->GetEditText(), "2317");
}

TEST_F(SymbolBoxTest, TheReportBarHasAButtonForEachReport)
{
    // The bar's buttons come from these resources, so they are loaded before it is made.
    AfxSetResourceHandle(LoadLibrary("qoVersion"));
    auto* reports = DYNAMIC_DOWNCAST(
        CMatchReportToolBar, site.GetCommandBars()->Add("", xtpBarTop, RUNTIME_CLASS(CMatchReportToolBar), 7001));
    auto ids = [&] {
        std::vector<UINT> all;
        for (auto* control : *reports->GetControls())
            all.push_back(control->GetID());
        return all;
    };
    EXPECT_TRUE(reports->SetReportKinds(std::vector { 8, 9, 14 }));
    EXPECT_EQ(ids(), (std::vector<UINT> { 6290, 6275, 6276 }));
    // A second call replaces the buttons of the first. Of these two kinds only one button comes
    // out, and the result is false.
    EXPECT_FALSE(reports->SetReportKinds(std::vector { 11, 3 }));
    EXPECT_EQ(ids(), (std::vector<UINT> { 6278 }));

    constexpr UINT ColorPopup = 6286, DarkReports = 6287, LightReports = 6288;
    // The popup for colors was not among the ids above; it is looked up once the layout is
    // finished.
    reports->FinishLayout();
    auto* colors = DYNAMIC_DOWNCAST(CXTPControlPopup, reports->GetControls()->FindControl(ColorPopup));
    ASSERT_TRUE(colors);
    for (UINT id : { DarkReports, LightReports })
        EXPECT_TRUE(colors->GetPopupBar()->GetControls()->FindControl(id));
}

TEST_F(SymbolBoxTest, AWholeCodeIsFoundFirstInEachMarket)
{
    struct Asker : CWnd {
        LRESULT WindowProc(UINT message, WPARAM wParam, LPARAM lParam) override
        {
            if (message == WM_SYMBOLSEARCH_RESULT)
                answer.reset(reinterpret_cast<CSearchResultParam*>(lParam));
            return CWnd::WindowProc(message, wParam, lParam);
        }
        std::unique_ptr<CSearchResultParam> answer;
    } asker;
    HoldTestMarket(); // its clock would run on at the end of the program
    asker.CreateEx(0, AfxRegisterWndClass(0), "", WS_POPUP, CRect(), nullptr, 0);
    // A code may lack its leading zeros, as 1 for 0001, or begin with a dot; the exact symbol must
    // still be the first of the answer.
    for (auto [code, id] :
        { std::pair("0001", "0001.HK"), { "1", "0001.HK" }, { "2330", "2330.TW" }, { ".2330", "2330.TW" } }) {
        CSymbolSearchTask task(asker, code, 3);
        task.SetExchangeOrder({ 1, 7 });
        task.Run();
        // Lets the answer reach the window before it is examined.
        app.Pump();
        ASSERT_TRUE(asker.answer && !asker.answer->symbols.empty()) << code;
        EXPECT_EQ(asker.answer->symbols.front(), id);
    }
    asker.DestroyWindow();
}

TEST(SymbolSearch, ItsAnswerGoesWithTheWindowThatAsked)
{
    // No window is left to take the answer. There is nothing to compare: the test passes if Run
    // returns.
    HWND closed = nullptr;
    CSymbolSearchTask(closed, ".").Run();
}
