#pragma once

#include "libs/orders/Order.h"

class CQTModeData4;

enum QuickPrice : int { AtPrice = 0, AtUpLimit = 1, AtDownLimit = 2, AtMarket = 4 }; // a price comes with the first

// The window that hosts a price ladder and its side bar. It orders for its own account and quantity, through the order
// gate, and shows what comes of it.
class IQuickTradeWnd2 {
public:
    virtual void CancelAllOrders(GX_BS side) = 0; // none: both
    virtual void CancelOrdersAtPrice(double price, GX_BS side) = 0;
    virtual void PlaceSpreadOrders(GX_BS side, QuickPrice kind, const std::vector<double>& prices) = 0;
    virtual void PlaceQuickOrder(GX_BS side, QuickPrice kind, double price) = 0;
    // An order that waits for the price. Its ladder hears of it by ApplyMITChanges.
    virtual void AddMITOrder(GX_BS side, double touchPrice, double lastPrice) = 0;
    virtual void CancelMITOrders(const std::vector<CString>& ids) = 0;

    virtual CQTModeData4* GetModeData() = 0; // null: it has none yet
    virtual void SelectSymbol(const CString& symbol, GX_DEAL market) = 0;
    virtual void SelectQuantityPreset(int digit) = 0; // 1: the first
    virtual void RefreshPositions() = 0;
    virtual void RestoreFocus() = 0; // to the ladder
    virtual void OnCommandKey(UINT key) = 0; // Esc, Home or Insert
    virtual void BeginCode() = 0; // of another symbol: it is being typed
    virtual void TellPressLost() = 0; // it would have ordered or cancelled, and only woke the ladder

    // Joined by commas.
    virtual CString GetHeldSymbols() = 0;
    virtual CString GetSymbolList(const CString& id) = 0;

protected:
    ~IQuickTradeWnd2() = default;
};
