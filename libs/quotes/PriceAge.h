#pragma once

#include "platform/base/types.h"

class CStockKey;

// Whether the line to the quote service stands. While it is lost, prices stay as they were: they must not look live,
// and none of them goes into an order. UI thread.
bool AreQuotesLive();
void SetQuotesLive(bool areLive);
constexpr UINT OldPricesText = 60535; // why there was no order
COLORREF FadeIfOld(COLORREF color, COLORREF background); // the color itself while they are live

// Why the price isn't that of now: "e" shown after the day, "d" delayed, "c" after the close, "!" suspended, "?"
// the line is lost. Else empty.
const char* GetPriceAgeMark(CStockKey& key);
// Whether an order may be filled with its price. Without a right to that of now, which may be far off, the user enters
// it himself.
bool FillsOrders(CStockKey* key);
constexpr UINT DelayedQuotesText = 64634; // by how many minutes
CString DescribeLateRights(CStockKey& key); // what its exchange shows this user only later; empty: nothing
