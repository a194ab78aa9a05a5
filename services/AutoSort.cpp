/*
 * Keeps one repeating sort request in step with what a window shows. Follow builds the query and
 * replaces the running request only if something has changed. When an answer comes, OnResult posts
 * the request's id to the window, and ReadOrder fetches the answer for that id and translates it.
 * m_request is 0 while nothing is followed.
 */
#include "services/AutoSort.h"

#include "libs/market/FieldSet.h"
#include "libs/quotes/RwProxy.h"
#include "platform/xml/dom.h"
#include "util/Services.h"
#include "util/SysParam.h"
#include "util/TextLists.h"
#include "util/Values.h"

using enum market::Field;

namespace {

constexpr FieldSet RealTimeSortFields { FieldChange, FieldChangeRatio, FieldLastVolume, FieldVolume };
constexpr int RepeatedMode = 1;

// Exchanges without a right are left out: A with 1, B with nothing and C with 2 give "A:1;C:2".
// The map's fixed order gives equal rights the same text, which the comparison of queries in
// Follow relies on.
CString BuildExchAuthText()
{
    std::map<CString, CString> rights;
    GetUserExchAuthMap(rights);
    CString text;
    for (auto& [exchange, right] : rights) {
        if (!right.IsEmpty())
            text += (text.IsEmpty() ? "" : ";") + exchange + ":" + right;
    }
    return text;
}

CString BuildSortParam(const CString& ids, int field, bool isAscending)
{
    XmlDocument document;
    auto root = document.CreateRoot("Param");
    root.AddChild("Group").SetText("");
    root.AddChild("SubGroup").SetText("");
    root.AddChild("Data").SetText(FormatText("%s;%d;%d", ids, field, isAscending ? 1 : 0));
    root.AddChild("Exch").SetText(BuildExchAuthText());
    return document.GetXml();
}

// The server names exchanges by their numbers.
std::vector<CString> TranslateReplyIds(const CString& items)
{
    auto exchanges = RwGetExch();
    std::vector<CString> ids;
    for (auto& item : SplitText(items, ',')) {
        // The last dot counts, so a symbol may contain dots itself. If 7 is the number of TW,
        // "2330.7" becomes "2330.TW"; an unknown number leaves "2330.".
        auto dot = item.ReverseFind('.');
        if (dot <= 0)
            continue;
        auto exchange = std::ranges::find(exchanges, std::atoi(item.Mid(dot + 1)), &RwExch::id);
        ids.push_back(item.Left(dot + 1) + (exchange == exchanges.end() ? "" : exchange->code));
    }
    return ids;
}

}

bool CAutoSort::IsAllowed(int field)
{
    auto* parameters = Services().GetSysParam();
    return parameters && parameters->HasRealTimeSort() && parameters->FieldAutoSort && RealTimeSortFields.Has(field);
}

void CAutoSort::Follow(HWND window, const CString& ids, int field, bool isAscending)
{
    if (!IsAllowed(field) || ids.IsEmpty())
        return Release();
    auto query = BuildSortParam(ids, field, isAscending);
    // A setting of 0 gives 1000 ms, and 5000 gives 3600000 ms, an hour.
    auto intervalMs = std::clamp(Services().GetSysParam()->FieldAutoSortSecs, 1, 3600) * 1000;
    if (m_request && query == m_query && intervalMs == m_intervalMs && window == m_window)
        return;
    Release();
    m_window = window;
    m_query = query;
    m_intervalMs = intervalMs;
    m_request = m_requests.CreateRequest();
    m_requests.AddSortRequest(m_request, false, query, RepeatedMode, intervalMs);
    m_requests.StartRequest(m_request);
}

void CAutoSort::Release()
{
    // Cleared first, so that ReadOrder turns down a message still in the queue for the old
    // request.
    if (auto request = std::exchange(m_request, 0)) {
        m_requests.CancelRequest(request);
        m_requests.RemoveRequest(request);
    }
}

void CAutoSort::OnResult(unsigned long id)
{
    PostMessage(m_window, WM_AUTOSORT_RESULT, id);
}

std::vector<CString> CAutoSort::ReadOrder(WPARAM request) const
{
    CString reply;
    XmlDocument document;
    if (request != m_request || !m_requests.GetRequestResult(m_request, 0, reply) || !document.LoadText(reply))
        return {};
    return TranslateReplyIds(document.SelectNode("/Result").GetFirstChild("ID").GetText());
}
