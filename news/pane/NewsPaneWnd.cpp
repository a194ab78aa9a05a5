/*
 * Runs a news pane: it queries the symbol hub for news that fits the settings and shows it as
 * headlines, text or a ticker. Initialize prepares the source and the windows before the first
 * load; afterwards messages and notifications lead to one of two paths. ReloadNews starts over
 * with an empty list at the newest item, while UpdateNews replaces the list and keeps the reader's
 * place. Both end in OnNewsChanged, which informs the ticker and the headlines and lets the text
 * follow the selection. The settings belong to the page and may be null, so entry points check
 * them or IsInitialized first.
 */
#include "news/pane/NewsPaneWnd.h"

#include "libs/login/QOSProxy.h"
#include "libs/text/Texts.h"
#include "libs/web/HtmlCtrl.h"
#include "news/model/NewsTicker.h"
#include "news/model/RSSNewsCage.h"
#include "news/pane/NewsDetailWnd.h"
#include "news/pane/NewsModeData.h"
#include "news/pane/NewsTitleWnd.h"
#include "news/pane/settings/ModePS_News.h"
#include "news/text/NewsWindow.h"
#include "news/text/StockMenu.h"
#include "pages/Doc.h"
#include "pages/PageViewWnd.h"
#include "pages/pane/PaneCommands.h"
#include "pages/pane/PaneData.h"
#include "pages/settings/ListHelpers.h"
#include "platform/doc/app.h"
#include "platform/win/menu.h"
#include "services/StockList.h"
#include "services/StockMgr.h"
#include "shell/AppValues.h"
#include "shell/IMainFrame.h"
#include "shell/Messages.h"
#include "ui/BarCommands.h"

namespace {

constexpr UINT SplitId = 9071, TickerId = 9082, PrintedPageId = 9084, PaneMenu = 9051, PrintHeader = 47022,
               PrintFooter = 47023, StockNewsTitle = 43689;

// The ids between these limits stand for the speeds in order, so the range must stay as long as
// the Speeds enum.
enum Command : UINT { CmdFastTicker = 9052, CmdSlowTicker = 9054 };

}

IMPLEMENT_DYNCREATE(CNewsPaneWnd, CPaneWnd)

BEGIN_MESSAGE_MAP(CNewsPaneWnd, CPaneWnd)
ON_WM_CREATE()
ON_WM_DESTROY()
ON_WM_SIZE()
ON_WM_SETFOCUS()
ON_WM_CONTEXTMENU()
ON_MESSAGE(WM_QOS_NOTIFY, OnLoginNotify)
ON_MESSAGE(WM_PANE_LISTCHANGED, OnListChanged)
ON_MESSAGE(WM_PANE_COLORSCHANGED, OnColorsChanged)
ON_MESSAGE(WM_PANE_RELOAD, OnReload)
ON_MESSAGE(WM_PANE_FORCESYMBOL, OnProviderGiven)
ON_MESSAGE(WM_NEWS_HEADLINES, OnHeadlines)
ON_MESSAGE(WM_NEWS_TEXT, OnTextArrived)
ON_COMMAND(CmdShowTitle, OnShowTitle)
ON_UPDATE_COMMAND_UI(CmdShowTitle, OnUpdateShowTitle)
ON_COMMAND_RANGE(CmdFastTicker, CmdSlowTicker, OnSpeed)
ON_UPDATE_COMMAND_UI_RANGE(CmdFastTicker, CmdSlowTicker, OnUpdateSpeed)
ON_COMMAND_RANGE(CmdFontLarger, CmdFontDefault, OnFontSize)
ON_COMMAND(CmdPaneSettings, OnSettings)
END_MESSAGE_MAP()

CNewsPaneWnd::CNewsPaneWnd() = default;

// Only a list of explicitly named stocks gives the special title; with another kind of list, or
// without the stock filter, the base class decides.
CString CNewsPaneWnd::GetDefaultTitle(bool withSymbol)
{
    auto* settings = GetSettings();
    bool isOfStocks
        = settings && settings->values.FilterSymbol && settings->values.WatchListID.GetType() == ListExplicit;
    return isOfStocks ? GetString(StockNewsTitle) : CPaneWnd::GetDefaultTitle(withSymbol);
}

CNewsPaneWnd::~CNewsPaneWnd() = default;

// ---- Life ---------------------------------------------------------------------------------------------------------

BOOL CNewsPaneWnd::PreCreateWindow(CREATESTRUCT& create)
{
    create.style |= WS_CLIPCHILDREN;
    if (!create.lpszClass)
        create.lpszClass = AfxRegisterWndClass(0);
    return CPaneWnd::PreCreateWindow(create);
}

// Returning -1 makes MFC give up the window. The cage comes last, as it needs the window handle,
// so m_cage is still null if an earlier step fails.
int CNewsPaneWnd::OnCreate(const CREATESTRUCT* create)
{
    if (CPaneWnd::OnCreate(create) == -1
        || !m_split.Create(nullptr, "", WS_CHILD | WS_VISIBLE | WS_CLIPCHILDREN, CRect(), this, SplitId))
        return -1;
    if (auto* tickerClass = INewsTicker::FindClass()) {
        m_tickerWnd.reset(static_cast<CWnd*>(tickerClass->CreateObject()));
        // A cast across to the interface of the same object: m_tickerWnd owns it and m_ticker only
        // points to it. Null means that the class found is no ticker.
        m_ticker = dynamic_cast<INewsTicker*>(m_tickerWnd.get());
        if (!m_ticker || !m_ticker->Create(this, TickerId))
            return -1;
    }
    m_cage = std::make_shared<CRSSNewsCage>(m_hWnd);
    return 0;
}

void CNewsPaneWnd::OnDestroy()
{
    // Null when OnCreate failed before making it.
    if (m_cage)
        m_cage->Unsubscribe();
    CPaneWnd::OnDestroy();
}

// The cast is unchecked and relies on the ModeNews slot holding a CNewsModeData.
CNewsModeData* CNewsPaneWnd::GetSettings() const
{
    return static_cast<CNewsModeData*>(GetModeData(ModeNews));
}

CFontRef* CNewsPaneWnd::GetNewsFont() const
{
    return GetSettings() ? GetSettings()->GetFontRef(FontText) : nullptr;
}

// Does its work once, and the order matters. The ticker gets its settings first, Subscribe settles
// the source before the query, and ApplyDisplayType creates the windows that ReloadNews then
// fills.
void CNewsPaneWnd::Initialize()
{
    if (!GetSettings() || IsInitialized())
        return;
    if (m_ticker) {
        m_ticker->SetModeData(GetSettings());
        m_ticker->SetSpeed(GetSettings()->values.Speed);
    }
    CPaneWnd::Initialize();
    Subscribe();
    ApplyDisplayType();
    OnColorsChanged(0, 0);
    ReloadNews();
}

void CNewsPaneWnd::OnSize(UINT type, int width, int height)
{
    CPaneWnd::OnSize(type, width, height);
    if (type == SIZE_MINIMIZED || width <= 0 || height <= 0)
        return;
    // Calls ApplyFont and not Refresh, because Refresh would mark the document as modified on a
    // mere resize.
    if (GetSettings() && GetSettings()->FitFontToTable({ width, height }))
        ApplyFont();
    // Split and ticker both get the whole area; ApplyDisplayType shows one of them at a time.
    m_split.MoveWindow(0, 0, width, height);
    if (m_tickerWnd && m_tickerWnd->GetSafeHwnd())
        m_tickerWnd->MoveWindow(0, 0, width, height);
}

// Hands the keyboard on to the headlines or, when the text stands alone, to the text.
void CNewsPaneWnd::OnSetFocus(CWnd*)
{
    if (m_split.GetTitles())
        m_split.GetTitles()->SetFocus();
    else if (m_split.GetText())
        m_split.GetText()->SetFocus();
}

// ---- The news -----------------------------------------------------------------------------------------------------

void CNewsPaneWnd::LoadWatchList()
{
    // Without a stock filter the list is null, and GetCriteria then adds no symbols.
    bool isFiltered = GetSettings()->values.FilterSymbol && GetSymbolHub();
    m_watchList = isFiltered ? GetSymbolHub()->CreateStockList(GetSettings()->GetListID(TRUE)) : nullptr;
}

void CNewsPaneWnd::Subscribe()
{
    if (GetSettings()->values.ContentType == CNewsModeData::ChosenNews)
        m_cage->Subscribe();
    else
        m_cage->Unsubscribe();
}

// Built anew for each query and each arriving headline, so it follows the current settings. The
// hub fills in what exists before Select marks the user's choice in it.
CNewsCriteria CNewsPaneWnd::GetCriteria() const
{
    CNewsCriteria criteria;
    GetSymbolHub()->FillNewsCriteria(&criteria);
    GetSettings()->Select(criteria);
    std::vector<CString> symbols;
    for (int i = 0; m_watchList && i < m_watchList->GetCount(); ++i) {
        if (CString symbol; m_watchList->GetSymbolCodeText(i, symbol))
            symbols.push_back(symbol);
    }
    criteria.AddSymbols(symbols);
    return criteria;
}

std::unique_ptr<CNewsArray> CNewsPaneWnd::QueryNews() const
{
    auto news = GetNewsArray();
    if (!news)
        return nullptr;
    // The list needs the cage before Query, or the query would run without that source.
    if (GetSettings()->values.ContentType == CNewsModeData::ChosenNews)
        news->SetRSSCage(m_cage);
    auto criteria = GetCriteria();
    news->Query(&criteria);
    return news;
}

// Loads the watch list first, because GetCriteria reads its symbols. If the query then yields no
// list, the pane stays empty, unlike after UpdateNews alone.
void CNewsPaneWnd::ReloadNews()
{
    LoadWatchList();
    if (m_ticker)
        m_ticker->ReloadNews(nullptr);
    // The headlines are told of an empty list first, so they have no old selection to look for in
    // the new one.
    m_news.reset();
    OnNewsChanged();
    UpdateNews();
    if (auto* titles = m_split.GetTitles())
        titles->GetGrid().GoToNewest();
    ShowSelected();
}

// The old list goes last: what it showed is looked for in the new one.
void CNewsPaneWnd::UpdateNews()
{
    // When the query yields no list, the old one stays on show.
    if (auto news = QueryNews()) {
        m_news = std::move(news);
        OnNewsChanged();
    }
}

void CNewsPaneWnd::OnNewsChanged()
{
    if (m_ticker && m_news)
        m_ticker->AddNews(m_news.get());
    if (auto* titles = m_split.GetTitles())
        titles->OnNewsChanged();
    // The selection may now be another item. ShowSelected still leaves a pinned text in place.
    if (GetSelected() && !IsSelectedShown())
        ShowSelected();
}

// Compares records and not addresses, since after an update the same news is a different object.
bool CNewsPaneWnd::IsSelectedShown() const
{
    auto* text = m_split.GetText();
    auto* item = GetSelected();
    return text && item && text->GetItem() && IsSameNews(text->GetItem()->record, item->record);
}

// Without a headlines window there is no cursor, and item 0 of the list counts as selected. Don't
// keep the pointer beyond a change of m_news.
const CNewsItem* CNewsPaneWnd::GetSelected() const
{
    auto* titles = m_split.GetTitles();
    return m_news ? m_news->GetItem(titles ? titles->GetGrid().GetCursor().GetSelected() : 0) : nullptr;
}

// Sorts notifications by what they can affect. Group changes reload only if the watch list is out
// of date, changes of providers or categories repeat the query, a single headline is inserted
// without a query, and a detail concerns the text alone.
int CNewsPaneWnd::OnRwDataNotify(const DataNotify& notify)
{
    if (!IsInitialized())
        return 0;
    switch (notify.GetKind()) {
    case RWS_ExchChange:
    case RWS_GropTypeChange:
    case RWS_GroupChange:
        RefreshWatchList();
        break;
    case RWS_DirectoryChange:
    case RWS_NewsProviderChange:
    case RWS_NewsSunrise:
    case RWS_NewsTickList:
    case RWS_NewsCategoryChange:
        UpdateNews();
        if (auto* titles = m_split.GetTitles())
            titles->Invalidate(FALSE); // providers have names now
        break;
    case RWS_NewsTick:
        if (auto* key = notify.AsNews(); key && m_news) {
            // InsertNews gets the criteria to test the headline; when it reports false, nothing is
            // redrawn.
            if (auto criteria = GetCriteria(); m_news->InsertNews(*key, &criteria))
                OnNewsChanged();
        }
        break;
    case RWS_NewsDetail:
        if (notify.AsNews())
            OnNewsText(*notify.AsNews());
        break;
    default:
        break;
    }
    return 0;
}

// Shows the item again now that its text is there. Texts for other news are ignored.
void CNewsPaneWnd::OnNewsText(const NewsKey& key)
{
    auto* text = m_split.GetText();
    if (!text || !text->GetItem() || !text->GetItem()->Matches(key))
        return;
    // A copy, because the source is the text window's own current item, which ShowItem is about to
    // set.
    CNewsItem item = *text->GetItem();
    text->ShowItem(&item);
}

// A missing list counts as out of date. Without a stock filter, group changes don't matter here.
void CNewsPaneWnd::RefreshWatchList()
{
    if (GetSettings()->values.FilterSymbol && !(m_watchList && m_watchList->IsCurrent()))
        ReloadNews();
}

LRESULT CNewsPaneWnd::OnHeadlines(WPARAM, LPARAM)
{
    if (IsInitialized())
        UpdateNews();
    return 0;
}

LRESULT CNewsPaneWnd::OnTextArrived(WPARAM symbolKey, LPARAM key)
{
    AnnounceNewsText(symbolKey, key);
    return 0;
}

LRESULT CNewsPaneWnd::OnLoginNotify(WPARAM kind, LPARAM payload)
{
    constexpr int LoggedIn = 2;
    if (!IsInitialized())
        return 0;
    // The payload is a QosCommand for this kind alone; for others it must not be read as one.
    auto* command = kind == QOS_Command ? reinterpret_cast<const QosCommand*>(payload) : nullptr;
    auto& values = GetSettings()->values;
    // A state text of "2" reloads whatever the filter. Other notices matter only if they touch the
    // kind of list in use and the loaded one is no longer current.
    if (command && command->command == QOSC_State && std::atoi(command->text) == LoggedIn)
        ReloadNews();
    else if (values.FilterSymbol && ChangesLists(values.WatchListID.GetType(), kind, payload)
        && !(m_watchList && m_watchList->IsCurrent()))
        ReloadNews();
    return 0;
}

// ---- What the page tells ------------------------------------------------------------------------------------------

LRESULT CNewsPaneWnd::OnListChanged(WPARAM list, LPARAM)
{
    auto* offered = reinterpret_cast<const CListID*>(list);
    auto* settings = GetSettings();
    // Declines the list with 0 when stocks aren't filtered, when it is a special list, or when it
    // is in use already. The last test also stops a list that comes back to this pane from
    // reloading it.
    if (!offered || !settings || !settings->values.FilterSymbol || offered->GetType() == ListSpecial
        || *offered == settings->values.WatchListID)
        return 0;
    settings->SetListID(*offered);
    // Before Initialize it is enough to store the id, since the first load reads it.
    if (IsInitialized())
        ReloadNews();
    MarkDocModified(ViewChange, true);
    return 1;
}

// The message carries a pointer to the code's characters, which SetProvider copies into the
// settings. The document isn't marked as modified, unlike after OnListChanged.
LRESULT CNewsPaneWnd::OnProviderGiven(WPARAM code, LPARAM)
{
    if (!GetSettings() || !code)
        return 0;
    GetSettings()->SetProvider(reinterpret_cast<const char*>(code));
    if (IsInitialized())
        ReloadNews();
    return 0;
}

LRESULT CNewsPaneWnd::OnReload(WPARAM, LPARAM)
{
    if (!IsInitialized() || !GetSymbolHub())
        return 0;
    auto& values = GetSettings()->values;
    // The hub's stored news of the chosen providers goes before the update is requested, so it
    // can't be taken for the answer.
    for (auto& provider : values.arProvider)
        GetSymbolHub()->RemoveProviderNews(provider);
    // With no provider named there is nothing to remove one by one, so the hub refreshes as a
    // whole.
    if (values.arProvider.empty() && values.ContentType == CNewsModeData::QuoteServiceNews)
        GetSymbolHub()->RefreshNews();
    if (m_news)
        m_news->RequestUpdate(values.arProvider);
    OnNewsChanged();
    return 0;
}

LRESULT CNewsPaneWnd::OnColorsChanged(WPARAM, LPARAM)
{
    m_split.UpdateColors();
    RedrawWindow(nullptr, nullptr, RDW_INVALIDATE | RDW_ALLCHILDREN);
    return 0;
}

void CNewsPaneWnd::ApplyFont()
{
    if (m_split.GetTitles())
        m_split.GetTitles()->UpdateFont();
    if (m_split.GetText())
        m_split.GetText()->UpdateLook();
}

// Also marks the document as modified, so it is meant for changes by the user.
void CNewsPaneWnd::Refresh()
{
    if (!IsInitialized())
        return;
    ApplyFont();
    if (m_ticker)
        m_ticker->OnFontChanged();
    MarkChanged();
}

void CNewsPaneWnd::MarkChanged()
{
    MarkDocModified(ContentChange, true);
}

// ---- What is shown, and how ---------------------------------------------------------------------------------------

void CNewsPaneWnd::ApplyDisplayType()
{
    auto& settings = *GetSettings();
    // In a program without tickers the type Ticker falls back to the split: ShowParts gets true
    // for the headlines and, as ShowsText is false, no text.
    bool isTicker = settings.values.Type == CNewsModeData::Ticker && m_ticker;
    m_split.ShowParts(settings.values.Type != CNewsModeData::TextAlone, settings.ShowsText());
    m_split.ShowWindow(isTicker ? SW_HIDE : SW_SHOW);
    if (m_tickerWnd)
        m_tickerWnd->ShowWindow(isTicker ? SW_SHOW : SW_HIDE);
    RunTicker();
}

// It stands still while nobody sees it.
void CNewsPaneWnd::RunTicker()
{
    // Runs only if all four conditions hold. Whatever changes one of them has to call this again,
    // as ApplyDisplayType, Activate, OnViewVisible and OnOptionChanged do.
    if (m_ticker && GetSettings())
        m_ticker->Suspend(
            !(GetSettings()->values.Type == CNewsModeData::Ticker && m_isShown && m_isViewVisible && m_isLive));
}

// Holding is separate from suspending, so letting go of the bar doesn't start a ticker that
// RunTicker has stopped. ShowContextMenu uses it too.
void CNewsPaneWnd::OnSplitterTracking(bool isTracking)
{
    if (m_ticker)
        m_ticker->SetHold(isTracking);
}

void CNewsPaneWnd::OnOptionChanged(int isLive)
{
    m_isLive = isLive != 0;
    RunTicker();
}

void CNewsPaneWnd::OnViewVisible(bool isVisible)
{
    m_isViewVisible = isVisible;
    RunTicker();
}

void CNewsPaneWnd::Activate(bool isShown)
{
    CPaneWnd::Activate(isShown);
    m_isShown = isShown;
    RunTicker();
}

void CNewsPaneWnd::SetShowText(bool isShown)
{
    auto& values = GetSettings()->values;
    values.ShowDetailWnd = isShown;
    // Hiding a text that stands alone would leave nothing to see, so type 4 becomes 1 and the
    // headlines appear.
    if (values.Type == CNewsModeData::TextAlone)
        values.Type = CNewsModeData::Titles;
    ApplyDisplayType();
    MarkChanged();
}

void CNewsPaneWnd::OpenSelected()
{
    auto* item = GetSelected();
    if (!item)
        return;
    // With headlines alone the news opens in a window of its own, and the pane's layout stays as
    // it is.
    if (GetSettings()->values.Type == CNewsModeData::Titles) {
        if (auto* window = GetNewsWindow(this))
            window->ShowNews(*item);
        return;
    }
    ChooseStockOf(*item, this);
    // Brings back a text hidden by the user. The item stays usable, as SetShowText changes windows
    // and not the list.
    if (!m_split.GetText())
        SetShowText(true);
    // Asked again because SetShowText creates no text window for the type Ticker.
    if (m_split.GetText())
        m_split.GetText()->ShowItem(item);
}

void CNewsPaneWnd::ToggleSelected()
{
    if (IsSelectedShown())
        HideText();
    else
        OpenSelected();
}

void CNewsPaneWnd::FollowChoice()
{
    if (auto* item = GetSelected())
        ChooseStockOf(*item, this);
    // Looks the selection up again, so it doesn't depend on the item used above.
    ShowSelected();
}

// Does nothing when the text belongs to another headline, as a pinned one may.
void CNewsPaneWnd::ChooseShown()
{
    if (auto* titles = m_split.GetTitles(); titles && IsSelectedShown())
        titles->GetGrid().ChooseSelected();
}

void CNewsPaneWnd::ShowSelected()
{
    auto* text = m_split.GetText();
    // A pinned window that has no item yet is still filled. With no selection ShowItem gets null.
    if (text && !(text->IsPinned() && text->GetItem()))
        text->ShowItem(GetSelected());
}

void CNewsPaneWnd::HideText()
{
    if (!m_split.GetText())
        return;
    // Its own button may be on the way here.
    WindowGuard alive(this);
    SetShowText(false);
    // OnSetFocus passes the keyboard on to the headlines, as the text that had it may be gone.
    if (alive)
        SetFocus();
}

void CNewsPaneWnd::FocusText()
{
    if (!m_split.GetText())
        return;
    ChooseShown();
    m_split.GetText()->SetFocus();
}

void CNewsPaneWnd::UpdateTextStrip()
{
    if (m_split.GetText())
        m_split.GetText()->UpdateStrip();
}

void CNewsPaneWnd::ShowInspector(bool isActive)
{
    CPaneWnd::ShowInspector(isActive);
    UpdateTextStrip();
}

void CNewsPaneWnd::ShowStock(const CString& symbol)
{
    BroadcastSymbol(symbol, GetPaneData()->SyncID == CPaneData::NoSyncGroup, true);
}

bool CNewsPaneWnd::IsPaneHotKey(const MSG* message)
{
    return message->message == WM_CHAR && message->wParam == ' ';
}

// Answers false, with nothing copied, if there is no text window or no selection in it.
bool CNewsPaneWnd::CopySelection()
{
    auto* text = m_split.GetText();
    if (!text || !text->GetText().GetText().IsSelectedNow())
        return false;
    text->GetText().GetText().Copy();
    return true;
}

// ---- Menu and settings --------------------------------------------------------------------------------------------

void CNewsPaneWnd::ShowContextMenu(CPoint point)
{
    CMenu menus;
    if (!GetSettings() || !GetMainFrame() || IsRotating() || !menus.LoadMenu(PaneMenu))
        return;
    // A command from the menu may destroy this pane, so the guard is asked before any member is
    // touched again.
    WindowGuard alive(this);
    // The ticker stands still while the menu is open.
    OnSplitterTracking(true);
    TrackContextMenu(*menus.GetSubMenu(0), point);
    if (alive)
        OnSplitterTracking(false);
}

void CNewsPaneWnd::OnShowTitle()
{
    auto& values = GetSettings()->values;
    values.ShowTitle = !values.ShowTitle;
    if (m_split.GetTitles())
        m_split.GetTitles()->Arrange();
    MarkChanged();
}

// A running ticker has no title line, so the command is greyed and unchecked there even if
// ShowTitle is set.
void CNewsPaneWnd::OnUpdateShowTitle(CCmdUI* command)
{
    bool isTicker = GetSettings() && GetSettings()->values.Type == CNewsModeData::Ticker;
    command->Enable(GetSettings() && !isTicker);
    command->SetCheck(GetSettings() && !isTicker && GetSettings()->values.ShowTitle);
}

void CNewsPaneWnd::OnSpeed(UINT id)
{
    // The distance from the first id plus Fast: 9054 - 9052 + 1 = 3, which is Slow.
    int speed = static_cast<int>(id - CmdFastTicker) + CNewsModeData::Fast;
    // Stores the new speed and compares the old one, so choosing the same speed again doesn't
    // modify the document.
    if (std::exchange(GetSettings()->values.Speed, speed) == speed)
        return;
    if (m_ticker)
        m_ticker->SetSpeed(speed);
    MarkChanged();
}

void CNewsPaneWnd::OnUpdateSpeed(CCmdUI* command)
{
    bool isTicker = GetSettings() && GetSettings()->values.Type == CNewsModeData::Ticker;
    command->Enable(isTicker);
    command->SetCheck(isTicker
        && GetSettings()->values.Speed == static_cast<int>(command->m_nID - CmdFastTicker) + CNewsModeData::Fast);
}

void CNewsPaneWnd::OnFontSize(UINT id)
{
    auto* settings = GetSettings();
    if (!settings || !IsInitialized())
        return;
    if (settings->ChangeFontSize(id))
        Refresh();
}

void CNewsPaneWnd::OnSettings()
{
    if (!GetSettings())
        return;
    CModePS_News sheet(this);
    // The settings change only when the sheet reports success; until then the edits are in its
    // working copy.
    if (RunModeSheet(this, sheet, *GetSettings()))
        ApplySettings(sheet.GetWorkingCopy());
}

void CNewsPaneWnd::OnModeDataChanged(CModeData* edited)
{
    // Data of another class, or null, is ignored.
    if (auto* settings = dynamic_cast<CNewsModeData*>(edited))
        ApplySettings(*settings);
}

// Takes over edited settings and does only the work that the differences call for. A new source is
// subscribed to and the windows are arranged before the news is reloaded, since loading relies on
// both.
void CNewsPaneWnd::ApplySettings(const CNewsModeData& edited)
{
    auto& settings = *GetSettings();
    // Copied before the overwrite, as the comparisons below need the former values.
    CNewsModeData old(settings);
    settings.CopyValuesFrom(edited);
    // Save writes WatchListID only if IsInit holds.
    settings.SetInit(TRUE);
    MarkChanged();
    if (!IsInitialized())
        return;
    if (m_ticker)
        m_ticker->SetSpeed(settings.values.Speed);
    if (old.values.ContentType != settings.values.ContentType)
        Subscribe();
    ApplyDisplayType();
    if (old.m_font != settings.m_font)
        Refresh();
    // Even with the same filter the parts are told, because ApplyDisplayType may have made a new
    // window that is still empty.
    if (!settings.HasSameFilter(old))
        ReloadNews();
    else
        OnNewsChanged();
    // Passes a copy, so the receivers don't work on a reference into these settings.
    if (settings.values.WatchListID != old.values.WatchListID)
        PassListOn(ModeNews, CListID(settings.values.WatchListID));
}

// ---- Paper --------------------------------------------------------------------------------------------------------

void CNewsPaneWnd::Paint(CDC* dc, int)
{
    if (!GetSettings())
        return;
    // The ticker draws itself, as the split is hidden then.
    if (GetSettings()->values.Type == CNewsModeData::Ticker && m_ticker)
        return m_ticker->Printing(dc);
    for (int index = 0; index < m_split.GetPaneWndCount(); ++index) {
        auto place = m_split.GetArea().GetPaneRect(index);
        // Each part draws from its own origin, so the viewport is moved to its place and back. For
        // a part at top 200, its row at 10 lands at 210.
        dc->OffsetViewportOrg(place.left, place.top);
        if (auto* titles = dynamic_cast<CNewsTitleWnd*>(m_split.GetPaneWnd(index)))
            titles->Draw(*dc);
        else if (auto* text = dynamic_cast<CNewsDetailWnd*>(m_split.GetPaneWnd(index)))
            text->Draw(*dc);
        dc->OffsetViewportOrg(-place.left, -place.top);
    }
}

// The headlines in sight, and the text that is shown.
CString CNewsPaneWnd::MakePrintedPage() const
{
    CString page = "<html><body>";
    if (auto* titles = m_split.GetTitles(); titles && m_news) {
        if (GetSettings()->values.ShowTitle)
            page += "<p>" + EscapeHtml(titles->GetHeaderText()) + "</p>";
        auto& cursor = titles->GetGrid().GetCursor();
        page += "<table>";
        for (int slot = 0; slot < cursor.GetView().GetSlotCount(); ++slot) {
            // Slots past the end have no item: from top 10 with 3 slots and 12 items, rows 10 and
            // 11 are printed.
            auto* item = m_news->GetItem(cursor.GetTop() + slot);
            if (item)
                page += "<tr><td>" + FormatNewsTime(item->record) + "</td><td>" + EscapeHtml(item->GetTitle())
                    + "</td></tr>";
        }
        page += "</table>";
    }
    // The title is escaped as plain text, while the body goes in as the markup it already is.
    if (auto* text = m_split.GetText(); text && text->GetItem())
        page += "<p>" + EscapeHtml(text->GetItem()->GetTitle()) + "</p>" + text->GetText().GetNews().GetBody();
    return page + "</body></html>";
}

// Prints through a child HTML control of no size that lives as long as this call. Without a main
// frame the header gets an empty caption.
void CNewsPaneWnd::PrintAsDocument()
{
    constexpr int Options = 3;
    CQOHtmlCtrl page;
    if (!GetSettings() || !page.Create(CRect(), this, PrintedPageId, Options, 0, 0))
        return;
    page.SetHTML(MakePrintedPage());
    CString caption;
    if (GetMainFrame())
        GetMainFrame()->GetWnd()->GetWindowText(caption);
    // The pane may be destroyed during printing, and then it can't be the owner of the message
    // box.
    WindowGuard alive(this);
    if (!page.PrintPages(
            AfxGetApp()->m_printer, CString(FormatText(GetString(PrintHeader), caption)), GetString(PrintFooter))
        && alive)
        ShowMessageBoxById(this, texts::NotPrinted);
}
