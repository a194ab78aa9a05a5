#pragma once

#include "libs/orders/DealMgr.h"
#include "libs/orders/forms/OrderStatus.h"
#include "libs/orders/forms/OrderTicket.h"
#include "trade/ladder/QuickTradeWnd2.h"

class CQTModeData4;

// What every order of a quick-trade window has in common: account, symbol, quantity and terms. The price and the side
// come from the ladder below it.
class CQuickTradeForm : public CWnd, public IFormSurface {
public:
    static constexpr int Height = 140;

    std::function<void()> onSymbol, onAccount; // the user has chosen another
    std::function<void()> onSettings;
    std::function<void(const CString& client)> onLogin; // to futures

    BOOL Create(CWnd& parent, const TradePlace& place, CQTModeData4& settings,
        const CString& service = DealMgr()->GetActServiceTSID());
    static bool Takes(const CString& symbol); // one that a ladder can show

    // False, and no change, for a symbol that isn't traded here.
    bool SetSymbol(const CString& id);
    CString GetSymbol() const { return m_ticket.GetOrder().symbol; }
    bool IsSymbolListed() const; // still, and it is no other contract of its name
    CString DescribeSymbol() const { return m_ticket.GetOrder().FormatSymbolString(1); }
    GX_DEAL GetMarket() const { return m_ticket.GetOrder().market; }
    CString GetServiceId() const { return m_ticket.GetOrder().TSID; } // the one that it was opened with
    const AccInfo* GetAccount() const; // null: none
    void SetQuantity(int units);
    void FocusSymbol() { m_symbol.Focus(); }
    void FocusQuantity() { m_quantity.Focus(); }
    bool HasTakenCode() const; // false: the user may believe that another symbol is traded
    void DropCode(); // that isn't taken: the one that is traded comes back
    void RefreshAccounts(); // after a login or logout
    // The newest message has the line of notes.
    void SetNote(const CString& text, Tone tone);
    bool AsksUser() const { return m_ticket.AsksUser(); } // whatever he has set
    void ConfirmClient(const COrder& order) { m_ticket.ConfirmClient(order); } // it leaves, or waits for a price
    void OnOrderLeaves(const COrder& order);
    void Tell(const std::vector<COrder>& sent); // what became of them, unless a later one has left
    void OnOrderSettled(const COrder& order); // an unclear one, or a refusal that proves wrong
    void RenewNote(); // the broker's lists have changed
    void DropNote(); // unless the user awaits what becomes of an order
    void Complain(int verdict); // until the user changes what is wrong
    void SetLack(const CString& text); // what the ladder doesn't know, in a line of its own
    void KeepTerms() const; // in the settings, and for the next window of its place

    // None, and a note that says why, while something lacks.
    std::optional<COrder> MakeOrder(GX_BS side, QuickPrice kind, double price);
    // The terms that its kind of price doesn't allow change for this order alone.
    static void SetPrice(COrder& order, QuickPrice kind, double price);

    BOOL PreTranslateMessage(MSG* message) override;
    const TradeLook& GetLook() const override { return TradeLook::Around(*this); }
    COLORREF GetBackAt(CPoint) const override { return GetLook().back; }

private:
    using CWnd::Create;
    enum Control : UINT { AccountId = 101, SymbolId, QuantityId, SettingsId, FirstTermId = 120 };

    std::shared_ptr<const market::Symbol> FindTyped() const;
    void OnSymbolTyped();
    void OnSearch();
    void OnQuantityMenu();
    bool TakeSymbol(const market::Symbol& symbol);
    void BeginPage(int barType, const CString& tsid);
    void TakeTerms(const CQTModeData4& settings);
    CString GetLoginOffer() const; // in place of an account, while there is none to choose
    void DropComplaint(); // once the user has changed what it was about
    void ShowOutcome(const std::vector<COrder>& sent);
    void ShowAll();
    void ShowNumbers();
    void ShowChoices();
    void LayOut();
    void Paint();
    LRESULT WindowProc(UINT message, WPARAM wParam, LPARAM lParam) override;

    CQTModeData4* m_settings = nullptr;
    OrderTicket m_ticket { TradePlace() }; // its place comes with the window
    CChoiceBox m_account;
    std::array<CChoiceBox, OrderTicket::TermCount> m_terms;
    CEntryBox m_symbol, m_quantity;
    CFormButton m_options;
    OrderStatus m_status;
    CString m_lack;
    CRect m_noteRect, m_lackRect;
};
