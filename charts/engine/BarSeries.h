#pragma once

#include "charts/engine/TABar.h"
#include "libs/quotes/HistData.h"

#include <optional>
#include <span>
#include <vector>

class CModeData;
class CStockKey;

// The frequency that a chart can show of that symbol: plain bars where there are no restored ones, days where the user
// may not see ticks.
int GetChartFreq(CStockKey* key, int wanted);
int GetChartFreq(CStockKey* key, const CModeData* settings);
int GetDataFreq(CStockKey* key, int frequency); // the number that the data service knows it by
bool IsEndOfDayOnly(CStockKey* key); // it has no ticks or minutes for this user
int UpdateTickOrMinute(CStockKey* key, int frequency); // subscribes to what keeps the newest bar live

// Makes a record whole; missing prices are the last close. None while no price is known at all.
std::optional<TABar> RepairBar(const QOHistData& record, int lastClose);

// The one of another symbol's bars that lies beside that bar; null: none does. Markets open at other times, so that
// bars of 10 minutes and more end at other times, too: then it is the one that ends nearest.
const TABar* FindBarBeside(const TABar& bar, std::span<const TABar> others, int frequency);

// For each of the restored bars, what its prices are of the plain ones. All 1 for plain bars.
std::vector<double> FindRestorations(CStockKey& key, int frequency, std::span<const TABar> bars);

// The newest bars of a symbol, oldest first and with today's among them. Days and longer come whole, shorter ones in
// pages. The key must outlive it, or the next Load or Clear.
class BarSeries {
public:
    struct Change {
        int firstChanged = 0;
        int added = 0;
        bool isWithdrawn = false; // the service has taken back the newest bar: load anew
    };

    BarSeries() = default;
    BarSeries(const BarSeries&) = delete;
    BarSeries& operator=(const BarSeries&) = delete;
    ~BarSeries() { Clear(); }

    bool Load(CStockKey& key, int frequency, int leastCount); // false: there are no bars, yet
    void Clear();
    bool HasOlder() const { return m_hasOlder; }
    bool CanReachBackTo(int date) const; // by LoadOlder, with no more bars than a chart bears
    int LoadOlder(int leastCount); // how many came before the others
    std::optional<Change> Update(); // with the trades since; none when nothing has changed

    CStockKey* GetKey() const { return m_key; }
    int GetFrequency() const { return m_frequency; }
    std::span<const TABar> GetBars() const { return m_bars; }
    int GetCount() const { return static_cast<int>(m_bars.size()); }
    const TABar& operator[](int bar) const { return m_bars[bar]; }
    // What the bar's change is counted from: today the quote's reference, for a dividend is no loss. 0: none.
    int GetReference(int bar) const;
    std::optional<int> Find(int date, int time) const; // the bar of that period
    std::optional<int> PlaceOlder(int date, int time) const; // below 0: where it would lie before the loaded ones
    std::optional<double> GetRestoration(int date) const; // of that bar; none for plain bars
    double GetVolumeUnit() const { return m_volumeUnit; } // times a bar's volume: what users read

private:
    std::vector<QOHistData> Fetch(const QOHistData* from, int count, bool isBackward) const;

    CStockKey* m_key = nullptr;
    int m_frequency = 0;
    int m_dataFrequency = 0;
    double m_volumeUnit = 1;
    bool m_hasOlder = false;
    std::vector<TABar> m_bars;
    mutable std::vector<double> m_restorations; // of the bars when it was first asked; later ones have plain prices
    // The service finds a bar by its record.
    QOHistData m_oldest;
    QOHistData m_newest;
};
