#pragma once

#include "host/quicktrade/QuickTradeForm.h"
#include "host/quicktrade/SymbolOrders.h"
#include "libs/addons/MITHost.h"
#include "libs/addons/WVApp.h"
#include "libs/addons/WVQTHelper.h"
#include "trade/ladder/QTPriceWnd4.h"
#include "trade/ladder/QTSideBar4.h"
#include "ui/PinnedDlg.h"

class IMainFrame;

// A floating window with a price ladder, and what is needed to order from it. The program sees it as it sees the
// windows of an add-on, and tells it by the same ways of quotes, orders and holdings.
class CQuickTradeDlg : public CPinnedDlg,
                       public IExtUIWindow,
                       public IWVQTWnd,
                       private IWVAppEventSink,
                       private IQuickTradeWnd2,
                       private IMITListener {
public:
    DECLARE_DYNAMIC(CQuickTradeDlg)

    using Windows = std::vector<std::unique_ptr<CQuickTradeDlg>>;
    using Topic = CQuickTradeForm::Topic;

    CQuickTradeDlg(IWVApp& app, const Windows& all, bool leavesKeys);
    ~CQuickTradeDlg() override;

    using CPinnedDlg::Create;
    BOOL Create(CWnd& manager, IMainFrame* frame); // FALSE: there are too many
    void FollowFrame(IMainFrame* frame); // its own has closed
    IMainFrame* GetFrame() const { return m_frame; } // whose clicked prices it takes; null: nobody's
    static CString GetServiceOf(IMainFrame* frame); // for a ladder that opens there now
    static bool Takes(const COrder& order); // one for a ladder
    bool TakeOrder(const COrder& order);
    CString GetServiceId() const { return m_form.GetServiceId(); }
    void SaveSettings();
    void ReloadSettings(); // which were imported; what was changed here since they were saved stays

    // IExtUIWindow
    void Show(bool isShown) override;
    bool IsVisible() override { return IsWindowVisible(); }
    bool IsAlive() override { return m_hWnd != nullptr; }
    void AttachEventSink(IExtUIWindowEvent* sink) override { m_sink = sink; }
    void DetachEventSink(IExtUIWindowEvent*) override { m_sink = nullptr; }

    // IWVQTWnd
    void OnQuoteNotice(const CString& symbol, int code, int a, int b) override;
    IExtUIWindow* GetPluginObject() override { return nullptr; } // its sink hears of its end
    int GetAccount(AccInfo* account) override;
    CString GetSymbol() override { return m_form.GetSymbol(); }
    int OnQueryResult(int market, int type, CPtrArray* orders) override;
    int UpdateOneStock(COrder* order, int hasFill) override;
    int UpdateOneFutopt(COrder* order, int* hasPositionChanged, int hasFill) override;
    void OnPositionRefreshFailed() override;
    void OnQueryError(int kind, void* argument) override;
    void OnCommand(int) override { Show(true); }

    void Hide() override { OnClose(); }
    BOOL OnInitDialog() override;
    void OnOK() override;
    void OnCancel() override { LeaveEntry(); }

private:
    struct Sending {
        AUTH_OPTION action;
        const std::vector<COrder>& orders;
        int tellings; // until it left
    };

    // IWVAppEventSink
    void OnLoginStateChanged(int state) override;
    void OnConnectionChanged(bool) override { } // OnSymbolsNotice hears of each code

    // IQuickTradeWnd2
    void CancelAllOrders(GX_BS side) override { CancelOpen(side); }
    void CancelOrdersAtPrice(double price, GX_BS side) override { CancelOpen(side, price); }
    void PlaceSpreadOrders(GX_BS side, QuickPrice kind, const std::vector<double>& prices) override;
    void PlaceQuickOrder(GX_BS side, QuickPrice kind, double price) override;
    void PlaceMovingOrder(GX_BS side, double price, int gesture) override;
    void AddMITOrder(GX_BS side, double touchPrice, double lastPrice) override;
    void CancelMITOrders(const std::vector<CString>& ids) override;
    CQTModeData4* GetModeData() override { return &m_settings; }
    void SelectSymbol(const CString& symbol, GX_DEAL market) override;
    void SelectQuantityPreset(int digit) override;
    void RefreshPositions() override { Ask(QTHoldings); }
    void RestoreFocus() override { m_ladder.FocusGrid(); }
    void OnCommandKey(UINT key) override;
    CString GetHeldSymbols() override;
    CString GetSymbolList(const CString& id) override;

    // IMITListener
    void OnTaskReport(TaskReport report, const std::vector<CTaskRecord>& tasks) override;

    void ComeToFront();
    void LeaveEntry();
    void ShowSymbol();
    bool IsUnclear() const; // of what the last gesture sent
    void OnOtherAccount();
    void ShowAccount();
    void ShowOrders();
    void ShowTasks();
    void ApplySettings();
    void EditSettings();
    CQTModeData4 FindSettings(const IMainFrame* frame) const;
    void FollowSettings(int hadTouchOrders); // until now
    void PlaceWindow();
    void KeepPlace();
    void LayOut();
    CQTBarInterface4& SideBar();

    int GetMarket() const { return m_form.GetMarket() == GX_DEAL_STOCK ? QTStock : QTFutOpt; }
    void Ask(int type);
    void AskAll();
    void DropQueryFault();
    void CancelOpen(GX_BS side, std::optional<double> price = {});
    std::optional<COrder> MakeOrder(GX_BS side, QuickPrice kind, double price);
    void Tell(const CString& text, Tone tone, Topic topic = Topic::Orders);
    void Warn(const CString& text, Topic topic = Topic::Orders);
    void WarnOfMissed(); // by a cancellation
    bool IsMissedUnread() const;
    void DropSettled();
    void ShowOutcome(); // of what was sent last
    void Cancel(std::vector<COrder> orders) { Send(std::move(orders), AUTH_CANCEL); }
    void Send(
        std::vector<COrder> orders, AUTH_OPTION action, bool isConfirmed = false, std::optional<int> gesture = {});
    void TellRepeated();
    LRESULT OnOrderLeaves(WPARAM, LPARAM order);
    LRESULT OnOrderNotice(WPARAM kind, LPARAM payload);
    LRESULT OnOrdersChanged(WPARAM wParam, LPARAM lParam);
    LRESULT OnSymbolsNotice(WPARAM kind, LPARAM payload);
    bool IsAnySilent(AUTH_OPTION action, const std::function<bool(const COrder&)>& isMeant) const;
    bool IsAnyMissing(const std::function<bool(const COrder&)>& isMeant) const;
    bool IsMissing(const COrder& sent) const;
    void NoteOutcomeElsewhere(const COrder& order);
    bool IsAbout(const COrder& order) const;
    bool MayHideTasks();

    void OnClose();
    void End();
    void OnDestroy();
    void OnSize(UINT type, int width, int height);
    void OnSetFocus(CWnd* old);
    DECLARE_MESSAGE_MAP()

    IWVApp& m_app;
    const Windows& m_all;
    bool m_leavesKeys; // when it is shown first: a price that was clicked elsewhere has opened it
    IExtUIWindowEvent* m_sink = nullptr;
    IMainFrame* m_frame = nullptr;
    TradePlace m_place { {}, {} }; // from Create on
    CQTModeData4 m_settings;
    CQTModeData4 m_known; // as this window has read or written them; others may have been imported since
    CStockkeyPoolMgr m_pool;
    SymbolOrders m_orders;
    bool m_areOrdersKnown = false; // since the account or the symbol has changed
    bool m_areOrdersOld = false; // the last question for them has failed
    std::vector<Sending> m_unanswered; // the last one at the end
    std::vector<COrder> m_silentElsewhere; // new ones of other windows, and touched ones, also before they leave
    std::vector<COrder> m_sent; // by the last gesture
    CString m_described; // what has become of them, when it was last looked at
    int m_tellings = 0; // of what has become of a gesture
    std::int64_t m_missedAt = 0; // when the user was told last that an order couldn't be cancelled yet
    CString m_queryFault;
    CQuickTradeForm m_form;
    CQTPriceWnd4 m_ladder;
    CQTSideBar4 m_contractBar;
    CQTSideBar4Stk m_stockBar;
    int m_sendings = 0; // messages run meanwhile
};
