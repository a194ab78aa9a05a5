/*
 * Lets the user pick one value from a numbered list. A Make function fills the data with a title,
 * the items and the present value, and the dialog marks that value. The dialog holds the data by
 * reference, so the data must outlive it. The settings are only read here; the new value has to be
 * taken from the data.
 */
#include "charts/kchart/settings/KChartParamDlg.h"

#include "charts/kchart/KChartModeData.h"
#include "platform/dlg/ddx.h"

namespace {

constexpr UINT Dialog = 342, FrequencyTitle = 47364, TypeTitle = 47365, FirstTypeName = 47370;
constexpr int KChartParamList = 1225, ListFrame = 1151;

// By pixels upwards.
void MoveEdges(CWnd& window, int top, int bottom)
{
    CRect place;
    window.GetWindowRect(place);
    // Child windows are moved in their parent's client coordinates, others in screen coordinates.
    if (window.GetStyle() & WS_CHILD)
        window.GetParent()->ScreenToClient(place);
    window.MoveWindow(CRect(place.left, place.top - top, place.right, place.bottom - bottom));
}

}

CKChartParamData MakeFreqParamData(const CKChartModeData& settings)
{
    CKChartParamData data { .title = FrequencyTitle, .value = settings.Freq };
    for (auto each = CFrequencyUtility::FreqBegin(); each != CFrequencyUtility::FreqEnd(); ++each)
        data.items.push_back({ *each, CFrequencyUtility::GetDlgString(*each) });
    return data;
}

CKChartParamData MakeTypeParamData(const CKChartModeData& settings)
{
    CKChartParamData data { .title = TypeTitle, .value = settings.GetAreas().GetChosenType() };
    // The names have consecutive ids in the order of OfferedChartTypes: 47370 for the first, 47371
    // for the second.
    for (UINT name = FirstTypeName; int type : OfferedChartTypes)
        data.items.push_back({ type, GetString(name++) });
    return data;
}

CKChartParamDlg::CKChartParamDlg(CWnd* parent, CKChartParamData& data)
    : CDialog(Dialog, parent)
    , m_data(data)
{
}

void CKChartParamDlg::DoDataExchange(CDataExchange* exchange)
{
    DDX_Control(exchange, KChartParamList, m_list);
}

BOOL CKChartParamDlg::OnInitDialog()
{
    CDialog::OnInitDialog();
    SetWindowText(GetString(m_data.title));
    for (auto& item : m_data.items) {
        int index = m_list.AddNumbered(item.name);
        if (item.value == m_data.value)
            m_list.SetCurSel(index);
    }
    ShrinkToItems();
    return TRUE;
}

void CKChartParamDlg::ShrinkToItems()
{
    constexpr int MostEmptyRows = 3;
    CRect list;
    m_list.GetWindowRect(list);
    int row = m_list.GetItemHeight(0), empty = list.Height() - m_list.GetCount() * row;
    if (empty <= MostEmptyRows * row)
        return;
    // One empty row stays: with rows of 16 pixels and 5 of them empty, 80 exceeds 3 * 16 and 64
    // are cut.
    int shrink = empty - row;
    for (auto* window : std::initializer_list<CWnd*> { &m_list, GetDlgItem(ListFrame), this })
        MoveEdges(*window, 0, shrink);
    // The buttons keep their height and move up whole.
    for (int button : { IDOK, IDCANCEL })
        MoveEdges(*GetDlgItem(button), shrink, shrink);
}

void CKChartParamDlg::OnOK()
{
    if (int index = m_list.GetCurSel(); index != LB_ERR)
        m_data.value = m_data.items[index].value;
    CDialog::OnOK();
}
