#include "pages/pane/DrawnPaneWnd.h"

#include "pages/Doc.h"
#include "pages/pane/PaneCommands.h"
#include "pages/settings/ModeData.h"
#include "pages/settings/ModePropertySheet.h"
#include "platform/win/menu.h"
#include "services/StockMgr.h"
#include "shell/IMainFrame.h"
#include "shell/Messages.h"
#include "util/ColorSet.h"

namespace {

}

IMPLEMENT_DYNAMIC(CDrawnPaneWnd, CPaneWnd)

BEGIN_MESSAGE_MAP(CDrawnPaneWnd, CPaneWnd)
ON_WM_SIZE()
ON_WM_ERASEBKGND()
ON_WM_CONTEXTMENU()
ON_COMMAND(CmdPaneSettings, OnSettingsCommand)
ON_COMMAND_RANGE(CmdFontLarger, CmdFontDefault, OnFontSizeCommand)
ON_COMMAND(CmdShowTitle, OnToggleTitle)
ON_UPDATE_COMMAND_UI(CmdShowTitle, OnUpdateToggleTitle)
ON_MESSAGE(WM_PANE_COLORSCHANGED, OnColorsChanged)
ON_MESSAGE(WM_PANE_RELOAD, OnReloadMessage)
END_MESSAGE_MAP()

BOOL CDrawnPaneWnd::PreCreateWindow(CREATESTRUCT& create)
{
    create.style |= WS_CLIPCHILDREN;
    if (!create.lpszClass)
        create.lpszClass = AfxRegisterWndClass(CS_DBLCLKS, LoadCursor(IDC_ARROW));
    return CPaneWnd::PreCreateWindow(create);
}

// ---- Its data -----------------------------------------------------------------------------------------------------

void CDrawnPaneWnd::Initialize()
{
    CPaneWnd::Initialize();
    EnableToolTips(TRUE);
    m_isShown = true;
    LoadData();
    Invalidate();
}

void CDrawnPaneWnd::Activate(bool isShown)
{
    CPaneWnd::Activate(isShown);
    if (!IsInitialized() || std::exchange(m_isShown, isShown) == isShown)
        return;
    isShown ? LoadData() : ReleaseData();
    Invalidate();
}

void CDrawnPaneWnd::OnExchangeChanged(int)
{
    if (!m_isShown)
        return;
    LoadData();
    Invalidate();
}

LRESULT CDrawnPaneWnd::OnReloadMessage(WPARAM, LPARAM)
{
    if (IsInitialized() && m_isShown) {
        ReloadData();
        Invalidate();
    }
    return 0;
}

int CDrawnPaneWnd::GetNameColor(const char* symbol)
{
    int isEntitled = 0;
    auto* hub = GetSymbolHub();
    return hub && hub->LookUpSymbolClass(symbol, &isEntitled) && isEntitled ? ColorPlain : ColorSymbolDefault;
}

void CDrawnPaneWnd::Repaint(const RECT* area)
{
    if (!PutOffRepaint())
        InvalidateRect(area);
}

// ---- Its settings -------------------------------------------------------------------------------------------------

void CDrawnPaneWnd::Refresh()
{
    if (!IsInitialized())
        return;
    Invalidate();
    MarkDocModified(ContentChange, true);
}

void CDrawnPaneWnd::ChangeSettings()
{
    if (IsInitialized() && m_isShown)
        LoadData();
    RefreshCellTabNames();
    Invalidate();
    MarkDocModified(ContentChange, true);
}

void CDrawnPaneWnd::ApplySettings(const CModeData& edited)
{
    GetCurrentModeData()->CopyValuesFrom(edited);
    ChangeSettings();
}

void CDrawnPaneWnd::OnModeDataChanged(CModeData* edited)
{
    if (auto* own = GetCurrentModeData(); own && edited && edited->IsKindOf(own->GetRuntimeClass()))
        ApplySettings(*edited);
}

void CDrawnPaneWnd::OnSettingsCommand()
{
    auto* settings = GetCurrentModeData();
    if (!settings)
        return;
    auto sheet = CreateSettingsSheet();
    if (RunModeSheet(this, *sheet, *settings))
        ApplySettings(sheet->GetWorkingCopy());
}

void CDrawnPaneWnd::OnFontSizeCommand(UINT id)
{
    auto* settings = GetCurrentModeData();
    if (settings && settings->ChangeFontSize(id))
        Refresh();
}

void CDrawnPaneWnd::OnToggleTitle()
{
    SetShowTitle(!GetShowTitle());
    Refresh();
}

void CDrawnPaneWnd::OnUpdateToggleTitle(CCmdUI* command)
{
    command->SetCheck(GetShowTitle());
}

LRESULT CDrawnPaneWnd::OnColorsChanged(WPARAM, LPARAM)
{
    Invalidate();
    return 0;
}

void CDrawnPaneWnd::OnContextMenu(CWnd*, CPoint point)
{
    CMenu menus;
    if (!GetMainFrame() || !GetCurrentModeData() || !menus.LoadMenu(GetMenuId()))
        return;
    ExtendMenu(*menus.GetSubMenu(0));
    TrackContextMenu(*menus.GetSubMenu(0), point);
}
