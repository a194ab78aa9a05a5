/*
 * Alerts of several markets are gathered into one flat list of items, and two combo boxes decide
 * which of them are offered. SetAlerts reads the catalogue, fills the boxes and hands texts and
 * choices to the base class, which from then on knows an alert by its index in m_alerts. The base
 * asks back through IsOffered, GetChosenText and GetColor, so markets, alerts and combo boxes have
 * to be ready before SetItems or UpdateOffered runs. The controls must have been attached by
 * Exchange before that.
 */
#include "pages/settings/AlertChoiceGroup.h"

#include "libs/market/Exchanges.h"
#include "libs/symbols/SymbolListMgr.h"
#include "services/StockMgr.h"
#include "shell/AppValues.h"

#include <map>

using enum market::ExchangeId;

namespace {

constexpr int AlertAttributes = 21; // kind of attributes, whatever the groups
constexpr int MoreMarkets = 102;
constexpr const char* MoreMarketsFeature = "@QNV04@";
// Values of the direction field. IsOffered holds back an alert with a higher one.
constexpr int Up = 0, Down = 1, Neither = 2;

// Markets carry no number, only their names.
int GetMarketOfName(const CString& name)
{
    constexpr std::pair<UINT, int> Markets[]
        = { { 47343, ExchangeTaiwan }, { 47344, ExchangeHongKong }, { 47345, ExchangeShanghai } };
    for (auto [text, market] : Markets) {
        // The name just has to contain the text, and the first match decides. A name that matches
        // none gives -1, which GetMarkets also puts into its set.
        if (name.Find(GetString(text)) >= 0)
            return market;
    }
    return -1;
}

CString GetMarketSuffix(int market)
{
    // Shanghai and Shenzhen share one suffix. Other exchanges get an empty one.
    constexpr std::pair<int, UINT> Suffixes[] = { { ExchangeTaiwan, 47340 }, { ExchangeHongKong, 47341 },
        { ExchangeShanghai, 47342 }, { ExchangeShenzhen, 47342 } };
    auto* found = std::ranges::find(Suffixes, market, &std::pair<int, UINT>::first);
    return found == std::end(Suffixes) ? CString() : GetString(found->second);
}

}

void CAlertChoiceGroup::Exchange(CDataExchange* exchange)
{
    // Exchange may run many times, but a control can be attached only once.
    if (!m_market.GetSafeHwnd()) {
        DDX_Control(exchange, m_ids.market, m_market);
        DDX_Control(exchange, m_ids.strategy, m_strategy);
    }
    CChosenListGroup::Exchange(exchange);
}

void CAlertChoiceGroup::OnControl(int id, int notification)
{
    if (id != m_ids.market && id != m_ids.strategy)
        return CChosenListGroup::OnControl(id, notification);
    if (notification != CBN_SELCHANGE)
        return;
    // The strategies must be refilled before the offered list is, since that reads both
    // selections. Selecting a strategy from code sends no CBN_SELCHANGE that would do it later.
    if (id == m_ids.market)
        FillStrategies();
    UpdateOffered();
}

// ---- The catalogue ----------------------------------------------------------------------------------------------

std::set<int> CAlertChoiceGroup::GetMarkets(Catalogue catalogue)
{
    std::set<int> markets;
    GroupInfo info;
    // The service has no count here: the index rises until GetGroupInfo fails. Without a service
    // the set stays empty.
    for (int index = 0; GetSymbolLists() && GetSymbolLists()->GetGroupInfo(catalogue, nullptr, index, &info); ++index)
        markets.insert(GetMarketOfName(info.name));
    return markets;
}

std::vector<CString> CAlertChoiceGroup::ReadCatalogue()
{
    m_markets.clear();
    m_alerts.clear();
    ReadMarkets(m_catalogue);
    if (AppValues().GetFeatures(true).Find(MoreMarketsFeature) >= 0)
        ReadMarkets(MoreMarkets);

    struct Named {
        CString name;
        Alert alert;
    };
    std::map<CString, std::size_t> known;
    std::vector<Named> found;
    for (auto& market : m_markets) {
        // The service is there at this point, because without it ReadMarkets would have left no
        // market to loop over.
        for (auto& record : GetSymbolLists()->GetBaseAttrs(GetMarketOfName(market.name), AlertAttributes)) {
            // An alert can turn up under more than one market. The first record with an id wins,
            // so an id stands for a single item.
            if (known.try_emplace(record.id, found.size()).second)
                found.push_back({ record.name, { record.id, record.exch, record.dir } });
        }
    }
    // Rising alerts come first, then falling ones, then the rest. The stable sort keeps the
    // catalogue's order within a direction.
    std::ranges::stable_sort(found, {}, [](auto& entry) { return entry.alert.direction; });
    std::vector<CString> names;
    for (auto& [name, alert] : found) {
        // Names and alerts grow together, so that one index fits both.
        names.push_back(name);
        m_alerts.push_back(alert);
    }
    return names;
}

void CAlertChoiceGroup::ReadMarkets(int groupKind)
{
    auto* lists = GetSymbolLists();
    GroupInfo info;
    for (int index = 0; lists && lists->GetGroupInfo(groupKind, nullptr, index, &info); ++index) {
        // The market is added before its handle is asked for. One that can't be opened stays in
        // the list without strategies.
        auto& market = m_markets.emplace_back(Market { info.name, {} });
        // The inner loop overwrites info, so the id has to be copied before it starts.
        CString id = info.id;
        void* group = nullptr;
        if (!lists->GetGroupHandle(groupKind, id, &group))
            continue;
        for (int place = 0; lists->GetGroupInfo(groupKind, group, place, &info); ++place) {
            auto& strategy = market.strategies.emplace_back(Strategy { info.name, {} });
            void* members = nullptr;
            RwSymbolInfo alert;
            // Members are found by both ids joined with a comma: market "5" and strategy "12" give
            // "5,12". If that fails, the strategy stays but offers nothing.
            if (!lists->GetGroupHandle(groupKind, id + "," + info.id, &members))
                continue;
            for (int i = 0; i < lists->GetGroupSymbolCount(members); ++i) {
                if (lists->GetGroupSymbolInfo(members, i, &alert))
                    strategy.alerts.insert(alert.id);
            }
        }
    }
}

void CAlertChoiceGroup::FillStrategies()
{
    m_strategy.ResetContent();
    auto market = m_market.GetCurSel();
    if (market == CB_ERR)
        return;
    // The row in the combo box serves as index into the strategies, as it does for the markets. A
    // box that sorts its rows would break this.
    for (auto& strategy : m_markets[market].strategies)
        m_strategy.AddString(strategy.name);
    m_strategy.SetCurSel(0);
}

bool CAlertChoiceGroup::IsOffered(std::size_t item) const
{
    auto market = m_market.GetCurSel(), strategy = m_strategy.GetCurSel();
    // Without a selection in both boxes there is nothing to index, so no alert is offered.
    if (market == CB_ERR || strategy == CB_ERR || m_alerts[item].direction > Neither)
        return false;
    auto& strategies = m_markets[market].strategies;
    return strategies[strategy].alerts.contains(m_alerts[item].id);
}

// ---- The lists --------------------------------------------------------------------------------------------------

CString CAlertChoiceGroup::GetChosenText(std::size_t item) const
{
    // The chosen alerts may come from different markets, so the suffix tells them apart.
    return GetText(item) + GetMarketSuffix(m_alerts[item].market);
}

std::optional<COLORREF> CAlertChoiceGroup::GetColor(std::size_t item) const
{
    constexpr COLORREF UpColor = RGB(255, 0, 0), DownColor = RGB(23, 123, 47);
    auto direction = m_alerts[item].direction;
    return direction == Up ? std::optional(UpColor) : direction == Down ? std::optional(DownColor) : std::nullopt;
}

void CAlertChoiceGroup::SetAlerts(const std::vector<CString>& chosen, const std::vector<CString>& ticked)
{
    // This has to come first: the boxes and the search for the chosen ids below use what it has
    // read.
    auto names = ReadCatalogue();
    m_market.ResetContent();
    for (auto& market : m_markets)
        m_market.AddString(market.name);
    m_market.SetCurSel(0);
    // SetItems ends by filling the offered list, which needs a selected strategy.
    FillStrategies();

    std::vector<Choice> choices;
    for (auto& id : chosen) {
        // Choices keep the order of the given ids. A ticked id that isn't among the chosen ones
        // has no effect.
        if (auto found = std::ranges::find(m_alerts, id, &Alert::id); found != m_alerts.end())
            choices.push_back(
                { static_cast<std::size_t>(found - m_alerts.begin()), std::ranges::find(ticked, id) != ticked.end() });
    }
    SetItems(std::move(names), choices);
}

std::vector<CString> CAlertChoiceGroup::GetIDs(bool onlyTicked) const
{
    std::vector<CString> ids;
    // The ids come in the order of the rows, which is the order the user gave them.
    for (auto choice : GetChoices()) {
        if (choice.isTicked || !onlyTicked)
            ids.push_back(m_alerts[choice.item].id);
    }
    return ids;
}

std::vector<CString> CAlertChoiceGroup::GetChosenIDs() const
{
    return GetIDs(false);
}

std::vector<CString> CAlertChoiceGroup::GetTickedIDs() const
{
    return GetIDs(true);
}
