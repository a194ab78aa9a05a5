#pragma once

#include "trade/reports/Report.h"

#include <map>

// Today's fills of an account: one by one, or summed up for each order. However often a fill is told, it counts once.
class FillReport : public Report {
public:
    ReportKind GetKind() const override { return ReportKind::Fills; }
    bool Take(ITSResult& result, bool isWhole) override;
    void Take(std::deque<GXP_MATCH_RECORD> records, bool isWhole);
    void Reset(const CString& tsid, const AccInfo& account) override;

    bool IsSummary() const { return m_isSummary; }
    void SetSummary(bool isSummary);

private:
    using Group = std::map<CString, GXP_MATCH_RECORD>; // by the fills' keys

    void PutGroup(const CString& key, const Group& fills);
    void PutAll();

    std::map<CString, Group> m_groups;
    bool m_isSummary = false;
};
