#pragma once

#include "libs/GxProxy2/gxtypes.h"
#include "platform/text/string.h"

#include <optional>
#include <vector>

// A table that the broker offers for an account, as "Statements" in its configuration describes it.
struct Statement {
    enum class Kind { Text, Symbol, Number, Gain, Date, Time, Side, OrderType, Offset, Currency };

    struct Column {
        CString caption;
        CString field;
        CString nameField; // of a symbol that the program doesn't know
        Kind kind = Kind::Text;
        bool isSummed = false;

        bool IsNumber() const { return kind == Kind::Number || kind == Kind::Gain; }
    };

    struct Cell {
        CString text;
        double value = 0; // of a number; not a number when it is missing
        GX_BS tone = GX_BS_NONE; // gains have the colour of buying
    };
    using Row = std::vector<Cell>;

    int market = 0, command = 0; // of the trade service
    bool takesDates = false;
    int months = 1; // that its dates span at first
    bool followsOrders = false;
    CString rowPath; // below the result's data
    std::vector<Column> columns;

    static std::optional<Statement> Find(const CString& configuration, int id);

    GX_ACCOUNT GetAccountKind() const;
    std::vector<Row> ReadRows(const CString& result, const CString& tsid) const;
    std::optional<Row> GetTotals(const std::vector<Row>& rows) const; // none when nothing is summed
};
