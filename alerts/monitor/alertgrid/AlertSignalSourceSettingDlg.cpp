/*
 * Shows the items of m_items as a check list and writes the ticks back to them on OK. SetItems has
 * to come before the dialog opens, since the list is filled just once, in OnInitDialog. List rows
 * and items are matched by index alone, so both loops must run in the same order.
 */
#include "alerts/monitor/alertgrid/AlertSignalSourceSettingDlg.h"

namespace {

constexpr UINT SourceTemplate = 26080;
constexpr int SourceList = 1225;

}

CAlertSignalSourceSettingDlg::CAlertSignalSourceSettingDlg(CWnd* parent)
    : CDialog(SourceTemplate, parent)
{
}

BOOL CAlertSignalSourceSettingDlg::OnInitDialog()
{
    CDialog::OnInitDialog();
    m_list.SubclassDlgItem(SourceList, this);
    m_list.ResetContent();
    for (int index = 0; auto& item : m_items) {
        m_list.AddString(item.name);
        if (item.state == Disabled)
            m_list.Enable(index, FALSE);
        else
            m_list.SetCheck(index, item.state);
        ++index;
    }
    return TRUE;
}

void CAlertSignalSourceSettingDlg::OnOK()
{
    auto isAnyChecked = false;
    for (int index = 0; auto& item : m_items) {
        if (item.state != Disabled)
            item.state = m_list.GetCheck(index) ? Checked : Unchecked;
        isAnyChecked |= item.state == Checked;
        ++index;
    }
    // With nothing ticked the base class is not called, so the dialog stays open and the handler
    // can tell the user why.
    if (isAnyChecked)
        CDialog::OnOK();
    else if (m_onNoSelection)
        m_onNoSelection();
}

std::vector<CAlertSignalSourceSettingDlg::Item> CAlertSignalSourceSettingDlg::GetResult() const
{
    auto result = m_items;
    std::erase_if(result, [](auto& item) { return item.state == Disabled; });
    return result;
}
