/*
 * Two dialogs over a CQOCloud that they hold by reference, so it must outlive them. One shows the
 * sync switches and the last outcome, and on OK saves the switches before it starts a sync. The
 * other lists the kept copies, shows what the chosen one contains and restores it. A row's index
 * is also the index of its name in m_names.
 */
#include "libs/cloud/CloudDialogs.h"

#include "libs/program/Common.h"
#include "platform/ctl/listbox.h"

IMPLEMENT_DYNAMIC(CloudSettingsDlg, CDialog)
IMPLEMENT_DYNAMIC(CloudHistoryDlg, CDialog)

BEGIN_MESSAGE_MAP(CloudHistoryDlg, CDialog)
ON_CONTROL(LBN_SELCHANGE, CopiesList, ShowLists)
END_MESSAGE_MAP()

namespace {

constexpr UINT SettingsTemplate = 25540, CloudHistoryTemplate = 25541;
enum Control : int { SyncCheck = 1101, StateText = 1102, AlertsCheck = 1103 };
// The numbers run on from 61610, so LastText is 61611 and NotRestoredText 61614; a name put in
// between would shift those after it.
enum : UINT { NeverText = 61610, LastText, FailedText, NoCopyText, NotRestoredText };

}

CloudSettingsDlg::CloudSettingsDlg(CQOCloud& cloud, CWnd* parent)
    : CDialog(SettingsTemplate, parent)
    , m_cloud(cloud)
{
}

BOOL CloudSettingsDlg::OnInitDialog()
{
    CDialog::OnInitDialog();
    auto& setting = m_cloud.GetISyncSetting();
    CheckDlgButton(SyncCheck, setting.areListsSynced);
    CheckDlgButton(AlertsCheck, setting.areAlertsSynced);
    CString state = setting.lastSync.IsEmpty() ? GetString(NeverText) : GetString(LastText) + setting.lastSync;
    if (setting.hasLastSyncFailed)
        state += "\n" + GetString(FailedText);
    SetDlgItemText(StateText, state);
    return TRUE;
}

void CloudSettingsDlg::OnOK()
{
    m_cloud.SetIsSyncUserList(IsDlgButtonChecked(SyncCheck) != 0);
    m_cloud.SetIsSyncAlerts(IsDlgButtonChecked(AlertsCheck) != 0);
    m_cloud.SetFirstLogin(false); // which would switch it on again
    m_cloud.Save();
    if (m_cloud.GetISyncSetting().areListsSynced)
        m_cloud.DoSync(CloudSymbolLists);
    if (m_cloud.GetISyncSetting().areAlertsSynced)
        m_cloud.DoSync(CloudAlerts);
    CDialog::OnOK();
}

CloudHistoryDlg::CloudHistoryDlg(CQOCloud& cloud, CWnd* parent)
    : CDialog(CloudHistoryTemplate, parent)
    , m_cloud(cloud)
{
}

BOOL CloudHistoryDlg::OnInitDialog()
{
    CDialog::OnInitDialog();
    m_names = m_cloud.ListHistory();
    auto* list = static_cast<CListBox*>(GetDlgItem(CopiesList));
    // This sample gives "2026/01/05 10:00:00". The last two digits aren't shown, so copies of the
    // same second look alike and differ just by row, which is why the list box must keep the order
    // of adding.
    for (auto& name : m_names) { // "20260105-100000-00.xml"
        auto part = [&](int first, int length) { return name.Mid(first, length); };
        list->AddString(part(0, 4) + "/" + part(4, 2) + "/" + part(6, 2) + " " + part(9, 2) + ":" + part(11, 2) + ":"
            + part(13, 2));
    }
    list->SetCurSel(m_names.empty() ? -1 : 0);
    // SetCurSel sends no LBN_SELCHANGE, so the first contents are filled in by hand.
    ShowLists();
    return TRUE;
}

CString CloudHistoryDlg::GetChosen() const
{
    int row = static_cast<CListBox*>(GetDlgItem(CopiesList))->GetCurSel();
    // GetCurSel gives -1 when no row is chosen.
    return row < 0 || row >= std::ssize(m_names) ? CString() : m_names[row];
}

void CloudHistoryDlg::ShowLists()
{
    auto* contents = static_cast<CListBox*>(GetDlgItem(ContentsList));
    contents->ResetContent();
    auto lists = GetChosen().IsEmpty() ? std::nullopt : m_cloud.ReadHistory(GetChosen());
    for (auto& list : lists.value_or(NamedLists()))
        contents->AddString(CString(FormatText("%s (%d)", list.name, static_cast<int>(list.entries.size()))));
    if (m_names.empty())
        contents->AddString(GetString(NoCopyText));
    // Without a choice there are no lists either, so OK stays disabled.
    GetDlgItem(IDOK)->EnableWindow(lists && !lists->empty());
}

void CloudHistoryDlg::OnOK()
{
    // After a failure the dialog stays open, and another copy can be chosen.
    if (m_cloud.Restore(GetChosen()))
        CDialog::OnOK();
    else
        qoShowMessageStr(this, GetString(NotRestoredText), MB_OK | MB_ICONEXCLAMATION);
}
