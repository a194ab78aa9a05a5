/*
 * Fills a list with the indicators offered for the symbol's type and hands back the chosen id and
 * the on/off state. The list's lines and m_offered run in step, so a line number indexes the ids;
 * sorting the list would break that. CDialog::OnInitDialog has to run first, because it attaches
 * m_list.
 */
#include "panes/tick/chart/IndicatorDlg.h"

#include "panes/tick/chart/IndicatorCatalog.h"
#include "platform/dlg/ddx.h"

namespace {

constexpr UINT IndicatorDialogId = 352;

}

BEGIN_MESSAGE_MAP(CIndicatorDlg, CDialog)
ON_BN_CLICKED(DrawBox, OnDrawClicked)
ON_CONTROL(LBN_DBLCLK, List, OnListDoubleClicked)
END_MESSAGE_MAP()

CIndicatorDlg::CIndicatorDlg(int drawIndicator, int symbolType, int subType, int indicatorId, CWnd* parent)
    : CDialog(IndicatorDialogId, parent)
    , m_drawIndicator(drawIndicator != 0)
    , m_indicatorId(indicatorId)
    , m_offered(GetOfferedIndicators(symbolType, subType))
{
}

void CIndicatorDlg::DoDataExchange(CDataExchange* exchange)
{
    DDX_Control(exchange, List, m_list);
    DDX_Check(exchange, DrawBox, m_drawIndicator);
}

BOOL CIndicatorDlg::OnInitDialog()
{
    CDialog::OnInitDialog();
    for (int id : m_offered) {
        int line = m_list.AddString(FindIntradayIndicator(id)->GetName());
        if (m_indicatorId == 0 ? line == 0 : id == m_indicatorId && m_drawIndicator)
            m_list.SetCurSel(line);
    }
    m_list.EnableWindow(m_drawIndicator);
    return TRUE;
}

void CIndicatorDlg::OnDrawClicked()
{
    m_list.SetCurSel(-1);
    m_list.EnableWindow(IsDlgButtonChecked(DrawBox) != 0);
}

void CIndicatorDlg::OnListDoubleClicked()
{
    if (m_list.GetCurSel() >= 0)
        OnOK();
}

void CIndicatorDlg::OnOK()
{
    // A click on the box clears the selection, so without a chosen line a nonzero id is kept,
    // while an id of 0 becomes the first offered one.
    if (m_offered.empty())
        m_indicatorId = 0;
    else if (m_list.GetCurSel() >= 0 || m_indicatorId == 0)
        m_indicatorId = m_offered[std::max(0, m_list.GetCurSel())];
    CDialog::OnOK();
}
