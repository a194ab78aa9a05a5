/*
 * Runs a settings sheet with two pages as a modal dialog and drives it as a user would. Work
 * handed to Run() is queued first and executes while DoModal() is on the screen, and the results
 * are read from sheet.settings afterwards. The symbol page keeps a value of its own between the
 * settings and its controls, so the tests can see when each step of reading and writing happens.
 * Every dialog that a test expects has to be queued beforehand, and the fixture checks at its end
 * that none is left over.
 */
#include "libs/text/Texts.h"
#include "pages/pane/ModeTemplate.h"
#include "pages/pane/PaneData.h"
#include "pages/pane/tests/ProbePane.h"
#include "pages/settings/ControlGroups.h"
#include "pages/settings/ModePropertySheet.h"
#include "pages/settings/SymbolGroup.h"
#include "platform/testing/inject.h"
#include "platform/testing/modal.h"
#include "services/tests/World.h"

namespace {

constexpr int SymbolEdit = 1121, SearchButton = 1101, OtherControl = 1199, RestoreDefaultButton = 5052;

// A choice that must be made.
struct ChoiceGroup : CControlGroup {
    using CControlGroup::CControlGroup;
    // Refuse() is reached only while no choice is made, so a valid page shows no message.
    bool CheckChoices() override { return isMade || Refuse(texts::NoColumnChosen); }

    bool isMade = true;
};

// Keeps the symbol as a value of its own between reading and writing.
struct SymbolPage : CModePropertyPage {
    SymbolPage()
        : CModePropertyPage(250, ModeTick)
    {
    }
    // The symbol goes from the settings to this page and on to the controls, and returns the same
    // way in reverse. A step left out would pass on the value from before.
    void ReadModeData(CModeData& settings) override { settings.GetActiveSymbol(symbol); }
    void LoadControls() override { group.SetSymbol(symbol); }
    void StoreValues() override { symbol = group.GetSymbol(); }
    void WriteModeData(CModeData& settings) override { settings.SetActiveSymbol(symbol, TRUE, FALSE); }

    CString symbol;
    CSymbolGroup group { *this, { SymbolEdit, SearchButton } };
    ChoiceGroup choice { *this };
};

struct LinePage : CModePropertyPage {
    LinePage()
        : CModePropertyPage(252, ModeTick)
    {
    }
    CLineWidthGroup width { *this, 1275 };
};

struct ProbeSheet : CModePropertySheet {
    ProbeSheet()
        : CModePropertySheet("probe", nullptr, ModeTick)
    {
        settings.m_mode = ModeTick;
        settings.symbol = "2330.TW";
        // The pages are members and don't exist yet while the base class is constructed, so they
        // are added here in the body.
        AddPage(&symbolPage);
        AddPage(&linePage);
    }
    CModeData& GetWorkingCopy() override { return settings; }

    ProbeModeData settings;
    SymbolPage symbolPage;
    LinePage linePage;
};

class SettingsPageTest : public testing::Test {
protected:
    SettingsPageTest()
    {
        EXPECT_TRUE(world.Start());
        LoadUserDefaults();
    }
    ~SettingsPageTest() override { EXPECT_TRUE(dialogs.IsDone()); }

    INT_PTR Run(std::function<void()> work)
    {
        // Queued before DoModal(), which returns only when the sheet has been closed.
        dialogs.OnNext([work](CWnd&) { work(); });
        return sheet.DoModal();
    }
    CWnd& Control(int id) { return *sheet.symbolPage.GetDlgItem(id); }
    void Type(const char* text)
    {
        // The edit gets the focus first, so that a later Tab or click elsewhere really leaves it.
        Control(SymbolEdit).SetFocus();
        Control(SymbolEdit).SetWindowText(text);
    }
    CString Shown()
    {
        CString text;
        Control(SymbolEdit).GetWindowText(text);
        return text;
    }

    World world;
    // Needs world.app, so it has to stay declared behind the world.
    TestUser user { world.app };
    ModalUser dialogs;
    ProbeSheet sheet;
};

}

TEST_F(SettingsPageTest, ATypedSymbolIsLookedUpOnEnterOnLeavingAndOnOK)
{
    auto result = Run([&] {
        EXPECT_EQ(Shown(), "2330 晶圓代工");
        Type("2317");
        user.Key(VK_RETURN);
        EXPECT_EQ(Shown(), "2317 電子代工");
        Type("2454");
        user.Click(Control(OtherControl), { 6, 6 });
        EXPECT_EQ(Shown(), "2454 瀚昌");
        Type("2330");
        user.Key(VK_TAB);
        EXPECT_EQ(GetFocus(), Control(SearchButton).GetSafeHwnd());
        EXPECT_EQ(Shown(), "2330 晶圓代工");
        Type("2454");
        user.Key(VK_RETURN);

        // One search for the button, although the edit is left for it; cancelling brings the old symbol back.
        Type("23");
        dialogs.AnswerNext(IDCANCEL);
        user.Click(Control(SearchButton));
        EXPECT_EQ(Shown(), "2454 瀚昌");

        // Neither Enter nor a change of focus follows, so OK itself has to look up the text.
        Type("2317");
        sheet.SendMessage(WM_COMMAND, IDOK);
    });
    EXPECT_EQ(result, IDOK);
    EXPECT_EQ(sheet.settings.symbol, "2317.TW");
}

TEST_F(SettingsPageTest, CancellingAsksNothingAboutWhatWasTyped)
{
    Run([&] {
        // No answer is queued for a search, so the unfinished text must not bring one up on the
        // way out.
        Type("23");
        user.Click(*sheet.GetDlgItem(IDCANCEL));
    });
    EXPECT_EQ(sheet.settings.symbol, "2330.TW");
}

TEST_F(SettingsPageTest, PagesReadTheirOwnValuesAgainFromTheDefaults)
{
    // Changes the default before the sheet opens; the sheet's own settings still start with
    // 2330.TW, so the two can be told apart.
    GetModeTemplate()->GetModeData(ModeTick)->SetActiveSymbol("2317.TW", TRUE, FALSE);
    Run([&] {
        dialogs.AnswerNext(IDYES);
        sheet.SendMessage(WM_COMMAND, RestoreDefaultButton);
        EXPECT_EQ(Shown(), "2317 電子代工");

        sheet.SetActivePage(1);
        // Widths are kept within 1 to 5: 0 becomes 1, 3 stays, 9 becomes 5.
        for (auto [stored, shown] : { std::pair(0, 1), { 3, 3 }, { 9, 5 } }) {
            sheet.linePage.width.SetWidth(stored);
            EXPECT_EQ(sheet.linePage.width.GetWidth(), shown);
        }
        sheet.SendMessage(WM_COMMAND, IDOK);
    });
    EXPECT_EQ(sheet.settings.symbol, "2317.TW");
}

TEST_F(SettingsPageTest, APageThatRefusesStandsBehindItsMessage)
{
    auto result = Run([&] {
        sheet.symbolPage.choice.isMade = false;
        sheet.SetActivePage(1);
        // Runs when the message comes up. By then the sheet must have gone back from the second
        // page to the one that refuses.
        dialogs.OnNext([&](CWnd&) { EXPECT_EQ(sheet.GetActivePage(), &sheet.symbolPage); });
        sheet.SendMessage(WM_COMMAND, IDOK);
        // The refusal left the sheet open, so a second OK can end it.
        sheet.symbolPage.choice.isMade = true;
        sheet.SendMessage(WM_COMMAND, IDOK);
    });
    EXPECT_EQ(result, IDOK);
}
