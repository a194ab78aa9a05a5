#pragma once

#include "libs/orders/ActReportConfig.h"

// The broker's report texts as orders; none for a text that is no report or is not for the user's eyes. Any thread.
//
// A report tells one event. Its quantities are shares or contracts: `origQty` as ordered or, after a change, still in
// force; `filledQty` and `cancelQty` of the event, overseas in all; `orderQty` what a change took away, and overseas
// what a fill brought. `secondPrice` is then the order's own. Overseas they are repeated with their fractions. Without
// a configuration a report has no flags, and at home no quantities.
std::optional<COrder> ConvertTaggedReport(std::string_view text, const CActReportConfig* config);
std::optional<COrder> ConvertFixedReport(std::string_view text, const CActReportConfig* config);

// The address of the trade page that shows the order of the report.
CString BuildReportActionText(const COrder& report);
