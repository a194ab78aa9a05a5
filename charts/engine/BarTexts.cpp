/*
 * Turns the bars of a loaded series into text: seven named figures for a list, one line for a tip,
 * and the unit that a symbol's prices are in. Each call asks the series afresh for its key,
 * frequency and volume unit. The key is used unchecked, so a series must be loaded before its bars
 * are put in words, and it must outlive this object.
 */
#include "charts/engine/BarTexts.h"

#include "charts/engine/Axes.h"
#include "charts/engine/Periods.h"
#include "libs/market/SymbolTypes.h"
#include "libs/quotes/StockKey.h"
#include "libs/text/Texts.h"
#include "util/ColorSet.h"
#include "util/NumberTexts.h"

using enum market::SymbolType;

namespace {

enum : UINT {
    TextChange = 41064,
    TextBarTip = 43754,
};

const char* MarkOf(double change)
{
    return change > 0 ? "U" : change < 0 ? "D" : "N";
}

}

CString GetPriceUnitText(const CStockKey& key)
{
    int type = key.GetSymbolType();
    if (market::IsTypeAmong(type, TypeStock, TypeEmergingStock))
        return GetString(texts::Dollars);
    bool isInPoints = market::IsExchangeIndex(type)
        || market::IsTypeAmong(type, TypeFutures, TypeForeignIndexFutures, TypeForeignIndexSpot);
    return isInPoints ? GetString(texts::Points) : CString();
}

CString BarTexts::FormatVolume(double volume) const
{
    CString text, unit;
    // The number and its unit come from two calls, and the second wants the volume with the unit
    // already multiplied in: at a volume unit of 1000, a volume of 5 asks for the unit text of
    // 5000.
    FormatUnitVolumeText(m_series.GetKey(), volume, volume, m_series.GetVolumeUnit(), text);
    GetAmountUnitText(m_series.GetKey(), volume * m_series.GetVolumeUnit(), unit);
    return text + unit;
}

std::vector<CInspectItem> BarTexts::GetItems(const TABar& bar, int reference, const CColorSet& colors) const
{
    auto& symbol = *m_series.GetKey();
    bool hasReference = reference > 0;
    reference = hasReference ? reference : bar.open;
    auto plain = colors.GetColor(ColorPlain);
    auto colorOf = [&](int price) {
        return price == reference ? plain : colors.GetColor(price > reference ? ColorUp : ColorDown);
    };
    auto itemOf = [&](UINT name, int price) {
        return CInspectItem { GetString(name), FormatPrice(symbol, price), colorOf(price) };
    };
    // Stays like this without a reference, as there is nothing to count a change from.
    CInspectItem change { GetString(TextChange), GetString(texts::NoFigure), plain };
    if (hasReference) {
        // The figure has no sign; color and mark tell the direction. A close of 4950 against a
        // reference of 5000 shows 50 with the mark D.
        change.value = FormatPrice(std::abs(bar.close - reference), { 1, symbol.GetDecimalPt() });
        change.color = colorOf(bar.close);
        change.mark = MarkOf(bar.close - reference);
    }
    return { { GetString(texts::Time), FormatBarDate(m_series.GetFrequency(), bar.date, bar.time), plain },
        itemOf(texts::Open, bar.open), itemOf(texts::High, bar.high), itemOf(texts::Low, bar.low),
        itemOf(texts::Close, bar.close), change, { GetString(texts::Volume), FormatVolume(bar.volume), plain } };
}

CString BarTexts::GetTip(const TABar& bar) const
{
    CString name;
    m_series.GetKey()->GetName(name);
    auto price = [this](int value) { return FormatPrice(*m_series.GetKey(), value); };
    return FormatText(GetString(TextBarTip), name, FormatBarDate(m_series.GetFrequency(), bar.date, bar.time),
        price(bar.open), price(bar.high), price(bar.low), price(bar.close), FormatVolume(bar.volume));
}
