/*
 * Builds the grid rows that show realised and unrealised gains on stocks. Each constructor hands
 * its order to the base and then appends cells from left to right, so the sequence of the calls is
 * the sequence of the columns.
 */
#include "unplaced/rows/GainLossRecs.h"

#include "libs/orders/TradeColor.h"

namespace {

// A whole of 0 gives 0 percent instead of a division by zero.
double PercentOf(double part, double whole)
{
    return whole != 0 ? part / whole * 100 : 0;
}

COLORREF ColorOfGain(double gain)
{
    // Zero falls on the green side, with the losses.
    return gain > 0 ? GetColor(QotColorBuy) : RGB(0, 128, 0);
}

}

CViewStockRealizedGLRec::CViewStockRealizedGLRec(const COrder& order, double cost)
    : AccountRec(order)
{
    AddDay(order.orderTime);
    AddProduct();
    AddOrderType();
    AddValue(order.origQty);
    AddValue(order.price, order.priceDecimals);
    for (double money : { order.amount, cost, order.gain })
        AddValue(money, 0);
    AddValue(PercentOf(order.gain, cost), 2);
}

CViewStockRealizedGLSummaryRec::CViewStockRealizedGLSummaryRec(const COrder& totals)
    : AccountRec(totals)
{
    AddValue(totals.amount, 0);
    AddValue(totals.gain, 0);
    AddValue(PercentOf(totals.gain, totals.amount), 2);
}

UnrealizedGLRec::UnrealizedGLRec(
    CActionTextArgs actions, const COrder& order, double cost, std::initializer_list<Figure> figures)
    : AccountRec(order)
{
    AddProduct();
    AddValue(order.origQty);
    AddValue(order.price, order.priceDecimals);
    AddValue(order.gain)->SetTextColor(ColorOfGain(order.gain));
    AddValue(order.amount);
    AddValue(order.avgPrice, order.priceDecimals);
    for (auto [value, decimals] : figures)
        AddValue(value, decimals);
    auto* rate = AddItem(new CReportRecordItemNumber(PercentOf(order.gain, cost), cost != 0 ? 1 : 0, "", "%"));
    // The caption is read back because rounding can hide a gain: 4 on 10000 is 0.04, shown as
    // 0.0%, so it is coloured as 0.
    if (cost != 0)
        rate->SetTextColor(ColorOfGain(atof(rate->GetCaption()))); // of what is shown
    AddItem(new CQotRecItemButtonText(std::move(actions)));
}
