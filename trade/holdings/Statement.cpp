/*
 * Turns a broker's XML result into table rows as directed by an XML configuration. Find reads the
 * statement with the wanted ID: its command, the path to its rows and its columns with their
 * kinds. ReadRows makes a row for each node on that path, with one cell per column, and GetTotals
 * sums the marked columns by currency. Cells are found by the position of their column, so both
 * must keep the same order. NAN stands for a blank number.
 */
#include "trade/holdings/Statement.h"

#include "libs/orders/ActReportConfig.h"
#include "libs/orders/OrderUtil.h"
#include "libs/orders/SafetyLimits.h"
#include "libs/orders/TradeFormatUtil.h"
#include "platform/text/number.h"
#include "platform/xml/dom.h"
#include "util/TextLists.h"

#include <cmath>

namespace {

using Kind = Statement::Kind;

constexpr UINT TotalText = 45703;

Kind KindOf(const CString& name)
{
    // In the order of Kind's enumerators, since the index is cast to one. Unknown and empty names
    // become Text.
    constexpr std::string_view Names[] = { "Text", "Symbol", "Number", "Rate", "Gain", "Date", "Time", "Side",
        "OrderType", "Offset", "Currency", "Entry", "Actions" };
    auto found = std::ranges::find(Names, name.Std());
    return found == std::end(Names) ? Kind::Text : static_cast<Kind>(found - Names);
}

// "20260105" as "2026/01/05"; what has separators already stays.
CString Separate(const CString& digits, int firstLength, const char* separator)
{
    // Fewer than firstLength + 4 digits stay as they are, and digits beyond them are dropped: as a
    // time, "0930" stays and "093015123" becomes "09:30:15".
    if (digits.GetLength() < firstLength + 4 || digits.Std().find_first_not_of("0123456789") != std::string::npos)
        return digits;
    return digits.Left(firstLength) + separator + digits.Mid(firstLength, 2) + separator
        + digits.Mid(firstLength + 2, 2);
}

double Round(double value, int decimals)
{
    double scale = std::pow(10.0, decimals);
    // Negative decimals leave the value as it came; with 2, 1234.567 becomes 1234.57.
    return decimals < 0 ? value : std::round(value * scale) / scale;
}

Statement::Cell MakeNumber(double value, Kind kind, int decimals = -1)
{
    // Only gains get a tone. NAN compares false both ways, so a blank gain has none.
    return { .value = value,
        .tone = kind != Kind::Gain ? GX_BS_NONE
            : value > 0            ? GX_BS_BUY
            : value < 0            ? GX_BS_SELL
                                   : GX_BS_NONE,
        .decimals = decimals };
}

int CountDecimals(const CString& number)
{
    // Counted in the text because a double loses closing zeros: "12.50" has 2.
    int point = number.Find('.');
    return point < 0 ? 0 : number.GetLength() - point - 1;
}

void AlignDecimals(std::vector<Statement::Row>& rows, std::size_t column)
{
    // Rates of 1.5 and 2.125 both end up with 3 decimals.
    int most = -1;
    for (auto& row : rows)
        most = std::max(most, row[column].decimals);
    for (auto& row : rows)
        row[column].decimals = most;
}

int GetMoneyDecimals(const CString& currency)
{
    constexpr int Cents = 2, AsManyAsItHas = -1;
    // An empty code counts as whole too, which covers statements that have no currency column.
    bool isCountedWhole = currency.IsEmpty() || currency == "TWD" || currency == "JPY";
    return isCountedWhole ? AsManyAsItHas : Cents;
}

CString NameSymbol(const CString& code, const CString& brokersName, oryx::Market market)
{
    CString symbol, name;
    auto deal = market == oryx::Market::Futures ? GX_DEAL_FUTURES
        : market == oryx::Market::HongKong      ? GX_DEAL_OVERSEAS
                                                : GX_DEAL_STOCK;
    COrderUtil::ConvertSymbol(code, deal, symbol, name);
    // The name from ConvertSymbol wins; the broker's fills in where that one is empty.
    return COrderUtil::FormatSymbolString(symbol, name.IsEmpty() ? brokersName : name, market != oryx::Market::Futures);
}

Statement::Action ReadAction(const XmlNode& node)
{
    // One number holds both parts: 305 is market 3, command 5.
    int command = node.GetAttributeInt("Command");
    return { node.GetAttribute("Name"), static_cast<oryx::Market>(command / 100), command % 100,
        node.GetAttribute("If"), SplitText(node.GetAttribute("Parameters"), ',') };
}

Statement::Cell MakeActions(const XmlNode& row, const std::vector<Statement::Action>& actions)
{
    Statement::Cell cell;
    // Copied on purpose: the loop below replaces field names with this row's values, and the
    // column's own action must keep the names for the next row.
    for (auto action : actions) {
        // Offered when the field is "Y" or a number above 0; "N", "0" and a blank withhold it.
        if (auto mark = row.GetAttribute(action.condition); mark != "Y" && ReadNumber(mark).value_or(0) <= 0)
            continue;
        for (auto& parameter : action.parameters) {
            if (parameter != Statement::EnteredAmount)
                parameter = row.GetAttribute(parameter);
        }
        cell.actions.push_back(std::move(action));
    }
    return cell;
}

Statement::Cell ReadCell(const XmlNode& row, const Statement::Column& column, oryx::Market market, const CString& tsid)
{
    if (column.kind == Kind::Actions)
        return MakeActions(row, column.actions);
    auto text = row.GetAttribute(column.field);
    if (text.IsEmpty())
        return { .value = NAN };
    switch (column.kind) {
    case Kind::Symbol:
        return { NameSymbol(text, row.GetAttribute(column.nameField), market) };
    case Kind::Number:
    case Kind::Gain:
    case Kind::Entry:
        // Text that is no number becomes NAN, which the totals pass over. column.decimals rounds
        // the value but isn't handed to the cell.
        return MakeNumber(Round(ReadNumber(text).value_or(NAN), column.decimals), column.kind);
    case Kind::Rate:
        return MakeNumber(ReadNumber(text).value_or(NAN), column.kind, CountDecimals(text));
    case Kind::Date:
        return { Separate(text, 4, "/") };
    case Kind::Time:
        return { Separate(text, 2, ":") };
    case Kind::Side: {
        // Odd codes buy and even ones sell: 1 and 3 against 2 and 4. Text that isn't a number
        // reads as 0 and has no side.
        auto side = atoi(text) < 1 ? GX_BS_NONE : atoi(text) % 2 ? GX_BS_BUY : GX_BS_SELL;
        return { .text = CTradeFormatUtil::FormatBSString(side), .tone = side };
    }
    case Kind::OrderType: {
        // A bare order lends its formatting. isShort is for GetTotals, which turns the sign of net
        // columns in such rows.
        COrder order;
        order.orderType = static_cast<GX_OT>(atoi(text));
        return { .text = order.FormatOTString(), .isShort = IsShortSale(order) || order.orderType == GX_OT_SELLFIRST };
    }
    case Kind::Offset:
        return { CTradeFormatUtil::GetOffserString(atoi(text)) };
    case Kind::Currency:
        return { GetActReportConfig(tsid) ? GetActReportConfig(tsid)->GetCurrencyName(text) : text };
    default:
        return { text };
    }
}

}

std::optional<Statement> Statement::Find(const CString& configuration, int id)
{
    XmlDocument document;
    document.LoadText(configuration);
    for (auto& node : document.GetRoot().GetChildren("Statement")) {
        if (node.GetAttributeInt("ID") != id)
            continue;
        // The ID doubles as the command unless one is given.
        int command = node.GetAttributeInt("Command", id);
        Statement statement { static_cast<oryx::Market>(command / 100), command % 100,
            node.GetAttributeInt("Dates") != 0, node.GetAttributeInt("Months", 1), node.GetAttributeInt("Live") != 0,
            node.GetAttribute("Rows", document.GetRoot().GetAttribute("Rows")) };
        for (auto& column : node.GetChildren("Column")) {
            auto& added = statement.columns.emplace_back(column.GetAttribute("Caption"), column.GetAttribute("Field"),
                column.GetAttribute("Name"), KindOf(column.GetAttribute("Kind")), column.GetAttributeInt("Sum") != 0,
                column.GetAttributeInt("Money") != 0);
            // "Net" implies summing, so the column needs no second mark for it.
            added.isNet = column.GetAttribute("Sum") == "Net";
            added.isSummed |= added.isNet;
            added.decimals = column.GetAttributeInt("Decimals", added.decimals);
            for (auto& action : column.GetChildren("Action"))
                added.actions.push_back(ReadAction(action));
        }
        return statement;
    }
    return {};
}

GX_ACCOUNT Statement::GetAccountKind() const
{
    return market == oryx::Market::Futures ? GX_ACCOUNT_FUTOPT
        : market == oryx::Market::HongKong ? GX_ACCOUNT_OVERSEAS
                                           : GX_ACCOUNT_STOCK;
}

std::vector<Statement::Row> Statement::ReadRows(const CString& result, const CString& tsid) const
{
    XmlDocument document;
    document.LoadText(result);
    // Looked up once; without such a column the rows get the decimals of an empty code.
    auto currency = std::ranges::find(columns, Kind::Currency, &Column::kind);
    std::vector<Row> rows;
    for (auto& node : document.SelectNodes("Result/Data/" + rowPath)) {
        int moneyDecimals = GetMoneyDecimals(currency == columns.end() ? "" : node.GetAttribute(currency->field));
        auto& row = rows.emplace_back();
        for (auto& column : columns) {
            row.push_back(ReadCell(node, column, market, tsid));
            if (column.isMoney)
                row.back().decimals = moneyDecimals;
        }
    }
    // Needs the rows complete, since the longest rate may come last.
    for (std::size_t i = 0; i < columns.size(); ++i) {
        if (columns[i].kind == Kind::Rate)
            AlignDecimals(rows, i);
    }
    return rows;
}

std::vector<Statement::Row> Statement::GetTotals(const std::vector<Row>& rows) const
{
    if (std::ranges::none_of(columns, &Column::isSummed))
        return {};
    // Equals columns.size() if there is no currency column; currencyOf then gives an empty text
    // for each row, and they share one total.
    auto place = static_cast<std::size_t>(std::ranges::find(columns, Kind::Currency, &Column::kind) - columns.begin());
    auto currencyOf = [&](const Row& row) { return place < row.size() ? row[place].text : CString(); };
    std::vector<Row> totals;
    for (auto& row : rows) {
        bool isShort = std::ranges::any_of(row, &Cell::isShort);
        auto total = std::ranges::find(totals, currencyOf(row), currencyOf);
        if (total == totals.end()) {
            total = totals.insert(total, Row(columns.size(), { .value = NAN }));
            total->front().text = GetString(TotalText);
            // The search above finds this total again by its currency text, so it must be filled
            // in here.
            if (place < columns.size())
                (*total)[place].text = currencyOf(row);
        }
        for (std::size_t i = 0; i < columns.size(); ++i) {
            // NAN is passed over instead of spreading: blank and 5 make 5, and two blanks stay
            // blank.
            auto sum = [](double a, double b) { return std::isnan(a) ? b : std::isnan(b) ? a : a + b; };
            // In a net column, 500 and a short sale of 200 make 300.
            double value = isShort && columns[i].isNet ? -row[i].value : row[i].value;
            // Made anew from the running sum, so a gain's tone follows the total and not the last
            // row.
            if (columns[i].isSummed)
                (*total)[i] = MakeNumber(sum((*total)[i].value, value), columns[i].kind, row[i].decimals);
        }
    }
    return totals;
}
