#pragma once

#include "platform/text/string.h"

#include <vector>

// Fees as the broker states them: entries "key=rate,minimum" joined with ";". The key is deal kind and side ("0B"), or
// how the codes begin ("00*"); "*" stands for all others.
class CFeeSpec {
public:
    // Non-zero when it could be read; else fees are 0.
    int Setup(const char* specification, const char* name);
    double Calculate(double amount, int dealKind, char side, const char* symbol = "") const;

private:
    struct Entry {
        CString key;
        double rate;
        double minimum;
    };
    std::vector<Entry> m_entries;
};
