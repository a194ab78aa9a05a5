/*
 * Carries the pane through its life: creation, first filling, showing and hiding, edited settings
 * and teardown. Initialize and ApplySettings end in the same three steps, SetLayoutWindows,
 * ApplyLooks and ReloadSeries, in that order, because the looks go to whichever child windows
 * exist by then. Settings are fetched afresh through GetOptionData and may be null, so the methods
 * test them before use. Messages from the grids come in through OnNotify and are carried out by
 * OnGridNotify, which changes the sort order, the selection or the column widths.
 */
#include "panes/option/OptionPaneWnd.h"

#include "libs/login/QOSProxy.h"
#include "libs/quotes/StockKey.h"
#include "pages/pane/PaneFrame.h"
#include "panes/option/OptionContracts.h"
#include "panes/option/OptionModeData.h"
#include "services/StockMgr.h"
#include "shell/AppValues.h"
#include "shell/IMainFrame.h"
#include "shell/Messages.h"
#include "util/ColorSet.h"

IMPLEMENT_DYNCREATE(COptionPaneWnd, CPaneWnd)

BEGIN_MESSAGE_MAP(COptionPaneWnd, CPaneWnd)
ON_WM_CREATE()
ON_WM_DESTROY()
ON_WM_SIZE()
ON_WM_TIMER()
ON_WM_CONTEXTMENU()
ON_WM_KEYDOWN()
ON_WM_LBUTTONDOWN()
ON_WM_LBUTTONUP()
ON_WM_LBUTTONDBLCLK()
ON_WM_MOUSEMOVE()
ON_WM_MOUSELEAVE()
ON_WM_MOUSEWHEEL()
ON_WM_VSCROLL()
ON_WM_SETCURSOR()
ON_WM_CANCELMODE()
ON_CONTROL(CBN_SELENDOK, ProductComboId, OnProductSelected)
ON_CONTROL(CBN_SELENDOK, GroupComboId, OnGroupSelected)
ON_CONTROL(CBN_SELENDOK, CallSideComboId, OnSideSelected)
ON_CONTROL(CBN_SELENDOK, FuturesComboId, OnFuturesSelected)
ON_CONTROL(CBN_SELCHANGE, SpreadMonthComboId, OnSpreadMonthSelected)
ON_MESSAGE(WM_QOS_NOTIFY, OnLoginNotify)
ON_MESSAGE(WM_PANE_SETSYMBOL, OnSetSymbol)
ON_MESSAGE(WM_PANE_COLORSCHANGED, OnColorsChanged)
ON_MESSAGE(WM_PANE_RELOAD, OnReloadData)
ON_COMMAND(CmdRotate, OnRotate)
ON_COMMAND_RANGE(CmdCallRight, CmdPutLeft, OnShiftColumns)
ON_COMMAND_RANGE(CmdSelectCall, CmdSelectPut + 99, OnSelectRow)
ON_COMMAND(CmdFitColumns, OnFitColumns)
END_MESSAGE_MAP()

COptionPaneWnd::COptionPaneWnd() = default;
COptionPaneWnd::~COptionPaneWnd() = default;

// ---- Life

BOOL COptionPaneWnd::PreCreateWindow(CREATESTRUCT& create)
{
    // Keeps the pane's own painting off the grids, buttons and scroll bar that lie on it as child
    // windows.
    create.style |= WS_CLIPCHILDREN;
    // Windows sends WM_LBUTTONDBLCLK to a window only if its class has CS_DBLCLKS; without it
    // OnLButtonDblClk would not be called.
    if (!create.lpszClass)
        create.lpszClass = AfxRegisterWndClass(CS_DBLCLKS);
    return CPaneWnd::PreCreateWindow(create);
}

int COptionPaneWnd::OnCreate(const CREATESTRUCT* create)
{
    // The base class comes first because the children need the handle of the pane. The chain stops
    // at the first failure, and the -1 makes Windows give up creating the window.
    if (CPaneWnd::OnCreate(create) == -1 || !m_table.Create() || !m_toolTip.Create(this, 0) || !m_chooser.Create(*this)
        || !m_sideControls.Create(*this))
        return -1;
    ApplyLooks();
    return 0;
}

void COptionPaneWnd::OnDestroy()
{
    if (auto* frames = GetFrameMgr())
        frames->RemoveServerTimeNotify(this);
    m_spreads.reset();
    m_contracts.reset();
    m_feed.Suspend();
    m_feed.CloseProduct();
    // The page goes before the series: its calls and puts are plain pointers to rows that m_series
    // owns.
    m_page = {};
    m_series.Clear();
    CPaneWnd::OnDestroy();
}

// Runs for the first filling and again from Activate when a reload has come due. The inner block
// is for the first run, so that the sort order is loaded and the server time subscribed once; what
// follows it is repeated.
void COptionPaneWnd::Initialize()
{
    auto* settings = GetOptionData();
    if (!settings)
        return;
    m_isShown = true;
    m_isReloadDue = false;
    if (!IsInitialized()) {
        CPaneWnd::Initialize();
        m_sort = { settings->GetSortCall(), settings->GetSortColumn(), settings->GetSortAscending() };
        if (auto* frames = GetFrameMgr())
            frames->AddServerTimeNotify(this);
    }
    SetLayoutWindows();
    ApplyLooks();
    ReloadSeries();
}

void COptionPaneWnd::Activate(bool isShown)
{
    CPaneWnd::Activate(isShown);
    m_isShown = isShown;
    // The contracts exist in some layouts only, so the pointer is tested here and wherever else it
    // is used.
    if (m_contracts)
        m_contracts->Activate(isShown);
    // A reload that fell due while the pane was hidden is made up for by a full Initialize.
    // Otherwise the rows are shown again from m_top, with false so that this does not count as a
    // new position to save. The last branch takes hidden panes, and also a shown one that is not
    // yet initialised.
    if (isShown && m_isReloadDue)
        Initialize();
    else if (isShown && IsInitialized())
        ScrollTo(m_top, false);
    else
        m_feed.Suspend();
}

void COptionPaneWnd::Refresh()
{
    if (!IsInitialized())
        return;
    OnFitColumns();
    ApplyLooks();
    Layout();
    MarkChanged();
}

COptionModeData* COptionPaneWnd::GetOptionData()
{
    // The cast relies on the data under ModeOption being a COptionModeData; a null pointer stays
    // null.
    return static_cast<COptionModeData*>(GetModeData(ModeOption));
}

// ---- Looks

void COptionPaneWnd::ApplyLooks()
{
    // m_colors is renewed even when there are no settings, in which case the children keep their
    // former looks.
    m_colors = GetColorSetOf(this);
    auto* settings = GetOptionData();
    if (!m_colors || !settings)
        return;
    m_sideControls.ApplyColors(*m_colors);
    m_chooser.ApplyLooks(*m_colors, settings->GetFontRef(FontText));
    if (m_spreads)
        m_spreads->ApplyLooks();
    if (m_contracts)
        m_contracts->ApplyFonts(*settings);
}

LRESULT COptionPaneWnd::OnColorsChanged(WPARAM, LPARAM)
{
    ApplyLooks();
    if (m_contracts)
        m_contracts->Send(WM_PANE_COLORSCHANGED);
    RedrawAll();
    return 0;
}

void COptionPaneWnd::RedrawAll()
{
    // Children have to be named here because WS_CLIPCHILDREN leaves them out of the pane's own
    // painting. The windows are only marked, and paint themselves with the next WM_PAINT.
    RedrawWindow(nullptr, nullptr, RDW_INVALIDATE | RDW_ALLCHILDREN);
}

// ---- Edited settings

bool COptionPaneWnd::ApplySettings(const COptionModeData& edited)
{
    auto* settings = GetOptionData();
    if (!settings)
        return false;
    // The copy has to be taken before CopyFrom overwrites the settings, since the comparisons
    // below look for what has changed.
    COptionModeData old(*settings);
    settings->CopyFrom(edited);
    MarkChanged();
    // A pane that has not been filled yet just keeps the new settings; Initialize reads them
    // later.
    if (!IsInitialized())
        return true;
    // The window may be gone once the contracts have been reloaded, so the steps after
    // ReloadSeries ask the guard before they touch the pane.
    WindowGuard alive(this);
    bool isRearranged = old.GetType() != settings->GetType() || old.FieldType != settings->FieldType;
    if (isRearranged)
        settings->SetFirstCol(0);
    // Saved widths belong to the former columns, titles and font. Empty lists drop them for both
    // sides together.
    if (isRearranged || old.m_font != settings->m_font || old.GetTitleIDs() != settings->GetTitleIDs()) {
        settings->SetCallGridColWidths({});
        settings->SetPutGridColWidths({});
    }
    // The spread grid keeps its widths through a change of type or fields; just a new font
    // discards them.
    if (old.m_font != settings->m_font)
        settings->SetSpreadQuoteGridColWidths({});
    // A new arrangement begins with the place of its own.
    if (old.GetType() != settings->GetType()) {
        settings->SetActiveItem({});
        settings->SetScrollPosInfo({});
    }
    m_sort = { settings->GetSortCall(), settings->GetSortColumn(), settings->GetSortAscending() };
    CString product;
    // Case is ignored, so a product that differs in case alone keeps its state. This must come
    // before ReloadSeries, while m_feed still names the former product.
    if (settings->GetActiveSymbol(product) && product.CompareNoCase(m_feed.GetProduct()) != 0)
        ForgetFormerProduct();
    SetLayoutWindows();
    ApplyLooks();
    ReloadSeries();
    if (alive && GetPaneFrame())
        GetPaneFrame()->UpdateCaption();
    if (alive)
        RedrawAll();
    return true;
}

void COptionPaneWnd::OnModeDataChanged(CModeData* edited)
{
    // Data of another kind gives null in the cast and is ignored.
    if (auto* settings = dynamic_cast<COptionModeData*>(edited))
        ApplySettings(*settings);
}

// ---- The page ---------------------------------------------------------------------------------------------------

bool COptionPaneWnd::GetSymbolID(CString& symbol)
{
    symbol = m_feed.GetProduct();
    return !symbol.IsEmpty();
}

CString COptionPaneWnd::GetDefaultTitle(bool withSymbol)
{
    auto title = CPaneWnd::GetDefaultTitle(withSymbol);
    CString product;
    if (withSymbol && GetOptionData())
        GetOptionData()->GetActiveSymbol(product);
    auto name = product.IsEmpty() ? CString() : GetCatalogItemName(product);
    return name.IsEmpty() ? title : name + " " + title;
}

bool COptionPaneWnd::MatchesSymbol(const CString& symbol)
{
    return !COptionModeData::FindProductOf(symbol).IsEmpty();
}

LRESULT COptionPaneWnd::OnSetSymbol(WPARAM symbol, LPARAM)
{
    CString id(reinterpret_cast<const char*>(symbol));
    auto product = id.IsEmpty() ? CString() : COptionModeData::FindProductOf(id);
    // A symbol that belongs to no option product leaves the pane as it is.
    if (!product.IsEmpty())
        SetProduct(product);
    return 0;
}

void COptionPaneWnd::PassSymbol(const CString& symbol)
{
    BroadcastSymbol(symbol, false, true);
}

LRESULT COptionPaneWnd::OnLoginNotify(WPARAM kind, LPARAM record)
{
    // The kind is checked before the cast, because the record is a QosCommand only for
    // QOS_Command.
    if (IsInitialized() && kind == QOS_Command && record
        && reinterpret_cast<const QosCommand*>(record)->command == QOSC_SystemParameters)
        RedrawAll();
    return 0;
}

// ---- The grids --------------------------------------------------------------------------------------------------

BOOL COptionPaneWnd::OnNotify(WPARAM wParam, LPARAM lParam, LRESULT* result)
{
    auto* notify = AsGridNotify(wParam, lParam);
    if (!notify)
        return CPaneWnd::OnNotify(wParam, lParam, result);
    *result = 0;
    OnGridNotify(static_cast<UINT>(wParam), *notify);
    return TRUE;
}

void COptionPaneWnd::OnGridNotify(UINT code, const GridNotify& notify)
{
    auto* settings = GetOptionData();
    bool isSpread = notify.first == SpreadGridId;
    int column = notify.second;
    // Without settings the switch gets 0 in place of the code, so that one test covers the cases
    // below.
    switch (settings ? code : 0) {
    case GridHeaderClicked:
        if (isSpread || !GetPage())
            return;
        // In a transposed table a header stands for a contract and not for a field, so a click
        // selects that row instead of sorting.
        if (IsTransposed())
            return SelectRow(column, notify.first == CallGridId);
        if (column < 0 || column >= std::ssize(m_columns))
            return;
        // The grid reports a position; m_columns turns it into the column's ID, which stays valid
        // when columns are rearranged.
        m_sort.Click(notify.first == CallGridId, m_columns[column]);
        SetSort(m_sort);
        MarkChanged();
        return SortRows();
    case GridResizing:
        // Here second is a flag for the start or end of dragging, not a column.
        m_isResizingColumn = column != 0;
        return m_table.SetResizing(m_isResizingColumn);
    case GridColumnResized:
        if (m_spreads) {
            // For this code first carries the new width, whereas for a header click it is the ID
            // of the grid. That is why m_spreads, and not isSpread, decides which grid is meant.
            m_spreads->GetGrid().ResizeColumn(column, static_cast<int>(notify.first));
            return Layout(); // the arrows may need room now
        }
        m_table.ResizeColumn(column, static_cast<int>(notify.first));
        return PlaceShiftButtons();
    }
}

void COptionPaneWnd::SetFirstColumn(int column)
{
    if (auto* settings = GetOptionData())
        settings->SetFirstCol(column);
}

void COptionPaneWnd::SaveColumnWidths()
{
    auto* settings = GetOptionData();
    if (!settings || !IsInitialized())
        return;
    // Spreads stand in place of the table, so just the widths of the one on show are stored.
    if (m_spreads)
        settings->SetSpreadQuoteGridColWidths(m_spreads->GetGrid().GetWidths());
    else
        m_table.SaveColumnWidths();
    MarkChanged();
}
