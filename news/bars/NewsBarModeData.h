#pragma once

#include "news/pane/NewsModeData.h"

class CRegConfig;

// What the news bar of a main frame shows. Of the settings of news panes it has source, filters and font.
class CNewsBarModeData : public CNewsModeData {
public:
    DECLARE_DYNCREATE(CNewsBarModeData)

    static constexpr int FewestRows = 3, MostRows = 10;

    void Normalize() override;
    void CopyFrom(const CModeData& sameClass) override { *this = static_cast<const CNewsBarModeData&>(sameClass); }

    void LoadFromConfig(const CRegConfig& config);
    void SaveToConfig(CRegConfig& config) const;

    int Rows = FewestRows;
};
