#pragma once

#include "libs/orders/forms/TradeBar.h"
#include "trade/views/QotViewWnd.h"
#include "ui/PinnedDlg.h"

// The account pages of the active trade service.
class CTradeBookWnd : public CTradeHostWnd {
public:
    DECLARE_DYNCREATE(CTradeBookWnd)

    enum Mode { Book, TypeBar };
    static constexpr UINT UsualId = 9988;

    ~CTradeBookWnd() override { DestroyWindow(); }

    void SetMode(Mode mode) { m_mode = mode; }
    // Gets the orders that the pages fill in, in place of the main frame.
    void SetMessageTarget(CWnd* window) { m_target = window; }
    void LoadBook(); // once for each login

    int GetGroupIndex() override;
    void SetPendingOrders(std::vector<COrder> orders) override;

private:
    void OnTradeLogin() override;
    bool FitsAccounts() const override;
    TradePlace GetFormPlace() override;
    void OnDestroy();
    LRESULT OnTradeAction(WPARAM action, LPARAM payload);
    LRESULT OnColorsChanged(WPARAM, LPARAM);

    Mode m_mode = Book;
    CWnd* m_target = nullptr;
    bool m_isLoaded = false;
    DWORD m_markets = 0; // that its tabs were made for

    DECLARE_MESSAGE_MAP()
};

// A floating window around a book. It hides instead of closing.
class CTradeBookDlg : public CPinnedDlg {
public:
    DECLARE_DYNAMIC(CTradeBookDlg)

    CTradeBookDlg();
    ~CTradeBookDlg() override { DestroyWindow(); }

    void Toggle(CWnd* owner); // the window is made when it is first shown
    void Hide() override;
    CTradeBookWnd& GetBook() { return m_book; }

    BOOL OnInitDialog() override;

protected:
    CTradeBookDlg(UINT templateId, int widthPercent, bool isTopMost);

    virtual void LayOut(CRect area);
    virtual void OnShown(bool /*opens*/) { } // or only comes forward

private:
    void OnSize(UINT type, int width, int height);

    int m_widthPercent;
    CTradeBookWnd m_book;

    DECLARE_MESSAGE_MAP()
};

// Ordering by keyboard: the bar for securities above their orders, fills and holdings.
class CTradeTypeBarDlg : public CTradeBookDlg {
public:
    DECLARE_DYNAMIC(CTradeTypeBarDlg)

    CTradeTypeBarDlg();
    ~CTradeTypeBarDlg() override { DestroyWindow(); }

    BOOL OnInitDialog() override;
    BOOL FillForm(const COrder& order); // FALSE: it is none of securities

private:
    void LayOut(CRect area) override;
    void OnShown(bool opens) override;
    LRESULT OnTradeAction(WPARAM action, LPARAM payload);
    LRESULT OnLeaveByTab(WPARAM isBackwards, LPARAM part);

    CKBTradeBarS2 m_bar;

    DECLARE_MESSAGE_MAP()
};
