#pragma once

#include <memory>

namespace market {
class SymbolTable;
}

// The table of symbols for a worker that reads a copy of a key: the service replaces its own at any time.
class WorkerSymbols {
public:
    WorkerSymbols(); // on the UI thread
    void UseHere() const; // for the calling thread, which ends before this object
private:
    std::shared_ptr<const market::SymbolTable> m_symbols;
};
