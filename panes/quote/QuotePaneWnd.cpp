/*
 * Runs the life of the quote pane and routes what reaches it to the objects that hold its rows,
 * columns, grids, sorting, signals and live data. Initialize creates the grids once, then loads
 * list, titles and rows in that order, lays them out and starts the timers; OnDestroy takes the
 * parts down again before the window goes. In between, timer ticks and grid notifications are
 * sorted here by their id or code and handed on. Settings are fetched anew by each method that
 * needs them, and colors and fonts are kept here and lent to the parts.
 */
#include "panes/quote/QuotePaneWnd.h"

#include "libs/controls/FontRef.h"
#include "libs/login/QOSProxy.h"
#include "libs/quotes/RwProxy.h"
#include "pages/PageCommands.h"
#include "pages/PageViewWnd.h"
#include "panes/quote/QuoteModeData.h"
#include "panes/quote/QuotePrinter.h"
#include "services/TitleList.h"
#include "shell/AppValues.h"
#include "shell/IMainFrame.h"
#include "shell/Messages.h"
#include "ui/grid/Grid.h"
#include "ui/grid/QuoteCellDraw.h"
#include "ui/ProgressDlg.h"
#include "util/ColorSet.h"

namespace {

constexpr int SymbolPageItem = 51;
constexpr UINT CueSweepMs = 3000;
constexpr UINT SignalExpiryMs = 15000;

}

IMPLEMENT_DYNCREATE(CQuotePaneWnd, CPaneWnd)

BEGIN_MESSAGE_MAP(CQuotePaneWnd, CPaneWnd)
ON_MESSAGE(WM_QOS_NOTIFY, OnQOSDataNotify)
ON_WM_CREATE()
ON_WM_DESTROY()
ON_WM_SIZE()
ON_WM_TIMER()
ON_WM_VSCROLL()
ON_WM_MOUSEWHEEL()
ON_WM_MOUSEMOVE()
ON_WM_MOUSELEAVE()
ON_CONTROL(CBN_SELENDOK, ID_QUOTE_CATEGORIES, OnCategorySelected)
ON_CONTROL(CBN_SELENDOK, ID_QUOTE_LISTS, OnListSelected)
ON_MESSAGE(WM_PANE_SETSYMBOL, OnSetSymbol)
ON_MESSAGE(WM_PANE_LISTCHANGED, OnQOActiveSymbolListChange)
ON_MESSAGE(WM_PANE_FORCESYMBOL, OnQOInitialParam)
ON_MESSAGE(WM_PANE_COLORSCHANGED, OnColorsChanged)
ON_MESSAGE(WM_PANE_RELOAD, OnReloadData)
ON_MESSAGE(SignalResetMessage, OnSignalReset)
ON_WM_KEYDOWN()
ON_WM_SYSKEYDOWN()
ON_WM_LBUTTONDOWN()
ON_WM_SETCURSOR()
ON_COMMAND_RANGE(CmdPreviousSymbol, CmdNextSymbol, OnStepSymbol)
ON_UPDATE_COMMAND_UI_RANGE(CmdPreviousSymbol, CmdNextSymbol, OnUpdateStepSymbol)
ON_COMMAND(ID_QUOTE_EDITSYMBOLS, OnEditSymbol)
ON_UPDATE_COMMAND_UI(ID_QUOTE_EDITSYMBOLS, OnUpdateEditSymbol)
ON_COMMAND(ID_QUOTE_INSERTTYPED, OnInsertTypedSymbol)
ON_MESSAGE(WM_PROGRESS_END, OnLoadProgressEnd)
ON_MESSAGE(WM_AUTOSORT_RESULT, OnServerOrder)
ON_COMMAND(CmdPaneSettings, OnSettings)
ON_COMMAND(ID_QUOTE_AUTOWIDTH, OnAutoColumnWidth)
ON_COMMAND(LOWORD(ID_QUOTE_SORTMODE), OnSortModeButton)
ON_WM_CONTEXTMENU()
ON_COMMAND_RANGE(ID_QUOTE_ONEACROSS, ID_QUOTE_FIVEACROSS, OnGridsAcross)
ON_UPDATE_COMMAND_UI_RANGE(ID_QUOTE_ONEACROSS, ID_QUOTE_FIVEACROSS, OnUpdateGridsAcross)
ON_COMMAND(ID_QUOTE_ROTATE, OnRotate)
ON_COMMAND_RANGE(ID_COLUMNS_LEFT, ID_COLUMNS_RIGHT, OnShiftColumns)
END_MESSAGE_MAP()

CQuotePaneWnd::CQuotePaneWnd() = default;

// Defined here, where QuotePrinter.h is included: the class header only declares CQuotePrinter,
// and its unique_ptr needs the complete type to delete the printer.
CQuotePaneWnd::~CQuotePaneWnd() = default;

// ---- Life --------------------------------------------------------------------------------------------------------

BOOL CQuotePaneWnd::PreCreateWindow(CREATESTRUCT& create)
{
    // Keeps the pane's own painting from drawing over its child windows.
    create.style |= WS_CLIPCHILDREN;
    // A class registered without a background brush leaves the background to the pane's own
    // painting, so Windows doesn't erase it first.
    if (!create.lpszClass)
        create.lpszClass = AfxRegisterWndClass(0);
    return CPaneWnd::PreCreateWindow(create);
}

int CQuotePaneWnd::OnCreate(const CREATESTRUCT* create)
{
    // The tests run in order and stop at the first failure; -1 then makes Windows give up the
    // window.
    if (CPaneWnd::OnCreate(create) == -1 || !m_grids.GetControls().Create(*this) || !m_listChooser.Create(*this))
        return -1;
    ApplyColors();
    return 0;
}

void CQuotePaneWnd::OnDestroy()
{
    // Whatever works on the rows or the list stops first. The grids read the list through m_list,
    // so they are destroyed before it is released, and the base class comes last.
    m_editor.Cancel();
    m_signals.Shutdown();
    m_sorter.Stop();
    m_grids.Destroy();
    m_warrants.reset();
    m_feed.Suspend();
    m_liveRows.Clear();
    m_rows.Clear();
    m_list.reset();
    CPaneWnd::OnDestroy();
}

void CQuotePaneWnd::Initialize()
{
    auto* settings = GetQuoteModeData();
    if (!settings)
        return;
    m_isShown = true;
    m_isDataPending = false;
    // Activate calls Initialize again when data is pending. Creation is then skipped and only the
    // loading below is repeated.
    if (!IsInitialized()) {
        m_sorter.ReadSettings();
        settings->RebuildCheckedAlertIDs();
        if (IsWarrantAnalysis())
            settings->SetShowTitle(0);
        m_grids.GetControls().ShowSettings(*settings);
        // The grids get the address of the member, not of the list, so they see a list that
        // replaces the present one.
        m_grids.Create(&m_list);
        // Has to come before CreateFonts and the choice of the list, which both test m_warrants.
        CreateWarrantAnalysis();
        m_signals.SetSignalUI(std::make_shared<CQuotePaneSignalUIEventAdapter>(m_hWnd));
    }
    // Colors come before fonts because CreateFonts passes both to the warrant analysis, and skips
    // that while m_colors is null.
    ApplyColors();
    CreateFonts();
    m_listChooser.FillCategories(*settings);
    // If the analysis couldn't be created, m_warrants is empty and the pane loads the symbols of
    // its stored list instead.
    if (m_warrants)
        settings->SetListID(m_warrants->FindWarrants());
    else
        settings->LoadListSymbols();
    GetNewStockListData();
    ReloadTitleList();
    m_columns.Freeze();
    ReloadRows(true);
    m_grids.Configure();
    // When the active symbol can't be selected, the cursor goes to the first row, whose symbol
    // becomes the active one, and the screen starts at the top.
    if (!m_grids.SyncSelectionToActiveSymbol()) {
        m_rows.PlaceCursor(0);
        settings->SetActiveSymbol(m_rows.GetCursorSymbol(), TRUE, FALSE);
        settings->SetScreenStart(0);
    }
    FillListSelector();
    Layout(true);
    StartTitleLevelTimer();
    StartCycleTimer();
    StartRefreshTimers();
    CPaneWnd::Initialize();
    OnCursorRowChanged(false, false);
}

void CQuotePaneWnd::Activate(bool isShown)
{
    CPaneWnd::Activate(isShown);
    m_isShown = isShown;
    m_signals.Activate(isShown);
    // Pending data calls for a full reload, which Initialize ends by clearing the flag's cause.
    // Otherwise the subscription is renewed, on hiding as well as on showing.
    if (isShown && m_isDataPending)
        Initialize();
    else
        SubscribeVisibleRows();
    if (m_list)
        m_list->SetShown(isShown);
}

void CQuotePaneWnd::OnOptionChanged(int isLive)
{
    m_grids.EnableServerTime(isLive != 0);
}

// ---- Settings and looks ------------------------------------------------------------------------------------------

CQuoteModeData* CQuotePaneWnd::GetQuoteModeData() const
{
    // A null from GetModeData stays null through the cast, and that is what callers test for.
    return static_cast<CQuoteModeData*>(GetModeData(ModeQuote));
}

bool CQuotePaneWnd::IsWarrantAnalysis() const
{
    auto* settings = GetQuoteModeData();
    return settings && settings->GetShowType() == CQuoteModeData::ShowWarrantAnalysis;
}

// Warrants share their window with a chart.
bool CQuotePaneWnd::FitFont()
{
    CRect client;
    GetClientRect(client);
    auto* settings = GetQuoteModeData();
    // A client area of 1200 by 800 leaves a warrant table 900 by 400. Other panes get SHRT_MAX
    // both ways, which in practice sets no limit.
    auto room = IsWarrantAnalysis() ? CSize(client.Width() * 3 / 4, client.Height() / 2) : CSize(SHRT_MAX, SHRT_MAX);
    return settings && !client.IsRectEmpty() && settings->FitFontTo(room);
}

void CQuotePaneWnd::CreateFonts()
{
    FitFont();
    auto* settings = GetQuoteModeData();
    auto textFont = settings ? settings->CreateFont(FontText) : nullptr;
    // Without settings or a new font the present fonts stay in use.
    if (!textFont)
        return;
    // The selectors let go of the old font before it ends.
    m_listChooser.ApplyFont(*textFont);
    m_textFont = std::move(textFont);
    m_digitFont = settings->CreateFont(FontDigit);
    m_captionFont = settings->CreateLargerFont(0);
    CClientDC dc(this);
    // One full-width character sets the text height, so it doesn't depend on what the rows hold.
    m_grids.SetRowTextHeight(m_textFont->CalcTextSize(&dc, "國").cy);
    if (m_warrants && m_colors)
        m_warrants->ApplyLooks(*m_colors, *m_textFont->GetFont());
}

void CQuotePaneWnd::Refresh()
{
    if (!IsInitialized())
        return;
    // The order counts: the layout needs the new row height, and the widths are measured with the
    // new fonts.
    CreateFonts();
    Layout(true);
    m_widths.FitAll(true);
    MarkPageChanged(ContentChange);
}

void CQuotePaneWnd::ApplyColors()
{
    m_colors = GetColorSetOf(this);
    m_grids.ApplyColors(m_colors);
    if (m_colors)
        m_listChooser.ApplyColors(*m_colors);
}

LRESULT CQuotePaneWnd::OnColorsChanged(WPARAM, LPARAM)
{
    ApplyColors();
    if (m_warrants && m_colors && m_textFont)
        m_warrants->ApplyLooks(*m_colors, *m_textFont->GetFont());
    // The grids are child windows, so they must be invalidated along with the pane. Painting
    // follows later, not within this call.
    RedrawWindow(nullptr, nullptr, RDW_INVALIDATE | RDW_ALLCHILDREN);
    return 0;
}

// ---- Timers ------------------------------------------------------------------------------------------------------

void CQuotePaneWnd::StartRefreshTimers()
{
    auto* settings = GetQuoteModeData();
    if (!settings)
        return;
    auto runWhile = [this](bool isOn, Timer timer, CQuoteLiveRows::Cue cue) {
        // KillTimer succeeds only if the timer was running, so cues are cleared and the grids
        // redrawn just once, when the setting goes from on to off.
        if (isOn)
            SetTimer(timer, CueSweepMs, nullptr);
        else if (KillTimer(timer)) {
            m_liveRows.ClearCues(cue);
            m_grids.Redraw();
        }
    };
    runWhile(settings->GetBkCue(), PriceCueTimer, CQuoteLiveRows::TradeCue);
    runWhile(settings->GetSignalCue(), FieldCueTimer, CQuoteLiveRows::QuoteCue);

    auto showsMessages = settings->GetShowMessageField() != 0;
    m_signals.SetModeData({ settings->GetCheckedAlertIDs(), settings->GetAlertConditions(), showsMessages });
    if (showsMessages)
        SetTimer(SignalTimer, SignalExpiryMs, nullptr);
    else
        KillTimer(SignalTimer);
}

void CQuotePaneWnd::StartCycleTimer()
{
    auto* settings = GetQuoteModeData();
    // The setting is in seconds: 5 becomes 5000 ms. Setting a timer that already runs replaces it,
    // so calling this again restarts the interval.
    if (settings && settings->GetCycleMode())
        SetTimer(CycleTimer, static_cast<UINT>(settings->GetCycleTime()) * 1000, nullptr);
    else
        KillTimer(CycleTimer);
}

void CQuotePaneWnd::StartTitleLevelTimer()
{
    auto* titles = m_columns.GetTitles();
    // A single level has nothing to alternate with, and a time of zero or less turns the cycling
    // off.
    if (titles && titles->GetLevelCount() > 1 && titles->GetCycleTime() > 0)
        SetTimer(TitleLevelTimer, static_cast<UINT>(titles->GetCycleTime()) * 1000, nullptr);
    else
        KillTimer(TitleLevelTimer);
}

void CQuotePaneWnd::OnTimer(UINT_PTR id)
{
    if (id == SignalTimer) // messages age in the background too
        return m_signals.OnExpiryTick();
    auto* settings = GetQuoteModeData();
    // Ticks are dropped while a column is being resized, the pane is closing or hidden, or its
    // page or view isn't the active one. A pane without a page view skips that last test. The
    // timers keep running, so work resumes with the next tick.
    if (!settings || !m_columns.GetTitles() || m_grids.IsResizing() || IsClosing() || !m_isShown
        || (GetPageView() && !(IsInActivePage() && IsInActiveView())))
        return;
    switch (id) {
    case CQuoteColumnWidths::TimerId:
        return m_widths.OnTimer(m_liveRows.GetLongestTexts());
    case PriceCueTimer:
        return m_liveRows.ExpireCues(CQuoteLiveRows::TradeCue);
    case FieldCueTimer:
        return m_liveRows.ExpireCues(CQuoteLiveRows::QuoteCue);
    case CycleTimer:
        if (IsBusy() || !settings->GetCycleMode() || !m_grids.GetPaging().NeedsVScroll())
            return;
        // Sent as a scroll bar message with the bar's handle, so the automatic page turn takes the
        // same path through OnVScroll as a user's click.
        SendMessage(
            WM_VSCROLL, SB_PAGEDOWN, reinterpret_cast<LPARAM>(m_grids.GetControls().GetScrollBar().GetSafeHwnd()));
        return;
    case TitleLevelTimer:
        if (IsBusy())
            return;
        m_columns.ShowLevel(m_columns.GetLevel() + 1);
        return m_grids.ShowTitleLevel();
    }
}

// ---- The grids ---------------------------------------------------------------------------------------------------

BOOL CQuotePaneWnd::OnNotify(WPARAM wParam, LPARAM lParam, LRESULT* result)
{
    // A null means the notification isn't from a grid and belongs to the base class.
    auto* notify = AsGridNotify(wParam, lParam);
    if (!notify)
        return CPaneWnd::OnNotify(wParam, lParam, result);
    *result = 0;
    OnGridNotify(static_cast<UINT>(wParam), *notify);
    return TRUE;
}

// The meaning of the two numbers depends on the code. For a resized column, second is the column
// and first its new width; for a header click or a double click on a border, only second is read,
// as the column.
void CQuotePaneWnd::OnGridNotify(UINT code, const GridNotify& notify)
{
    switch (code) {
    case GridHeaderClicked:
        return m_sorter.OnHeaderClicked(notify.second);
    case GridColumnResized:
        if (m_widths.SetWidth(notify.second, static_cast<int>(notify.first)))
            MarkPageChanged(ContentChange);
        return;
    case GridBorderDoubleClicked:
        if (m_columns.GetField(notify.second) && m_widths.FitColumn(notify.second))
            MarkPageChanged(ContentChange);
        return;
    case GridResizing:
        // Dragging a border means the user chooses the width, so automatic fitting is turned off.
        // This runs at both the start and the end of a drag, and second tells which.
        if (auto* settings = GetQuoteModeData())
            settings->SetAutoColumnWidth(0);
        return m_grids.SetResizing(notify.second != 0);
    case GridRowClicked:
        if (!m_grids.SelectRow(static_cast<UINT>(notify.first), notify.second))
            return;
        // A click on the row that already has the cursor is neither announced nor passed to the
        // page rule.
        OnCursorRowChanged(m_rows.HasCursorMoved(), m_rows.HasCursorMoved());
        return RefreshActiveCell();
    }
}

// The result borrows the titles, the buffer and the fonts. CreateFonts frees the old fonts, so the
// content must not be kept across it. Without settings it is empty.
QuoteGridContent CQuotePaneWnd::GetGridContent()
{
    auto* settings = GetQuoteModeData();
    if (!settings)
        return {};
    return {
        .titles = m_columns.GetTitles(),
        .buffer = &m_liveRows.GetBuffer(),
        .textFont = m_textFont.get(),
        .digitFont = m_digitFont.get(),
        .sortField = m_sorter.GetSort().field,
        .sortMark = m_sorter.GetSort().state,
        .showsUpDownSymbol = settings->GetShowUpDownSymbol() != 0,
        .showsPriceMarker = settings->GetShowSuttle() != 0,
        .isWarrantView = settings->GetShowType() == CQuoteModeData::ShowWarrantAnalysis,
    };
}

CString CQuotePaneWnd::GetCursorMarkText()
{
    auto* settings = GetQuoteModeData();
    // The text mark stands in only when the settings don't show the cursor itself.
    return settings && !settings->ShowCursor ? GetMoreMark(this) : CString();
}

// ---- The page ----------------------------------------------------------------------------------------------------

bool CQuotePaneWnd::GetSymbolID(CString& symbol)
{
    symbol = m_rows.GetCursorSymbol();
    return !symbol.IsEmpty();
}

CString CQuotePaneWnd::GetDefaultTitle(bool withSymbol)
{
    auto title = CPaneWnd::GetDefaultTitle(withSymbol);
    auto* settings = GetQuoteModeData();
    CString name;
    if (withSymbol && settings)
        GetListDisplayName(settings->GetStoredListID().GetType(), settings->GetStoredListID().GetID(), name);
    // A list named "Tech" and a title "Quotes" give "Tech Quotes". Without a name, or when no
    // symbol is wanted, the plain title remains.
    return name.IsEmpty() ? title : name + " " + title;
}

CPageSplitWnd* CQuotePaneWnd::GetPageSplitObject() const
{
    auto* view = GetPageView();
    // Despite its name, IsSplitterTracking returns the split window being dragged, or null when
    // there is none.
    return view ? view->IsSplitterTracking() : nullptr;
}

HCURSOR CQuotePaneWnd::GetPageToolCursor()
{
    HCURSOR cursor = nullptr;
    return GetPageCursor(&cursor) ? cursor : nullptr;
}

void CQuotePaneWnd::OpenSymbolPage(CStockKey* key, CStockList* list)
{
    OpenUrlItem(SymbolPageItem, BuildSymbolSyncText(key, list, true));
}

void CQuotePaneWnd::AnnounceSymbol(const CString& symbol)
{
    // The analysis and its stored symbol are brought up to date before other panes hear of the
    // symbol.
    if (m_warrants) {
        GetQuoteModeData()->SetWrtActiveID(symbol);
        m_warrants->OnSymbolAnnounced(symbol);
    }
    BroadcastSymbol(symbol, false, true);
}
