/*
 * Keeps a table, a bar chart and up to three side parts on the same order, selection and figures
 * of a market's groups. Rows are addressed by position: m_groups holds the order and m_figures
 * runs parallel to it, so figures are read again when the order changes. Notifications enter at
 * OnRwDataNotify, which reloads the groups or refreshes single rows; LoadGroup, ApplyOrder and
 * ReadFigures carry a reload to table and chart. What the user chooses goes into the settings,
 * from which the parts read it back. OnCreate makes the windows, but most handlers do nothing
 * until Initialize has run.
 */
#include "panes/sector/SectorPaneWnd.h"

#include "libs/controls/FontRef.h"
#include "libs/login/QOSProxy.h"
#include "pages/pane/PaneCommands.h"
#include "pages/pane/PaneMessages.h"
#include "pages/pane/PrintChild.h"
#include "pages/pane/SymbolCommands.h"
#include "panes/sector/SectorCommands.h"
#include "panes/sector/SectorModeData.h"
#include "shell/AppValues.h"
#include "shell/IMainFrame.h"
#include "util/ColorSet.h"
#include "util/Services.h"
#include "util/SysParam.h"

IMPLEMENT_DYNCREATE(CSectorPaneWnd, CPaneWnd)

BEGIN_MESSAGE_MAP(CSectorPaneWnd, CPaneWnd)
ON_WM_CREATE()
ON_WM_DESTROY()
ON_WM_SIZE()
ON_WM_ERASEBKGND()
ON_WM_TIMER()
ON_MESSAGE(WM_QOS_NOTIFY, OnLoginNotify)
ON_MESSAGE(WM_PANE_COLORSCHANGED, OnColorSetChanged)
ON_MESSAGE(WM_PANE_RELOAD, OnPaneReload)
ON_CONTROL(QOTCN_SELCHANGE, SectorTabsId, OnTabSelected)
ON_CONTROL(QOTCN_ROTATE, SectorTabsId, OnTabRotation)
ON_COMMAND(CmdPaneSettings, OnSettingsCommand)
ON_COMMAND_RANGE(CmdFontLarger, CmdFontDefault, OnFontSizeCommand)
ON_COMMAND(CmdAddMenuSymbol, OnAddToList)
ON_COMMAND_RANGE(CmdShowTitle, CmdSectorShowSuttle, OnToggleCommand)
ON_UPDATE_COMMAND_UI_RANGE(CmdShowTitle, CmdSectorShowSuttle, OnUpdateToggle)
ON_WM_CONTEXTMENU()
ON_WM_KEYDOWN()
ON_WM_MOUSEWHEEL()
ON_WM_SETCURSOR()
ON_WM_LBUTTONDOWN()
ON_WM_MOUSEMOVE()
ON_WM_LBUTTONUP()
ON_WM_CANCELMODE()
END_MESSAGE_MAP()

namespace {

constexpr int PaneTabsHeight = 18;
// Indexed by SideKind, so the order has to match that enum. The same index gives the child window
// its id: Scatter, the third, gets 8029 + 2 = 8031.
constexpr const char* SideClasses[] = { "CSectorIdxInfoFI", "CSectorIdxInfo", "CSectorDynamic" };
constexpr UINT FirstSideId = 8029;

void Place(CWnd& window, const CRect& rect)
{
    // A part without room is shrunk to nothing as well as hidden, so no old rectangle remains with
    // it.
    bool isShown = !rect.IsRectEmpty();
    window.MoveWindow(isShown ? rect : CRect());
    window.ShowWindow(isShown ? SW_SHOW : SW_HIDE);
}

}

// ---- Life ---------------------------------------------------------------------------------------------------------

BOOL CSectorPaneWnd::PreCreateWindow(CREATESTRUCT& create)
{
    // Keeps the pane's own drawing out of the areas of its child windows, which would flicker
    // otherwise.
    create.style |= WS_CLIPCHILDREN;
    return CPaneWnd::PreCreateWindow(create);
}

int CSectorPaneWnd::OnCreate(const CREATESTRUCT* create)
{
    // The base class comes first because the children need a parent window. Without settings
    // creation fails, which is why the other methods use GetSettings() without asking for null.
    if (CPaneWnd::OnCreate(create) == -1 || !GetSettings() || !m_chart.Create(this, SectorChartId)
        || !m_tabs.Create(WS_CHILD | WS_CLIPCHILDREN, CRect(), this, SectorTabsId)
        || !m_table.Create(this, SectorTableId))
        return -1;
    // A class name that isn't registered yields no object and leaves its entry in m_side null. The
    // pane still works then, so each use of m_side has to allow for null.
    for (int kind = 0; kind < SideKindCount; ++kind) {
        auto* made = CRuntimeClass::FromName(SideClasses[kind]);
        std::unique_ptr<CObject> object(made ? made->CreateObject() : nullptr);
        auto* part = dynamic_cast<SectorSidePart*>(object.get());
        if (!part)
            continue;
        // Until the cast has succeeded, object owns the new instance and deletes it on continue.
        // From here m_side is the owner, also if CreatePart fails.
        object.release();
        m_side[kind].reset(part);
        if (!part->CreatePart(this, FirstSideId + static_cast<UINT>(kind)))
            return -1;
    }
    return 0;
}

void CSectorPaneWnd::OnDestroy()
{
    MarkClosing();
    // The parts read groups through the pane, so they go before the groups are unloaded.
    for (auto& part : m_side)
        part.reset();
    m_groups.Unload();
    CPaneWnd::OnDestroy();
}

CSectorModeData* CSectorPaneWnd::GetSettings() const
{
    return static_cast<CSectorModeData*>(GetModeData(ModeSector));
}

void CSectorPaneWnd::Initialize()
{
    auto& settings = *GetSettings();
    // Read before anything is loaded, and applied only after LayoutParts, when the table has its
    // rows and its size.
    int firstRow = static_cast<int>(settings.GetScreenStart(CSectorModeData::PartTable));
    // Initialize runs again when the pane is reloaded; the catalog is read only the first time.
    if (!IsInitialized())
        m_groups.ReadCatalog();
    CPaneWnd::Initialize();
    m_isShown = true;
    m_isDataPending = false;
    m_dividers
        = SectorDividers::FromPairs(settings.GetSeparateRate(), settings.GetShowIdxInfo(), settings.GetShowScatter());
    // Has to precede Start(), in which the parts may already ask for settings and groups.
    LoadGroup();
    ApplyLooks();
    ForEachSide([](SectorSidePart& part) { part.Start(); });
    LayoutParts();
    m_table.SetTopRow(firstRow);
    UpdateTimer();
    RefreshCellTabNames();
}

void CSectorPaneWnd::Activate(bool isShown)
{
    CPaneWnd::Activate(isShown);
    // Before initialization m_isShown stays untouched, as the exchange is then skipped. Afterwards
    // it stores the new state and ends the call if nothing has changed.
    if (!IsInitialized() || std::exchange(m_isShown, isShown) == isShown)
        return;
    // Catches up on what OnRwDataNotify only noted while the pane was hidden. However many
    // notifications came, the catalog is read once.
    if (isShown && std::exchange(m_isDataPending, false))
        m_groups.ReadCatalog();
    // Needed on every return, since hiding has unloaded the groups. The parts are told afterwards,
    // so they find them loaded.
    if (isShown)
        LoadGroup();
    ForEachSide([&](SectorSidePart& part) { part.OnPaneActivate(isShown); });
    if (isShown) {
        LayoutParts();
    } else {
        m_groups.Unload(); // only now that no part reads from it
        m_figures.clear();
    }
    UpdateTimer();
}

// ---- The groups and their figures ---------------------------------------------------------------------------------

void CSectorPaneWnd::LoadGroup()
{
    auto& settings = *GetSettings();
    m_groups.Load(settings);
    m_tabs.FillTabs(settings.GetNationalIndex());
    m_tabs.SelectKind(settings.GetType());
    ApplyOrder();
    // If the stored symbol isn't in this group, the first row is selected. This comes after
    // ApplyOrder, so it is the first in the sorted order. An empty group leaves the stored symbol
    // alone, so it can be found again once rows arrive.
    if (GetGroupCount() > 0 && m_groups.FindPosition(settings.GetActiveSymbolID(CSectorModeData::PartTable)) < 0)
        settings.SetActiveSymbolID(CSectorModeData::PartTable, GetGroupSymbol(0));
}

void CSectorPaneWnd::ReadFigures()
{
    // Leaves exactly one entry for each position; OnMemberChanged relies on that when it indexes
    // m_figures.
    m_figures.clear();
    for (int position = 0; position < GetGroupCount(); ++position)
        m_figures.push_back(ReadSectorFigures(*GetGroupKey(position), m_groups.HasMarketQuote(), GetMarketKey(0)));
}

const SectorFigures& CSectorPaneWnd::GetFigures(int position) const
{
    // Static because a reference to it is returned.
    static const SectorFigures none;
    return position >= 0 && position < std::ssize(m_figures) ? m_figures[position] : none;
}

double CSectorPaneWnd::GetLargestCompared() const
{
    // Missing values count as 0: -3, 2 and none give 3. The result is 0 when there are no figures,
    // which a caller that divides by it has to expect.
    double largest = 0;
    for (auto& figures : m_figures)
        largest = std::max(largest, std::abs(figures.GetCompared(GetSettings()->GetType()).value_or(0)));
    return largest;
}

// Puts the rows into the order of the settings.
void CSectorPaneWnd::ApplyOrder()
{
    auto& settings = *GetSettings();
    // Each sort starts from the group's own order and not from the result of the last one. The
    // figures are read for that order first, because GetSortValues looks them up by position, and
    // once more after sorting, because the positions have moved.
    m_groups.ResetOrder();
    ReadFigures();
    if (int column = settings.GetSortColumn(); settings.GetSortType() != CSectorModeData::SortNone && column >= 0) {
        bool isDescending = settings.GetSortType() == CSectorModeData::SortDescending;
        // Names are compared as text and can't pass through the numbers of GetSortValues.
        if (column == SectorName)
            m_groups.SortByName(isDescending);
        else
            m_groups.SortByValue(GetSortValues(column), isDescending);
        ReadFigures();
    }
    m_table.OnRowsChanged();
    m_table.Invalidate(FALSE);
    m_chart.Invalidate(FALSE);
}

std::vector<double> CSectorPaneWnd::GetSortValues(int column) const
{
    auto valueOf = [&](int position) -> std::optional<double> {
        auto& figures = GetFigures(position);
        switch (column) {
        case SectorTime:
            return GetGroupKey(position)->GetField(market::FieldTime);
        case SectorIndex:
            return GetGroupKey(position)->GetField(market::FieldPrice);
        case SectorChange:
            return figures.change;
        case SectorChangeRatio:
            return figures.changeRatio;
        // A share is the turnover divided by the same market total in every row, so turnover alone
        // gives the same order.
        case SectorTurnover:
        case SectorShare:
            return figures.turnover;
        case SectorAverageShare:
            return figures.averageShare;
        case SectorShareDifference:
            return figures.GetShareDifference();
        default:
            return figures.GetCompared(GetSettings()->GetType());
        }
    };
    // A missing value becomes the lowest double: such rows come last when sorting downwards and
    // first when sorting upwards.
    std::vector<double> values;
    for (int position = 0; position < GetGroupCount(); ++position)
        values.push_back(valueOf(position).value_or(std::numeric_limits<double>::lowest()));
    return values;
}

// Downwards first, then upwards, then as the group has them.
void CSectorPaneWnd::SortBy(int column)
{
    auto& settings = *GetSettings();
    // Another column starts from SortNone, so the first call for it gives the type after that. The
    // modulus leads from SortAscending back to 0.
    int type = column == settings.GetSortColumn() ? settings.GetSortType() : CSectorModeData::SortNone;
    settings.SetSortType((type + 1) % (CSectorModeData::SortAscending + 1));
    settings.SetSortColumn(column);
    ApplyOrder();
    // The selected row may have moved out of sight through the new order.
    m_table.ShowPosition(GetSelectedPosition());
    MarkDocModified(ViewChange);
}

int CSectorPaneWnd::GetSelectedPosition() const
{
    return m_groups.FindPosition(GetSettings()->GetActiveSymbolID(CSectorModeData::PartTable));
}

void CSectorPaneWnd::SelectGroup(const CString& symbol)
{
    auto& settings = *GetSettings();
    // Both positions are taken before the settings change, since GetSelectedPosition reads the
    // symbol from there.
    int before = GetSelectedPosition(), position = m_groups.FindPosition(symbol);
    // Also scrolls to a row that is already selected; only then does the method stop for lack of a
    // change.
    if (position >= 0)
        m_table.ShowPosition(position);
    if (position < 0 || position == before)
        return;
    settings.SetActiveSymbolID(CSectorModeData::PartTable, symbol);
    // Just the name cells of the old and the new row are repainted. InvalidateCell counts from the
    // top row, which ShowPosition may have moved: position 12 under top row 10 is row 2.
    for (int each : { before, position })
        m_table.InvalidateCell(each - m_table.GetTopRow(), SectorName);
    TellSourceChanged();
    MarkDocModified(ViewChange);
}

void CSectorPaneWnd::ChooseGroup(int position)
{
    auto symbol = GetGroupSymbol(position);
    if (symbol.IsEmpty())
        return;
    SelectGroup(symbol);
    // Stays the last step, because the broadcast can destroy the pane. The symbol is a local copy
    // for the same reason.
    BroadcastSymbol(symbol, false, true);
}

void CSectorPaneWnd::OpenGroup(int position)
{
    if (auto symbol = GetGroupSymbol(position); !symbol.IsEmpty())
        BroadcastSymbol(symbol, true, true);
}

CStockKey* CSectorPaneWnd::GetSourceKey(int source) const
{
    if (source == SourceTable)
        return GetGroupKey(GetSelectedPosition());
    // Asks m_side and not GetSide, so the panel's selection counts even while the panel is
    // switched off.
    auto& panel = m_side[FundFlow];
    return source == SourceFundFlow && panel ? panel->GetSelectedKey() : nullptr;
}

void CSectorPaneWnd::OnScatterItemClicked(const CString& symbol)
{
    // Does nothing if the panel isn't shown or has this symbol selected already, in whatever case
    // it is written.
    if (auto* panel = GetSide(FundFlow);
        panel && symbol.CompareNoCase(GetSettings()->GetActiveSymbolID(CSectorModeData::PartFundFlow)) != 0)
        panel->SelectSymbol(symbol);
}

void CSectorPaneWnd::OnFundFlowSelected()
{
    if (auto* panel = GetSide(IndexInfo))
        panel->OnSourceChanged();
}

// ---- Notifications ------------------------------------------------------------------------------------------------

int CSectorPaneWnd::OnRwDataNotify(const DataNotify& notify)
{
    if (!IsInitialized())
        return 0;
    bool isNewCatalog = notify.GetInfoTable() == market::InfoMoneyFlow;
    // A change of groups counts only while there are no rows, that is, while the pane still waits
    // for its group. With rows present it doesn't cause a reload.
    bool isNewGroups = notify.GetKind() == RWS_ExchChange || notify.AsExchSymbolChange()
        || ((notify.GetGroupKind() || notify.AsGroupChange()) && GetGroupCount() == 0);
    // Nothing is loaded while hidden, so the need is only noted for Activate. The |= keeps an
    // ordinary quote from clearing an earlier note.
    if (!m_isShown) {
        m_isDataPending |= isNewCatalog || isNewGroups;
        return 0;
    }
    m_groups.OnDataNotify(notify);
    if (isNewCatalog)
        m_groups.ReadCatalog();
    if (isNewCatalog || isNewGroups) {
        // The groups are loaded before the parts are told, so that they read the new ones. The
        // layout follows because it depends on the number of rows.
        LoadGroup();
        ForEachSide([](SectorSidePart& part) { part.OnMarketChanged(); });
        TellSourceChanged();
        LayoutParts();
    } else if (notify.IsQuote()) {
        CString symbol = notify.GetSymbolID();
        // For a symbol that is no row the position is -1, and OnMemberChanged returns at once.
        OnMemberChanged(m_groups.FindPosition(symbol));
        // Ends at the first null key. A quote of the market itself changes the shares of all rows.
        for (int index = 0; auto* key = GetMarketKey(index); ++index) {
            if (key->IsMyID(symbol))
                OnMarketChanged();
        }
    }
    ForEachSide([&](SectorSidePart& part) { part.OnDataNotify(notify); });
    return 1;
}

void CSectorPaneWnd::OnMemberChanged(int position)
{
    auto* key = GetGroupKey(position);
    if (!key)
        return;
    // Stores the new figures and keeps the old ones for comparison. They are stored before
    // PutOffRepaint is asked, so they are up to date even when no repaint follows.
    auto before
        = std::exchange(m_figures[position], ReadSectorFigures(*key, m_groups.HasMarketQuote(), GetMarketKey(0)));
    if (before == GetFigures(position) || PutOffRepaint())
        return;
    // The row keeps its place although its sort value may have changed; OrderTimer sorts again
    // later.
    m_table.MarkChanged(position, before);
    m_chart.InvalidateBar(position);
}

// All shares are parts of the market's turnover.
void CSectorPaneWnd::OnMarketChanged()
{
    // The groups stay the same here, so the copy has as many entries as the new figures and can be
    // indexed by the same positions.
    auto before = m_figures;
    ReadFigures();
    if (before == m_figures || PutOffRepaint())
        return;
    for (int position = 0; position < GetGroupCount(); ++position)
        m_table.MarkChanged(position, before[position]);
    m_chart.Invalidate(FALSE);
}

LRESULT CSectorPaneWnd::OnLoginNotify(WPARAM kind, LPARAM record)
{
    if (!IsInitialized() || kind != QOS_Command || !record)
        return 0;
    int command = reinterpret_cast<const QosCommand*>(record)->command;
    if (command == QOSC_State) {
        // Sent and not posted, because record is a pointer that may not outlive this call.
        ForEachSide([&](SectorSidePart& part) { part.GetWindow().SendMessage(WM_QOS_NOTIFY, kind, record); });
    } else if (command == QOSC_QuoteGrids || command == QOSC_QuoteGridLines) {
        RepaintAll();
    }
    return 0;
}

LRESULT CSectorPaneWnd::OnPaneReload(WPARAM, LPARAM)
{
    // A hidden pane has no groups to reload; Activate loads them when it is shown.
    if (!IsInitialized() || !m_isShown)
        return 0;
    m_groups.ReloadData();
    ReadFigures();
    ForEachSide([](SectorSidePart& part) { part.ReloadData(); });
    RepaintAll();
    return 0;
}

// ---- The parts ----------------------------------------------------------------------------------------------------

SectorSidePart* CSectorPaneWnd::GetSide(SideKind kind) const
{
    auto& settings = *GetSettings();
    // Fund flow and index info share one setting, the scatter has its own. The result can be null
    // even when wanted, if the part's class wasn't registered.
    bool isWanted = kind == Scatter ? settings.GetShowScatter() : settings.GetShowIdxInfo();
    return isWanted ? m_side[kind].get() : nullptr;
}

void CSectorPaneWnd::TellSourceChanged()
{
    ForEachSide([](SectorSidePart& part) { part.OnSourceChanged(); });
}

bool CSectorPaneWnd::HasBarColumn() const
{
    return GetSettings()->GetShowChart() && GetSettings()->GetLayout() == CSectorModeData::LayoutBeside;
}

void CSectorPaneWnd::ApplyLooks()
{
    auto& settings = *GetSettings();
    if (auto* font = settings.GetFontRef(FontText))
        m_tabs.SetTabFont(font->GetFont(), FALSE);
    m_tabs.SetTabRotate(settings.GetChartRotate());
    if (auto* colors = GetColorSetOf(this))
        m_tabs.SetBKColor(colors->GetStyleColumn(), colors->GetColor(ColorPaneBack));
    m_table.ApplySettings();
    m_table.ApplyColors();
}

void CSectorPaneWnd::UpdateTimer()
{
    // SetTimer with an id in use replaces that timer, so this can be called after any change. The
    // setting is in seconds: 5 becomes 5000 ms.
    if (m_isShown && GetSettings()->GetChartRotate())
        SetTimer(ChartTimer, static_cast<UINT>(GetSettings()->GetChartCycleTime()) * 1000, nullptr);
    else
        KillTimer(ChartTimer);
    // A setting of 0 or less still gives a full second between two sorts.
    if (m_isShown)
        SetTimer(OrderTimer, static_cast<UINT>(std::max(Services().GetSysParam()->FieldAutoSortSecs, 1)) * 1000);
    else
        KillTimer(OrderTimer);
}

void CSectorPaneWnd::OnTimer(UINT_PTR id)
{
    if (id == OrderTimer) {
        // A tick during IsBusy() is dropped, so rows don't move then; the next one sorts.
        if (IsInitialized() && !IsBusy() && GetSettings()->GetSortType() != CSectorModeData::SortNone)
            ApplyOrder();
        return;
    }
    // Kinds count from 1. At KindShareDifference the remainder is 0, so the next kind is 1 again.
    // The national index has a single tab and nothing to rotate.
    if (id != ChartTimer)
        Default();
    else if (IsInitialized() && !IsBusy() && !GetSettings()->GetNationalIndex())
        ShowKind(GetSettings()->GetType() % CSectorModeData::KindShareDifference + 1);
}

void CSectorPaneWnd::ShowKind(int kind)
{
    auto& settings = *GetSettings();
    // Comes first, because the figures to compare, and with them the bars and their sort values,
    // depend on the type in the settings.
    settings.SetType(kind);
    m_tabs.SelectKind(kind);
    // Only the order by the bars depends on the kind; for other columns the rows can stay.
    if (settings.GetSortColumn() == SectorBar)
        ApplyOrder();
    m_table.RecalcLayout(); // the heading of the bars
    m_table.Invalidate(FALSE);
    m_chart.Invalidate(FALSE);
}

LRESULT CSectorPaneWnd::OnColorSetChanged(WPARAM, LPARAM)
{
    if (!IsInitialized())
        return 0;
    ApplyLooks();
    // Goes over m_side and not ForEachSide, so parts that are switched off get the colors too and
    // have them when they show again.
    for (auto& part : m_side) {
        if (part)
            part->OnColorChange();
    }
    RepaintAll();
    return 0;
}

void CSectorPaneWnd::Refresh()
{
    if (!IsInitialized())
        return;
    // Before the layout, which takes header and row heights from the table.
    ApplyFont();
    LayoutParts();
    MarkDocModified(ContentChange);
}

void CSectorPaneWnd::ApplyFont()
{
    ApplyLooks();
    for (auto& part : m_side) {
        if (part)
            part->OnFontChange();
    }
}

void CSectorPaneWnd::OnSize(UINT, int width, int height)
{
    // A minimized window reports zero size; the last layout is kept then.
    if (width > 0 && height > 0 && IsInitialized())
        LayoutParts();
}

void CSectorPaneWnd::LayoutParts()
{
    auto& settings = *GetSettings();
    CRect client;
    GetClientRect(client);
    // For a client area of 800 by 400 the font has to suit 600 by 300. If it changes, the parts
    // get it here, before their heights are asked below.
    if (settings.FitFontTo({ client.Width() * 3 / 4, client.Height() * 3 / 4 })) // its tables take their part
        ApplyFont();
    auto *font = settings.GetFontRef(FontText), *captionFont = settings.GetLargerFontRef(FontText);
    if (!font || !captionFont)
        return;
    bool hasTabs = settings.GetShowTab() && !IsMainFrameDispMode2(this);
    // The two panels are passed as one flag, true only if both are there. A caption font of height
    // 16 gives a caption of 24, by the same formula as in Draw; both have to change together.
    m_places = ArrangeSectorPane({ .client = client.Size(),
        .captionHeight = settings.GetShowTitle() ? captionFont->GetHeight() * 3 / 2 : 0,
        .lineHeight = font->GetHeight(),
        .headerHeight = m_table.GetHeaderHeight(),
        .rowHeight = m_table.GetRowHeight(),
        .rowCount = GetGroupCount(),
        .tabsHeight = hasTabs ? PaneTabsHeight : 0,
        .showsTable = settings.GetShowTable() != 0,
        .showsChart = settings.GetShowChart() != 0,
        .isChartBelow = settings.GetLayout() == CSectorModeData::LayoutBelow,
        .showsPanels = GetSide(FundFlow) && GetSide(IndexInfo),
        .showsScatter = GetSide(Scatter) != nullptr,
        .dividers = m_dividers });
    Place(m_table, m_places.table);
    Place(m_chart, m_places.chart);
    Place(m_tabs, m_places.tabs);
    // Includes parts that are switched off: they have to get their empty place here to be hidden.
    for (auto [kind, place] :
        { std::pair(FundFlow, m_places.fundFlow), { IndexInfo, m_places.indexInfo }, { Scatter, m_places.scatter } }) {
        if (auto& part = m_side[kind])
            Place(part->GetWindow(), place);
    }
    RepaintAll();
}

void CSectorPaneWnd::RepaintAll()
{
    // Only marks the areas for a later WM_PAINT, so several calls in a row cost one repaint. The
    // children need their own flag, as the pane clips them out.
    RedrawWindow(nullptr, nullptr, RDW_INVALIDATE | RDW_ALLCHILDREN);
}

// ---- Drawing ------------------------------------------------------------------------------------------------------

CString CSectorPaneWnd::GetDefaultTitle(bool)
{
    auto name = GetModeName();
    return m_groups.GetCaption().IsEmpty() ? name : m_groups.GetCaption() + " " + name;
}

void CSectorPaneWnd::Draw(CDC* dc)
{
    constexpr int CaptionMargin = 2;
    auto* colors = DrawGround(*dc);
    if (!colors)
        return;
    // Before initialization only the ground is drawn.
    auto* font = IsInitialized() ? GetSettings()->GetLargerFontRef(FontText) : nullptr;
    if (!font)
        return;
    if (GetSettings()->GetShowTitle()) {
        CContextObjHandler<CFont> usesFont(dc, font->GetFont());
        CColorText usesColor(dc, colors->GetColor(ColorPlain));
        CRect client;
        GetClientRect(client);
        int mode = dc->SetBkMode(TRANSPARENT);
        CRect caption(CaptionMargin, 0, client.right, font->GetHeight() * 3 / 2);
        // DT_NOPREFIX shows an ampersand in a caption as it is and doesn't underline the next
        // letter.
        dc->DrawText(m_groups.GetCaption(), &caption, DT_SINGLELINE | DT_VCENTER | DT_NOPREFIX | DT_END_ELLIPSIS);
        dc->SetBkMode(mode);
    }
    for (auto line : m_places.dividers) {
        // Takes one pixel off both long sides of a copy: an upright strip 4 wide is drawn 2 wide,
        // and one of 2 vanishes. m_places keeps the full strip.
        line.DeflateRect(line.Width() < line.Height() ? 1 : 0, line.Width() < line.Height() ? 0 : 1);
        if (!line.IsRectEmpty())
            dc->FillSolidRect(line, colors->GetColor(ColorInactiveBorder));
    }
}

void CSectorPaneWnd::Paint(CDC* dc, int scale)
{
    // The children are windows of their own, so each has to be painted into dc after the pane.
    // Parts that are switched off are skipped by ForEachSide.
    Draw(dc);
    PrintChild(*dc, m_table, scale, [&] { m_table.PaintContent(*dc, scale); });
    PrintChild(*dc, m_chart, scale, [&] { m_chart.PaintTo(*dc); });
    PrintChild(*dc, m_tabs, scale, [&] { m_tabs.PrintToDC(dc); });
    ForEachSide(
        [&](SectorSidePart& part) { PrintChild(*dc, part.GetWindow(), scale, [&] { part.PaintTo(*dc, scale); }); });
}
