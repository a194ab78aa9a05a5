/*
 * Gives the tests three pages to talk to, a login, an order and a list, by naming a parser for
 * each in a global Command object under Market::Account. An order passes its parser twice: the
 * parameter row is turned into codes and leaves a CResultOrder behind, and the reply row later
 * fills that same record, found by its index. The list reads its rows by the same field table as
 * the order. The login keeps its reply in theLogin, where a test can look it up after the run.
 */
#include "modules/tsOryx/requests/Commands.h"
#include "modules/tsOryx/tests/Terminal.h"

using namespace oryx;

std::map<std::string, std::string> theLogin;

namespace {

class LoginPage : public CXMLParser {
public:
    LoginPage()
        : CXMLParser({ .page = "eLogin.aspx" })
    {
    }
    int ParseElement(XmlElement result, CBrenFmt&) override
    {
        theLogin.clear();
        for (auto attribute : result.child("Data").attributes())
            theLogin[attribute.name()] = attribute.value();
        return 1;
    }
};

const FieldTable OrderRows(
    { { "OrderNo", 0 }, { "OID", 1 }, { "StateMsg", 2 }, { "CID", 3 } }, { "State", "CreateTime" });

class OrderPage : public CXMLParser {
public:
    OrderPage()
        : CXMLParser({ .page = "eOrder.aspx", .api = "eOrder", .isOrder = true, .rows = &OrderRows })
    {
    }
    void MapParameterRow(TSTexts& row, const TSAccounts& accounts, CBrenFmt& writer) override
    {
        // OrderRows has no account or stock, so both are taken from the request here.
        auto order = std::make_unique<CResultOrder>();
        order->AID = accounts.at(0)->AccountId;
        order->StockID = row.at(4);
        AddRecord(writer, std::move(order));
        row.at(3) = TradeTypeToCode(row.at(3));
        // Index 14 is the highest one read, so a row needs at least fifteen columns.
        row.at(14) = ConditionToCode(row.at(14));
    }
    int OnRowEnd(XmlElement, int, int index, IParserContext& engine) override
    {
        // Raw value 0 is State, first in the second list of OrderRows.
        engine.SetField(4, StatusFlagC(engine.GetRawValue(0)));
        if (auto* order = RecordAt<CResultOrder>(engine.GetResultWriter(), index)) {
            order->OrderNo = engine.GetField(0);
            order->CID = engine.GetField(3);
            order->IsKeyed = true;
        }
        return 1;
    }
};

const FieldTable EventRows({ { "Action", 0 } });

class ListPage : public CXMLParser {
public:
    ListPage()
        : CXMLParser(
              { .page = "eQueryAll.aspx", .rows = &OrderRows, .details = &EventRows, .sort = RowSort::Descending })
    {
    }
    int CompareRows(int, XmlElement a, XmlElement b) override
    {
        // OIDs are compared as text; RowSort::Descending then puts the greatest first.
        return AttributeText(a, "OID").compare(AttributeText(b, "OID"));
    }
};

const Command<LoginPage> login(Market::Account, { LoginCommand });
const Command<OrderPage> order(Market::Account, { OrderCommand });
const Command<ListPage> list(Market::Account, { ListCommand });

}
