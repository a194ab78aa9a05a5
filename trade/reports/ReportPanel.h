#pragma once

#include "libs/orders/TradeMessages.h"
#include "platform/dlg/dialog.h"
#include "trade/reports/ListAccount.h"
#include "trade/reports/OrderGrid.h"
#include "ui/DropDownButton.h"

#include <deque>

// What all windows of order and fill reports have in common: the account box with its light, the query button, the
// two grids, and the notices that keep them current. A derived window arranges them.
class CReportPanel : public CDialog {
public:
    enum Control : int {
        NoticeLight = 652,
        CancelButton = 740,
        SelectButton = 742,
        AccountBox = 1275,
        QueryButton = 6677,
        OrderGridId = 6947,
        FillGridId = 6948,
    };
    static constexpr UINT CmdApplyLayout = 6496;

    BOOL Create(CWnd* parent, const TradePlace& place);

    void RefreshAfterTradeLogin(); // reads the accounts of the active service anew
    const AccInfo* GetSelectedAccount() const;
    bool SelectAccount(const CString& id, int kind);
    void SelectMarket(int accountKind); // of the same client

    COrderGrid& GetOrderGrid() { return m_orderGrid; }
    CFillGrid& GetFillGrid() { return m_fillGrid; }

    BOOL OnInitDialog() override;
    void OnOK() override { }
    void OnCancel() override
    {
        if (onEscape)
            onEscape();
    }
    std::function<void()> onEscape; // of a window that closes by it

protected:
    struct Tool {
        int id;
        bool isShown = true;
        bool isAtRight = false;
    };

    explicit CReportPanel(UINT templateId);

    virtual void RestoreChoices() = 0; // those that were made at its place, or the usual ones for the next user
    virtual void OnMarketChosen() { }
    virtual void OnAccountShown() { }
    virtual ColumnView GetView(ReportKind kind) const = 0;
    virtual void Arrange(CRect client) = 0;

    int GetMarket() const; // the kind of the account
    bool HasMarket(int accountKind) const; // the client who is shown
    ListAccount& GetChoice() { return *m_choice; }
    // Of what was remembered at its place.
    template <class Choice> Choice Recall(const CString& what, Choice usual) const
    {
        auto value = m_choice->Recall(what);
        return value.IsEmpty() ? usual : static_cast<Choice>(std::atoi(value));
    }
    template <class Choice> void Remember(const CString& what, Choice choice) const
    {
        m_choice->Remember(what, FormatText("%d", static_cast<int>(choice)));
    }
    bool HasSeveralAccounts() const { return m_accounts.size() > 1; }
    void ApplyLayout();
    // Shows, hides and places them, in as many rows as they need. The area loses what they take.
    void ArrangeTools(CRect& area, const std::vector<Tool>& tools);

    BOOL OnNotify(WPARAM wParam, LPARAM lParam, LRESULT* result) override;
    void OnDestroy();
    void OnSize(UINT type, int width, int height);
    void OnTimer(UINT_PTR id);
    DECLARE_MESSAGE_MAP()

    COrderGrid m_orderGrid;
    CFillGrid m_fillGrid;

private:
    using AccountKey = std::pair<CString, int>; // id and kind

    int FindAccount(const AccountKey& key) const;
    bool IsOfShownAccount(const COrder& order) const;
    int GetTradingDay() const; // of the shown market
    void ShowChosenAccount();
    void ShowAccount(int index);
    void FillAccountBox();
    void BuildSelectMenu();
    void QueueNotice(const AccountKey& account);
    void ForgetUnseen(const std::function<bool(int account)>& isToForget); // by its place; -1: it has left
    void ShowLight(bool isLit);
    CString NameSorting(const CReportGrid& grid) const; // what its place remembers of it, for each market
    void UpdateQueryButton();

    void OnQuery();
    void OnAccountChosen();
    void OnSelectButton() { m_selectButton.TrackMenu(); }
    void OnCancelButton() { m_orderGrid.CancelTicked(); }
    void OnSorted(NMHDR* header, LRESULT* result);
    void OnNoticeLight();
    LRESULT OnTradeNotice(WPARAM kind, LPARAM notice);
    LRESULT OnOrderNotice(WPARAM kind, LPARAM orders);
    LRESULT OnOrderLeaves(WPARAM, LPARAM order);
    LRESULT OnChangeAnswered(WPARAM, LPARAM order);
    LRESULT OnTradeAction(WPARAM action, LPARAM payload);
    LRESULT OnRequery(WPARAM sender, LPARAM accountKind);
    LRESULT OnReload(WPARAM, LPARAM);
    LRESULT OnColorsChanged(WPARAM, LPARAM);

    UINT m_templateId;
    CComboBox m_accountBox;
    CDropDownButton m_selectButton;
    CXTButton m_light;
    std::optional<ListAccount> m_choice; // from Create on
    CString m_tsid;
    int m_loginSerial = 0;
    std::vector<AccInfo> m_accounts;
    int m_selected = -1;
    int m_tradingDay = 0;
    std::deque<AccountKey> m_unseen; // other accounts with reports, oldest first
    bool m_isLit = false;
};
