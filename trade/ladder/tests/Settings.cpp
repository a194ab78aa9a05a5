/*
 * The tests take the ladder's settings through their files, the older registry form, the merge
 * with imported settings and the dialog. Files hold one entry for each window index, and
 * comparisons mostly use FormatEntry, which gives an entry as text. Dialog tests queue their
 * reactions in answers before DoModal, since that call doesn't return until the sheet has closed.
 * MakeUnusual supplies values that would show if a field were lost on the way.
 */
#include "libs/files/RegConfig.h"
#include "libs/orders/HeldContract.h"
#include "platform/file/care.h"
#include "platform/file/path.h"
#include "platform/xml/dom.h"
#include "trade/ladder/QTSettingDlg4.h"
#include "trade/ladder/tests/QuickTradeDesk.h"

#include <gtest/gtest.h>

namespace {

class LadderSettings : public TestQuotes, public testing::Test {
protected:
    CQTModeData4 settings;
    ModalUser answers;
};

void Click(CWnd& dialog, int control)
{
    // Sent and not posted, so the click has been handled when this returns.
    dialog.GetDlgItem(control)->SendMessage(BM_CLICK);
}

CQTModeData4 MakeUnusual()
{
    CQTModeData4 settings;
    settings.SetVol({ 1, 0, 7 });
    // The ampersand and the apostrophe have to survive the escaping in XML.
    settings.lastSymbol = "A&B'C";
    settings.isKeyboardOn = 1;
    settings.hotKeys = { 0, 4 };
    settings.left = -1200;
    settings.fontSize = 3;
    settings.stocks = { "2330.TW", "2317.TW" };
    settings.isMitOn = 1;
    settings.SetMITPrice(10, true);
    // Goes beyond the range: AreKeptByWindow still expects 10 for purchases.
    settings.SetMITPrice(11, true);
    settings.SetMITPrice(-2, false);
    settings.SetItemColor({ RGB(1, 2, 3), RGB(250, 251, 252), CQTModeData4::TradeTime });
    return settings;
}

}

TEST_F(LadderSettings, AreKeptByWindow)
{
    auto folder = CreatePrivateFolder();
    auto first = MakeUnusual();
    EXPECT_TRUE(first.Save(folder));
    CQTModeData4 second;
    second.index = 1;
    second.isCentred = 0;
    EXPECT_TRUE(second.Save(folder));
    // Saving the first window again must leave the entry of the second as it was.
    EXPECT_TRUE(first.Save(folder));

    settings.Load(folder, 0);
    EXPECT_EQ(settings.FormatEntry(), first.FormatEntry());
    EXPECT_EQ(settings.lastSymbol, "A&B'C");
    EXPECT_EQ(settings.GetMITPrice(true), 10);
    settings.Load(folder, 1);
    EXPECT_EQ(settings.FormatEntry(), second.FormatEntry());
    // Nothing was saved for index 2. But for the index, the settings then equal those of the
    // second window.
    settings.Load(folder, 2);
    settings.index = 1;
    EXPECT_EQ(settings.FormatEntry(), second.FormatEntry());

    // Values out of range don't survive a round trip: 3000 comes back as 10, and 0 as 1.
    second.spreadCount = 3000;
    second.spreadTicks = 0;
    second.Save(folder);
    settings.Load(folder, 1);
    EXPECT_EQ(std::pair(settings.spreadCount, settings.spreadTicks), std::pair(10, 1));
    DeleteFolder(folder);
}

TEST_F(LadderSettings, LeadToNoOtherContractThatHasGotTheNameOfAnEndedOne)
{
    // Dates are written as yyyymmdd, so taking off 10000 goes back one year: 20250917 becomes
    // 20240917.
    constexpr int Year = 10000;
    auto folder = CreatePrivateFolder();
    auto contract = CDealMgr::GetTfxNID("FITX*1.TF");
    settings.lastSymbol = contract;
    settings.lastDay = GetLastDay(contract);
    settings.futures = { "FITX*1.TF", contract, "TXO00.TF" };
    settings.Save(folder);
    CQTModeData4 next;
    next.Load(folder, 0);
    // While the stored last day agrees with the contract's, both the last symbol and the list are
    // kept.
    EXPECT_EQ(std::pair(next.lastSymbol, next.futures), std::pair(contract, settings.futures));

    settings.lastDay -= Year;
    settings.Save(folder);
    XmlDocument file;
    auto path = folder + "/" + CQTModeData4::FileName;
    ASSERT_TRUE(file.LoadFile(path));
    auto list = file.SelectNode("//FiveProd");
    // A count, then a day for each of the three futures. Just the middle one, the dated contract,
    // has a day; the others have 0.
    list.SetAttribute("LastDay", FormatText("3,0,%d,0", settings.lastDay).c_str());
    ASSERT_TRUE(file.SaveFile(path, "utf-8"));
    next.Load(folder, 0);
    EXPECT_EQ(next.lastSymbol, "");
    // The contract goes from the list as well, while the names that are not tied to one month
    // stay.
    EXPECT_EQ(next.futures, (std::vector<CString> { "FITX*1.TF", "TXO00.TF" }));
}

TEST_F(LadderSettings, ThatWereImportedMeanwhileStayButForWhatTheWindowHasChanged)
{
    CQTModeData4 opened = MakeUnusual(), now = opened, imported;
    opened.lastQuantity = now.lastQuantity = 7;
    now.spreadTicks = 2;
    now.skipsConfirmation = 1;
    imported.SetVol({ 9 });
    imported.fontSize = 2;
    imported.lastSymbol = "FITX*1.TF";
    // Compares what the window opened with and what it has now. The spread ticks and the
    // confirmation differ, so they are taken over; the font size and the quantities don't, so the
    // imported 2 and 9 stay. The last symbol and quantity come from the window even though they
    // haven't changed.
    imported.TakeChanges(opened, now);
    EXPECT_EQ(imported.GetVol(), std::vector { 9 });
    EXPECT_EQ(std::tuple(imported.fontSize, imported.spreadTicks, imported.skipsConfirmation), std::tuple(2, 2, 1));
    EXPECT_EQ(std::pair(imported.lastSymbol, imported.lastQuantity), std::pair(opened.lastSymbol, 7));
}

// Else the next ladder would order without the confirmation that the user has asked for.
TEST_F(LadderSettings, ThatFoundNoRoomAreWrittenTheNextTime)
{
    auto folder = CreatePrivateFolder(), missing = folder + "/full";
    CQTModeData4 known, now;
    known.skipsConfirmation = 1;
    // The folder doesn't exist yet, so this save fails.
    now.SaveChanges(missing, known);
    ASSERT_TRUE(CreateFolder(missing));
    CQTModeData4 before;
    before.skipsConfirmation = 1;
    before.Save(missing);
    // If the failed save had counted as done, this one would find no difference and leave the 1 in
    // the file.
    now.SaveChanges(missing, known);
    settings.Load(missing, 0);
    EXPECT_EQ(settings.skipsConfirmation, 0);
    DeleteFolder(folder);
}

TEST_F(LadderSettings, OfEarlierVersionsAreRead)
{
    auto unusual = MakeUnusual();
    unusual.SaveToRegistry();
    settings.LoadFromRegistry();
    EXPECT_EQ(settings.GetVol(), unusual.GetVol());
    EXPECT_EQ(settings.hotKeys, unusual.hotKeys);
    EXPECT_EQ(settings.GetColors(), unusual.GetColors());

    // Gives "28,0,1,...,27", a count and then two numbers for each item. Item 13 therefore has the
    // numbers 26 and 27.
    CString pairs = "28";
    for (int i = 0; i < 28; ++i)
        pairs += CString(FormatText(",%d", i));
    // Semicolons part the sections: the quantities, an empty one after which the spread count is
    // 1, and the font size before the pairs.
    OpenProgramSettings().Save("Settings", "TradeBarSettingNew", "5, 6, 7;;2, " + pairs);
    settings.LoadFromRegistry();
    EXPECT_EQ(settings.GetVol(), (std::vector { 5, 6, 7 }));
    EXPECT_EQ(settings.spreadCount, 1);
    EXPECT_EQ(settings.fontSize, 2);
    EXPECT_EQ(settings.GetItemColor(13), (CQTModeData4::ItemColor { 26, 27, 13 }));
}

TEST_F(LadderSettings, ChangeWithOkAlone)
{
    settings.laysOrders = settings.isMitOn = 1;
    settings.SetMITPrice(3, false);
    auto before = settings.FormatEntry();
    // Makes the same changes whichever button ends the sheet, so a difference in the outcome comes
    // from the button alone.
    auto edit = [&](CWnd& window, int button) {
        auto& sheet = static_cast<CQTSettingDlg4&>(window);
        auto& general = *sheet.GetActivePage();
        Click(general, OrderOptionsForm::SingleClick);
        general.SendDlgItemMessage(1277, CB_SETCURSEL, 1); // a touched purchase
        KeepPicture(sheet, "sheet1");
        sheet.SetActivePage(1);
        Click(*sheet.GetActivePage(), 1198); // the keyboard; a question follows
        // Turning the keyboard on, on the second page, must reach a control of the first.
        EXPECT_FALSE(general.GetDlgItem(OrderOptionsForm::LaysOrders)->IsWindowEnabled());
        KeepPicture(sheet, "sheet2");
        sheet.SetActivePage(2);
        KeepPicture(sheet, "sheet3");
        sheet.PressButton(button);
    };
    // Cancel comes first: it has to leave the settings untouched for the run with OK.
    for (int button : { PSBTN_CANCEL, PSBTN_OK }) {
        answers.OnNext([&](CWnd& sheet) { edit(sheet, button); });
        // Queued behind the sheet's handler, because the question comes up while that handler is
        // still running.
        answers.AnswerNext(IDYES);
        CQTSettingDlg4("閃電下單設定", nullptr, settings).DoModal();
        EXPECT_EQ(settings.FormatEntry() == before, button == PSBTN_CANCEL);
    }
    EXPECT_TRUE(answers.IsDone());
    EXPECT_EQ(settings.ordersByDoubleClick, 0);
    EXPECT_EQ(settings.isMitOn, 1);
    EXPECT_EQ(settings.GetMITPrice(true), CQTModeData4::MitRangeMarket);
    EXPECT_EQ(settings.GetMITPrice(false), 3);
    // The orders are still to be laid out, but this has no effect while the keyboard is on.
    EXPECT_EQ(settings.GetSpreadOrder(), 0);
    settings.isKeyboardOn = 0;
    EXPECT_EQ(settings.GetSpreadOrder(), 1);
}

TEST_F(LadderSettings, RefuseQuantities)
{
    struct {
        const char* text;
        bool fits;
    } cases[] = { { "499", true }, { "500", false }, { "0", false }, { "", false } };
    for (auto& c : cases) {
        SCOPED_TRACE(c.text);
        answers.OnNext([&](CWnd& sheet) {
            auto& page = *static_cast<CQTSettingDlg4&>(sheet).GetActivePage();
            page.SetDlgItemText(1128, c.text);
            static_cast<CQTSettingDlg4&>(sheet).PressButton(PSBTN_OK);
        });
        // A refusal opens a box of its own. IsDone below then shows that the box came when it was
        // expected.
        if (!c.fits)
            answers.AnswerNext(IDOK);
        EXPECT_EQ(CQTSettingDlg4("", nullptr, settings).DoModal() == IDOK, c.fits);
        EXPECT_TRUE(answers.IsDone());
    }
}

TEST_F(LadderSettings, MayGoWithALogoutWhileARefusalStandsOpen)
{
    CWnd* open = nullptr;
    // Runs inside the refusal's box, so the sheet is destroyed while its own handling of OK is
    // still waiting for that box to close.
    auto logOut = [&](CWnd& box) {
        open->DestroyWindow();
        box.SendMessage(WM_COMMAND, IDOK);
    };
    answers.OnNext([&](CWnd& sheet) {
        open = &sheet;
        static_cast<CQTSettingDlg4&>(sheet).GetActivePage()->SetDlgItemText(1128, "500");
        static_cast<CQTSettingDlg4&>(sheet).PressButton(PSBTN_OK);
    });
    answers.OnNext(logOut);
    EXPECT_NE(CQTSettingDlg4("", nullptr, settings).DoModal(), IDOK);
    EXPECT_TRUE(answers.IsDone());
}
