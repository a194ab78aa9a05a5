/*
 * Asks the broker for the orders of earlier days and sums up by name what was filled and what was
 * cancelled. Ask notes a question before sending it, Read turns the answer into progress, and the
 * callback then tells the owner. A question that failed is forgotten when a timer fires, so that
 * the owner can ask it again.
 */
#include "trade/strategy/PastOrders.h"

#include "libs/orders/DealMgr.h"
#include "libs/orders/SentOrder.h"
#include "platform/xml/dom.h"

namespace {

constexpr int HistoryPage = 36; // of the broker's plug-in
constexpr auto DayField = "F0", OrderedField = "F7", FilledField = "F14", PriceField = "F21", NameField = "F25";
constexpr UINT_PTR RetryTimer = 1;

}

void PastOrders::Ask(const CString& account, int firstDay)
{
    auto service = DealMgr()->GetTSObject();
    auto today = service ? service->GetTDate(GXP_DATE_FUTOPT) : std::nullopt;
    if (!today || firstDay >= today->date || !service->FindAccount(account, GX_ACCOUNT_FUTOPT))
        return;
    Question question(service->GetLoginSerial(), today->date, account);
    // Noted before the request goes out, so a repeated call stops here even while the first is
    // still under way.
    if (!m_asked.insert(question).second)
        return;
    CComPtr<ITSParam> days;
    CComPtr<ITSRequest> request;
    GxPCreateTSParam(&days);
    days->values = { FormatText("%d", firstDay), FormatText("%d", today->date), "" };
    GxPRequest_Command(service, &request, oryx::Market::Futures, HistoryPage, days);
    bool isAsked = Start(*service, request, account, GX_ACCOUNT_FUTOPT, [=, this](ITSResult& result) {
        if (result.GetResultCode() != GXP_OK)
            return AskAgainLater(question);
        m_pause.Reset();
        Read(result.GetXML(), today->date);
        m_onTold();
    });
    if (!isAsked)
        AskAgainLater(question);
}

void PastOrders::AskAgainLater(const Question& question)
{
    m_failed.insert(question);
    SetTimer(RetryTimer, m_pause.GetNextMs());
}

LRESULT PastOrders::WindowProc(UINT message, WPARAM wParam, LPARAM lParam)
{
    if (message != WM_TIMER)
        return BrokerCalls::WindowProc(message, wParam, lParam);
    // A window timer repeats until it is killed; one firing releases all questions that have
    // failed so far.
    KillTimer(RetryTimer);
    for (auto& question : std::exchange(m_failed, {}))
        m_asked.erase(question);
    m_onTold(); // who still misses some asks again
    return 0;
}

// What wasn't filled on its day ended with it.
void PastOrders::Read(const CString& answer, int today)
{
    XmlDocument document;
    document.LoadText(answer);
    std::map<CString, SentProgress> told;
    for (auto& row : document.SelectNodes("/Result/Data/Records/Record")) {
        auto name = row.GetAttribute(NameField);
        if (name.IsEmpty() || row.GetAttributeInt(DayField) >= today)
            continue;
        auto& order = told[GetWholeOf(name)];
        int filled = row.GetAttributeInt(FilledField);
        order.filled += filled;
        order.amount += filled * atof(row.GetAttribute(PriceField));
        // With 5 ordered and 2 filled, 3 count as cancelled.
        order.cancelled += row.GetAttributeInt(OrderedField) - filled;
    }
    // Merging adds just the names that the new answer lacks. An order told again thus gets its new
    // sums instead of having them added to the old ones.
    told.merge(m_progress);
    m_progress = std::move(told);
}
