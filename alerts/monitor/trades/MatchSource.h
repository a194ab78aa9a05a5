#pragma once

#include "alerts/monitor/trades/MatchBuffers.h"
#include "services/AlertTSEventHub.h"
#include "services/SharedSymbolList.h"

#include <functional>
#include <map>

// Picks the trades of a list's symbols out of all that the service tells.
class MatchSource final : private ITSCallBackListener {
public:
    using Receiver = std::function<void(MatchGridItem)>; // runs on the service's thread

    MatchSource(const CSharedSymbolList& symbols, Receiver receiver);
    ~MatchSource(); // no trade is received afterwards
    MatchSource(const MatchSource&) = delete;
    MatchSource& operator=(const MatchSource&) = delete;

private:
    void OnTSEvent(const RwTradeTS& record) override;

    const CSharedSymbolList& m_symbols;
    Receiver m_receiver;
    std::map<int, CString> m_suffixes; // by exchange
};
