/*
 * Loads the first quotes of a list of symbols, at first on the caller's thread and then, if time
 * runs out, in a worker that posts its progress. The Load object carries the position from one to
 * the other, so no symbol is read twice for the same entry. Jobs stay in a map under their number
 * until they are aborted or swept out.
 */
#include "libs/quotes/RwFeed.h"
#include "libs/quotes/RwProxy.h"

#include <chrono>
#include <future>
#include <map>

// The first quote of a symbol is slow to come by. What doesn't load in the blink of an eye goes on in the background.
namespace {

using Clock = std::chrono::steady_clock;
constexpr auto LongestWait = std::chrono::milliseconds(50);
constexpr auto StatusInterval = std::chrono::milliseconds(30);

struct Load {
    bool IsDone() const { return done == std::ssize(symbols); }
    void ContinueFor(Clock::duration time);

    std::shared_ptr<market::Feed> feed;
    std::vector<market::SymbolNo> symbols;
    int done = 0;
};

void Load::ContinueFor(Clock::duration time)
{
    market::Quote quote;
    // The time is checked between reads only, so one slow read can overrun it.
    for (auto end = Clock::now() + time; !IsDone() && Clock::now() < end; ++done)
        feed->Read(symbols[done], feed->Now(), quote);
}

void RunLoad(std::stop_token stop, Load load, int jobId)
{
    while (!load.IsDone()) {
        load.ContinueFor(StatusInterval);
        if (stop.stop_requested())
            return;
        RwJobStatus status { static_cast<int>(load.symbols.size()), load.done, jobId, load.IsDone() };
        DataService::Get().Post(RWS_BackProcStatus, &status, sizeof status);
    }
}

// Destruction first requests the stop, then waits in the future's destructor; an abort therefore
// blocks until the current slice ends.
struct Job {
    std::stop_source stop;
    std::future<void> end; // waits for the worker when it is destroyed

    ~Job() { stop.request_stop(); }
};

std::map<int, Job>& GetJobs()
{
    static std::map<int, Job> jobs;
    return jobs;
}

}

int RwBackProcAllItems(const char* ids, int* jobId)
{
    Load load { DataService::Get().SharedMarket() };
    auto symbols = load.feed->Symbols();
    rw::ForEachId(ids ? ids : "", [&](std::string_view id) {
        if (auto number = symbols->Find(id); number != market::NoSymbol)
            load.symbols.push_back(number);
    });
    load.ContinueFor(LongestWait);
    *jobId = 0;
    if (load.IsDone())
        return 0;

    // Finished jobs are swept out here, since workers don't remove their own entry.
    std::erase_if(GetJobs(),
        [](auto& entry) { return entry.second.end.wait_for(Clock::duration()) == std::future_status::ready; });
    static int lastJobId = 0;
    *jobId = ++lastJobId;
    auto& job = GetJobs()[*jobId];
    job.end = std::async(std::launch::async, RunLoad, job.stop.get_token(), std::move(load), *jobId);
    return 1;
}

void RwBackProcAbort(int jobId)
{
    GetJobs().erase(jobId);
}
