#pragma once

#include "pages/settings/ModeData.h"

#include <optional>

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

    Layout GetLayout() const { return m_chosen.value_or(m_usual); }
    void SetLayout(int layout); // ignores any other number
    void BeginDocked() { m_usual = Horizontal; } // in the dock, for a user who has chosen none

    bool LoadSetting(const CRegConfig* config);
    bool SaveSetting(CRegConfig* config) const;
    void CopyFrom(const CModeData& other) override { *this = static_cast<const CTradeReportModeData&>(other); }

    PaneRatios ratios;

private:
    std::optional<Layout> m_chosen;
    Layout m_usual = Combined;
};
