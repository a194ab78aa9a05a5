#pragma once

#include "libs/orders/TradeCenter.h"
#include "trade/strategy/StrategyMgr.h"

#include <map>
#include <set>

// To the windows of CDealMgr::AddNotifyWnd: the history of strategies has changed.
constexpr UINT WM_STRATEGIES_CHANGED = WM_USER + 0x164;
void TellStrategiesChanged();

// The orders that may still open a part of it, a line each.
CString DescribeStillOpening(const CStrategyRecord& record, const CTradeCenter& center);

// Brings the legs that the broker has accepted into the history, and then what becomes of them. Those of an account
// with the same tag are one strategy, also when one of them was unclear for a while. A closing leg has the key of the
// strategy that it ends as its tag.
class SentStrategies {
public:
    struct Uneven { // its orders have ended with some legs filled less than others
        CString strategy, account, text;

        bool operator==(const Uneven&) const = default;
    };
    struct Changes {
        bool any = false;
        std::vector<Uneven> uneven;
    };

    using Progress = std::map<CString, SentProgress>; // by the names that we gave the orders

    bool Add(CStrategyMgr& history, const COrderArray& answered); // true: there were some
    // What was filled is held, also after a new start. Nothing else is.
    static Changes Update(CStrategyMgr& history, const Progress& progress);
    // Accounts with orders that wait but aren't told of, and the day since which there may be some.
    static std::map<CString, int> FindMissed(CStrategyMgr& history, const Progress& progress);

private:
    std::set<CString> m_added; // orders; one is told again when the broker has a piece that was refused after all
};
