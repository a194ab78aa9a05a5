#pragma once

#include "panes/adv/LeadingIndicator.h"

// The newest samples of all indicators, of the running minute. The service keeps only the last one, so the panes of the
// program collect them together; a pane that changes its indicator sees the whole minute of that one, too.
class LeadingSamples {
public:
    static constexpr const char* Symbol = "TSEADV.TW";

    static LeadingSamples& Shared();

    struct Sample {
        int time = 0;
        std::array<LeadingRecord, LeadingIndicator::OfferedCount> records;
    };

    void Read(CStockKey& key); // the newest sample; one of the same second replaces the last
    void Add(const Sample& sample); // after a gap or on another day it is the only one
    void Clear() { m_samples.clear(); }
    std::vector<LeadingRecord> Get(int indicator) const;

private:
    std::vector<Sample> m_samples;
};
