/*
 * Tests that work the strategy wizards, the comparison of strikes, the confirmation of an order
 * and the tile of a strategy as a user would. A modal dialog holds up its caller, so a test first
 * leaves a callback with modal.OnNext or an answer with modal.AnswerNext and opens the dialog
 * afterwards. Checks in the callback see the open dialog; those after it see what the rule or the
 * dialog has kept.
 */
#include "libs/market/Exchanges.h"
#include "libs/orders/tests/Desk.h"
#include "libs/quotes/RwObj.h"
#include "libs/quotes/RwProxy.h"
#include "platform/ctl/combobox.h"
#include "shell/TradePlaces.h"
#include "trade/strategy/OutlookPages.h"
#include "trade/strategy/StrategyConfirmOrderDlg.h"
#include "trade/strategy/StrategyLookDlg.h"

namespace {

struct Strategies : Desk {
    Strategies() { RwConnect(RwRealTime); }

    // Makes the rule from the name of its class. ASSERT_TRUE leaves only this function, so the
    // test that called it goes on even if no rule was made.
    void Open(const char* rule)
    {
        tile.Name = rule;
        ASSERT_TRUE(tile.CreateRule(CRuntimeClass::FromName(rule), "TXO00.TF", "FITXN*1.TF", "FITXN*2.TF"));
    }
    static void Press(CWnd& dialog, UINT id)
    {
        // In a wizard some buttons belong to the sheet and others to the page that is shown. An id
        // that the sheet doesn't know is looked for on the active page, so the same call serves
        // for both. One of the two must have it, as the pointer is used unchecked.
        auto* sheet = dynamic_cast<CPropertySheet*>(&dialog);
        auto& owner = sheet && !dialog.GetDlgItem(id) ? *sheet->GetActivePage() : dialog;
        static_cast<CButton*>(owner.GetDlgItem(id))->Click();
    }
    static CListCtrl& PacksOf(CWnd& dialog) { return *static_cast<CListCtrl*>(dialog.GetDlgItem(1225)); }

    CStrategyPane tile;
};

}

TEST_F(Strategies, AnOutlookBecomesLegs)
{
    Open("CRule34");
    modal.OnNext([&](CWnd& sheet) {
        EXPECT_FALSE(sheet.GetDlgItem(ID_WIZFINISH)->IsWindowEnabled());
        KeepPicture(sheet, "quick-empty");
        Press(sheet, 1180);
        Press(sheet, 1184);
        KeepPicture(sheet, "quick");
        EXPECT_TRUE(sheet.GetDlgItem(ID_WIZFINISH)->IsWindowEnabled());
        Press(sheet, ID_WIZFINISH);
    });
    auto& rule = *tile.GetRule();
    // The wizard has to run first, and && keeps that order. RunWizard returns TRUE after a
    // cancelled dialog too; it is BuildSuggestedPack that proves the finish. The view 0 is enough,
    // since only -1 is turned away.
    ASSERT_TRUE(rule.RunWizard(&window, &window, 0) && rule.BuildSuggestedPack(NearMonth));
    auto& legs = rule.GetSuggestedPack().legs; // a condor or a butterfly
    ASSERT_EQ(legs.size(), 4u);
    EXPECT_EQ(std::ranges::count(legs, GX_BS_SELL, &StrategyLeg::side), 2);
    EXPECT_EQ(std::ranges::count_if(legs, [](auto& leg) { return leg.contract.isCall; }), 2);
}

TEST_F(Strategies, TheWizardGoesFromTrendToDetailToAdvice)
{
    Open("CRule33");
    modal.OnNext([&](CWnd& dialog) {
        auto& sheet = static_cast<CPropertySheet&>(dialog);
        KeepPicture(sheet, "trend");
        Press(sheet, 1180); // a level trend has no details
        Press(sheet, ID_WIZNEXT);
        // Page 0 is the trend, 1 the detail and 2 the result, in the order in which CRule33 makes
        // them. Page 1 is passed over forwards and backwards.
        EXPECT_EQ(sheet.GetActiveIndex(), 2);
        Press(sheet, ID_WIZBACK);
        EXPECT_EQ(sheet.GetActiveIndex(), 0);

        Press(sheet, 1178);
        Press(sheet, ID_WIZNEXT);
        auto& page = *sheet.GetActivePage();
        PacksOf(page).SetItemState(1, LVIS_SELECTED, LVIS_SELECTED);
        KeepPicture(sheet, "detail");
        page.SetDlgItemText(1123, "1");
        // The box opens within the press below, so its answer has to be waiting before. The wizard
        // then stays on page 1.
        modal.AnswerNext(IDOK); // the range is the wrong way round
        Press(sheet, ID_WIZNEXT);
        EXPECT_EQ(sheet.GetActiveIndex(), 1);
        PacksOf(page).SetItemState(0, LVIS_SELECTED, LVIS_SELECTED);
        page.SetDlgItemText(1121, "30000");
        KeepPicture(sheet, "detail-target");
        Press(sheet, ID_WIZNEXT);
        ASSERT_EQ(sheet.GetActiveIndex(), 2);
        Press(sheet, 1181);
        KeepPicture(sheet, "result");
        Press(sheet, ID_WIZFINISH);
    });
    auto& rule = *tile.GetRule();
    ASSERT_TRUE(rule.RunWizard(&window, &window, 0) && rule.BuildSuggestedPack(NearMonth));
    ASSERT_EQ(rule.GetSuggestedPack().legs.size(), 1u); // up sharply: a call is bought
    EXPECT_TRUE(rule.GetSuggestedPack().legs[0].contract.isCall);
}

TEST_F(Strategies, ComparesAndHandsOverWhatIsSelected)
{
    Open("CRule02");
    modal.OnNext([&](CWnd& dialog) {
        auto& list = PacksOf(dialog);
        KeepPicture(dialog, "compare");
        // The row that the dialog has selected by itself. It is compared by its index further
        // down, so the list has to come back with the same rows.
        int suggested = list.GetNextItem(-1, LVNI_SELECTED);
        EXPECT_GT(suggested, 5);
        EXPECT_NE(list.GetItemText(suggested, 7), "");
        auto& interval = *static_cast<CComboBox*>(dialog.GetDlgItem(670));
        auto choose = [&](int index) {
            interval.SetCurSel(index);
            // SetCurSel sends no CBN_SELCHANGE, so the dialog is told here as if the user had
            // chosen.
            dialog.SendMessage(WM_COMMAND, MAKEWPARAM(670, CBN_SELCHANGE), reinterpret_cast<LPARAM>(interval.m_hWnd));
        };
        modal.AnswerNext(IDOK); // no strikes are 50 apart
        choose(0);
        EXPECT_EQ(list.GetItemCount(), 0);
        choose(1);
        ASSERT_EQ(list.GetNextItem(-1, LVNI_SELECTED), suggested);

        auto listAnew = [&] {
            // The notice carries the address of this local, which lives until the pump has
            // returned.
            int16_t exchange = market::ExchangeTaiwanFutures;
            GetTradeHub()->Notify({ RWS_ExchChangeEnd, &exchange });
            app.Pump();
        };
        // With the rows gone, the selection found below can only come from listing anew.
        list.DeleteAllItems();
        listAnew(); // the contracts of a new day
        ASSERT_EQ(list.GetNextItem(-1, LVNI_SELECTED), suggested);

        list.SetItemState(suggested, 0, LVIS_SELECTED);
        // Now a row other than the suggested one is selected. Listing anew has to keep the user's
        // choice instead of going back to the suggestion, and may select nothing below it.
        list.SetItemState(suggested + 2, LVIS_SELECTED, LVIS_SELECTED);
        listAnew(); // a strike more
        ASSERT_EQ(list.GetNextItem(-1, LVNI_SELECTED), suggested + 2);
        ASSERT_EQ(list.GetNextItem(suggested + 2, LVNI_SELECTED), -1);

        list.SetItemState(suggested + 2, 0, LVIS_SELECTED);
        list.SetItemState(suggested, LVIS_SELECTED, LVIS_SELECTED);
        list.SetItemState(suggested + 1, LVIS_SELECTED, LVIS_SELECTED);
        Press(dialog, 741);
    });
    CStrategyLookDlg dialog(tile, &window);
    EXPECT_EQ(dialog.DoModal(), IDOK);
    ASSERT_EQ(dialog.GetChosenPacks().size(), 2u);
    EXPECT_TRUE(dialog.GetChosenPacks()[0].Suggested);
    EXPECT_EQ(dialog.GetChosenPacks()[1].legs.size(), 2u);
}

// Nothing is left out of an order: it is for the whole strategy or isn't made.
TEST_F(Strategies, OnlyWholeStrategiesBecomeOrders)
{
    struct {
        const char* rule;
        bool isOrdered;
    } cases[] = { { "CRule00", true }, { "CRule01", true }, { "CRule02", true }, { "CRule12", true },
        { "CRule21", true }, { "CRule05", false }, { "CRule24", false }, { "CRule010", false } };
    int sent = 0;
    for (auto& c : cases) {
        SCOPED_TRACE(c.rule);
        Open(c.rule);
        ASSERT_TRUE(tile.GetRule()->BuildSuggestedPack(NearMonth));
        auto& pack = tile.GetRule()->GetSuggestedPack();
        auto order = MakeStrategyOrder(pack);
        ASSERT_EQ(order.has_value(), c.isOrdered);
        if (!order)
            continue;
        // Five of the eight rules get this far. Each has to add exactly one order at the broker,
        // however many legs it has.
        EXPECT_GT(order->price, 0);
        order->SetAccount(*DealMgr()->GetDefaultAccount(order->market));
        EXPECT_TRUE(window.Send(*order));
        EXPECT_EQ(order->GetOutcome(), OrderOutcome::Accepted) << order->result.GetErrorText();
        EXPECT_EQ(CountOrders(), ++sent);
    }
}

TEST_F(Strategies, TheOrderIsShownBeforeItIsSent)
{
    Open("CRule02");
    tile.GetRule()->BuildSuggestedPack(NearMonth);
    auto order = MakeStrategyOrder(tile.GetRule()->GetSuggestedPack());
    ASSERT_TRUE(order);
    trading.SignIn("K200000004");
    DealMgr()->UpdateAccount();
    // With a second client signed in there are two accounts to choose from. The one chosen in the
    // order bar has to be the one that the dialog starts with.
    auto last = *DealMgr()->GetTradeService()->FindAccount("9801-0000074");
    AccountChoice bar("", GetOrderBarPlace(nullptr), { GX_ACCOUNT_FUTOPT });
    ASSERT_TRUE(bar.Choose(last.id));
    modal.OnNext([&](CWnd& dialog) {
        CString account;
        dialog.GetDlgItem(670)->GetWindowText(account);
        EXPECT_EQ(account, last.dispId);
        EXPECT_EQ(PacksOf(dialog).GetItemCount(), 2);
        // The keys go to whatever has the focus, so this shows that the quantity can be typed
        // without a click.
        user.Type("5"); // blind
        CString quantity;
        dialog.GetDlgItemText(1121, quantity);
        EXPECT_EQ(quantity, "5");
        KeepPicture(dialog, "confirm");
        auto& accounts = *static_cast<CComboBox*>(dialog.GetDlgItem(670));
        // With two accounts, 1 - 0 is 1 and 1 - 1 is 0: the other one is chosen.
        accounts.SetCurSel(1 - accounts.GetCurSel());
        dialog.SendMessage(WM_COMMAND, MAKEWPARAM(670, CBN_SELCHANGE), reinterpret_cast<LPARAM>(accounts.m_hWnd));
        Press(dialog, 741);
    });
    // Button 741 accepts the comparison in the test above, but here it ends the dialog with
    // IDCANCEL.
    EXPECT_EQ(CStrategyConfirmOrderDlg(*order, &window).DoModal(), IDCANCEL);
    EXPECT_EQ(bar.Get().account->id, CString(last.id)) << "it was for this order alone";
    EXPECT_EQ(CountOrders(), 0);
}

namespace {

class CGalleryWnd : public CWnd {
public:
    explicit CGalleryWnd(CStrategyPane& tile)
        : m_tile(tile)
    {
        CreateEx(0, AfxRegisterWndClass(0), "", WS_POPUP | WS_VISIBLE, CRect(0, 0, 240, 250), nullptr, 0);
    }
    // Destroyed here, the window still has the message map of this class; in the destructor of
    // CWnd it would be gone.
    ~CGalleryWnd() override { DestroyWindow(); }

private:
    void OnPaint()
    {
        CPaintDC dc(this);
        dc.FillSolidRect(CRect(0, 0, 240, 250), RGB(255, 255, 255));
        m_tile.Draw(dc, GetStrategyPicture(64, m_tile.IconIndex), {});
    }

    CStrategyPane& m_tile;

    DECLARE_MESSAGE_MAP()
};

BEGIN_MESSAGE_MAP(CGalleryWnd, CWnd)
ON_WM_PAINT()
END_MESSAGE_MAP()

}

TEST_F(Strategies, ATileKeepsItsButtonsInItsCorner)
{
    Open("CRule02");
    tile.Name = "買權多頭價差";
    tile.Description = "預期緩漲";
    tile.IconIndex = 2;
    CGalleryWnd gallery(tile);
    CRect cell({ 4, 104 }, CStrategyPane::CellSize);
    EXPECT_FALSE(tile.SetPaneRect(cell, 100)); // no buttons yet
    ASSERT_TRUE(tile.CreateButtons(&gallery, 740, 741));
    // TRUE means that the buttons were moved. The same place a second time moves nothing.
    EXPECT_TRUE(tile.SetPaneRect(cell, 100));
    EXPECT_FALSE(tile.SetPaneRect(cell, 100));
    CRect button;
    gallery.GetDlgItem(740)->GetWindowRect(&button);
    gallery.ScreenToClient(&button);
    // The cell begins at y = 104 and 100 is taken off, so the tile stands at 4. Its corner is 8
    // pixels inside: 4 + 232 - 8 = 228 across and 4 + 243 - 8 = 239 down.
    EXPECT_EQ(button.BottomRight(), CPoint(4 + 232 - 8, 4 + 243 - 8));

    tile.SetPaneRect({ { 4, 4 }, CStrategyPane::CellSize }, 0);
    KeepPicture(gallery, "tile");
}
