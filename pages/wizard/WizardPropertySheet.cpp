/*
 * Runs a wizard with the picker as page 0 and the step pages of the current kind behind it.
 * GetModeData creates the settings of a kind when they are first asked for and keeps them as long
 * as the sheet, so a change to another kind and back loses nothing that was stored. StartFrom or
 * StartWith prepares the sheet, Run shows it, and ApplyTo copies the outcome into a record.
 */
#include "pages/wizard/WizardPropertySheet.h"

#include "libs/program/Common.h"
#include "libs/text/Texts.h"
#include "pages/pane/ModeTemplate.h"
#include "pages/pane/PaneData.h"
#include "platform/text/time.h"

CWizardPropertySheet::CWizardPropertySheet(CWnd* parent)
    : CPropertySheet("", parent)
{
    m_psh.dwFlags |= PSH_WIZARD | PSH_WIZARDHASFINISH;
    AddPage(&m_picker);
}

void CWizardPropertySheet::StartFrom(const CPaneData& record)
{
    m_mode = record.GetModeNo();
    if (auto* own = record.GetCurrentModeData(); own && GetModeData(m_mode))
        GetModeData(m_mode)->CopyFrom(*own);
}

void CWizardPropertySheet::StartWith(int mode)
{
    ShowPagesOf(mode);
    SetActivePage(1);
}

bool CWizardPropertySheet::Run()
{
    return qoDoModal(this) == ID_WIZFINISH;
}

CModeData* CWizardPropertySheet::GetModeData(int mode)
{
    // A kind for which CreateModeData gives nothing keeps an empty entry: the result is null, and
    // the next call tries again.
    auto& settings = m_settings[mode];
    if (!settings && (settings = CreateModeData(mode))) {
        if (auto* defaults = GetModeTemplate() ? GetModeTemplate()->GetModeData(mode) : nullptr)
            settings->CopyFrom(*defaults);
        settings->ResetFont();
    }
    return settings.get();
}

void CWizardPropertySheet::ApplyTo(CPaneData& record)
{
    auto* chosen = GetModeData(m_mode);
    if (!chosen)
        return;
    auto* own = record.ProvideModeData(m_mode);
    own->CopyValuesFrom(*chosen);
    own->Normalize();
    own->SetInit(1);
}

void CWizardPropertySheet::RemoveSteps()
{
    // The sheet holds plain pointers, so a page is taken out before pop_back destroys it.
    for (; !m_steps.empty(); m_steps.pop_back())
        RemovePage(m_steps.back().get());
}

bool CWizardPropertySheet::StoreSteps(int mode)
{
    // Pages of another kind are passed over: their values don't belong to the choice, and an
    // invalid one must not block it.
    return mode != m_mode || m_steps.empty() || m_steps.front()->OnWizardFinish(); // any of them stores all
}

void CWizardPropertySheet::ShowPagesOf(int mode)
{
    m_mode = mode;
    RemoveSteps();
    for (auto* pageClass : GetWizardPageClasses(mode))
        AddPage(m_steps.emplace_back(static_cast<CWizardStepPage*>(pageClass->CreateObject())).get());
}

void CWizardPropertySheet::GoToStep(int step)
{
    // With a picker and two steps the pages are 0 to 2, and step 3 means Finish. It is posted, so
    // the step list has done with its click before the sheet closes.
    if (step == GetPageCount())
        PostMessage(WM_COMMAND, ID_WIZFINISH);
    else
        SetActivePage(step);
}

BOOL CWizardPropertySheet::OnInitDialog()
{
    SetDlgItemText(ID_WIZFINISH, GetString(texts::Finish));
    SetDlgItemText(IDCANCEL, GetString(texts::Cancel));
    return CPropertySheet::OnInitDialog();
}

// The second press of a double click on Next isn't meant for Back.
BOOL CWizardPropertySheet::PreTranslateMessage(MSG* message)
{
    constexpr DWORD DoubleClickMs = 500;
    bool isPress = message->message == WM_LBUTTONDOWN || message->message == WM_LBUTTONDBLCLK;
    // The unsigned difference stays right when the tick count wraps around. Returning true
    // swallows the press.
    return (isPress && message->hwnd == GetDlgItem(ID_WIZBACK)->m_hWnd && GetTickCount() - m_swapTick < DoubleClickMs)
        || CPropertySheet::PreTranslateMessage(message);
}

// The picker has no Back. The last page has no Next, and Back stands in its place.
void CWizardPropertySheet::UpdateButtons(bool hasKind)
{
    auto* back = GetDlgItem(ID_WIZBACK);
    auto* next = GetDlgItem(ID_WIZNEXT);
    // Measured once, before the first move; later Back may already stand in the place of Next.
    if (m_backPlace.IsRectEmpty()) {
        back->GetWindowRect(&m_backPlace);
        next->GetWindowRect(&m_nextPlace);
        ScreenToClient(&m_backPlace);
        ScreenToClient(&m_nextPlace);
    }
    auto isPicker = GetActiveIndex() == 0;
    // Without the test for the picker, a sheet that has no steps yet would count it as the last
    // page and hide Next.
    auto isLast = !isPicker && GetActiveIndex() == GetPageCount() - 1;
    DWORD buttons = PSWIZB_DISABLEDFINISH;
    if (hasKind)
        buttons = PSWIZB_FINISH | (isPicker ? 0 : PSWIZB_BACK) | (isLast ? 0 : PSWIZB_NEXT);
    SendMessage(PSM_SETWIZBUTTONS, 0, buttons);
    // Next is still visible just on arrival, so further calls on the last page don't prolong the
    // wait.
    if (isLast && next->IsWindowVisible())
        m_swapTick = GetTickCount();
    back->MoveWindow(isLast ? m_nextPlace : m_backPlace);
    back->ShowWindow(isPicker ? SW_HIDE : SW_SHOW);
    next->ShowWindow(isLast ? SW_HIDE : SW_SHOW);
}
