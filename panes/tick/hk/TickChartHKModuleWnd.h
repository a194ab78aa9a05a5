#pragma once

#include "panes/tick/chart/TickChartWnd.h"

// The intraday chart of the Hong Kong page: price, volumes and reference symbols, with no further lines or marks.
class CTickChartHKModuleWnd : public CTickChartWnd {
public:
    DECLARE_DYNCREATE(CTickChartHKModuleWnd)

protected:
    TickChartOptions GetChartOptions(CTickModeData& settings, CStockKey& key) const override;
};
