#pragma once

#include "libs/orders/Order.h"

#include <optional>

class CTradeBarCtxInterface;
class CTradePriceSetting;

// How a quote becomes an order. Nothing here sends one.

bool IsTradeField(int field);
UINT CommandFromPriceField(int field); // a trade_command from BuyOddLot to Sell; 0: the field has no side
bool IsOddLotCommand(UINT command);
GX_BS SideFromCommand(UINT command);
// The service trades that market and kind of symbol. An empty service is the active one.
bool IsSymbolTradable(const CString& symbol, const CString& serviceId = {});
void ShowTradeCursor();

// What the user pointed at.
struct QuoteRequest {
    CString symbol;
    UINT command = 0; // for its side
    bool isOddLot = false;
    std::optional<double> price;
    GX_PT priceType = GX_PT_LIMIT; // else the quote is that of market orders, or a limit of its day
    bool isClick = true; // on a price, so that his settings decide on side, price and lot; else he has named them
};

// The price that quotes show there, in an auction that of the trial. A field without one stands for the last price,
// else the reference price. Old quotes give none.
QuoteRequest RequestOfField(CStockKey& key, int field);

struct QuoteOrder {
    COrder order;
    int priceRule = 0; // a PriceRule
};
std::optional<QuoteOrder> FillOrderFromQuote(
    const QuoteRequest& request, GX_BS defaultSide, const CTradePriceSetting& setting);
// A clicked price of the stock of which the form's user counts shares is for those, where each quote has its own form.
COrder StayInShares(COrder clicked, int priceRule, const COrder* shown);
// That only names another symbol than the form shows. What was begun for the same one stays. The form says on which
// page its user orders stocks, also while it shows another market.
std::optional<COrder> FollowSymbol(const CString& symbol, const COrder& shown, int stockPage);

// A window with an order form and quotes of its own.
class CTradePaneBase {
public:
    virtual CString GetTradeServiceID() const { return {}; }
    virtual GX_BS GetDefaultSide() const { return GX_BS_NONE; }
    virtual CTradeBarCtxInterface* GetShownForm() const { return nullptr; }
    virtual int GetStockPage() const = 0;
    virtual void ApplyOrder(const QuoteOrder& order) = 0;
    virtual void Refuse(const CString& symbol) = 0; // says that nobody can order it here

protected:
    ~CTradePaneBase() = default;
};

// False: that field makes no order. When it `onlyAsks`, the cursor shows that it would.
bool TradeFromQuote(CTradePaneBase& pane, CStockKey* key, int field, bool onlyAsks);
