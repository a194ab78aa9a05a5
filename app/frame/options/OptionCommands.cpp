/*
 * Carries out the menu commands for the user's settings: color styles, system parameters, color
 * tables, symbol and column lists, and news sources. The parameter and color dialogs work on
 * copies, and only after OK does the result go into the shared system parameters and get saved.
 * Then the parts of the program that depend on it are told. A failed save is reported, but the new
 * values stay in use.
 */
#include "app/frame/FrameMgr.h"
#include "app/frame/MainFrame.h"
#include "app/frame/manager/UserFiles.h"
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

namespace {

constexpr UINT WebPageIsNoHomeText = 47445;
constexpr UINT SaveFirstText = 47446;
constexpr UINT ParametersNotSavedText = 62130;

// The commands by which the user sets the program up.
class COptionCommands : public CFrameFeature {
public:
    using CFrameFeature::CFrameFeature;

private:
    HomePageCandidate GetHomePageCandidate();
    void EditColors(CColorTableDlg& dialog, CString& colors);

    void OnColorStyle(UINT id);
    void OnUpdateColorStyle(CCmdUI* command);
    void OnSystemParameters();
    void OnSymbolColors();
    void OnFieldColors();
    void OnEditLists(UINT id);
    void OnUpdateCloudLists(CCmdUI* command);
    void OnChooseNews();

    DECLARE_MESSAGE_MAP()
};

}

REGISTER_FEATURE(COptionCommands, 1)

BEGIN_MESSAGE_MAP(COptionCommands, CFrameFeature)
ON_COMMAND_RANGE(FirstColorStyle, LastColorStyle, OnColorStyle)
ON_UPDATE_COMMAND_UI_RANGE(FirstColorStyle, LastColorStyle, OnUpdateColorStyle)
ON_COMMAND(SystemParameters, OnSystemParameters)
ON_COMMAND(SymbolColors, OnSymbolColors)
ON_COMMAND(FieldColors, OnFieldColors)
ON_COMMAND_RANGE(EditSymbolLists, EditColumnSets, OnEditLists)
ON_COMMAND_RANGE(EditCloudLists, EditCloudLists, OnEditLists)
ON_UPDATE_COMMAND_UI(EditCloudLists, OnUpdateCloudLists)
ON_COMMAND(ChooseNews, OnChooseNews)
END_MESSAGE_MAP()

void COptionCommands::OnColorStyle(UINT id)
{
    auto& frame = static_cast<CMainFrame&>(Frame());
    // The setting is changed and saved before any window is told, so that whoever reads it in
    // answer to a message finds the new style. Command FirstColorStyle + 2 stores 2.
    Frame().GetFrameSettings().ColorSet = static_cast<int>(id - FirstColorStyle);
    frame.SaveFrameSettings();
    frame.ApplyWorkspaceColors(frame.GetCurrentWorkspace());
    frame.SendMessageToDescendants(WM_PANE_COLORSCHANGED, 0, 0, TRUE, TRUE);
    GetFrameMgr()->GetWnd()->SendMessage(WM_PANE_COLORSCHANGED); // floating windows have its colors, too
    AllFeatures().Tell(&CFrameFeature::OnColorStyleChosen);
    // This only marks the windows as out of date; they are painted when their next paint message
    // comes.
    frame.RedrawWindow(nullptr, nullptr, RDW_INVALIDATE | RDW_ALLCHILDREN);
}

void COptionCommands::OnUpdateColorStyle(CCmdUI* command)
{
    command->Enable();
    command->SetCheck(Frame().GetFrameSettings().ColorSet == static_cast<int>(command->m_nID - FirstColorStyle));
}

HomePageCandidate COptionCommands::GetHomePageCandidate()
{
    auto* document = Frame().GetActiveDoc();
    // A refusal isn't shown here: the parameter dialog opens all the same, and its home page
    // buttons report the refusal when pressed. A refusalId of 0 means that the text can be used.
    if (!document || document->IsUntitledPage())
        return { .refusalId = SaveFirstText };
    if (document->IsWebDocument())
        return { .refusalId = WebPageIsNoHomeText };
    return { MakeHomePageText(document->GetTitle(), AppValues().MakeUrlPortable(document->GetLinkUrl().GetAddress())) };
}

void COptionCommands::OnSystemParameters()
{
    CSingleDBChecker checker;
    auto* files = FindFrameMgrFeature<CUserFiles>();
    auto* parameters = Services().GetSysParam();
    if (!files || !parameters || !checker.Check(FrameWnd()))
        return;
    auto opened = *parameters;
    // The dialog shows what IsByAccountNext answers, not the stored flag.
    opened.SaveSettingByAcc = parameters->IsByAccountNext();
    CSysparamDlg dialog(FrameWnd(), opened, GetHomePageCandidate());
    if (qoDoModal(&dialog) != IDOK)
        return;
    auto edited = dialog.GetParameters();
    // The user's choice is taken out and the opened value put back, so TakeEdited gets no change
    // in this flag. If it was false and the user ticks it, isByAccount becomes true while edited
    // holds false again, and the difference leads to MoveUserSettings below.
    bool isByAccount = std::exchange(edited.SaveSettingByAcc, opened.SaveSettingByAcc);
    parameters->TakeEdited(opened, edited);
    // The user's settings are moved only after a successful save.
    if (!parameters->SaveAndNotify())
        qoShowMessage(FrameWnd(), ParametersNotSavedText, MB_ICONEXCLAMATION);
    else if (isByAccount != parameters->IsByAccountNext())
        files->MoveUserSettings(FrameWnd(), isByAccount);
    // This and the announcement follow a failed save too, since the edited values have been taken
    // over by then.
    GetSymbolHub()->ReloadUserFiles();
    GetAppFrameMgr()->AnnounceSystemParameters();
}

void COptionCommands::OnSymbolColors()
{
    // A reference, because EditColors assigns the new text to the parameters through it.
    auto& colors = Services().GetSysParam()->SymbolColor;
    CSelectSymbolColorDlg dialog(FrameWnd(), colors);
    EditColors(dialog, colors);
}

void COptionCommands::OnFieldColors()
{
    auto& colors = Services().GetSysParam()->FieldColor;
    CSelectFieldColorDlg dialog(FrameWnd(), colors);
    EditColors(dialog, colors);
}

void COptionCommands::EditColors(CColorTableDlg& dialog, CString& colors)
{
    if (!Frame().RunModal(dialog))
        return;
    // The text goes in before the save, or SaveAndNotify would still find the old colors in the
    // parameters.
    colors = dialog.GetColors();
    if (!Services().GetSysParam()->SaveAndNotify())
        qoShowMessage(FrameWnd(), ParametersNotSavedText, MB_ICONEXCLAMATION);
    TellHost(&IUserFilesHost::RefreshColors);
    QOSCall("", -1, QOSC_Colors);
}

void COptionCommands::OnEditLists(UINT id)
{
    CSingleDBChecker checker;
    auto* hub = GetSymbolHub();
    if (!hub || !checker.Check(FrameWnd()))
        return;
    // Each branch makes its call only if the list window was shown and returned true. An id in the
    // command range that fits no branch does nothing.
    if (id == EditSymbolLists && hub->ShowSymbolListUI(FrameWnd()->GetSafeHwnd()))
        QOSCall("", -1, QOSC_SymbolLists, "ListCntChange");
    else if (id == EditCloudLists && hub->ShowCloudSymbolListUI(FrameWnd()->GetSafeHwnd()))
        QOSCall("", -1, QOSC_CloudLists);
    else if (id == EditColumnSets && hub->ShowTitleListUI(FrameWnd()->GetSafeHwnd()))
        QOSCall("", -1, QOSC_Titles);
}

void COptionCommands::OnUpdateCloudLists(CCmdUI* command)
{
    auto* hub = GetSymbolHub();
    command->Enable(hub && hub->GetAttachedObject());
}

void COptionCommands::OnChooseNews()
{
    ChooseNewsSources(FrameWnd());
}
