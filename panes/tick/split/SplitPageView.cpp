/*
 * Runs a page whose cells show neighbouring symbols of one list, and keeps m_setting, its text in
 * the page's rule and the cells in step. OnCreate parses the text, makes the list and builds the
 * cells if the stored ones don't fit. Later, commands, keys and notifications change the setting
 * or the list; then either ApplySetting builds the cells anew or AssignSymbols hands out symbols
 * to those that exist. m_list has to be rebuilt after WatchListID changes and before AssignSymbols
 * reads from it.
 */
#include "panes/tick/split/SplitPageView.h"

#include "libs/files/AttrSet.h"
#include "libs/login/QOSProxy.h"
#include "libs/program/Common.h"
#include "libs/program/SingleDBChecker.h"
#include "libs/symbols/ListID.h"
#include "pages/Doc.h"
#include "pages/Layout.h"
#include "pages/PageCommands.h"
#include "pages/PageSplitWnd.h"
#include "pages/pane/PaneFrame.h"
#include "pages/pane/PaneMessages.h"
#include "pages/settings/ListHelpers.h"
#include "panes/tick/split/SplitPageSheet.h"
#include "panes/tick/TickCommands.h"
#include "panes/tick/TickModeData.h"
#include "panes/tick/TickPaneWnd.h"
#include "platform/toolkit/bars/CommandBars.h"
#include "platform/win/menu.h"
#include "services/Rankings.h"
#include "services/StockMgr.h"
#include "shell/AppValues.h"
#include "shell/IMainFrame.h"

IMPLEMENT_DYNCREATE(CSplitPageView, CPageViewWnd)

BEGIN_MESSAGE_MAP(CSplitPageView, CPageViewWnd)
ON_WM_CREATE()
ON_WM_DESTROY()
ON_WM_CONTEXTMENU()
ON_MESSAGE(WM_RW_NOTIFY, OnDataNotify)
ON_MESSAGE(WM_QOS_NOTIFY, OnLoginNotify)
ON_MESSAGE(WM_PANE_SETSYMBOL, OnSetSymbol)
ON_MESSAGE(WM_PANE_LISTCHANGED, OnListChanged)
END_MESSAGE_MAP()

namespace {

constexpr UINT SplitMenu = 9751, NineGridMenu = 9752;
constexpr UINT FirstCountCommand = 8020;
constexpr const char* BlankSymbol = "Blank"; // past the end of the list

std::optional<int> GetCountOf(UINT command)
{
    // The subtraction is unsigned, so a command below 8020 wraps to a huge index and fails the
    // same test as one that is too high. Command 8022 has index 2 and means four symbols.
    UINT index = command - FirstCountCommand;
    return index < std::size(CSplitPageSetting::Counts) ? std::optional(CSplitPageSetting::Counts[index])
                                                        : std::nullopt;
}

std::optional<int> GetContentOf(UINT command)
{
    int type = static_cast<int>(command) - CmdTickChild;
    return std::ranges::count(CSplitPageSetting::Contents, type) ? std::optional(type) : std::nullopt;
}

// Fills the settings through Load, from attributes put together in memory. Null when no settings
// of this mode can be created.
std::unique_ptr<CModeData> MakeOrderEntry()
{
    auto settings = CreateModeData(ModeTradeReport);
    if (!settings)
        return nullptr;
    XmlDocument document;
    auto set = CXmlAttrSet::Create(document.CreateRoot("Mode"), TRUE);
    CAttrSetHelper attributes(set.get());
    constexpr int OrderEntry = 8;
    attributes.SetAttr("Layout", OrderEntry);
    attributes.SetAttr("SyncTradeBar", 1);
    settings->Load(set.get(), CMultiPageData::Version);
    settings->SetInit(1);
    return settings;
}

}

// ---- Life ---------------------------------------------------------------------------------------------------------

int CSplitPageView::OnCreate(const CREATESTRUCT* create)
{
    if (CPageViewWnd::OnCreate(create) == -1 || !GetPageData() || !GetSymbolHub())
        return -1;
    GetSymbolHub()->AddNotifyWnd(*this);
    m_appliesParameters = false;
    m_setting = CSplitPageSetting::Parse(GetPageData()->Rule.SplitData);
    RebuildStockList();
    if (HasCells())
        return 0;
    // Comes before the cells are built so that the page has a text from now on; HasCells takes an
    // empty one as a sign that the cells must be made.
    SaveSetting();
    return BuildCells() ? 0 : -1;
}

void CSplitPageView::OnDestroy()
{
    // There may be no hub: OnCreate gives up without one, and the window is then destroyed through
    // here.
    if (GetSymbolHub())
        GetSymbolHub()->RemoveNotifyWnd(*this);
    CPageViewWnd::OnDestroy();
}

void CSplitPageView::OnInitialView()
{
    AssignSymbols(); // the list may have changed since the page was stored
    CPageViewWnd::OnInitialView();
    // AssignSymbols ends with the same call, but that has no effect as long as the overview's pane
    // isn't initialized.
    ChooseOverview();
}

void CSplitPageView::SaveSetting()
{
    auto text = m_setting.Format();
    // The exchange stores the new text and returns the old one, so saving an unchanged setting
    // doesn't mark the page as changed.
    if (std::exchange(GetPageData()->Rule.SplitData, text) != text)
        MarkChanged(ContentChange);
}

void CSplitPageView::RebuildStockList()
{
    CListID id;
    id.FromString(m_setting.WatchListID);
    // The id is passed by pointer and may come back altered. It is put back into the setting so
    // that this names the list that m_list is made from; storing it with the page is left to the
    // caller.
    GetSymbolHub()->ResolveListID(GetSymbolHub()->GetSymbolListMgr(), &id);
    m_setting.WatchListID = id.ToString();
    m_list = GetSymbolHub()->CreateStockList(&id);
}

// ---- Cells --------------------------------------------------------------------------------------------------------

bool CSplitPageView::HasCells() const
{
    auto& page = *GetPageData();
    auto isFilled = [&](int cell) { return page.GetActiveCellRecord(cell) && !page.GetCell(cell)->IsEmpty(); };
    // Three symbols in two rows, for example, need six stored cells. Content is looked for in the
    // first cell alone.
    return !page.Rule.SplitData.IsEmpty() && page.GetCellCount() == m_setting.GetCellCount() && isFilled(0);
}

bool CSplitPageView::BuildCells()
{
    CLayout layout;
    auto& page = *GetPageData();
    // Checked before anything is deleted, so a layout that is absent or has the wrong number of
    // panes leaves the old cells in place.
    if (!LoadLayoutSysFile(m_setting.GetLayoutFile(), layout) || layout.GetPaneCount() != m_setting.GetCellCount())
        return false;
    while (page.GetCellCount() > 0)
        page.DeleteCell(page.GetCellCount() - 1);
    page.ApplyLayout(layout);
    // Going from nine cells to four, an active cell 7 would no longer exist.
    if (page.GetActiveCell() >= page.GetCellCount())
        page.SetActiveCell(0);
    for (int cell = 0; cell < page.GetCellCount(); ++cell)
        FillCell(cell);
    // Has to follow the filling, which creates the tick settings that receive the symbols and
    // clears their active symbol.
    AssignSymbols();
    return true;
}

void CSplitPageView::FillCell(int cell) const
{
    auto& tab = *GetPageData()->GetCell(cell)->GetTab(0);
    // The order entry gets settings of another mode and none of the list, layout and font values
    // below.
    if (IsNineGridPage() && cell == CSplitPageSetting::OrderCell) {
        if (tab.AddModeData(MakeOrderEntry(), ModeTradeReport))
            tab.SetModeNo(ModeTradeReport);
        return;
    }
    tab.SetModeNo(ModeTick);
    auto& settings = dynamic_cast<CTickModeData&>(*tab.AddDefaultModeData(ModeTick));
    settings.SetInit(1);
    settings.SetLayout(LayoutSingle);
    settings.SetShowTab(0);
    settings.SetSubchart(m_setting.GetContent(cell));
    settings.SetFontSize(m_setting.FontSize);
    settings.SetTextFontFace(m_setting.TextFontFace);
    settings.SetDigitFontFace(m_setting.DigitFontFace);
    settings.Normalize();
    settings.ClearActiveSymbol();
}

CTickPaneWnd* CSplitPageView::GetTickPane(int cell) const
{
    // There is no frame before the cells have windows, and the cast gives null for a pane of
    // another kind.
    auto* frame = GetPaneFrameAt(cell);
    return frame ? dynamic_cast<CTickPaneWnd*>(frame->GetActivePane()) : nullptr;
}

int CSplitPageView::GetActiveIndex() const
{
    return GetActiveCell() ? GetPaneFrameIndex(GetActiveCell()) : -1;
}

// Also before the cells have windows.
void CSplitPageView::AssignSymbols(bool keepsTyped)
{
    auto& page = *GetPageData();
    // A list that has shrunk to 8 symbols sends a page that began at 9 back to the start. An empty
    // list leaves the index alone, so the place is kept in case the list fills again.
    if (m_list && m_list->GetCount() > 0 && m_setting.BaseSymbolIndex >= m_list->GetCount())
        m_setting.BaseSymbolIndex = 0;
    CListID list;
    list.FromString(m_setting.WatchListID);
    for (int cell = 0; cell < page.GetCellCount(); ++cell) {
        auto* record = page.GetActiveCellRecord(cell);
        auto* settings = record ? dynamic_cast<CTickModeData*>(record->GetModeData(ModeTick)) : nullptr;
        if (!settings)
            continue;
        settings->SetListID(list);
        auto place = m_setting.GetPlaceOfCell(cell);
        auto symbol = settings->GetSymbolID();
        if (!place && !symbol.IsEmpty() && symbol != BlankSymbol)
            continue; // the overview stays with the order entry
        auto& assigned = m_assigned[cell];
        // m_assigned holds what this method last gave the cell. A symbol that differs from it,
        // apart from case, was set since then by other means and stays. Without keepsTyped it is
        // overwritten.
        if (keepsTyped && symbol.CompareNoCase(assigned) != 0)
            continue;
        symbol.Empty();
        // With a base of 6 and three symbols, cells 1 and 4 both get entry 7. The overview has no
        // place of its own and starts with the first cell's symbol.
        if (m_list)
            m_list->GetSymbolCodeText(m_setting.BaseSymbolIndex + place.value_or(0), symbol);
        // The lower row repeats the symbols of the upper one, so the title is shown once, above.
        settings->SetShowTitle(!symbol.IsEmpty() && m_setting.IsFirstRow(cell));
        if (symbol.IsEmpty())
            symbol = BlankSymbol;
        // The blank is remembered too. When the list grows, FollowList thus finds the cell
        // unchanged and fills it instead of taking the blank for something typed.
        assigned = symbol;
        // A running pane is told by message, and SendMessage returns only when it has handled the
        // text that the pointer refers to. Without one, the symbol goes into the settings for the
        // pane to start with.
        if (auto* pane = GetTickPane(cell); pane && pane->IsInitialized())
            pane->SendMessage(WM_PANE_FORCESYMBOL, reinterpret_cast<WPARAM>(symbol.GetString()));
        else
            settings->SetActiveSymbol(symbol, TRUE);
        if (auto* frame = GetPaneFrameAt(cell))
            frame->UpdateCaption();
    }
    ChooseOverview();
}

// An index has no integrated quote.
void CSplitPageView::ChooseOverview()
{
    auto* pane = IsNineGridPage() ? GetTickPane(CSplitPageSetting::OverviewCell) : nullptr;
    if (!pane || !pane->IsInitialized() || !pane->GetStockKey())
        return;
    // Tries the types in turn and stops at the first that the pane reports as available. The
    // availability is asked of the selected type, so selecting comes first. If none is available,
    // the pane stays on the chart.
    for (int type :
        { m_setting.GetContent(CSplitPageSetting::OverviewCell), int { ChildQuickView }, int { ChildChart } }) {
        pane->SelectChildType(type);
        if (pane->IsChildTypeAvailable())
            return;
    }
}

// The order matters: the windows are closed before BuildCells deletes the cells beneath them, and
// shown once the new cells are filled. The list is rebuilt before saving because that may change
// WatchListID. Paging starts again at the first symbol.
void CSplitPageView::ApplySetting(const CSplitPageSetting& setting)
{
    m_setting = setting;
    if (IsNineGridPage())
        m_setting.SymbolCount = 9;
    m_setting.BaseSymbolIndex = 0;
    ClosePages();
    GetPageData()->SetActiveCell(0);
    RebuildStockList();
    SaveSetting();
    BuildCells();
    ShowPages();
    // Has an effect on the nine-grid page alone, where overview and order entry take the first
    // chart's symbol.
    ShowInMiddle(0);
    SetFocus();
}

// ---- What the user does -------------------------------------------------------------------------------------------

void CSplitPageView::MovePage(bool isForward)
{
    // Makes the list afresh so that the step wraps at its present length. Without a list the count
    // is 0 and the index stays where it is.
    RebuildStockList();
    m_setting.MovePage(isForward, m_list ? m_list->GetCount() : 0);
    SaveSetting();
    AssignSymbols();
}

void CSplitPageView::SwitchContent(int type)
{
    // Changes a whole row, not one cell: with three symbols and cell 4 active, SubChart2 and cells
    // 3 to 5 change. Pages of one row change throughout. The nine-grid page has fixed contents and
    // is left out.
    int active = GetActiveIndex();
    if (active < 0 || IsNineGridPage())
        return;
    bool isFirstRow = m_setting.IsFirstRow(active);
    (isFirstRow ? m_setting.SubChart1 : m_setting.SubChart2) = type;
    SaveSetting();
    for (int cell = 0; cell < m_setting.GetCellCount(); ++cell) {
        if (auto* pane = m_setting.IsFirstRow(cell) == isFirstRow ? GetTickPane(cell) : nullptr)
            pane->SelectChildType(type);
    }
}

// Copies the font values into the setting, from which FillCell gives them to cells that are built
// later.
void CSplitPageView::TakeFont()
{
    auto* pane = GetTickPane(GetActiveIndex());
    if (!pane)
        return;
    auto& settings = *pane->GetTickModeData();
    m_setting.FontSize = settings.GetFontSize();
    m_setting.TextFontFace = settings.GetTextFontFace();
    m_setting.DigitFontFace = settings.GetDigitFontFace();
    SaveSetting();
}

void CSplitPageView::OnFontSize(UINT id)
{
    for (int cell = 0; cell < GetPaneFrameCount(); ++cell) {
        // Sent straight to the panes, the order entry's included. The handling is finished when
        // SendMessage returns, so TakeFont can read the resulting size afterwards.
        if (auto* pane = GetPaneFrameAt(cell)->GetActivePane())
            pane->SendMessage(WM_COMMAND, id);
    }
    TakeFont();
}

void CSplitPageView::OnApplyDefaultFont()
{
    OnCmdApplyDefaultFont();
    TakeFont();
}

void CSplitPageView::OnSettings()
{
    CPagePS_Split sheet(this, m_setting);
    CSingleDBChecker checker;
    // Messages are still handled while the sheet is open, so the guarded window may be gone when
    // it closes. The guard is therefore asked before ApplySetting touches this page.
    WindowGuard alive(GetActiveSplitWnd());
    if (checker.Check(this) && qoDoModal(&sheet) == IDOK && alive)
        ApplySetting(sheet.GetSetting());
}

bool CSplitPageView::UpdateCommand(CCmdUI& command) const
{
    // Returning true tells OnCmdMsg that the state is settled here, even for a disabled command;
    // false passes the question on.
    auto show = [&](bool isEnabled, bool isChecked = false) {
        command.Enable(isEnabled);
        command.SetCheck(isChecked);
        return true;
    };
    int active = GetActiveIndex();
    if (auto count = GetCountOf(command.m_nID))
        return show(!IsNineGridPage(), *count == m_setting.SymbolCount);
    if (auto type = GetContentOf(command.m_nID))
        return show(!IsNineGridPage(), active >= 0 && *type == m_setting.GetContent(active));
    switch (command.m_nID) {
    case CmdPreviousSymbol:
    case CmdNextSymbol:
        return show(m_list && m_list->GetCount() > 0);
    case page_command::SplitCell:
    case page_command::Copy:
    case page_command::CopyAsNewPage:
        return show(false);
    case CmdPaneSettings:
    case CmdPaneDefaultFontToPage:
        return show(true);
    default:
        return false;
    }
}

bool CSplitPageView::RunCommand(UINT id)
{
    if (auto count = GetCountOf(id)) {
        auto setting = m_setting;
        setting.SymbolCount = *count;
        // Choosing the present count again does nothing; ApplySetting would rebuild the cells and
        // go back to the first symbol. On the nine-grid page the command is consumed without
        // effect.
        if (!IsNineGridPage() && setting != m_setting)
            ApplySetting(setting);
    } else if (auto type = GetContentOf(id))
        SwitchContent(*type);
    else if (id >= CmdFontLarger && id <= CmdFontDefault)
        OnFontSize(id);
    else if (id == CmdPaneSettings)
        OnSettings();
    else if (id == CmdPaneDefaultFontToPage || id == page_command::ApplyDefaultFont)
        OnApplyDefaultFont();
    else if (id == CmdPreviousSymbol || id == CmdNextSymbol)
        MovePage(id == CmdNextSymbol);
    else
        return false;
    return true;
}

// Before the active pane, to which many of these would mean itself alone.
BOOL CSplitPageView::OnCmdMsg(UINT id, int code, void* extra, HandlerInfo* handlerInfo)
{
    // With handlerInfo set, the framework merely asks who would handle the command, so nothing may
    // be run or updated then.
    if (code == CN_UPDATE_COMMAND_UI && !handlerInfo && UpdateCommand(*static_cast<CCmdUI*>(extra)))
        return TRUE;
    if (code == CN_COMMAND && !handlerInfo && RunCommand(id))
        return TRUE;
    return CPageViewWnd::OnCmdMsg(id, code, extra, handlerInfo);
}

// Overview and order entry of the nine-grid page follow the chart that the user has clicked.
void CSplitPageView::ShowInMiddle(int cell)
{
    // What counts is that the cell has a place, not its value, so cell 0 with place 0 qualifies.
    // The two middle cells have none, and a click on them changes nothing.
    auto* source = IsNineGridPage() && m_setting.GetPlaceOfCell(cell) ? GetTickPane(cell) : nullptr;
    if (!source || !source->GetStockKey())
        return;
    auto symbol = source->GetTickModeData()->GetSymbolID();
    for (int middle : CSplitPageSetting::MiddleCells) {
        auto* pane = GetPaneFrameAt(middle) ? GetPaneFrameAt(middle)->GetActivePane() : nullptr;
        if (!pane)
            continue;
        // Order entry decides by its own setting whether it follows.
        auto message = middle == CSplitPageSetting::OrderCell ? WM_PANE_SETSYMBOLALL : WM_PANE_SETSYMBOL;
        pane->SendMessage(message, reinterpret_cast<WPARAM>(symbol.GetString()));
        GetPaneFrameAt(middle)->UpdateCaption();
    }
    // The new symbol may lack the type shown so far, or have one that the previous symbol lacked.
    ChooseOverview();
}

BOOL CSplitPageView::PreTranslateMessage(MSG* message)
{
    // The click isn't consumed: after the middle has been updated, the message goes on to the
    // window that was hit.
    for (int cell = 0; message->message == WM_LBUTTONDOWN && cell < GetPaneFrameCount(); ++cell) {
        if (GetPaneFrameAt(cell)->IsChild(CWnd::FromHandle(message->hwnd)))
            ShowInMiddle(cell);
    }
    // In an edit field, space, backspace and the paging keys belong to the text.
    bool isTyping = dynamic_cast<CEdit*>(CWnd::FromHandle(message->hwnd)) != nullptr;
    if (message->message != WM_KEYDOWN || isTyping)
        return CPageViewWnd::PreTranslateMessage(message);
    // Without an active cell the content is read from cell 0, but SwitchContent then changes
    // nothing.
    int active = std::max(GetActiveIndex(), 0);
    switch (message->wParam) {
    case VK_NEXT:
    case VK_PRIOR:
        MovePage(message->wParam == VK_NEXT);
        return TRUE;
    case VK_SPACE:
    case VK_BACK:
        SwitchContent(GetNextContent(m_setting.GetContent(active), message->wParam == VK_SPACE));
        return TRUE;
    default:
        return CPageViewWnd::PreTranslateMessage(message);
    }
}

void CSplitPageView::OnContextMenu(CWnd*, CPoint screen)
{
    auto* frame = GetMainFrameOf(this);
    // Activates the cell under the pointer first, since the menu's commands go by the active cell.
    // This is skipped while a cell is zoomed.
    for (int cell = 0; cell < GetPaneFrameCount() && !IsCellZoomed(); ++cell) {
        CRect place;
        GetPaneFrameAt(cell)->GetWindowRect(place);
        if (place.PtInRect(screen))
            SetActiveCell(GetPaneFrameAt(cell));
    }
    auto* pane = GetTickPane(GetActiveIndex());
    CMenu menus;
    // The pane may show a menu of its own for this point; the page's menu is loaded only if it
    // doesn't.
    if (!frame || (pane && pane->TrackNameMenu(screen)) || !menus.LoadMenu(IsNineGridPage() ? NineGridMenu : SplitMenu))
        return;
    auto* menu = menus.GetSubMenu(0);
    TrimSystemPageMenu(menu);
    CPaneWnd::AppendSystemPageMenu(menu);
    CXTPCommandBars::TrackPopupMenu(menu, TPM_RIGHTBUTTON, screen.x, screen.y, frame->GetWnd());
}

// ---- Symbols and lists --------------------------------------------------------------------------------------------

LRESULT CSplitPageView::OnSetSymbol(WPARAM text, LPARAM)
{
    int active = GetActiveIndex();
    if (active < 0 || !text)
        return -1;
    CString symbol = reinterpret_cast<const char*>(text);
    // With three symbols and cell 1 active, cells 1 and 4 get the symbol; on a page of one row the
    // partner is empty and skipped. m_assigned isn't touched, which is how AssignSymbols later
    // recognises the symbol as typed.
    for (auto cell : { std::optional(active), m_setting.GetPartnerCell(active) }) {
        auto* pane = cell ? GetTickPane(*cell) : nullptr;
        if (!pane)
            continue;
        pane->GetTickModeData()->SetShowTitle(m_setting.IsFirstRow(*cell));
        SendSymbol(*pane, symbol);
        GetPaneFrameAt(*cell)->UpdateCaption();
    }
    ShowInMiddle(active);
    return 1;
}

LRESULT CSplitPageView::OnListChanged(WPARAM list, LPARAM sortText)
{
    // A message without a list, or with a sorting, is left to the base class.
    if (!list || sortText)
        return CPageViewWnd::OnListChanged(list, sortText);
    m_setting.WatchListID = reinterpret_cast<const CListID*>(list)->ToString();
    m_setting.BaseSymbolIndex = 0;
    // Comes before saving, so that the id is stored as resolved. The symbols are then handed out
    // without keepsTyped, so a new list also replaces typed ones.
    RebuildStockList();
    SaveSetting();
    AssignSymbols();
    return 1;
}

LRESULT CSplitPageView::OnDataNotify(WPARAM kind, LPARAM payload)
{
    auto notify = DataNotify::FromMessage(kind, payload);
    bool isOfGroups = notify.GetGroupKind() || notify.AsGroupChange();
    // Notices about groups are judged by the list's own filter, others by whether they bring it
    // new members.
    if (m_list && (isOfGroups ? m_list->FilterNotify(notify) : HasNewMembers(*m_list, notify)))
        FollowList();
    return 1;
}

LRESULT CSplitPageView::OnLoginNotify(WPARAM kind, LPARAM payload)
{
    // A login notice matters when it concerns lists of this type and the list at hand is out of
    // date.
    if (m_list && ChangesLists(m_list->GetListID().GetType(), kind, payload) && !m_list->IsCurrent())
        FollowList();
    return 0;
}

void CSplitPageView::FollowList()
{
    // Keeps the base index unless the list has become too short for it, so the page stays where
    // the user has paged to.
    RebuildStockList();
    AssignSymbols(true);
}
