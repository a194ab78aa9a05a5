/*
 * Reads the color styles from an XML resource and picks colors for symbols, price changes and
 * field values. LoadColorSets parses the styles once and shares them between all sets; ApplyStyle
 * copies one into m_current, passes its colors through FadeIfOld and takes in the user's two lists
 * of rules. The functions outside the class weigh such a rule, found by RuleAt, against the colors
 * of the set. Those that return a color give 0, black, for a null set.
 */
#include "util/ColorSet.h"

#include "libs/files/AttrSet.h"
#include "libs/market/DataSets.h"
#include "libs/market/Fields.h"
#include "libs/quotes/FieldTraits.h"
#include "libs/quotes/PriceAge.h"
#include "libs/quotes/StockKey.h"
#include "platform/res/module.h"
#include "platform/xml/dom.h"
#include "util/Services.h"
#include "util/SysParam.h"
#include "util/Values.h"

using enum market::Field;

namespace {

constexpr UINT ColorSetsId = 141;
constexpr int BlackStyle = 0, WhiteStyle = 2, ProjectorStyle = 3;

// Reads "r,g,b" and ignores further numbers; a text with fewer than three gives 0, black.
COLORREF ParseColor(const CString& text)
{
    std::vector<int> parts;
    return attr_text::Read(text, parts) && parts.size() >= 3 ? RGB(parts[0], parts[1], parts[2]) : 0;
}

const XmlDocument& ColorDocument()
{
    // Parsed on the first call and then kept, as both the styles and LoadSelectSymbolColorList
    // read from it.
    static const XmlDocument document = [] {
        XmlDocument loaded;
        loaded.LoadText(FindResourceText(ResourceKind::Xml, ColorSetsId));
        return loaded;
    }();
    return document;
}

}

bool CColorSet::LoadColorSets()
{
    // One parsed copy for all frames.
    static const auto styles = [] {
        auto loaded = std::make_shared<std::vector<Style>>();
        for (auto& node : ColorDocument().SelectNodes("/Result/Colorset")) {
            auto& style = loaded->emplace_back();
            style.name = node.GetAttribute("Name");
            style.shortName = node.GetAttribute("ShortName");
            std::vector<bool> isKnown(ColorCount);
            for (auto& color : node.GetChildren("Color")) {
                auto id = color.GetAttributeInt("ID", -1);
                // A missing ID counts as -1 and is skipped like any id that would fall outside the
                // array.
                if (id < 0 || id >= ColorCount)
                    continue;
                if (id == ColorHtmlStyle)
                    style.html = color.GetText();
                style.colors[id] = ParseColor(color.GetAttribute("Value"));
                isKnown[id] = true;
            }
            // Ids that the resource leaves out take the style's plain color. This has to wait
            // until all nodes are read, for ColorPlain may come after others.
            for (std::size_t id = 0; id < ColorCount; ++id) {
                if (!isKnown[id])
                    style.colors[id] = style.colors[ColorPlain];
            }
        }
        return std::shared_ptr<const std::vector<Style>>(loaded);
    }();
    m_styles = styles;
    // The styles are kept even when their number is wrong, which is why ApplyStyle and
    // GetStyleColor check an index against the vector's size.
    return m_styles->size() == ColorStyleCount;
}

void CColorSet::ApplyStyle(int style)
{
    if (!m_styles || m_styles->empty())
        return;
    m_style = m_loadedStyle = style >= 0 && style < std::ssize(*m_styles) ? style : 0;
    m_current = (*m_styles)[m_loadedStyle].colors;
    // The background is copied before the loop, since ColorPaneBack is itself one of the colors
    // that the loop replaces.
    for (auto background = m_current[ColorPaneBack]; auto& color : m_current)
        color = FadeIfOld(color, background);
    // Without the parameters, the user's lists stay as they were.
    if (auto* parameters = Services().GetSysParam()) {
        ReloadList1(parameters->SymbolColor);
        ReloadList2(parameters->FieldColor);
    }
}

COLORREF CColorSet::GetStyleColor(int id, int style) const
{
    // The current style comes from m_current, already passed through FadeIfOld; a style given by
    // number comes as the resource has it.
    if (style == -1)
        return GetColor(id);
    if (!m_styles || style < 0 || style >= std::ssize(*m_styles) || id < 0 || id >= ColorCount)
        return 0;
    return (*m_styles)[style].colors[id];
}

int CColorSet::GetStyleColumn() const
{
    // The report look wins over the loaded style: report style 0 gives column 0, any other gives
    // 2.
    if (m_isReport)
        return m_reportStyle == 0 ? BlackStyle : WhiteStyle;
    return m_loadedStyle;
}

COLORREF CColorSet::GetLevelColor(int level) const
{
    constexpr int LastLevel = 24, FirstOfLow = 79, FirstOfHigh = 124;
    if (level < 0 || level > LastLevel)
        level = LastLevel;
    // The levels lie in two ranges of ids: level 9 is 79 + 9 = 88, level 10 is 124 + 10 = 134. A
    // level out of range takes the color of level 24, id 148.
    return GetColor(level < 10 ? FirstOfLow + level : FirstOfHigh + level);
}

COLORREF CColorSet::GetSymbolPlainColor(const CString& symbol) const
{
    constexpr int PlainSymbolColor = 24;
    CString text;
    // Only whether the symbol has a kind matters here; the text itself isn't used.
    if (CStaticKey().GetFieldString(symbol, FieldSymbolKind, text) <= 0)
        return GetColor(PlainSymbolColor);
    switch (GetStyleColumn()) {
    case BlackStyle:
        return RGB(255, 255, 255);
    case ProjectorStyle:
        return RGB(255, 244, 95);
    default:
        return RGB(0, 0, 0);
    }
}

int CColorSet::GetStyleBitmapId() const
{
    constexpr int FirstHand = 992;
    // Styles 0 and 1 give 992 and 993; the others, and -1 before any is loaded, share 994.
    return FirstHand + (m_loadedStyle == 0 || m_loadedStyle == 1 ? m_loadedStyle : 2);
}

int CColorSet::GetStyleIconBase() const
{
    constexpr int Bases[] = { 1401, 1451, 1501 };
    return Bases[m_loadedStyle == 0 || m_loadedStyle == 1 ? m_loadedStyle : 2];
}

CString CColorSet::GetStyleName() const
{
    // Only ApplyStyle sets m_loadedStyle, and only to an index it has checked, so anything but -1
    // can be used directly.
    return m_loadedStyle < 0 ? CString() : (*m_styles)[m_loadedStyle].name;
}
CString CColorSet::GetHtmlStyle() const
{
    return m_loadedStyle < 0 ? CString() : (*m_styles)[m_loadedStyle].html;
}

void CColorSet::ReloadList1(const CString& symbolColors)
{
    std::vector<int> list;
    // 12 numbers make two rows, while 13 leave the old list standing. Zero is a multiple of six
    // too, so an empty list that Read accepts drops the user's rules.
    if (attr_text::Read(symbolColors, list) && list.size() % ColorStyleCount == 0)
        m_symbolColors = std::move(list);
}

void CColorSet::ReloadList2(const CString& fieldColors)
{
    std::vector<int> list;
    if (attr_text::Read(fieldColors, list) && list.size() % ColorStyleCount == 0)
        m_fieldColors = std::move(list);
}

int CColorSet::RuleAt(const std::vector<int>& list, int row, int style) const
{
    auto column = style >= 0 && style < ColorStyleCount ? style : std::max(GetStyleColumn(), 0);
    // The rows lie one after another: row 2 in column 1 is entry 2 * 6 + 1 = 13. A row beyond the
    // list has the default rule, so a list may be shorter than the fields or kinds it serves.
    auto place = row * ColorStyleCount + column;
    return row >= 0 && place < std::ssize(list) ? list[place] : ColorRuleDefault;
}

COLORREF GetSymbolColorOfStyle(const CString& symbol, const CColorSet* set, int style)
{
    if (!set)
        return 0;
    CStockAttr attributes(symbol);
    auto* kinds = CStockKey::GetInfoArray(market::InfoSymbolKinds);
    // The position of the symbol's type in this array is also its row in the user's list, so the
    // two must keep the same order.
    for (int row = 0; kinds && row < kinds->GetSize(); ++row) {
        auto& kind = *kinds->GetAt(row);
        if (kind.GetSize() < 2 || std::atoi(kind[0]) != attributes.GetSymbolType())
            continue;
        if (auto rule = set->GetSymbolRule(row, style); rule != ColorRuleDefault)
            return FadeIfOld(static_cast<COLORREF>(rule), set->GetColor(ColorPaneBack));
        // The first entry of the type decides, even if it has no rule.
        break;
    }
    return set->GetStyleColor(ColorSymbolDefault, style);
}

COLORREF GetSymbolColor(const CString& symbol, const CColorSet* set)
{
    return GetSymbolColorOfStyle(symbol, set, -1);
}

int GetFieldColorRule(int field, const CColorSet* set)
{
    return set ? set->GetFieldRule(field) : ColorRuleDefault;
}

COLORREF GetChangeColor(CStockKey* key, const CColorSet* set)
{
    if (!set)
        return 0;
    if (!key)
        return set->GetColor(ColorPlain);
    auto change = key->GetField(IsShowingSimQuote(key) ? FieldTrialChange : FieldChange);
    if (change == INT_MIN || change == 0)
        return set->GetColor(ColorPlain);
    // The swap is read from FieldChangeRatio even when GetFieldValueColor came here for
    // FieldChange.
    auto isSwapped = GetFieldColorRule(FieldChangeRatio, set) == ColorRuleCompareSwapped;
    // The != acts as an exclusive or: a change of 5 takes ColorUp, or ColorDown when swapped.
    return set->GetColor((change > 0) != isSwapped ? ColorUp : ColorDown);
}

COLORREF GetPriceColor(const CColorSet* set, CStockKey* key, int value, int field, BOOL marksLimits)
{
    if (!set)
        return 0;
    auto reference = key ? key->GetField(FieldReference) : INT_MIN;
    // With nothing to compare, or no difference, the price stays plain.
    if (!key || !key->HasPrice(value) || !key->HasPrice(reference) || value == reference)
        return set->GetColor(ColorPlain);
    auto isSwapped = GetFieldColorRule(field, set) == ColorRuleCompareSwapped;
    auto isUp = (value > reference) != isSwapped;
    // The limit is chosen by where the price really stands, not by isUp. With a reference of 100
    // and an upper limit of 110, a price of 110 takes ColorUpperLimit, or ColorLowerLimit when
    // swapped.
    auto limit = key->GetField(value > reference ? FieldUpLimit : FieldDownLimit);
    if (marksLimits && key->HasPrice(limit) && value == limit)
        return set->GetColor(isUp ? ColorUpperLimit : ColorLowerLimit);
    return set->GetColor(isUp ? ColorUp : ColorDown);
}

COLORREF GetFieldValueColor(const CColorSet* set, CStockKey* key, int field, int value, int* rule)
{
    if (!set)
        return 0;
    auto found = GetFieldColorRule(field, set);
    if (rule)
        *rule = found;
    // A rule from 0 up is a color of the user's own and wins whatever the value is.
    if (found >= 0)
        return FadeIfOld(static_cast<COLORREF>(found), set->GetColor(ColorPaneBack));
    auto& traits = GetFieldTraits(field);
    auto kind = traits.kind;
    // Without a rule, only fields with the trait Compared go on to a comparison; either compare
    // rule sends any field there.
    if (found == ColorRuleDefault && !traits.Is(FieldTraits::Compared))
        return set->GetColor(kind == FieldKind::Volume ? ColorVolume : ColorValue);
    if (field == FieldChange || field == FieldChangeRatio)
        return GetChangeColor(key, set);
    // Changes and percentages are judged by their sign below, other fields against the reference
    // price.
    if (kind != FieldKind::Change && kind != FieldKind::Percent)
        return GetPriceColor(set, key, value, field);
    if (value == 0 || value == INT_MIN)
        return set->GetColor(ColorPlain);
    return set->GetColor((value > 0) != (found == ColorRuleCompareSwapped) ? ColorUp : ColorDown);
}

void LoadSelectSymbolColorList(COLORREF* colors, int count)
{
    for (auto& node : ColorDocument().SelectNodes("/Result/SelectSymbolColor/Color")) {
        // Counted before each write, so at most count entries are filled; if the document has
        // fewer, the rest keep what the caller put there.
        if (count-- <= 0)
            return;
        *colors++ = ParseColor(node.GetAttribute("Value"));
    }
}
