/*
 * Answers how late an exchange's quotes are for a class of rights, from one table shared by the
 * process. SetExchAuthTable swaps in a whole new table, and each query loads the pointer once and
 * reads that snapshot, so a reader never sees a table half replaced.
 */
#include "libs/qoUtil/ExchAuth.h"

#include <atomic>
#include <climits>
#include <memory>

namespace {

constexpr int AllClasses = -1;
constexpr int ClosedState = '1';

std::atomic<std::shared_ptr<const ExchAuthTable>>& TheTable()
{
    static std::atomic<std::shared_ptr<const ExchAuthTable>> table { std::make_shared<const ExchAuthTable>() };
    return table;
}

ExchAuth Find(int exchange, int auth)
{
    auto table = TheTable().load();
    // The entry for the exact class wins over the exchange's entry for all classes. With neither,
    // the caller gets a default ExchAuth.
    for (auto key : { auth, AllClasses }) {
        if (auto found = table->classes.find({ exchange, key }); found != table->classes.end())
            return found->second;
    }
    return {};
}

}

void SetExchAuthTable(ExchAuthTable table) { TheTable().store(std::make_shared<const ExchAuthTable>(std::move(table))); }

bool CExchAuthUtil::IsEOD(int exchange, int auth) { return Find(exchange, auth).kind == ExchAuth::EndOfDay; }

std::pair<bool, int> CExchAuthUtil::IsDelay(int exchange, int auth)
{
    auto found = Find(exchange, auth);
    return { found.kind == ExchAuth::Delayed, found.delayMinutes };
}

bool CExchAuthUtil::IsTWClose(int exchange, int auth) { return Find(exchange, auth).kind == ExchAuth::AfterClose; }

bool CExchAuthUtil::IsInTradingTime(int state) { return state != INT_MIN && state != 0 && state != ClosedState; }

bool CDirectoryExchAuthUtil::IsRT(int exchange)
{
    auto table = TheTable().load();
    auto found = table->realTime.find(exchange);
    // An exchange that the table doesn't list counts as real time.
    return found == table->realTime.end() || found->second;
}
