#pragma once

#include "libs/orders/TradeCenter.h"
#include "trade/strategy/StrategyMgr.h"

#include <map>

// To the windows of CDealMgr::AddNotifyWnd: the history of strategies has changed.
constexpr UINT WM_STRATEGIES_CHANGED = WM_USER + 0x164;
void TellStrategiesChanged();

// Brings the legs that the broker has accepted into the history, as he accepts them. Those with the same tag are one
// strategy, also when one of them was unclear for a while.
class SentStrategies {
public:
    bool Add(CStrategyMgr& history, const COrderArray& answered); // true: there were some
    // What was cancelled since is held no more, also after a new start. True: there was something.
    static bool TakeOutCancelled(CStrategyMgr& history, const CTradeCenter& center);

private:
    std::map<CString, CString> m_keys; // of the records, by tag
};
