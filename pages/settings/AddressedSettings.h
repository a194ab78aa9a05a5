#pragma once

#include "platform/text/string.h"

// Settings of which a page's address may replace a part, as long as the page is shown. A delivered page keeps the own.
class IAddressedSettings {
public:
    virtual void SwapAddressed() = 0; // the two parts; nothing once the user has changed what the address gave
    // Else it is meant for every tab of the pages.
    virtual bool IsForShownTab(const CString& parameter) const = 0;

protected:
    ~IAddressedSettings() = default;
};
