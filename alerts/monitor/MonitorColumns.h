#pragma once

#include "platform/afx.h"

class RIRModeData;

// Column codes, as settings store them. Those below 0 belong to alerts.
enum MonitorColumnCode : int {
    ColumnSymbol = 0,
    ColumnName = 1,
    ColumnTriggerTime = 2,
    ColumnPrice = 3,
    ColumnChange = 4,
    ColumnChangeRatio = 5,
    ColumnVolume = 6,
    ColumnTotalVolume = 7,
    ColumnBid = 8,
    ColumnAsk = 9,
    ColumnNote = 10, // no longer offered; stored lists may hold it
    ColumnMarket = 11,
    ColumnAlertName = -1,
    ColumnAlertCount = -2,
    ColumnDirection = -3,
    ColumnPeriodVolume = -4,
    ColumnPeriodChange = -5,
    ColumnPeriodChangeRatio = -6,
    ColumnMessage = -7,
    ColumnSource = -8,
    ColumnDataTime = -9,
};

struct MonitorColumn {
    int code = 0;
    int field = 0; // of the quote; for the columns of alerts their code
    CString title;
};

// The columns that the settings show, in their order: code and name first.
std::vector<MonitorColumn> GetMonitorColumns(const RIRModeData& settings);
int GetFixedColumnCount(const RIRModeData& settings);

// What the settings may offer for the content that is shown.
std::vector<int> GetOfferedColumnCodes(bool ofAlerts);
CString GetColumnTitle(int code);
CString GetNameTitle(int nameField);
