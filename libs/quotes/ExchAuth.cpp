/*
 * Answers what the user may see of an exchange's quotes, from one table of rights that the whole
 * process shares. A table is filled through Add and SetOthers and then published as a whole by
 * SetExchAuthTable; each query loads the current one and looks its right up there. Until one is
 * published the table is empty, and the default right, real time, holds for everything.
 */
#include "libs/quotes/ExchAuth.h"

#include <charconv>
#include <climits>
#include <memory>

namespace {

constexpr int AllClasses = -1;
constexpr int ClosedState = '1';

// Any thread, by std::atomic_load and std::atomic_store. (What std::atomic loads itself is a race in libstdc++ 12.)
std::shared_ptr<const ExchAuthTable>& TheTable()
{
    static auto table = std::make_shared<const ExchAuthTable>();
    return table;
}

ExchAuth Find(int exchange, int auth)
{
    // The local pointer keeps this table alive when another thread publishes a new one during the
    // lookup.
    auto table = std::atomic_load(&TheTable());
    // The right of the class itself wins over the general one of its exchange, and that one over
    // the right of the others.
    for (auto key : { auth, AllClasses }) {
        if (auto found = table->classes.find({ exchange, key }); found != table->classes.end())
            return found->second;
    }
    return table->others;
}

int NumberOf(std::string_view text)
{
    int number = 0;
    // Parsing stops behind the number, so "2:1" gives 2; text that doesn't begin with a number
    // leaves the 0.
    std::from_chars(text.data(), text.data() + text.size(), number);
    return number;
}

ExchAuth ReadRight(std::string_view text)
{
    if (text.empty())
        return { ExchAuth::EndOfDay };
    if (text.starts_with('D'))
        return { ExchAuth::Delayed, NumberOf(text.substr(1)) };
    return { text == "C" ? ExchAuth::AfterClose : ExchAuth::RealTime };
}

}

void ExchAuthTable::Add(int exchange, std::string_view rights)
{
    auto general = ReadRight(rights.substr(0, rights.find(',')));
    classes[{ exchange, AllClasses }] = general;
    // Only the general right counts here: "D20,2:1" stores false although class 2 is real time.
    realTime[exchange] = general.kind == ExchAuth::RealTime;
    // Each pass drops what stands before the next comma. "D20,2:1" leaves "2:1", which gives class
    // 2 real time; an entry without a colon is passed over.
    for (auto comma = rights.find(','); comma != rights.npos; comma = rights.find(',')) {
        rights.remove_prefix(comma + 1);
        auto entry = rights.substr(0, rights.find(','));
        if (auto colon = entry.find(':'); colon != entry.npos)
            classes[{ exchange, NumberOf(entry) }] = ReadRight(entry.substr(colon + 1));
    }
}

void ExchAuthTable::SetOthers(std::string_view right)
{
    others = ReadRight(right);
}

void SetExchAuthTable(ExchAuthTable table)
{
    std::atomic_store(&TheTable(), std::make_shared<const ExchAuthTable>(std::move(table)));
}

bool CExchAuthUtil::IsEOD(int exchange, int auth)
{
    return Find(exchange, auth).kind == ExchAuth::EndOfDay;
}

std::pair<bool, int> CExchAuthUtil::IsDelay(int exchange, int auth)
{
    auto found = Find(exchange, auth);
    return { found.kind == ExchAuth::Delayed, found.delayMinutes };
}

bool CExchAuthUtil::IsTWClose(int exchange, int auth)
{
    return Find(exchange, auth).kind == ExchAuth::AfterClose;
}

bool CExchAuthUtil::IsInTradingTime(int state)
{
    return state != INT_MIN && state != 0 && state != ClosedState;
}

bool CDirectoryExchAuthUtil::IsRT(int exchange)
{
    // One snapshot serves both the exchange and the fallback, so they can't come from different
    // tables.
    auto table = std::atomic_load(&TheTable());
    auto found = table->realTime.find(exchange);
    return found == table->realTime.end() ? table->others.kind == ExchAuth::RealTime : found->second;
}
