#pragma once

#include "platform/text/string.h"

#include <functional>
#include <vector>

// Orders that the program itself holds until the market trades at a price. They end with the login of their account,
// and with the program.
class IWaitingOrdersHost {
public:
    virtual ~IWaitingOrdersHost() = default;

    // A line for each. An empty id means every service, or every user of it.
    virtual std::vector<CString> ListWaitingOrders(const CString& serviceId, const CString& uid) = 0;
    virtual void EndWaitingOrders(const CString& serviceId, const CString& uid) = 0; // the user knows of it
    virtual void OnUserFolderMoved() = 0; // with all that the user has open
};

constexpr UINT HaveLeftText = 64194; // a heading, for what the user was told to be waiting
constexpr UINT HaveEndedText = 64147; // another, for what didn't leave, has failed or is unclear
constexpr UINT OutdatedText = 64189; // why one can't wait on

constexpr std::size_t MostNamedOrders = 12;
// A heading and the orders; when there are more, the first ones and the number of all.
CString DescribeWaitingOrders(UINT headingId, const std::vector<CString>& orders);
bool AreOrdersWaiting();
// `ask` puts a question that would end them, with this warning beside it, and answers whether it was a yes. An order
// may leave while the user reads: then he is told and asked again, since he has agreed to something else.
bool ConfirmTheirEnd(
    const std::function<bool(const CString& warning)>& ask, const CString& serviceId = {}, const CString& uid = {});
// Asks before a logout, and with a yes the waiting orders have ended.
bool ConfirmLogout(UINT questionId, const CString& serviceId = {});
