#pragma once

#include "libs/orders/HeldContract.h"
#include "platform/toolkit/dialogs/Button.h"
#include "trade/ladder/QTModeData4.h"
#include "trade/ladder/QuickTradeWnd2.h"
#include "trade/ladder/SideFigures.h"

// The bar beside a price ladder: symbols to turn to, and what has become of the day's orders and of the open positions.
class CQTBarInterface4 : public CWnd {
public:
    using CWnd::Create;
    BOOL Create(CWnd* parent, UINT id, IQuickTradeWnd2* owner);

    BOOL SetSymbol(const CString& symbol, GX_DEAL market); // FALSE: it is there already
    // Those of the symbol.
    void UpdateOrders(const std::vector<COrder>& orders);
    void UpdatePositions(const std::vector<COrder>& positions);
    void SetStockBalances(int cash, int margin, int shortSale);
    const std::optional<PositionSum>& GetPositionSum() const { return m_positionSum; }
    const std::optional<StockBalances>& GetBalances() const { return m_balances; }
    void ForgetAccount(); // nothing is known of the next one
    void MarkPositionsStale() { ShowStaleness(true); } // until they are read anew

    void LoadProducts(); // once the owner has its settings
    const std::vector<CString>& GetSymbols() const { return m_symbols; }
    int GetNeededHeight() const;

protected:
    enum Control : UINT { FirstChoice = 1101, UpdateButton = 1109, WarningButton = 1110, Figures = 11062, List = 1225 };
    static constexpr int Gap = 3;

    // The symbols that the user turns to, the last one first.
    virtual std::size_t GetMostSymbols() const = 0;
    virtual std::vector<CString>& GetStored(CQTModeData4& settings) const = 0;
    virtual std::vector<CString> GetDefaultSymbols() = 0;
    virtual bool IsStored(const CString& /*symbol*/) const { return true; }
    virtual void ShowSymbols() = 0;
    virtual void MarkSymbol() { } // the one that is shown now, where a bar can
    virtual BOOL CreateChoices() = 0;
    virtual int PlaceChoices(CSize room) = 0; // above the figures; their bottom
    virtual void AddFigures(std::vector<SideFigure>& figures) const = 0;

    void SetSymbols(std::vector<CString> symbols);
    void Choose(std::size_t index);
    static CString GetNameOf(const CString& symbol);
    void SaveProductsToSettings();
    SideFigure MakeFigure(UINT labelId, std::int64_t DaySum::* value, bool isLarge = false) const;

    int OnCreate(const CREATESTRUCT* create);
    void OnDestroy();
    void OnSize(UINT type, int width, int height);
    BOOL OnEraseBkgnd(CDC* dc);
    void OnUpdateButton();
    LRESULT OnQuoteNotice(WPARAM wParam, LPARAM lParam);
    LRESULT OnTradeSession(WPARAM wParam, LPARAM lParam);
    LRESULT OnContractsListed(WPARAM, LPARAM);
    DECLARE_MESSAGE_MAP()

    IQuickTradeWnd2* m_owner = nullptr;
    CString m_symbol;
    GX_DEAL m_market = GX_DEAL_NONE;
    // Once they are known.
    std::optional<PositionSum> m_positionSum;
    std::optional<double> m_profit;
    std::optional<StockBalances> m_balances;

private:
    struct Position {
        COrder order;
        HeldQuote quote, legQuote;
    };

    void AddRecentSymbol(const CString& symbol);
    void ShowStaleness(bool isStale);
    void UpdateProfit();
    void ShowFigures();
    void LayoutChildren();

    std::vector<CString> m_symbols;
    bool m_hasProducts = false;
    std::vector<Position> m_positions;
    std::optional<std::pair<DaySum, DaySum>> m_orders; // bought and sold

    CXTButton m_update, m_warning;
    SideFigures m_figures;
};
