#pragma once

#include "platform/text/string.h"

// What a page file holds that could not be taken over as it stands.
struct PageOmissions {
    bool isNewerVersion = false;
    bool isCutOff = false;
    int pages = 0;
    int cells = 0;
    int tabs = 0;
    int unknownPanes = 0;
    int layouts = 0; // replaced by an even grid

    bool IsEmpty() const { return *this == PageOmissions(); }
    CString Describe() const; // for the user, a line for each
    bool operator==(const PageOmissions&) const = default;
};
