#pragma once

#include "demo/testing/TestDealing.h"
#include "libs/orders/PriceSteps.h"
#include "platform/testing/drawn.h"
#include "platform/testing/inject.h"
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
        GxSetNotifyWnd(nullptr);
        DestroyWindow();
    }

private:
    LRESULT WindowProc(UINT message, WPARAM wParam, LPARAM lParam) override
    {
        for (GXP_NOTIFY notice; message == WM_TRADESESSION && GxGetNotify(&notice);)
            StockMgr()->SendMessage(WM_TRADESESSION, notice.kind, reinterpret_cast<LPARAM>(&notice));
        return CWnd::WindowProc(message, wParam, lParam);
    }
};

// A signed-in user with a report window, orders beside fills.
class ReportDesk : public TestQuotes {
public:
    static constexpr int PatienceMs = 120'000;

    ReportDesk()
    {
        settings.SetLayout(CTradeReportModeData::Horizontal);
        host.CreateEx(0, AfxRegisterWndClass(0), "", WS_POPUP | WS_VISIBLE, CRect(0, 0, 1200, 500), nullptr, 0);
        pane.Create(&host);
        pane.MoveWindow(0, 0, 1200, 500);
        pane.ShowWindow(SW_SHOW);
        Settle();
    }
    ~ReportDesk() { host.DestroyWindow(); }

    // Far enough from the market to stay unfilled.
    static COrder Resting(const CString& symbol, double units = 1, GX_BS side = GX_BS_BUY, GX_TT session = GX_TT_BOARD)
    {
        auto order = TestDealing::MakeOrder(symbol, side, units, session);
        order.price = PriceSteps(order, nullptr).Step(order.price, side == GX_BS_BUY ? -8 : 8);
        return order;
    }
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
        Await([&] { return RowOf(sent) >= 0; });
        return sent;
    }

    bool Await(const std::function<bool()>& condition) { return app.PumpUntil(condition, PatienceMs); }
    void Settle()
    {
        app.Pump();
        Await([&] { return !orders.IsQuerying() && !fills.IsQuerying(); });
        app.Pump();
    }
    int RowOf(const COrder& order) const { return orders.GetReport().FindRow(order.OID); }
    const COrder& Shown(const COrder& order) const { return orders.GetReport().GetRowOrder(RowOf(order)); }

    TestDealing trading;
    NoticeRelay relay;
    CWnd host;
    CTradeReportModeData settings;
    CTradeReportPane pane { &settings };
    COrderGrid& orders = pane.GetOrderGrid();
    CFillGrid& fills = pane.GetFillGrid();
    TestUser user { app };
};

// With PICTURES=folder in the environment.
inline void KeepPicture(HWND window, const char* name)
{
    if (auto* folder = getenv("PICTURES"))
        SavePicture(window, FormatText("%s/%s.png", folder, name).c_str());
}
