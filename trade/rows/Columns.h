#pragma once

#include "libs/orders/Order.h"
#include "libs/tradegrid/ReportColumn.h"

#include <span>

// The columns of the order and fill reports: what each shows of an order, and how it sorts.

enum class ReportKind { Orders, Fills };

enum class ReportField {
    Tick,
    Actions,
    Detail,
    Account,
    Error,
    BookNumber,
    Board,
    Session,
    Product,
    Kind,
    Condition,
    Offset,
    Price,
    AveragePrice,
    FillPrice,
    FirstQty,
    CurrentQty,
    OpenQty,
    FilledQty,
    CancelledQty,
    Status,
    OrderTime,
    ChangeTime,
    FillTime,
    TradeDate,
    Source,
    Broker,
    Market,
    Currency,
    CostCurrency,
    LongValid,
    Amount,
    Fee,
    Tax,
};

struct ReportColumn {
    ReportField field;
    UINT caption = 0;
    bool isUsual = true; // shown unless a layout chooses
};

// By item index. `accountKind` is GX_ACCOUNT_STOCK, GX_ACCOUNT_FUTOPT or GX_ACCOUNT_OVERSEAS.
std::span<const ReportColumn> GetReportColumns(int accountKind, ReportKind kind);
std::vector<ZoltFieldReport> MakeColumnTable(std::span<const ReportColumn> columns);

// A two-leg order has two rows, leg 0 and leg 1.
int GetSideOfLeg(const COrder& order, int leg);
CString FormatReportCell(const COrder& order, ReportField field, int leg = 0, bool trimsPrices = true);

using ReportSortKey = std::pair<double, CString>;
ReportSortKey GetReportSortKey(const COrder& order, ReportField field);
