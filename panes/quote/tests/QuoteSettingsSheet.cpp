/*
 * Drives the settings sheet of the quote pane and the wizard through real windows, with clicks and
 * keys, and then reads the settings that come out. A modal window blocks its caller, so whatever
 * is to happen inside it is queued with the dialog helper before the call that opens it. The sheet
 * edits a working copy that the tests fill beforehand and inspect afterwards, while the user's
 * defaults live in a shared template and in storage. Control ids repeat from page to page, so the
 * active page decides which control an id means.
 */
#include "libs/symbols/SymbolListMgr.h"
#include "pages/pane/ModeTemplate.h"
#include "pages/pane/PaneData.h"
#include "pages/wizard/WizardPropertySheet.h"
#include "panes/quote/settings/ModePS_Quote.h"
#include "platform/ctl/listbox.h"
#include "platform/testing/drawn.h"
#include "platform/testing/inject.h"
#include "platform/testing/modal.h"
#include "services/tests/World.h"

namespace {

constexpr int SaveDefaultButton = 5051, RestoreDefaultButton = 5052;

class QuoteSettingsTest : public testing::Test {
protected:
    QuoteSettingsTest()
    {
        // The world has to run before anything else is set up, and the defaults are loaded anew so
        // that changes a former test made to the shared template do not carry over.
        EXPECT_TRUE(world.Start());
        Services().Set(&fonts);
        LoadUserDefaults();
    }
    ~QuoteSettingsTest() override
    {
        // Fails the test when a queued answer was never used, that is, when an expected dialog did
        // not appear.
        EXPECT_TRUE(dialogs.IsDone());
        Services().Set(static_cast<CPaneData*>(nullptr));
        // The font manager is a member of this object, so its registration must end before the
        // member does. The cast tells which service is cleared, which a bare nullptr could not.
        Services().Set(static_cast<CFontMgr2*>(nullptr));
    }

    // Of the page that the sheet shows, else of the sheet.
    static CWnd& Control(CWnd& sheet, int id)
    {
        // The page is asked first because a number such as 1198 stands for different boxes on
        // different pages. A window that is no property sheet makes the cast throw.
        auto* control = dynamic_cast<CPropertySheet&>(sheet).GetActivePage()->GetDlgItem(id);
        return control ? *control : *sheet.GetDlgItem(id);
    }
    static CString TextOf(CWnd& window)
    {
        CString text;
        window.GetWindowText(text);
        return text;
    }
    void Click(CWnd& sheet, std::initializer_list<int> ids)
    {
        // Each control is looked up just before its click, since a click before it may have turned
        // to another page.
        for (auto id : ids)
            user.Click(Control(sheet, id), CPoint(6, 6));
    }
    static CQuoteModeData& Defaults()
    {
        return dynamic_cast<CQuoteModeData&>(*GetModeTemplate()->GetModeData(ModeQuote));
    }

    World world;
    CFontMgr2 fonts;
    // Needs the application of the world, which must therefore be declared above it.
    TestUser user { world.app };
    ModalUser dialogs;
};

class QuoteSheetTest : public QuoteSettingsTest {
protected:
    enum { Header = 1200, Rotation = 1202, Seconds = 1122, Rows = 1124, SubTitles = 1206, SortWhole = 1178 };

    INT_PTR Run(std::function<void()> work)
    {
        // The work is queued first, because DoModal returns only when the sheet has closed.
        dialogs.OnNext([work](CWnd&) { work(); });
        return sheet.DoModal();
    }
    void Click(std::initializer_list<int> ids) { QuoteSettingsTest::Click(sheet, ids); }
    CWnd& Control(int id) { return QuoteSettingsTest::Control(sheet, id); }

    CModePS_Quote sheet { nullptr };
    // Refers into the sheet and so must be declared after it. It stays valid over several runs,
    // and each run starts from what the last one left.
    CQuoteModeData& settings = sheet.GetWorkingCopy();
};

}

TEST_F(QuoteSheetTest, IsNamedAfterItsKindOfPane)
{
    Run([&] { EXPECT_EQ(TextOf(sheet), "報價組合設定"); });
}

TEST_F(QuoteSheetTest, EachBoxChangesItsOwnSetting)
{
    using Reader = std::function<int(CQuoteModeData&)>;
    const std::pair<int, Reader> boxes[] = { { 1198, &CQuoteModeData::GetLockSymbol },
        { 1205, &CQuoteModeData::GetLockGroup }, { 1200, &CQuoteModeData::GetShowHeader },
        { 1201, &CQuoteModeData::GetShowUpDownSymbol }, { 1203, &CQuoteModeData::GetShowSuttle },
        { 1204, &CQuoteModeData::ShowCursor }, { 1207, &CQuoteModeData::GetBkCue },
        { 1199, &CQuoteModeData::GetShowTitle }, { 1202, &CQuoteModeData::GetCycleMode },
        { 1178, &CQuoteModeData::GetPartialSort }, { 1206, &CQuoteModeData::GetShowSubTitle } };
    // Without this count the next test expects boxes 1206 and 1178 to be disabled, and a disabled
    // box would ignore its click.
    settings.SetSubTitleCnt(2);
    for (auto& box : boxes) {
        // The changes of earlier rounds stay in the settings, so each round compares with a copy
        // taken just before it. Every setting is read after each click, which also catches a box
        // wired to its neighbor's setting.
        CQuoteModeData before(settings);
        ASSERT_EQ(Run([&] { Click({ box.first, IDOK }); }), IDOK);
        for (auto& [id, read] : boxes)
            EXPECT_EQ(read(settings) != read(before), id == box.first) << id << " after " << box.first;
    }
}

TEST_F(QuoteSheetTest, LeavesAloneWhatTheUserDidNotTouch)
{
    // These names belong to nothing that exists. The pages for categories and signals, which drop
    // such names when they are shown, are not opened here, so OK must hand everything back as it
    // was.
    settings.SetTitleListID("Gone");
    settings.SetFontSize(17);
    settings.SetGroupIDs({ "Gone" });
    settings.SetGroupTypes({ ListGroup });
    settings.SetSelectAlertIDs({ "Signal" });
    Run([&] {
        EXPECT_FALSE(Control(SubTitles).IsWindowEnabled());
        EXPECT_FALSE(Control(SortWhole).IsWindowEnabled());
        Click({ IDOK });
    });
    EXPECT_EQ(settings.GetTitleListID(), "Gone");
    EXPECT_EQ(settings.GetFontSize(), 17);
    EXPECT_EQ(settings.GetGroupIDs().size(), 1u);
    EXPECT_EQ(settings.GetSelectAlertIDs().size(), 1u);
}

TEST_F(QuoteSheetTest, ChoosesAlertsByMarketAndStrategy)
{
    enum { SignalPage = 2, Column = 1201, Market = 1275, Offered = 1227, Chosen = 1228, Add = 1107, Remove = 1108 };
    enum { HongKongThreshold = 1199, TaiwanVolume = 1121 };
    settings.SetSelectAlertIDs({ "AL000005.TW", "Gone" });
    settings.SetAlertConditions({ { 1, 0, 1, { 300 } } });
    Run([&] {
        sheet.SetActivePage(SignalPage);
        auto& chosen = dynamic_cast<CListBox&>(Control(Chosen));
        EXPECT_EQ(chosen.GetCount(), 1);
        Click({ Column, Add });
        CString text;
        chosen.GetText(1, text);
        EXPECT_GT(text.Find("(台)"), 0) << text.GetString();
        EXPECT_EQ(TextOf(Control(TaiwanVolume)), "300");
        EXPECT_FALSE(Control(HongKongThreshold).IsWindowVisible()); // he has no right to it
        if (auto* folder = std::getenv("GALLERY"))
            SavePicture(sheet, FormatText("%s/sheet.png", folder).c_str());
        Click({ IDOK });
    });
    EXPECT_TRUE(settings.GetShowMessageField());
    ASSERT_EQ(settings.GetSelectAlertIDs().size(), 2u);
    // The alert that was loaded comes out without a tick and the one just added with a tick.
    // AL000134.TW is not among the chosen; it comes from the condition with 300 that was set
    // above.
    EXPECT_EQ(settings.GetCheckedAlertIDs(), (std::vector<CString> { settings.GetSelectAlertIDs()[1], "AL000134.TW" }));
    ASSERT_EQ(settings.GetAlertConditions().size(), 3u);
    EXPECT_EQ(settings.GetAlertConditions()[0].params, std::vector { 300 });
}

TEST_F(QuoteSheetTest, RefusesNumbersOutOfRangeOnlyWhereTheyMatter)
{
    auto result = Run([&] {
        // The answer to the message box has to be waiting before OK is clicked, as the click does
        // not return while the box is open.
        Control(Rows).SetWindowText("0");
        dialogs.AnswerNext(IDOK);
        Click({ IDOK });
        Control(Rows).SetWindowText("2");
        Click({ Rotation });
        Control(Seconds).SetWindowText("1");
        dialogs.AnswerNext(IDOK);
        Click({ IDOK });
        // A refused OK leaves the sheet open. If this fails, only the lambda is left, and the
        // checks after Run still take place.
        ASSERT_TRUE(sheet.IsWindowVisible());
        // The second click turns rotation off again, so the 1 in the seconds box is no longer
        // checked. It is not taken over either: the cycle time remains 3.
        Click({ Rotation, IDOK });
    });
    EXPECT_EQ(result, IDOK);
    EXPECT_EQ(settings.GetRow(), 2);
    EXPECT_EQ(settings.GetCycleTime(), 3);
}

TEST_F(QuoteSheetTest, FollowsAListThatIsRenamedInItsEditor)
{
    constexpr int ListName = 1121, EditList = 1104, EditorName = 1122;
    settings.SetListID({ ListUser, "" });
    Run([&] {
        // This handler waits for the editor, which opens as a second modal window on top of the
        // sheet when its button is clicked.
        dialogs.OnNext([&](CWnd& editor) {
            editor.SetDlgItemText(EditorName, "晶片");
            editor.SendMessage(WM_COMMAND, IDOK);
        });
        Click({ EditList });
        EXPECT_EQ(TextOf(Control(ListName)), "晶片");
        Click({ IDOK });
    });
    EXPECT_EQ(settings.GetStoredListID(), CListID(ListUser, "晶片"));
}

TEST_F(QuoteSheetTest, OrdersAndTicksCategories)
{
    // Down, Add and Remove follow as 1102 to 1104, and Chosen is 1226. On the signal page the same
    // actions have other ids.
    enum { Up = 1101, Down, Add, Remove, Offered = 1225, Chosen };
    settings.SetGroupIDs({ "Gone", "" });
    settings.SetGroupTypes({ ListGroup, ListUser });
    settings.SetSelectedGroups({ 0 });
    Run([&] {
        sheet.SetActivePage(1);
        auto& offered = dynamic_cast<CListBox&>(Control(Offered));
        auto count = offered.GetCount();
        // The unknown group has been dropped, so the user list is alone and has nowhere to move.
        EXPECT_FALSE(Control(Down).IsWindowEnabled());
        // Two categories are added and one is taken back, which leaves one fewer on offer. Up then
        // moves the remaining one above the user list, and as the first row it can go no further.
        Click({ Add, Add, Remove, Up });
        EXPECT_EQ(offered.GetCount(), count - 1);
        EXPECT_FALSE(Control(Up).IsWindowEnabled());
        Click({ IDOK });
    });
    // The added group stands at 0 with its own tick. Had the old tick for index 0 passed to the
    // user list, the result would be 0 and 1.
    EXPECT_EQ(settings.GetGroupTypes(), (std::vector<UINT> { ListGroup, ListUser }));
    EXPECT_NE(settings.GetGroupIDs()[0], "Gone");
    EXPECT_EQ(settings.GetSelectedGroups(), std::vector<UINT> { 0 }); // the tick of the lost one went to no other
}

// Holdings are not treated like an unknown group: even when the page has been shown and confirmed,
// the entry and its tick survive.
TEST_F(QuoteSheetTest, KeepsTheHoldingsUntilTheTradeLogin)
{
    settings.SetGroupIDs({ "", "" });
    settings.SetGroupTypes({ ListUser, ListHolding });
    settings.SetSelectedGroups({ 0, 1 });
    Run([&] {
        sheet.SetActivePage(1);
        Click({ IDOK });
    });
    EXPECT_EQ(settings.GetGroupTypes(), (std::vector<UINT> { ListUser, ListHolding }));
    EXPECT_EQ(settings.GetSelectedGroups(), (std::vector<UINT> { 0, 1 }));
}

TEST_F(QuoteSheetTest, DefaultsOutliveACancelledSheetAndComeBack)
{
    settings.SetInit(1);
    settings.UseUserList = 1;
    settings.ResetColumnWidths(3);
    Run([&] {
        Click({ Header });
        // Yes stores the header as off. The rotation is switched on only after that, and the No to
        // the second question keeps it out of the defaults.
        dialogs.AnswerNext(IDYES);
        Click({ SaveDefaultButton, Rotation });
        dialogs.AnswerNext(IDNO);
        Click({ SaveDefaultButton, IDCANCEL });
    });
    // Reads the defaults back from storage, so the checks do not merely see the template in
    // memory. The user list flag and the column widths belong to one pane and must not have been
    // stored.
    ASSERT_TRUE(LoadUserDefaults());
    EXPECT_FALSE(Defaults().GetShowHeader());
    EXPECT_FALSE(Defaults().GetCycleMode());
    EXPECT_FALSE(Defaults().UseUserList);
    EXPECT_EQ(Defaults().GetColumnWidthCount(), 0);

    settings.SetShowHeader(1);
    // Makes the template differ from the pane, to show that restoring keeps the pane's own init
    // state and user list flag.
    Defaults().SetInit(0);
    Run([&] {
        dialogs.AnswerNext(IDYES);
        Click({ RestoreDefaultButton, IDOK });
    });
    EXPECT_FALSE(settings.GetShowHeader());
    EXPECT_FALSE(settings.GetCycleMode());
    EXPECT_TRUE(settings.IsInit());
    EXPECT_TRUE(settings.UseUserList);
}

TEST_F(QuoteSheetTest, ATabAnswersItsMnemonicAndANewSheetEndsTheOld)
{
    // The caption must be set before Create, which makes the tabs from it.
    sheet.GetPage(1)->m_strCaption = "分類(&Y)";
    ASSERT_TRUE(sheet.Create());
    // The click gives the tab control the focus, so that Alt+Y starts from there.
    user.Click(*sheet.GetDlgItem(ID_PSTABCONTROL), CPoint(10, 10));
    user.Key('Y', { VK_MENU });
    EXPECT_EQ(sheet.GetActiveIndex(), 1);

    CModePS_Quote second(nullptr);
    ASSERT_TRUE(second.Create());
    EXPECT_FALSE(sheet.GetSafeHwnd());
    second.DestroyWindow();
}

TEST_F(QuoteSettingsTest, TheWizardWritesThePagesThatWereShownOverTheDefaults)
{
    // Both boxes have the same id on successive pages, so the Next between the two clicks decides
    // which one is meant.
    constexpr int LockList = 1198, Header = 1198, Columns = 1125;
    // No page of the wizard touches this setting here, so it must reach the record from the
    // defaults.
    Defaults().SetBkCue(1);
    CWizardPropertySheet wizard(nullptr);
    wizard.StartWith(ModeQuote);
    dialogs.OnNext([&](CWnd&) {
        EXPECT_EQ(TextOf(wizard), "欄框設定精靈 ─ 設定報價組合");
        Click(wizard, { LockList, ID_WIZNEXT, Header });
        Control(wizard, Columns).SetWindowText("");
        // An empty number of columns makes Finish fail with a message, and the wizard stays open
        // for the correction.
        dialogs.AnswerNext(IDOK);
        Click(wizard, { ID_WIZFINISH });
        Control(wizard, Columns).SetWindowText("2");
        wizard.GoToStep(wizard.GetPageCount() - 1);
        EXPECT_FALSE(wizard.GetDlgItem(ID_WIZNEXT)->IsWindowVisible());
        // A step past the last one finishes the wizard. No button is clicked after it, and Run
        // still reports success.
        wizard.GoToStep(wizard.GetPageCount());
        world.app.Pump();
    });
    ASSERT_TRUE(wizard.Run());

    CPaneData record;
    wizard.ApplyTo(record);
    auto& settings = dynamic_cast<CQuoteModeData&>(*record.GetModeData(ModeQuote));
    EXPECT_TRUE(settings.IsInit());
    EXPECT_TRUE(settings.GetLockSymbol());
    EXPECT_FALSE(settings.GetShowHeader());
    EXPECT_EQ(settings.GetColumn(), 2);
    EXPECT_TRUE(settings.GetBkCue());
    // The wizard wrote to the record only: the header switched off there is still on in the
    // defaults.
    EXPECT_TRUE(Defaults().GetShowHeader());
}
