/*
 * Runs the demo broker as a program of its own. Run turns the command line into Options, builds
 * one DemoMarket that serves the prices, the news and the broker alike, and hands everything to a
 * TestBroker. Faults are collected while parsing and set once the broker exists. Then the address
 * goes to standard output, and the main thread waits for a signal or for the end of its parent.
 * Exceptions thrown on the way end in main as a message and exit code 1.
 */
#include "demo/broker/FeedPrices.h"
#include "demo/broker/TestBroker.h"
#include "libs/market/demo/DemoMarket.h"
#include "libs/market/demo/StartOptions.h"

#include <csignal>
#include <cstdio>
#include <cstdlib>
#include <filesystem>
#include <stdexcept>
#include <unistd.h>

using namespace broker;

namespace {

constexpr const char* Usage
    = R"(A broker and a news server that only pretend: for demonstration and tests, on the loopback address.

demo-broker [options]
  --port N            listen there; without it any free port
  --seed N            of the demo market, the same as the terminal's, and of random faults
  --start "yyyymmdd hhmmss"   the market's clock at the start; without it that of a terminal that starts now
  --speed N           market seconds in a second (1)
  --setup FILE        users and accounts (XML) in place of the built-in ones
  --keys FILE         keys shared with the client; made when the file is missing
  --certificates DIR  where to put the key and certificate (PEM) of each user whose orders must be signed, and
                      the public key with which programs verify updates (Publisher.pem)
  --control TOKEN     opens /control/ to requests with the header "X-Token: TOKEN"
  --fault KIND[:VALUE[:PAGE[:HITS[:CHANCE]]]]   may be repeated; HITS -1 until the end

Prints its address on the first line. Ends on SIGTERM and with the program that started it, but not with the shell under nohup.
)";

// Parts that are left out or empty keep the defaults of the array: with "KIND::eOrder" the value
// is empty, the page eOrder, the hits -1 and the chance 1. At the last part end is npos, and
// substr takes what is left.
Fault ReadFault(const std::string& text)
{
    std::string parts[5] = { "", "", "*", "-1", "1" };
    std::size_t start = 0;
    for (auto& part : parts) {
        auto end = text.find(':', start);
        if (std::string given = text.substr(start, end - start); !given.empty())
            part = given;
        if (end == text.npos)
            break;
        start = end + 1;
    }
    Fault fault {
        .value = parts[1], .page = parts[2], .hits = std::atoi(parts[3].c_str()), .chance = std::atof(parts[4].c_str())
    };
    if (!FaultKindFromText(parts[0], fault.kind))
        throw std::runtime_error("unknown fault: " + parts[0]);
    return fault;
}

int Run(int count, char** texts)
{
    Options options;
    options.speed = 1;
    options.hasSampleDay = true;
    options.hasBusyCustomers = true;
    auto market = market::GetStartOptions(std::time(nullptr));
    options.seed = market.seed;
    options.start = StartOf(market);
    std::vector<Fault> faults;
    std::string keysPath;
    std::string certificatesPath;
    for (int i = 1; i < count; ++i) {
        std::string name = texts[i];
        if (name == "--help") {
            std::fputs(Usage, stdout);
            return 0;
        }
        // Apart from --help each option takes a value, so a name in the last place is an error.
        if (i + 1 == count)
            throw std::runtime_error(name + ": value missing, see --help");
        std::string value = texts[++i];
        if (name == "--port")
            options.port = std::uint16_t(std::stoul(value));
        else if (name == "--seed")
            options.seed = std::stoull(value);
        else if (name == "--start")
            options.start = Time::FromText(value);
        else if (name == "--speed")
            options.speed = std::stod(value);
        else if (name == "--setup")
            options.setup.users = Setup::Load(value).users;
        else if (name == "--keys")
            keysPath = value;
        else if (name == "--certificates")
            certificatesPath = value;
        else if (name == "--control")
            options.controlToken = value;
        else if (name == "--fault")
            faults.push_back(ReadFault(value));
        else
            throw std::runtime_error(name + ": unknown option, see --help");
    }
    if (!options.start.IsSet())
        throw std::runtime_error("--start: not a date and time");
    // Written back, so that the feed runs with the same seed and clock as the broker, whether or
    // not an option changed them.
    market.seed = options.seed;
    market.date = options.start.Date();
    market.time = options.start.TimeOfDay();
    auto feed = std::make_shared<market::DemoMarket>(market);
    options.prices = MakeFeedPrices(feed, false);
    options.news = MakeFeedNews(feed);
    options.market = feed;
    if (options.speed > 0)
        feed->Run(options.speed); // symbols come and go
    // An existing file decides the keys; otherwise those already in the setup are written there
    // for the next start. --setup replaces the users alone and does not interfere with this step.
    if (!keysPath.empty() && std::filesystem::exists(keysPath))
        options.setup.keys = Keys::Load(keysPath);
    else if (!keysPath.empty())
        options.setup.keys.Save(keysPath);

    // sigtimedwait takes a signal that is pending, which needs it blocked in this thread. Threads
    // started from here on inherit the mask, so it is set before the broker is made.
    sigset_t endings;
    sigemptyset(&endings);
    sigaddset(&endings, SIGTERM);
    sigaddset(&endings, SIGINT);
    pthread_sigmask(SIG_BLOCK, &endings, nullptr);

    struct sigaction onHangup {};
    sigaction(SIGHUP, nullptr, &onHangup);
    bool outlivesParent = onHangup.sa_handler == SIG_IGN; // as nohup asks
    // Read before the broker starts, so that a parent that ends meanwhile is noticed: getppid then
    // gives another number.
    pid_t parent = getppid();
    TestBroker broker(std::move(options));
    if (!certificatesPath.empty())
        broker.SaveCertificates(certificatesPath);
    for (auto& fault : faults)
        broker.SetFault(fault);
    // Comes after the certificates and faults, so whoever reads this line finds them in place.
    // Output to a pipe is buffered, hence the flush.
    std::printf("%s\n", broker.Address().c_str());
    std::fflush(stdout);

    timespec pause { 0, 500'000'000 };
    // A timeout gives -1 and leads to the check of the parent, so its end is noticed within about
    // half a second. A signal gives its positive number and ends the loop.
    while (sigtimedwait(&endings, nullptr, &pause) < 0 && (outlivesParent || getppid() == parent)) { }
    return 0;
}

}

int main(int count, char** texts)
{
    try {
        return Run(count, texts);
    } catch (const std::exception& failure) {
        std::fprintf(stderr, "demo-broker: %s\n", failure.what());
        return 1;
    }
}
