/*
 * Limits a web tab to the symbols it supports and leaves the page to the base class.
 */
#include "libs/market/SymbolTypes.h"
#include "libs/quotes/StockKey.h"
#include "panes/tick/profile/TickHtmlSinkBaseWnd.h"

// The firm's basic information about the symbol.
class CTickBasicInfoWnd : public CTickHtmlSinkBaseWnd {
public:
    DECLARE_DYNCREATE(CTickBasicInfoWnd)

    bool IsSymbolSupported() override
    {
        // General stocks of sub type 102, 201 or 203 are refused; other symbols pass, and so does
        // a missing key.
        auto* key = GetStockKey();
        return !key || key->GetSymbolType() != market::TypeGeneralStock
            || !market::IsTypeAmong(key->GetSubType(), 102, 201, 203);
    }
};

IMPLEMENT_DYNCREATE(CTickBasicInfoWnd, CTickHtmlSinkBaseWnd)
