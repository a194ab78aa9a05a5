#include "news/text/StockMenu.h"

#include "libs/market/Fields.h"
#include "platform/toolkit/bars/CommandBars.h"
#include "platform/win/menu.h"
#include "services/StockMgr.h"
#include "shell/IMainFrame.h"

void ShowStockMenu(const CWnd* window, const CString& symbol)
{
    auto* frame = GetMainFrameOf(window);
    int type = 0;
    long subType = 0;
    if (!frame || !GetStockMgr() || !GetStockMgr()->LookUpSymbolGetInt(market::FieldSymbolType, symbol, type))
        return;
    GetStockMgr()->LookUpSymbolGetValue(market::FieldSubType, symbol, subType);
    std::unique_ptr<CMenu> menu(frame->BuildSymbolMenu(type, static_cast<int>(subType), symbol));
    if (!menu)
        return;
    frame->SetMenuSymbol(symbol);
    CPoint point;
    ::GetCursorPos(&point);
    CXTPCommandBars::TrackPopupMenu(menu.get(), TPM_RIGHTBUTTON, point.x, point.y, frame->GetWnd());
}
