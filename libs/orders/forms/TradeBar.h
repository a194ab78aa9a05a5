#pragma once

#include "libs/orders/AccountChoice.h"
#include "libs/orders/Order.h"
#include "libs/orders/TradeSymbols.h"
#include "platform/afx.h"

class CDealMgr;
class COrderForm;
class CStockAttr;
class CXTPPropExchange;

// The order form that a bar shows, as its host fills and reads it.
class CTradeBarCtxInterface {
public:
    // Never sends. `priceRule` is a PriceRule. FALSE: not an order for this form.
    virtual BOOL SetOrder(const COrder* order, BOOL takesFocus, int priceRule) = 0;
    virtual void Refuse(const CString& symbol) = 0; // empties the form and says that nobody can order it here
    virtual const COrder* GetOrder() = 0; // as it stands now
    virtual bool FollowsSymbol() const = 0; // that is looked at
    // As the user has ordered stocks last, also while another market is shown.
    virtual int GetStockPage() const = 0; // of lots or of odd ones

protected:
    ~CTradeBarCtxInterface() = default;
};

class CDealHelper {
public:
    virtual void EnableDeal(const char* tsid, BOOL enable, int = 0) = 0;
    virtual void Refresh() = 0; // after a change of accounts or settings
    virtual BOOL LoadOrder(const COrder* order, BOOL takesFocus) = 0;

protected:
    ~CDealHelper() = default;
};

// Which pages a bar has, and in what order.
class CTradeBarLayout : public CObject {
public:
    DECLARE_DYNCREATE(CTradeBarLayout)
    virtual std::vector<int> GetTradeTypes(DWORD support) const;
};

// An order bar: a row of markets and the order form of the chosen one. It tells its owner (CWnd::GetOwner) with
// WM_TRADE_ACTION; an order goes there as ActionSendOrder, from the bar of a bucket as ActionAddToBucket.
class CTradeBar : public CWnd {
public:
    DECLARE_DYNAMIC(CTradeBar)

    enum Placement { InPane = 2, InView = 3, InPlainView = 4, InBucket = 5 };

    CTradeBar();
    ~CTradeBar() override;

    int m_isMultiOrder = 0; // orders are added to the owner's list, not sent
    int m_placement = InView;
    CString m_window; // names the one around it: the next bar there comes back as this one was left

    // In this order.
    void SetupMarketInfo(const char* tsid) { m_tsid = tsid; }
    void SetLayoutHandler(CTradeBarLayout* layout, const char* tsid); // takes it
    void SetSupportTrade(DWORD support);
    void SetTrade(int barType);
    void EnableQuote(BOOL enable);
    void EnableIndicator(BOOL enable); // the links to the settings
    BOOL TradeBarCreate(CWnd* parent, const TradePlace& place);

    // Of a bar that is so wide: the height that it needs, and the least width at which that is enough.
    static CSize GetMinMaxSize(int width);
    BOOL ChangeTrade(int barType, BOOL resets = FALSE); // FALSE: the bar has no such page
    BOOL ChangeTrade(int barType, const char* tsid);
    BOOL SetOrder(const COrder& order, BOOL takesFocus, int priceRule); // turns to its page
    int GetTrade() const;
    GX_DEAL GetDealType() const { return DealKindOfBar(GetTrade()); }
    void ZoltTabChanged(); // its workspace is left: the order stays, what was told of the last one goes
    void DoPropExchange(CXTPPropExchange* exchange); // the page; never an order

    CTradeBarCtxInterface* GetActiveTradeDlgInterface(); // null without a window
    CDealHelper* GetActiveTradeDlgDealHelper();

protected:
    virtual bool IsForKeyboard() const { return false; }
    BOOL CreateBar(DWORD style, const RECT& rect, CWnd* parent, UINT id, const TradePlace& place);
    COrderForm* GetForm() const { return m_form.get(); }
    std::vector<int> GetTradeTypes() const;

    void OnSize(UINT type, int width, int height);
    void OnSetFocus(CWnd* old);

    DECLARE_MESSAGE_MAP()

private:
    void Configure();

    std::unique_ptr<CTradeBarLayout> m_layout;
    std::unique_ptr<COrderForm> m_form;
    CString m_tsid;
    DWORD m_support = ~DWORD {};
    int m_firstType = BarStock;
    bool m_showsQuote = true;
    bool m_showsLinks = true;
};

// The bar for typing: Enter goes from field to field and at last sends.
class CKBTradeBar : public CTradeBar {
public:
    DECLARE_DYNAMIC(CKBTradeBar)

    using CWnd::Create;
    BOOL Create(DWORD style, const RECT& rect, CWnd* parent, UINT id, const TradePlace& place)
    {
        return CreateBar(style, rect, parent, id, place);
    }
    BOOL Init() { return m_hWnd != nullptr; }
    void SetNotifyWnd(CWnd* window) { SetOwner(window); }
    void EnableDeal(const char* tsid, BOOL enable, int = 0);
    BOOL ChangeTrade(GX_DEAL market);
    BOOL Order2Ui(const COrder* order, BOOL takesFocus, int priceRule)
    {
        return order && SetOrder(*order, takesFocus, priceRule);
    }

protected:
    bool IsForKeyboard() const override { return true; }
};

// The same for securities and odd lots only.
class CKBTradeBarS2 : public CKBTradeBar {
public:
    DECLARE_DYNAMIC(CKBTradeBarS2)
    CKBTradeBarS2() { SetSupportTrade(GX_SUPPORT_STOCK | GX_SUPPORT_ODD); }
};

// An upright order form of one market, for the mini window. It tells its host with WM_TRADE_ACTION.
class CMiniTradeBase : public CWnd {
public:
    DECLARE_DYNAMIC(CMiniTradeBase)

    CMiniTradeBase(int barType, const TradePlace& place); // that of the window, which its markets share
    ~CMiniTradeBase() override;

    using CWnd::Create;
    BOOL Create(CWnd* parent);
    void SetHost(CWnd* host) { SetOwner(host); }
    COrderForm& GetForm() { return *m_form; }
    int GetTradeType() const { return m_type; }
    void EnableDeal(const char* tsid, BOOL isConnected);
    CStockAttr* GetStockAttr() const; // of the symbol shown; null for none
    const COrder* GetOrder() const; // as it stands now
    BOOL SetOrder(const COrder* order, BOOL takesFocus, int priceRule);
    void Activate(BOOL takesFocus); // its tab is shown

protected:
    void OnSize(UINT type, int width, int height);

    DECLARE_MESSAGE_MAP()

private:
    int m_type;
    std::unique_ptr<COrderForm> m_form;
};

class CCreateMiniDialog {
public:
    // Null for no such type.
    static std::unique_ptr<CMiniTradeBase> CreateMiniDlg(CWnd* parent, int barType, const TradePlace& place);
};
