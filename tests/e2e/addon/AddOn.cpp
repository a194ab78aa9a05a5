/*
 * The host makes the window with WVPluginInit and ends it with WVPluginFini. In between, the
 * window is its own receiver for quotes, login changes and answers about orders. The constructor
 * registers it with the host and the destructor takes this back, so the host's objects must
 * outlive it. A quote renews the text and is passed on to the waiting orders. Answers about stock
 * orders end in Keep, and the order kept last is the one that the second button takes back.
 */
#include "libs/addons/MITHost.h"
#include "libs/addons/WVApp.h"
#include "libs/addons/WVHelper.h"
#include "libs/addons/WVQTHelper.h"
#include "libs/addons/WVTradeHelper.h"
#include "libs/addons/WVViews.h"
#include "libs/broker/GxObj.h"
#include "libs/market/Fields.h"
#include "libs/orders/OrderUtil.h"
#include "libs/orders/StockMgr2.h"
#include "platform/ctl/button.h"
#include "platform/ctl/static.h"

// A small add-on with a quick-trade window: it shows a quote and the account's orders, buys one lot and takes it back,
// and has orders wait for a price.

namespace {

constexpr const char* Symbol = "2317.TW";
// The numbers start at 1 and the texts come first: number less one is both the index in m_texts
// and the row in the window.
enum Control : UINT { QuoteText = 1, OrderText, HostText, BuyButton, CancelButton, WaitButton };

struct WaitingOrder : ITradeTask {
    // In the initialisers the bare names mean the parameters, so id does not depend on the member
    // isDue, which is set after it.
    WaitingOrder(COrder order, bool isDue)
        : order(std::move(order))
        , id(isDue ? "due" : "waiting")
        , isDue(isDue)
    {
    }
    // A due order answers each check with the time of the latest quote; the other gives no value
    // and so goes on waiting.
    std::optional<int> CheckTask() override
    {
        return isDue ? std::optional(PooledKey(Symbol).Get()->GetField(market::FieldTime)) : std::nullopt;
    }
    const CString& GetID() const override { return id; }
    const COrder& GetOrder() const override { return order; }
    double GetTouchPrice() const override { return order.price; }
    Direction GetDirection() const override { return UpToPrice; }

    COrder order;
    CString id;
    bool isDue;
};

class CAddOnWnd : public CWnd, public IExtUIWindow, public IWVQTWnd, public IWVAppEventSink {
public:
    DECLARE_DYNAMIC(CAddOnWnd)

    CAddOnWnd(IWVApp& app, CWnd* owner)
        : m_app(app)
    {
        CreateEx(0, AfxRegisterWndClass(0), "Add-on", WS_POPUP | WS_CAPTION | WS_SYSMENU, CRect(300, 200, 700, 460),
            owner, 0);
        for (UINT id = QuoteText; id <= HostText; ++id)
            m_texts[id - 1].Create("", WS_CHILD | WS_VISIBLE, Line(id), this, id);
        m_buttons[0].Create("Buy", WS_CHILD | WS_VISIBLE, Line(BuyButton), this, BuyButton);
        m_buttons[1].Create("Take back", WS_CHILD | WS_VISIBLE, Line(CancelButton), this, CancelButton);
        m_buttons[2].Create("Wait", WS_CHILD | WS_VISIBLE, Line(WaitButton), this, WaitButton);
        app.GetHelper()->GetStockPool()->AddSymbol(Symbol);
        // From here on the host may call back, and the callbacks write to the texts, so all the
        // controls are created before this.
        app.AddEventSink(this);
        app.GetQTHelper()->RegisterWnd(this);
        ShowHost();
        ShowQuote();
        AskForOrders();
    }
    ~CAddOnWnd() override
    {
        // Undone in the reverse order of the constructor and before the window is destroyed, so
        // that no call from the host finds the texts gone.
        m_app.GetQTHelper()->UnregisterWnd(this, nullptr);
        m_app.RemoveEventSink(this);
        m_app.GetHelper()->GetStockPool()->RemoveSymbol(Symbol);
        DestroyWindow();
    }

    void Show(bool isShown) override { ShowWindow(isShown ? SW_SHOW : SW_HIDE); }
    bool IsVisible() override { return IsWindowVisible(); }
    bool IsAlive() override { return m_hWnd != nullptr; }
    void AttachEventSink(IExtUIWindowEvent* sink) override { m_sink = sink; }
    void DetachEventSink(IExtUIWindowEvent*) override { m_sink = nullptr; }

    void OnQuoteNotice(const CString& symbol, int, int, int) override
    {
        // The pool may report other symbols too; only the one shown here concerns this window and
        // its waiting orders.
        if (symbol != Symbol)
            return;
        ShowQuote();
        m_app.GetMITHost()->PostQuote(symbol);
    }
    IExtUIWindow* GetPluginObject() override { return nullptr; } // its end tells the host already
    // Copies the default stock account and returns 1. Without one it returns 0 and leaves the
    // caller's record as it was.
    int GetAccount(AccInfo* account) override
    {
        auto* found = DealMgr()->GetDefaultAccount(GX_DEAL_STOCK);
        if (found)
            *account = *found;
        return found != nullptr;
    }
    CString GetSymbol() override { return Symbol; }
    // The orders in the array pass to this window: each is either kept or deleted. Keep holds a
    // single order, so of several the last one remains.
    int OnQueryResult(int, int type, CPtrArray* orders) override
    {
        for (auto* order : *orders)
            type == QTOrders ? Keep(static_cast<COrder*>(order)) : delete static_cast<COrder*>(order);
        return 1;
    }
    int UpdateOneStock(COrder* order, int) override { return Keep(order), 1; }
    // Futures orders are not shown, but they are handed over all the same and have to be deleted.
    int UpdateOneFutopt(COrder* order, int*, int) override { return delete order, 1; }
    void OnPositionRefreshFailed() override { }
    void OnQueryError(int, void*) override { m_texts[OrderText - 1].SetWindowText("no answer"); }
    void OnCommand(int) override { }
    // A login may bring another account or the first one, so the orders are asked for again.
    void OnLoginStateChanged(int) override { ShowHost(), AskForOrders(); }
    void OnConnectionChanged(bool) override { ShowHost(); }

private:
    // Rows are 36 pixels apart and 30 high: number 3 reaches from 82 to 112.
    static CRect Line(UINT id) { return { 10, 10 + 36 * int(id - 1), 380, 40 + 36 * int(id - 1) }; }

    void ShowQuote()
    {
        m_texts[QuoteText - 1].SetWindowText(
            Symbol + (" " + m_app.GetHelper()->GetFieldText(Symbol, market::FieldReference)));
    }
    void ShowHost()
    {
        // The chain stops at the first part that is missing. The trade helper is asked about
        // accounts below only when all are there.
        bool hasAll = m_app.GetHelper() && m_app.GetTradeHelper() && m_app.GetQTHelper() && m_app.GetFontMgr()
            && m_app.GetColorSet() && m_app.GetCmdService() && m_app.GetInterface(WVUtil);
        m_texts[HostText - 1].SetWindowText(!hasAll         ? "The host lacks something"
                : m_app.GetTradeHelper()->HasAccountKind(0) ? "trading"
                                                            : "no account");
    }
    void AskForOrders()
    {
        AccInfo account;
        if (GetAccount(&account))
            m_app.GetQTHelper()->Query(this, QTStock, QTOrders, &account, Symbol, 1, this);
    }
    // Takes ownership and deletes the order held before. The order must not be null, as its open
    // quantity is read at once.
    void Keep(COrder* order)
    {
        m_order.reset(order);
        m_texts[OrderText - 1].SetWindowText(order->GetOpenQty() > 0 ? "working" : "gone");
    }

    void OnBuy()
    {
        AccInfo account;
        SagelotOrderRec record;
        CPtrArray records;
        if (!GetAccount(&account))
            return;
        record.account = account.id;
        record.symbol = Symbol;
        record.side = GX_BS_BUY;
        record.quantity = 1;
        record.price = m_app.GetHelper()->StepPrice(Symbol, "", FALSE, m_app.GetHelper()->GetPriceNow(Symbol, nullptr));
        // The array holds only the address of a local record, which is valid no longer than this
        // method runs.
        records.Add(&record);
        m_app.GetTradeHelper()->ISendOrder(&records);
    }
    void OnTakeBack()
    {
        CPtrArray orders;
        // Sends a copy, so an answer that replaces m_order during the call does not take the order
        // away. With nothing kept, an empty order is sent.
        COrder order = m_order ? *m_order : COrder();
        // The array stores plain addresses. The cast comes first because the base part of an order
        // may lie at another address than the order itself.
        orders.Add(static_cast<COrderBase*>(&order));
        m_app.GetTradeHelper()->SendOrder(&orders, AUTH_CANCEL, this, 0, TRUE); // as a special order, unasked
    }
    void OnWait()
    {
        AccInfo account;
        if (!GetAccount(&account))
            return;
        COrder order;
        COrderUtil::SetSymbol(order, Symbol);
        order.SetAccount(account);
        order.SetSide(GX_BS_BUY);
        order.SetQty(order.GetVolUnit());
        order.price = m_app.GetHelper()->GetPriceNow(Symbol, nullptr);
        std::vector<std::unique_ptr<ITradeTask>> tasks;
        // Two tasks with the same order: one reports itself due at the next check, the other stays
        // waiting.
        for (bool isDue : { true, false })
            tasks.push_back(std::make_unique<WaitingOrder>(order, isDue));
        m_app.GetMITHost()->AddTasks(std::move(tasks));
    }
    void OnClose()
    {
        // The window does not destroy itself: without a sink a click on the close box has no
        // effect. Nothing may follow the call, as the object is gone by then.
        if (m_sink)
            m_sink->OnWindowEvent(this, 2); // deletes this
    }

    IWVApp& m_app;
    IExtUIWindowEvent* m_sink = nullptr;
    std::unique_ptr<COrder> m_order;
    CStatic m_texts[3];
    CButton m_buttons[3];

    DECLARE_MESSAGE_MAP()
};

IMPLEMENT_DYNAMIC(CAddOnWnd, CWnd)

BEGIN_MESSAGE_MAP(CAddOnWnd, CWnd)
ON_COMMAND(BuyButton, OnBuy)
ON_COMMAND(CancelButton, OnTakeBack)
ON_COMMAND(WaitButton, OnWait)
ON_WM_CLOSE()
END_MESSAGE_MAP()

}

extern "C" {

// The caller owns the window and gives it back through WVPluginFini. The application must not be
// null, as it is dereferenced here.
IExtUIWindow* WVPluginInit(IWVApp* app, CWnd* frameManager)
{
    return new CAddOnWnd(*app, frameManager);
}

void WVPluginFini(IExtUIWindow* window)
{
    // The interface is not the first base of the class, so the cast has to correct the address
    // before the delete. It is valid only for windows made by WVPluginInit.
    delete static_cast<CAddOnWnd*>(window);
}

double WVPluginCmd(int command, const char*)
{
    return command == 0 ? 2 : 1.5; // orders wait
}
}
