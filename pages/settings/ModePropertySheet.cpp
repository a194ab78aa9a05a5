#include "pages/settings/ModePropertySheet.h"

#include "libs/program/Common.h"
#include "libs/program/SingleDBChecker.h"
#include "libs/text/Texts.h"
#include "pages/ActivePaneGuard.h"
#include "pages/pane/ModeTemplate.h"
#include "pages/pane/PaneData.h"
#include "pages/pane/PaneWnd.h"
#include "pages/settings/ControlGroups.h"
#include "pages/settings/ModeData.h"
#include "platform/ctl/tab.h"
#include "shell/AppValues.h"

namespace {

// Each is also the number of its text.
constexpr UINT SaveDefaultButton = 5051, RestoreDefaultButton = 5052;
constexpr UINT FirstPageKey = 1115, MostPages = 16;
constexpr UINT SheetCaptionText = 36043;
constexpr UINT DefaultsNotSavedText = 36045;

CString CaptionOf(int mode)
{
    CString caption;
    caption.Format(SheetCaptionText, GetModeName(mode));
    return caption;
}

}

IMPLEMENT_DYNAMIC(CModePropertySheet, CPropertySheet)

BEGIN_MESSAGE_MAP(CModePropertySheet, CPropertySheet)
ON_WM_DESTROY()
ON_COMMAND(RestoreDefaultButton, OnRestoreDefault)
ON_COMMAND(SaveDefaultButton, OnSaveAsDefault)
ON_COMMAND_RANGE(FirstPageKey, FirstPageKey + MostPages - 1, OnPageKey)
END_MESSAGE_MAP()

CModePropertySheet::CModePropertySheet(const CString& name, CWnd* parent, int mode)
    : CPropertySheet(CaptionOf(mode), parent)
    , m_mode(mode)
    , m_namesakes(name)
{
    m_psh.dwFlags |= PSH_NOAPPLYNOW;
}

void CModePropertySheet::OpenFor(CWnd* parent, int page)
{
    m_pParentWnd = parent;
    SetActivePage(page);
}

BOOL CModePropertySheet::OnInitDialog()
{
    auto result = CPropertySheet::OnInitDialog();
    m_namesakes.SendCommand(IDCANCEL);
    m_namesakes.Join(m_hWnd);
    SetDlgItemText(IDOK, GetString(texts::Finish));
    SetDlgItemText(IDCANCEL, GetString(texts::Cancel));
    if (m_showsDefaultButtons)
        CreateDefaultButtons();
    CreatePageKeys();
    return result;
}

void CModePropertySheet::OnDestroy()
{
    m_namesakes.Leave(m_hWnd);
    CPropertySheet::OnDestroy();
}

// At the right end of the tab row, reaching up into the sheet's margin.
void CModePropertySheet::CreateDefaultButtons()
{
    constexpr int Top = 3, Gap = 2, RoomBesideText = 32;
    auto* tabs = GetTabControl();
    CRect row, frame;
    tabs->GetItemRect(0, &row);
    tabs->GetWindowRect(&frame);
    ScreenToClient(&frame);

    CClientDC dc(this);
    CContextObjHandler font(&dc, GetFont());
    int right = frame.right;
    auto create = [&](CQOIconButton& button, UINT id, SettingsImage image) {
        auto text = GetString(id);
        CRect rect(right - dc.GetTextExtent(text).cx - RoomBesideText, Top, right, frame.top + row.bottom - Gap);
        right = rect.left - Gap;
        button.Create(text, WS_CHILD | WS_VISIBLE | WS_TABSTOP, rect, this, id);
        button.SetFont(GetFont());
        button.SetWindowPos(&wndTop, 0, 0, 0, 0, SWP_NOMOVE | SWP_NOSIZE | SWP_NOACTIVATE);
        SetButtonImage(button, image, xtpButtonFlat);
    };
    create(m_saveButton, SaveDefaultButton, SettingsImage::SaveDefault);
    create(m_restoreButton, RestoreDefaultButton, SettingsImage::RestoreDefault);
}

// Tabs don't answer their mnemonics, so buttons of no size do.
void CModePropertySheet::CreatePageKeys()
{
    for (int page = 0; page < GetPageCount(); ++page) {
        auto caption = GetTabControl()->GetItemText(page);
        if (caption.Find('&') >= 0) {
            m_pageKeys.emplace_back(std::make_unique<CButton>())
                ->Create(caption, WS_CHILD | WS_VISIBLE, CRect(), this, FirstPageKey + static_cast<UINT>(page));
        }
    }
}

void CModePropertySheet::OnPageKey(UINT id)
{
    SetActivePage(static_cast<int>(id - FirstPageKey));
}

bool CModePropertySheet::Confirm(UINT actionTextId)
{
    CString question;
    question.Format(texts::AreYouSure, GetString(actionTextId));
    return ShowMessageBox(this, question, MB_YESNO) == IDYES && GetSafeHwnd();
}

BOOL CModePropertySheet::ConfirmSetAsDefault()
{
    return Confirm(SaveDefaultButton);
}

CModeData* CModePropertySheet::GetDefaults() const
{
    return GetModeTemplate() ? GetModeTemplate()->GetModeData(m_mode) : nullptr;
}

BOOL CModePropertySheet::ValidateAllPages()
{
    return StoreShownPages(*this);
}

void CModePropertySheet::OnRestoreDefault()
{
    if (!Confirm(RestoreDefaultButton) || !GetDefaults())
        return;
    auto& settings = GetWorkingCopy();
    settings.CopyValuesFrom(*GetDefaults());
    TidyRestored(settings);
    settings.Normalize();
    for (int index = 0; index < GetPageCount(); ++index) {
        if (auto* page = dynamic_cast<CModePropertyPage*>(GetPage(index)))
            page->Reload();
    }
}

void CModePropertySheet::OnSaveAsDefault()
{
    if (!ValidateAllPages() || !ConfirmSetAsDefault() || !GetDefaults())
        return;
    auto& defaults = *GetDefaults();
    defaults.CopyValuesFrom(GetWorkingCopy());
    TidyTemplate(defaults);
    defaults.SetInit(1);
    if (!WriteDefaultPageXml())
        ShowMessageBoxById(this, DefaultsNotSavedText);
}

BOOL RunModeSheet(CPaneWnd* pane, CModePropertySheet& sheet, const CModeData& own)
{
    CSingleDBChecker checker;
    if (pane->IsPageLocked() || !checker.Check(pane))
        return FALSE;
    sheet.GetWorkingCopy().CopyFrom(own);
    sheet.GetWorkingCopy().SetInit(1);
    CActivePaneGuard guard(pane);
    WindowGuard alive(pane);
    return qoDoModal(&sheet) == IDOK && alive;
}
