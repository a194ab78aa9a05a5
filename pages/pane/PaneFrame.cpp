#include "pages/pane/PaneFrame.h"

#include "pages/Doc.h"
#include "pages/PageSplitWnd.h"
#include "pages/PageViewWnd.h"
#include "pages/pane/PaneCommands.h"
#include "pages/pane/PaneWnd.h"
#include "pages/pane/PrintChild.h"
#include "pages/View.h"
#include "platform/toolkit/core/XtDefs.h"
#include "platform/win/menu.h"
#include "shell/AppValues.h"
#include "shell/IMainFrame.h"
#include "shell/Messages.h"
#include "shell/PaneKinds.h"
#include "ui/BarCommands.h"
#include "util/ColorSet.h"
#include "util/Services.h"

IMPLEMENT_DYNCREATE(CPaneFrame, CWnd)

namespace {

constexpr UINT CmdLayOut = 6291;
constexpr UINT StripId = 9300;
constexpr UINT NoticeId = 25218;
constexpr UINT_PTR RotationTimer = 6136;

constexpr UINT ZoomPictures = 93;
constexpr UINT ZoomInTip = 62660;
constexpr UINT ZoomOutTip = 62661;
constexpr int ZoomButtonSize = 16;
constexpr int BorderWidth = 2;
constexpr int TabFontRange = 2;
constexpr int SyncColorCount = 9;

void Place(CWnd& window, const CRect& rect, bool isShown)
{
    window.SetWindowPos(nullptr, rect.left, rect.top, std::max(0, rect.Width()), std::max(0, rect.Height()),
        SWP_NOZORDER | SWP_NOACTIVATE | (isShown ? SWP_SHOWWINDOW : SWP_HIDEWINDOW));
}

}

BEGIN_MESSAGE_MAP(CPaneFrame, CWnd)
ON_WM_CREATE()
ON_WM_DESTROY()
ON_WM_SIZE()
ON_WM_PAINT()
ON_WM_ERASEBKGND()
ON_WM_SETFOCUS()
ON_WM_TIMER()
ON_WM_INITMENUPOPUP()
ON_MESSAGE(WM_PANE_COLORSCHANGED, OnColorsChanged)
ON_MESSAGE(WM_DOCTAB_SELECTED, OnTabSelected)
ON_MESSAGE(WM_DOCTAB_CLOSE, OnTabClose)
ON_MESSAGE(WM_DOCTAB_MENU, OnTabMenu)
ON_COMMAND(CmdLayOut, RecalcLayout)
ON_COMMAND(CmdRotateTabs, RotateTabs)

ON_COMMAND(CmdContentWizard, OnContentWizard)
ON_UPDATE_COMMAND_UI(CmdContentWizard, OnUpdateChangeTab)
ON_COMMAND_RANGE(CmdNewPane + 1, CmdLastNewPane, OnNewPane)
ON_COMMAND_RANGE(CmdSwitchMode + 1, CmdLastSwitchMode, OnSwitchMode)
ON_UPDATE_COMMAND_UI_RANGE(CmdSwitchMode + 1, CmdLastSwitchMode, OnUpdateSwitchMode)
ON_NOTIFY(XTP_NOTIFY_EXECUTE, PaneKindBox, OnModeBox)
ON_UPDATE_COMMAND_UI_RANGE(PaneKindCaption, PaneKindBox, OnUpdateModeBox)

ON_COMMAND(CmdAddTab, OnAddTab)
ON_UPDATE_COMMAND_UI(CmdAddTab, OnUpdateAddTab)
ON_COMMAND(CmdDeleteTab, OnDeleteTab)
ON_UPDATE_COMMAND_UI(CmdDeleteTab, OnUpdateDeleteTab)
ON_COMMAND(CmdRenameTab, OnRenameTab)
ON_UPDATE_COMMAND_UI(CmdRenameTab, OnUpdateChangeTab)
ON_COMMAND(CmdOrderTabs, OnOrderTabs)
ON_UPDATE_COMMAND_UI(CmdOrderTabs, OnUpdateOrderTabs)
ON_COMMAND(CmdMultiSync, OnMultiSync)
ON_UPDATE_COMMAND_UI(CmdMultiSync, OnUpdateMultiSync)
ON_COMMAND(CmdShowTabStrip, OnShowTabStrip)
ON_UPDATE_COMMAND_UI(CmdShowTabStrip, OnUpdateShowTabStrip)
ON_COMMAND(CmdTabRotation, OnTabRotation)
ON_UPDATE_COMMAND_UI(CmdTabRotation, OnUpdateTabRotation)
ON_COMMAND(CmdZoomButton, OnZoomButton)
ON_COMMAND(CmdShowCrossLine, OnShowCrossLine)
ON_UPDATE_COMMAND_UI(CmdShowCrossLine, OnUpdateShowCrossLine)

ON_COMMAND_EX_RANGE(CmdFontLarger, CmdFontSmaller, OnFontSize)
ON_UPDATE_COMMAND_UI_RANGE(CmdFontLarger, CmdFontDefault, OnUpdateFontSize)
ON_COMMAND_EX(CmdPaneSettings, OnPaneSettings)
ON_UPDATE_COMMAND_UI(CmdPaneSettings, OnUpdatePaneSettings)
ON_COMMAND(CmdReferenceSettings, OnReferenceSettings)
ON_UPDATE_COMMAND_UI_RANGE(CmdFrequencyMenu, CmdReferenceSettings, OnUpdateKindCommand)
ON_COMMAND_RANGE(CmdColumnSet, CmdSignalSettings, OnSettingsCommand)
ON_UPDATE_COMMAND_UI_RANGE(CmdColumnSet, CmdSignalSettings, OnUpdateSettingsCommand)
ON_COMMAND_RANGE(CmdOneColumn, CmdFiveColumns, OnSettingsCommand)
ON_UPDATE_COMMAND_UI_RANGE(CmdOneColumn, CmdFiveColumns, OnUpdateSettingsCommand)
ON_COMMAND(CmdRestoreSystemPageButton, OnRestoreSystemPage)
ON_UPDATE_COMMAND_UI(CmdRestoreSystemPageButton, OnUpdateRestoreSystemPage)
ON_UPDATE_COMMAND_UI_RANGE(ListCaption, ApplyListButton, OnUpdateListSelector)

ON_COMMAND_RANGE(CmdSelectTool, CmdLastTool, OnSelectTool)
ON_UPDATE_COMMAND_UI_RANGE(CmdSelectTool, CmdLastTool, OnUpdateSelectTool)
ON_COMMAND_RANGE(CmdFirstToolGroup, CmdLastToolGroup, OnToolGroup)
ON_UPDATE_COMMAND_UI_RANGE(CmdFirstToolGroup, CmdLastToolGroup, OnUpdateToolGroup)
ON_COMMAND(CmdClearTools, OnClearTools)
ON_UPDATE_COMMAND_UI(CmdClearTools, OnUpdateClearTools)
END_MESSAGE_MAP()

// ---- Life ---------------------------------------------------------------------------------------------------------

BOOL CPaneFrame::PreCreateWindow(CREATESTRUCT& create)
{
    create.style |= WS_CLIPCHILDREN;
    if (!create.lpszClass)
        create.lpszClass = AfxRegisterWndClass(0, LoadCursor(IDC_ARROW));
    return CWnd::PreCreateWindow(create);
}

int CPaneFrame::OnCreate(const CREATESTRUCT* create)
{
    m_cell = static_cast<CMultiPaneDataSet*>(create->lpCreateParams);
    if (CWnd::OnCreate(create) == -1 || !m_cell)
        return -1;
    m_cell->Window = this;
    if (!m_strip.Create(WS_CHILD | WS_CLIPCHILDREN, CRect(), this, StripId)
        || !m_notice.Create(nullptr, "", WS_CHILD, CRect(), this, NoticeId)
        || !m_zoomButton.Create("", WS_CHILD | BS_CENTER, CRect(), this, CmdZoomButton) || !m_toolTip.Create(this, 0))
        return -1;
    m_strip.SetOwner(this);
    m_strip.SetCloseCondition([this] { return CanDeleteTab(); });
    ApplyTabFont();
    ApplyTabColors();
    SetZoomButtonState(false);

    m_tabs = CreatePanes(m_cell->Tabs);
    if (GetTabCount() != m_cell->GetTabCount())
        return -1;
    RefillStrip();
    UpdateRotationTimer(true);
    return 0;
}

void CPaneFrame::OnDestroy()
{
    if (auto* view = GetPageView())
        view->ForgetCell(this);
    MarkAllClosing();
    for (auto& tab : std::exchange(m_tabs, {}))
        DestroyPane(tab.pane);
    if (m_toolTip.GetSafeHwnd())
        m_toolTip.DestroyWindow();
    if (m_cell && m_cell->Window == this)
        m_cell->Window = nullptr;
    m_cell = nullptr;
    CWnd::OnDestroy();
}

void CPaneFrame::MarkAllClosing()
{
    for (auto& tab : m_tabs)
        tab.pane->MarkClosing();
}

// ---- What is around it --------------------------------------------------------------------------------------------

CPageViewWnd* CPaneFrame::GetPageView() const
{
    auto* splitWindow = m_hWnd ? GetParent() : nullptr;
    return splitWindow ? DYNAMIC_DOWNCAST(CPageViewWnd, splitWindow->GetParent()) : nullptr;
}

CqoDoc* CPaneFrame::GetDocument() const
{
    auto* view = GetPageView();
    return view ? view->GetDocument() : nullptr;
}

CMultiPageData* CPaneFrame::GetPageSet() const
{
    auto* view = GetPageView();
    return view ? view->GetPageSet() : nullptr;
}

CPageData* CPaneFrame::GetPageData() const
{
    auto* view = GetPageView();
    return view ? view->GetPageOf(this) : nullptr;
}

IMainFrame* CPaneFrame::GetMainFrame() const
{
    return GetMainFrameOf(this);
}

CToolMgr* CPaneFrame::GetToolMgr() const
{
    auto* frame = GetMainFrame();
    return frame ? frame->GetToolMgr() : nullptr;
}

bool CPaneFrame::IsOnCurrentPage() const
{
    auto* view = GetPageView();
    return view && view->GetActiveSplitWnd() == GetParent();
}

bool CPaneFrame::IsActiveCell() const
{
    auto* view = GetPageView();
    return view && view->GetActiveCell() == this;
}

void CPaneFrame::MakeActiveCell()
{
    if (auto* view = GetPageView())
        view->SetActiveCell(this);
}

void CPaneFrame::MarkDocModified(int level, bool updatesFrame, bool isExact)
{
    if (auto* document = GetDocument())
        document->SetChangeLevel(level, updatesFrame, isExact);
}

// ---- Input and routing --------------------------------------------------------------------------------------------

BOOL CPaneFrame::OnCmdMsg(UINT id, int code, void* extra, HandlerInfo* handlerInfo)
{
    WindowGuard alive(this);
    if (CWnd::OnCmdMsg(id, code, extra, handlerInfo))
        return TRUE;
    return alive && GetActivePane() && GetActivePane()->OnCmdMsg(id, code, extra, handlerInfo);
}

BOOL CPaneFrame::PreTranslateMessage(MSG* message)
{
    auto kind = message->message;
    // An empty pane answers the left button itself: it wants to know whether its cell was active before.
    bool isForEmptyPane = GetActivePane() && message->hwnd == GetActivePane()->m_hWnd
        && GetActivePaneData()->GetModeNo() == ModeUnassigned;
    if (kind == WM_RBUTTONDOWN || kind == WM_RBUTTONDBLCLK
        || ((kind == WM_LBUTTONDOWN || kind == WM_LBUTTONDBLCLK) && !isForEmptyPane))
        MakeActiveCell();
    return CWnd::PreTranslateMessage(message);
}

void CPaneFrame::OnSetFocus(CWnd*)
{
    if (auto* pane = GetActivePane(); pane && !IsNoticeShown())
        pane->SetFocus();
}

void CPaneFrame::OnInitMenuPopup(CMenu* menu, UINT, BOOL isSystemMenu)
{
    if (menu && !isSystemMenu)
        UpdateMenuItems(*menu, *this);
}

void CPaneFrame::OnActivateCell(bool isActive)
{
    if (isActive)
        ApplyListToPageView();
    if (auto* pane = GetActivePane())
        pane->ShowInspector(isActive);
    Invalidate(FALSE);
}

// ---- Taking turns -------------------------------------------------------------------------------------------------

void CPaneFrame::UpdateRotationTimer(bool on)
{
    if (on && IsRotating())
        SetTimer(RotationTimer, static_cast<UINT>(m_cell->RotateTime) * 1000);
    else
        KillTimer(RotationTimer);
}

void CPaneFrame::OnTimer(UINT_PTR id)
{
    if (id == RotationTimer)
        RotateTabs();
}

void CPaneFrame::RotateTabs()
{
    auto* frame = GetMainFrame();
    auto* view = frame ? frame->GetActiveDocView() : nullptr;
    if (GetTabCount() < 2 || !view || !frame->IsInCurrentWorkspace(this) || view->IsPrintPreview()
        || !IsOnCurrentPage())
        return;
    // Whoever types elsewhere keeps the keyboard.
    ShowTab((GetActiveIndex() + 1) % GetTabCount(), GetActivePane(), IsChild(GetFocus()));
}

// ---- Layout -------------------------------------------------------------------------------------------------------

void CPaneFrame::OnSize(UINT type, int width, int height)
{
    CWnd::OnSize(type, width, height);
    if (type != SIZE_MINIMIZED && width && height && !m_tabs.empty())
        PostMessage(WM_COMMAND, CmdLayOut);
}

int CPaneFrame::GetStripHeight() const
{
    auto* fonts = Services().GetFontMgr();
    return std::max(ZoomButtonSize, m_tabFont.GetSize()) + (fonts ? fonts->GetTextHeight(TabFontRange) : 0) + 2;
}

bool CPaneFrame::HasZoomButton() const
{
    auto* page = GetPageData();
    return page && page->GetCellCount() > 1 && !(IsWarrantRule(page) && IsPreferredRule(page));
}

void CPaneFrame::RecalcLayout()
{
    CRect area;
    GetClientRect(area);
    bool isBare = IsMainFrameDispMode2(this);
    if (!isBare)
        area.DeflateRect(BorderWidth, BorderWidth);
    Place(m_notice, area, IsNoticeShown());

    CRect strip, button;
    if (IsTabStripShown() && !isBare) {
        strip = CRect(area.left, area.top, area.right, area.top + GetStripHeight());
        area.top = strip.bottom + 1;
        if (HasZoomButton()) {
            button = CRect(strip.right - ZoomButtonSize, strip.top, strip.right, strip.bottom);
            strip.right = button.left;
        }
    }
    Place(m_strip, strip, !strip.IsRectEmpty() && !IsNoticeShown());
    Place(m_zoomButton, button, !button.IsRectEmpty() && !IsNoticeShown());
    for (int index = 0; index < GetTabCount(); ++index)
        Place(*GetPaneWnd(index), area, index == GetActiveIndex() && !IsNoticeShown());
    Invalidate(FALSE);
}

void CPaneFrame::ShowNotice(const CString& text)
{
    m_notice.SetText(text);
    RecalcLayout();
}

// ---- Looks --------------------------------------------------------------------------------------------------------

void ApplyTabStripColors(CBaseMultiDocTabCtrl& strip)
{
    auto* colors = GetColorSetOf(&strip);
    if (!colors)
        return;
    auto back = colors->GetColor(ColorPaneBack);
    auto selected = colors->GetColor(strip.IsVertical() ? ColorPageTabSelected : ColorTabSelected);
    auto others = colors->GetColor(strip.IsVertical() ? ColorPageTabText : ColorTabText);
    strip.SetColors(back, selected, back, others, back, colors->GetStyleColumn());
}

void CPaneFrame::ApplyTabColors()
{
    ApplyTabStripColors(m_strip);
    auto* colors = GetColorSetOf(this);
    m_zoomButton.InitBitmap(ZoomPictures, { ZoomButtonSize, ZoomButtonSize }, colors ? colors->GetStyleColumn() : 0);
    if (colors)
        m_zoomButton.SetBackColor(colors->GetColor(ColorPaneBack));
}

LRESULT CPaneFrame::OnColorsChanged(WPARAM, LPARAM)
{
    ApplyTabColors();
    m_notice.Invalidate(FALSE);
    Invalidate(FALSE);
    return 0;
}

void CPaneFrame::ApplyTabFont()
{
    auto* fonts = Services().GetFontMgr();
    if (!fonts)
        return;
    if (fonts->GetFontSettingSize() == -1)
        fonts->SetFontSettingSize(fonts->GetRangeSize(TabFontRange));
    m_tabFont.SetSize(fonts->GetFontSettingSize());
    if (auto* font = m_tabFont.GetFontRef())
        m_strip.SetTabFont(font->GetFont());
}

void CPaneFrame::OnTabFontChanged()
{
    ApplyTabFont();
    RecalcLayout();
}

void CPaneFrame::SetZoomButtonState(bool isPressed)
{
    m_zoomButton.SetCheck(isPressed);
    m_toolTip.AddWindowTool(&m_zoomButton, GetString(isPressed ? ZoomOutTip : ZoomInTip));
}

void CPaneFrame::OnPaint()
{
    CPaintDC dc(this);
    DrawBorder(dc);
}

void CPaneFrame::DrawBorder(CDC& dc) const
{
    auto* colors = GetColorSetOf(this);
    if (!colors)
        return;
    auto* frame = GetMainFrame();
    auto* page = GetPageData();
    bool isRulePage = IsWarrantRule(page) || IsPreferredRule(page);
    int group = GetActivePaneData() ? GetActivePaneData()->SyncID : CPaneData::NoSyncGroup;
    bool showsGroup = group >= 0 && frame && frame->IsShowSync() && page && !page->Zoom && !isRulePage;
    int inner = showsGroup ? ColorFirstSyncBorder + group % SyncColorCount : ColorBackground;
    int outer = IsActiveCell() && !isRulePage ? ColorActiveBorder : showsGroup ? inner : ColorInactiveBorder;

    CRect rect;
    GetClientRect(rect);
    dc.FillSolidRect(rect, colors->GetColor(ColorPaneBack));
    for (int color : { outer, inner }) {
        dc.Draw3dRect(rect, colors->GetColor(color), colors->GetColor(color));
        rect.DeflateRect(1, 1);
    }
}

void CPaneFrame::PrintCell(CDC* dc, int scale, int dx, int dy)
{
    dc->OffsetViewportOrg(dx, dy);
    DrawBorder(*dc);
    PrintChild(*dc, m_notice, scale, [&] { m_notice.PaintTo(dc); });
    PrintChild(*dc, m_strip, scale, [&] { m_strip.PrintTo(dc); });
    PrintChild(*dc, m_zoomButton, scale, [&] { m_zoomButton.Printing(dc); });
    dc->OffsetViewportOrg(-dx, -dy);
}
