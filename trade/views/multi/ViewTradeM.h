#pragma once

#include "trade/views/AccountBox.h"
#include "trade/views/BucketPage.h"
#include "trade/views/multi/MultiOrderGrid.h"
#include "trade/views/multi/PageBucket.h"
#include "trade/views/OrdersFile.h"
#include "trade/views/ViewTrade.h"

// A page on which orders are collected, edited and sent together. Its rows mirror a bucket of the store: every change
// goes there first and comes back as a notice, also from other windows.
class CViewTradeM : public CViewTrade, public IBucketPage {
public:
    DECLARE_DYNCREATE(CViewTradeM)

    enum Control : int {
        Placeholder = 665,
        AccountFilter = 670,
        KeepBox = 730,
        TickAllButton = 750,
        UntickAllButton = 751,
        ToMarketButton = 752,
        SendButton = 753,
        DeleteButton = 754,
        ImportButton = 758,
        ExportButton = 759,
    };

    explicit CViewTradeM(const MultiOrderPage& page = MultiOrderPage::Stock);

    void ShowBucket(const CString& tabKey) override; // until then it has one of its own
    int CountShown() const override { return static_cast<int>(GetShownOrders().size()); }
    CMultiOrderGrid& GetGrid() { return m_grid; }

    void OnInitialUpdate() override;
    void SetViewData(int data) override;
    void DoPropExchange(CXTPPropExchange* exchange) override;
    void EnableDeal(const char* tsid, BOOL enable) override;
    void SetOrder(COrderArray* orders) override;
    BOOL PreTranslateMessage(MSG* message) override;

protected:
    void LayOut(CRect area) override;

    int OnCreate(CREATESTRUCT* create);
    void OnDestroy();
    void OnShowWindow(BOOL isShown, UINT status);
    DECLARE_MESSAGE_MAP()

    // For pages with more to them.
    virtual std::vector<int> GetTools() const; // the controls above the rows
    virtual void OnRowsChanged() { } // once for a batch of changes
    virtual bool Take(std::vector<COrder> orders); // that others hand over
    virtual bool AskAbout(std::vector<COrder>& /*orders*/) { return true; } // before they are sent
    virtual void OnRowAction(CQNVStockTradeRec& row, UINT action);

    void TurnTo(const COrder& order); // which the user brings here: he sees it
    bool Add(std::vector<COrder> orders);
    bool IsShown(const COrder& order) const; // by the login and the account box
    std::vector<COrder> GetShownOrders() const;
    bool Store(const COrder& order, const COrder& before); // false: it is on its way, and stays as it was
    void TickAll(bool isTicked);
    void OnTickAll() { TickAll(true); }
    void OnSend();
    void OnDelete();
    void Export(const OrdersFileKind& kind);
    LRESULT OnQuoteNotice(WPARAM kind, LPARAM payload);
    PageBucket& GetBucket() { return m_bucket; }
    bool HasAccounts() const { return !m_accountFilter.IsEmpty(); }
    const AccInfo* GetChosenAccount() const { return m_accountFilter.GetAccount(); }
    CString GetChosenAccountId() const { return GetChosenAccount() ? GetChosenAccount()->id : ""; }

private:
    void TurnHostBar(bool collects);
    bool IsIdleRepeat(const MSG& message) const;
    bool IsStrayPress(const MSG& message);

    void ShowOrders();
    // Of all rows; null where each has its own.
    const AccInfo* GetSender() const { return m_page.sendsFromOneAccount ? GetChosenAccount() : nullptr; }
    bool ShowAccount(); // true: another one than before
    void FillGrid();
    void Show(const COrder& order) { m_grid.Put(order, m_bucket.IsTicked(order)); }
    LRESULT OnBucketChanged(WPARAM notice, LPARAM);
    void FitLater();
    LRESULT OnFit(WPARAM, LPARAM);
    LRESULT OnOrderLeaves(WPARAM next, LPARAM order);

    void FitToPage(COrder& order) const;
    void ReplaceOrders(std::vector<COrder> orders);
    bool CheckAll(const std::vector<COrder>& orders);
    void Send(std::vector<COrder> orders);

    void OnEdited(CQNVStockTradeRec& row, OrderField field);
    void OnRowButton(NMHDR* header, LRESULT*);
    void OnCellEdited(NMHDR* header, LRESULT*);
    void OnGridClick(NMHDR* header, LRESULT*);
    void OnGridKey(NMHDR* header, LRESULT*);
    void OnUntickAll() { TickAll(false); }
    void OnToMarket();
    bool AsksToDelete(std::size_t count);
    void OnImport();
    void OnExport() { Export(BucketOrders); }
    void OnKeepBox();
    void ShowKeepBox(); // as the bucket has it, in whichever window it was changed
    void OnAccountChosen();
    void GiveOrdersTo(const AccInfo& account);
    bool AskForAccount(std::vector<COrder>& orders); // of those that name none; false: nothing shall be sent
    LRESULT OnTradeAction(WPARAM action, LPARAM payload);
    LRESULT OnColorsChanged(WPARAM, LPARAM);

    MultiOrderPage m_page;
    PageBucket m_bucket;
    CMultiOrderGrid m_grid;
    CAccountBox m_accountFilter;
    const COrder* m_sending = nullptr; // the first of those of one account, to whom its window turns when it leaves
    bool m_isFitPending = false;
    bool m_isOutOfDate = true; // some rows aren't as the bucket has them
};
