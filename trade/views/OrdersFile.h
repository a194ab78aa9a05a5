#pragma once

#include "libs/orders/Order.h"

#include <optional>

class CWnd;

// Files of prepared orders. One that the broker may have already stands in none.

struct OrdersFileKind {
    const char* root;
    const char* folder; // of the user's
};
constexpr OrdersFileKind BucketOrders { "QamOrdersFile", "OrderBucket" },
    StrategyOrders { "ZunOrdersFile", "Strategy" };

constexpr UINT OrdersLeftOutText = 45170; // of a file, for their number

CString AskForOrdersFile(CWnd& parent, const OrdersFileKind& kind, bool opens); // empty: none chosen
bool SaveOrdersFile(const CString& path, const OrdersFileKind& kind, const std::vector<COrder>& orders);
// None: it isn't one. An order that can't be read is empty, and no page takes it.
std::optional<std::vector<COrder>> LoadOrdersFile(const CString& path, const OrdersFileKind& kind);
