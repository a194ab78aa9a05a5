#pragma once

#include "platform/text/string.h"

#include <map>
#include <memory>

class CQotAppProp;
class CWnd;

// What a group of pages had when it was last left.
struct TradeGroupState {
    int selectedTab = -1;
    std::map<int, CString> pages; // XML, by tab
};

// A main frame's trade service and its layout; a feature of the frame.
class ITradeLayoutOwner {
public:
    virtual CString GetActiveServiceId() const = 0;
    virtual CQotAppProp* GetAppProp() = 0; // null without a service
    virtual std::shared_ptr<TradeGroupState> GetGroupState(const CString& name) = 0;

protected:
    ~ITradeLayoutOwner() = default;
};

// Of the main frame around the window, or else of the first.
ITradeLayoutOwner* FindTradeLayoutOwner(const CWnd* window);
