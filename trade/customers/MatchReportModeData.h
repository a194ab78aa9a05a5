/*
 * Holds what a fill-report pane shows and how: the followed accounts come from one base, the fonts
 * from the other, and the view, title and speed are its own.
 */
#pragma once

#include "pages/settings/ModeData.h"
#include "trade/customers/FollowedAccounts.h"

// The settings of a fill-report pane.
class CMatchReportModeData : public CModeData, public FollowedAccounts {
public:
    DECLARE_DYNCREATE(CMatchReportModeData)

    enum Type { Table = 0, Ticker = 1 };

    CMatchReportModeData() { m_mode = ModeMatchReport; }

    void Normalize() override;
    // The cast is unchecked, so the argument has to be a CMatchReportModeData.
    void CopyFrom(const CModeData& sameClass) override { *this = static_cast<const CMatchReportModeData&>(sameClass); }
    int Load(IAttrSet* set, int version) override;
    int Save(IAttrSet* set, int version) override;

    int ShowType = Table;
    int ShowTitle = 1; // above the table
    int Speed = 2; // as CMarqueeData::LevelOfStored
};
