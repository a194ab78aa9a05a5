/*
 * Answers plain-text requests that steer a running Core: a GET reads the log of arrivals, and
 * forms sent by other methods set faults, the clock or prices, or restart everything.
 * AnswerControl holds core.lock for the whole request, so the helpers use the core without locking
 * it themselves.
 */
#include "demo/broker/Control.h"

#include "demo/broker/Text.h"
#include "demo/broker/Xml.h"

#include <algorithm>

namespace broker {

namespace {

constexpr std::size_t ShownRequests = 1000;

std::string Log(const Core& core)
{
    std::string text;
    // Only the latest arrivals are shown: of 1200, the first 200 are left out.
    std::size_t first = core.arrivals.size() > ShownRequests ? core.arrivals.size() - ShownRequests : 0;
    for (std::size_t i = first; i < core.arrivals.size(); ++i) {
        auto& arrival = core.arrivals[i];
        text += arrival.page + "\t" + arrival.account + "\t" + Join(arrival.fields, ',') + "\t" + arrival.result + "\n";
    }
    return text;
}

bool SetFault(Core& core, const Form& form)
{
    Fault fault;
    if (!FaultKindFromText(form.Get("kind"), fault.kind))
        return false;
    // Absent fields take the fallback, so a plain fault skips nothing and hits once with
    // certainty. A negative number of hits never runs out, since Core::Hit counts down only
    // positive ones.
    auto number = [&](const char* name, double fallback) {
        return form.Has(name) ? Decimal::Parse(form.Get(name)).ToDouble() : fallback;
    };
    fault.value = form.Get("value");
    if (form.Has("page"))
        fault.page = form.Get("page");
    fault.account = form.Get("account");
    fault.skip = int(number("skip", 0));
    fault.hits = int(number("hits", 1));
    fault.chance = number("chance", 1);
    core.SetFault(fault);
    return true;
}

bool SetClock(Core& core, const Form& form)
{
    Time time = Time::FromText(form.Get("time"));
    // If both fields are given, advance wins and time is ignored.
    if (form.Has("advance"))
        core.Advance(Decimal::Parse(form.Get("advance")).Whole());
    else if (time.IsSet())
        core.SetTime(time);
    return form.Has("advance") || time.IsSet();
}

bool SetPrice(Core& core, const Form& form)
{
    bool isValid = false;
    Decimal price = Decimal::Parse(form.Get("price"), &isValid);
    // An empty symbol clears the set prices, whatever the price field says.
    if (form.Get("symbol").empty())
        core.ledger->ClearPrices();
    else if (isValid)
        core.ledger->SetPrice(
            form.Get("symbol"), price, form.Has("size") ? Decimal::Parse(form.Get("size")) : Decimal(1000));
    return isValid || form.Get("symbol").empty();
}

}

HttpReply AnswerControl(Core& core, const HttpRequest& request)
{
    auto answer = [](int status, std::string text) {
        return HttpReply { .status = status, .body = std::move(text), .contentType = "text/plain" };
    };
    std::lock_guard guard(core.lock);
    // With no token configured every request is refused, even one whose header is empty too.
    if (core.options.controlToken.empty() || request.Header("x-token") != core.options.controlToken)
        return answer(403, "no");
    // Nine is the length of "/control/", so "/control/log" gives "log". The caller must pass only
    // paths at least that long, as substr throws on shorter ones.
    std::string name = request.path.substr(9);
    if (request.method == "GET")
        return name == "log" ? answer(200, Log(core)) : answer(404, "");
    Form form(request.body);
    bool isDone = false;
    // A fault request without a kind clears all faults.
    if (name == "fault")
        isDone = form.Has("kind") ? SetFault(core, form) : (core.ClearFaults(), true);
    else if (name == "clock")
        isDone = SetClock(core, form);
    else if (name == "price")
        isDone = SetPrice(core, form);
    else if (name == "reset")
        isDone = (core.Restart(), true);
    return answer(isDone ? 200 : 400, isDone ? "done" : "not understood");
}

}
