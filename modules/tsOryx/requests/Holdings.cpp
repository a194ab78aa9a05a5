#include "modules/tsOryx/engine/RIRObj.h"
#include "modules/tsOryx/engine/Texts.h"
#include "modules/tsOryx/requests/StockTables.h"

#include <algorithm>
#include <array>
#include <span>
#include <unordered_map>

// Holdings come in four groups of figures: whole units, margin, short, odd shares. Each has the previous balance (1),
// buys ordered (2) and filled (4), sells ordered (3) and filled (5), and a spare one.

namespace oryx {

namespace {

constexpr int Figures = 6;
constexpr const char* FigureNames[][Figures] = {
    { "Qty0Info1", "Qty0Info2", "Qty0Info3", "Qty0Info4", "Qty0Info5", "Qty0Info6" },
    { "Qty1Info1", "Qty1Info2", "Qty1Info3", "Qty1Info4", "Qty1Info5", "Qty1Info6" },
    { "Qty2Info1", "Qty2Info2", "Qty2Info3", "Qty2Info4", "Qty2Info5", "Qty2Info6" },
    { "Qty3Info1", "Qty3Info2", "Qty3Info3", "Qty3Info4", "Qty3Info5", "Qty3Info6" },
};
constexpr CString HoldingQtyGroup::* FigurePlaces[Figures] = { &HoldingQtyGroup::Info1, &HoldingQtyGroup::Info2,
    &HoldingQtyGroup::Info3, &HoldingQtyGroup::Info4, &HoldingQtyGroup::Info5, &HoldingQtyGroup::Info6 };

// ---- Several rows of one stock ------------------------------------------------------------------------------------

// What a further row adds to the first one, by its type. A row of any other type adds nothing.
enum Addend { Whole = 1, Margin = 2, Short = 4, Odd = 8, Spare = 16, DayTrade = 32, Today = 64 };
struct MergeRule {
    int type;
    int addends;
};
using MergeRules = std::array<MergeRule, 8>;
constexpr MergeRules PositionRules { {
    { 0, Whole | Odd | Spare | DayTrade | Today },
    { 1, Margin | Spare | Today },
    { 2, Short | Spare | Today },
    { 3, Odd | Spare | Today },
    { 5, Whole | Odd | DayTrade | Today },
    { 7, Odd | Spare },
    { 9, Margin | Short | Spare | Today },
    { 15, Whole | Spare | DayTrade | Today },
} };
constexpr MergeRules TradeRules { {
    { 0, Whole | Odd | DayTrade | Today },
    { 1, Margin | Today },
    { 2, Short | Today },
    { 3, Odd | Today },
    { 5, Whole | Odd | Today },
    { 7, Odd | Spare },
    { 9, Margin | Short | Spare },
    { 15, Whole | Spare | DayTrade | Today },
} };

void AddAttribute(XmlElement to, XmlElement from, const char* name)
{
    auto sum = CXMLParser::Sum(ReadAttribute(to, name), ReadAttribute(from, name));
    auto attribute = to.attribute(name);
    (attribute ? attribute : to.append_attribute(name)).set_value(sum);
}

void Merge(XmlElement into, XmlElement row, const MergeRules& rules)
{
    auto rule = std::ranges::find(rules, ReadInteger(ReadAttribute(row, "Type")), &MergeRule::type);
    if (rule == rules.end())
        return;
    int figures = rule->addends & Spare ? Figures : Figures - 1;
    for (std::size_t group = 0; group < std::size(FigureNames); ++group) {
        for (auto* name : std::span(FigureNames[group]).first(static_cast<std::size_t>(figures))) {
            if (rule->addends & (1 << group))
                AddAttribute(into, row, name);
        }
    }
    for (auto* name : { "DayTradeQty", "DayTradeOrder", "DayTradeMatch" }) {
        if (rule->addends & DayTrade)
            AddAttribute(into, row, name);
    }
    if (rule->addends & Today)
        AddAttribute(into, row, "QtyToday");
}

// Leaves one row for each stock of a reply, or of its groups of one type.
void MergeStocks(XmlElement result, const MergeRules& rules, std::string_view onlyGroup = {})
{
    std::unordered_map<std::string_view, XmlElement> firstRows;
    for (auto data : result.children("Data")) {
        if (!onlyGroup.empty() && AttributeText(data, "Type") != onlyGroup)
            continue;
        for (auto row = data.child("Row"); row;) {
            auto next = row.next_sibling("Row");
            auto stock = AttributeText(row, "StockID");
            auto [first, isNew] = firstRows.try_emplace(stock, row);
            if (!isNew && !stock.empty() && !AttributeText(row, "Type").empty()) {
                Merge(first->second, row, rules);
                data.remove_child(row);
            }
            row = next;
        }
    }
}

// ---- Records ------------------------------------------------------------------------------------------------------

// `splitsOddShares`: odd shares that make whole units count as such in the net quantities.
std::unique_ptr<CResultHolding> ReadHolding(XmlElement row, bool splitsOddShares)
{
    auto holding = std::make_unique<CResultHolding>();
    auto& h = *holding;
    bool isEmerging = ReadAttribute(row, "Market").CompareNoCase("R") == 0;
    h.TT = isEmerging ? "5" : "0";
    h.StockID = ReadAttribute(row, "StockID");
    h.StockName = ReadAttribute(row, "StockName");
    HoldingQtyGroup* groups[] = { &h.Qty0, &h.Qty1, &h.Qty2, &h.Qty3 };
    for (std::size_t group = 0; group < std::size(groups); ++group) {
        for (std::size_t i = 0; i < Figures; ++i)
            groups[group]->*FigurePlaces[i] = ReadAttribute(row, FigureNames[group][i]);
    }

    auto& whole = h.Qty0;
    auto& odd = h.Qty3;
    if (splitsOddShares || h.TT == "5") {
        whole.NetQty = CXMLParser::SplitBoardUnits(
            whole.Info1, whole.Info4, whole.Info5, odd.Info1, odd.Info4, odd.Info5, h.StockID, false);
        odd.NetQty = CXMLParser::SplitBoardUnits(
            whole.Info1, whole.Info4, whole.Info5, odd.Info1, odd.Info4, odd.Info5, h.StockID, true);
    } else {
        whole.NetQty = CXMLParser::Net3(whole.Info1, whole.Info4, whole.Info5);
        odd.NetQty = CXMLParser::Net3(odd.Info1, odd.Info4, odd.Info5);
    }
    h.Qty1.NetQty = CXMLParser::NetIfNotNegative(h.Qty1.Info1, h.Qty1.Info5, h.Qty1.Info4, h.Qty2.Info5);
    h.Qty2.NetQty = CXMLParser::NetIfNotNegative(h.Qty2.Info1, h.Qty2.Info4, h.Qty2.Info5, h.Qty1.Info4);

    h.Reserved = "0";
    h.MarketPrice = ReadAttribute(row, "MarketPrice");
    h.DayTradeQty = ReadAttribute(row, "DayTradeQty");
    h.DayTradeOrder = ReadAttribute(row, "DayTradeOrder");
    h.DayTradeMatch = ReadAttribute(row, "DayTradeMatch");
    h.QtyToday = ReadAttribute(row, "QtyToday");
    h.QtyUnlimit = ReadAttribute(row, "QtyUnlimit");
    return holding;
}

// Today's figures of an emerging stock, told in whole units and the rest.
void SplitOddShares(CResultHolding& holding)
{
    int isKnown = 0;
    int unit = holding.TT == "5" ? GetServiceObject().GetUnitSize(holding.StockID, &isKnown) : 0;
    if (!isKnown || unit <= 0)
        return;
    for (auto place :
        { &HoldingQtyGroup::Info2, &HoldingQtyGroup::Info3, &HoldingQtyGroup::Info4, &HoldingQtyGroup::Info5 }) {
        auto total = ReadInteger(CXMLParser::Sum(holding.Qty0.*place, holding.Qty3.*place));
        holding.Qty0.*place = FormatText("%d", total - total % unit);
        holding.Qty3.*place = FormatText("%d", total % unit);
    }
}

// ---- Requests -----------------------------------------------------------------------------------------------------

const FieldTable HoldingRows { { "Market", 0 }, { "StockID", 1 } };

class CXMLParser_RtPosition : public CXMLParser {
public:
    // Full rows tell all figures in the result; the others leave them to the records.
    explicit CXMLParser_RtPosition(int fullRows)
        : CXMLParser({ .page = "eRtPosition.aspx",
              .rows = &HoldingRows,
              .sort = RowSort::Ascending,
              .compare = CompareStockId })
        , FullRows(fullRows)
    {
    }

    int ParseElement(XmlElement result, CBrenFmt& writer) override
    {
        MergeStocks(result, PositionRules);
        return CXMLParser::ParseElement(result, writer);
    }

    int OnRowEnd(XmlElement row, int, int, IParserContext& engine) override
    {
        auto holding = ReadHolding(row, FullRows);
        if (FullRows)
            WriteFigures(*holding, engine);
        else
            engine.SetField(2, holding->StockName);
        SplitOddShares(*holding);
        KeepListed(engine.GetResultWriter(), std::move(holding));
        return 1;
    }

private:
    static void WriteFigures(const CResultHolding& h, IParserContext& engine)
    {
        int field = 2;
        for (auto* group : { &h.Qty0, &h.Qty1, &h.Qty2, &h.Qty3 }) {
            for (auto* figure : { &group->Info1, &group->NetQty, &group->Info2, &group->Info4, &group->Info3,
                     &group->Info5, &group->Info6 })
                engine.SetField(field++, *figure);
        }
        for (auto* text : { &h.Reserved, &h.StockName, &h.MarketPrice, &h.DayTradeQty, &h.DayTradeOrder,
                 &h.DayTradeMatch, &h.QtyToday, &h.QtyUnlimit })
            engine.SetField(field++, *text);
    }

    int FullRows;
};

const Command<CXMLParser_RtPosition> fullPositions(Market::Stock, { 6 }, 1);
const Command<CXMLParser_RtPosition> positions(Market::Stock, { 18 }, 0);

// Orders, fills and holdings at once, for the records only.
class CXMLParser_QueryTrade : public CXMLParser {
public:
    explicit CXMLParser_QueryTrade(const RequestPage& page = { .page = "eQueryTrade.aspx", .compare = CompareStockId })
        : CXMLParser(page)
    {
    }

    int ParseElement(XmlElement result, CBrenFmt& writer) override
    {
        if (!AllowsManyAccounts())
            MergeStocks(result, TradeRules, "2");
        CParserEngine engine(writer, false);
        bool isRead = true;
        for (auto data : result.children("Data")) {
            auto type = AttributeText(data, "Type");
            engine.SetSort(this, type == "2" ? RowSort::Ascending : RowSort::None);
            if (type == "0")
                isRead &= engine.ParseRows(data, GetOrderRows(), this, Orders, RowMode::Records, &StockEventRows) != 0;
            else if (type == "1")
                isRead &= engine.ParseRows(data, StockFillRows, this, Fills) != 0;
            else if (type == "2")
                isRead &= engine.ParseRows(data, HoldingRows, this, Holdings) != 0;
        }
        return isRead;
    }

    int OnRowEnd(XmlElement row, int context, int, IParserContext& engine) override
    {
        if (context == Orders) {
            m_order = KeepOfGroup("0", GetOrderRows(), engine);
        } else if (context == Fills) {
            KeepOfGroup("1", StockFillRows, engine);
        } else {
            auto holding = MakeHolding(row);
            holding->GroupKind = "2";
            AddRecord(engine.GetResultWriter(), std::move(holding));
        }
        return 1;
    }

    int OnDetailEnd(XmlElement, int, int, int, IParserContext& engine) override
    {
        AddDetail(m_order, StockEventRows, engine);
        return 1;
    }

protected:
    virtual const RecordTable<CResultOrder>& GetOrderRows() const { return StockOrderRows; }
    virtual std::unique_ptr<CResultHolding> MakeHolding(XmlElement row) const
    {
        auto holding = ReadHolding(row, false);
        SplitOddShares(*holding);
        return holding;
    }

private:
    enum Context { Orders, Fills, Holdings };

    CResultOrder* m_order = nullptr;
};

// The same for several accounts; it counts shares alone, the odd ones among the others.
class CXMLParser_QueryTrade2 : public CXMLParser_QueryTrade {
public:
    CXMLParser_QueryTrade2()
        : CXMLParser_QueryTrade({ .page = "eQueryTrade2.aspx", .manyAccounts = true, .compare = CompareStockId })
    {
    }

protected:
    const RecordTable<CResultOrder>& GetOrderRows() const override { return StockOrderRowsInShares; }
    std::unique_ptr<CResultHolding> MakeHolding(XmlElement row) const override
    {
        auto holding = ReadHolding(row, false);
        holding->TT = ReadAttribute(row, "TT");
        for (auto place : { &HoldingQtyGroup::Info1, &HoldingQtyGroup::Info2, &HoldingQtyGroup::Info3,
                 &HoldingQtyGroup::Info4, &HoldingQtyGroup::Info5, &HoldingQtyGroup::Info6, &HoldingQtyGroup::NetQty })
            holding->Qty0.*place = Sum(holding->Qty0.*place, holding->Qty3.*place);
        holding->Qty3 = {};
        auto& margin = holding->Qty1; // on this page its fills stand the other way round
        margin.NetQty = NetIfNotNegative(margin.Info1, margin.Info4, margin.Info5, holding->Qty2.Info5);
        return holding;
    }
};

const Command<CXMLParser_QueryTrade> queryStockTrade(Market::Stock, { 22 });
const Command<CXMLParser_QueryTrade2> queryTrade2(Market::Stock, { 50 });

}

}
