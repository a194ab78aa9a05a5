#pragma once

#include "ui/ZuvaroTabCtrl.h"

// The tabs below the bars: what they compare.
class CSectorTab : public CZuvaroTabCtrl {
public:
    DECLARE_DYNAMIC(CSectorTab)

    void FillTabs(bool isNational); // indexes of whole markets have no turnover to compare
    void SelectKind(int kind);
    int GetKind() const { return GetCurSel() + 1; }
};
