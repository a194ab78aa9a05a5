/*
 * Turns the settings into the columns a monitor shows, each with its code, data field and title.
 * Symbol and name come first if they are switched on; the stored codes follow in their own order,
 * as far as GetOfferedColumnCodes lists them.
 */
#include "alerts/monitor/MonitorColumns.h"

#include "alerts/monitor/RIRModeData.h"
#include "libs/market/Fields.h"

using enum market::Field;

namespace {

constexpr UINT FirstTitle = 42002, FirstAlertTitle = 64101, NameTitle = 42003, FirstNameKindTitle = 42014;
// By NameField
constexpr int NameFields[] = { FieldName, FieldShortName, FieldFullName, FieldShortEnglishName, FieldFullEnglishName };
// By column code, from the trigger time on
constexpr int QuoteFields[] = { FieldTime, FieldPrice, FieldChange, FieldChangeRatio, FieldLastVolume, FieldVolume,
    FieldBid, FieldAsk, 0, FieldExchange };

}

CString GetColumnTitle(int code)
{
    // Code 3 gives title 42005; code -2 gives 64103.
    return GetString(code < 0 ? FirstAlertTitle + static_cast<UINT>(-code) : FirstTitle + static_cast<UINT>(code));
}

CString GetNameTitle(int nameField)
{
    // 0 and unknown values get the general title; 1 gets 42014.
    auto isKind = nameField >= 1 && nameField < std::ssize(NameFields);
    return GetString(isKind ? FirstNameKindTitle + static_cast<UINT>(nameField - 1) : NameTitle);
}

std::vector<MonitorColumn> GetMonitorColumns(const RIRModeData& settings)
{
    std::vector<MonitorColumn> columns;
    if (settings.ShowSymbolIDField)
        columns.push_back({ ColumnSymbol, FieldId, GetColumnTitle(ColumnSymbol) });
    if (settings.ShowSymbolnNameField) {
        auto isKnown = settings.NameField >= 0 && settings.NameField < std::ssize(NameFields);
        columns.push_back(
            { ColumnName, NameFields[isKnown ? settings.NameField : 0], GetNameTitle(settings.NameField) });
    }
    auto offered = GetOfferedColumnCodes(settings.ShowsAlerts());
    for (auto& text : settings.GetCheckFields()) {
        auto code = std::atoi(text);
        // This also keeps the table index in range: codes 2 to 11 become 0 to 9. Text that is no
        // number reads as 0, the symbol's code, which is not offered here, so it is dropped.
        if (std::ranges::count(offered, code))
            columns.push_back({ code, code < 0 ? code : QuoteFields[code - ColumnTriggerTime], GetColumnTitle(code) });
    }
    return columns;
}

int GetFixedColumnCount(const RIRModeData& settings)
{
    return (settings.ShowSymbolIDField ? 1 : 0) + (settings.ShowSymbolnNameField ? 1 : 0);
}

std::vector<int> GetOfferedColumnCodes(bool ofAlerts)
{
    std::vector<int> codes;
    for (int code = ColumnTriggerTime; code <= ColumnMarket; ++code) {
        if (code != ColumnNote)
            codes.push_back(code);
    }
    // Alert codes run downwards, from -1 to -9.
    for (int code = ColumnAlertName; ofAlerts && code >= ColumnDataTime; --code)
        codes.push_back(code);
    return codes;
}
