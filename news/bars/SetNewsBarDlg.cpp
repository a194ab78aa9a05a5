#include "news/bars/SetNewsBarDlg.h"

CSetNewsBarDlg::CSetNewsBarDlg(CWnd* parent, const CNewsBarModeData& settings)
    : CModePropertySheet("CSetNewsBarDlg", parent, ModeNews)
    , m_settings(settings)
{
    ShowDefaultButtons(FALSE);
    AddPage(&m_general);
    AddPage(&m_filters);
}

void CSetNewsBarDlg::CRowsGroup::Exchange(CDataExchange* exchange)
{
    constexpr int RowsBox = 1279;
    DDX_Control(exchange, RowsBox, m_rows);
}

void CSetNewsBarDlg::CRowsGroup::Show(CModeData& settings)
{
    m_rows.ResetContent();
    for (int rows = CNewsBarModeData::FewestRows; rows <= CNewsBarModeData::MostRows; ++rows)
        m_rows.AddString(FormatText("%d", rows).c_str());
    m_rows.SetCurSel(dynamic_cast<CNewsBarModeData&>(settings).Rows - CNewsBarModeData::FewestRows);
}

void CSetNewsBarDlg::CRowsGroup::Write(CModeData& settings)
{
    dynamic_cast<CNewsBarModeData&>(settings).Rows = m_rows.GetCurSel() + CNewsBarModeData::FewestRows;
}
