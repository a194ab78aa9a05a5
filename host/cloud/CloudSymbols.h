#pragma once

#include "platform/text/string.h"

#include <map>
#include <optional>

// A symbol in the notation that the broker's programs share.
struct CloudRow {
    CString sno;
    CString area;
    CString market;
    CString type;
    bool operator==(const CloudRow&) const = default;
};

// Translates between that notation and our ids.
class CloudSymbols {
public:
    // What it can't translate keeps its code and market, and goes back as it came.
    CString ToTerminalSymbol(const CloudRow& row);
    std::optional<CloudRow> ToServerRow(const CString& id) const; // none: the others have no such symbol
    // What all programs show for it: the notation names a contract of the nearest month alike for both its sessions.
    CString ToSharedId(const CString& id);

private:
    CString ToProduct(const CString& serverProduct) const;
    CString ToFutures(const CString& sno) const;

    std::map<CString, CloudRow> m_unknown; // by our id
};
