#pragma once

#include "platform/afx.h"

// The feature of a main frame that shows what a symbol's leading brokers bought and sold. The tool that marks the
// period is offered only in a frame that has one.
class IBrokersPageFeature {
public:
    virtual void ShowBrokersPage(const CString& symbol, const CString& start, const CString& end) = 0; // yyyy-mm-dd

protected:
    ~IBrokersPageFeature() = default;
};
