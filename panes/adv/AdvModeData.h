#pragma once

#include "pages/settings/ModeData.h"

// The settings of a pane of leading indicators.
class CAdvModeData : public CModeData {
public:
    DECLARE_DYNCREATE(CAdvModeData)

    enum { LatestMinute = 1, SinceOpen = 2 }; // Type; the second shows both

    CAdvModeData() { m_mode = ModeAdv; }

    void Normalize() override;
    void CopyFrom(const CModeData& sameClass) override { *this = dynamic_cast<const CAdvModeData&>(sameClass); }
    int Load(IAttrSet* set, int version) override;
    int Save(IAttrSet* set, int version) override;

    int ShowTitle = 1;
    int AdvID = 1; // a LeadingIndicator
    int Type = SinceOpen;
    int Overlap = 0; // the volume stands behind the line
    int LineWidth = 2;
};
