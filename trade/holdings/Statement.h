#pragma once

#include "libs/broker/gxtypes.h"
#include "platform/text/string.h"

#include <optional>
#include <vector>

// A table that the broker offers for an account, as "Statements" in its configuration describes it.
struct Statement {
    // An entry begins empty; its field is the most that can be asked for. All rates of a column have the same decimals.
    enum class Kind { Text, Symbol, Number, Rate, Gain, Date, Time, Side, OrderType, Offset, Currency, Entry, Actions };

    // What the broker can be asked to do with a row.
    struct Action {
        CString name;
        oryx::Market market {};
        int command = 0;
        CString condition; // the field that allows it
        std::vector<CString> parameters; // fields; EnteredAmount stands for the entry of the row
    };
    static constexpr auto EnteredAmount = "?";

    struct Column {
        CString caption;
        CString field;
        CString nameField; // of a symbol that the program doesn't know
        Kind kind = Kind::Text;
        bool isSummed = false;
        bool isMoney = false; // in the currency of its row
        int decimals = -1; // of a number, at most; -1: all
        std::vector<Action> actions;
        bool isNet = false; // its total counts what was sold short as owed

        bool IsNumber() const
        {
            return kind == Kind::Number || kind == Kind::Rate || kind == Kind::Gain || kind == Kind::Entry;
        }
    };

    struct Cell {
        CString text;
        double value = 0; // of a number; not a number when it is missing
        GX_BS tone = GX_BS_NONE; // gains have the color of buying
        std::vector<Action> actions; // that the row allows, with the values of their parameters
        int decimals = -1; // that a number is shown with; -1: as many as it has
        bool isShort = false; // of a kind of order: the row was sold short
    };
    using Row = std::vector<Cell>;

    oryx::Market market {};
    int command = 0; // of the trade service
    bool takesDates = false;
    int months = 1; // that its dates span at first
    bool followsOrders = false;
    CString rowPath; // below the result's data
    std::vector<Column> columns;

    static std::optional<Statement> Find(const CString& configuration, int id);

    GX_ACCOUNT GetAccountKind() const;
    std::vector<Row> ReadRows(const CString& result, const CString& tsid) const;
    // One for each currency, where the rows name theirs; none when nothing is summed.
    std::vector<Row> GetTotals(const std::vector<Row>& rows) const;
};
