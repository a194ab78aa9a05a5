/*
 * Gives the order tests a simulated broker, a window that passes orders on and a user who answers
 * dialogs. Orders go from the window to the deal manager, and their notices come back to the same
 * window, which keeps copies. Answers to dialogs are registered before the call that opens them,
 * because a modal dialog keeps that call from returning until it is closed. The lists are asked
 * for separately and waited for.
 */
#pragma once

#include "demo/testing/TestDealing.h"
#include "libs/orders/TradeCenter.h"
#include "libs/symbols/SymbolListMgr.h"
#include "platform/testing/drawn.h"
#include "platform/testing/inject.h"
#include "platform/testing/modal.h"

#include <gtest/gtest.h>

// A window that sends what its order forms hand it, as the frame does, and writes down the order notices.
class DeskWnd : public CWnd {
public:
    DeskWnd()
    {
        CreateEx(0, AfxRegisterWndClass(0), "", WS_POPUP | WS_VISIBLE, CRect(0, 0, 1100, 700), nullptr, 0);
        DealMgr()->AddNotifyWnd(m_hWnd);
    }
    ~DeskWnd() override { DestroyWindow(); }

    // The list holds pointers to the orders of the caller, so whatever sending writes into them is
    // there afterwards.
    int Send(std::vector<COrder>& orders, int action = AUTH_NEWORDER, int confirmation = ConfirmedAlready)
    {
        COrderArray list;
        for (auto& order : orders)
            list.Add(&order);
        return DealMgr()->SendOrder(list, action, nullptr, this, this, confirmation);
    }
    int Send(COrder& order, int action = AUTH_NEWORDER, int confirmation = ConfirmedAlready)
    {
        std::vector orders { order };
        int result = Send(orders, action, confirmation);
        // The vector holds a copy, so what sending has written into it, such as the result, has to
        // be copied back.
        order = orders.front();
        return result;
    }

    std::vector<COrder> notices, added;
    std::function<void()> onNotice;
    CString asksFor; // the client who has to sign in for his futures accounts

private:
    LRESULT WindowProc(UINT message, WPARAM wParam, LPARAM lParam) override
    {
        auto action = message == WM_TRADE_ACTION ? static_cast<int>(wParam) : 0;
        if (action == ActionSendOrder) {
            COrderArray list;
            list.Add(reinterpret_cast<COrder*>(lParam));
            return DealMgr()->SendOrder(list, AUTH_NEWORDER, nullptr, this, this, ConfirmBySettings);
        }
        // Notes the client and answers 0: the comma drops the value of the assignment.
        if (action == ActionAccountDialog)
            return asksFor = CString(reinterpret_cast<const char*>(lParam)), 0;
        if (action == ActionAddToBucket)
            return added.push_back(*reinterpret_cast<COrder*>(lParam)), 1;
        // Copies are kept, as the pointers are good only for the length of the message. The notice
        // then goes on to the base class.
        if (message == WM_ORDER_NOTICE) {
            for (auto* order : *reinterpret_cast<COrderArray*>(lParam))
                notices.push_back(*order);
            if (onNotice)
                onNotice();
        }
        return CWnd::WindowProc(message, wParam, lParam);
    }
};

// With PICTURES=folder in the environment.
inline void KeepPicture(HWND window, const char* name)
{
    if (auto* folder = getenv("PICTURES"))
        SavePicture(window, FormatText("%s/%s.png", folder, name).c_str());
}

struct Desk : testing::Test, TestQuotes {
    COrder Make(const CString& symbol, GX_BS side = GX_BS_BUY, double units = 1, GX_TT session = GX_TT_BOARD)
    {
        return TestDealing::MakeOrder(symbol, side, units, session);
    }
    // Those since the fixture was built; the broker may have had some before.
    int CountOrders() const { return static_cast<int>(trading.broker.Orders().size() - m_ordersAtStart); }
    broker::Order LastOrder() const { return trading.broker.Orders().back(); }
    std::vector<COrder> List(int kind = CTradeCenter::Orders)
    {
        auto* center = DealMgr()->GetTradeCenter();
        center->SetQueryData();
        app.PumpUntil([&] { return !center->IsBusy(); }, 60'000);
        return center->GetQueryData(GX_DEAL_NONE, kind, "", "");
    }
    // An order that isn't listed gives an empty one instead of a failure here.
    COrder Listed(const COrder& sent)
    {
        auto orders = List();
        auto found = std::ranges::find(orders, sent.OID, &COrder::OID);
        return found == orders.end() ? COrder() : *found;
    }
    void Answer(UINT button, const char* picture)
    {
        // Captured by value, since the dialog opens after this method has returned.
        modal.OnNext([=](CWnd& dialog) {
            KeepPicture(dialog, picture);
            dialog.SendMessage(WM_COMMAND, button);
        });
    }
    void SearchNext(const CString& code) // in the dialog that opens next
    {
        GetTradeHub()->Init("test", &m_lists);
        modal.OnNext([=, this](CWnd& dialog) {
            user.Type(code);
            dialog.SendMessage(WM_COMMAND, IDOK);
        });
    }
    // A dialog that was announced and didn't come fails the test, unless expectsEveryDialog is
    // turned off because one may be left over.
    void TearDown() override { EXPECT_TRUE(!expectsEveryDialog || modal.IsDone()); }

    TestDealing trading;
    DeskWnd window;
    ModalUser modal;
    bool expectsEveryDialog = true;
    TestUser user { app };
    CTradePriceSetting& setting = *DealMgr()->GetTradeSetting();

private:
    CQOSymbolListMgr m_lists;
    // Declared after trading, since its first value is read from there.
    std::size_t m_ordersAtStart = trading.broker.Orders().size();
};
