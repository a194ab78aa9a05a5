/*
 * Puts a real ladder into a window that plays its owner. Clicks and keys in the ladder come back
 * as IQuickTradeWnd2 calls, which build orders and pass them through DealMgr to the demonstration
 * broker, where tests count them. Orders that wait for a touched price go to the task manager
 * instead, and its reports return to the ladder through OnTaskReport. The desk's own list, sent,
 * is what cancelling searches and what the ladder shows as working. Other calls are just counted
 * or kept for the test to read.
 */
#pragma once

#include "demo/testing/TestDealing.h"
#include "libs/orders/TradeSymbols.h"
#include "platform/testing/clock.h"
#include "platform/testing/drawn.h"
#include "platform/testing/inject.h"
#include "platform/testing/modal.h"
#include "trade/ladder/MITTask.h"
#include "trade/ladder/QTPriceWnd4.h"
#include "trade/ladder/TaskMgr.h"
#include "trade/ladder/TouchPrice.h"

// A quick-trade window with a ladder, signed in to the demonstration broker. It orders as any window must: through the
// gate, for the account and the quantity that are chosen.
class QuickTradeDesk : public TestQuotes, public CWnd, public IQuickTradeWnd2, public IMITListener {
public:
    static constexpr auto Stock = "2330.TW", Future = "FITXN*1.TF";

    explicit QuickTradeDesk(const CString& symbol = Stock, CSize size = { 560, 620 })
    {
        TestClock().Advance(app, 2 * RepeatDelay / 1000); // else a press may repeat the last one of another test
        // With single clicks and no confirmation, one click of a test is enough to place an order.
        settings.ordersByDoubleClick = 0;
        settings.skipsConfirmation = 1;
        CreateEx(0, AfxRegisterWndClass(0), "", WS_POPUP | WS_VISIBLE, CRect(CPoint(), size), nullptr, 0);
        tasks.Init();
        tasks.AddListener(this);
        ladder.SetQuickTradeWnd(this);
        ladder.SetStockPool(&pool);
        ladder.Create(nullptr, "", WS_CHILD | WS_VISIBLE, CRect(CPoint(), size), this, 1);
        ladder.ApplySettings(settings);
        // The symbol must be one that FindSymbol knows, as its result is used without a check.
        SelectSymbol(symbol, DealKindOf(*FindSymbol(symbol)));
        ladder.FocusGrid();
        app.Pump();
    }
    // Destroys the window, and the ladder's as its child, while the members are still alive; the
    // base destructor would run after they are gone.
    ~QuickTradeDesk() override { DestroyWindow(); }

    // ---- IQuickTradeWnd2
    void CancelAllOrders(GX_BS side) override
    {
        // GX_BS_NONE stands for both sides here.
        Cancel([&](auto& order) { return side == GX_BS_NONE || order.side == side; });
    }
    void CancelOrdersAtPrice(double price, GX_BS side) override
    {
        // Prices are compared by key, not as doubles, so the price from the ladder needn't have
        // the very bits of the one that was sent.
        Cancel([&](auto& order) { return order.side == side && PriceKey(order.price) == PriceKey(price); });
    }
    void PlaceSpreadOrders(GX_BS side, QuickPrice kind, const std::vector<double>& prices) override
    {
        // Collects the orders first, so that the whole spread goes out in one SendOrder call and,
        // if confirmation is on, is not asked about order by order.
        std::vector<COrder> orders;
        for (double price : prices)
            orders.push_back(MakeOrder(side, kind, price));
        Send(std::move(orders));
    }
    void PlaceQuickOrder(GX_BS side, QuickPrice kind, double price) override { Send({ MakeOrder(side, kind, price) }); }
    void AddMITOrder(GX_BS side, double touchPrice, double lastPrice) override
    {
        auto direction = FindDirection(side == GX_BS_BUY, touchPrice, lastPrice);
        // A negative setting counts as no improvement: -2 gives 0, while 3 stays 3.
        int better = std::max(0, settings.GetMITPrice(side == GX_BS_BUY));
        std::vector<std::unique_ptr<ITradeTask>> added;
        added.push_back(CMITTask::Create(
            GxPNewClientOrderID(), MakeOrder(side, AtPrice, touchPrice), touchPrice, direction, better));
        tasks.AddTasks(std::move(added));
    }
    void CancelMITOrders(const std::vector<CString>& ids) override { tasks.RemoveTasks(ids); }
    CQTModeData4* GetModeData() override { return &settings; }
    void SelectSymbol(const CString& id, GX_DEAL kind) override
    {
        symbol = id;
        // The key must be in the pool before it can be fetched, and it gets its quote before the
        // ladder turns to the symbol.
        pool.AddPoolStockKey(id);
        pool.GetPoolStockKey(id)->UpdateQuote();
        ladder.SetSymbol(id, kind);
    }
    // Digits begin at 1, so 2 takes the second preset. A digit beyond the presets throws, which
    // fails the test.
    void SelectQuantityPreset(int digit) override { quantity = settings.GetVol().at(digit - 1); }
    void RefreshPositions() override { ++refreshes; }
    void RestoreFocus() override { ladder.FocusGrid(); }
    void OnCommandKey(UINT key) override { keys.push_back(key); }
    void BeginCode() override { ++codes; }
    void TellPressLost() override { ++lostPresses; }
    CString GetHeldSymbols() override { return held; }
    CString GetSymbolList(const CString&) override { return "2454.TW,0700.HK"; }

    void OnTaskReport(TaskReport report, const std::vector<CTaskRecord>& records) override
    {
        reports.push_back(report);
        // Whatever isn't an addition reaches the ladder as a removal.
        ladder.ApplyMITChanges(report == TasksAdded ? CQTPriceWnd4::MitAdded : CQTPriceWnd4::MitRemoved, records);
    }

    // ---- For tests
    CQTQotReportCtrl4& Grid() { return ladder.GetGrid(); }
    // A whole paint first: texts are recorded as they are drawn, and the grid draws what has changed.
    std::optional<DrawnText> Find(const char* text)
    {
        Grid().Invalidate(FALSE);
        app.Pump();
        return FindText(Grid(), text);
    }
    bool Shows(const char* text) { return Find(text).has_value(); }
    CPoint FindCell(const char* price, int column)
    {
        // The row is found by its drawn price and the column by its number. A price that isn't
        // drawn gives a y of -1, so a test should choose one that is in view.
        auto text = Find(price);
        return { Grid().GetColumns()->Find(column)->GetRect().CenterPoint().x,
            text ? CRect(text->rect).CenterPoint().y : -1 };
    }
    void Click(const char* price, int column) { user.Click(Grid(), FindCell(price, column)); }
    std::vector<double> PricesAtBroker() // with the side as their sign
    {
        // A purchase at 100 is listed as 100, a sale at 100 as -100.
        std::vector<double> prices;
        for (auto& order : trading.broker.Orders())
            prices.push_back(order.price.ToDouble() * (order.side == "B" ? 1 : -1));
        return prices;
    }
    std::size_t CountAtBroker() { return trading.broker.Orders().size(); }
    CStockKey& Key() { return *pool.GetPoolStockKey(symbol); }
    double PriceNow() { return GetTradeHub()->GetPriceNow(symbol); }
    void Apply()
    {
        ladder.ApplySettings(settings);
        app.Pump();
    }

    TestDealing trading;
    // Declared before the ladder, which keeps a pointer to it, and so destroyed after it.
    CStockkeyPoolMgr pool;
    CQTModeData4 settings;
    CTaskMgr tasks;
    CQTPriceWnd4 ladder;
    TestUser user { app };
    CString symbol, held = "2330.TW,2317.TW,FITXN*1.TF,AAPL.US";
    int quantity = 1;
    // New orders as they were made, less those cancelled since; a fill takes nothing out.
    std::vector<COrder> sent;
    std::vector<UINT> keys;
    std::vector<TaskReport> reports;
    int refreshes = 0, lostPresses = 0, codes = 0;

private:
    COrder MakeOrder(GX_BS side, QuickPrice kind, double price)
    {
        auto order = TestDealing::MakeOrder(symbol, side, quantity);
        order.price = price;
        order.priceType = kind == AtMarket ? GX_PT_MARKET : GX_PT_LIMIT;
        // At a price limit the given price is ignored and the day's limit from the quote takes its
        // place, so the key must have a quote by then.
        if (kind == AtUpLimit || kind == AtDownLimit)
            order.price
                = *COrderUtil::GetFieldPrice(&Key(), kind == AtUpLimit ? market::FieldUpLimit : market::FieldDownLimit);
        return order;
    }
    void Send(std::vector<COrder> orders, AUTH_OPTION action = AUTH_NEWORDER)
    {
        COrderArray list;
        // The array is given addresses of the elements, so the vector must stay as it is until
        // SendOrder has returned.
        for (auto& order : orders)
            list.Add(&order);
        DealMgr()->SendOrder(
            list, action, nullptr, this, this, settings.skipsConfirmation ? ConfirmedAlready : ConfirmAlways);
        // Cancellations are not added, but the ladder is told of the list in both cases.
        if (action == AUTH_NEWORDER)
            sent.insert(sent.end(), orders.begin(), orders.end());
        ladder.UpdateWorkingOrders(sent);
    }
    // Copies the wanted orders before erasing them, and erases them before sending, because Send
    // shows the ladder what is left in the list. If nothing matches, the broker hears nothing.
    template <class Condition> void Cancel(Condition isWanted)
    {
        std::vector<COrder> cancelled;
        std::ranges::copy_if(sent, std::back_inserter(cancelled), isWanted);
        if (cancelled.empty())
            return;
        std::erase_if(sent, isWanted);
        Send(std::move(cancelled), AUTH_CANCEL);
    }
};

// With PICTURES=folder in the environment.
inline void KeepPicture(HWND window, const char* name)
{
    if (auto* folder = getenv("PICTURES"))
        SavePicture(window, FormatText("%s/%s.png", folder, name).c_str());
}
