#pragma once

#include "libs/quotes/PriceVolume.h"

class CStockKey;

// What a symbol has traded at each price, today or over ten days, merged down to a number of rows.
class PriceVolumes {
public:
    enum Period { OneDay = 1, TenDays = 2 };
    enum Zoom { AutomaticZoom = 0, FewestRows = 1, MostRows = 6 };
    enum class ZoomStep { Fewer, More, Automatic };

    explicit PriceVolumes(bool isByPrice = true) // else the largest volume first
        : m_isByPrice(isByPrice)
    {
    }

    void Load(CStockKey& key, int period, int zoom); // market::SetPriceVolumes has to be subscribed
    bool TakeNewTrades(CStockKey& key); // true when the rows have changed
    void TakeHistory(CStockKey& key);
    bool ChangeZoom(ZoomStep step); // a level that shows the same rows isn't kept; true when another was tried

    int GetPeriod() const { return m_period; }
    int GetZoom() const { return m_zoom; }
    int GetCount() const { return m_shown.fnGetSize(); }
    const CSession& At(int position) const; // from the top: the highest price, or the largest volume
    int FindPosition(int price) const; // -1: no row covers it
    double GetMaxVolume() const { return m_shown.fnGetMaxVolume(); }

private:
    bool AddNewTrades(CStockKey& key);
    void ReadHistory(CStockKey& key);
    void MergeRows();

    bool m_isByPrice;
    int m_period = OneDay;
    int m_zoom = AutomaticZoom;
    CSessionArray m_today, m_history, m_shown;
    bool m_hasHistoryOfToday = false;
    int m_nextTrade = 0;
};

// Emerging stocks trade parts of lots. At most 0: none.
double GetTradeVolume(CStockKey& key, int set, int index);
// A price of a data item, in the symbol's price units.
int ParsePrice(const CStockKey& key, const char* text);
