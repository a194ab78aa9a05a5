/*
 * Collects a sample of the offered indicators at a time and keeps those of the running minute in
 * one shared list. Read takes the newest from the key and passes it to Add, which drops what no
 * longer belongs before it appends; Get then picks one indicator's record out of each sample.
 */
#include "panes/adv/LeadingSamples.h"

LeadingSamples& LeadingSamples::Shared()
{
    static LeadingSamples samples;
    return samples;
}

void LeadingSamples::Read(CStockKey& key)
{
    Sample sample;
    for (int id = 1; id <= LeadingIndicator::OfferedCount; ++id)
        sample.records[id - 1] = LeadingIndicator::Get(id).ReadSample(key);
    sample.time = sample.records.front().time;
    if (sample.time > 0)
        Add(sample);
    else
        Clear(); // a new day has none yet
}

void LeadingSamples::Add(const Sample& sample)
{
    constexpr int Minute = 60, LongestGap = 30;
    if (!m_samples.empty()) {
        auto passed = sample.time - m_samples.back().time;
        if (passed == 0)
            m_samples.pop_back();
        else if (passed < 0 || passed > LongestGap)
            m_samples.clear();
    }
    // At 9:01:02, second 32462 of the day, whatever lies before 32460 goes.
    std::erase_if(m_samples, [&](auto& old) { return old.time < sample.time / Minute * Minute; });
    m_samples.push_back(sample);
}

std::vector<LeadingRecord> LeadingSamples::Get(int indicator) const
{
    std::vector<LeadingRecord> records;
    if (indicator < 1 || indicator > LeadingIndicator::OfferedCount)
        return records;
    for (auto& sample : m_samples)
        records.push_back(sample.records[indicator - 1]);
    return records;
}
