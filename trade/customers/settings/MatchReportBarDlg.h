/*
 * Declares the one-page settings sheet of the fill-report bar. The sheet copies the settings it is
 * given and hands out that copy to work on, so the caller's object isn't touched by the page.
 */
#pragma once

#include "pages/settings/ModePropertySheet.h"
#include "trade/customers/MatchReportBarData.h"
#include "trade/customers/settings/CustomerGroup.h"
#include "trade/customers/settings/FillGroups.h"

// How many reports the fill-report bar shows, and of which customers.
class CMatchReportBarDlg : public CModePropertySheet {
public:
    CMatchReportBarDlg(CWnd* parent, const CMatchReportBarData& settings);

    // The narrower return type spares callers of this class a cast.
    CMatchReportBarData& GetWorkingCopy() override { return m_settings; }

private:
    class CBarPage : public CModePropertyPage {
    public:
        CBarPage();

        void LoadControls() override;
        void WriteModeData(CModeData& settings) override;

    private:
        void DoDataExchange(CDataExchange* exchange) override;

        CComboBox m_rows;
        CFillTypeGroup m_types { *this, { .securities = 1198, .futures = 1199 } };
        CCustomerGroup m_customers { *this };
        CFontGroup m_font { *this, { .size = 1276, .textFace = 1277, .digitFace = 1278 } };
    };

    // Declared before the page, so it is built earlier and destroyed later than m_page.
    CMatchReportBarData m_settings;
    CBarPage m_page;
};
