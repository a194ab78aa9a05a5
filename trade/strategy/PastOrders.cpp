#include "trade/strategy/PastOrders.h"

#include "libs/orders/DealMgr.h"
#include "libs/orders/SentOrder.h"
#include "platform/xml/dom.h"

namespace {

constexpr int FuturesPages = 4, HistoryPage = 36; // of the broker's plug-in
constexpr auto DayField = "F0", OrderedField = "F7", FilledField = "F14", NameField = "F25";

}

void PastOrders::Ask(const CString& account, int firstDay)
{
    auto service = DealMgr()->GetTSObject();
    auto today = service ? service->GetTDate(GXP_DATE_FUTOPT) : std::nullopt;
    if (!today || firstDay >= today->date || !service->FindAccount(account, GX_ACCOUNT_FUTOPT)
        || !m_asked.emplace(service->GetLoginSerial(), today->date, account).second)
        return;
    CComPtr<ITSParam> days;
    CComPtr<ITSRequest> request;
    GxPCreateTSParam(&days);
    days->values = { FormatText("%d", firstDay), FormatText("%d", today->date), "" };
    GxPRequest_Command(service, &request, FuturesPages, HistoryPage, days);
    m_calls.Start(*service, request, account, GX_ACCOUNT_FUTOPT, [this, today](ITSResult& result) {
        if (result.GetResultCode() != GXP_OK)
            return;
        Read(result.GetXML(), today->date);
        m_onTold();
    });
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
        order.cancelled += row.GetAttributeInt(OrderedField) - filled;
    }
    told.merge(m_progress);
    m_progress = std::move(told);
}
