/*
 * Keeps the symbol objects of a pane in a map from symbol number to a handle with a user count.
 * Single adds and quote lists both take references through Hold and give them back through
 * Release, which drops the handle with the last one. Beside the map, m_followers leads a
 * notification for a spot or a real contract to the held symbols that show its quote; Hold,
 * Release and the exchange change in DoRwSDataNotify keep the two in step. When a stock changes
 * boards, FollowMoves holds its successor too, and lookups then answer with that one.
 */
#include "libs/quotes/StockKeyPool.h"

namespace {

// By the id that it had when it was taken. It may have been delisted since, or have gone to another board.
market::SymbolNo FindTaken(const auto& keys, const char* id)
{
    auto* symbols = stock_source::GetSymbols();
    auto hasId = [&](auto& entry) { return CString(symbols->At(entry.first).id).CompareNoCase(id) == 0; };
    auto taken = symbols && id ? std::ranges::find_if(keys, hasId) : keys.end();
    return taken == keys.end() ? market::NoSymbol : taken->first;
}

market::SymbolNo FindHeld(const auto& keys, const char* id)
{
    auto* symbols = stock_source::GetSymbols();
    if (!symbols || !id || !*id)
        return market::NoSymbol;
    // A symbol found here need not be held; the caller's search in m_keys then ends in null.
    if (auto symbol = symbols->Find(id); symbol != market::NoSymbol)
        return symbol;
    auto present = stock_source::Find(id);
    return keys.contains(present) ? present : FindTaken(keys, id);
}

// Its real contract and its spot, whose quotes it also shows.
std::vector<market::SymbolNo> LeadersOf(const CStockKey& key)
{
    std::vector leaders { stock_source::Find(stock_source::GetSymbols()->At(key.GetSymbolNo()).readId) };
    if (key.next)
        leaders.push_back(key.next->GetSymbolNo());
    // The symbol itself must not be its own leader: DoRwSDataNotify would hand it the same
    // notification twice.
    std::erase_if(leaders, [&](auto leader) { return leader == market::NoSymbol || leader == key.GetSymbolNo(); });
    return leaders;
}

}

CStockKey* CStockkeyPoolMgr::GetPoolStockKey(const char* id) const
{
    return GetPoolStockKey(FindHeld(m_keys, id));
}

CStockKey* CStockkeyPoolMgr::GetPoolStockKey(market::SymbolNo taken) const
{
    auto found = m_keys.find(taken);
    if (found == m_keys.end())
        return nullptr;
    // Without a successor this looks for NoSymbol, which is not a key, and the handle itself is
    // the answer.
    auto successor = m_keys.find(found->second.successor);
    return (successor == m_keys.end() ? found : successor)->second.key.get();
}

CStockKey* CStockkeyPoolMgr::Hold(market::SymbolNo symbol, const char* id, bool loads, bool notifies)
{
    auto& held = m_keys[symbol];
    if (!held.key) {
        auto key = std::make_unique<CTAStockKey>();
        // The entry was made before Setup could fail, so it has to go again: ForEach and the
        // notifications dereference the key of each entry.
        if (!key->Setup(id, 0, nullptr, m_appId)) {
            m_keys.erase(symbol);
            return nullptr;
        }
        held.key = std::move(key);
        for (auto leader : LeadersOf(*held.key))
            m_followers.emplace(leader, symbol);
    }
    ++held.users;
    // The latest caller decides for the one shared handle.
    held.notifies = notifies;
    if (loads)
        held.key->UpdateQuote();
    return held.key.get();
}

void CStockkeyPoolMgr::Release(market::SymbolNo symbol)
{
    auto found = m_keys.find(symbol);
    if (found == m_keys.end() || --found->second.users > 0)
        return;
    // Read before the erase destroys the entry. The reference that FollowMoves took on the
    // successor is given back below; NoSymbol is not in the map and ends the recursion.
    auto successor = found->second.successor;
    m_keys.erase(found);
    std::erase_if(m_followers, [symbol](auto& entry) { return entry.second == symbol; });
    Release(successor);
}

void CStockkeyPoolMgr::FollowMoves()
{
    // Collected first, because Hold inserts into m_keys and a rehash would invalidate the
    // iterators of the loop. References to entries survive it, so `held` below stays valid.
    std::vector<market::SymbolNo> moved;
    for (auto& [symbol, held] : m_keys) {
        if (held.successor == market::NoSymbol && stock_source::HasMoved(symbol))
            moved.push_back(symbol);
    }
    for (auto symbol : moved) {
        auto& held = m_keys[symbol];
        auto* id = stock_source::GetSymbols()->At(symbol).id.c_str();
        if (auto successor = stock_source::Find(id); Hold(successor, id, true, held.notifies))
            held.successor = successor;
    }
}

BOOL CStockkeyPoolMgr::AddPoolStockKey(const char* id, bool loads, bool notifies)
{
    auto symbol = stock_source::Find(id ? id : "");
    return symbol != market::NoSymbol && Hold(symbol, id, loads, notifies);
}

BOOL CStockkeyPoolMgr::DelPoolStockKey(const char* id)
{
    // The reverse order of GetPoolStockKey: the reference was counted on the entry that was taken
    // under this id, not on the one that the id leads to now.
    auto taken = FindTaken(m_keys, id);
    return DelPoolStockKey(taken == market::NoSymbol ? FindHeld(m_keys, id) : taken);
}

BOOL CStockkeyPoolMgr::DelPoolStockKey(const CStockKey* key)
{
    return DelPoolStockKey(key ? key->GetSymbolNo() : market::NoSymbol);
}

BOOL CStockkeyPoolMgr::DelPoolStockKey(market::SymbolNo taken)
{
    Release(taken);
    return TRUE;
}

void CStockkeyPoolMgr::ClearPoolStockKey()
{
    m_keys.clear();
    m_followers.clear();
    m_kept.clear();
    // The handles of the lists stay valid but empty. With their old symbols, the next update would
    // take those for held and not add them again.
    for (auto& [list, symbols] : m_lists)
        symbols.clear();
}

std::vector<market::SymbolNo> CStockkeyPoolMgr::FindAll(const char* ids) const
{
    std::vector<market::SymbolNo> symbols;
    CString text(ids);
    for (int start = 0; start >= 0;) {
        auto id = text.Tokenize(",", start);
        if (auto symbol = stock_source::Find(id.Trim()); symbol != market::NoSymbol)
            symbols.push_back(symbol);
    }
    // UpdateQuoteListWithData searches the result by bisection and counts one reference a symbol,
    // so it must be sorted and free of duplicates.
    std::ranges::sort(symbols);
    symbols.erase(std::unique(symbols.begin(), symbols.end()), symbols.end());
    return symbols;
}

unsigned long CStockkeyPoolMgr::AddQuoteListWithData(const char* ids, bool loads, bool keep)
{
    auto list = ++m_lastList;
    // Creates the empty list; the update refuses a handle that it doesn't find.
    m_lists[list];
    UpdateQuoteListWithData(list, ids, loads, keep);
    return list;
}

BOOL CStockkeyPoolMgr::UpdateQuoteListWithData(unsigned long list, const char* ids, bool loads, bool keep)
{
    auto found = m_lists.find(list);
    if (found == m_lists.end())
        return FALSE;
    auto wanted = FindAll(ids);
    // From {3, 5, 8} to {5, 9}, symbol 9 is held, 3 and 8 are given up and 5 is left alone, with
    // its data and its count.
    auto previous = std::exchange(found->second, wanted);
    for (auto symbol : wanted) {
        if (!std::ranges::binary_search(previous, symbol))
            Hold(symbol, stock_source::GetSymbols()->At(symbol).id.c_str(), loads, true);
    }
    for (auto symbol : previous) {
        if (std::ranges::binary_search(wanted, symbol))
            continue;
        // Its reference moves from the list to m_kept and is still owed to Release.
        if (keep)
            m_kept.push_back(symbol);
        else
            Release(symbol);
    }
    // m_kept belongs to the pool, not to a list: an update of whichever list without `keep` gives
    // back what had been kept.
    if (!keep) {
        for (auto symbol : std::exchange(m_kept, {}))
            Release(symbol);
    }
    return TRUE;
}

BOOL CStockkeyPoolMgr::RemoveQuoteListWithData(unsigned long list)
{
    auto isKnown = UpdateQuoteListWithData(list, "", false, false);
    m_lists.erase(list);
    return isKnown;
}

void CStockkeyPoolMgr::UpdateStocksData(int mask, const char* ids)
{
    for (auto symbol : FindAll(ids)) {
        auto found = m_keys.find(symbol);
        if (found == m_keys.end())
            continue;
        found->second.key->ClearBuffer(mask);
        found->second.key->UpdateData(mask);
    }
}

bool CStockkeyPoolMgr::Notify(market::SymbolNo symbol, const DataNotify& notify)
{
    auto found = m_keys.find(symbol);
    return found != m_keys.end() && found->second.notifies && found->second.key->OnRwSDataNotify(notify);
}

int CStockkeyPoolMgr::DoRwSDataNotify(const DataNotify& notify)
{
    if (m_keys.empty()) // spares the search for the symbol
        return 0;
    if (auto* id = notify.GetSymbolID()) {
        auto symbol = stock_source::Find(id);
        auto isTaken = Notify(symbol, notify);
        // The held symbol and its followers are separate entries: a spot that isn't held itself
        // still reaches the contracts that show it.
        auto [first, last] = m_followers.equal_range(symbol);
        for (; first != last; ++first)
            isTaken |= Notify(first->second, notify);
        return isTaken;
    }
    // Moves come first, so that the rebuilt followers below include those of new successors.
    if (notify.GetKind() == RWS_ExchChange || notify.AsExchSymbolChange())
        FollowMoves();
    if (notify.GetKind() == RWS_ExchChange) { // a continuous contract may lead to the next month now
        m_followers.clear();
        for (auto& [symbol, held] : m_keys) {
            for (auto leader : LeadersOf(*held.key))
                m_followers.emplace(leader, symbol);
        }
    }
    auto taken = 0;
    for (auto& [symbol, held] : m_keys)
        taken |= held.notifies ? held.key->OnRwSDataNotify(notify) : 0;
    return taken != 0;
}
