/*
 * Carries out the commands that make, open, copy and restore pages, and runs the save dialogs for
 * its callers. The dialog for new pages yields either a layout, which becomes a document at once,
 * or a pane mode, which is sent as WM_FRAME_NEWPANE and leads through the wizard. One rule about
 * workspaces both greys the new and open commands and is asked again when they run.
 */
#include "app/frame/pagefiles/PageCommands.h"

#include "app/frame/MainFrame.h"
#include "libs/files/RcFile.h"
#include "libs/program/Common.h"
#include "libs/text/Texts.h"
#include "pages/dialogs/FileDialogs.h"
#include "pages/dialogs/PageNewDlg.h"
#include "pages/Doc.h"
#include "pages/PageCommands.h"
#include "pages/PageData.h"
#include "pages/PageViewWnd.h"
#include "pages/pane/PaneFrame.h"
#include "pages/wizard/WizardPropertySheet.h"
#include "shell/FrameCommands.h"
#include "shell/Messages.h"

namespace {

constexpr UINT RestoreAllPagesText = 43536;

}

REGISTER_FEATURE(CPageCommands, 1)

BEGIN_MESSAGE_MAP(CPageCommands, CFrameFeature)
ON_MESSAGE(WM_FRAME_NEWPANE, OnNewPane)
ON_COMMAND(NewPage, OnNewPage)
ON_COMMAND(OpenPage, OnOpenPage)
ON_COMMAND(page_command::CopyAsNewPage, OnCopyPage)
ON_COMMAND(page_command::RestoreSystemPage, OnRestoreSystemPages)
ON_UPDATE_COMMAND_UI_RANGE(NewPage, OpenPage, OnUpdatePageCommand)
ON_UPDATE_COMMAND_UI(page_command::CopyAsNewPage, OnUpdatePageCommand)
ON_UPDATE_COMMAND_UI(page_command::RestoreSystemPage, OnUpdatePageCommand)
END_MESSAGE_MAP()

// Reports and trade views have no room for a page.
bool CPageCommands::IsPageCommandAllowed(UINT id) const
{
    int kind = Frame().GetWorkspaceKind(Frame().GetCurrentWorkspace());
    // Ids other than these two pass in every kind of workspace.
    return (id != NewPage && id != OpenPage) || (kind != WorkReports && kind != WorkTrade);
}

void CPageCommands::OnNewPage()
{
    CPageNewDlg dialog(FrameWnd());
    // The rule is asked first, so the dialog doesn't even appear where a new page isn't allowed.
    if (!IsPageCommandAllowed(NewPage) || !Frame().RunModal(dialog))
        return;
    // Mode zero means that a layout was chosen instead of a kind of pane.
    if (auto& choice = dialog.GetChoice(); choice.mode)
        FrameWnd()->SendMessage(WM_FRAME_NEWPANE, static_cast<WPARAM>(choice.mode));
    else
        Frame().NewPageDocument(choice.layout, choice.isSystemLayout);
}

// A new page of one pane, of the kind that the user chose among the new pages.
LRESULT CPageCommands::OnNewPane(WPARAM mode, LPARAM)
{
    if (!IsPaneModeOffered(static_cast<int>(mode)))
        return 0;
    // The frame's window may go while the wizard is open, so the guard is set up before Run and
    // asked before the frame is used again.
    WindowGuard alive(FrameWnd());
    CWizardPropertySheet wizard(FrameWnd());
    wizard.StartWith(static_cast<int>(mode));
    // The blank page is made only once the wizard has been finished, so cancelling leaves no empty
    // page behind.
    if (!wizard.Run() || !alive || !Frame().NewPageDocument("Blank", false))
        return 0;
    // Fetched after NewPageDocument, because the wizard's result belongs in the active cell of the
    // page just made.
    auto* page = Frame().GetActivePageView();
    if (auto* cell = page ? page->GetActiveCell() : nullptr)
        cell->TakeWizardResult(wizard, false);
    Frame().FollowActivePane();
    return 0;
}

void CPageCommands::OnOpenPage()
{
    CPageOpenDlg dialog(FrameWnd());
    if (IsPageCommandAllowed(OpenPage) && Frame().RunModal(dialog))
        Frame().OpenDocumentUrl(dialog.GetPath(), 0);
}

void CPageCommands::OnCopyPage()
{
    auto* document = Frame().GetActiveDoc();
    if (!document || !document->GetPageSet())
        return;
    auto& pages = static_cast<CMainFrame&>(Frame()).GetPageTemplate();
    // The copy is built from the page set of the open document, not read from its file.
    if (pages.CopyPageInto(Frame().GetCurrentWorkspace(), CMultiPageData(*document->GetPageSet())))
        return;
    qoShowMessage(FrameWnd(), texts::NewPageFailed, MB_ICONEXCLAMATION);
    document->EnsureNavRecord();
}

void CPageCommands::OnRestoreSystemPages()
{
    // No is the default button, so pressing Enter alone restores nothing.
    if (qoShowMessage(FrameWnd(), RestoreAllPagesText, MB_YESNO | MB_ICONQUESTION | MB_DEFBUTTON2) != IDYES)
        return;
    // One that stays open as it is would be stored again when it is left.
    for (auto* document : GetDocumentsOfAllFrames()) {
        if (document->IsSystemPage())
            document->RestoreSystemPage();
    }
    qoRcDoResetSysFileAll();
}

void CPageCommands::OnUpdatePageCommand(CCmdUI* command)
{
    auto* document = Frame().GetActiveDoc();
    // Copying needs a document with a page set and restoring needs a system page, while the new
    // and open commands work without a document.
    if (command->m_nID == page_command::CopyAsNewPage)
        command->Enable(document && document->GetPageSet());
    else if (command->m_nID == page_command::RestoreSystemPage)
        command->Enable(document && document->IsSystemPage());
    else
        command->Enable(IsPageCommandAllowed(command->m_nID));
}

bool CPageCommands::ShowPageSaveDialog(CString& path, bool& isSystemPage)
{
    auto* document = Frame().GetActiveDoc();
    // A document is the user's own when its address lies below his folder for pages.
    bool isOwnFile = document && !GetPathBelow(UserFolder::Pages().path, document->GetUrl()).IsEmpty();
    // The caller's path wins. Without one, a page of the user's own is proposed under its address
    // and one from elsewhere under its title.
    CPageSaveDlg dialog(FrameWnd(),
        !path.IsEmpty() || !document ? path
            : isOwnFile              ? document->GetUrl()
                                     : document->GetTitle());
    if (!Frame().RunModal(dialog))
        return false;
    // Both results are written only after the dialog was confirmed; on cancel the caller's values
    // stay as they were.
    path = dialog.GetPath();
    isSystemPage = dialog.IsSystemPage();
    return true;
}

bool CPageCommands::ShowLayoutSaveDialog(CString& path)
{
    CLayoutSaveDlg dialog(FrameWnd());
    if (!Frame().RunModal(dialog))
        return false;
    path = dialog.GetPath();
    return true;
}

bool CPageCommands::SaveActivePageFor(UINT questionId, UINT buttons)
{
    auto* document = Frame().GetActiveDoc();
    if (!document)
        return false;
    // An untitled page has nothing to link to yet, so the user is asked, and both his Yes and a
    // successful save are needed.
    if (document->IsUntitledPage())
        return qoShowMessage(FrameWnd(), questionId, buttons | MB_ICONQUESTION) == IDYES && document->DoFileSave();
    // Unchanged pages and system pages count as saved without being written; a changed page of
    // another kind is saved without the question.
    return document->GetChangeLevel() == 0 || document->IsSystemPage() || document->DoFileSave();
}
