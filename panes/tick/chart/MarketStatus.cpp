/*
 * Picks the one status text to show, with its color, by testing in order of precedence: a halt,
 * then delayed or missing quotes during trading time, then an auction session, then trial
 * matching. The first match returns, so moving a test changes which one wins. With no match the
 * text is empty and the color 0.
 */
#include "panes/tick/chart/MarketStatus.h"

#include "libs/market/Fields.h"
#include "libs/quotes/ExchAuth.h"
#include "libs/quotes/PriceAge.h"
#include "libs/quotes/StockKey.h"
#include "libs/text/Texts.h"
#include "ui/TradingState.h"
#include "util/Services.h"
#include "util/SysParam.h"

namespace {

constexpr int ColorTrialStatus = 152, ColorDelayMark = 548, ColorEndOfDayMark = 549;

}

MarketStatus MarketStatus::Read(CStockKey& key, int state, int deferral)
{
    if (auto halt = GetHaltStateText(state, deferral); !halt.IsEmpty())
        return { halt, ColorDelayMark };
    if (CExchAuthUtil::IsInTradingTime(state)) {
        int entitlement = key.GetField(market::FieldEntitlement);
        if (auto [isDelayed, minutes] = CExchAuthUtil::IsDelay(key.GetExchID(), entitlement); isDelayed)
            return { FormatText(GetString(DelayedQuotesText).Std(), minutes), ColorDelayMark };
        if (CExchAuthUtil::IsEOD(key.GetExchID(), entitlement))
            return { GetString(texts::NoDataOfToday), ColorEndOfDayMark };
    }
    if (auto auction = GetHKSessionName(state); !auction.IsEmpty())
        return { auction, ColorDelayMark };
    if (state == market::StateOpeningTrial || state == market::StateSecondOpeningTrial)
        return { GetString(texts::OpeningTrial), ColorTrialStatus };
    // The closing trial is named only while the parameters exist and GetShowSimQuote is on; the
    // opening trial above needs no setting.
    if (auto* parameters = Services().GetSysParam();
        state == market::StateClosingTrial && parameters && parameters->GetShowSimQuote())
        return { GetString(texts::ClosingTrial), ColorTrialStatus };
    return {};
}
