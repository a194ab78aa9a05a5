#pragma once

#include "alerts/monitor/settings/MonitorGroups.h"
#include "pages/settings/ModePropertySheet.h"

class CModePP_TS_1 : public CModePropertyPage {
public:
    CModePP_TS_1()
        : CModePropertyPage(309, ModeMonitor)
    {
    }

private:
    CMonitorContentGroup m_content { *this, { .lockSymbol = 1198, .header = 1200, .upDownSigns = 1201 } };
    CFontAndTitleGroup<RIRModeData> m_look { *this, { .size = 1277, .textFace = 1275, .digitFace = 1279 }, 1199 };
};

class CModePP_TS_2 : public CMonitorColumnsPage<CModePropertyPage> {
public:
    CModePP_TS_2()
        : CMonitorColumnsPage(310, ModeMonitor)
    {
    }
};

// The settings sheet of a real-time monitor.
class CModePS_TS : public CModePropertySheet {
public:
    explicit CModePS_TS(CWnd* parent)
        : CModePropertySheet("D1BFAC37-51B6-4d57-A79A-69FC5EF07F99", parent, ModeMonitor)
    {
        AddPage(&m_general);
        AddPage(&m_columns);
    }

    RIRModeData& GetWorkingCopy() override { return m_settings; }

private:
    // What the user looks for at the moment is no default.
    void TidyTemplate(CModeData& defaults) override { dynamic_cast<RIRModeData&>(defaults).FilterText.Empty(); }
    // The widths of the defaults are those of other columns.
    void TidyRestored(CModeData&) override { m_settings.ColumnWidth.clear(); }

    RIRModeData m_settings;
    CModePP_TS_1 m_general;
    CModePP_TS_2 m_columns;
};
