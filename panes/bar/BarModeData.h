#pragma once

#include "pages/settings/ModeData.h"

// The settings of a pane of market lights.
class CBarModeData : public CModeData {
public:
    DECLARE_DYNCREATE(CBarModeData)

    CBarModeData() { m_mode = ModeBar; }

    void Normalize() override;
    void CopyFrom(const CModeData& sameClass) override { *this = dynamic_cast<const CBarModeData&>(sameClass); }
    int Load(IAttrSet* set, int version) override;
    int Save(IAttrSet* set, int version) override;

    std::vector<int> GetShownLights() const; // in their order
    void ToggleLight(int code); // one always stays shown

    int ShowTitle = 1;
    std::vector<int> BarID { DefaultLight }; // the chosen lights, in their order
    std::vector<int> Select { DefaultLight }; // those that are shown

private:
    static constexpr int DefaultLight = 3;
};
