/*
 * Runs two modal dialogs that edit one sub chart's setting through the same set of rows. The base
 * class binds the rows and passes commands and keys to them. One dialog edits the parameters of
 * the present indicator, the other also changes the indicator and remembers the values entered for
 * those already visited. The setting is held by reference and written in OnOK alone, once
 * UpdateData(TRUE) has passed the checks, so a cancelled dialog leaves it as it was.
 */
#include "charts/kchart/settings/IndicatorDialogs.h"

namespace {

constexpr UINT ChoiceDialog = 343, ParametersDialog = 344;
constexpr int FirstLabel = 1151, FirstEdit = 1121, Heading = 1155, List = 1225;
// Id 1155 is the symbol's label in one dialog but the heading in the other, so the rows are told
// which label to use.
constexpr int ChoiceSymbolLabel = 1155, ParametersSymbolLabel = 1157;
constexpr UINT HeadingText = 47412, NoParametersText = 47413, AddTitle = 47435, ChangeTitle = 47436;

}

CIndicatorDlgBase::CIndicatorDlgBase(UINT dialog, CWnd* parent, int symbolLabel, CKChartSubSetting& sub)
    : CDialog(dialog, parent)
    , m_sub(sub)
    , m_rows(*this,
          { .label = FirstLabel,
              .check = 1198,
              .edit = FirstEdit,
              .arrows = 1245,
              .symbolLabel = symbolLabel,
              .symbol = 1125,
              .pick = 1104,
              .pickKey = 1156,
              .jForm = 1178,
              .chartStyle = 1188 })
{
}

void CIndicatorDlgBase::DoDataExchange(CDataExchange* exchange)
{
    if (exchange->m_bSaveAndValidate)
        m_rows.Check(exchange);
    else
        m_rows.Bind(exchange);
}

BOOL CIndicatorDlgBase::OnCommand(WPARAM wParam, LPARAM lParam)
{
    m_rows.OnControl(LOWORD(wParam), HIWORD(wParam));
    // A command may open a search, and this window can be gone when that returns. The message then
    // counts as handled and the base class isn't asked.
    return !GetSafeHwnd() || CDialog::OnCommand(wParam, lParam);
}

BOOL CIndicatorDlgBase::PreTranslateMessage(MSG* message)
{
    return m_rows.TakesKey(*message) || CDialog::PreTranslateMessage(message);
}

// ---- Parameters ---------------------------------------------------------------------------------------------------

CKChartParamDlg2::CKChartParamDlg2(CWnd* parent, CKChartSubSetting& sub)
    : CIndicatorDlgBase(ParametersDialog, parent, ParametersSymbolLabel, sub)
{
}

BOOL CKChartParamDlg2::OnInitDialog()
{
    // The base call runs UpdateData(FALSE), which binds the rows to their controls, so it must
    // come before Show.
    CDialog::OnInitDialog();
    int id = m_sub.GetIndicator();
    m_rows.Show(id, m_sub.GetParams());
    // Show has just hidden the first label because no field uses it, so it is free to carry this
    // text.
    if (!m_rows.HasParameters()) {
        SetDlgItemText(FirstLabel, GetString(NoParametersText));
        GetDlgItem(FirstLabel)->ShowWindow(SW_SHOW);
    }
    auto place = FindTAIndexPlace(id);
    if (CString title; place && GetTAIndexGroupTitle(place->group, title))
        SetWindowText(title);
    auto* spec = FindIndicatorSpec(id);
    SetDlgItemText(Heading, (spec ? GetString(spec->name) : CString()) + GetString(HeadingText));
    auto* first = GetDlgItem(FirstEdit);
    // The style is tested because the dialog itself isn't visible yet, and IsWindowVisible would
    // be false for each of its controls. FALSE tells Windows that the focus has been set here.
    if (!(first->GetStyle() & WS_VISIBLE))
        return TRUE;
    GotoDlgCtrl(first);
    return FALSE;
}

void CKChartParamDlg2::OnOK()
{
    if (!UpdateData(TRUE))
        return;
    m_sub.SetParams(m_rows.Read());
    EndDialog(IDOK);
}

// ---- Indicator and parameters -------------------------------------------------------------------------------------

BEGIN_MESSAGE_MAP(CKSubChartParamDlg, CIndicatorDlgBase)
ON_CONTROL(LBN_SELCHANGE, List, OnSelectionChanged)
ON_MESSAGE(WM_LIST_NUMBERTYPED, OnNumberTyped)
END_MESSAGE_MAP()

CKSubChartParamDlg::CKSubChartParamDlg(CWnd* parent, CKChartSubSetting& sub, int frequency, bool isNew)
    : CIndicatorDlgBase(ChoiceDialog, parent, ChoiceSymbolLabel, sub)
    , m_frequency(frequency)
    , m_isNew(isNew)
    , m_seen { { sub.GetIndicator(), sub.GetParams() } }
{
}

void CKSubChartParamDlg::DoDataExchange(CDataExchange* exchange)
{
    DDX_Control(exchange, List, m_list);
    CIndicatorDlgBase::DoDataExchange(exchange);
}

BOOL CKSubChartParamDlg::OnInitDialog()
{
    CDialog::OnInitDialog();
    SetWindowText(GetString(m_isNew ? AddTitle : ChangeTitle));
    int current = 0;
    for (int group : TAIndexGroups) {
        for (auto& entry : GetTAIndexEntries(group)) {
            int item = m_list.AddNumbered(entry.name);
            m_list.SetItemData(item, entry.id);
            if (entry.id == m_sub.GetIndicator())
                current = item;
        }
    }
    m_list.SetCurSel(current);
    // SetCurSel sends no LBN_SELCHANGE, so the first rows must be shown by hand.
    OnSelectionChanged();
    return TRUE;
}

void CKSubChartParamDlg::OnSelectionChanged()
{
    int item = m_list.GetCurSel(), chosen = item == LB_ERR ? 0 : static_cast<int>(m_list.GetItemData(item));
    if (chosen == m_indicator)
        return;
    // Values are kept unchecked when the user moves on, so a wrong one is told only if its
    // indicator is chosen at OK. An indicator not seen before starts with the defaults for the
    // frequency.
    m_seen[m_indicator] = m_rows.Read();
    m_indicator = chosen;
    m_rows.Show(chosen, m_seen.contains(chosen) ? m_seen[chosen] : MakeSubSetting(m_frequency, chosen).GetParams());
}

LRESULT CKSubChartParamDlg::OnNumberTyped(WPARAM, LPARAM)
{
    OnSelectionChanged();
    return 0;
}

void CKSubChartParamDlg::OnOK()
{
    OnSelectionChanged(); // the list's notice may still be on its way
    if (!m_indicator)
        return GotoDlgCtrl(&m_list);
    if (!UpdateData(TRUE))
        return;
    m_sub.SetIndicator(m_indicator);
    m_sub.SetParams(m_rows.Read());
    EndDialog(IDOK);
}
