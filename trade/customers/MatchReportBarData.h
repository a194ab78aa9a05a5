#pragma once

#include "pages/settings/ModeData.h"
#include "trade/customers/FollowedAccounts.h"

class CRegConfig;

// What the fill-report bar of a main frame shows.
class CMatchReportBarData : public CModeData, public FollowedAccounts {
public:
    static constexpr int FewestRows = 3, MostRows = 10;

    CMatchReportBarData() { m_mode = ModeMatchReport; }

    void Normalize() override;

    // The accounts of the registry are those of whoever used the machine last, and give way to the user's file.
    void LoadRegistry(const CRegConfig& config);
    void SaveRegistry(CRegConfig& config) const;
    bool LoadAccountsXml(const CString& path);
    bool SaveAccountsXml(const CString& path) const;

    int Rows = FewestRows;
};
