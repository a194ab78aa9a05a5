#pragma once

#include "libs/broker/gxtypes.h"
#include "modules/tsOryx/requests/XMLParser.h"

#include <functional>
#include <initializer_list>

// Every request registers itself for its commands, where it's defined:
//
//     const Command<CXMLParser_QueryAll> queryAll(Market::Stock, { 3, 11, 14 });
//     const Command<CXMLParser_RtPosition> fullPositions(Market::Stock, { 6 }, 1); // constructor argument 1

namespace oryx {

struct CommandNumber {
    CommandNumber(int number, int place = 0)
        : number(number)
        , place(place)
    {
    }

    int number;
    int place; // 1: the second request of a command that makes two
};
using CommandNumbers = std::initializer_list<CommandNumber>;

using RequestList = std::vector<std::unique_ptr<CXMLParser>>;
using RequestFactory = std::function<std::unique_ptr<CXMLParser>()>;

void RegisterCommands(Market market, CommandNumbers commands, const RequestFactory& factory);

template <class Request> class Command {
public:
    template <class... Arguments> Command(Market market, CommandNumbers commands, const Arguments&... arguments)
    {
        RegisterCommands(market, commands, [arguments...] { return std::make_unique<Request>(arguments...); });
    }
};

// An attribute of a page's rows.
struct RowValue {
    RowValue(const char* attribute, Conversion convert = nullptr)
        : attribute(attribute)
        , convert(convert)
    {
    }

    const char* attribute; // null: nothing has this field
    Conversion convert;
};

// A page that is told by its table alone: the first value is field F0, the second F1. It goes by the name that its
// class would have.
class TablePage {
public:
    TablePage(
        Market market, CommandNumbers commands, const RequestPage& page, std::initializer_list<RowValue> rows = {})
        : m_page(page)
    {
        int field = 0;
        for (auto& value : rows) {
            if (value.attribute)
                m_rows.Add({ value.attribute, field, value.convert });
            ++field;
        }
        m_page.rows = &m_rows;
        RegisterCommands(market, commands, [this] { return std::make_unique<CXMLParser>(m_page); });
    }
    TablePage(const TablePage&) = delete;

private:
    RequestPage m_page;
    FieldTable m_rows;
};

// Appends the requests of a command; false when there are none or the installation lacks the market.
bool DispatchCommand(DWORD supportFlags, int market, int command, RequestList& requests);

}
