#pragma once

class CStockKey;

// The companion program has live charts of what is only known here by its close.
bool OffersCompanionCharts(CStockKey& key);
