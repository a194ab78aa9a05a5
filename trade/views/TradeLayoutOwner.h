#pragma once

#include "platform/text/string.h"

class CQotAppProp;
class CWnd;

// A main frame's trade service and its layout; a feature of the frame.
class ITradeLayoutOwner {
public:
    virtual CString GetActiveServiceId() const = 0;
    virtual CQotAppProp* GetAppProp() = 0; // null without a service

protected:
    ~ITradeLayoutOwner() = default;
};

// Of the main frame around the window, or else of the first.
ITradeLayoutOwner* FindTradeLayoutOwner(const CWnd* window);
CString GetChosenService(const CWnd* window); // with which the user trades in that frame
