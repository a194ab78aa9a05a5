#pragma once

#include "alerts/monitor/alertgrid/AlertStore.h"
#include "alerts/monitor/trades/MatchCells.h"

// What a column of the alerts shows of one of them. Its fields are those of quotes, and below 0 the codes of the
// columns that only alerts have.
struct AlertCellMaker {
    const MatchSymbol& symbol;
    const WVSymbolAlertCenterDataItem& hit;
    int triggerCount = 0; // of the symbol, in the tab that is shown

    MatchCell Format(int field) const;
    AlertSortKey MakeSortKey(int field) const;

private:
    RwTradeTS::Trade GetTrade() const;
    MatchCell FormatChange(double change) const;
    CString FormatVolume(double volume) const;
    double GetTickVolume() const; // in trading units
};

bool IsAlertTextColumn(int field); // at the left of its cell, in the font for texts
