/*
 * Brings the quote service's signals to the program's listeners and keeps them per alert in
 * m_store. Subscribe and Unsubscribe count the users of each alert id and turn to the service only
 * for the first and the last. What the service sends comes in through DoSignalCallBack; DoData and
 * DoSunrise change m_store under m_storeLock, let it go, and then call the listeners under
 * m_listenerLock. m_serviceLock is taken first by the methods that change listeners or
 * subscriptions, keeps their calls to the service in order, and isn't taken on the callback path.
 */
#include "services/signal/SignalCallBackDataAdapter.h"

#include "libs/market/Exchanges.h"
#include "libs/quotes/RwProxy.h"
#include "services/signal/SignalConditions.h"
#include "util/ProgramLog.h"

#include <cstddef>
#include <cstring>

namespace {

constexpr int SignalKind = 1;
constexpr int Sunrise = 0, Data = 1; // types of messages
constexpr int SignalRecords = 26;
constexpr int FirstSeries = 24, SecondSeries = 25;

void OnRwCallBackData(std::int16_t kind, const void* message)
{
    if (kind == SignalKind)
        CSignalCallBackDataAdapter::GetInstance().DoSignalCallBack(static_cast<const RwSignalMsg*>(message));
}

template <std::size_t Size> CString ReadFixed(const char (&text)[Size])
{
    // The field may be filled to its end without a closing zero, so the length is limited to Size.
    CString result(text, static_cast<int>(strnlen(text, Size)));
    return result.TrimRight();
}

// Builds the key by which m_store is searched, so it must match the ids given to Subscribe: code
// ABC from Hong Kong gives ABC.HK. Markets other than the two named get .TW.
CString GetAlertID(const RwSignalMsg& message)
{
    auto* suffix = message.market == market::ExchangeHongKong ? ".HK"
        : message.market == market::ExchangeShanghai          ? ".SH"
                                                              : ".TW";
    return ReadFixed(message.code) + suffix;
}

SignalItemPtr MakeItem(const RwSignalMsg& message, std::uint32_t index, const CString& alertId, const CString& name)
{
    RwSignalRecord record;
    auto* records = reinterpret_cast<const char*>(&message) + offsetof(RwSignalMsg, records);
    // Records lie stride bytes apart, which may be more than the struct here has: with a stride of
    // 80, index 3 starts at byte 240. Copying also avoids reading from an unaligned address.
    std::memcpy(&record, records + static_cast<std::size_t>(message.stride) * index, sizeof record);
    auto item = std::make_shared<CSignalItem>();
    item->alertId = alertId;
    item->alertName = name;
    item->marketName = GetAlertMarketName(message.market);
    item->symbol = ReadFixed(record.symbol);
    // Seconds since midnight: 34200 gives 09:30:00.
    item->timeText.Format("%02d:%02d:%02d", record.time / 3600, record.time / 60 % 60, record.time % 60);
    item->market = message.market;
    item->series = message.series;
    item->sequence = message.first + index;
    item->tradeDate = message.tradeDate;
    item->time = record.time;
    item->price = record.v1;
    item->volume = record.v2;
    item->totalVolume = record.v3;
    item->reference = record.v4;
    item->lastVolume = record.v5;
    item->side = record.side ? record.side : '0';
    return item;
}

}

CSignalCallBackDataAdapter& CSignalCallBackDataAdapter::GetInstance()
{
    static CSignalCallBackDataAdapter adapter;
    return adapter;
}

void CSignalCallBackDataAdapter::AddListener(ISignalCallBackListener* listener)
{
    // Held over the call to the service as well, so that a removal on another thread can't
    // unregister the callback after this has registered it.
    std::lock_guard service(m_serviceLock);
    bool isFirst = false;
    {
        std::lock_guard lock(m_listenerLock);
        isFirst = m_listeners.empty();
        m_listeners.insert(listener);
    }
    if (isFirst)
        RwAddCallBackDataEvent(SignalKind, OnRwCallBackData);
}

void CSignalCallBackDataAdapter::RemoveListener(ISignalCallBackListener* listener)
{
    std::lock_guard service(m_serviceLock);
    {
        // Listeners are called under this lock, so once it is taken no other thread is still
        // calling the one that goes.
        std::lock_guard lock(m_listenerLock);
        if (!m_listeners.erase(listener) || !m_listeners.empty())
            return;
    }
    RwRemoveCallBackDataEvent(SignalKind, OnRwCallBackData);
}

// ---- What the service sends -------------------------------------------------------------------------------------

void CSignalCallBackDataAdapter::Subscribe(const std::vector<CString>& alertIds)
{
    std::lock_guard service(m_serviceLock);
    CString added;
    for (auto& id : alertIds) {
        if (m_subscriptions[id]++)
            continue;
        added += (added.IsEmpty() ? "" : ",") + id;
        Alert alert { GetAlertName(id), {} };
        alert.data.SetKeepAll(m_fullHistories.contains(id));
        // The entry must exist before the service is asked below, because DoData drops signals for
        // ids that m_store lacks.
        std::lock_guard lock(m_storeLock);
        m_store.insert_or_assign(id, std::move(alert));
    }
    if (!added.IsEmpty())
        RwAddCallBackData(SignalKind, added);
}

void CSignalCallBackDataAdapter::Unsubscribe(const std::vector<CString>& alertIds)
{
    std::lock_guard service(m_serviceLock);
    CString removed;
    for (auto& id : alertIds) {
        auto users = m_subscriptions.find(id);
        if (users == m_subscriptions.end() || --users->second > 0)
            continue;
        m_subscriptions.erase(users);
        removed += (removed.IsEmpty() ? "" : ",") + id;
        std::lock_guard lock(m_storeLock);
        m_store.erase(id);
    }
    if (!removed.IsEmpty())
        RwRemoveCallBackData(SignalKind, removed);
}

CString CSignalCallBackDataAdapter::GetSubscribedIDs() const
{
    CString ids;
    for (auto& [id, users] : m_subscriptions)
        ids += (ids.IsEmpty() ? "" : ",") + id;
    return ids;
}

void CSignalCallBackDataAdapter::Resubscribe()
{
    std::lock_guard service(m_serviceLock);
    auto ids = GetSubscribedIDs();
    if (ids.IsEmpty())
        return;
    // The store is emptied between leaving and asking again; otherwise signals sent anew would
    // count as known and reach no listener. Listeners hear of it before the new signals are asked
    // for.
    RwRemoveCallBackData(SignalKind, ids);
    {
        std::lock_guard lock(m_storeLock);
        for (auto& [id, alert] : m_store)
            alert.data.Clear();
    }
    {
        std::lock_guard lock(m_listenerLock);
        for (auto* listener : m_listeners)
            listener->OnResubscribe();
    }
    RwUpdateData(ids, 1, "");
    RwAddCallBackData(SignalKind, ids);
}

void CSignalCallBackDataAdapter::SetFullHistory(const CString& alertId, bool isOn)
{
    if (alertId.IsEmpty())
        return;
    std::lock_guard service(m_serviceLock);
    auto users = m_fullHistories.find(alertId);
    // Only the first user and the last go past this. On, on, off, off counts 1, 2, 1 and then
    // drops the entry; an off without an entry does nothing.
    if (isOn ? users != m_fullHistories.end() : users == m_fullHistories.end() || users->second > 1) {
        if (users != m_fullHistories.end())
            users->second += isOn ? 1 : -1;
        return;
    }
    if (isOn)
        m_fullHistories.emplace(alertId, 1);
    else
        m_fullHistories.erase(users);
    {
        // Set before the service is asked, or the day it sends would be cut to the newest 10,000.
        std::lock_guard lock(m_storeLock);
        if (auto found = m_store.find(alertId); found != m_store.end())
            found->second.data.SetKeepAll(isOn);
    }
    // Being asked once more, the service sends the whole day again.
    if (isOn)
        RwAddCallBackData(SignalKind, alertId);
    else
        RwRemoveCallBackData(SignalKind, alertId);
}

SignalItems CSignalCallBackDataAdapter::GetSignalItems(const CString& alertId) const
{
    std::lock_guard lock(m_storeLock);
    auto found = m_store.find(alertId);
    // The caller gets a copy of the list made under the lock, so it can read it while new signals
    // come in.
    return found == m_store.end() ? SignalItems() : found->second.data.GetItems();
}

// ---- What it has sent, on its thread ----------------------------------------------------------------------------

void CSignalCallBackDataAdapter::DoSignalCallBack(const RwSignalMsg* message)
{
    if (!message)
        return;
    // A stride below the size of RwSignalRecord is refused because MakeItem copies a whole record
    // each time.
    if (message->type == Sunrise && message->tradeDate)
        DoSunrise(*message);
    else if (message->type == Data && message->dataKind == SignalRecords
        && (message->series == FirstSeries || message->series == SecondSeries)
        && message->stride >= static_cast<int>(sizeof(RwSignalRecord)))
        DoData(*message);
}

void CSignalCallBackDataAdapter::DoSunrise(const RwSignalMsg& message)
{
    auto alertId = GetAlertID(message);
    WriteProgramLog(LogInformation,
        "CSignalCallBackDataAdapter::DoSignalCallBack NotifyType_Sunrise strALID:%s, Msg TradeDate:%u", alertId,
        message.tradeDate);
    {
        std::lock_guard lock(m_storeLock);
        if (auto found = m_store.find(alertId); found != m_store.end())
            found->second.data.Clear();
    }
    std::lock_guard lock(m_listenerLock);
    for (auto* listener : m_listeners)
        listener->DoSunrise(alertId);
}

void CSignalCallBackDataAdapter::DoData(const RwSignalMsg& message)
{
    auto alertId = GetAlertID(message);
    SignalItems added;
    {
        // This lock ends before the listeners are called, so that they may come back to
        // GetSignalItems.
        std::lock_guard lock(m_storeLock);
        auto found = m_store.find(alertId);
        if (found == m_store.end())
            return;
        SignalItems items;
        for (std::uint32_t index = 0; index < message.count; ++index)
            items.push_back(MakeItem(message, index, alertId, found->second.name));
        added = found->second.data.Add(items);
    }
    if (added.empty())
        return;
    std::lock_guard lock(m_listenerLock);
    for (auto* listener : m_listeners)
        listener->OnSignalCallBack(alertId, added);
}
