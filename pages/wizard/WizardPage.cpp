/*
 * Lets the user pick a kind of pane and hands the choice to the wizard sheet. Select keeps it in
 * m_selected and brings buttons, description and preview in line with it; from here the sheet
 * takes over the mode on Next or Finish. Both first store what the step pages hold, then Next
 * replaces those pages and Finish sets the mode.
 */
#include "pages/wizard/WizardPage.h"

#include "pages/wizard/WizardPropertySheet.h"
#include "platform/win/adapt.h"

namespace {

constexpr UINT PickerDialog = 8438;
constexpr UINT KindButtons = 8438; // + mode
constexpr UINT KindDescriptions = 47054; // + mode
constexpr UINT FirstPreview = 9512, PreviewStep = 3;
constexpr int PreviewFrame = 1151, DescriptionLine = 8463;
constexpr UINT PreviewId = 9510;
constexpr COLORREF ButtonColumnColor = RGB(180, 213, 241), PreviewColor = RGB(225, 244, 253);

CRect RectIn(const CWnd& parent, int id)
{
    CRect rect;
    parent.GetDlgItem(id)->GetWindowRect(&rect);
    parent.ScreenToClient(&rect);
    return rect;
}

}

BEGIN_MESSAGE_MAP(CWizardPage, CPropertyPage)
ON_WM_PAINT()
ON_COMMAND_RANGE(KindButtons + 1, KindButtons + PaneModeCount - 1, OnKindButton)
END_MESSAGE_MAP()

CWizardPage::CWizardPage(CWizardPropertySheet& wizard)
    : CPropertyPage(PickerDialog)
    , m_wizard(wizard)
{
}

BOOL CWizardPage::OnInitDialog()
{
    auto result = CPropertyPage::OnInitDialog();
    // Created without WS_VISIBLE, so it stays hidden until Select has loaded a picture.
    m_preview.Create(WS_CHILD, RectIn(*this, PreviewFrame), this, PreviewId);
    m_preview.SetBkColor(PreviewColor);
    ArrangeKindButtons();
    // Comes after ArrangeKindButtons, since Select checks buttons that must be subclassed by then.
    // For a kind that isn't offered no button could show the choice, so none is made.
    Select(IsPaneModeOffered(m_wizard.GetMode()) ? m_wizard.GetMode() : ModeUnassigned);
    return result;
}

// They share the height beside the preview: some users are offered a kind more.
void CWizardPage::ArrangeKindButtons()
{
    m_buttonColumn = RectIn(*this, KindButtons + 1);
    m_buttonColumn.bottom = RectIn(*this, DescriptionLine).bottom;
    std::vector<CQOIconButton*> offered;
    for (int mode = 1; mode < PaneModeCount; ++mode) {
        auto& button = m_buttons[mode];
        button.SubclassDlgItem(KindButtons + static_cast<UINT>(mode), this);
        if (IsPaneModeOffered(mode)) {
            offered.push_back(&button);
            continue;
        }
        button.ShowWindow(SW_HIDE);
        button.EnableWindow(FALSE);
    }
    // Multiplying before dividing leaves no gap at the bottom: a height of 100 with three buttons
    // gives edges at 0, 33, 66 and 100. With none offered it isn't called, so it doesn't divide by
    // zero.
    auto topOf = [&](int row) { return m_buttonColumn.top + m_buttonColumn.Height() * row / std::ssize(offered); };
    for (int row = 0; auto* button : offered) {
        auto place = m_buttonColumn;
        place.top = static_cast<int>(topOf(row++));
        place.bottom = static_cast<int>(topOf(row));
        button->SetXButtonStyle(xtpButtonKeepsPushed | xtpButtonThemed);
        button->MoveWindow(place);
    }
}

void CWizardPage::Select(int mode)
{
    m_selected = mode;
    for (int each = 1; each < PaneModeCount; ++each)
        m_buttons[each].SetChecked(each == mode);
    SetDlgItemText(DescriptionLine, GetString(KindDescriptions + static_cast<UINT>(mode)));

    // Mode 1 takes resource 9512, mode 2 takes 9515. If loading fails, the empty frame stands in
    // for the picture.
    auto hasPreview = mode != ModeUnassigned
        && m_preview.LoadGIF(FirstPreview + PreviewStep * static_cast<UINT>(mode - 1), ResourceKind::RcData);
    m_preview.ShowWindow(hasPreview ? SW_SHOW : SW_HIDE);
    GetDlgItem(PreviewFrame)->ShowWindow(hasPreview ? SW_HIDE : SW_SHOW);
}

void CWizardPage::OnKindButton(UINT id)
{
    Select(static_cast<int>(id - KindButtons));
    m_wizard.UpdateButtons(true);
}

BOOL CWizardPage::OnSetActive()
{
    m_wizard.UpdateButtons(m_selected != ModeUnassigned);
    return CPropertyPage::OnSetActive();
}

LRESULT CWizardPage::OnWizardNext()
{
    // Has to precede ShowPagesOf, which destroys the pages whose values are stored here. -1 keeps
    // the picker open.
    if (!m_wizard.StoreSteps(m_selected))
        return -1;
    m_wizard.ShowPagesOf(m_selected);
    // A kind without step pages leaves just the picker, so there is nothing to go on to.
    return m_wizard.GetPageCount() > 1 ? 0 : -1;
}

BOOL CWizardPage::OnWizardFinish()
{
    // Has to precede SetMode: StoreSteps compares with the sheet's present mode to tell whether
    // its pages belong to this kind.
    if (!m_wizard.StoreSteps(m_selected))
        return FALSE;
    m_wizard.SetMode(m_selected);
    return m_selected != ModeUnassigned;
}

void CWizardPage::OnPaint()
{
    CPaintDC dc(this);
    dc.FillSolidRect(m_buttonColumn, theme::AdaptGround(ButtonColumnColor));
    auto frame = m_buttonColumn;
    frame.InflateRect(1, 1);
    auto border = theme::Adapt(theme::Border);
    dc.Draw3dRect(frame, border, border);
}
