/*
 * Decides, for each style of list, which columns a grid of holdings has, which holdings get a row,
 * and what order a click on a link prepares. These parts agree through the column index alone:
 * GetColumns numbers the columns, the row constructors add their cells in the same order, and the
 * offers are chosen by that number. The columns have to be set up before they can be narrowed to
 * the brief selection. For a click, MakeOffer works out side, quantity and type, and
 * PrepareQuickOrder lays them over a copy of the holding. Nothing is kept here between calls.
 */
#include "trade/holdings/HoldingStyles.h"

#include "libs/orders/DealMgr.h"
#include "libs/orders/OrderUtil.h"
#include "libs/orders/TradeFormatUtil.h"
#include "libs/text/Texts.h"

namespace {

using Format = CTradeFormatUtil;

// Several of these start a run to which an index is added, so the text resources must stay
// consecutive: SellFilled takes 59510 + 4 = 59514. Today's balance lies outside that run and is
// chosen separately.
enum Caption : UINT {
    SettlementCaption = 45704,
    ProductCaption = 59500,
    DepositoryCaption = 59501, // then margin and short sales
    TodayCaption = 59506,
    PreviousCaption = 59510, // then the four of the day's orders
    MarketCaption = 59520,
    BriskCaption = 59530,
    CurrencyCaption = 59556,
};

// The columns of each group of quantities.
enum Figure { Previous, BuyOrdered, BuyFilled, SellOrdered, SellFilled, Today, FigureCount };
// The first column of each group, after the product in column 0: 1, 7 and 13. Group plus Figure
// gives a column, so Margin + BuyFilled is 9.
enum LotsGroup { Depository = 1, Margin = Depository + FigureCount, ShortSale = Margin + FigureCount };
enum BriskItem { BriskPrevious = 1, BriskBought, BriskAvailable };

// Must keep to the order of Figure, since the rows count through the array with it.
template <class Number> std::array<Number, FigureCount> InColumnOrder(const HoldingFigures<Number>& group)
{
    return { group.prev, group.buyOrdered, group.buyFilled, group.sellOrdered, group.sellFilled, group.today };
}

// Purchases count once they are filled, sales as soon as they are ordered. With 100 from before,
// 20 bought and 30 ordered for sale, 90 are available.
double GetAvailable(const HoldingFigures<double>& group)
{
    return group.prev + group.buyFilled - group.sellOrdered;
}

// ---- Columns ------------------------------------------------------------------------------------------------------

class ColumnTable : public std::vector<ZoltFieldReport> {
public:
    void Add(UINT caption, int alignment = AlignCenter, bool isSortable = true)
    {
        // The index is the size before the insertion, so the order of the calls is the order in
        // which a row has to add its cells.
        push_back({ .ColumnClass = RUNTIME_CLASS(CQotReportCol),
            .ItemIndex = static_cast<int>(size()),
            .CaptionID = caption,
            .Sortable = isSortable,
            .Alignment = alignment });
    }
    void AddFigures(bool areSortable)
    {
        for (UINT figure = Previous; figure < FigureCount; ++figure)
            Add(figure == Today ? TodayCaption : PreviousCaption + figure, AlignRight, areSortable);
    }
};

ColumnTable GetColumns(HoldingStyle style)
{
    ColumnTable table;
    // Brisk must be tested first, because it also passes the comparison with Overseas below, which
    // relies on the order of the enumerators.
    if (style == HoldingStyle::Brisk) {
        for (UINT item = 0; item <= BriskAvailable; ++item)
            table.Add(BriskCaption + item, item ? AlignRight : AlignCenter);
    } else if (style >= HoldingStyle::Overseas) {
        for (UINT caption : std::initializer_list<UINT> { MarketCaption, texts::Kind, ProductCaption })
            table.Add(caption);
        table.AddFigures(true);
        table.Add(CurrencyCaption);
        table.Add(SettlementCaption);
    } else {
        table.Add(ProductCaption);
        // Lots comes to 1 + 3 * 6 = 19 columns, the other domestic styles to 7.
        for (int group = 0; group < (style == HoldingStyle::Lots ? 3 : 1); ++group)
            table.AddFigures(false);
    }
    return table;
}

// Builds a header of two levels: tree[0] is the root, tree[1] the product, tree[2] to tree[4] are
// the groups, and the figures start at tree[5].
void GroupLotsColumns(CQotReportCtrl& grid, const ColumnTable& leaves)
{
    constexpr std::size_t FirstGroup = 2, FirstLeaf = 5;
    // Sized in full at once, because the entries point at one another and a reallocation would
    // leave those pointers dangling. For 19 columns that is 5 + 18 = 23 entries.
    std::vector<TreeReportHeaderField> tree(FirstLeaf + leaves.size() - 1);
    tree[1] = { leaves[0], &tree[0] };
    for (auto group = FirstGroup; group < FirstLeaf; ++group)
        tree[group] = { { .CaptionID = static_cast<UINT>(DepositoryCaption + group - FirstGroup) }, &tree[0] };
    // The product is placed already, hence the shift by one: leaf 7 is column 8, BuyOrdered on
    // margin, and goes under tree[2 + 7 / 6], the margin group.
    for (std::size_t leaf = 0; leaf + 1 < leaves.size(); ++leaf)
        tree[FirstLeaf + leaf] = { leaves[leaf + 1], &tree[FirstGroup + leaf / FigureCount] };
    CTreeReportHeader::InitTreeReportHeader(&grid, tree, leaves);
}

// ---- Rows ---------------------------------------------------------------------------------------------------------

class HoldingRec : public CLinkedTradeRec {
protected:
    explicit HoldingRec(const COrder& holding) { SetOrder(std::make_unique<COrder>(holding)); }

    void AddProduct() { AddItem(new CReportRecordItemProdID(GetOrder()->FormatSymbolString(1), GetOrder()->symbol)); }
    void AddText(const CString& text) { AddItem(new CQotBaseRecItemText(text)); }
};

struct CModeViewStockHoldingTT3Rec : HoldingRec {
    CModeViewStockHoldingTT3Rec(const COrder& order, const AccInfo& account)
        : HoldingRec(order)
    {
        enum { BuyingFirst = 1, BothWays = 2 };
        auto& [depository, margin, shortSale, odd, overseas] = order.holding;
        // Outside GX_DEAL_STOCK this is zero, which leaves both fills of the depository group
        // without a link.
        int dayTrade = order.market == GX_DEAL_STOCK ? DealMgr()->CanHedge(order.symbol, &account) : 0;
        AddProduct();
        AddGroup(depository, dayTrade >= BuyingFirst, dayTrade == BothWays);
        // At most one of the next two groups has its fill linked: with 3000 bought on margin and
        // 1000 sold short it is the purchase, and with equal fills neither.
        AddGroup(margin, margin.buyFilled > shortSale.sellFilled, false);
        AddGroup(shortSale, false, shortSale.sellFilled > margin.buyFilled);
    }

    void AddGroup(const HoldingFigures<int>& group, bool linksBought, bool linksSold)
    {
        for (int figure = Previous; int shares : InColumnOrder(group)) {
            bool isLink
                = figure == Previous || (figure == BuyFilled && linksBought) || (figure == SellFilled && linksSold);
            AddNumber(Format::GetTT3(*GetOrder(), shares), 0, isLink);
            ++figure;
        }
    }
};

struct CModeViewStockHoldingTT1Rec : HoldingRec {
    explicit CModeViewStockHoldingTT1Rec(const COrder& order)
        : HoldingRec(order)
    {
        AddProduct();
        for (int figure = Previous; int shares : InColumnOrder(order.holding.odd))
            AddNumber(Format::GetTT1(shares), 0, figure++ == Previous);
    }
};

struct CModeViewStockHoldingTT9Rec : HoldingRec {
    explicit CModeViewStockHoldingTT9Rec(const COrder& order)
        : HoldingRec(order)
    {
        AddProduct();
        auto whole = InColumnOrder(order.holding.depository), odd = InColumnOrder(order.holding.odd);
        for (std::size_t figure = Previous; figure < FigureCount; ++figure)
            AddNumber(whole[figure] + odd[figure], 0, figure == Previous);
    }
};

struct CModeViewHKStockHoldingRec : HoldingRec {
    explicit CModeViewHKStockHoldingRec(const COrder& order)
        : HoldingRec(order)
    {
        AddText(order.marketText);
        AddText(Format::FormatStockTypeString2(order, Format::OverseasKind));
        AddProduct();
        // The figures land in columns 3 to 8, and of these only today's balance, column 8, is a
        // link.
        for (int figure = Previous; double shares : InColumnOrder(order.holding.overseas))
            AddNumber(shares, order.qtyDecimals, figure++ == Today);
        AddText(order.currency);
        AddText(""); // in which currency it will be settled the broker doesn't tell
    }
};

struct CModeViewBriskHoldingRec : HoldingRec {
    explicit CModeViewBriskHoldingRec(const COrder& order)
        : HoldingRec(order)
    {
        auto& group = order.holding.overseas;
        AddProduct();
        // These cells land in columns 1 to 3, the values of BriskItem, by which MakeOffer tells
        // them apart.
        for (double shares : { group.prev, group.buyFilled, GetAvailable(group) })
            AddNumber(shares, -1, true);
    }
};

// Tests the balances as GetTT3 gives them. A holding whose earlier and present balances both come
// out as zero is left out, even if it was traded during the day.
bool HasLots(const COrder& order)
{
    return std::ranges::any_of(std::array { order.holding.depository, order.holding.margin, order.holding.shortSale },
        [&](auto& group) { return Format::GetTT3(order, group.prev) != 0 || Format::GetTT3(order, group.today) != 0; });
}

// ---- Orders -------------------------------------------------------------------------------------------------------

struct Offer {
    GX_BS side = GX_BS_NONE;
    double quantity = 0;
    GX_OT orderType = GX_OT_CASH;
    bool takesPrice = true;
};

// The item is a column of the Lots list. A quantity may come out negative when more is ordered
// than is there; PrepareQuickOrder raises it to zero.
Offer OfferLots(const COrder& order, int item)
{
    auto& [held, margin, shortSale, odd, overseas] = order.holding;
    auto offer = [](GX_BS side, int shares, GX_OT type = GX_OT_CASH, bool takesPrice = true) {
        return Offer { side, double(shares), type, takesPrice };
    };
    switch (item) {
    case Depository + int(Previous):
        return offer(GX_BS_SELL, held.prev - held.sellOrdered);
    case Depository + int(BuyFilled):
        // Ordered sales use up the earlier balance first, and only their excess cuts into the
        // day's purchases: with 2000 from before, 3000 ordered for sale and 2000 bought, min(2000,
        // 1000) gives 1000.
        return offer(GX_BS_SELL, std::min(held.buyFilled, held.prev - held.sellOrdered + held.buyFilled));
    case Depository + int(SellFilled):
        // The difference is taken between the figures of GetTT3 and then turned back into shares:
        // 3 and 1 with a unit of 1000 give 2000.
        return offer(GX_BS_BUY,
            (Format::GetTT3(order, held.sellFilled) - Format::GetTT3(order, held.buyOrdered)) * order.GetVolUnit());
    case Margin + int(Previous):
        return offer(GX_BS_SELL, margin.prev - margin.sellOrdered, GX_OT_MARGIN);
    case Margin + int(BuyFilled):
        // A margin purchase of the day is closed by a short sale, so the opposite type is used and
        // short sales already ordered are deducted. ShortSale + SellFilled mirrors this.
        return offer(GX_BS_SELL, margin.buyFilled - shortSale.sellOrdered, GX_OT_SHORT, false);
    case ShortSale + int(Previous):
        return offer(GX_BS_BUY, shortSale.prev - shortSale.buyOrdered, GX_OT_SHORT);
    case ShortSale + int(SellFilled):
        return offer(GX_BS_BUY, shortSale.sellFilled - margin.buyOrdered, GX_OT_MARGIN, false);
    default:
        return {};
    }
}

// Today's balance, without what is offered for sale already.
template <class Number> double GetUnsold(const HoldingFigures<Number>& group)
{
    // Only the unfilled part of the sales is deducted: with 500 today, 300 ordered and 100 filled,
    // 300 remain. The bound at zero keeps fills that exceed the orders from raising the balance.
    return group.today - std::max<Number>(0, group.sellOrdered - group.sellFilled);
}

Offer OfferEmerging(COrder& order)
{
    // The service splits each figure for itself: the fills of a sale in lots may count as odd shares.
    auto &whole = order.holding.depository, &odd = order.holding.odd;
    // Adding up comes before GetUnsold for that reason. With 2000 ordered and 1000 filled in lots,
    // and the other 1000 filled as odd shares, nothing is pending; taken separately, the lots
    // would still seem to have 1000 pending.
    int shares = GetUnsold<int>({ .today = whole.today + odd.today,
        .sellOrdered = whole.sellOrdered + odd.sellOrdered,
        .sellFilled = whole.sellFilled + odd.sellFilled });
    int unit = COrderUtil::GetVolUnit(GX_DEAL_STOCK, GX_TT_BOARD, order.symbol);
    // Less than one unit is offered entire as odd shares, more is rounded down to full units: with
    // a unit of 1000, 700 stays 700 and 2500 becomes 2000.
    order.oddFlag = shares < unit;
    return { GX_BS_SELL, double(order.oddFlag ? shares : shares - shares % unit) };
}

// May also change the order itself, its trade type or odd flag. The item matters only to Lots and
// Brisk.
Offer MakeOffer(HoldingStyle style, COrder& order, int item)
{
    auto& abroad = order.holding.overseas;
    switch (style) {
    case HoldingStyle::Lots:
        return OfferLots(order, item);
    case HoldingStyle::OddShares:
        order.tradeType = GX_TT_ODD;
        return { GX_BS_SELL, GetUnsold(order.holding.odd) };
    case HoldingStyle::Emerging:
        return OfferEmerging(order);
    case HoldingStyle::Overseas:
        return { GX_BS_SELL, GetUnsold(abroad) };
    default:
        bool isBrisk = style == HoldingStyle::Brisk;
        return { GX_BS_SELL,
            isBrisk && item == BriskPrevious     ? abroad.prev
                : isBrisk && item == BriskBought ? abroad.buyFilled
                                                 : GetAvailable(abroad) };
    }
}

}

void SetUpHoldingColumns(CQotReportCtrl& grid, HoldingStyle style)
{
    auto table = GetColumns(style);
    if (style == HoldingStyle::Lots)
        GroupLotsColumns(grid, table);
    else
        grid.SetReportHeader(new CCustomReportHeader(&grid));
    CCustomReportHeader::InitHeader(&grid, table);
}

// Goes by the columns that the grid has now, so SetUpHoldingColumns must have run.
void ShowHoldingColumns(CQotReportCtrl& grid, HoldingStyle style, bool showsAll)
{
    constexpr int LastOverseasFigure = 8;
    std::vector<int> items;
    for (int item = 0; item < grid.GetColumns()->GetCount(); ++item) {
        // Item 0 needs its own test, since -1 % 6 is -1 and matches neither figure. For Lots,
        // items 0, 1, 6, 7, 12, 13 and 18 pass.
        bool isBalance = item == 0 || (item - 1) % FigureCount == Previous || (item - 1) % FigureCount == Today;
        // In brief, Overseas loses the market, the currency and the settlement; the styles not
        // named here keep all their columns.
        bool isBrief = style == HoldingStyle::Lots || style == HoldingStyle::Emerging
            ? isBalance
            : style != HoldingStyle::Overseas || (item > 0 && item <= LastOverseasFigure);
        if (showsAll || isBrief)
            items.push_back(item);
    }
    CCustomReportHeader::ShowColumns(&grid, items);
    grid.AdjustColWidth();
}

std::unique_ptr<CLinkedTradeRec> MakeHoldingRow(HoldingStyle style, const COrder& holding, const AccInfo& account)
{
    auto& abroad = holding.holding.overseas;
    bool isEmerging = holding.tradeType == GX_TT_EMERGING;
    // One positive figure of the six is enough, so an order without any balance also earns a row.
    bool hasOddShares = std::ranges::max(InColumnOrder(holding.holding.odd)) > 0;
    bool isHeldAbroad = abroad.prev > 0 || abroad.buyFilled > 0 || GetAvailable(abroad) > 0;
    if (style == HoldingStyle::Lots && !isEmerging && HasLots(holding))
        return std::make_unique<CModeViewStockHoldingTT3Rec>(holding, account);
    if (style == HoldingStyle::OddShares && !isEmerging && hasOddShares)
        return std::make_unique<CModeViewStockHoldingTT1Rec>(holding);
    if (style == HoldingStyle::Emerging && isEmerging)
        return std::make_unique<CModeViewStockHoldingTT9Rec>(holding);
    // Overseas lists each holding it is given, even one with nothing but zeros.
    if (style == HoldingStyle::Overseas || (style == HoldingStyle::OverseasAvailable && isHeldAbroad))
        return std::make_unique<CModeViewHKStockHoldingRec>(holding);
    if (style == HoldingStyle::Brisk && isHeldAbroad)
        return std::make_unique<CModeViewBriskHoldingRec>(holding);
    return nullptr;
}

COrder PrepareQuickOrder(HoldingStyle style, const COrder& holding, int item, CStockKey* quote)
{
    auto order = holding;
    // Must precede the price, because it may change the trade type that GetFitPrice is given.
    auto offer = MakeOffer(style, order, item);
    order.side = offer.side;
    order.orderType = offer.orderType;
    order.SetQty(std::max(offer.quantity, 0.0));
    // Stays zero for the two offers that close a day's margin or short trade, even with a quote.
    order.price = quote && offer.takesPrice ? COrderUtil::GetFitPrice(quote, offer.side, order.tradeType) : 0;
    return order;
}
