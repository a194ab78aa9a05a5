#pragma once

#include "pages/settings/ModeData.h"

class CRegConfig;

// Where the splitters of a report window stand, as parts of its size; 0: never moved.
struct PaneRatios {
    double vertical = 0, horizontal = 0;

    static PaneRatios Parse(const CString& text);
    CString ToString() const { return FormatText("%f,%f", vertical, horizontal); }
};

// What the docked and the floating report window of a main frame share.
class CTradeReportModeData : public CModeData {
public:
    DECLARE_DYNCREATE(CTradeReportModeData)

    enum Layout { Combined = 0, Vertical = 1, Horizontal = 2 };

    Layout GetLayout() const { return m_layout; }
    void SetLayout(int layout); // ignores any other number
    // For a window in the dock, which begins so in each frame and for each user, until it is told of another side.
    void BeginDocked();

    bool LoadSetting(const CRegConfig* config);
    bool SaveSetting(CRegConfig* config) const;
    void CopyFrom(const CModeData& other) override { *this = static_cast<const CTradeReportModeData&>(other); }

    PaneRatios ratios;

private:
    Layout m_layout = Combined;
    bool m_isDocked = false;
};
