#pragma once

#include "libs/orders/forms/LastPages.h"
#include "libs/orders/forms/OrderStatus.h"
#include "libs/orders/forms/OrderTicket.h"
#include "libs/orders/forms/TradeBar.h"
#include "libs/orders/TradeMessages.h"

// The fields of one order, in a row or upright. What they show is what the ticket holds, after every keystroke.
class COrderForm : public CWnd, public IFormSurface, public CTradeBarCtxInterface, public CDealHelper {
public:
    enum class Shape { Row, KeyboardRow, Upright };
    enum ControlId : UINT {
        PagesId = 100,
        AccountId,
        SymbolId,
        LegsId,
        PriceId,
        QuantityId,
        SendId,
        ClearId,
        FirstLinkId = 110,
        FirstTermId = 120, // + OrderTicket::Term
    };
    struct Options {
        Shape shape = Shape::Row;
        std::vector<int> pages; // TradeBarType
        bool showsQuote = true;
        bool showsLinks = true;
        bool addsToBucket = false;
        CString window = {}; // names the one around it, where several share a place: its order comes back there
    };
    static constexpr CSize UprightSize { 330, 450 };
    static CSize GetBarSize(int width); // CTradeBar::GetMinMaxSize

    // Forms of one window, such as its tabs, share its place.
    explicit COrderForm(const TradePlace& place);

    // `holder` is its parent, whose owner gets the trade actions.
    BOOL Create(CWnd& holder, const CString& tsid, int barType, const Options& options);
    void SetOptions(const Options& options);
    // Another page with the side that was chosen, or, where it `resets`, as it was left.
    BOOL ShowPage(int barType, bool resets);
    void ChoosePage(int barType); // by the user
    int GetPage() const { return m_ticket.GetBarType(); }
    bool IsOrderBegun() const { return m_ticket.IsBegun(); }
    CStockKey* GetKey() const { return m_ticket.GetKey(); }
    void BeginTyping() { GetProductField().Focus(); } // a window that opens for ordering begins with the code
    std::function<void()> onPageChosen; // by the user
    std::function<COrderForm*(int page)> findForm; // where each page has its own: it comes into view. Null: none
    void DropStatus(); // once the user has changed what it was about, or has left it

    BOOL SetOrder(const COrder* order, BOOL takesFocus, int priceRule) override;
    void Refuse(const CString& symbol) override;
    const COrder* GetOrder() override { return &m_ticket.GetOrder(); }
    bool FollowsSymbol() const override { return m_ticket.FollowsSymbol(); }
    int GetStockPage() const override { return GetLastPages().FindForStocks(); }
    void EnableDeal(const char* tsid, BOOL enable, int = 0) override;
    void Refresh() override;
    BOOL LoadOrder(const COrder* order, BOOL takesFocus) override;

    const TradeLook& GetLook() const override { return TradeLook::Around(*this); }
    COLORREF GetBackAt(CPoint point) const override;
    BOOL PreTranslateMessage(MSG* message) override;

private:
    using CWnd::Create;
    struct Place {
        CFormControl* control;
        CString caption;
        int width; // in a row, at least
        int give = 0; // which it does without where the row is narrow
    };
    struct Label {
        CString text;
        CRect rect;
    };

    void CreateFields();
    void CreateButtons();
    void ResetTicket(int barType);
    bool FollowClock() { return m_ticket.FollowClock(m_options.addsToBucket); } // prepared ones may leave another day
    void KeepOrder();
    void TakeKeptOrder();
    void TurnTicket(int barType, OrderTicket& from, bool isForCode); // which may be another form's
    LastPages GetLastPages() const { return { m_place, m_options.window, m_tsid }; }
    void KeepPage(bool isChosen = false) const; // by the user
    LRESULT WindowProc(UINT message, WPARAM wParam, LPARAM lParam) override;
    LRESULT Tell(TradeAction action, LPARAM payload = 0);

    // The user
    void Choose(OrderTicket::Term term, int value);
    int FindOwnPage(int page) const;
    void OnSymbolTyped();
    // The form of the window that shows its page now: this one, or that of another tab. Null: there is none.
    COrderForm* TurnToMarketOf(const market::Symbol& symbol);
    void OnSearch();
    void TakeFound(const CString& symbol);
    void ShowFound();
    void OnPriceMenu();
    void OnQuantityMenu();
    void OnQuoteClick(CPoint point);
    void OnReturn();
    bool CloseOutcome(); // the message about an order
    void OnTab(bool isBackwards);
    std::vector<CFormControl*> GetStops(); // of the Tab key
    void MoveFocus(int step, const std::vector<CFormControl*>& stops);
    CFormControl& GetProductField();
    CFormControl* FindFieldOf(int fault);
    CString DescribeFault(int fault) const;
    bool MaySend();
    void Submit();
    void ShowAccount();
    void ShowOutcome(const COrder& order);
    // The program
    void OnOrderAnswered(const COrder& order);
    void OnQuoteNotice(WPARAM kind, LPARAM payload);
    void DropEndedSymbol();
    bool WillWait() const { return !m_options.addsToBucket && m_ticket.WillWait(); }
    void NoticeMarketHours();
    void AnnounceSymbol();

    // The ticket to the controls
    void ShowAll();
    void NoteBegun() { m_saidItWaits = m_willWait; } // another order than the last one
    void ShowNumbers();
    void ShowChoices();
    void SetStatus(const CString& text, Tone tone = Tone::Warning);
    std::vector<Place> GetPlaces();
    std::vector<Place> GetPlacesWithButtons();
    void LayOut();
    void LayOutBand(const CRect& area);
    // False: something would be cut off.
    bool LayOutRow(const CRect& area);
    bool LayOutUpright(const CRect& area);
    void LayOutLines(const CRect& area);
    std::vector<int> GetQuoteFields() const;
    CRect GetQuoteRect(int index) const;
    bool SharesLine() const { return m_statusRect == m_quoteRect; } // a message covers the quotes
    std::vector<std::pair<int, CRect>> GetShownQuotes() const; // fields
    void Paint();
    void PaintQuotes(CDC& dc);
    bool CanDeal() const;

    Options m_options;
    CString m_tsid;
    TradePlace m_place;
    OrderTicket m_ticket;
    bool m_isEnabled = true;
    bool m_willWait = false; // the order is shown as a reservation
    bool m_saidItWaits = false; // as one since it was begun
    bool m_hasEnded = false; // the contract is shown as one whose last day is over
    const COrder* m_sending = nullptr; // handed on; what became of it isn't told yet
    OrderStatus m_status;

    CChoiceBox m_pages, m_account;
    std::array<CChoiceBox, OrderTicket::TermCount> m_terms;
    CEntryBox m_symbol, m_price, m_quantity;
    CFormButton m_legs, m_send, m_clear;
    std::array<CFormButton, 3> m_links;
    std::vector<Label> m_labels;
    CRect m_bandRect, m_quoteRect, m_statusRect;
};
