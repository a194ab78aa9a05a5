#pragma once

#include "trade/reports/ReportGrid.h"
#include "trade/reports/TradeReportModeData.h"

// Which columns each layout shows. `market` is the kind of the account.

ColumnView GetTradeReportView(CTradeReportModeData::Layout layout, int market, ReportKind kind, bool isSummary);
ColumnView GetQuickReportView(int market, ReportKind kind, bool isSecondStyle, bool isSummary);
