#pragma once

#include "platform/afx.h"

// The icon of order reports in the notification area; the frame manager has it.
class IReportTray {
public:
    virtual void PulseReportIcon(const CString& time, const CString& symbol, UINT periodMs = 500) = 0; // of a fill

protected:
    ~IReportTray() = default;
};

// All icons of the program there; the frame manager has them.
class ITrayIcons {
public:
    virtual void ShowTrayIcons(bool areShown) = 0;

protected:
    ~ITrayIcons() = default;
};
