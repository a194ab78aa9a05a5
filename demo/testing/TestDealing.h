#pragma once

#include "demo/testing/TestMarket.h"
#include "demo/testing/TestTrading.h"
#include "libs/market/Calendar.h"
#include "libs/orders/DealMgr.h"
#include "libs/orders/OrderGate.h"
#include "libs/orders/OrderUtil.h"
#include "libs/orders/PriceSteps.h"
#include "libs/orders/StockMgr2.h"
#include "libs/orders/TradeSymbols.h"
#include "libs/quotes/StockSource.h"
#include "platform/base/clock.h"
#include "platform/res/module.h"
#include "platform/testing/app.h"

// Texts and quotes for a test that starts no services: the market stands at ten o'clock.
class TestQuotes {
public:
    TestQuotes()
    {
        if (auto* library = LoadLibrary("qoVersion"))
            AfxSetResourceHandle(library);
        HoldTestMarket({ .time = 100000 });
        m_market = std::dynamic_pointer_cast<market::DemoMarket>(DataService::Get().SharedMarket());
        m_start = m_market->Now();
        m_market->Attach(m_queue);
        stock_source::Open(m_market, m_queue);
    }
    ~TestQuotes()
    {
        stock_source::Close();
        m_market->Detach(m_queue);
        if (m_market->Now() != m_start) // it is the next test's too
            m_market->Seek(market::DateOf(m_start), 100000);
    }

    // The market goes on. Whoever reads quotes now sees them; no window is told.
    void Advance(int milliseconds)
    {
        m_market->Advance(milliseconds);
        for (market::Notice notice; m_queue.Take(notice);)
            stock_source::Apply(notice);
    }

    // To the last day before a stock begins without its next dividend. Answers that one's date.
    int GoToEveOfExDate(const char* id)
    {
        auto dates = m_market->DatabaseItem(
            m_market->Symbols()->Find(id), market::ItemExDates, m_market->Now() + 365 * market::Day);
        int exDate = atoi(dates->rows.back()[0].c_str());
        m_market->Seek(market::TradingDate(market::TradingDayNumber(exDate) - 1), 100000);
        Advance(0);
        return exDate;
    }

    TestApp app;

private:
    std::shared_ptr<market::DemoMarket> m_market;
    market::Moment m_start;
    market::NoticeQueue m_queue;
};

// The deal manager, signed in to a broker that trades the symbols of the market. After TestQuotes, or the services.
class TestDealing : public TestTrading {
public:
    explicit TestDealing(broker::Options options)
        : TestDealing(User, std::move(options))
    {
    }
    explicit TestDealing(const char* user = User, broker::Options options = OnMarket())
        : TestTrading(user, std::move(options))
    {
        GetTradeHub()->Create();
        GetTradeHub()->Init("test");
        DealMgr()->Init(nullptr);
    }
    ~TestDealing()
    {
        GetTradeHub()->Fini();
        DealMgr()->Term();
    }

    // For the default account, at the last price, in shown units.
    static COrder MakeOrder(
        const CString& symbol, GX_BS side = GX_BS_BUY, double units = 1, GX_TT session = GX_TT_BOARD)
    {
        COrder order;
        order.tradeType = session;
        COrderUtil::SetSymbol(order, symbol);
        order.SetSide(side);
        order.SetQty(units * order.GetVolUnit());
        order.price = GetTradeHub()->GetPriceNow(symbol);
        if (auto* account = DealMgr()->GetDefaultAccount(order.market))
            order.SetAccount(*account);
        return order;
    }
    // Far enough from the market to stay unfilled.
    static COrder MakeResting(
        const CString& symbol, double units = 1, GX_BS side = GX_BS_BUY, GX_TT session = GX_TT_BOARD)
    {
        auto order = MakeOrder(symbol, side, units, session);
        order.price = PriceSteps(order, nullptr).Step(order.price, side == GX_BS_BUY ? -8 : 8);
        return order;
    }

    static CString Call(int strikeIndex)
    {
        return CStockMgr2::arrOption.LookupFromTargetID("TXO00.TF")->months[0].contracts[2 * strikeIndex].symbol;
    }
    static CString EmergingStock()
    {
        auto table = stock_source::GetFeed()->Symbols();
        for (auto number : table->OfExchange(2)) {
            if (DealKindOf(table->At(number)) == GX_DEAL_EMERGING)
                return table->At(number).id;
        }
        return {};
    }
    static COrder MakeSpread(GX_BS side)
    {
        auto& futures = CStockMgr2::arrFutures.LookupFromTargetID("FITX00.TF")->futures;
        CString id;
        COrderUtil::MakeFutureMProdID(futures[0].symbol, futures[1].symbol, id);
        return MakeOrder(id, side);
    }
    static COrder MakeCombination(double price) // sells the first leg, and pays
    {
        auto order = MakeOrder(Call(21), GX_BS_BUY, 2);
        order.market = GX_DEAL_OPTION2;
        order.tradeType = GX_TT_OPTION2;
        order.leg2.symbol = Call(19);
        order.leg1Side = GX_BS_SELL;
        order.leg2.side = GX_BS_BUY;
        order.price = price;
        order.timeInForce = GX_COND_IOC; // no pair of options is taken as ROD
        return order;
    }
};

// Hears of each order that leaves, as order forms do, and says what its user does next.
class OrderWatcher : public CWnd {
public:
    explicit OrderWatcher(std::function<void(NextStep& next)> onLeaving)
        : m_onLeaving(std::move(onLeaving))
    {
        CreateEx(0, AfxRegisterWndClass(0), "", WS_POPUP, CRect(), nullptr, 0);
        DealMgr()->GetForms().Add(m_hWnd);
    }
    ~OrderWatcher() override { DestroyWindow(); }

private:
    LRESULT WindowProc(UINT message, WPARAM wParam, LPARAM lParam) override
    {
        if (message == WM_ORDER_LEAVES)
            m_onLeaving(*reinterpret_cast<NextStep*>(wParam));
        return CWnd::WindowProc(message, wParam, lParam);
    }

    std::function<void(NextStep& next)> m_onLeaving;
};

// Does something as soon as it may be done, in a function that runs messages until the broker answers.
class Later : public CWnd {
public:
    Later(std::function<bool()> isTime, std::function<void()> act)
        : m_isTime(std::move(isTime))
        , m_act(std::move(act))
    {
        constexpr UINT LookEveryMs = 10;
        CreateEx(0, AfxRegisterWndClass(0), "", WS_POPUP, CRect(), nullptr, 0);
        SetTimer(1, LookEveryMs);
    }
    Later(int milliseconds, std::function<void()> act)
        : Later([end = GetSteadyTime() + milliseconds * 1000LL] { return GetSteadyTime() >= end; }, std::move(act))
    {
    }
    ~Later() override { DestroyWindow(); }

    // The broker keeps an order of this window waiting, by a fault, and the window takes input again.
    static std::function<bool()> InSilence(const broker::TestBroker& broker, const CWnd& window)
    {
        return [&, hits = broker.FaultHits()] {
            return DealMgr()->IsSending() && broker.FaultHits() > hits && window.IsWindowEnabled();
        };
    }

private:
    LRESULT WindowProc(UINT message, WPARAM wParam, LPARAM lParam) override
    {
        if (message == WM_TIMER && m_isTime() && KillTimer(wParam))
            m_act();
        return CWnd::WindowProc(message, wParam, lParam);
    }

    std::function<bool()> m_isTime;
    std::function<void()> m_act;
};
