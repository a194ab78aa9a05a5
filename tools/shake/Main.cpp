// shake [--seed N] [--steps N] [--market yyyymmddhhmmss] [--panes MODE,MODE...] [--commands NUMBER,...] [--logs FOLDER]
// A hand without a plan at the real terminal, signed in with the demonstration broker. Ends with 1 when it found a
// crash, a report of the sanitizers, a standstill, an answer that takes over a second, a window that stays unpainted or
// an order that the broker got twice; then the log holds the program's output and the last steps. The same seed does
// the same steps. Each start opens a page with panes of these modes (PaneMode). The frame gets these commands more
// often.

#include "demo/broker/TestBroker.h"
#include "platform/text/format.h"
#include "shell/PaneKinds.h"
#include "tests/e2e/harness/Terminal.h"

#include <cmath>
#include <cstring>
#include <filesystem>
#include <fstream>
#include <iostream>
#include <map>
#include <sstream>

using namespace std::chrono_literals;

namespace {

constexpr std::string_view Findings[] = { "ERROR: ", "runtime error", "SUMMARY", "SLOW", "HANG", "UNPAINTED", "ssert" };

// Every way to crash ends with a stack in the log.
constexpr const char* Sanitizers
    = "detect_leaks=0:detect_odr_violation=0:verify_asan_link_order=0:quarantine_size_mb=64:"
      "handle_abort=2:handle_segv=2:handle_sigbus=2:handle_sigill=2:handle_sigfpe=2:handle_sigtrap=2";

// What the modes can't be without; each takes its own.
constexpr const char* PaneSettings
    = R"(ShowTitle="1" LockSymbol="0" LockGroup="0" Column="1" CycleMode="0" CycleTime="3" SortColumn="-1" Ascending="0" )"
      R"(TitleID="49,50,48,78,52,142,137" UseUserSymbol="1" GroupID="" GroupIdx="1" GroupSubIdx="1,1" )"
      R"(ShowIdxInfo="1" ShowScatter="1" SortType="1" Freq="8" ShowHighLowPrice="1" ShowDR="1" Type="1" Speed="2" )"
      R"(TopSize="1" DownSize="1" FilterSymbol="0" FilterProvider="0" FilterCat="0" arProvider="" arCat="" )"
      R"(ShowDetailWnd="0" ContentType="0" ID="TSE.TW" AlertID="AL000001.TW," ExchID="" )"
      R"(BarID="1,2,101" Select="1,2" MarqueeData="3" Layout="1" Subchart="1" ShowTab="1" Chart="1" YScale="1" )"
      R"(Percent="5" YScaleL="0" YScaleU="0" YLabel="1" LineColor="1" ShowBenchmark="1" Volume="2" VolumeScale="1" Ind="0")";

struct Options {
    int seed = 1;
    int steps = 50'000;
    std::vector<int> panes { 1, 2, 3, 4, 5, 6, 7, 8, 9, 10, 11, 12, 13, 14, 15, 16 };
    std::string market = "20260105100000"; // the time there at the start
    std::string commands;
    std::filesystem::path logs = "build/shake";
};

std::vector<std::string> ReadLines(const std::string& text)
{
    std::vector<std::string> lines;
    std::istringstream in(text);
    for (std::string line; std::getline(in, line);)
        lines.push_back(line);
    return lines;
}

std::string ReadFile(const std::string& path)
{
    std::ostringstream text;
    text << std::ifstream(path).rdbuf();
    return text.str();
}

std::vector<int> ReadModes(const std::string& list)
{
    std::vector<int> modes;
    std::istringstream in(list);
    for (std::string mode; std::getline(in, mode, ',');)
        modes.push_back(std::atoi(mode.c_str()));
    return modes;
}

std::string MakePage(const std::vector<int>& modes)
{
    constexpr int Whole = 1000; // of the page's size
    int count = static_cast<int>(modes.size());
    int columns = static_cast<int>(std::ceil(std::sqrt(count)));
    int rows = (count + columns - 1) / columns;
    std::string cells;
    for (int i = 0; i < count; ++i) {
        int row = i / columns, column = i % columns;
        int inRow = std::min(columns, count - row * columns);
        cells += FormatText(
            R"(<Cell Index="%d" ModeNo="1" Active="0" RotateTime="3"><Modes Index="0">)"
            R"(<Param Rect="%d,%d,%d,%d" Mode="%d" SyncID="-1"/><Mode Index="%d" Init="1" SymbolID="%s" %s/></Modes></Cell>)",
            i, column * Whole / inRow + 1, row * Whole / rows + 1, (column + 1) * Whole / inRow - 1,
            (row + 1) * Whole / rows - 1, modes[i], modes[i], modes[i] == ModeOption ? "TXO00.TF" : "2330.TW",
            PaneSettings);
    }
    return R"(<?xml version="1.0" encoding="UTF-8"?><Page Version="116" Active="0">)"
           R"(<PageData Index="0" Name="Panes" Size="1000,1000" Active="0">)"
        + cells + "</PageData></Page>";
}

bool IsFinding(const std::string& line)
{
    return std::ranges::any_of(Findings, [&](auto mark) { return line.find(mark) != std::string::npos; });
}

// Each order has a name of its own, which its sender never uses again.
int CountDoubledOrders(const broker::TestBroker& broker)
{
    std::map<std::string, int> orders;
    int doubled = 0;
    for (auto& order : broker.Orders()) {
        if (order.clientId.empty() || (++orders[order.clientId] == 1 && order.arrivals == 1))
            continue;
        std::cout << "  DOUBLED: " << order.id << ", " << order.side << " " << order.symbol << "\n";
        ++doubled;
    }
    std::cout << "  " << orders.size() << " orders in the books\n";
    return doubled;
}

// From that step until the end or the first finding that ends the program; the number of findings.
int Shake(const Options& options, int& step)
{
    Terminal terminal;
    terminal.SetMarketStart(options.market);
    auto& broker = terminal.StartBroker(true);
    auto root = std::filesystem::path(terminal.GetFolder());
    // There is a newer program, by a publisher that this one trusts.
    std::filesystem::copy_file(root / "Certificates/Publisher.pem", root / "Publisher.pem");
    terminal.ReplaceInAccounts("</Accounts>",
        R"(<Update App="qo" Version="9.0.0" Lang="TW" Url=")" + broker.Address()
            + R"(update/setup">更快</Update></Accounts>)");
    auto home = root.parent_path().string();
    auto setHand
        = [&](const std::string& name, const std::string& value) { terminal.SetEnvironment("SHAKE_" + name, value); };
    terminal.SetEnvironment("ASAN_OPTIONS", Sanitizers);
    setHand("FOLDER", home);
    setHand("PROGRAMS", std::filesystem::path(PROGRAM_FILE).parent_path());
    setHand("PORT", std::to_string(broker.Port()));
    setHand("LAST", std::to_string(options.steps));
    setHand("COMMANDS", options.commands);
    auto page = terminal.GetFolder() + "/Panes.qop";
    setHand("PAGE", page);
    int first = step;
    std::optional<int> code = 0;
    for (bool isDone = false; code == 0 && !isDone;) {
        setHand("SEED", std::to_string(options.seed % 2000 * 1'000'000 + step));
        setHand("FIRST", std::to_string(step));
        std::ofstream(page) << MakePage(options.panes);
        terminal.Start({ page });
        while (!(code = terminal.WaitForEnd(1s))) { }
        auto journal = ReadLines(ReadFile(home + "/journal"));
        step = journal.empty() ? step + 1 : std::atoi(journal.back().c_str());
        isDone = step > options.steps;
    }

    auto log = terminal.ReadLog();
    int findings = code == 0 ? 0 : 1;
    for (auto& line : ReadLines(log)) {
        if (IsFinding(line)) {
            std::cout << "  " << line << "\n";
            ++findings;
        }
    }
    findings += CountDoubledOrders(broker);
    std::cout << "seed " << options.seed << ", steps " << first << " to " << step << ": ended with " << *code
              << std::endl;
    std::filesystem::create_directories(options.logs);
    auto name = options.logs / (std::to_string(options.seed) + "-" + std::to_string(first));
    std::ofstream(name.string() + ".log") << log;
    std::ofstream(name.string() + ".steps") << ReadFile(home + "/journal");
    return findings;
}

}

int main(int count, char** arguments)
{
    Options options;
    for (int i = 1; i + 1 < count; i += 2) {
        if (std::strcmp(arguments[i], "--seed") == 0)
            options.seed = std::atoi(arguments[i + 1]);
        else if (std::strcmp(arguments[i], "--steps") == 0)
            options.steps = std::atoi(arguments[i + 1]);
        else if (std::strcmp(arguments[i], "--market") == 0)
            options.market = arguments[i + 1];
        else if (std::strcmp(arguments[i], "--panes") == 0)
            options.panes = ReadModes(arguments[i + 1]);
        else if (std::strcmp(arguments[i], "--commands") == 0)
            options.commands = arguments[i + 1];
        else if (std::strcmp(arguments[i], "--logs") == 0)
            options.logs = arguments[i + 1];
    }
    int findings = 0;
    for (int step = 0; step < options.steps;)
        findings += Shake(options, step);
    std::cout << findings << " findings in " << options.steps << " steps" << std::endl;
    return findings > 0;
}
