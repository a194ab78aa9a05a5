/*
 * Tests the page that holds the children: where it places them, which types it offers, whom it
 * tells of ticks and symbols, and how it answers keys, timers and its settings sheet. A probe
 * stands for each child type and notes what reaches it, and a probe page supplies the settings and
 * records what would be opened. A test changes the settings first and then calls Open, which
 * creates the window and gives it the focus for the keys.
 */
#include "libs/program/SingleDBChecker.h"
#include "libs/quotes/ExchAuth.h"
#include "pages/pane/PaneCommands.h"
#include "pages/pane/PaneMessages.h"
#include "panes/tick/tests/TickWorld.h"
#include "panes/tick/TickPaneWnd.h"
#include "platform/dlg/sheet.h"

namespace {

// Stands for every type, and counts what it hears.
class ProbeChild : public CTickChildWnd {
public:
    DECLARE_DYNCREATE(ProbeChild)

    void OnShowChild(bool isShown) override
    {
        // Forgets the key on hiding, so that a later symbol change does not read one that may be
        // gone.
        m_key = nullptr;
        if (isShown)
            OnSymbolChange();
    }
    void OnSymbolChange() override
    {
        // Reads through the old pointer on purpose: the page must tell its children before it lets
        // the old key go.
        if (m_key) // valid until now
            m_key->GetID(left);
        m_key = GetStockKey();
        m_key->GetID(symbol);
    }
    // Counts only notices about the page's own symbol.
    void OnRwDataNotify(const DataNotify&, bool isForPaneSymbol) override { notices += isForPaneSymbol; }
    void OnDraw(CDC* dc) override
    {
        if (!DrawUnsupportedNotice(dc))
            DrawNotice(dc, GetTickChildTitle(GetChildType()));
    }

    CString symbol, left;
    int notices = 0;

private:
    CStockKey* m_key = nullptr;
};
IMPLEMENT_DYNCREATE(ProbeChild, CTickChildWnd)

class ProbePage : public CTickPaneWnd {
public:
    CTickModeData* GetTickModeData() override { return &settings; }
    CRuntimeClass* GetChildClass(int type) const override
    {
        // News has no class here, which stands for a type the program does not have.
        return type == ChildNews ? nullptr : RUNTIME_CLASS(ProbeChild);
    }
    // The page is a member of the fixture, so it must not delete itself when its window is
    // destroyed.
    void PostNcDestroy() override { }
    void LinkSymbolToPage(const CString& symbol, bool opens, bool) override
    {
        if (opens)
            opened.push_back(symbol);
    }

    std::vector<int> GetShownTypes() const
    {
        // The shown children fill the positions from the first, so the list ends at the first gap.
        std::vector<int> types;
        for (int position = 0; position < TickPositionCount && GetShownChild(position); ++position)
            types.push_back(GetShownChild(position)->GetChildType());
        return types;
    }
    // The position must hold a child, as there is no check.
    ProbeChild& Child(int position) const { return static_cast<ProbeChild&>(*GetShownChild(position)); }

    CTickModeData settings;
    std::vector<CString> opened;
};

using Types = std::vector<int>;

struct TickPage : testing::Test, TickWorld {
    TickPage()
    {
        settings.SetListID(CListID(ListExplicit, "2330.TW,2317.TW,2454.TW"));
        // Chart and quote are fixed by the usual layout and news has no class, so a page has to
        // sort these three out.
        settings.SetRotatePaneIDs({ ChildChart, ChildQuote, ChildTrades, ChildNews, ChildPriceTable, ChildQuickView });
        settings.Normalize();
    }
    ~TickPage()
    {
        // Done here because the parent frame belongs to the base and is still alive at this point.
        page.DestroyWindow();
        SetExchAuthTable({});
    }
    void Open(const CString& symbol = "2330.TW")
    {
        settings.SetActiveSymbol(symbol, TRUE);
        page.Create(nullptr, "", WS_CHILD | WS_VISIBLE, CRect(0, 0, 1000, 700), &frame, 1);
        page.Initialize();
        page.SetFocus();
        app.Pump();
    }

    ProbePage page;
    // Refers into the page and so has to be declared after it.
    CTickModeData& settings = page.settings;
};

TEST(TickPlaces, FollowTheLayout)
{
    // In the second layout the children meet at 310, halfway between the title's 20 and 600. A gap
    // of 10 follows, and the tabs take the last 18, which leaves 582.
    TickWishes wishes { .titleHeight = 20, .tabsHeight = 18, .panel = { 300, 250 }, .list = { 400, 50 }, .gap = 10 };
    struct {
        int layout;
        std::array<CRect, 3> children;
    } cases[] = {
        { 1, { CRect(0, 20, 1000, 582) } },
        { 2, { CRect(0, 20, 1000, 310), CRect(0, 320, 1000, 582) } },
        { 3, { CRect(0, 20, 500, 600), CRect(500, 0, 1000, 582) } },
        { 4, { CRect(0, 20, 500, 600), CRect(500, 0, 1000, 312), CRect(500, 322, 1000, 582) } },
        { 5, { CRect(0, 20, 1000, 310), CRect(0, 310, 500, 600), CRect(500, 310, 1000, 582) } },
    };
    for (auto& c : cases) {
        EXPECT_EQ(ArrangeTickPage(c.layout, CRect(0, 0, 1000, 600), wishes).children, c.children) << c.layout;
        // Such a page is lower than its title alone, and still no child may turn out negative or
        // reach below it.
        for (auto& place : ArrangeTickPage(c.layout, CRect(0, 0, 30, 9), wishes).children)
            EXPECT_TRUE(place.Width() >= 0 && place.Height() >= 0 && place.bottom <= 9) << c.layout;
    }
}

TEST(SymbolGroups, StandInTheOrderOfTheirExchange)
{
    // The records are out of order and G09999 has no members, so it must not appear as a group.
    const GroupInfo records[] = { { 1, "G09999" }, { 0, "X" }, { 1, "G04010" }, { 0, "G14010001" }, { 0, "G14010045" },
        { 0, "G14010050" }, { 1, "G04510" }, { 0, "G14510065" }, { 0, "G14510063" } };
    auto describe = [&](int exchange) {
        CString text;
        for (auto& group : ArrangeSymbolGroups(exchange, records)) {
            for (auto& sub : group.subGroups)
                text += sub.code.Right(2) + " ";
            text += "| ";
        }
        return text;
    };
    // Exchange 1 has its own order: 63 stands first by itself and X is left out. For 99, X leads
    // and 63 shares a group with 65.
    EXPECT_EQ(describe(1), "63 | 50 45 01 | 65 | ");
    EXPECT_EQ(describe(99), "X | 50 45 01 | 63 65 | ");
}

TEST_F(TickPage, OffersWhatTheLayoutDoesNotFixAndTheProgramHas)
{
    settings.SetShowGroupInfo(1);
    Open();
    SavePictureOf(page, "page");
    EXPECT_EQ(page.GetOfferedTypes(), (Types { ChildTrades, ChildPriceTable, ChildQuickView }));
    EXPECT_EQ(page.GetShownTypes(), (Types { ChildChart, ChildQuote, ChildTrades }));

    // Edits a copy, as the sheet does, so the page can compare it with what it has.
    auto edited = settings;
    edited.SetLayout(LayoutChartAbove);
    edited.SetSelectRotatePaneIDs({ ChildQuote, ChildPriceTable });
    page.ApplySettings(edited);
    EXPECT_EQ(page.GetShownTypes(), (Types { ChildChart, ChildQuote }));
    // Trades is no longer offered, so the first type still on offer takes its place.
    EXPECT_EQ(settings.GetSubchart(), ChildQuote);
}

TEST_F(TickPage, DelayedHongKongStocksShowNoTrades)
{
    ExchAuthTable table;
    table.Add(7, "D15");
    SetExchAuthTable(table);
    Open("0700.HK");
    ASSERT_NE(page.GetStockKey(), nullptr);
    // The price table comes earlier in the list than the quick view but is passed over too.
    EXPECT_EQ(page.GetShownTypes(), (Types { ChildChart, ChildQuote, ChildQuickView }));
    page.SetSymbol("2330.TW");
    EXPECT_EQ(page.GetShownTypes().back(), ChildTrades) << "the user's choice was kept";
}

TEST_F(TickPage, AloneATabThatIsNotOfferedSaysSo)
{
    settings.SetLayout(LayoutSingle);
    settings.SetSubchart(ChildOddQuote);
    Open();
    // Alone, the chosen type is shown even though it is not offered, and the child explains
    // itself.
    EXPECT_TRUE(ShowsText(page.Child(0), "本商品不支援零股行情頁面"));
    page.SelectChildType(ChildChart);
    EXPECT_TRUE(ShowsText(page.Child(0), "走勢圖"));
}

TEST_F(TickPage, OnlyShownChildrenHearOfTicksAndSymbols)
{
    Open();
    // The child outlives being replaced, so the reference can be used to see what it hears while
    // hidden.
    auto& trades = page.Child(2);
    page.SelectChildType(ChildPriceTable);
    trades.notices = 0;
    Advance(20'000);
    EXPECT_GT(page.Child(2).notices, 0);
    EXPECT_EQ(trades.notices, 0);
    CString price;
    page.GetStockKey()->GetFieldString(48, price);
    EXPECT_TRUE(ShowsText(page, price));

    SendSymbol(page, "2317.TW|1,list");
    EXPECT_EQ(page.Child(0).symbol, "2317.TW");
    // The old key could still be read while the child was told of the new symbol.
    EXPECT_EQ(page.Child(0).left, "2330.TW");
    EXPECT_FALSE(ShowsText(page, price));
    page.SelectChildType(ChildTrades);
    // A hidden child is not told of a change and catches up when it is shown again.
    EXPECT_EQ(trades.symbol, "2317.TW");

    // An inactive page treats its children as hidden ones: they hear of neither ticks nor the new
    // symbol until it is active again.
    page.Activate(false);
    SendSymbol(page, "2454.TW");
    Advance(20'000);
    EXPECT_EQ(trades.notices, 0);
    page.Activate(true);
    EXPECT_EQ(trades.symbol, "2454.TW");

    SendSymbol(page, "NOSUCH.TW");
    // An unknown symbol leaves no child on the page, just a single text.
    EXPECT_EQ(page.GetShownTypes(), Types {});
    EXPECT_EQ(DrawnTexts(page).size(), 1u);
}

TEST_F(TickPage, StepsAndRotatesRoundItsListUnlessLocked)
{
    settings.SetSymbolRotate(1);
    settings.SetRotate(1);
    settings.SetCycleTime(3);
    Open();
    // Before the first symbol of the list comes the last.
    page.SendMessage(WM_COMMAND, CmdPreviousSymbol);
    EXPECT_EQ(settings.GetSymbolID(), "2454.TW");
    // Long enough for one step of the rotation, which moves the symbol and the tab together.
    Advance(5'500);
    EXPECT_EQ(settings.GetSymbolID(), "2330.TW");
    EXPECT_EQ(settings.GetSubchart(), ChildPriceTable);
    {
        // While this object lives the rotation pauses, so the symbol does not change under an open
        // dialog.
        CSingleDBChecker dialog; // about what is on the page
        Advance(5'500);
        EXPECT_EQ(settings.GetSymbolID(), "2330.TW");
    }
    Advance(5'500);
    EXPECT_EQ(settings.GetSymbolID(), "2317.TW");

    // The lock stops the rotation and refuses SetSymbol, but the forcing message below gets past
    // it.
    settings.SetLockSymbol(1);
    Advance(5'500);
    EXPECT_FALSE(page.SetSymbol("2330.TW"));
    EXPECT_EQ(settings.GetSymbolID(), "2317.TW");
    page.SendMessage(WM_PANE_FORCESYMBOL, reinterpret_cast<WPARAM>("2330.TW"));
    EXPECT_EQ(page.Child(0).symbol, "2330.TW");
}

TEST_F(TickPage, ADoubleClickOnTheNameIsForTheSymbolThatWasPressed)
{
    settings.SetShowTitle(1);
    Open();
    // The point is taken before the symbol changes, since the name will no longer be there to
    // find.
    auto place = FindText(page, "晶圓代工(2330)")->rect.CenterPoint();
    page.SendMessage(WM_LBUTTONDOWN, 0, MAKELPARAM(place.x, place.y));
    page.SetSymbol("2317.TW"); // the page goes through its list
    page.SendMessage(WM_LBUTTONDBLCLK, 0, MAKELPARAM(place.x, place.y));
    app.Pump();
    EXPECT_EQ(page.opened, std::vector<CString> { "2330.TW" });
}

TEST_F(TickPage, KeysStepTabsAndZoom)
{
    Open();
    parameters.KeyBoardType = 0;
    // Trades is the first tab, so one step back goes round to the last. The space then steps
    // forward to it again.
    user.Key(VK_BACK);
    EXPECT_EQ(settings.GetSubchart(), ChildQuickView);
    user.Key(VK_SPACE);
    // The first press enlarges the current tab to the whole page and the second restores the
    // layout.
    user.Key(VK_UP, { VK_CONTROL });
    EXPECT_EQ(page.GetShownTypes(), Types { ChildTrades });
    user.Key(VK_UP, { VK_CONTROL });
    EXPECT_TRUE(page.HandleKeyText("*44"));
    EXPECT_EQ(page.GetShownTypes(), (Types { ChildChart, ChildQuote, ChildPriceTable }));

    parameters.KeyBoardType = 1;
    // With this keyboard type the space no longer changes the tab.
    user.Key(VK_SPACE);
    EXPECT_EQ(settings.GetSubchart(), ChildPriceTable);
    bool isHandled = false;
    EXPECT_TRUE(page.OnFunctionKey(VK_NEXT, isHandled));
    EXPECT_EQ(settings.GetSymbolID(), "2317.TW");
}

TEST_F(TickPage, TheSheetChangesOnlyWhatWasEdited)
{
    settings.SetLatestAtTop(1);
    Open();
    ReleaseClock(); // the step below waits for a timer
    // Has to be queued before the command, which does not return until the sheet is closed.
    frame.Then([&] {
        auto& sheet = dynamic_cast<CPropertySheet&>(Dialog());
        auto click = [&](int tab, int id) {
            // A page of the sheet gets its controls when it is first activated, so this comes
            // before the click.
            sheet.SetActivePage(tab);
            user.Click(*sheet.GetActivePage()->GetDlgItem(id));
            SavePictureOf(sheet, FormatText("sheet%d", tab));
        };
        click(0, 1199);
        click(1, 1107);
        click(2, 1184);
        click(3, 1199);
        click(4, 1226);
        sheet.SendMessage(WM_COMMAND, IDOK);
    });
    page.SendMessage(WM_COMMAND, CmdPaneSettings);
    EXPECT_EQ(settings.GetShowSymbolID(), 0);
    EXPECT_EQ(settings.GetLayout(), LayoutChartAboveTwo);
    EXPECT_EQ(settings.GetYScale(), CTickModeData::ScalePercent);
    EXPECT_EQ(settings.GetVolume(), CTickModeData::VolumeInside);
    // The list still has all six types, although the page can offer only some of them. Writing
    // back what the sheet shows would have lost the others.
    EXPECT_EQ(std::tuple(settings.GetSubchart(), settings.GetLatestAtTop(), settings.GetRotatePaneIDs().size(),
                  settings.GetSymbolID()),
        std::tuple(3, 1, 6u, "2330.TW"));
}

}
