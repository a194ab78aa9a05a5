#include "pages/settings/ModePropertyPage.h"

#include "pages/settings/ModeData.h"
#include "platform/ctl/static.h"
#include "shell/AppValues.h"
#include "util/Fitting.h"

IMPLEMENT_DYNAMIC(CModePropertyPage, CPropertyPage)

BEGIN_MESSAGE_MAP(CModePropertyPage, CPropertyPage)
ON_WM_PAINT()
END_MESSAGE_MAP()

CControlGroup::CControlGroup(CModePropertyPage& page)
    : m_page(page)
{
    page.m_groups.push_back(this);
}

bool CControlGroup::IsChecked(int id) const
{
    return m_page.IsDlgButtonChecked(id) != 0;
}

void CControlGroup::Check(int id, bool isChecked)
{
    m_page.CheckDlgButton(id, isChecked);
}

void CControlGroup::Enable(int id, bool isEnabled)
{
    auto* control = m_page.GetDlgItem(id);
    if (!control)
        return;
    // Keys must not go to a control that no longer takes them.
    if (!isEnabled && CWnd::GetFocus() == control)
        m_page.NextDlgCtrl();
    control->EnableWindow(isEnabled);
}

bool CControlGroup::Refuse(UINT textId)
{
    auto* sheet = m_page.GetParentSheet();
    if (!sheet || sheet->SetActivePage(sheet->GetPageIndex(&m_page)))
        ShowMessageBoxById(&m_page, textId);
    return false;
}

CModePropertyPage::CModePropertyPage(UINT dialog, int mode)
    : CPropertyPage(dialog)
    , m_mode(mode)
{
}

// The lines of its dialog are anchors that don't show themselves.
void CModePropertyPage::OnPaint()
{
    constexpr int Margin = 7; // dialog units
    CPaintDC dc(this);
    for (auto* control = GetTopWindow(); control; control = control->GetNextWindow()) {
        if (dynamic_cast<CStatic*>(control) && (control->GetStyle() & SS_TYPEMASK) == SS_ETCHEDHORZ)
            DrawGroupSeparator(&dc, this, control->GetDlgCtrlID(), Margin);
    }
}

CModeData* CModePropertyPage::GetSettings() const
{
    auto* host = dynamic_cast<IModeDataHost*>(GetParentSheet());
    return host ? host->GetModeData(m_mode) : nullptr;
}

BOOL CModePropertyPage::OnInitDialog()
{
    if (auto* settings = GetSettings())
        ReadModeData(*settings);
    auto result = CPropertyPage::OnInitDialog();
    LoadControls();
    return result;
}

void CModePropertyPage::Reload()
{
    auto* settings = GetSettings();
    if (!settings || !IsInitialized())
        return;
    ReadModeData(*settings);
    UpdateData(FALSE);
    LoadControls();
}

BOOL CModePropertyPage::PreTranslateMessage(MSG* message)
{
    return std::ranges::any_of(m_groups, [&](auto* group) { return group->TakesKey(*message); })
        || CPropertyPage::PreTranslateMessage(message);
}

void CModePropertyPage::DoDataExchange(CDataExchange* exchange)
{
    for (auto* group : m_groups)
        group->Exchange(exchange);
}

void CModePropertyPage::LoadControls()
{
    auto* settings = GetSettings();
    if (!settings)
        return;
    for (auto* group : m_groups)
        group->Show(*settings);
}

BOOL CModePropertyPage::ValidateAndStore()
{
    if (!UpdateData(TRUE) || !std::ranges::all_of(m_groups, &CControlGroup::CheckChoices))
        return FALSE;
    StoreValues();
    return TRUE;
}

void CModePropertyPage::WriteModeData(CModeData& settings)
{
    if (settings.m_mode != m_mode)
        return;
    for (auto* group : m_groups)
        group->Write(settings);
}

BOOL CModePropertyPage::Store()
{
    if (!IsInitialized())
        return TRUE;
    if (!ValidateAndStore())
        return FALSE;
    if (auto* settings = GetSettings())
        WriteModeData(*settings);
    return TRUE;
}

BOOL CModePropertyPage::OnCommand(WPARAM wParam, LPARAM lParam)
{
    // A group may run a dialog, during which the sheet may be closed.
    for (auto* group : m_groups) {
        if (IsInitialized() && !IsFillingControls(this))
            group->OnControl(LOWORD(wParam), HIWORD(wParam));
    }
    return !IsInitialized() || CPropertyPage::OnCommand(wParam, lParam);
}

bool StoreShownPages(CPropertySheet& sheet)
{
    for (int index = 0; index < sheet.GetPageCount(); ++index) {
        if (auto* page = dynamic_cast<CModePropertyPage*>(sheet.GetPage(index)); page && !page->Store()) {
            sheet.SetActivePage(index);
            return false;
        }
    }
    return true;
}
