#include "services/MgrMsg.h"

#include "libs/broker/NoteProxy.h"
#include "libs/broker/TaggedText.h"
#include "services/MgrGx2.h"
#include "services/QocMgr.h"
#include "util/ProgramLog.h"

BEGIN_MESSAGE_MAP(CMgrMsg, CMgrObj)
ON_MESSAGE(WM_TRADEMSG, OnNotify)
ON_MESSAGE(WM_TRADEMSG2, OnNotify2)
END_MESSAGE_MAP()

CMgrMsg::CMgrMsg()
    : CMgrObj("Msg")
{
}
CMgrMsg::~CMgrMsg() = default;

int CMgrMsg::InitPos(CWnd* parent)
{
    m_worker.Start();
    if (!CMgrObj::InitPos(parent))
        return 0;
    GxMsgConnect(m_hWnd);
    return 1;
}

int CMgrMsg::TermPre()
{
    GxMsgConnect(nullptr);
    for (auto& [key, symbol] : m_symbols) {
        if (symbol->subscription)
            GxMsgUnsubscribe(std::exchange(symbol->subscription, 0));
    }
    m_worker.Clear();
    return CMgrObj::TermPre();
}

int CMgrMsg::TermPos()
{
    m_worker.Stop(true);
    m_symbols.clear();
    return CMgrObj::TermPos();
}

CMsgSymbol* CMgrMsg::Find(const CString& id, const CString& key)
{
    auto found = m_symbols.find({ id, key });
    return found == m_symbols.end() ? nullptr : found->second.get();
}

int CMgrMsg::AddRef(const CString& id, const CString& key)
{
    auto& symbol = m_symbols[{ id, key }];
    if (!symbol) {
        symbol = std::make_unique<CMsgSymbol>();
        symbol->id = id;
        symbol->key = key;
        symbol->serviceIndex = GetMgrGx2() ? std::max(GetMgrGx2()->FindTradeServiceIndex(id), 0) : 0;
    }
    if (++symbol->refs == 1) {
        symbol->subscription = GxMsgSubscribe(id, key);
        ReadLines(*symbol);
    }
    WriteProgramLog(LogDebug, "Msg AddRef MsgID=%s MsgKey=%s RefCount=%d", id, key, symbol->refs);
    DeliverAll(*symbol);
    return symbol->refs;
}

int CMgrMsg::RemoveRef(const CString& id, const CString& key)
{
    auto* symbol = Find(id, key);
    if (!symbol || symbol->refs == 0)
        return 0;
    --symbol->refs;
    WriteProgramLog(LogDebug, "Msg RemoveRef MsgID=%s MsgKey=%s RefCount=%d", id, key, symbol->refs);
    if (symbol->refs == 0) {
        GxMsgUnsubscribe(std::exchange(symbol->subscription, 0));
        Clear(id, key);
    }
    return symbol->refs;
}

int CMgrMsg::Refresh(const CString& id, const CString& key)
{
    auto* symbol = Find(id, key);
    if (symbol)
        DeliverAll(*symbol);
    RwMsgUpdateData(id, key);
    return symbol != nullptr;
}

bool CMgrMsg::Clear(const CString& id, const CString& key)
{
    auto* symbol = Find(id, key);
    if (!symbol)
        return false;
    RwMsgClearBuffer(id, key);
    symbol->lines.RemoveAll();
    symbol->replaced.RemoveAll();
    symbol->droppedCount = symbol->firstNew = symbol->newCount = 0;
    return true;
}

void CMgrMsg::BeginDay()
{
    for (auto& [key, symbol] : m_symbols)
        Deliver(TradeMsgReset, reinterpret_cast<LPARAM>(symbol.get()));
    for (auto& [key, symbol] : m_symbols)
        DeliverAll(*symbol);
}

void CMgrMsg::OpenChannel(const CString& tsid, const TradeMsgChannel& channel)
{
    m_channels[tsid] = channel;
    TellChannelStates();
    BeginDay(); // the last login may have been yesterday's
}

void CMgrMsg::CloseChannel(const CString& tsid)
{
    if (m_channels.erase(tsid))
        TellChannelStates();
}

void CMgrMsg::TellChannelStates()
{
    bool areAllUp = !m_channels.empty();
    for (auto& [tsid, channel] : m_channels) {
        CComPtr<ITSObject> service;
        channel.connected = GxPGetTSObject(tsid, &service) && service->HearsReports();
        areAllUp &= channel.connected != 0;
    }
    Deliver(TradeMsgChannelState, areAllUp ? TradeMsgChannelUp : TradeMsgChannelDown);
}

void CMgrMsg::DeliverAll(CMsgSymbol& symbol)
{
    if (symbol.lines.IsEmpty())
        return;
    symbol.firstNew = 0;
    symbol.newCount = symbol.lines.GetSize();
    symbol.replaced.RemoveAll();
    for (int i = 0; i < symbol.newCount; ++i)
        symbol.replaced.Add(static_cast<UINT>(symbol.droppedCount + i));
    Deliver(TradeMsgLines, reinterpret_cast<LPARAM>(&symbol));
}

void CMgrMsg::Deliver(int kind, LPARAM payload)
{
    ForwardValue(WM_TRADEMSG, static_cast<WPARAM>(kind), payload);
    for (std::size_t i = 0; i < m_notifyWnds.size(); ++i) {
        if (IsWindow(m_notifyWnds[i]))
            ::SendMessage(m_notifyWnds[i], WM_TRADEMSG, static_cast<WPARAM>(kind), payload);
    }
}

// Reports go to the listeners alone, or the report window would show each twice.
void CMgrMsg::ReadLines(CMsgSymbol& symbol)
{
    constexpr int KeptLines = 300; // no list of reports shows more
    if (int surplus = symbol.lines.GetSize() - KeptLines; surplus > 0) {
        symbol.lines.RemoveAt(0, surplus);
        symbol.droppedCount += surplus;
    }
    symbol.firstNew = symbol.lines.GetSize();
    symbol.replaced.RemoveAll();
    for (auto& text : ReadTexts(symbol.subscription)) {
        if (!GetFixedReportKind(text) && CTaggedText(text).GetType() == CTaggedText::NoReport)
            symbol.lines.Add(text);
        else
            m_worker.Push([this, &symbol, text] { TellListeners(&symbol, text); });
    }
    symbol.newCount = symbol.lines.GetSize() - symbol.firstNew;
}

LRESULT CMgrMsg::OnNotify(WPARAM wParam, LPARAM lParam)
{
    auto kind = static_cast<int>(wParam);
    if (kind == TradeMsgChannelState) {
        TellChannelStates();
        return 0;
    }
    if (kind == TradeMsgStatus) {
        CMsgSymbol status;
        status.code = static_cast<int>(lParam);
        Deliver(kind, reinterpret_cast<LPARAM>(&status));
        return 0;
    }
    auto found
        = std::ranges::find_if(m_symbols, [lParam](auto& entry) { return entry.second->subscription == lParam; });
    if (lParam == 0 || found == m_symbols.end())
        return 0; // of a subscription that has ended
    auto* symbol = found->second.get();
    ReadLines(*symbol);
    if (symbol->newCount > 0)
        Deliver(symbol->newCount == 1 ? TradeMsgNewLine : TradeMsgLines, reinterpret_cast<LPARAM>(symbol));
    return 0;
}

LRESULT CMgrMsg::OnNotify2(WPARAM kind, LPARAM lParam)
{
    ForwardValue(WM_TRADEMSG2, kind, lParam);
    if (IsWindow(m_notifyWnd2))
        ::SendMessage(m_notifyWnd2, WM_TRADEMSG2, kind, lParam);
    return 0;
}

void CMgrMsg::TellListeners(CMsgSymbol* symbol, const CString& text)
{
    symbol->latest = text;
    int kind = GetFixedReportKind(text) ? TradeMsgFixedReport : TradeMsgTaggedReport;
    std::shared_lock lock(m_listenerLock);
    for (auto* listener : m_listeners)
        listener->OnTradeDataUpdate(kind, symbol);
}

void CMgrMsg::AddDataUpdateListener(ITradeDataUpdateEvent* listener)
{
    std::unique_lock lock(m_listenerLock);
    m_listeners.push_back(listener);
}

void CMgrMsg::RemoveDataUpdateListener(ITradeDataUpdateEvent* listener)
{
    std::unique_lock lock(m_listenerLock);
    auto last = std::ranges::find(m_listeners.rbegin(), m_listeners.rend(), listener);
    if (last != m_listeners.rend())
        m_listeners.erase(std::next(last).base());
}

void CMgrMsg::AddNotifyWnd(int message, HWND window)
{
    if (message == WM_TRADEMSG2)
        m_notifyWnd2 = window;
    else if (message == WM_TRADEMSG && std::ranges::find(m_notifyWnds, window) == m_notifyWnds.end())
        m_notifyWnds.push_back(window);
}

bool ClearMsgSymbolData(const CString& id, const CString& key)
{
    auto* messages = GetMgrMsg();
    return messages && messages->Clear(id, key);
}
