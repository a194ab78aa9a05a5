#pragma once

#include "trade/ladder/QTQotReportCtrl4.h"
#include "trade/ladder/QuickTradeWnd2.h"

class CStockkeyPoolMgr;

// A symbol's prices as a ladder, with the market's best volumes and the user's own orders beside them. Cells, buttons
// and keys order and cancel at a price. It asks its owner for every order, one for each gesture, and sends none itself.
class CQTPriceWnd4 : public CWnd, private ILadderGridOwner {
public:
    enum MitChange { MitAdded = 0, MitRemoved = 1, MitReplaced = 2 };

    void SetQuickTradeWnd(IQuickTradeWnd2* owner) { m_owner = owner; }
    void SetStockPool(CStockkeyPoolMgr* pool) { m_pool = pool; } // that holds the symbol

    BOOL SetSymbol(const CString& symbol, GX_DEAL market); // FALSE without a symbol
    void ResetLadder(); // no symbol
    void ApplySettings(const CQTModeData4& settings);
    // After a change of the symbol's quote.
    void RefreshLadder();

    // The user's orders of the symbol as the broker lists them.
    void UpdateWorkingOrders(const std::vector<COrder>& orders);
    void UpdateWorkingOrdersAtPrice(double price, GX_BS side, const std::vector<COrder>& orders);
    void ApplyMITChanges(MitChange change, const std::vector<CTaskRecord>& tasks);
    void ClearMIT();

    void ToggleCentring() { OnLadderCommand(ToggleCentre); }
    void SetRowHeight(int height) { m_grid.SetBarHeight(height); }
    void FocusGrid() { m_grid.SetFocus(); }
    void ResetKeyboardPrices() { m_keyboard.Clear(); }
    // From that price on, also between the rows.
    void SendSpreadOrdersFromPrice(GX_BS side, QuickPrice kind, double price);
    CQTQotReportCtrl4& GetGrid() { return m_grid; }

    BOOL PreTranslateMessage(MSG* message) override;

protected:
    int OnCreate(const CREATESTRUCT* create);
    void OnSize(UINT type, int width, int height);
    void OnPaint();
    BOOL OnEraseBkgnd(CDC*) { return TRUE; }
    void OnKeyDown(UINT key, UINT repeat, UINT flags);
    DECLARE_MESSAGE_MAP()

private:
    void OnLadderClick(const LadderPlace& place, LadderClick click) override;
    void OnPressLost() override { m_owner->TellPressLost(); }
    void OnLadderCommand(UINT command) override;
    void OnLadderScrolled() override { RefreshLadder(); }

    CStockKey* GetKey() const;
    double ToPrice(int units) const;
    void CentreRows();
    void ShowLines(CStockKey& key);
    LadderLine MakeLine(const LadderFace& face, int line, int count) const;

    // No gesture counts while the user is asked something. While an order is silent, others can be cancelled.
    template <class Request> void Ask(Request request);
    bool RefusesOldPrices(); // nobody orders at a price that may be gone, unless he types it
    void Order(GX_BS side, double price);
    void OrderAtMarket(GX_BS side);
    void OrderAtRow(GX_BS side, int row);
    void OrderByKey(GX_BS side);
    void MoveKeyboardPrices(bool isUp);
    bool BeginsCode(const MSG& keyDown) const; // by a digit or letter that is no key of the ladder
    void RunKey(LadderKey action);
    void OrderAtTypedPrice(GX_BS side);
    void OrderAtQuote(GX_BS side, int field);
    void Cancel(GX_BS side, double price);
    void AddMit(GX_BS side, double price);
    void CancelMit(const std::vector<CString>& ids);
    void ToggleCentred();

    IQuickTradeWnd2* m_owner = nullptr;
    CStockkeyPoolMgr* m_pool = nullptr;
    CString m_symbol;
    GX_DEAL m_market = GX_DEAL_NONE;
    CQTModeData4 m_settings;

    CQTQotReportCtrl4 m_grid;
    int m_day = 0;
    LadderPrices m_prices;
    PriceOrders m_orders;
    TouchPriceOrders m_waiting;
    KeyboardPrices m_keyboard;
    SeenValue<int> m_price; // the last one
    bool m_isOffCentre = false; // the price has left the middle
};
