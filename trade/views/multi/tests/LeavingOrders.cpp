/*
 * Sends a hundred orders of many kinds through the multi-order pages and compares each row's text
 * with what the test broker received. Check hands a list to a page, edits every second row with
 * the mouse, notes the captions, reloads the store and sends. ArrivedOrder turns the broker's
 * records back into page texts, and both sides are sorted before the comparison. The checks share
 * one fixture and the broker's growing list, so each counts from where that list stood before its
 * own send.
 */
#include "libs/orders/tests/Desk.h"
#include "libs/tradegrid/EditCells.h"
#include "trade/views/multi/MultiOrderViews.h"
#include "trade/views/tests/PageHost.h"

#include <filesystem>

namespace {

using enum OrderField;
using Texts = std::vector<CString>;

// An unknown code comes back as "? " and the code itself, so a failed comparison shows which value
// had no name.
CString Named(const std::string& value, const std::map<std::string, const char*>& names)
{
    auto found = names.find(value);
    return found == names.end() ? CString("? ") + value : CString(found->second);
}

CString NameOf(const std::string& code, GX_DEAL market)
{
    auto symbol = FindTradedSymbol(code, market);
    return symbol ? CString(symbol->name) : CString(code);
}

// Puts the two legs in string order, because page and broker may name them the other way round: "B
// / A" and "A / B" both become "A / B".
CString InOrder(CString first, CString second)
{
    return std::min(first, second) + " / " + std::max(first, second);
}

// What the broker has got, in the words of a page.
struct ArrivedOrder {
    const broker::Order& order;

    CString GetText(OrderField field) const
    {
        // Trade type "5" covers whole lots and odd shares alike, and the quantity tells them
        // apart. 3000 shares read as 3 lots, 401 as 401 shares, and exactly 1000 is already a lot.
        bool isOdd = order.tradeType == "5" && order.original < broker::Decimal(1000);
        switch (field) {
        case Account:
            return order.account;
        case Session:
            return Named(order.tradeType, { { "0", "整股" }, { "1", "零股" }, { "2", "定盤" }, { "3", "盤中零股" } });
        case EmergingLots:
            return isOdd ? "零股" : "整股";
        case OrderType:
        case OrderTypeText:
            return Named(order.orderType, { { "0", "現股" }, { "5", "融資" }, { "6", "融券" } });
        case Auction:
            return order.orderType == "10" ? "競價(AO)" : "限價";
        case Side:
            return GetSide(order.side);
        case Product:
            return GetProduct();
        case Quantity:
            return order.tradeType == "5" && !isOdd ? (order.original / 1000).ToText() : order.original.ToText();
        case Price:
            return GetPrice();
        case Offset:
            return Named(order.offset, { { "0", "新倉" }, { "1", "平倉" }, { "2", "自動" }, { "3", "當沖" } });
        case Condition:
            return order.condition == 'R' ? "ROD" : order.condition == 'I' ? "IOC" : "FOK";
        case Currency:
            return Named(order.currency, { { "HKD", "港幣" }, { "USD", "美元" } });
        default:
            return {};
        }
    }

private:
    static CString GetSide(const std::string& side) { return Named(side, { { "B", "買進" }, { "S", "賣出" } }); }

    CString GetProduct() const
    {
        if (order.market != broker::Market::Futures)
            return NameOf(order.symbol, order.market == broker::Market::Stocks ? GX_DEAL_STOCK : GX_DEAL_OVERSEAS) + "("
                + order.symbol + ")";
        if (!order.symbol2.empty())
            return InOrder(GetSide(order.side) + " " + NameOf(order.symbol, GX_DEAL_OPTION),
                GetSide(order.side2) + " " + NameOf(order.symbol2, GX_DEAL_OPTION));
        CString first, second;
        if (!COrderUtil::FutureMID2TwoID(CString(order.symbol) + ".TF", first, second))
            return NameOf(order.symbol, order.tradeType == "1" ? GX_DEAL_OPTION : GX_DEAL_FUTURES);
        // Buying a spread sells the first leg and buys the second; selling it does the reverse.
        // Both ids must be known to FindSymbol, as its result is used at once.
        bool buys = order.side == "B"; // the far one
        return InOrder((buys ? "賣出 " : "買進 ") + CString(FindSymbol(first)->name),
            (buys ? "買進 " : "賣出 ") + CString(FindSymbol(second)->name));
    }

    CString GetPrice() const
    {
        bool isStock = order.market == broker::Market::Stocks;
        if ((isStock && order.tradeType == "2") || order.orderType == "10")
            return {};
        auto price = order.priceType == "0"
            ? CString(order.price.ToText())
            : Named(order.priceType, { { "1", "漲停" }, { "2", "跌停" }, { "3", "平盤" }, { "4", "市價" } });
        // Outside the futures market an IOC is told beside the price, so a limit of 50 reads "50
        // IOC". A futures order keeps the bare price here.
        return order.market != broker::Market::Futures && order.condition == 'I' ? price + " IOC" : price;
    }
};

struct LeavingOrders : Desk {
    LeavingOrders()
    {
        char name[] = "/tmp/leavingXXXXXX";
        folder = mkdtemp(name);
        host.store.Load(folder);
        expectsEveryDialog = false; // how many there are depends on what the broker refuses
        trading.SignIn("K200000004"); // with more accounts
        DealMgr()->UpdateAccount();
    }
    ~LeavingOrders() override { std::filesystem::remove_all(folder.Std()); }

    // Of each account in turn.
    COrder Take(COrder order)
    {
        // The counter goes up before it is used: with three accounts the orders get number 1, 2, 0
        // and so on. The market needs at least one account, as their number is the divisor.
        auto accounts = DealMgr()->GetTradeService()->GetAccountsFor(order.market);
        order.SetAccount(*accounts[++count % accounts.size()]);
        return order;
    }
    COrder Resting(const CString& symbol, double units, GX_TT session = GX_TT_BOARD)
    {
        // The side is chosen before Take raises the counter, so counts 0, 3 and 6 sell and the two
        // after each buy. Combinations and spreads move the counter along as well.
        return Take(TestDealing::MakeResting(symbol, units, count % 3 ? GX_BS_BUY : GX_BS_SELL, session));
    }

    Texts Describe(const MultiOrderPage& kind, const std::function<CString(OrderField, int)>& getText)
    {
        // Columns with a control or a moving price have no counterpart at the broker. The
        // remaining texts are matched by position, so both sides must use the same kind.
        Texts texts;
        for (int i = 0; i < std::ssize(kind.columns); ++i) {
            auto field = kind.columns[i].field;
            if (field != Tick && field != Delete && field != OrderField::Send && field != DeleteAndSend
                && field != ChangeProduct && field != LastPrice)
                texts.push_back(getText(field, i));
        }
        return texts;
    }

    // The user hands them to a page, changes some of its rows, and sends them all after a restart.
    void Check(CViewTradeM& page, const MultiOrderPage& kind, std::vector<COrder> orders)
    {
        SCOPED_TRACE(page.GetRuntimeClass()->m_lpszClassName);
        COrderArray list;
        ListOrders(orders, list);
        ASSERT_TRUE(page.SendMessage(
            WM_TRADE_ACTION, static_cast<WPARAM>(ActionAddListToBucket), reinterpret_cast<LPARAM>(&list)));
        app.Pump();
        auto& grid = page.GetGrid();
        ASSERT_EQ(grid.GetOrderRows().size(), orders.size());
        // Rows 0, 4, 8 are clicked at the lower right of the side cell and rows 2, 6 at the upper
        // left, so both sides get chosen. Odd rows stay as handed over.
        for (int row = 0; row < std::ssize(orders); row += 2) {
            auto cellOf = [&](OrderField field) {
                return grid.GetRows()->GetAt(row)->GetItemRect(grid.GetColumns()->Find(kind.FindColumn(field)));
            };
            using Spin = CQotRecItemComboSpin;
            user.Click(grid, Spin::GetPartRect(cellOf(Quantity), Spin::Up).CenterPoint());
            user.Click(grid, row % 4 ? cellOf(Side).TopLeft() + CSize(8, 8) : cellOf(Side).BottomRight() - CSize(8, 8));
        }
        KeepPicture(host, page.GetRuntimeClass()->m_lpszClassName);

        std::vector<Texts> shown, arrived;
        for (auto* row : grid.GetOrderRows())
            shown.push_back(Describe(kind, [&](OrderField field, int index) {
                auto text = row->GetItem(index)->GetCaption(grid.GetColumns()->Find(index));
                // The 3 skips the " / " between the legs. The account is cut at its first space,
                // since the broker's side gives the bare account.
                auto middle = field == Product ? text.Find(" / ") : -1;
                return field == Account ? text.SpanExcluding(" ")
                    : middle > 0        ? InOrder(text.Left(middle), text.Mid(middle + 3))
                                        : text;
            }));
        // From here on the page works with what was read back from disk, so an edit that was not
        // saved shows up as a difference.
        host.store.Load(folder); // as a restart does
        page.SendMessage(WM_COMMAND, CViewTradeM::TickAllButton);
        auto before = trading.broker.Orders().size();
        // The answers are queued first, because the send below does not return before its dialogs
        // are closed.
        for (int dialog = 0; dialog < 2; ++dialog) // the confirmation and the outcome
            modal.AnswerNext(IDOK);
        page.SendMessage(WM_COMMAND, CViewTradeM::SendButton);
        auto atBroker = trading.broker.Orders();
        for (auto i = before; i < atBroker.size(); ++i)
            arrived.push_back(
                Describe(kind, [&](OrderField field, int) { return ArrivedOrder { atBroker[i] }.GetText(field); }));
        std::ranges::sort(shown); // each account's leave by themselves
        std::ranges::sort(arrived);
        ASSERT_EQ(arrived.size(), orders.size());
        for (std::size_t i = 0; i < shown.size(); ++i)
            EXPECT_EQ(arrived[i], shown[i]);
    }

    int count = 0;
    CString folder;
    PageHost host { CSize(1300, 1400) };
};

}

TEST_F(LeavingOrders, AHundredOfAllKindsArriveAsTheirRowsShowThem)
{
    constexpr GX_PT priceTypes[] = { GX_PT_LIMIT, GX_PT_MARKET, GX_PT_LIMITUP, GX_PT_LIMITDOWN, GX_PT_REFERENCE };
    std::vector<COrder> stocks, afterHours, emerging, contracts, abroad;
    for (int i = 0; i < 44; ++i) {
        constexpr GX_TT sessions[] = { GX_TT_BOARD, GX_TT_INTRADAYODD, GX_TT_ODD, GX_TT_FIXED };
        auto order = Resting(i % 3 ? "2330.TW" : "2317.TW", 1 + i % 7, sessions[i % 4]);
        if (order.tradeType == GX_TT_BOARD) {
            // Only every fourth order is for the board, so i / 4 steps through the price types: i
            // = 0, 4, 8, 12, 16 take the five in turn, and 20 begins again.
            order.priceType = priceTypes[i / 4 % 5];
            order.orderType = i % 8 ? GX_OT_CASH : order.IsBuy() ? GX_OT_MARGIN : GX_OT_SHORT;
            order.timeInForce = i % 12 ? GX_COND_ROD : GX_COND_IOC;
        }
        stocks.push_back(order);
    }
    for (int i = 0; i < 8; ++i) {
        afterHours.push_back(Resting("2330.TW", 1 + i));
        emerging.push_back(Resting(TestDealing::EmergingStock(), 1 + i));
        // Even i give odd shares and odd i whole lots: 1, 1000, 201, 3000, 401 and so on. That
        // covers both ways of writing a quantity.
        emerging.back().SetQty(i % 2 ? 1000 * i : 100 * i + 1);
        emerging.back().SetOddFlag();
    }
    for (int i = 0; i < 5; ++i) {
        auto atMarket = Resting("FITX*1.TF", 1 + i), closing = Resting("FIMTX*1.TF", 2);
        atMarket.priceType = GX_PT_MARKET;
        atMarket.timeInForce = i % 2 ? GX_COND_IOC : GX_COND_FOK;
        closing.offsetType = i % 2 ? GX_OFFSET_CLOSE : GX_OFFSET_NEW;
        for (auto& order : { atMarket, closing, Resting(TestDealing::Call(15 + i), 3),
                 Take(TestDealing::MakeCombination(i)), Take(TestDealing::MakeSpread(i % 2 ? GX_BS_BUY : GX_BS_SELL)) })
            contracts.push_back(order);
        auto auction = Resting("0700.HK", 400 + 400 * i);
        auction.orderType = static_cast<GX_OT>(10);
        auction.priceType = GX_PT_MARKET;
        for (auto& order : { auction, Resting("0005.HK", 400), Resting("AAPL.US", 1 + i) })
            abroad.push_back(order);
    }
    EXPECT_EQ(stocks.size() + afterHours.size() + emerging.size() + contracts.size() + abroad.size(), 100u);

    Check(host.Open<CViewTradeM>(), MultiOrderPage::Stock, stocks);
    // The last check opens the stock page again and expects exactly as many rows as it hands over,
    // so the tab of the first one must be gone.
    host.store.RemoveTab(nullptr, host.store.GetGroupTabs("View-0", BucketStock).front()->Key); // with what was refused
    Check(host.Open<CViewTradeMEmerge>(), MultiOrderPage::Emerging, emerging);
    Check(host.Open<CViewTradeMFutOpt>(), MultiOrderPage::FutOpt, contracts);
    Check(host.Open<CViewTradeMHK>(), MultiOrderPage::Overseas, abroad);
    auto& page = host.Open<CViewTradeM>();
    // Has to come before the orders are given: they were made for the board, and the page with
    // this view data turns them into fixed-price ones.
    page.SetViewData(2);
    Check(page, MultiOrderPage::Stock, afterHours);
}
