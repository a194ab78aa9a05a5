#pragma once

#include "platform/text/string.h"

#include <vector>

// Orders that the program itself holds until the market trades at a price. They end with the login of their account,
// and with the program.
class IWaitingOrdersHost {
public:
    virtual ~IWaitingOrdersHost() = default;

    // A line for each. An empty id means every service, or every user of it.
    virtual std::vector<CString> ListWaitingOrders(const CString& serviceId, const CString& uid) = 0;
    virtual void EndWaitingOrders(const CString& serviceId, const CString& uid) = 0; // the user knows of it
    virtual void OnUnaskedEnd() = 0; // of the program
    virtual void OnUserFolderMoved() = 0; // with all that the user has open
};

// A heading and the orders; when there are many, the first ones and their number.
CString DescribeWaitingOrders(UINT headingId, const std::vector<CString>& orders);
// What a question that would end them has to say beside it. Empty without any.
CString WarnOfWaitingOrders(const CString& serviceId = {}, const CString& uid = {});
// Asks before a logout, and with a yes the waiting orders have ended.
bool ConfirmLogout(UINT questionId, const CString& serviceId = {});
