#include "platform/testing/webprocesses.h"

#include <algorithm>
#include <csignal>
#include <filesystem>
#include <fstream>
#include <string>
#include <vector>

namespace {

int ParentOf(int process)
{
    std::ifstream status("/proc/" + std::to_string(process) + "/status");
    for (std::string word; status >> word;) {
        if (word == "PPid:" && status >> process)
            return process;
    }
    return 0;
}

bool IsOffspring(int process, int ancestor)
{
    auto parent = ParentOf(process);
    return parent == ancestor || (parent > 0 && IsOffspring(parent, ancestor));
}

// How many processes stand between a program and its pages depends on the engine's sandbox.
void KillOffspring(int program, std::ptrdiff_t fewestThreads)
{
    std::vector<int> found; // before the first ends and leaves its own to another parent
    for (auto& entry : std::filesystem::directory_iterator("/proc")) {
        int process = std::atoi(entry.path().filename().c_str());
        std::error_code hasEnded;
        std::filesystem::directory_iterator threads(entry.path() / "task", hasEnded);
        if (process > 0 && !hasEnded && std::distance(begin(threads), end(threads)) >= fewestThreads
            && IsOffspring(process, program))
            found.push_back(process);
    }
    for (int process : found)
        kill(process, SIGKILL);
}

}

void KillWebPages(int program)
{
    KillOffspring(program, 2); // what only starts them has a single thread
}

void KillWebEngine(int program)
{
    KillOffspring(program, 1);
}
