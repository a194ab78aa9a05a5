/*
 * Puts the settings of a fill-report pane on a sheet of two pages. Each page is a dialog number
 * and one control group, which is built together with its page. The sheet holds both pages and the
 * working copy of the settings as members.
 */
#pragma once

#include "pages/settings/ModePropertySheet.h"
#include "trade/customers/settings/CustomerGroup.h"
#include "trade/customers/settings/FillGroups.h"

class CModePP_MatchReport_1 : public CModePropertyPage {
public:
    CModePP_MatchReport_1()
        : CModePropertyPage(329, ModeMatchReport)
    {
    }

private:
    CFillLookGroup m_look { *this };
};

class CModePP_MatchReport_2 : public CModePropertyPage {
public:
    CModePP_MatchReport_2()
        : CModePropertyPage(331, ModeMatchReport)
    {
    }

private:
    CCustomerGroup m_customers { *this };
};

// The settings sheet of a fill-report pane.
class CModePS_MatchReport : public CModePropertySheet {
public:
    explicit CModePS_MatchReport(CWnd* parent)
        : CModePropertySheet("CModePS_MatchReport", parent, ModeMatchReport)
    {
        // The order of adding gives the page numbers: the look is page 0 and the customers are
        // page 1, which is the number for SetActivePage.
        AddPage(&m_look);
        AddPage(&m_customers);
    }

    CMatchReportModeData& GetWorkingCopy() override { return m_settings; }

private:
    CMatchReportModeData m_settings;
    CModePP_MatchReport_1 m_look;
    CModePP_MatchReport_2 m_customers;
};
