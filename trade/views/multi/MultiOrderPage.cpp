/*
 * Describes the pages with many orders as data and turns a description into grid columns. Each
 * constant lists its columns in order, and that order is also the cell index that FindColumn
 * returns and MakeColumnTable hands to the grid. ClassOf picks the column class for a field, which
 * in turn decides whether the user can edit the cell. IsFor tells which orders belong on a page.
 */
#include "trade/views/multi/MultiOrderPage.h"

#include "libs/tradegrid/QotReportCtrl.h"
#include "util/Fitting.h"

using enum OrderField;

// Members that aren't named keep the defaults of the struct, here template 402 and BarStock. A
// column gives its field, the id of its caption and its width before scaling. The constants hold
// vectors that are filled at program start, so static initialisers in other source files can't
// rely on them.
const MultiOrderPage MultiOrderPage::Stock {
    .accountKinds = { 0, GX_ACCOUNT_STOCK, GX_ACCOUNT_FUND },
    .columns = { { Tick, 37500, 36 }, { Delete, 37508, 38 }, { Account, 37502, 170 }, { Session, 37517, 80 },
        { OrderType, 37503, 80 }, { Side, 37504, 100 }, { Product, 37505, 180 }, { LastPrice, 37519, 64 },
        { Quantity, 37506, 96 }, { Price, 37520, 120 }, { Send, 37518, 38 } },
};

// Deleting and sending share one column here, 76 wide, which is twice the 38 that each has on the
// Stock page. OrderTypeText has no case in ClassOf, so the order type can be read but not changed.
const MultiOrderPage MultiOrderPage::Emerging {
    .templateId = 422,
    .barType = BarEmerging,
    .accountKinds = { 0, GX_ACCOUNT_STOCK, GX_ACCOUNT_FUND },
    .columns = { { Tick, 37500, 36 }, { DeleteAndSend, 37508, 76 }, { Account, 37502, 170 },
        { EmergingLots, 37517, 80 }, { OrderTypeText, 37525, 80 }, { Side, 37504, 100 }, { Product, 37515, 180 },
        { LastPrice, 37509, 64 }, { Quantity, 37523, 96 }, { Price, 37524, 120 } },
};

const MultiOrderPage MultiOrderPage::FutOpt {
    .barType = BarFutures,
    .accountKinds = { 0, GX_ACCOUNT_FUTOPT },
    .columns = { { Tick, 37500, 36 }, { Delete, 37508, 38 }, { Account, 37502, 170 }, { Side, 37504, 100 },
        { Product, 37515, 216 }, { ChangeProduct, 38124, 70 }, { LastPrice, 37519, 64 }, { Quantity, 37512, 96 },
        { Price, 37520, 120 }, { Offset, 37513, 70 }, { Condition, 37514, 60 }, { Send, 37518, 38 } },
};

// An order handed over is judged by itself here, so one that breaks a rule doesn't hold up the
// others.
const MultiOrderPage MultiOrderPage::Overseas {
    .barType = BarOverseas,
    .accountKinds = { GX_ACCOUNT_OVERSEAS },
    .columns = { { Tick, 37500, 36 }, { DeleteAndSend, 37508, 76 }, { Account, 37502, 170 }, { Side, 37504, 100 },
        { Auction, 37579, 80 }, { Product, 37515, 216 }, { LastPrice, 37509, 64 }, { Quantity, 37553, 96 },
        { Price, 37507, 120 }, { Currency, 37511, 70 } },
    .judgesEachOrder = true,
};

// With offersOddLots off, GetChoices takes the odd sessions out of the Session list for an order
// that isn't an odd lot itself.
const MultiOrderPage MultiOrderPage::VariantStock {
    .templateId = 422,
    .accountKinds = { 0, GX_ACCOUNT_STOCK, GX_ACCOUNT_FUND },
    .columns = { { Tick, 37500, 36 }, { Delete, 37522, 38 }, { Account, 37502, 170 }, { Session, 37517, 100 },
        { OrderType, 37503, 80 }, { SellFirst, 51240, 70 }, { Side, 37504, 100 }, { Product, 37505, 180 },
        { LastPrice, 37519, 64 }, { Quantity, 37506, 96 }, { Price, 51186, 120 }, { Condition, 51190, 80 },
        { Send, 37518, 38 } },
    .hasTextButtons = true,
    .offersOddLots = false,
    .asksToSellFirst = true,
};

// The DayTrade column takes over that choice from Offset: GetChoices drops it from the Offset list
// for futures, and GetChoice shows GX_OFFSET_AUTO in its place.
const MultiOrderPage MultiOrderPage::VariantFutOpt {
    .templateId = 422,
    .barType = BarFutures,
    .accountKinds = { 0, GX_ACCOUNT_FUTOPT },
    .columns = { { Tick, 37500, 36 }, { Delete, 37508, 38 }, { Account, 37502, 170 }, { Side, 37504, 100 },
        { Product, 39016, 216 }, { LastPrice, 51241, 64 }, { Quantity, 39014, 96 }, { Price, 51186, 120 },
        { Offset, 37513, 70 }, { DayTrade, 51245, 70 }, { Condition, 37514, 60 }, { Send, 37518, 38 } },
    .hasTextButtons = true,
    .turnsTwoLegs = false,
    .importsStrategyLegs = false,
};

// There is no LastPrice column, so FindColumn gives -1 for it.
const MultiOrderPage MultiOrderPage::VariantOverseas {
    .templateId = 423,
    .barType = BarOverseas,
    .accountKinds = { 0, GX_ACCOUNT_OVERSEAS, GX_ACCOUNT_FUND },
    .columns = { { Tick, 37500, 36 }, { DeleteAndSend, 51102, 76 }, { Account, 51103, 170 }, { Side, 51118, 100 },
        { Market, 51153, 60 }, { Method, 51132, 60 }, { Product, 51337, 60 }, { Quantity, 51135, 110 },
        { Price, 51338, 120 }, { Currency, 51194, 60 }, { LongValid, 37516, 80 } },
    .hasTextButtons = true,
};

namespace {

// A field that the user is to edit needs a case here. The default class makes its cells read-only
// in MakeColumnTable, which is right for texts and buttons.
CRuntimeClass* ClassOf(OrderField field)
{
    switch (field) {
    case Tick:
    case SellFirst:
    case DayTrade:
    case LongValid:
        return RUNTIME_CLASS(CQotRepColCheck);
    case Session:
    case EmergingLots:
    case OrderType:
    case Auction:
    case Offset:
    case Condition:
        return RUNTIME_CLASS(CQotRepColOT);
    case Side:
        return RUNTIME_CLASS(CQotRepColBS);
    case Quantity:
        return RUNTIME_CLASS(CQotRepColVol);
    case Price:
        return RUNTIME_CLASS(CQotRepColPrice);
    default:
        return RUNTIME_CLASS(CQotReportCol);
    }
}

}

bool MultiOrderPage::IsFor(const COrder& order) const
{
    if (isAfterHours && order.IsOddLot()) // which aren't traded at the fixed price
        return false;
    // A page for contracts takes every market whose accounts are of kind GX_ACCOUNT_FUTOPT. The
    // other pages take exactly one market.
    return barType == BarFutures ? AccountKindOf(order.market) == GX_ACCOUNT_FUTOPT : order.market == GetMarket();
}

int MultiOrderPage::FindColumn(OrderField field) const
{
    auto found = std::ranges::find(columns, field, &OrderColumn::field);
    // The distance from the start is the index: on the Stock page Side gives 5, on Overseas 3.
    return found == columns.end() ? -1 : static_cast<int>(found - columns.begin());
}

std::vector<ZoltFieldReport> MultiOrderPage::MakeColumnTable() const
{
    std::vector<ZoltFieldReport> table;
    for (auto& [field, caption, width] : columns) {
        bool isNumber = field == LastPrice || field == Quantity || field == Price;
        bool isButton = field == Delete || field == Send || field == DeleteAndSend || field == ChangeProduct;
        auto* columnClass = ClassOf(field);
        bool isEntered = columnClass != RUNTIME_CLASS(CQotReportCol);
        // The size is read before the row is added, so the first column gets index 0 and the next
        // one 1. FindColumn and the grid's FieldOf depend on this match.
        table.push_back({ .ColumnClass = columnClass,
            .ItemIndex = static_cast<int>(table.size()),
            .CaptionID = caption,
            .Width = ScaleByScreenDpi(width),
            .IconID = field == Tick ? PictureTick : -1,
            .Sortable = !isButton,
            .Alignment = isNumber ? AlignRight : AlignCenter,
            .Editable = isEntered });
    }
    return table;
}
