/*
 * Decides when the commands of a page view are enabled or checked, and carries them out. OnCmdMsg
 * answers update requests from IsEnabled and IsChecked and passes what the view does not handle to
 * the active cell. Most handlers rely on those tests and use the active cell, its window and the
 * page set without testing them again. Confirm and RunDialog run a message loop, so they report
 * agreement only if the page's window outlived it. Changes to a cell go through the split window,
 * which keeps the undo steps; changes to the set of pages are reported with MarkChanged.
 */
#include "libs/files/RcFile.h"
#include "libs/program/Common.h"
#include "libs/program/SingleDBChecker.h"
#include "libs/text/Texts.h"
#include "pages/Layout.h"
#include "pages/PageClipboard.h"
#include "pages/PageCommands.h"
#include "pages/PageSplitWnd.h"
#include "pages/PageViewWnd.h"
#include "pages/pane/PaneCommands.h"
#include "pages/pane/PaneWnd.h"
#include "pages/settings/ModeData.h"
#include "pages/TabReNameDlg.h"
#include "pages/View.h"
#include "platform/toolkit/bars/CommandBars.h"
#include "shell/AppValues.h"
#include "shell/IMainFrame.h"
#include "util/PageDialogs.h"

using namespace page_command;

namespace {

constexpr UINT PageTabMenu = 6141;
constexpr UINT MergeQuestion = 35111;
constexpr UINT DeletePageQuestion = 35112;

// The font that normalising blank settings leaves in them. It is worked out anew on each call,
// which lets FollowDefaultFont notice that the default has changed.
CFontSize GetDefaultFont()
{
    CModeData defaults;
    defaults.Normalize();
    return defaults.m_font;
}

}

// ---- Routing ------------------------------------------------------------------------------------------------------

BOOL CPageViewWnd::OnCmdMsg(UINT id, int code, void* extra, HandlerInfo* handlerInfo)
{
    // With a HandlerInfo, MFC only looks up the handler of a command and does not run it. This
    // tells whether the view itself handles the id; if it does not, the request goes the normal
    // way and then to the active cell.
    HandlerInfo own;
    if (code != CN_UPDATE_COMMAND_UI || handlerInfo || !CChildViewWnd::OnCmdMsg(id, CN_COMMAND, nullptr, &own))
        return CChildViewWnd::OnCmdMsg(id, code, extra, handlerInfo)
            || (m_activeCell && m_activeCell->OnCmdMsg(id, code, extra, handlerInfo));
    // The commands of the view are all updated alike; a pane may still refuse to be copied.
    auto* command = static_cast<CCmdUI*>(extra);
    // Must come before the pane is asked about Copy, because the pane's answer is meant to
    // override this one.
    command->Enable(IsEnabled(id));
    command->SetCheck(IsChecked(id));
    if (id == Copy && GetActivePane())
        GetActivePane()->OnCmdMsg(id, code, extra, nullptr);
    return TRUE;
}

// False also while a sync group is being picked, so most commands that change pages or cells are
// disabled until the picking ends.
bool CPageViewWnd::CanChangePages() const
{
    auto* pages = GetPageSet();
    return m_activeCell && pages && !pages->System && !pages->Lock && !pages->Rotate && !m_groupPicker.IsPicking();
}

// A zoomed cell hides the others, so the layout stays fixed until all cells are shown again.
bool CPageViewWnd::CanChangeLayout() const
{
    return CanChangePages() && !IsCellZoomed() && GetPageData()->GetPageType() != "SplitPage";
}

bool CPageViewWnd::IsEnabled(UINT command) const
{
    auto* pages = GetPageSet();
    auto* window = GetActiveSplitWnd();
    if (!window || !m_activeCell)
        return false;
    switch (command) {
    case NewCell:
    case SplitCell:
    case SplitBeside:
    case SplitBelow:
        return CanChangeLayout() && window->CanSplit(m_activeCell, GetSplitWay(command));
    case MergeCells:
        return CanChangeLayout() && !window->FindCellsToMerge(m_activeCell).empty();
    case DeleteCell:
        return CanChangeLayout() && window->CanDelete(m_activeCell);
    case Undo:
        return CanChangeLayout() && window->CanUndo();
    case Cut:
        return CanChangeLayout() && !m_activeCell->GetCellData().IsEmpty();
    case Copy:
        return !m_activeCell->GetCellData().IsEmpty();
    case Paste:
        return CanChangePages() && CPageClipboard::IsAvailable();
    // Needs room for at least one more tab. OnPaste then counts only as many of the copied tabs as
    // still fit.
    case PasteTabs:
        return IsEnabled(Paste) && m_activeCell->GetTabCount() < CMultiPaneDataSet::MaximumTabs;
    case Lock:
    case LockIndicator:
        return !pages->System;
    case AskRestoreSystemPage:
    case RestoreSystemPage:
        return pages->System && qoRcIsDelivered(CAppValues::GetRcFileName(GetDocument()->GetUrl()));
    // Stays enabled during picking, whatever else holds, because the same command ends it. To
    // begin, there must be more than one pane frame.
    case PickSyncGroup:
        return m_groupPicker.IsPicking()
            || (!pages->Lock && !pages->Rotate && !IsCellZoomed() && GetPaneFrameCount() > 1);
    // A set that already rotates keeps this enabled even when locked or down to one page, so that
    // rotation can be turned off.
    case page_command::SetRotation:
        return pages->Rotate || (!pages->Lock && pages->GetPageCount() > 1);
    case AddPage:
    case RenamePage:
    case ChooseContent:
        return CanChangePages();
    case OrderPages:
    case DeletePage:
        return CanChangePages() && pages->GetPageCount() > 1;
    // A zoomed cell can be restored even where CanZoomCell would refuse to zoom it.
    case Zoom:
    case ZoomIndicator:
        return (IsCellZoomed() || CanZoomCell()) && !static_cast<CqoView*>(GetParentWnd())->IsPrintPreview();
    default:
        return true;
    }
}

bool CPageViewWnd::IsChecked(UINT command) const
{
    switch (command) {
    case Lock:
        return IsLocked();
    case SyncPages:
        return IsSynchronised();
    case Zoom:
        return IsCellZoomed();
    case PickSyncGroup:
        return m_groupPicker.IsPicking();
    case page_command::SetRotation:
        return GetPageSet() && GetPageSet()->Rotate;
    case ShowSyncMarks:
        return GetMainFrameOf(this) && GetMainFrameOf(this)->IsShowSync();
    default:
        return false;
    }
}

void CPageViewWnd::TrimSystemPageMenu(CMenu* menu) const
{
    if (menu && GetPageSet() && !GetPageSet()->System)
        menu->DeleteMenu(AskRestoreSystemPage, MF_BYCOMMAND);
}

LRESULT CPageViewWnd::OnPageTabMenu(WPARAM pointAddress, LPARAM)
{
    // The sender passes the address of a point in this window's client coordinates. It is copied
    // before the conversion, so the sender's point stays as it was.
    CPoint point = *reinterpret_cast<const POINT*>(pointAddress);
    CMenu menu;
    if (!menu.LoadMenu(PageTabMenu))
        return DocTabImpossible;
    ClientToScreen(&point);
    CXTPCommandBars::TrackPopupMenu(menu.GetSubMenu(0), TPM_RIGHTBUTTON, point.x, point.y, GetTopLevelFrame());
    return DocTabDone;
}

// ---- Asking -------------------------------------------------------------------------------------------------------

bool CPageViewWnd::Confirm(UINT questionId, const CString& argument)
{
    // The database check comes first and its failure counts as a refusal, without a question being
    // shown. The guard is read last, after the box has closed: if the page's window went
    // meanwhile, even OK gives false, and callers may go on using the active cell.
    CSingleDBChecker checker;
    CString question;
    question.Format(questionId, argument);
    WindowGuard alive(GetActiveSplitWnd());
    return checker.Check(this) && ShowMessageBox(this, question, MB_OKCANCEL | MB_ICONQUESTION) == IDOK && alive;
}

bool CPageViewWnd::RunDialog(CDialog& dialog)
{
    CSingleDBChecker checker;
    if (!checker.Check(this))
        return false;
    // Two guards, since the view may survive while the page's window is replaced. The first
    // decides whether m_dialog may still be written, the second whether the answer still concerns
    // the page it was asked about.
    WindowGuard isViewAlive(this), isPageAlive(GetActiveSplitWnd());
    m_dialog = &dialog;
    bool isAgreed = qoDoModal(&dialog) == IDOK;
    if (isViewAlive)
        m_dialog = nullptr;
    return isAgreed && isPageAlive;
}

// Ends the dialog that RunDialog is showing, which then returns false there. Does nothing when
// none is open.
void CPageViewWnd::CancelDialog()
{
    if (m_dialog && m_dialog->GetSafeHwnd())
        m_dialog->EndDialog(IDCANCEL);
}

// ---- The layout ---------------------------------------------------------------------------------------------------

CAreaSplit CPageViewWnd::GetSplitWay(UINT command) const
{
    CRect cell;
    m_activeCell->GetClientRect(cell);
    // The explicit commands fix the direction; the others divide the longer side. A cell of 300 by
    // 200 is split beside, one of 200 by 300 below, and a square one beside.
    bool isBeside = command == SplitBeside || (command != SplitBelow && cell.Width() >= cell.Height());
    return isBeside ? AreaSplitBeside : AreaSplitBelow;
}

void CPageViewWnd::OnSplit(UINT command)
{
    // CheckPaneLimit returns true when the panes to be added are too many; the command is then
    // dropped.
    if (GetPageSet()->CheckPaneLimit(1))
        return;
    auto* added = GetActiveSplitWnd()->Split(m_activeCell, GetSplitWay(command));
    // Posted rather than sent, so the wizard opens only after this command has finished and the
    // new cell is active.
    if (SetActiveCell(added) && command == NewCell)
        added->PostMessage(WM_COMMAND, CmdContentWizard);
}

void CPageViewWnd::OnMerge()
{
    auto* window = GetActiveSplitWnd();
    auto isEmpty = [&](int index) { return window->GetCell(index)->GetCellData().IsEmpty(); };
    // Asks only if a cell that would be taken in has content. The content of the active cell does
    // not matter, since it stays.
    if (std::ranges::all_of(window->FindCellsToMerge(m_activeCell), isEmpty) || Confirm(MergeQuestion))
        window->MergeInto(m_activeCell);
}

void CPageViewWnd::OnDeleteCell()
{
    if (m_activeCell->GetCellData().IsEmpty() || Confirm(texts::AskDeleteContent))
        GetActiveSplitWnd()->Delete(m_activeCell);
}

void CPageViewWnd::OnUndo()
{
    auto* window = GetActiveSplitWnd();
    // The limit is tested before the question, so the user is not asked about an undo that cannot
    // take place.
    if (!GetPageSet()->CheckPaneLimit(window->CountPanesAddedByUndo())
        && (!window->UndoLosesContent() || Confirm(texts::AskDeleteContent)))
        window->Undo();
}

// ---- The content of cells -----------------------------------------------------------------------------------------

void CPageViewWnd::OnCopy()
{
    // A selection inside the pane takes precedence; the whole cell with its tabs is copied only
    // when the pane had nothing to copy.
    if (!GetActivePane()->CopySelection())
        CPageClipboard::CopyCell(m_activeCell->GetCellData());
}

void CPageViewWnd::OnCut()
{
    // If the copy fails, the cell keeps its content; otherwise cutting would lose it.
    if (!CPageClipboard::CopyCell(m_activeCell->GetCellData()))
        return;
    CMultiPaneDataSet blank { CRect() };
    // The emptied cell stays in its sync group. ReplaceContent makes the change a step for Undo;
    // the function given to it refers to locals here, so it has to run before ReplaceContent
    // returns.
    blank.SetSyncID(GetSyncGroupOf(*m_activeCell));
    GetActiveSplitWnd()->ReplaceContent(*m_activeCell, [&] { m_activeCell->RebuildTabs(0, std::move(blank.Tabs)); });
    SetFocus();
}

void CPageViewWnd::OnPaste(UINT command)
{
    CMultiPaneDataSet copied;
    if (!CPageClipboard::PasteCell(copied))
        return;
    int count = m_activeCell->GetTabCount();
    // PasteTabs into an empty cell replaces as well, so that no blank tab is left beside the
    // pasted ones.
    bool replaces = command == Paste || m_activeCell->GetCellData().IsEmpty();
    // The number of panes that the paste adds. Replacing 3 tabs by 5 adds 2, and replacing 5 by 3
    // gives -2. When tabs are added, the room left counts: with one place free, 5 copied tabs
    // count as 1.
    int adding = replaces ? copied.GetTabCount() - count
                          : std::min(copied.GetTabCount(), CMultiPaneDataSet::MaximumTabs - count);
    if (GetPageSet()->CheckPaneLimit(adding))
        return;
    // The pasted tabs take the group of the cell that receives them, not the one they were copied
    // with.
    copied.SetSyncID(GetSyncGroupOf(*m_activeCell));
    GetActiveSplitWnd()->ReplaceContent(*m_activeCell, [&] {
        if (!replaces) {
            m_activeCell->InsertTabs(count - 1, std::move(copied.Tabs));
            return;
        }
        auto& cell = m_activeCell->GetCellData();
        // Only a replaced cell takes over these two settings; when tabs are added, it keeps its
        // own.
        cell.ShowTab = copied.ShowTab;
        cell.MultiSync = copied.MultiSync;
        m_activeCell->RebuildTabs(copied.Active, std::move(copied.Tabs));
    });
    SetFocus();
}

void CPageViewWnd::OnChooseContent()
{
    CMenu menu;
    menu.CreatePopupMenu();
    for (int mode = ModeTick; mode < PaneModeCount; ++mode) {
        // The command id carries the mode as an offset from CmdSwitchMode, so the ids following it
        // must stay free up to PaneModeCount.
        if (IsPaneModeOffered(mode))
            menu.AppendMenu(MF_STRING, CmdSwitchMode + static_cast<UINT>(mode), GetModeName(mode));
    }
    CPoint point;
    ::GetCursorPos(&point);
    CXTPCommandBars::TrackPopupMenu(&menu, 0, point.x, point.y, GetTopLevelFrame());
}

void CPageViewWnd::OnInitPage()
{
    GetPageData()->Init();
}

void CPageViewWnd::OnCmdApplyDefaultFont()
{
    // No former font is named, so any pane whose font differs from the default is changed, even
    // one that the user chose.
    ReplaceFont({});
}

void CPageViewWnd::FollowDefaultFont()
{
    // The new default is remembered before the early returns, so a later call compares with the
    // latest one. A former size of 0 means that none was remembered yet, and nothing is replaced.
    auto former = std::exchange(m_defaultFont, GetDefaultFont());
    auto* document = GetDocument();
    if (former.GetSize() == 0 || former == m_defaultFont || !document)
        return;
    // Each frame that shows the page does so: nobody need be asked which one to keep.
    int level = document->GetChangeLevel();
    ReplaceFont(former);
    // Lowers the level only if the replacement raised it. If the document already stood at that
    // level from an earlier change, it stays there.
    if (level < document->GetChangeLevel())
        document->SetChangeLevel(ViewChange, true, true);
}

void CPageViewWnd::ReplaceFont(const std::optional<CFontSize>& former)
{
    auto font = GetDefaultFont();
    auto* pages = GetPageSet();
    for (int i = 0; pages && i < pages->GetPageCount(); ++i) {
        auto* page = pages->GetPage(i);
        for (int index = 0; index < page->GetCellCount(); ++index) {
            auto* cell = page->GetCell(index);
            for (int tab = 0; tab < cell->GetTabCount(); ++tab) {
                // Skips panes that have the font already. With a former font given, it also skips
                // those with a different font of their own; a font size of 0 counts as no choice
                // and is replaced.
                auto* settings = cell->GetTab(tab)->GetCurrentModeData();
                if (!settings || settings->m_font == font
                    || (former && settings->GetFontSize() != 0 && settings->m_font != *former))
                    continue;
                settings->m_font = font;
                MarkChanged(ContentChange);
                // Other pages may have no windows yet, and a tab may never have been shown. For
                // these it is enough to change the settings.
                if (auto* pane = cell->Window ? cell->Window->GetPaneWnd(tab) : nullptr; pane && pane->IsInitialized())
                    pane->Refresh();
            }
        }
    }
}

// ---- The set of pages ---------------------------------------------------------------------------------------------

void CPageViewWnd::OnLock()
{
    // Picking is ended first, because it may not be begun in a locked set either.
    m_groupPicker.End();
    GetPageSet()->Lock = !IsLocked();
    MarkChanged(ContentChange);
}

void CPageViewWnd::OnSyncPages()
{
    GetPageSet()->SyncSymbol = !IsSynchronised();
    MarkChanged(ContentChange);
    if (CString symbol; GetActiveSymbol(symbol))
        m_relay.SyncPageSetSymbol(nullptr, symbol);
}

void CPageViewWnd::OnSetRotation()
{
    m_groupPicker.End();
    auto* pages = GetPageSet();
    CSetMultiPageRotateDlg dialog(this, pages->Rotate, pages->RotateTime);
    if (!RunDialog(dialog))
        return;
    pages->Rotate = dialog.IsRotating();
    pages->RotateTime = dialog.GetSeconds();
    // Comes after both values are stored, since the timer depends on them.
    UpdateRotationTimer();
    MarkChanged(ContentChange);
}

void CPageViewWnd::OnAddPage()
{
    auto* pages = GetPageSet();
    if (pages->CheckPaneLimit(1))
        return;
    CLayout layout;
    layout.SetSize(CLayout::DefaultSide, CLayout::DefaultSide);
    // The new page goes to the end, which is why the last index is selected below. The tabs are
    // refilled first so that one exists for it.
    pages->AddPage(-1, std::make_unique<CPageData>(layout));
    FillPageTabs();
    SelectPage(pages->GetPageCount() - 1);
    MarkChanged(ContentChange);
}

void CPageViewWnd::OnRenamePage()
{
    auto* pages = GetPageSet();
    // The function tells the dialog whether a name is taken. It compares with all tabs, case
    // included, so the page's present name counts as taken too.
    CTabReNameDlg dialog(pages->GetPageName(pages->GetActiveIndex()), this, [this](const CString& name) {
        for (int i = 0; i < m_pageTabs.GetTabCount(); ++i) {
            if (m_pageTabs.GetTabText(i) == name)
                return true;
        }
        return false;
    });
    if (!RunDialog(dialog))
        return;
    GetPageData()->Name = dialog.GetName();
    FillPageTabs();
    MarkChanged(ContentChange);
}

void CPageViewWnd::OnOrderPages()
{
    auto* pages = GetPageSet();
    CStringArray names;
    CUIntArray order;
    for (int i = 0; i < pages->GetPageCount(); ++i) {
        names.Add(pages->GetPageName(i));
        order.Add(static_cast<UINT>(i));
    }
    CChangeColOrderDlg dialog(names, order, this);
    dialog.SetCurrent(pages->GetActiveIndex());
    if (!RunDialog(dialog))
        return;
    // The pages are moved before they are named: names[i] goes to the page that now stands at i,
    // so names has to be in the new order as well.
    pages->OrderPages({ order.begin(), order.end() });
    for (int i = 0; i < pages->GetPageCount(); ++i)
        pages->GetPage(i)->Name = names[i];
    FillPageTabs();
    MarkChanged(ContentChange);
}

void CPageViewWnd::OnDeletePage()
{
    auto* pages = GetPageSet();
    int index = pages->GetActiveIndex();
    if (!GetPageData()->IsEmptyPage() && !Confirm(DeletePageQuestion, pages->GetPageName(index)))
        return;
    // The window holds a reference to the page's record, so it must go before RemovePage takes the
    // record away.
    DestroySplitWnd(GetPageData());
    pages->RemovePage(index);
    ShowPages();
    SetFocus();
    MarkChanged(ContentChange);
}

// Later, since the pane whose menu asked goes with the page.
void CPageViewWnd::OnAskRestoreSystemPage()
{
    GetTopLevelFrame()->PostMessage(WM_COMMAND, RestoreSystemPage);
}

void CPageViewWnd::OnCmdRestoreSystemPage()
{
    constexpr UINT ConfirmText = 43535;
    WindowGuard alive(this);
    // No is the default button. The view may be closed while the question is open, so the guard is
    // read before the document is reached through it.
    if (qoShowMessage(this, ConfirmText, MB_YESNO | MB_ICONQUESTION | MB_DEFBUTTON2) == IDYES && alive)
        GetDocument()->RestoreSystemPage();
}

// ---- Sync groups --------------------------------------------------------------------------------------------------

void CPageViewWnd::InvalidateCells()
{
    if (auto* window = GetActiveSplitWnd())
        window->ForEachCell([](CPaneFrame& cell) { cell.Invalidate(FALSE); });
}

void CPageViewWnd::OnShowSyncMarks()
{
    // The setting belongs to the main frame, while only the cells of this view's active page are
    // repainted here.
    if (auto* frame = GetMainFrameOf(this))
        frame->SetShowSync(!frame->IsShowSync());
    InvalidateCells();
}

void CPageViewWnd::OnPickSyncGroup()
{
    if (m_groupPicker.IsPicking())
        m_groupPicker.End();
    else
        m_groupPicker.Begin();
}
