/*
 * Runs the dialogs for colors, system parameters, lists and news, and passes the results on to the
 * rest of the program. Edits of parameters and color tables follow one path: the dialog's result
 * is put into the shared parameters and saved, and then windows and services are told. A failed
 * save shows a message but does not stop the announcement, so the running program goes on with the
 * new values.
 */
#include "app/frame/FrameMgr.h"
#include "app/frame/MainFrame.h"
#include "app/frame/options/ColorTableDlg.h"
#include "app/frame/options/SysparamDlg.h"
#include "libs/login/QOSProxy.h"
#include "libs/program/Common.h"
#include "libs/program/SingleDBChecker.h"
#include "news/model/ChosenSources.h"
#include "services/QocMgr.h"
#include "services/StockMgr.h"
#include "shell/AppValues.h"
#include "shell/FrameCommands.h"
#include "shell/IFrameMgr.h"
#include "shell/Messages.h"
#include "util/Config.h"
#include "util/Services.h"

// The commands by which the user sets the program up.

namespace {

constexpr UINT WebPageIsNoHomeText = 47445;
constexpr UINT SaveFirstText = 47446;
constexpr UINT ParametersNotSavedText = 62130;
constexpr UINT FilesNotCopiedText = 62131;

}

void CMainFrame::OnColorStyle(UINT id)
{
    // The offset is the number of the set: FirstColorStyle + 2 gives 2. It is stored before the
    // windows are told, so that they find the new value.
    m_flags.ColorSet = static_cast<int>(id - FirstColorStyle);
    SaveFrameSettings();
    ApplyWorkspaceColors(m_workspace);
    SendMessageToDescendants(WM_PANE_COLORSCHANGED, 0, 0, TRUE, TRUE);
    GetFrameMgr()->GetWnd()->SendMessage(WM_PANE_COLORSCHANGED); // floating windows have its colors, too
    m_features.Tell(&CFrameFeature::OnColorStyleChosen);
    RedrawWindow(nullptr, nullptr, RDW_INVALIDATE | RDW_ALLCHILDREN);
}

void CMainFrame::OnUpdateColorStyle(CCmdUI* command)
{
    command->Enable();
    command->SetCheck(m_flags.ColorSet == static_cast<int>(command->m_nID - FirstColorStyle));
}

HomePageCandidate CMainFrame::GetHomePageCandidate()
{
    auto* document = GetActiveDoc();
    if (!document || document->IsUntitledPage())
        return { .refusalId = SaveFirstText };
    if (document->IsWebDocument())
        return { .refusalId = WebPageIsNoHomeText };
    auto title = document->GetTitle();
    // These part the stored texts.
    title.Remove('@');
    title.Remove('$');
    // With the title A@B$C the text begins with ABC@, so the first @ is the one between title and
    // address.
    return { title + "@" + AppValues().MakeUrlPortable(document->GetLinkUrl().GetAddress()) };
}

void CMainFrame::OnSystemParameters()
{
    CSingleDBChecker checker;
    auto* manager = GetAppFrameMgr();
    auto* parameters = Services().GetSysParam();
    if (!manager || !parameters || !checker.Check(this))
        return;
    CSysparamDlg dialog(this, *parameters, GetHomePageCandidate());
    if (qoDoModal(&dialog) != IDOK)
        return;
    // Read before the assignment below overwrites it; user files are moved only if this setting
    // has changed and the save succeeded.
    bool wasByAccount = parameters->SaveSettingByAcc;
    *parameters = dialog.GetParameters();
    if (!parameters->SaveAndNotify())
        qoShowMessage(this, ParametersNotSavedText, MB_ICONEXCLAMATION);
    else if (parameters->SaveSettingByAcc != wasByAccount && !manager->MoveUserSettings(parameters->SaveSettingByAcc))
        qoShowMessage(this, FilesNotCopiedText, MB_ICONEXCLAMATION);
    GetStockMgr()->ReloadUserFiles();
    manager->AnnounceSystemParameters();
}

void CMainFrame::OnSymbolColors()
{
    auto& colors = Services().GetSysParam()->SymbolColor;
    CSelectSymbolColorDlg dialog(this, colors);
    EditColors(dialog, colors);
}

void CMainFrame::OnFieldColors()
{
    auto& colors = Services().GetSysParam()->FieldColor;
    CSelectFieldColorDlg dialog(this, colors);
    EditColors(dialog, colors);
}

// colors refers to a string inside the system parameters, so assigning to it changes what
// SaveAndNotify writes. If RunModal returns false, nothing is touched.
void CMainFrame::EditColors(CColorTableDlg& dialog, CString& colors)
{
    if (!RunModal(dialog))
        return;
    colors = dialog.GetColors();
    if (!Services().GetSysParam()->SaveAndNotify())
        qoShowMessage(this, ParametersNotSavedText, MB_ICONEXCLAMATION);
    GetAppFrameMgr()->RefreshColors();
    QOSCall("", -1, QOSC_Colors);
}

void CMainFrame::OnEditLists(UINT id)
{
    CSingleDBChecker checker;
    auto* hub = GetStockMgr();
    if (!hub || !checker.Check(this))
        return;
    // Others are told only if the editor returns true. OnLoginCommand reloads the group bars on
    // QOSC_SymbolLists and QOSC_CloudLists, but has no case for QOSC_Titles.
    if (id == EditSymbolLists && hub->ShowSymbolListUI(m_hWnd))
        QOSCall("", -1, QOSC_SymbolLists, "ListCntChange");
    else if (id == EditCloudLists && hub->ShowCloudSymbolListUI(m_hWnd))
        QOSCall("", -1, QOSC_CloudLists);
    else if (id == EditColumnSets && hub->ShowTitleListUI(m_hWnd))
        QOSCall("", -1, QOSC_Titles);
}

void CMainFrame::OnUpdateCloudLists(CCmdUI* command)
{
    auto* hub = GetStockMgr();
    command->Enable(hub && hub->GetAttachedObject());
}

void CMainFrame::OnChooseNews()
{
    ChooseNewsSources(this);
}
