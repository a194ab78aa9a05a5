/*
 * Splits the price range of the visible bars into equal buckets, gives the whole volume of a bar
 * to the bucket its close falls in, and draws the buckets as bars along the price axis.
 * DrawVolumeProfile cuts out the visible slice, has CalcVolumeProfile fill the buckets, then
 * colours and labels them.
 */
#include "charts/indicators/VolumeProfile.h"

#include "ui/chart/BarChart.h"

namespace {

constexpr int ColorBucket = 293, ColorBucketEdge = 295, ColorBucketText = 297; // + 1: that of the last price
constexpr int RightMargin = 5;

CString FormatBucket(double volume, double total, int textKind)
{
    if (volume == 0)
        return {};
    auto amount = FormatText("%.0f", volume), share = FormatText("%.2f%%", volume * 100 / total);
    return textKind == 1 ? amount : textKind == 2 ? share : textKind == 3 ? amount + "(" + share + ")" : CString();
}

// Null outside them.
PriceBucket* FindBucket(std::vector<PriceBucket>& buckets, double price)
{
    // Takes the bucket before the first one that starts above the price. With lows of 100, 110 and
    // 120, a price of 110 stops at 120 and so gets the bucket from 110.
    auto above = std::ranges::upper_bound(buckets, price, {}, &PriceBucket::low);
    return above != buckets.begin() && price <= buckets.back().high ? &*(above - 1) : nullptr;
}

}

std::vector<PriceBucket> CalcVolumeProfile(std::span<const TABar> bars, int bucketCount)
{
    ValueRange prices;
    for (auto& bar : bars)
        prices.Include({ double(bar.low), double(bar.high) });
    if (prices.max <= prices.min)
        return {};
    std::vector<PriceBucket> buckets;
    // Neighbours compute their shared edge with the same expression, so no price can fall between
    // them.
    auto border = [&](int index) { return prices.min + (prices.max - prices.min) * index / bucketCount; };
    for (int index = 0; index < bucketCount; ++index)
        buckets.push_back({ border(index), border(index + 1) });
    for (auto& bar : bars) {
        if (auto* bucket = FindBucket(buckets, bar.close))
            bucket->volume += bar.volume;
    }
    return buckets;
}

void DrawVolumeProfile(const Plot& plot, std::span<const TABar> bars, const IndicatorParams& params)
{
    constexpr int MostBuckets = 99;
    auto shown = plot.view.GetShownBars();
    if (shown.IsEmpty() || shown.last >= std::ssize(bars))
        return;
    auto buckets
        = CalcVolumeProfile(bars.subspan(shown.first, shown.last - shown.first + 1), std::min(params[0], MostBuckets));
    if (buckets.empty())
        return;
    double total = 0;
    for (auto& bucket : buckets)
        total += bucket.volume;

    // The keys are pixels upwards, which serves the logarithmic scale too.
    auto key = [&](double price) { return double(-plot.scale.ToY(price)); };
    // The last bar of all may lie outside the view and its close outside the buckets; then this is
    // null and no bucket is marked.
    auto* current = FindBucket(buckets, bars.back().close);
    CBarSeries series;
    // An empty bar fills the space below the lowest bucket, and another that above the highest, so
    // the keys span the plot's height.
    series.AddBar({ double(-plot.area.bottom), key(buckets.front().low) }, 0);
    for (auto& bucket : buckets) {
        int mark = &bucket == current;
        series.AddBar({ key(bucket.low), key(bucket.high) }, bucket.volume, plot.GetColor(ColorBucket + mark),
            plot.GetColor(ColorBucketEdge + mark), FormatBucket(bucket.volume, total, params[1]),
            plot.GetColor(ColorBucketText + mark));
    }
    series.AddBar({ key(buckets.back().high), double(-plot.area.top) }, 0);
    CBarLeftOdr chart({ plot.area.left + 1, plot.area.top, plot.area.right - RightMargin, plot.area.bottom });
    chart.Draw(plot.dc, series, true);
}
