/*
 * Decides what a trade notice means for a window that shows one account, and works out the signed
 * quantity of a symbol from positions and from fills. MatchAccountKey sorts the notice first.
 * CountHeld then gives the quantity from a list and CountFilled the change to it, both by way of
 * CountLegs, so the two results can be added. FindServiceOf stands apart and looks an account up
 * among the trade services.
 */
#include "host/plugins/NoticeMatch.h"

#include "libs/broker/TaggedText.h"
#include "libs/orders/DealMgr.h"
#include "libs/orders/HeldContract.h"
#include "libs/orders/OrderUtil.h"
#include "trade/notices/ReportConversion.h"

// A leg of another holding counts 0. A two-leg order of 3 that sells the asked symbol and buys
// another gives -3 + 0 = -3.
static int CountLegs(const COrder& order, int quantity, const CString& symbol)
{
    auto count = [&](const CString& leg, bool isBuy) {
        return !IsSameHolding(leg, symbol) ? 0 : isBuy ? quantity : -quantity;
    };
    return count(order.symbol, order.HasTwoLegs() ? order.leg1Side == GX_BS_BUY : order.IsBuy())
        + count(order.leg2.symbol, order.leg2.side == GX_BS_BUY);
}

NoticeWork MatchAccountKey(const GXP_NOTIFY* notice, const CString& tsid, const CString& account, int accountKind)
{
    if (!notice)
        return NoticeWork::Refresh;
    if (account.IsEmpty() || accountKind == GX_ACCOUNT_NONE || notice->tsid != tsid)
        return NoticeWork::None;
    // State notices are judged before the account is compared, so they count for whichever account
    // the window shows.
    if (notice->kind == GXP_NOTIFY_STATE)
        return notice->code == GXP_STATE_SESSIONENDED ? NoticeWork::None : NoticeWork::Refresh;
    // A notice without an account concerns every account of its service, and a kind of 0 fits each
    // kind.
    bool isOther = !notice->account.IsEmpty()
        && (notice->account != account || (notice->accountKind && notice->accountKind != accountKind));
    if (isOther)
        return NoticeWork::None;
    return notice->kind == GXP_NOTIFY_ORDERS ? NoticeWork::UpdateOrders
        : notice->kind == GXP_NOTIFY_ORDER   ? NoticeWork::UpdateOrder
                                             : NoticeWork::Refresh;
}

int CountHeld(const std::vector<COrder>& positions, const CString& symbol)
{
    int sum = 0;
    for (auto& row : positions) {
        // A structured binding has to name all five parts; the sum takes the first four. With 5
        // from before, 2 bought and 3 sold, a part adds 4. The symbol isn't compared here, so the
        // rows must already belong to one holding.
        auto& [cash, margin, shortSale, odd, overseas] = row.holding;
        sum += CountLegs(row, row.origQty, symbol);
        for (auto* part : { &cash, &margin, &shortSale, &odd })
            sum += part->prev + part->buyFilled - part->sellFilled;
    }
    return sum;
}

std::optional<int> CountFilled(const GXP_NOTIFY& notice, const CString& symbol)
{
    if (notice.kind == GXP_NOTIFY_STATE)
        return {};
    int sum = 0;
    for (auto& text : notice.fills) {
        auto convert = GetFixedReportKind(text) ? ConvertFixedReport : ConvertTaggedReport;
        auto fill = convert(text.Std(), GetActReportConfig(notice.tsid));
        // One unreadable fill voids the whole count, as a partial sum would pass for the full
        // change. A notice without fills gives 0.
        if (!fill)
            return {};
        if (!fill->HasTwoLegs()) // a spread may have both under one code
            COrderUtil::SetSymbol(*fill, fill->symbol);
        sum += CountLegs(*fill, fill->filledQty, symbol);
    }
    return sum;
}

CString FindServiceOf(const CString& account, int accountKind)
{
    // The active service stands first because find_if takes the first match. The loop may list it
    // again, which merely repeats a lookup.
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
