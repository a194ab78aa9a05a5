#pragma once

#include "host/quicktrade/LadderOrders.h"
#include "host/quicktrade/QuickTradeForm.h"
#include "libs/addons/MITHost.h"
#include "libs/addons/WVApp.h"
#include "libs/addons/WVQTHelper.h"
#include "trade/ladder/QTPriceWnd4.h"
#include "trade/ladder/QTSideBar4.h"
#include "ui/PinnedDlg.h"

#include <set>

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

    CQuickTradeDlg(IWVApp& app, const Windows& all, bool leavesKeys);
    ~CQuickTradeDlg() override;

    using CPinnedDlg::Create;
    BOOL Create(CWnd& manager, IMainFrame* frame); // FALSE: there are too many
    void FollowFrame(IMainFrame* frame) { m_frame = frame; } // its own has closed
    IMainFrame* GetFrame() const { return m_frame; } // whose clicked prices it takes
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
    void OnQuoteNotice(const CString&, int, int, int) override { } // OnMarketNotice hears of each itself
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
    void OnCancel() override;

private:
    // IWVAppEventSink
    void OnLoginStateChanged(int state) override;
    void OnConnectionChanged(bool) override { } // OnMarketNotice hears of each code

    // IQuickTradeWnd2
    void CancelAllOrders(GX_BS side) override { CancelOpen(side); }
    void CancelOrdersAtPrice(double price, GX_BS side) override { CancelOpen(side, price); }
    void PlaceSpreadOrders(GX_BS side, QuickPrice kind, const std::vector<double>& prices) override;
    void PlaceQuickOrder(GX_BS side, QuickPrice kind, double price) override;
    void AddMITOrder(GX_BS side, double touchPrice, double lastPrice) override;
    void CancelMITOrders(const std::vector<CString>& ids) override;
    CQTModeData4* GetModeData() override { return &m_settings; }
    void SelectSymbol(const CString& symbol, GX_DEAL market) override;
    void SelectQuantityPreset(int digit) override;
    void RefreshPositions() override { Ask(QTHoldings); }
    void RestoreFocus() override; // to the ladder, or to the code that it lacks
    void OnCommandKey(UINT key) override;
    void BeginCode() override { m_form.FocusSymbol(); }
    void TellPressLost() override;
    CString GetHeldSymbols() override;
    CString GetSymbolList(const CString& id) override;

    // IMITListener
    void OnTaskReport(TaskReport report, const std::vector<CTaskRecord>& tasks) override;

    void ComeToFront();
    void LeaveEntry();
    void ShowSymbol();
    void ShowAccount();
    void ShowOrders();
    void ShowLack(); // what may be missing among them, or to one that waits
    void ShowTasks();
    std::vector<CTaskRecord> ListTasks() const;
    CQTModeData4 GetSettings() const; // for the client who is there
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
    void CancelOpen(GX_BS side, std::optional<double> price = {});
    bool AsksForNew() const { return !GetSettings().skipsConfirmation || m_form.AsksUser(); }
    void Send(std::vector<COrder> orders, AUTH_OPTION action, bool isConfirmed = false);
    LRESULT OnOrderLeaves(WPARAM, LPARAM order);
    LRESULT OnOrderNotice(WPARAM kind, LPARAM payload);
    LRESULT OnOrdersChanged(WPARAM wParam, LPARAM lParam);
    LRESULT OnMarketNotice(WPARAM kind, LPARAM payload);
    CString DescribeRefusal(const COrder& order, const std::vector<COrder>& others) const; // as things stand
    CString DescribeLack(const CTaskRecord& task); // of what it was to sell or close
    CString DescribeHolding(const COrder& order, ITradeTask::Direction direction); // what it may not find
    bool MayHideTasks();

    void OnClose();
    void End();
    void OnDestroy();
    void OnSize(UINT type, int width, int height);
    void OnSetFocus(CWnd* old);
    DECLARE_MESSAGE_MAP()

    IWVApp& m_app;
    const Windows& m_all;
    inline static std::set<CString> closing; // ids of waiting orders, of all ladders: each had a position to close
    bool m_leavesKeys; // when it is shown first: a price that was clicked elsewhere has opened it
    IExtUIWindowEvent* m_sink = nullptr;
    IMainFrame* m_frame = nullptr;
    TradePlace m_place; // from Create on
    CQTModeData4 m_settings;
    CQTModeData4 m_known; // as this window has read or written them; others may have been imported since
    CStockkeyPoolMgr m_pool;
    LadderOrders m_orders;
    const std::vector<COrder>* m_sent = nullptr; // by the last gesture, while their answer is awaited
    std::map<int, CString> m_faults; // why lists of the broker don't come, by their type
    CQuickTradeForm m_form;
    CQTPriceWnd4 m_ladder;
    CQTSideBar4 m_contractBar;
    CQTSideBar4Stk m_stockBar;
    int m_sendings = 0; // messages run meanwhile
};
