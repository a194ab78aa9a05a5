/*
 * Asks the broker for the account's positions and shares them out among closing orders. AskForHeld
 * gives no value when a request step fails, which is not the same as an empty list; TakeHeld then
 * uses that list up, order by order.
 */
#include "trade/strategy/ClosingOrders.h"

#include "libs/orders/DealMgr.h"
#include "libs/orders/HeldContract.h"
#include "libs/orders/InputPause.h"
#include "trade/strategy/SentStrategies.h"
#include "trade/strategy/StrategyLegs.h"

#include <algorithm>

std::optional<std::vector<COrder>> AskForHeld(const AccInfo& account, CWnd& window)
{
    constexpr int AnswerSeconds = 5;
    auto service = DealMgr()->GetTSObject();
    CComPtr<ITSRequest> request;
    CComPtr<ITSResultTFXQueryOI> answer;
    if (!service || !GxPRequest_TFXQueryOI(service, &request) || request->SetAccountInfo(account) < 0)
        return {};
    InputPause pause(&window);
    auto result = DealMgr()->HandleRequest(request, AnswerSeconds);
    if (!result || result->GetResultCode() != GXP_OK || !GxPResult_TFXQueryOI(result, &answer))
        return {};
    return MakeLegs(answer->records);
}

int TakeHeld(std::vector<COrder>& held, const COrder& closing)
{
    auto isClosed
        = [&](auto& one) { return one.IsBuy() != closing.IsBuy() && IsSameHolding(one.symbol, closing.symbol); };
    auto position = std::ranges::find_if(held, isClosed);
    if (position == held.end())
        return 0;
    // With 3 held and 5 to close, 3 are taken. The position stays listed with 0, so the next order
    // for it gets 0.
    double count = std::min(position->GetQty(), closing.GetQty());
    position->SetQty(position->GetQty() - count);
    return static_cast<int>(count);
}
