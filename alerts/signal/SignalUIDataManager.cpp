/*
 * Keeps the day's signals for one pane and tells the pane when they change. Callbacks of the
 * service only push tasks; on the queue's thread these filter the signals, add them to the list of
 * their alert and to the combined one, and then notify the pane. The pane's thread reads the lists
 * by index and changes settings, tab and activity. m_lock guards what the threads share, and it is
 * released before the adapter or the pane is called, since it is not recursive and their code may
 * come back here.
 */
#include "alerts/signal/SignalUIDataManager.h"

#include "alerts/signal/SignalFilter.h"
#include "services/StockList.h"
#include "services/StockMgr.h"
#include "util/ProgramLog.h"

#include <algorithm>
#include <ranges>

namespace {

constexpr UINT AllAlertsText = 47331;
constexpr int MarqueeLength = 50;
constexpr int SameMomentSeconds = 10; // later items may come that much out of order

// Null: signals of any symbol.
std::shared_ptr<const std::set<CString>> ReadWatchedSymbols(const SignalSettings& settings)
{
    if (!settings.SymbolList)
        return nullptr;
    // From here on the result is not null. If the list can't be had, the empty set lets no signal
    // pass, where null would let all pass.
    auto symbols = std::make_shared<std::set<CString>>();
    auto id = settings.WatchListID;
    auto list = GetSymbolHub() ? GetSymbolHub()->CreateStockList(&id) : nullptr;
    for (int index = 0; list && index < list->GetCount(); ++index) {
        CString symbol;
        list->GetSymbolCodeText(index, symbol);
        symbols->insert(symbol.MakeUpper());
    }
    return symbols;
}

auto& Adapter()
{
    return CSignalCallBackDataAdapter::GetInstance();
}

}

// ---- The pane's calls -------------------------------------------------------------------------------------------

void CSignalUIDataManager::SetSignalUI(std::shared_ptr<ISignalUI> pane)
{
    {
        std::lock_guard lock(m_lock);
        m_pane = std::move(pane);
    }
    Adapter().AddListener(this);
}

void CSignalUIDataManager::SetModeData(const SignalSettings& settings)
{
    // Must come before the lists are replaced: it resets m_fullHistoryId. Otherwise
    // KeepFullHistory in Subscribe would see the same id, return early, and leave the new list
    // without its keep-all flag.
    Unsubscribe();
    m_queue.Clear();
    {
        auto watched = ReadWatchedSymbols(settings);
        std::lock_guard lock(m_lock);
        // Always a new object, even for equal settings, because Accept compares the pointers to
        // notice that its work is out of date.
        m_settings = std::make_shared<SignalSettings>(settings);
        m_watchedSymbols = std::move(watched);
        m_lists.clear();
        m_combined.Clear();
        for (auto& id : settings.AlertID)
            m_lists[id];
        if (m_tab > std::ssize(settings.AlertID))
            m_tab = AllAlerts;
    }
    if (m_isActive)
        Subscribe();
}

bool CSignalUIDataManager::HasPresentSymbols() const
{
    // Only SetModeData replaces m_settings and m_watchedSymbols, on the pane's own thread, so the
    // pane's calls may read them without the lock.
    auto present = ReadWatchedSymbols(*m_settings);
    // Two sets are compared by content. Otherwise the pointers are compared, which is true only if
    // both are null, that is, if neither is limited to a list.
    return present && m_watchedSymbols ? *present == *m_watchedSymbols : present == m_watchedSymbols;
}

void CSignalUIDataManager::SetActive(bool isOn)
{
    if (std::exchange(m_isActive, isOn) == isOn)
        return;
    if (isOn) {
        Adapter().AddListener(this);
        Subscribe();
    } else {
        Adapter().RemoveListener(this);
        Unsubscribe();
    }
}

void CSignalUIDataManager::Subscribe()
{
    m_subscribedIds = m_settings->AlertID;
    Adapter().Subscribe(m_subscribedIds);
    auto isSingle = m_subscribedIds.size() == 1;
    // A single alert gets its full history on either tab, as FindShownList shows its own list
    // there. Otherwise tab 2, for example, stands for the id at index 1, and the tab of all alerts
    // needs no full history.
    KeepFullHistory(isSingle ? m_subscribedIds[0] : m_tab == AllAlerts ? CString() : m_subscribedIds[m_tab - 1]);
    Push([this, ids = m_subscribedIds] { LoadHistory(ids); });
}

void CSignalUIDataManager::Unsubscribe()
{
    KeepFullHistory({});
    // The exchange leaves no ids behind, so a second call, as from Shutdown after
    // SetActive(false), hands over an empty list.
    Adapter().Unsubscribe(std::exchange(m_subscribedIds, {}));
}

void CSignalUIDataManager::KeepFullHistory(const CString& alertId)
{
    auto former = std::exchange(m_fullHistoryId, alertId);
    if (former == alertId)
        return;
    {
        std::lock_guard lock(m_lock);
        for (auto& [id, list] : m_lists)
            list.SetKeepAll(id == alertId);
    }
    Adapter().SetFullHistory(former, false);
    Adapter().SetFullHistory(alertId, true);
}

void CSignalUIDataManager::SelectTab(int tab)
{
    auto& ids = m_settings->AlertID;
    if (tab < AllAlerts || tab > std::ssize(ids))
        return;
    {
        std::lock_guard lock(m_lock);
        m_tab = ids.size() == 1 ? AllAlerts : tab;
    }
    // While the pane is hidden the tab is only remembered; Subscribe reads it when the pane is
    // shown again.
    if (!m_isActive || ids.size() <= 1)
        return;
    auto id = tab == AllAlerts ? CString() : ids[tab - 1];
    KeepFullHistory(id);
    if (!id.IsEmpty())
        Push([this, id] { LoadHistory({ id }); });
}

void CSignalUIDataManager::Reload()
{
    m_queue.Clear();
    Push([] { Adapter().Resubscribe(); });
}

void CSignalUIDataManager::Shutdown()
{
    // The listener goes first, so that callbacks stop bringing tasks, then the queue, and only
    // then are the lists cleared. Tasks take m_lock, so it must not be held while the queue is
    // stopped.
    Adapter().RemoveListener(this);
    Unsubscribe();
    m_queue.Stop(true);
    std::lock_guard lock(m_lock);
    m_pane.reset();
    m_lists.clear();
    m_combined.Clear();
}

// ---- What the pane shows ----------------------------------------------------------------------------------------

CString CSignalUIDataManager::GetTabTitle(int tab) const
{
    auto& ids = m_settings->AlertID;
    if (tab < AllAlerts || tab > std::ssize(ids))
        return {};
    if (tab == AllAlerts)
        return GetString(AllAlertsText);
    auto& id = ids[tab - 1];
    return GetAlertTitle(m_settings->Condition, id, GetAlertName(id));
}

// The only alert's own list has all of the day.
const CSignalCallBackData* CSignalUIDataManager::FindShownList() const
{
    auto& ids = m_settings->AlertID;
    if (m_tab == AllAlerts && ids.size() != 1)
        return &m_combined;
    // The max serves a single alert on tab 0, which would otherwise give index -1. After Shutdown
    // the lists are gone and the result is null.
    auto found = m_lists.find(ids[std::max(m_tab - 1, 0)]);
    return found == m_lists.end() ? nullptr : &found->second;
}

bool CSignalUIDataManager::IsShown(const CString& alertId) const
{
    auto& ids = m_settings->AlertID;
    return m_tab == AllAlerts || m_tab > std::ssize(ids) || ids[m_tab - 1] == alertId;
}

int CSignalUIDataManager::GetShownCount() const
{
    std::lock_guard lock(m_lock);
    auto* list = FindShownList();
    return list ? static_cast<int>(list->GetItems().size()) : 0;
}

SignalItemPtr CSignalUIDataManager::GetShownItem(int index) const
{
    std::lock_guard lock(m_lock);
    auto* list = FindShownList();
    if (!list || index < 0 || index >= std::ssize(list->GetItems()))
        return nullptr;
    // The items run from oldest to newest. Of five, index 0 is end()[-1], the newest, and index 4
    // is end()[-5], the oldest.
    return list->GetItems().end()[-1 - index];
}

int CSignalUIDataManager::FindShownItem(const CSignalItem& wanted) const
{
    std::lock_guard lock(m_lock);
    auto* list = FindShownList();
    if (!list || list->GetItems().empty() || list->GetItems().back()->tradeDate != wanted.tradeDate)
        return 0;
    auto fromNewest = std::views::reverse(list->GetItems());
    auto found = std::ranges::find_if(fromNewest, [&](auto& item) { return IsSameSignal(*item, wanted); });
    // Counts from the newest, as GetShownItem does. With five items the oldest gives 4 and a
    // missing one 5, for which GetShownItem returns null.
    return static_cast<int>(found - fromNewest.begin());
}

SignalItemPtr CSignalUIDataManager::NextMarqueeItem()
{
    std::lock_guard lock(m_lock);
    auto& items = m_combined.GetItems();
    // Checked before use, because the list may have been emptied since the last call. With three
    // items the cursor runs 0, 1, 2 and then starts again; with eighty it starts again after 50.
    if (m_marqueeCursor >= std::min<int>(MarqueeLength, std::ssize(items)))
        m_marqueeCursor = 0;
    return items.empty() ? nullptr : items.end()[-1 - m_marqueeCursor++];
}

// The :: in the call is needed, as this member hides the free function of the same name.
void CSignalUIDataManager::SubstituteParams(const CSignalItem& item, CString& text) const
{
    ::SubstituteParams(m_settings->Condition, item.alertId, text);
}

// ---- The service's thread ---------------------------------------------------------------------------------------

void CSignalUIDataManager::OnSignalCallBack(const CString& alertId, const SignalItems& items)
{
    // Captures copies, since the task runs after the references of the callback may have ended.
    Push([this, alertId, items] { AppendLive(alertId, items); });
}

void CSignalUIDataManager::DoSunrise(const CString& alertId)
{
    WriteProgramLog(LogInformation, "CSignalUIDataManager::DoSunrise");
    Push([this, alertId] { LoadHistory({ alertId }); });
}

void CSignalUIDataManager::OnResubscribe()
{
    {
        std::lock_guard lock(m_lock);
        for (auto& [id, list] : m_lists)
            list.Clear();
        m_combined.Clear();
    }
    if (auto pane = GetPane())
        pane->OnReload();
}

// ---- The queue's thread -----------------------------------------------------------------------------------------

void CSignalUIDataManager::Push(CTaskQueue::Task task)
{
    m_queue.Push(std::move(task));
    m_queue.Start();
}

std::shared_ptr<ISignalUI> CSignalUIDataManager::GetPane() const
{
    std::lock_guard lock(m_lock);
    return m_pane;
}

SignalItems CSignalUIDataManager::Accept(const CString& alertId, const SignalItems& items)
{
    std::unique_lock lock(m_lock);
    auto settings = m_settings;
    auto watched = m_watchedSymbols;
    // The filter looks up symbols for each item, so it runs unlocked and does not hold up the
    // pane. The shared pointers keep the settings and the set alive meanwhile.
    lock.unlock();
    SignalItems passed;
    std::ranges::copy_if(
        items, std::back_inserter(passed), [&](auto& item) { return PassesFilter(*settings, watched.get(), *item); });
    lock.lock();
    auto list = m_lists.find(alertId);
    if (list == m_lists.end() || m_settings != settings) // new settings bring the history anew
        return {};
    auto added = list->second.Add(passed);
    // Only what the alert's own list took goes into the combined one, so a history loaded twice
    // does not show twice there.
    m_combined.Add(added);
    return added;
}

void CSignalUIDataManager::AppendLive(const CString& alertId, const SignalItems& items)
{
    auto added = Accept(alertId, items);
    if (added.empty())
        return;
    std::shared_ptr<ISignalUI> pane;
    {
        std::lock_guard lock(m_lock);
        auto& newest = m_combined.GetItems();
        // Sends the marquee back to the newest signal, whichever tab is selected. If the newest
        // has time 110, an added one of 100 does so (110 >= 110), but one of 99 does not.
        if (!newest.empty() && added.back()->time + SameMomentSeconds >= newest.back()->time)
            m_marqueeCursor = 0;
        if (!IsShown(alertId))
            return;
        pane = m_pane;
    }
    m_hasNewData = true;
    if (pane)
        pane->OnNewSignals();
}

// The service begins with a sunrise whenever it is asked, and tells nothing while the pane is hidden. So the date
// decides.
bool CSignalUIDataManager::DropEndedDay(const CString& alertId)
{
    auto today = GetSignalClock(alertId).date;
    std::lock_guard lock(m_lock);
    auto ended = m_lists.find(alertId);
    if (ended == m_lists.end() || ended->second.GetItems().empty()
        || ended->second.GetItems().front()->tradeDate == today)
        return false;
    ended->second.Clear();
    // The combined list mixes all alerts, so it is built again from the lists that remain; the
    // ended one is empty by now and adds nothing.
    m_combined.Clear();
    for (auto& [id, list] : m_lists)
        m_combined.Add(list.GetItems());
    return true;
}

void CSignalUIDataManager::LoadHistory(const std::vector<CString>& alertIds)
{
    auto pane = GetPane();
    auto isAnyLoaded = false;
    for (auto& id : alertIds) {
        // The pane hears of the emptied list before the new day's signals are added and reported.
        if (DropEndedDay(id) && pane)
            pane->DoSunrise();
        if (Accept(id, Adapter().GetSignalItems(id)).empty())
            continue;
        isAnyLoaded = true;
        if (pane)
            pane->OnHistoryLoaded(id);
    }
    // Once for the combined list, after all alerts, and not at all if nothing new was accepted.
    if (isAnyLoaded && pane)
        pane->OnHistoryLoaded({});
}
