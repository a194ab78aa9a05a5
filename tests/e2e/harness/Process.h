#pragma once

#include <chrono>
#include <map>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

using Environment = std::map<std::string, std::string>; // beside what this process has

// No step takes this long, even on a machine that is busy with other tests. E2E_PATIENCE sets other seconds, for a
// program that the thread sanitizer slows down.
extern const std::chrono::seconds Patience;

// A program that a test started. It ends with this object at the latest, and with the test when that crashes.
class Process {
public:
    // Its socket is file 3 for the program; what it prints goes to the end of the log.
    Process(const std::vector<std::string>& command, const Environment& environment, const std::string& log);
    ~Process();
    Process(const Process&) = delete;
    Process& operator=(const Process&) = delete;

    static constexpr int SocketOfProgram = 3;
    void Send(std::string_view bytes) const;
    // What came until the text ended so; nothing when the program ended or took too long.
    std::optional<std::string> ReceiveUntil(bool (*isWhole)(const std::string&)) const;

    void Signal(int number) const;
    int GetId() const { return m_id; }
    // 128 plus the signal that ended it; nothing while it runs.
    std::optional<int> WaitForEnd(std::chrono::milliseconds longest = Patience);

private:
    int m_id = -1;
    int m_socket = -1;
    std::optional<int> m_exitCode;
};
