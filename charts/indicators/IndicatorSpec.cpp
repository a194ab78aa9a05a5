/*
 * Gathers the specs of all indicators into one table on first use and finds them by id.
 */
#include "charts/indicators/Calculation.h"

IndicatorParams IndicatorSpec::GetDefaults() const
{
    IndicatorParams defaults {};
    // Parameters that the spec doesn't define stay 0; it may define four at most, the size of the
    // array.
    std::ranges::transform(parameters, defaults.begin(), &TAParamDef::value);
    return defaults;
}

std::span<const IndicatorSpec> GetIndicatorSpecs()
{
    static const auto specs = [] {
        std::vector<IndicatorSpec> all;
        for (auto make : { MakeSeriesSpecs, MakeOscillatorSpecs, MakeBlockSpecs, MakeVolumeSpecs, MakeOverlaySpecs })
            std::ranges::move(make(), std::back_inserter(all));
        // FindIndicatorSpec searches by halves, so the table must be sorted by id.
        std::ranges::sort(all, {}, &IndicatorSpec::id);
        return all;
    }();
    return specs;
}

const IndicatorSpec* FindIndicatorSpec(int id)
{
    auto specs = GetIndicatorSpecs();
    auto found = std::ranges::lower_bound(specs, id, {}, &IndicatorSpec::id);
    return found != specs.end() && found->id == id ? &*found : nullptr;
}
