#include "services/WaitingOrders.h"

#include "platform/base/constants.h"
#include "services/ServiceHost.h"

#include <ranges>

constexpr UINT WillEndText = 64146, MoreText = 64148;

CString DescribeWaitingOrders(UINT headingId, const std::vector<CString>& orders)
{
    constexpr std::size_t MostLines = 12;
    CString text = GetString(headingId);
    for (auto& order : orders | std::views::take(MostLines))
        text += "\n" + order;
    if (orders.size() > MostLines) {
        CString more;
        more.Format(MoreText, static_cast<int>(orders.size()));
        text += "\n" + more;
    }
    return text;
}

CString WarnOfWaitingOrders(const CString& serviceId, const CString& uid)
{
    auto* host = GetHost<IWaitingOrdersHost>();
    auto orders = host ? host->ListWaitingOrders(serviceId, uid) : std::vector<CString>();
    return orders.empty() ? CString() : "\n\n" + DescribeWaitingOrders(WillEndText, orders);
}

bool ConfirmLogout(UINT questionId, const CString& serviceId)
{
    auto* host = GetServiceHost();
    if (host
        && host->ShowAppMessage(
               GetString(questionId) + WarnOfWaitingOrders(serviceId), nullptr, MB_YESNO | MB_ICONQUESTION)
            != IDYES)
        return false;
    TellHost(&IWaitingOrdersHost::EndWaitingOrders, serviceId, CString());
    return true;
}
