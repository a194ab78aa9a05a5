#pragma once

#include "ui/intraday/ChartLayers.h"

class COrder;
class TickList;

// ---- The user's price alerts

std::vector<int> LoadAlertPrices(const CStockAttr& symbol); // of those that still wait for their price
void DrawAlertPrices(ChartLayers& layers, const CStockAttr& symbol, std::span<const int> prices);

// ---- His open orders and his fills

// Those of one side at one minute and price.
struct OrderMark {
    struct Line {
        CString text;
        int color = 0;
    };

    int time = 0;
    int price = 0;
    bool isBuy = false;
    std::vector<Line> lines;
};

// Leaves out what is of another trading day, and orders of which nothing is open.
std::vector<OrderMark> GroupOrderMarks(CStockKey& key, std::span<const COrder> orders, std::span<const COrder> fills);
void DrawOrderMarks(
    ChartLayers& layers, const DayPlot& plot, const TickList& ticks, std::span<const OrderMark> marks, CFontRef& font);
