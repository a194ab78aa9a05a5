/*
 * Drives the settings sheets through their windows and checks what is left in the settings, in the
 * file and at the broker. A sheet runs modally, so a test first queues a step with OnSheet, or an
 * answer with modal.AnswerNext, and then does what opens the window; the step turns pages, clicks,
 * types and ends the sheet with a command. The tests share one setting object, which the sheets
 * change and the expectations read. The tests of imported files and of the missing login call the
 * functions behind the sheets directly.
 */
#include "libs/orders/tests/Desk.h"
#include "platform/ctl/combobox.h"
#include "platform/file/care.h"
#include "platform/file/file.h"
#include "platform/file/path.h"
#include "trade/ladder/QTModeData4.h"
#include "trade/settings/LostProtections.h"
#include "trade/settings/NoConfirmRecord.h"
#include "trade/settings/TradeSafeProdDlg.h"
#include "trade/settings/TradeSafeSettingDlg.h"
#include "trade/settings/TradeSettingDlg.h"
#include "util/Config.h"
#include "util/Services.h"

#include <unistd.h>

namespace {

using Safe = CTradeSafeSetting;

// The initializer of home runs before the constructor's body, so the folder exists when the
// settings are loaded from it. Whatever a sheet saves lands there and goes with the fixture.
struct Sheets : Desk {
    using Step = std::function<void(CPropertySheet& sheet)>;

    Sheets() { DealMgr()->LoadSetting(home); }
    ~Sheets() override { DeleteFolder(home); }

    // The step runs after this has returned, so it is copied into the queued function. What it
    // captures by reference must live until the sheet has closed. A modal window that is no
    // property sheet makes the cast throw.
    void OnSheet(Step step)
    {
        modal.OnNext([step](CWnd& sheet) { step(dynamic_cast<CPropertySheet&>(sheet)); });
    }
    // A property page gets its window and controls when it is first activated, so a test turns to
    // a page before it touches a control there.
    static CWnd& Turn(CPropertySheet& sheet, int page)
    {
        sheet.SetActivePage(page);
        return *sheet.GetActivePage();
    }
    static void Click(CWnd& page, int id) { page.SendDlgItemMessage(id, BM_CLICK); }
    // CB_SETCURSEL sends no CBN_SELCHANGE, so the page would not hear of the choice; the
    // notification is sent by hand. Its nonzero lParam marks it as coming from a control and not
    // from a menu.
    static void ChooseMarket(CWnd& page, int index)
    {
        page.SendDlgItemMessage(1275, CB_SETCURSEL, static_cast<WPARAM>(index));
        page.SendMessage(WM_COMMAND, MAKEWPARAM(1275, CBN_SELCHANGE), 1);
    }
    // The answer has to be queued first: SendMessage returns after the message box has been
    // closed. A sheet that is still visible has not taken the OK.
    void ExpectRefusal(CPropertySheet& sheet)
    {
        modal.AnswerNext(IDOK);
        sheet.SendMessage(WM_COMMAND, IDOK);
        EXPECT_TRUE(sheet.IsWindowVisible());
    }

    CString home = CreatePrivateFolder(); // of the settings
};

}

// Follows limits from the sheet through the file to the order entry. It uses a folder of its own,
// named after the process.
TEST_F(Sheets, ALimitThatIsSetIsStoredAndStopsAnOrder)
{
    CString folder = FormatText("%s/trade-settings-%d", GetTempFolder(), getpid());
    CreateFolder(folder);
    DealMgr()->LoadSetting(folder);
    OnSheet([&](auto& sheet) {
        EXPECT_EQ(sheet.GetPageCount(), 4);
        auto& page = Turn(sheet, 0);
        Click(page, 1198);
        // Neither number is taken as the limit, and the sheet stays open for a correction; the 2
        // below is accepted.
        for (auto* wrong : { "0", "500" }) {
            page.SetDlgItemText(1121, wrong);
            ExpectRefusal(sheet);
        }
        page.SetDlgItemText(1121, "2");
        Click(page, 1199);
        page.SetDlgItemText(1122, "1,000");
        Click(page, 1202);
        ExpectRefusal(sheet); // its list is empty
        // Queued before the click on 1101 that opens this second window over the sheet. 2317 is
        // entered on both lists one after the other, and the expectations below find it just on
        // the one it was added to last.
        modal.OnNext([&](CWnd& products) {
            for (auto [edit, button] : { std::pair(1122, 1105), { 1121, 1102 } }) {
                products.SetDlgItemText(edit, "2317");
                Click(products, button);
            }
            products.SetDlgItemText(1122, "2330"); // OK takes it along
            KeepPicture(products, "safe-products");
            // A command that is sent does not move the focus as a real click would, so that is
            // done by hand.
            products.GetDlgItem(IDOK)->SetFocus();
            products.SendMessage(WM_COMMAND, IDOK);
        });
        Click(page, 1101);
        KeepPicture(sheet, "safe-0");
        sheet.SendMessage(WM_COMMAND, IDOK);
    });
    EXPECT_TRUE(OpenTradeSafetySettings(&window, {}));

    // Init and a new load come first, so that the expectations meet what was stored and not what
    // the sheet left in memory.
    setting.Init();
    DealMgr()->LoadSetting(folder);
    EXPECT_EQ(setting.Safe.StockMaxAmount, 1000);
    EXPECT_EQ(setting.Safe.GetArNoProd(), std::vector<CString> { "2317.TW" });
    EXPECT_EQ(setting.Safe.GetArUseProd(), std::vector<CString> { "2330.TW" });
    // The first order asks for 3 where 2 was typed as the limit; the second names the product on
    // the barred list. Each brings a message, and the count shows that none went out.
    for (auto order : { Make("2888.TW", GX_BS_BUY, 3), Make("2317.TW") }) {
        modal.AnswerNext(IDOK);
        EXPECT_FALSE(window.Send(order));
    }
    EXPECT_EQ(CountOrders(), 0);
    DeleteFolder(folder);
}

// The first pass finds 0.1 in the field and types 3.25; the second opens a new sheet and must find
// 3.25 again. The value is a binary fraction, 13/4, so comparing it exactly is sound.
TEST_F(Sheets, APriceBandKeepsTheDecimalsThatWereTyped)
{
    enum { BuyBand = 1125, LimitBuyPrice = 1206 };
    for (auto* shown : { "0.1", "3.25" }) {
        OnSheet([&](auto& sheet) {
            auto& page = Turn(sheet, 0);
            CString text;
            page.GetDlgItemText(BuyBand, text);
            EXPECT_EQ(text, shown);
            // A click toggles the box, so a second one in the next pass would take the limit off
            // again.
            if (!(setting.Safe.StockFlags & Safe::LimitBuyPrice)) {
                Click(page, LimitBuyPrice);
                page.SetDlgItemText(BuyBand, "3.25");
            }
            sheet.SendMessage(WM_COMMAND, IDOK);
        });
        OpenTradeSafetySettings(&window, {});
        EXPECT_EQ(setting.Safe.BuyPriceLimitPct, 3.25);
    }
}

// LoadSetting returns false both times, but a missing file stays without a message while an
// unreadable one brings one. The unreadable entry must also be gone from its place afterwards.
TEST_F(Sheets, WhoseLimitsCannotBeReadIsTold)
{
    auto folder = CreatePrivateFolder(), file = folder + "/TradeSetting.xml";
    EXPECT_FALSE(DealMgr()->LoadSetting(folder));
    EXPECT_FALSE(FindUnasked());
    CreateFolder(file); // which nobody can read as a file
    EXPECT_FALSE(DealMgr()->LoadSetting(folder));
    EXPECT_FALSE(PathFileExists(file)) << "the next save would replace it";
    ASSERT_TRUE(FindUnasked());
    FindUnasked()->SendMessage(WM_COMMAND, IDOK);
    DeleteFolder(folder);
}

// A folder under the file's name makes storing fail. The sheet still counts as accepted, and
// IsDone shows that the queued answer was used up by the message about it.
TEST_F(Sheets, WhoseLimitsCannotBeStoredIsTold)
{
    CreateFolder(home + "/TradeSetting.xml"); // in the place of the file
    OnSheet([](auto& sheet) { sheet.SendMessage(WM_COMMAND, IDOK); });
    modal.AnswerNext(IDOK);
    EXPECT_TRUE(OpenTradeSafetySettings(&window, {}));
    EXPECT_TRUE(modal.IsDone());
}

TEST_F(Sheets, ResetKeepsTheCurrencyAndAPageThatWasOnlyLookedAtChangesNothing)
{
    setting.OrderOptions[WordStock] |= OptionNoConfirm;
    setting.Safe.SubBrokerageFlags = setting.Safe.SubBrokerageCurrency = setting.Safe.FutOptFlags = 1;
    setting.Safe.FutOptMaxLots = 5;
    // The pass without a reset must come first, since it needs the values set above. Its OK leaves
    // the 5 lots and the missing confirmation; the reset then makes them 0 and confirmed, while
    // the currency stays 1 both times.
    for (bool resets : { false, true }) {
        CTradeSafeSettingDlg sheet(&window, CTradeSafeSettingDlg::All, 0, setting);
        OnSheet([&](auto&) {
            for (int page = 1; page < sheet.GetPageCount(); ++page) {
                Turn(sheet, page);
                KeepPicture(sheet, FormatText("safe-%d", page).c_str());
            }
            if (resets) {
                modal.AnswerNext(IDYES);
                sheet.SendMessage(WM_COMMAND, CTradeSheet::ResetId);
            }
            sheet.SendMessage(WM_COMMAND, IDOK);
        });
        EXPECT_EQ(sheet.DoModal(), IDOK);
        EXPECT_EQ(setting.IsConfirmed(GX_DEAL_STOCK), resets);
        EXPECT_TRUE(setting.IsConfirmed(GX_DEAL_FUTURES));
        EXPECT_EQ(setting.Safe.FutOptMaxLots, resets ? 0 : 5);
        EXPECT_EQ(setting.Safe.SubBrokerageCurrency, 1);
    }
}

// The choice belongs to a client, not to the program. Two clients take turns here, and what one
// resets or ticks must not reach the other.
TEST_F(Sheets, ThatOneClientWantsNoConfirmationNeverHoldsForTheNext)
{
    constexpr auto Other = "K200000002";
    // Also called just for its effect: the given client stays signed in afterwards. UpdateAccount
    // follows the sign-out as well as the sign-in, so the change is taken over in two steps.
    auto isAsked = [&](const char* client) {
        trading.SignOut();
        DealMgr()->UpdateAccount();
        trading.SignIn(client);
        DealMgr()->UpdateAccount();
        return setting.IsConfirmed(GX_DEAL_STOCK, client);
    };
    // The sheet is opened for TestTrading::User, whoever is signed in by then. The change runs
    // first and OK follows in the same step.
    auto edit = [&](Step change) {
        OnSheet([=](auto& sheet) {
            change(sheet);
            sheet.SendMessage(WM_COMMAND, IDOK);
        });
        EXPECT_TRUE(OpenTradeSettings(&window, TestTrading::User));
    };
    isAsked(Other);
    setting.OrderOptions[WordFutures] |= OptionNoConfirm;
    DealMgr()->SaveTradeSetting();
    EXPECT_TRUE(isAsked(TestTrading::User));
    edit([&](auto& sheet) {
        modal.AnswerNext(IDYES);
        sheet.SendMessage(WM_COMMAND, CTradeSheet::ResetId);
        Click(Turn(sheet, 2), 1200);
    });
    EXPECT_TRUE(isAsked(Other));
    EXPECT_FALSE(setting.IsConfirmed(GX_DEAL_FUTURES)) << "the reset was another's";
    EXPECT_FALSE(isAsked(TestTrading::User));
    // Here the client changes while the sheet is open. Its OK must not carry the first client's
    // tick over to the one who has signed in meanwhile.
    edit([&](auto&) { isAsked(Other); }); // who sits there by now
    EXPECT_TRUE(setting.IsConfirmed(GX_DEAL_STOCK, Other));
    EXPECT_FALSE(isAsked(TestTrading::User));
}

TEST_F(Sheets, ResetLeavesTheLimitsOfMarketsThatItDoesNotShow)
{
    setting.Safe.StockFlags = setting.Safe.FutOptFlags = 1;
    setting.Safe.StockMaxLots = setting.Safe.FutOptMaxLots = 5;
    setting.Safe.SetArNoProd({ "2317.TW" });
    using Sheet = CTradeSafeSettingDlg;
    // Each row holds the pages shown, then the stock lots and the contracts expected after the
    // reset. The first clears the contracts and leaves the 5 lots; the second clears the lots
    // together with the barred list and leaves the 7 contracts.
    for (auto [pages, stockLots, contracts] : { std::tuple(+Sheet::FutOpt, 5, 0), { Sheet::Stock, 0, 7 } }) {
        Sheet sheet(&window, pages, 0, setting);
        OnSheet([&](auto&) {
            modal.AnswerNext(IDYES);
            sheet.SendMessage(WM_COMMAND, CTradeSheet::ResetId);
            sheet.SendMessage(WM_COMMAND, IDOK);
        });
        EXPECT_EQ(sheet.DoModal(), IDOK);
        EXPECT_EQ(setting.Safe.StockMaxLots, stockLots);
        EXPECT_EQ(setting.Safe.GetArNoProd().empty(), stockLots == 0);
        EXPECT_EQ(setting.Safe.FutOptMaxLots, contracts);
        // The first pass has set this to 0. Without a new number the second could not tell a kept
        // limit from a cleared one.
        setting.Safe.FutOptMaxLots = 7;
    }
}

TEST_F(Sheets, EachMarketKeepsItsOwnChoicesUntilOK)
{
    // The same edits are made twice. Cancelling comes first and must leave nothing behind, or the
    // clicks of the second pass would untick the boxes instead of ticking them.
    for (UINT button : { IDCANCEL, IDOK }) {
        OnSheet([&](auto& sheet) {
            auto& sides = Turn(sheet, 0);
            ChooseMarket(sides, 1);
            Click(sides, 1180);
            auto& personal = Turn(sheet, 2);
            ChooseMarket(personal, 1);
            Click(personal, 1200);
            Click(personal, 1201);
            auto& defaults = Turn(sheet, 3);
            defaults.SetDlgItemText(1122, "101");
            ExpectRefusal(sheet);
            defaults.SetDlgItemText(1122, "4");
            // Going through the pages once more before the end also shows that edits survive a
            // change of page.
            for (int page = 0; page < sheet.GetPageCount(); ++page) {
                Turn(sheet, page);
                KeepPicture(sheet, FormatText("settings-%d", page).c_str());
            }
            sheet.SendMessage(WM_COMMAND, button);
        });
        EXPECT_EQ(OpenTradeSettings(&window, TestTrading::User, 0, CTradeSettingDlg::ForMainFrame), button == IDOK);
        EXPECT_EQ(setting.IsConfirmed(GX_DEAL_OPTION), button != IDOK);
    }
    // The choice on the personal page holds for futures and options together, and stock still
    // asks. On the first page the two are separate entries, so the side set there reaches options
    // alone.
    EXPECT_EQ(setting.GetOrderOptions(GX_DEAL_FUTURES), OptionNoConfirm | OptionClearPrice);
    EXPECT_TRUE(setting.IsConfirmed(GX_DEAL_STOCK));
    EXPECT_EQ(COrderUtil::GetTradeSetBS(GX_DEAL_FUTURES, 'B'), GX_BS_NONE);
    EXPECT_EQ(COrderUtil::GetTradeSetBS(GX_DEAL_OPTION, 'B'), GX_BS_SELL); // listed later, with its own
    EXPECT_EQ(setting.GetTPSettingType(GX_DEAL_FUTURES2)->GetDefPieces(), 4);
}

// A signature is asked for when the signed-in client makes the choice for himself. The broker's
// arrivals are counted to see when that happens.
TEST_F(Sheets, TheClientOfTheirWindowTicksAndSignsThatHeWantsNoConfirmation)
{
    auto countSigned
        = [&] { return std::ranges::count(trading.broker.Arrivals(), "ecasigncheck", &broker::Arrival::page); };
    trading.SignIn(TestTrading::SigningUser);
    DealMgr()->UpdateAccount();
    OnSheet([&](auto& sheet) {
        Click(Turn(sheet, 2), 1200);
        sheet.SendMessage(WM_COMMAND, IDOK);
    });
    EXPECT_TRUE(OpenTradeSettings(&window, TestTrading::User));
    EXPECT_FALSE(setting.IsConfirmed(GX_DEAL_STOCK, TestTrading::User));
    EXPECT_EQ(countSigned(), 0) << "the other only trades beside the one who wants none";

    // The fault hits the first signature. The 101 is refused before anything is sent, the next OK
    // meets the fault and leaves the sheet open, and the one after it succeeds: two arrivals in
    // all.
    trading.broker.SetFault({ .kind = broker::FaultKind::Error, .value = "E030", .page = "eCASignCheck" });
    OnSheet([&](auto& sheet) {
        Click(Turn(sheet, 2), 1200);
        auto& defaults = Turn(sheet, 3);
        defaults.SetDlgItemText(1122, "101");
        ExpectRefusal(sheet);
        EXPECT_EQ(countSigned(), 0) << "he may still cancel all of it";
        defaults.SetDlgItemText(1122, "4");
        ExpectRefusal(sheet);
        sheet.SendMessage(WM_COMMAND, IDOK);
    });
    EXPECT_TRUE(OpenTradeSettings(&window, TestTrading::SigningUser));
    EXPECT_EQ(countSigned(), 2);
    EXPECT_FALSE(setting.IsConfirmed(GX_DEAL_STOCK, TestTrading::SigningUser)) << "he was shown no tick of the first";
}

// One answer is queued because just the first call brings a message. Keeping the confirmation
// needs no login.
TEST_F(Sheets, NobodySwitchesTheConfirmationOffBeforeTheTradeLogin)
{
    trading.SignOut();
    modal.AnswerNext(IDOK);
    EXPECT_FALSE(RecordNoConfirmChoice(TestTrading::User, true, false, false, &window));
    EXPECT_TRUE(RecordNoConfirmChoice(TestTrading::User, false, false, false, &window));
}

// What a stranger's settings file would bring.
TEST_F(Sheets, AnImportAsksBeforeItTakesAProtectionAway)
{
    auto folder = CreatePrivateFolder();
    DealMgr()->LoadSetting(folder);
    auto incoming = setting;
    // Writes incoming to a file and offers its text as an import. With button 0 no answer is
    // queued, which is for cases that should bring no question or that have queued their own
    // answers. The name is in lower case here and mixed below, and is recognised both times.
    auto answer = [&](UINT button) {
        incoming.Save(folder + "/incoming.xml");
        auto text = ReadWholeFile(folder + "/incoming.xml").value();
        if (button)
            Answer(button, "lost-protections");
        return AllowLostProtections(&window, "tradesetting.xml", text);
    };
    setting.Safe.StockFlags = Safe::LimitLots | Safe::UseOnlyTradeList;
    setting.Safe.StockMaxLots = 5;
    setting.Safe.SetArUseProd({ "2330.TW" });
    incoming = setting;
    // A limit of 4 is tighter than the user's 5, and the other change takes no protection away, so
    // nothing is asked. The 500 below is looser and is asked about.
    incoming.Safe.StockMaxLots = 4;
    incoming.QuoteToOrderTarget = 1;
    EXPECT_TRUE(answer(0));

    incoming.Safe.StockMaxLots = 500;
    EXPECT_FALSE(answer(IDNO));
    EXPECT_TRUE(answer(IDYES));
    incoming = setting;
    incoming.Safe.SetArUseProd({ "2330.TW", "9999.TW" });
    EXPECT_FALSE(answer(IDNO));
    incoming = setting;
    incoming.OrderOptions[WordOverseas] |= OptionNoConfirm;
    EXPECT_FALSE(answer(IDNO));
    EXPECT_TRUE(answer(IDYES));
    incoming = setting;
    incoming.GetTPSettingType(GX_DEAL_FUTURES)->SetDefPieces(100);
    EXPECT_TRUE(answer(0)); // he will be asked before each order
    setting.OrderOptions[WordFutures] |= OptionNoConfirm;
    // With equal options the larger default quantity is the one difference left. It now matters,
    // because the user's own futures orders go out unconfirmed.
    incoming.OrderOptions = setting.OrderOptions;
    EXPECT_FALSE(answer(IDNO));
    incoming = setting;
    incoming.OrderOptions[WordFutures] &= ~OptionClearQty; // the next order would be as large as the last one
    EXPECT_FALSE(answer(IDNO));
    setting.OrderOptions[WordFutures] = OptionClearAll;
    EXPECT_TRUE(FindLostProtections("SysParam.xml", "").empty());
    EXPECT_EQ(FindLostProtections("TradeSetting.xml", "damaged").size(), 2u); // it would stand for the defaults

    constexpr auto Harmless = "<TradeSetting><Safe StockFlags='1024' BuyPriceLimitPct='0.1'/></TradeSetting>",
                   WithoutNumber = "<TradeSetting><Safe StockFlags='1024' BuyPriceLimitPct='nan'/></TradeSetting>";
    setting.Safe.StockFlags = Safe::LimitBuyPrice;
    EXPECT_TRUE(FindLostProtections("TradeSetting.xml", Harmless).empty());
    EXPECT_TRUE(FindLostProtections("TradeSetting.xml", WithoutNumber).empty()) << "the narrowest one stands";

    CConfig folders;
    folders.SetRoot();
    // The services now point to a local object, so they are set back to null before the test ends.
    Services().Set(&folders);
    folders.SetUserFolderName(FormatText("ladder-%d", getpid()).c_str());
    // Joins the entries into one file with a fold over +, which needs at least one entry.
    auto countLost = [](auto&... entries) {
        auto file = "<Result>" + (entries.FormatEntry().Std() + ...) + "</Result>";
        return FindLostProtections(CQTModeData4::FileName, file).size();
    };
    CQTModeData4 ladder, quick;
    // Skipping the confirmation counts as one loss until the user has saved a ladder that skips it
    // too. After that, single clicks, the laid orders and the keyboard add one each, up to 3.
    // Without the skipping none of them counts, as the last check shows.
    ladder.skipsConfirmation = quick.skipsConfirmation = 1;
    EXPECT_EQ(countLost(ladder), 1u);
    CreateFolder(folders.GetUserDataFolder());
    ASSERT_TRUE(ladder.Save(folders.GetUserDataFolder()));
    EXPECT_EQ(countLost(ladder), 0u);
    quick.ordersByDoubleClick = 0;
    EXPECT_EQ(countLost(quick), 1u);
    quick.laysOrders = 1;
    quick.spreadCount = 10;
    EXPECT_EQ(countLost(quick), 2u);
    quick.isKeyboardOn = 1;
    EXPECT_EQ(countLost(quick), 3u);
    EXPECT_EQ(countLost(ladder, quick), 3u); // the last one holds
    for (int quantity : { 50, 499 }) { // the largest of the user's buttons, and more
        quick.lastQuantity = quantity;
        EXPECT_EQ(countLost(quick), quantity > 50 ? 4u : 3u);
    }
    quick.skipsConfirmation = 0;
    EXPECT_EQ(countLost(quick), 0u);
    DeleteFolder(folders.GetUserFolder());

    auto temporary = GetTempFolder();
    setenv("TMPDIR", "/proc", 1); // no room to look into a file: it might take everything away
    EXPECT_EQ(FindLostProtections("TradeSetting.xml", Harmless).size(), 3u);
    EXPECT_EQ(FindLostProtections(CQTModeData4::FileName, "<Result/>").size(), 1u);
    // The environment belongs to the whole process, so later tests would otherwise look for their
    // temporary files in the wrong place.
    setenv("TMPDIR", temporary, 1);
    Services().Set(static_cast<CConfig*>(nullptr));

    // The user agrees to the question and is then told that it can't be done: two answers in this
    // order, and the import is still refused.
    trading.SignOut(); // nobody could sign for it
    for (auto market : { WordOverseas, WordOption }) {
        incoming = setting;
        incoming.OrderOptions[market] |= OptionNoConfirm;
        modal.AnswerNext(IDYES);
        modal.AnswerNext(IDOK);
        EXPECT_FALSE(answer(0)) << market;
    }
    DeleteFolder(folder);
}
