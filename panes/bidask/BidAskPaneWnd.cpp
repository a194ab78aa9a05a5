/*
 * Runs a bid/ask pane: it draws the title itself and gives the space below to a split window with
 * the chart, the table or both. The pane owns the settings' use, the stock key and the rows;
 * Initialize gets the key, loads the rows and then lays out the windows. Data notices update the
 * rows and are passed on to the split window, or are merely remembered while the pane is hidden.
 * Most changes of settings go through Edit and ApplySettings, which normalize, reload and lay out
 * again. A change of statistic or rotation takes a shorter way and just reloads the chart.
 */
#include "panes/bidask/BidAskPaneWnd.h"

#include "libs/controls/FontRef.h"
#include "pages/PageCommands.h"
#include "pages/pane/DrawChild.h"
#include "pages/pane/PaneCommands.h"
#include "pages/pane/PaneMessages.h"
#include "panes/bidask/settings/ModePS_BidAsk.h"
#include "platform/gdi/guards.h"
#include "platform/win/menu.h"
#include "services/StockMgr.h"
#include "shell/AppValues.h"
#include "shell/IMainFrame.h"
#include "util/ColorSet.h"
#include "util/KeyBoardMap.h"

IMPLEMENT_DYNCREATE(CBidAskPaneWnd, CPaneWnd)

BEGIN_MESSAGE_MAP(CBidAskPaneWnd, CPaneWnd)
ON_WM_CREATE()
ON_WM_DESTROY()
ON_WM_SIZE()
ON_WM_ERASEBKGND()
ON_WM_CONTEXTMENU()
ON_WM_LBUTTONDOWN()
ON_WM_KEYDOWN()
ON_WM_MOUSEWHEEL()
ON_MESSAGE(WM_PANE_SETSYMBOL, OnSetSymbol)
ON_MESSAGE(WM_PANE_SHOWTOOL, OnShowTool)
ON_MESSAGE(WM_PANE_COLORSCHANGED, OnColorsChanged)
ON_MESSAGE(WM_PANE_RELOAD, OnReload)
ON_MESSAGE(WM_PANE_AFTERLOGIN, OnReload)
ON_COMMAND(CmdShowTitle, OnShowTitle)
ON_UPDATE_COMMAND_UI_RANGE(CmdShowTitle, CmdShowTitle, OnUpdateCommand)
ON_COMMAND_RANGE(CmdEveryMinute, CmdEveryRecord, OnFrequency)
ON_COMMAND_RANGE(CmdFirstStatistic, CmdLastStatistic, OnStatistic)
ON_UPDATE_COMMAND_UI_RANGE(CmdEveryMinute, CmdLastStatistic, OnUpdateCommand)
ON_COMMAND_RANGE(CmdFontLarger, CmdFontDefault, OnFontSize)
ON_UPDATE_COMMAND_UI_RANGE(CmdFontLarger, CmdFontDefault, OnUpdateFontSize)
ON_COMMAND(CmdPaneSettings, OnSettings)
ON_COMMAND(CmdRestorePaneOfSystemPage, OnRestoreSystemPage)
END_MESSAGE_MAP()

namespace {

constexpr UINT SplitWndId = 1, PaneMenu = 8501, FirstTitleText = 40213;
constexpr int Frequencies[] = { EveryMinute, EveryFiveMinutes, EveryRecord }; // in the order of their commands
constexpr int TitleMargin = 2;

}

// Climbs from the child's parent, past windows in between such as the split window. Gives null if
// the child has no window yet or no such pane is above it.
CBidAskPaneWnd* GetBidAskPane(const CWnd& child)
{
    for (auto* window = child.GetSafeHwnd() ? child.GetParent() : nullptr; window; window = window->GetParent()) {
        if (auto* pane = dynamic_cast<CBidAskPaneWnd*>(window))
            return pane;
    }
    return nullptr;
}

// The cast relies on ModeBidAsk being the mode that CBidAskModeData sets for itself. The result
// can be null, which is why most callers test it.
CBidAskModeData* CBidAskPaneWnd::GetBidAskModeData() const
{
    return static_cast<CBidAskModeData*>(GetModeData(ModeBidAsk));
}

// ---- Life ---------------------------------------------------------------------------------------------------------

BOOL CBidAskPaneWnd::PreCreateWindow(CREATESTRUCT& create)
{
    // Draw fills the whole client area; clipping keeps that fill off the split window.
    create.style |= WS_CLIPCHILDREN;
    return CPaneWnd::PreCreateWindow(create);
}

int CBidAskPaneWnd::OnCreate(const CREATESTRUCT* create)
{
    constexpr DWORD Style = WS_CHILD | WS_VISIBLE | WS_CLIPCHILDREN;
    // The split window starts with an empty rectangle and gets its size from Layout. A result of
    // -1 makes the creation of the pane fail.
    bool isMade = CPaneWnd::OnCreate(create) != -1 && m_splitWnd.Create(nullptr, "", Style, CRect(), this, SplitWndId);
    return isMade ? 0 : -1;
}

void CBidAskPaneWnd::OnDestroy()
{
    // The child windows go first, while the key and the rows still exist. The key comes from the
    // pool, so the pointer is reset before the pool is emptied.
    m_splitWnd.DestroyWindow();
    m_stockKey = nullptr;
    m_pool.ClearPoolStockKey();
    CPaneWnd::OnDestroy();
}

// Also serves as the full reload after login, after a change of symbols and when a hidden pane
// with pending data is shown. The rows are loaded before Layout, which may tell the windows to
// read them.
void CBidAskPaneWnd::Initialize()
{
    if (!GetBidAskModeData())
        return;
    m_isShown = true;
    m_isDataPending = false;
    CPaneWnd::Initialize();
    LoadKey();
    Layout();
}

void CBidAskPaneWnd::Activate(bool isShown)
{
    CPaneWnd::Activate(isShown);
    m_isShown = isShown;
    // However many notices came in while the pane was hidden, one full reload makes up for them.
    // Hiding the pane leaves the mark alone, as exchange runs only when it is shown.
    if (isShown && std::exchange(m_isDataPending, false) && IsInitialized())
        Initialize();
}

void CBidAskPaneWnd::LoadKey()
{
    auto& settings = *GetBidAskModeData();
    m_pool.ClearPoolStockKey();
    // A symbol that the pool doesn't accept leaves the key null. The rows are loaded even then,
    // and later notices of new symbols try again.
    m_stockKey = m_pool.AddPoolStockKey(settings.ID) ? m_pool.GetPoolStockKey(settings.ID) : nullptr;
    if (m_stockKey)
        m_stockKey->UpdateQuote();
    m_rows.Load(m_stockKey, settings);
}

int CBidAskPaneWnd::OnRwDataNotify(const DataNotify& notify)
{
    if (!IsInitialized() || !GetBidAskModeData())
        return 0;
    if (!m_isShown) {
        m_isDataPending = true;
        return 0;
    }
    bool hasNewSymbols = notify.GetKind() == RWS_ExchChange || notify.GetKind() == RWS_ExchSymbolChage;
    bool concerns = m_stockKey && m_stockKey->OnRwSDataNotify(notify);
    // Without a key, a notice of new symbols is reason enough to reload, since the wanted symbol
    // may have arrived with it. With a key, the notice has to concern it.
    if ((hasNewSymbols && (concerns || !m_stockKey)) || (concerns && notify.AsSunrise())) {
        Initialize();
        return 1;
    }
    if (!concerns || !notify.IsQuote())
        return concerns;
    if (notify.AsTickListChange())
        m_rows.Clear();
    // After a change of the tick list the rows were cleared just above, so the windows must be
    // told even if Update reports nothing new.
    if (!m_rows.Update(*m_stockKey, *GetBidAskModeData()) && !notify.AsTickListChange())
        return 1;
    if (!PutOffRepaint())
        m_splitWnd.OnRowsChanged();
    return 1;
}

LRESULT CBidAskPaneWnd::OnReload(WPARAM, LPARAM)
{
    if (IsInitialized())
        Initialize();
    return 1;
}

// ---- Settings -----------------------------------------------------------------------------------------------------

void CBidAskPaneWnd::ApplySettings(const CBidAskModeData& edited, ChangeLevel level)
{
    auto& settings = *GetBidAskModeData();
    // The old settings are kept to see below whether the market changed. Normalize comes after the
    // exchange, so it repairs the settings in use and not the caller's copy.
    auto before = std::exchange(settings, edited);
    settings.Normalize();
    MarkDocModified(level);
    if (!IsInitialized())
        return;
    auto* chart = m_splitWnd.GetChart();
    // The inspector works on the chart, so it is hidden before Layout takes the chart away.
    if (chart && !settings.ShowChart && chart->GetCurrentToolId() == ToolInspector && GetMainFrame())
        GetMainFrame()->HideInspector();
    // Only another market needs another key. Other changes, such as the frequency, reload the rows
    // from the key at hand.
    if (before.ID != settings.ID)
        LoadKey();
    else
        m_rows.Load(m_stockKey, settings);
    Layout();
    RefreshCellTabNames();
}

void CBidAskPaneWnd::OnModeDataChanged(CModeData* edited)
{
    if (auto* settings = dynamic_cast<CBidAskModeData*>(edited); settings && GetBidAskModeData())
        ApplySettings(*settings);
}

void CBidAskPaneWnd::Edit(const std::function<void(CBidAskModeData&)>& change, ChangeLevel level)
{
    if (!GetBidAskModeData())
        return;
    // The change is made to a copy because ApplySettings compares old and new. Made in place, a
    // new ID would look unchanged and LoadKey would be skipped.
    auto copy = *GetBidAskModeData();
    change(copy);
    ApplySettings(copy, level);
}

void CBidAskPaneWnd::SelectStatistic(UINT statistic)
{
    auto* settings = GetBidAskModeData();
    if (!settings || settings->GetStatistic() == statistic)
        return;
    // Type counts from 1. The rows stay as they are; the chart reloads, and the pane is repainted
    // because its title names the statistic.
    settings->Type = static_cast<int>(statistic) + 1;
    MarkDocModified(ViewChange);
    if (auto* chart = m_splitWnd.GetChart())
        chart->OnReloaded();
    Invalidate(FALSE);
}

void CBidAskPaneWnd::ToggleRotation()
{
    // Neither the settings nor the chart is tested here, so the caller must make sure that both
    // exist.
    GetBidAskModeData()->Rotate ^= 1;
    MarkDocModified(ViewChange);
    m_splitWnd.GetChart()->OnReloaded();
}

void CBidAskPaneWnd::StoreHeights(int chart, int table)
{
    // The heights serve as weights, and 1 is the lowest that Normalize accepts.
    GetBidAskModeData()->TopSize = std::max(chart, 1);
    GetBidAskModeData()->DownSize = std::max(table, 1);
    MarkDocModified(ContentChange);
}

LRESULT CBidAskPaneWnd::OnSetSymbol(WPARAM symbol, LPARAM)
{
    auto* settings = GetBidAskModeData();
    auto id = WithoutList(reinterpret_cast<const char*>(symbol));
    // The symbol arrives as a pointer to text. It is ignored if the pane already shows it or if it
    // is not one of the markets with such statistics.
    if (settings && settings->ID.CompareNoCase(id) != 0 && settings->IsActiveSymbolValid(id))
        Edit([&](CBidAskModeData& edited) { edited.ID = id; }, ViewChange);
    return 0;
}

// ---- Layout and drawing -------------------------------------------------------------------------------------------

int CBidAskPaneWnd::GetTitleHeight() const
{
    auto* settings = GetBidAskModeData();
    auto* font = settings && settings->ShowTitle ? settings->GetLargerFontRef(FontText) : nullptr;
    // One and a half times the font height, so a font of 20 gives 30. The result is 0 when the
    // title is off; Layout and Draw both build on it.
    return font ? font->GetHeight() * 3 / 2 : 0;
}

void CBidAskPaneWnd::Layout()
{
    CRect rest;
    GetClientRect(rest);
    // The font is fitted first because the height of the title depends on it.
    bool hasOtherFont = GetBidAskModeData()->FitFontTo(rest.Size());
    // A pane lower than its title gets an empty rectangle instead of an inverted one: with a title
    // of 30 and a bottom of 20, the top becomes 20. SwitchPanes is then left out.
    rest.top = std::min<int>(GetTitleHeight(), rest.bottom);
    m_splitWnd.MoveWindow(rest);
    if (hasOtherFont)
        m_splitWnd.OnLooksChanged();
    if (!rest.IsRectEmpty() && m_splitWnd.SwitchPanes(*GetBidAskModeData())) {
        m_splitWnd.OnLooksChanged();
        m_splitWnd.OnReloaded();
    }
    Invalidate(FALSE);
}

void CBidAskPaneWnd::OnSize(UINT type, int width, int height)
{
    if (type != SIZE_MINIMIZED && width > 0 && height > 0 && IsInitialized())
        Layout();
}

void CBidAskPaneWnd::Refresh()
{
    if (!IsInitialized())
        return;
    Layout();
    MarkDocModified(ContentChange);
}

LRESULT CBidAskPaneWnd::OnColorsChanged(WPARAM, LPARAM)
{
    if (IsInitialized())
        Layout();
    return 1;
}

CString CBidAskPaneWnd::GetTitleText() const
{
    constexpr UINT TextsOfMarket = 3, ByMinutes[] = { 1, 0, 2 }; // five minutes come first
    auto& settings = *GetBidAskModeData();
    auto frequency = std::ranges::find(Frequencies, settings.Freq) - Frequencies;
    UINT market = settings.ID.CompareNoCase("TSE.TW") == 0 ? 0 : settings.ID.CompareNoCase("OTC.TW") == 0 ? 1 : 2;
    CString text;
    // Each market has three texts in a row. OTC.TW by the minute is market 1 and place 0 in
    // Frequencies, which ByMinutes turns into 1: 40213 + 3 + 1 = 40217. Freq must be one of the
    // three, as Normalize sees to, or the index would run past ByMinutes.
    text.Format(FirstTitleText + TextsOfMarket * market + ByMinutes[frequency],
        GetStatisticTabName(settings.GetStatistic(), settings));
    return text;
}

void CBidAskPaneWnd::Draw(CDC* dc)
{
    auto* settings = GetBidAskModeData();
    auto* colors = GetColorSetOf(this);
    if (!settings || !colors)
        return;
    CRect client;
    GetClientRect(client);
    dc->FillSolidRect(client, colors->GetColor(ColorPaneBack));
    // From here on the rectangle is that of the title; it is empty when the title is off.
    client.bottom = GetTitleHeight();
    client.left += TitleMargin;
    if (client.IsRectEmpty())
        return;
    CContextObjHandler font(dc, settings->GetLargerFontRef(FontText)->GetFont());
    dc->SetBkMode(TRANSPARENT);
    // Starts as 1, so the title has the plain color when there is no hub or key to ask.
    int isEntitled = 1;
    if (auto* hub = GetSymbolHub(); hub && m_stockKey)
        hub->LookUpSymbolClass(settings->ID, &isEntitled);
    dc->SetTextColor(colors->GetColor(isEntitled ? ColorPlain : ColorSymbolDefault));
    dc->DrawText(GetTitleText(), client, DT_LEFT | DT_VCENTER | DT_SINGLELINE | DT_NOPREFIX | DT_END_ELLIPSIS);
}

void CBidAskPaneWnd::Paint(CDC* dc, int)
{
    // Draw fills the whole pane, so it has to come before the chart and the table, which are drawn
    // into the same context.
    Draw(dc);
    if (auto* chart = m_splitWnd.GetChart())
        DrawChildAt(*dc, *this, *chart, [&] { chart->PrintTo(*dc); });
    if (auto* table = m_splitWnd.GetTable())
        DrawChildAt(*dc, *this, *table, [&] { table->PrintTo(*dc); });
}

CString CBidAskPaneWnd::GetDefaultTitle(bool withSymbol)
{
    auto title = CPaneWnd::GetDefaultTitle(withSymbol);
    auto* settings = GetBidAskModeData();
    // Without settings the loop runs over an empty list, so the pointer is not used in its body.
    for (auto& market : settings ? GetBidAskMarkets() : std::vector<BidAskMarket>()) {
        if (market.id.CompareNoCase(settings->ID) == 0)
            return market.name + " " + title;
    }
    return title;
}

// ---- Commands -----------------------------------------------------------------------------------------------------

void CBidAskPaneWnd::OnShowTitle()
{
    Edit([](CBidAskModeData& settings) { settings.ShowTitle ^= 1; });
}

void CBidAskPaneWnd::OnFrequency(UINT id)
{
    // The command ids must follow one another in the order of Frequencies, as the distance from
    // the first is the index.
    Edit([id](CBidAskModeData& settings) { settings.Freq = Frequencies[id - CmdEveryMinute]; });
}

void CBidAskPaneWnd::OnFontSize(UINT id)
{
    Edit([id](CBidAskModeData& settings) { settings.ChangeFontSize(id); });
}

void CBidAskPaneWnd::OnSettings()
{
    if (!GetBidAskModeData())
        return;
    CModePS_BidAsk sheet(this);
    // The sheet edits a copy of its own, which is taken over only if the sheet reports success.
    if (RunModeSheet(this, sheet, *GetBidAskModeData()))
        ApplySettings(sheet.GetWorkingCopy());
}

void CBidAskPaneWnd::OnRestoreSystemPage()
{
    // Posted rather than sent, so this handler has returned before the frame acts on the command.
    if (auto* frame = GetMainFrame())
        frame->GetWnd()->PostMessage(WM_COMMAND, page_command::RestoreSystemPage);
}

void CBidAskPaneWnd::OnUpdateCommand(CCmdUI* command)
{
    auto* settings = GetBidAskModeData();
    UINT id = command->m_nID;
    command->Enable(settings && (id < CmdFirstStatistic || settings->ShowChart));
    if (settings) {
        // The title is tested first, as its id is no index into Frequencies. Statistics are told
        // apart by their distance from CmdFirstStatistic.
        command->SetCheck(id == CmdShowTitle ? settings->ShowTitle
                : id < CmdFirstStatistic     ? settings->Freq == Frequencies[id - CmdEveryMinute]
                                             : settings->GetStatistic() == id - CmdFirstStatistic);
    }
}

void CBidAskPaneWnd::OnUpdateFontSize(CCmdUI* command)
{
    if (GetBidAskModeData())
        GetBidAskModeData()->OnUpdateFontSizeCmd(command);
}

void CBidAskPaneWnd::OnContextMenu(CWnd*, CPoint point)
{
    CMenu menus;
    if (!GetBidAskModeData() || !GetMainFrame() || IsRotating() || !menus.LoadMenu(PaneMenu))
        return;
    auto* menu = menus.GetSubMenu(0);
    for (UINT statistic = 0; statistic < StatisticCount; ++statistic) {
        // Removes the statistics that have no tab, so the menu offers the same choice as the tabs.
        if (!std::ranges::count(GetBidAskModeData()->GetEffectiveChartIDs(), statistic))
            menu->DeleteMenu(CmdFirstStatistic + statistic, MF_BYCOMMAND);
    }
    TrackContextMenu(*menu, point);
}

LRESULT CBidAskPaneWnd::OnShowTool(WPARAM tool, LPARAM isShown)
{
    auto* chart = m_splitWnd.GetChart();
    // Showing the inspector ties it to the newest row. Hiding it, or a message about another tool,
    // ends the tracking.
    if (chart && tool == ToolInspector && isShown)
        chart->AnchorToolToNewest();
    else if (chart)
        chart->SetToolTracking(false);
    return 1;
}

// ---- Keys and the mouse -------------------------------------------------------------------------------------------

bool CBidAskPaneWnd::IsPaneHotKey(const MSG* message)
{
    // OnKeyDown gives the space bar a task, so the character it produces is claimed as well.
    return (message->message == WM_CHAR && message->wParam == ' ') || CPaneWnd::IsPaneHotKey(message);
}

bool CBidAskPaneWnd::HandleKeyText(const CString& code)
{
    // In the order of the numbers that the key map gives for this pane.
    constexpr int Tools[] = { ToolInspector, ToolPointer };
    int index = 0;
    if (!GetMainFrame() || !CKeyBoardMap(CKeyBoardMap::BidAskPane).Lookup(code, index))
        return false;
    GetMainFrame()->GetWnd()->SendMessage(WM_COMMAND, CmdSelectTool + static_cast<UINT>(Tools[index]));
    return true;
}

void CBidAskPaneWnd::OnLButtonDown(UINT, CPoint)
{
    SetFocus();
}

void CBidAskPaneWnd::OnKeyDown(UINT key, UINT repeats, UINT flags)
{
    auto* settings = GetBidAskModeData();
    auto* chart = m_splitWnd.GetChart();
    // The tool on the chart has the first say; a key that it uses goes no further.
    if (!settings || (chart && chart->DispatchToolKey(WM_KEYDOWN, key, repeats, flags)))
        return;
    // With a chart, space and backspace step through the tabs. Without one, space goes from five
    // minutes to one minute, to single records and back to five, while backspace is left to the
    // table.
    if (chart && (key == VK_SPACE || key == VK_BACK)) {
        SelectStatistic(settings->GetNextStatistic(key == VK_SPACE ? 1 : -1));
    } else if (key == VK_SPACE) {
        Edit([](CBidAskModeData& edited) {
            edited.Freq = edited.Freq == EveryFiveMinutes ? EveryMinute
                : edited.Freq == EveryMinute              ? EveryRecord
                                                          : EveryFiveMinutes;
        });
    } else if (auto* table = m_splitWnd.GetTable()) {
        table->SendMessage(WM_KEYDOWN, key);
    }
}

BOOL CBidAskPaneWnd::OnMouseWheel(UINT, short delta, CPoint)
{
    // One message scrolls one page, however large its delta is.
    if (auto* table = m_splitWnd.GetTable())
        table->SendMessage(WM_VSCROLL, delta > 0 ? SB_PAGEUP : SB_PAGEDOWN);
    return TRUE;
}
