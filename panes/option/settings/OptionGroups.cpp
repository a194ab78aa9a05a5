/*
 * Moves the option settings between the settings object and the controls of the dialog pages. In
 * each group Show fills the controls and Write stores them; OnControl, where a group has it, keeps
 * dependent controls in step in between. The product group fills three boxes from the catalog,
 * each depending on the one before. The look group works from tables that tie radio buttons to
 * values, and the column group translates between field numbers and places in a list.
 */
#include "panes/option/settings/OptionGroups.h"

#include "libs/market/Fields.h"
#include "libs/symbols/Title.h"
#include "libs/text/Texts.h"
#include "panes/option/OptionModeData.h"
#include "shell/AppValues.h"

using namespace market;

namespace {

// The order here is the order in which the columns are offered.
constexpr UINT OfferedFields[]
    = { FieldBid, FieldAsk, FieldPrice, FieldChange, FieldChangeRatio, FieldLastVolume, FieldVolume, FieldBestBidVolume,
          FieldBestAskVolume, FieldHigh, FieldLow, FieldOpen, FieldReference, FieldAverage, FieldInnerOuterRatio,
          FieldOpenInterest, FieldOpenInterestChange, FieldSettlement, FieldIntrinsicValue, FieldTimeValue,
          FieldVolatility, FieldExerciseProbability, FieldTheoryPrice, FieldDelta, FieldGamma, FieldTheta, FieldVega,
          FieldRho, FieldImpliedVolatility, FieldAskVolatility, FieldTheoryDifference, FieldImpliedExerciseProbability,
          FieldPutCallVolume, FieldPutCallOpenInterest, FieldOutstandingShare, FieldIssuedVolume };

constexpr CSecondsGroup::Ids RotationIds { .check = 1202, .seconds = 1121 };
constexpr int DetailBox = 1198, ArbitrageBox = 1199;
constexpr int SpreadsButton = 1187;

// One setting shown as a set of radio buttons: the first button stands for 1, the second for 2 and
// so on, so their order in `buttons` must not change.
struct Choice {
    int (*get)(const COptionModeData& settings);
    void (*set)(COptionModeData& settings, int value);
    std::vector<int> buttons; // of the values from 1 on
};

const Choice& LayoutChoice()
{
    // SpreadsButton comes fourth and so stands for the value 4.
    static const Choice choice { [](auto& settings) { return settings.ShowType; },
        [](auto& settings, int value) { settings.ShowType = value; }, { 1180, 1181, 1182, SpreadsButton } };
    return choice;
}

// Those that spreads do without.
const std::vector<Choice>& OrderChoices()
{
    static const std::vector<Choice> choices {
        { [](auto& settings) { return settings.GetType(); }, [](auto& settings, int value) { settings.SetType(value); },
            { 1178, 1179 } },
        { [](auto& settings) { return settings.PriceSortType; },
            [](auto& settings, int value) { settings.PriceSortType = value; }, { 1183, 1184 } },
        { [](auto& settings) { return settings.FieldType; },
            [](auto& settings, int value) { settings.FieldType = value; }, { 1185, 1186 } },
    };
    return choices;
}

COptionModeData& AsOption(CModeData& settings)
{
    // A cast to a reference throws when the settings are of another pane's type, so there is no
    // null to test for.
    return dynamic_cast<COptionModeData&>(settings);
}

}

// ---- The product

void COptionProductGroup::Exchange(CDataExchange* exchange)
{
    DDX_Control(exchange, m_ids.market, m_market);
    DDX_Control(exchange, m_ids.group, m_group);
    DDX_Control(exchange, m_ids.item, m_item);
}

void COptionProductGroup::Show(CModeData& settings)
{
    CString product;
    settings.GetActiveSymbol(product);
    // A product that the catalog does not know gives an empty place, and the boxes then fall back
    // to their first entries.
    m_stored = FindCatalogPlace(product).value_or(CatalogPlace());
    m_isChosen = AsOption(settings).GetSymbolGroupInfo().IsEmpty(); // a new pane has what is shown
    FillMarkets(m_stored);
}

// Fills the market box and, through FillGroups and FillItems, the two below it. Each level selects
// the entry of `shown` if it is there and its first one otherwise. The index in the box is used as
// the index in m_markets, so the box must keep the order of adding.
void COptionProductGroup::FillMarkets(const CatalogPlace& shown)
{
    m_markets = GetCatalogMarkets();
    m_market.ResetContent();
    for (auto& market : m_markets)
        m_market.AddString(market.text);
    auto found = std::ranges::find(m_markets, shown.market, &CatalogEntry::key);
    m_market.SetCurSel(found == m_markets.end() ? 0 : static_cast<int>(found - m_markets.begin()));
    FillGroups(shown);
}

void COptionProductGroup::FillGroups(const CatalogPlace& shown)
{
    m_group.ResetContent();
    if (auto market = m_market.GetCurSel(); market != CB_ERR) {
        for (auto& group : GetCatalogGroups(m_markets[market].key))
            m_group.AddString(group);
    }
    // No match gives -1, which becomes the first group. In an empty box nothing gets selected, and
    // FillItems then leaves the items empty too.
    m_group.SetCurSel(std::max(m_group.FindStringExact(-1, shown.group), 0));
    FillItems(shown);
}

void COptionProductGroup::FillItems(const CatalogPlace& shown)
{
    // m_items and the box are emptied and filled together, since Write uses the selected index to
    // find the key in m_items.
    m_items.clear();
    m_item.ResetContent();
    if (m_market.GetCurSel() != CB_ERR && m_group.GetCurSel() != CB_ERR) {
        CString group;
        m_group.GetLBText(m_group.GetCurSel(), group);
        m_items = GetCatalogItems(m_markets[m_market.GetCurSel()].key, group);
    }
    for (auto& item : m_items)
        m_item.AddString(item.text);
    auto found = std::ranges::find(m_items, shown.item, &CatalogEntry::key);
    m_item.SetCurSel(found == m_items.end() ? 0 : static_cast<int>(found - m_items.begin()));
}

void COptionProductGroup::OnControl(int id, int notification)
{
    if (notification != CBN_SELCHANGE)
        return;
    // Once set, this stays set until the next Show, even if the user goes back to the first
    // product.
    m_isChosen |= id == m_ids.market || id == m_ids.group || id == m_ids.item;
    if (id == m_ids.market)
        FillGroups(m_stored);
    else if (id == m_ids.group)
        FillItems(m_stored);
}

void COptionProductGroup::Write(CModeData& settings)
{
    auto item = m_item.GetCurSel();
    // A selected item implies a selected market and group, because FillItems adds none without
    // them; the indexes below rely on that. An untouched choice leaves the settings alone.
    if (item == CB_ERR || !m_isChosen)
        return;
    CatalogPlace place { m_markets[m_market.GetCurSel()].key, {}, m_items[item].key };
    m_group.GetLBText(m_group.GetCurSel(), place.group);
    // The place is stored only when the symbol was accepted, so that the two do not drift apart.
    if (settings.SetActiveSymbol(place.item, TRUE, FALSE))
        AsOption(settings).SetSymbolGroupInfo(place.Format());
}

// ---- Looks

COptionLookGroup::COptionLookGroup(CModePropertyPage& page, CFontGroup::Ids fontIds)
    : CControlGroup(page)
    , m_font(page, fontIds)
    , m_rotation(page, RotationIds)
{
}

void COptionLookGroup::Show(CModeData& settings)
{
    auto& option = AsOption(settings);
    auto show = [&](const Choice& choice) {
        // Checks the button whose number equals the setting and clears the others; a value of 0
        // leaves them all clear.
        for (int value = 1; auto button : choice.buttons)
            Check(button, choice.get(option) == value++);
    };
    show(LayoutChoice());
    std::ranges::for_each(OrderChoices(), show);
    Check(DetailBox, option.ShowQuote);
    Check(ArbitrageBox, option.ShowArbitrage);
    m_rotation.SetOn(option.GetCycleMode());
    m_rotation.SetValue(option.GetCycleSec());
    EnableChoices();
}

void COptionLookGroup::Write(CModeData& settings)
{
    auto& option = AsOption(settings);
    auto write = [&](const Choice& choice) {
        // If no button of the set is checked, the setting keeps its value.
        for (int value = 1; auto button : choice.buttons) {
            if (IsChecked(button))
                choice.set(option, value);
            ++value;
        }
    };
    write(LayoutChoice());
    std::ranges::for_each(OrderChoices(), write);
    option.ShowQuote = IsChecked(DetailBox);
    option.ShowArbitrage = IsChecked(ArbitrageBox);
    option.SetCycleMode(m_rotation.IsOn());
    // The seconds are left as they were while rotation is off, so they are there when it is turned
    // on again.
    if (m_rotation.IsOn())
        option.SetCycleSec(m_rotation.GetValue());
}

void COptionLookGroup::OnControl(int id, int notification)
{
    // Only the layout decides what is enabled, so clicks on other controls are passed over.
    if (notification == BN_CLICKED && std::ranges::count(LayoutChoice().buttons, id) > 0)
        EnableChoices();
}

void COptionLookGroup::EnableChoices()
{
    // Disabling does not clear a button, so Write still stores the choices made there, and they
    // show again under another layout.
    auto hasSpreads = IsChecked(SpreadsButton);
    for (auto& choice : OrderChoices()) {
        for (auto button : choice.buttons)
            Enable(button, !hasSpreads);
    }
    Enable(DetailBox, !hasSpreads);
    // Arbitrage can be chosen only with the first layout, the one stored as 1.
    Enable(ArbitrageBox, IsChecked(LayoutChoice().buttons.front()));
}

// ---- Columns

COptionFieldsGroup::COptionFieldsGroup(CModePropertyPage& page)
    : CChosenListGroup(
          page, { .offered = 1225, .chosen = 1226, .add = 1101, .remove = 1102, .up = 1103, .down = 1104 }, false)
{
}

bool COptionFieldsGroup::CheckChoices()
{
    // Before Show has filled m_fields there is nothing to check; after that, an empty selection is
    // refused.
    return m_fields.empty() || !GetChoices().empty() || Refuse(texts::NoColumnChosen);
}

void COptionFieldsGroup::Show(CModeData& settings)
{
    m_fields.clear();
    std::vector<CString> names;
    for (auto field : OfferedFields) {
        char name[CQOTitleMgr::FieldNameSize] = {};
        // A field without a name is left out of both lists, so that an index means the same field
        // in m_fields and in `names`.
        if (!CQOTitleMgr::GetFieldName(static_cast<int>(field), name))
            continue;
        m_fields.push_back(field);
        names.emplace_back(name);
    }
    // This Choice belongs to the group's class and hides the one at the top of the file; it holds
    // an index into m_fields.
    std::vector<Choice> choices;
    for (auto field : AsOption(settings).GetTitleIDs()) {
        // Stored columns that are not offered are dropped from the list, the rest keep their
        // order.
        if (auto found = std::ranges::find(m_fields, field); found != m_fields.end())
            choices.push_back({ static_cast<std::size_t>(found - m_fields.begin()), true });
    }
    SetItems(std::move(names), choices);
}

void COptionFieldsGroup::Write(CModeData& settings)
{
    std::vector<UINT> fields;
    for (auto choice : GetChoices())
        fields.push_back(m_fields[choice.item]);
    auto& option = AsOption(settings);
    // The comparison includes the order, so moving a column counts as a change. With the same
    // columns the widths the user has set remain.
    if (fields.empty() || fields == option.GetTitleIDs())
        return;
    option.SetTitleIDs(fields);
    option.SetCallGridColWidths({}); // they were those of other columns
    option.SetPutGridColWidths({});
}
