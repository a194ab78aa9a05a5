/*
 * Runs the settings sheet of the fill-report bar, with a combo box for the number of rows on its
 * one page. LoadControls fills the box and WriteModeData reads it back.
 */
#include "trade/customers/settings/MatchReportBarDlg.h"

CMatchReportBarDlg::CMatchReportBarDlg(CWnd* parent, const CMatchReportBarData& settings)
    : CModePropertySheet("CMatchReportBarDlg", parent, ModeMatchReport)
    , m_settings(settings)
{
    ShowDefaultButtons(FALSE);
    AddPage(&m_page);
}

CMatchReportBarDlg::CBarPage::CBarPage()
    : CModePropertyPage(341, ModeMatchReport)
{
}

void CMatchReportBarDlg::CBarPage::DoDataExchange(CDataExchange* exchange)
{
    constexpr int RowsBox = 1275;
    CModePropertyPage::DoDataExchange(exchange);
    DDX_Control(exchange, RowsBox, m_rows);
}

void CMatchReportBarDlg::CBarPage::LoadControls()
{
    // Emptied first, so that loading again doesn't list the numbers twice.
    m_rows.ResetContent();
    for (int rows = CMatchReportBarData::FewestRows; rows <= CMatchReportBarData::MostRows; ++rows)
        m_rows.AddString(FormatText("%d", rows).c_str());
    // Index 0 stands for FewestRows. This holds as long as the box keeps the order of adding;
    // sorted as text, 10 would come before 2.
    m_rows.SetCurSel(dynamic_cast<CMatchReportBarData&>(*GetSettings()).Rows - CMatchReportBarData::FewestRows);
    CModePropertyPage::LoadControls();
}

void CMatchReportBarDlg::CBarPage::WriteModeData(CModeData& settings)
{
    CModePropertyPage::WriteModeData(settings);
    dynamic_cast<CMatchReportBarData&>(settings).Rows = m_rows.GetCurSel() + CMatchReportBarData::FewestRows;
}
