#pragma once

#include "platform/text/string.h"

#include <span>
#include <vector>

class CStockKey;

// A step that led from the queue before to the present one.
struct CL2DataItem {
    enum : int {
        Added = 1, // volumes, at the back
        Unnamed = 2, // without values
        Changed = 3, // pairs of a position and its new volume
        Removed = 4, // positions
        OrderCount = 5, // of all orders at that price
    };

    int type = 0;
    std::vector<int> values;

    bool operator==(const CL2DataItem&) const = default;
};

// The orders that wait at the best price of a side, as the service sends them.
class CLevel2Data {
public:
    bool Load(CStockKey* key, int set); // false: there are none
    // A price, the number of orders, their volumes, and up to five steps. What was cut off on the way is left out.
    bool Parse(std::span<const int> elements);

    const std::vector<int>& GetVols() const { return m_volumes; } // the front of the queue first
    const std::vector<CL2DataItem>& GetCommands() const { return m_commands; }
    bool HasSeveralChanges() const; // of orders that stay in the queue
    CString Describe(const CString& price) const; // for the log

    bool operator==(const CLevel2Data&) const = default;

private:
    int m_price = 0;
    std::vector<int> m_volumes;
    std::vector<CL2DataItem> m_commands;
};
