#include "host/plugins/NoticeMatch.h"

#include "libs/orders/DealMgr.h"
#include "libs/orders/HeldContract.h"
#include "libs/orders/OrderUtil.h"
#include "libs/orders/TradeSymbols.h"

NoticeWork MatchAccountKey(const GXP_NOTIFY* notice, const CString& tsid, const CString& account, int accountKind)
{
    if (!notice)
        return NoticeWork::Refresh;
    if (account.IsEmpty() || accountKind == GX_ACCOUNT_NONE || notice->tsid != tsid)
        return NoticeWork::None;
    if (notice->kind == GXP_NOTIFY_STATE)
        return notice->code == GXP_STATE_SESSIONENDED ? NoticeWork::None : NoticeWork::Refresh;
    bool isOther = !notice->account.IsEmpty()
        && (notice->account != account || (notice->accountKind && notice->accountKind != accountKind));
    if (isOther)
        return NoticeWork::None;
    return notice->kind == GXP_NOTIFY_ORDERS ? NoticeWork::UpdateOrders
        : notice->kind == GXP_NOTIFY_ORDER   ? NoticeWork::UpdateOrder
                                             : NoticeWork::Refresh;
}

bool MayChangeHolding(const GXP_NOTIFY& notice, const CString& symbol)
{
    auto shown = FindSymbol(symbol);
    auto isHolding = [&](const CString& code) {
        COrder filled; // a spread has both legs under one code
        auto known = shown ? FindTradedSymbol(code, DealKindOf(*shown)) : nullptr;
        return known && COrderUtil::SetSymbol(filled, known->id) && ChangesHolding(filled, symbol);
    };
    return notice.hasFill && (notice.orders.empty() || std::ranges::any_of(notice.orders, [&](auto& order) {
        return order.hasFill && (isHolding(order.symbol) || isHolding(order.symbol2));
    }));
}

CString FindServiceOf(const CString& account, int accountKind)
{
    std::vector<CString> services { DealMgr()->GetActServiceTSID() };
    GxTSInfo info;
    for (int i = 0; GxPGetTSInfo(i, &info); ++i)
        services.push_back(info.id);
    auto hasAccount = [&](auto& id) {
        auto service = DealMgr()->GetTSObject(id);
        return service && service->FindAccount(account, accountKind);
    };
    auto found = std::ranges::find_if(services, hasAccount);
    return found == services.end() ? CString() : *found;
}
