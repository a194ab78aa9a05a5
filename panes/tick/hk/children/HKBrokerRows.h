#pragma once

#include "panes/tick/tables/BrokerData.h"

// A line of one side of the broker queue: a broker, the step to the next price ("-1s", "+1s"), or nothing where no
// broker is known at a price.
struct HKBrokerRow {
    CString text;
    CString name;
    bool isStep = false;

    bool operator==(const HKBrokerRow&) const = default;
};

std::vector<HKBrokerRow> ListBrokers(const CTickHKBrokerData& queue, BookSide side);

// So many rows in columns, of which as many lines scroll together.
int CountGridLines(int count, int rows, int columns);
