/*
 * Sets up what a report test needs: accounts at a broker that the test controls, a visible pane
 * with orders beside fills, and a relay that hands the broker's notices to the trade hub. A test
 * sends orders, pumps messages until a condition holds, and compares both grids with the broker's
 * list. Members are built in the order of their declaration, so the accounts exist before the
 * pane, and the pane before the references to its grids.
 */
#pragma once

#include "libs/orders/tests/Desk.h"
#include "trade/reports/TradeReportPane.h"

// Passes the broker's notices on, as the trade-session manager does.
class NoticeRelay : public CWnd {
public:
    NoticeRelay()
    {
        CreateEx(0, AfxRegisterWndClass(0), "", WS_POPUP, CRect(), nullptr, 0);
        GxSetNotifyWnd(m_hWnd);
    }
    ~NoticeRelay() override
    {
        // Notices are switched off before the window goes, so that none is addressed to a dead
        // handle.
        GxSetNotifyWnd(nullptr);
        DestroyWindow();
    }

private:
    LRESULT WindowProc(UINT message, WPARAM wParam, LPARAM lParam) override
    {
        // One message may stand for several notices, so the queue is drained. The notice lives on
        // this stack, which is enough because SendMessage returns only after the hub has handled
        // it.
        for (GXP_NOTIFY notice; message == WM_TRADESESSION && GxGetNotify(&notice);)
            GetTradeHub()->SendMessage(WM_TRADESESSION, notice.kind, reinterpret_cast<LPARAM>(&notice));
        return CWnd::WindowProc(message, wParam, lParam);
    }
};

// A signed-in user with a report window, orders beside fills.
class ReportDesk : public TestQuotes {
public:
    static constexpr int PatienceMs = 120'000;

    explicit ReportDesk(int wealth = 1) // times the usual cash of all accounts
        : trading(Enrich(TestTrading::OnMarket(), wealth))
    {
        settings.SetLayout(CTradeReportModeData::Horizontal);
        host.CreateEx(0, AfxRegisterWndClass(0), "", WS_POPUP | WS_VISIBLE, CRect(0, 0, 1200, 500), nullptr, 0);
        pane.Create(&host, { "reports", "bar" });
        pane.MoveWindow(0, 0, 1200, 500);
        pane.ShowWindow(SW_SHOW);
        Settle();
    }
    // The host takes the pane's windows with it while the pane and its settings still exist as
    // objects.
    ~ReportDesk() { host.DestroyWindow(); }

    static broker::Options Enrich(broker::Options options, int wealth)
    {
        for (auto& user : options.setup.users) {
            for (auto& account : user.accounts) {
                for (auto& [currency, cash] : account.cash)
                    cash = cash * wealth;
            }
        }
        return options;
    }
    static COrder Resting(const CString& symbol, double units = 1, GX_BS side = GX_BS_BUY, GX_TT session = GX_TT_BOARD)
    {
        return TestDealing::MakeResting(symbol, units, side, session);
    }
    // The list points into the local copy, so the results of sending are in the returned orders
    // and not in those of the caller.
    std::vector<COrder> Send(std::vector<COrder> sent, int action = AUTH_NEWORDER)
    {
        COrderArray list;
        for (auto& order : sent)
            list.Add(&order);
        DealMgr()->SendOrder(list, action, nullptr, &host, &host, ConfirmedAlready);
        return sent;
    }
    COrder Place(const COrder& order)
    {
        auto sent = Send({ order }).front();
        // The row must be found first, because IsListed reads the order at that row.
        Await([&] { return RowOf(sent) >= 0 && IsListed(sent); });
        return sent;
    }

    bool Await(const std::function<bool()>& condition) { return app.PumpUntil(condition, PatienceMs); }
    void Settle()
    {
        // Messages that wait may start queries, so they are handled before anybody asks whether a
        // query runs.
        app.Pump();
        Await([&] { return !orders.IsQuerying() && !fills.IsQuerying(); });
        app.Pump();
    }
    // The first difference between the two grids and the broker's books; empty when there is none.
    std::string CompareWithBooks()
    {
        if (!pane.GetSelectedAccount())
            return "no account is shown"; // right after a login
        auto books = trading.broker.Orders(pane.GetSelectedAccount()->id);
        std::ptrdiff_t shownOrders = 0;
        // Rows of single legs belong to an order that has its own row, and are not counted.
        for (int row = 0; row < orders.GetReport().GetRowCount(); ++row)
            shownOrders += !orders.GetReport().GetRowState(row).leg;
        // The loop below goes from the books to the grid, so only this count notices a row too
        // many.
        if (std::ssize(books) != shownOrders)
            return "the number of orders";
        // Adds up partial fills by order: 1000 and 2000 shares make the 3000 of three filled units
        // of 1000. An order without fills reads as 0 below.
        std::map<std::string, double> filled;
        for (int row = 0; row < fills.GetReport().GetRowCount(); ++row) {
            if (!fills.GetReport().GetRowState(row).leg)
                filled[fills.GetReport().GetRowOrder(row).OID.Std()]
                    += fills.GetReport().GetRowOrder(row).GetFilledQty();
        }
        for (auto& order : books) {
            int row = orders.GetReport().FindRow(order.id);
            if (row < 0)
                return order.id + " is missing";
            if (auto difference = Compare(order, orders.GetReport().GetRowOrder(row)); !difference.empty())
                return difference;
            if (filled[order.id] != (order.filled * order.unit).ToDouble())
                return order.id + " lacks fills";
        }
        return {};
    }
    static std::string Compare(const broker::Order& order, const COrder& shown)
    {
        auto shares = [&](broker::Decimal units) { return (units * order.unit).ToDouble(); };
        // The broker counts units and the grid shares, hence the conversion. The open quantity of
        // a refused order is not compared.
        bool isSame = shown.GetQty() == shares(order.original) && shown.GetFilledQty() == shares(order.filled)
            && shown.price == order.price.ToDouble()
            && (shown.GetOutcome() != OrderOutcome::Accepted) == order.IsRefused()
            && (order.IsRefused() || shown.GetOpenQty() == shares(order.Remaining()));
        return isSame ? std::string() : order.id + " differs";
    }

    int RowOf(const COrder& order) const { return orders.GetReport().FindRow(order.OID); }
    // Needs an order that has a row. Copy the result if it must outlast a change of the list.
    const COrder& Shown(const COrder& order) const { return orders.GetReport().GetRowOrder(RowOf(order)); }
    bool IsListed(const COrder& order) const { return Shown(order).orderKey != 0; } // by the broker

    TestDealing trading;
    NoticeRelay relay;
    CWnd host;
    CTradeReportModeData settings;
    CTradeReportPane pane { &settings };
    COrderGrid& orders = pane.GetOrderGrid();
    CFillGrid& fills = pane.GetFillGrid();
    TestUser user { app };
};
