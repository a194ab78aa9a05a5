/*
 * Keeps a record of chart areas for each frequency while a settings page is open, and lets the
 * controls edit one of them at a time. Show copies the records out of the settings, a saving
 * Exchange reads the controls into the record of m_shown, and Write passes the records on to be
 * stored. Changing the frequency and copying to others both go through the page's UpdateData(TRUE)
 * first, so a wrong value stops them and the shown record is current before it is used.
 */
#include "charts/kchart/settings/FrequencyGroup.h"

#include "libs/program/Common.h"
#include "platform/ctl/button.h"
#include "platform/dlg/ddx.h"

namespace {

constexpr int ApplyButton = 1101;

// With its place in the order of the menus.
void ForEachOfferedFrequency(auto visit)
{
    for (auto each = CFrequencyUtility::FreqBegin(); each != CFrequencyUtility::FreqEnd(); ++each) {
        if (!CFrequencyUtility::IsTick(*each))
            visit(*each, each.GetPosition());
    }
}

// Asks which frequencies get the values of the shown one.
class CWizardApplyMainFreq : public CDialog {
public:
    CWizardApplyMainFreq(CWnd* parent, int shown)
        : CDialog(Dialog, parent)
        , m_shown(shown)
    {
    }
    const std::vector<int>& GetChosen() const { return m_chosen; }

private:
    static constexpr UINT Dialog = 246;
    // The box of a frequency has this id plus its place, so place 2 is box 1200. The dialog's
    // boxes must follow the order of the menus.
    static constexpr int FirstBox = 1198;

    BOOL OnInitDialog() override
    {
        // All boxes start checked. That of the shown frequency stays checked but disabled, which
        // is why OnOK has to pass over it.
        ForEachOfferedFrequency([this](int frequency, int place) {
            SetDlgItemText(FirstBox + place, CFrequencyUtility::GetDlgString(frequency));
            CheckDlgButton(FirstBox + place, TRUE);
            GetDlgItem(FirstBox + place)->EnableWindow(frequency != m_shown);
        });
        return CDialog::OnInitDialog();
    }

    void OnOK() override
    {
        ForEachOfferedFrequency([this](int frequency, int place) {
            if (frequency != m_shown && IsDlgButtonChecked(FirstBox + place))
                m_chosen.push_back(frequency);
        });
        CDialog::OnOK();
    }

    int m_shown;
    std::vector<int> m_chosen;
};

}

bool CValueComboBox::Select(int value)
{
    for (int item = 0; item < GetCount(); ++item) {
        if (static_cast<int>(GetItemData(item)) == value)
            return SetCurSel(item), true;
    }
    return false;
}

void CFrequencyComboBox::Show(int frequency)
{
    if (GetCount() == 0)
        ForEachOfferedFrequency([this](int each, int) { Add(CFrequencyUtility::GetDlgString(each), each); });
    // Ticks are not in the list, so they end up at one minute. Callers must read the value back
    // instead of relying on the one they gave.
    if (!Select(frequency))
        Select(FreqMin1);
}

CFrequencyGroup::CFrequencyGroup(CModePropertyPage& page, int listId)
    : CControlGroup(page)
    , m_listId(listId)
{
}

void CFrequencyGroup::Exchange(CDataExchange* exchange)
{
    if (exchange->m_bSaveAndValidate) {
        CheckControls(exchange);
        ReadControls(m_records[m_shown]);
    } else if (!m_list.GetSafeHwnd()) {
        DDX_Control(exchange, m_listId, m_list);
        // The list's own choice doesn't touch settings.Freq, so it survives until another page
        // sets a different frequency.
        Bind(exchange);
    } else if (auto& settings = AsKChart(*m_page.GetSettings()); settings.Freq != m_paneFrequency) {
        FollowPane(settings); // another page has changed it
    }
}

void CFrequencyGroup::Show(CModeData& settings)
{
    ForEachOfferedFrequency([&](int frequency, int) { m_records[frequency] = AsKChart(settings).GetAreas(frequency); });
    FollowPane(AsKChart(settings));
}

void CFrequencyGroup::FollowPane(const CKChartModeData& settings)
{
    m_paneFrequency = settings.Freq;
    ShowFrequency(settings.Freq);
}

void CFrequencyGroup::ShowFrequency(int frequency)
{
    m_list.Show(frequency);
    m_shown = m_list.GetValue();
    ShowRecord(m_records[m_shown]);
}

void CFrequencyGroup::Write(CModeData& settings)
{
    for (auto& [frequency, record] : m_records)
        WriteRecord(record, AsKChart(settings).GetAreas(frequency));
}

void CFrequencyGroup::OnControl(int id, int notification)
{
    if (id == ApplyButton && notification == BN_CLICKED)
        return ApplyToOtherFrequencies();
    if (id != m_listId || notification != CBN_SELCHANGE || m_list.GetValue() == m_shown)
        return;
    int chosen = m_list.GetValue();
    // A saving exchange reads the controls into the record of m_shown, so m_shown must not move
    // before UpdateData has succeeded.
    m_list.Show(m_shown); // while a wrong value is told
    if (m_page.UpdateData(TRUE))
        ShowFrequency(chosen);
}

void CFrequencyGroup::ApplyToOtherFrequencies()
{
    CWizardApplyMainFreq dialog(&m_page, m_shown);
    if (!m_page.UpdateData(TRUE) || qoDoModal(&dialog) != IDOK)
        return;
    for (int frequency : dialog.GetChosen())
        CopyRecord(m_records[m_shown], m_records[frequency]);
}
