/*
 * Names the orders that the host holds and gets the user's consent before they end.
 * ConfirmTheirEnd lists them before and after its question and asks again until both lists agree.
 * ConfirmLogout puts that question in a message box and, after a yes, has the orders ended.
 */
#include "services/WaitingOrders.h"

#include "platform/base/constants.h"
#include "services/ServiceHost.h"

#include <ranges>

constexpr UINT WillEndText = 64146, MoreText = 64148;

static std::vector<CString> ListThem(const CString& serviceId, const CString& uid)
{
    auto* host = GetHost<IWaitingOrdersHost>();
    return host ? host->ListWaitingOrders(serviceId, uid) : std::vector<CString>();
}

static CString AddParagraph(UINT headingId, const std::vector<CString>& orders)
{
    // No orders give no text at all, by which ConfirmLogout sees that nothing would be lost.
    return orders.empty() ? CString() : "\n\n" + DescribeWaitingOrders(headingId, orders);
}

CString DescribeWaitingOrders(UINT headingId, const std::vector<CString>& orders)
{
    CString text = GetString(headingId);
    for (auto& order : orders | std::views::take(MostNamedOrders))
        text += "\n" + order;
    if (orders.size() > MostNamedOrders) {
        CString more;
        // The number is that of all orders: with 14, twelve are named and the last line says 14.
        more.Format(MoreText, static_cast<int>(orders.size()));
        text += "\n" + more;
    }
    return text;
}

bool AreOrdersWaiting()
{
    return !ListThem({}, {}).empty();
}

bool ConfirmTheirEnd(
    const std::function<bool(const CString& warning)>& ask, const CString& serviceId, const CString& uid)
{
    std::vector<CString> left;
    for (auto named = ListThem(serviceId, uid);;) {
        if (!ask(AddParagraph(HaveLeftText, left) + AddParagraph(WillEndText, named)))
            return false;
        auto now = ListThem(serviceId, uid);
        if (now == named)
            return true;
        // Starts from the former list and strikes what still waits. With A, B before and B now, A
        // is reported as gone and B is asked about again.
        left = std::exchange(named, now);
        for (auto& order : now) {
            if (auto same = std::ranges::find(left, order); same != left.end())
                left.erase(same);
        }
    }
}

bool ConfirmLogout(UINT questionId, const CString& serviceId)
{
    auto* host = GetServiceHost();
    auto ask = [&](const CString& warning) {
        // With a warning, No is preselected, so a hasty Enter doesn't end the orders.
        auto harmless = warning.IsEmpty() ? MB_DEFBUTTON1 : MB_DEFBUTTON2;
        return host->ShowAppMessage(GetString(questionId) + warning, nullptr, MB_YESNO | MB_ICONQUESTION | harmless)
            == IDYES;
    };
    if (host && !ConfirmTheirEnd(ask, serviceId))
        return false;
    TellHost(&IWaitingOrdersHost::EndWaitingOrders, serviceId, CString());
    return true;
}
