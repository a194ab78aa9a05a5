#include "panes/option/OptionPaneWnd.h"

#include "libs/market/FieldSet.h"
#include "libs/quotes/StockKey.h"
#include "pages/pane/PaneFrame.h"
#include "panes/option/OptionContracts.h"
#include "panes/option/OptionModeData.h"

// Their cells have the number in the text alone.
static constexpr FieldSet NumbersInText { market::FieldIntrinsicValue, market::FieldTimeValue, market::FieldBasis,
    market::FieldSpread, market::FieldMoneyness };

// ---- The product ------------------------------------------------------------------------------------------------

// Contracts, months and strikes may be others than before. What the user has chosen stays where it still exists.
void COptionPaneWnd::ReloadSeries()
{
    auto* settings = GetOptionData();
    if (!settings)
        return;
    CString product;
    settings->GetActiveSymbol(product);
    if (!COptionModeData::IsOptionProduct(product)) {
        auto place = CatalogPlace::Parse(NormalizeGroupInfo(settings->GetSymbolGroupInfo()));
        if (!place)
            place = CatalogPlace::Parse(GetDefaultGroupInfo());
        if (place && settings->SetActiveSymbol(place->item, FALSE))
            product = place->item;
    }
    if (auto place = FindCatalogPlace(product))
        settings->SetSymbolGroupInfo(place->Format());
    m_feed.Suspend();
    m_feed.Open(product);
    m_series.Build(m_feed.ReadContracts());
    FillProducts();
    FillFutures();
    FillGroups();
    BuildPage();
    ShowFirstContracts();
}

bool COptionPaneWnd::SetProduct(const CString& product)
{
    auto* settings = GetOptionData();
    if (!settings || product.CompareNoCase(m_feed.GetProduct()) == 0 || !settings->SetActiveSymbol(product, FALSE))
        return false;
    if (!IsInitialized())
        return true;
    m_sort = {};
    settings->SetSortInfo(m_sort.isCall, m_sort.field, m_sort.state);
    settings->SetActiveItem({});
    settings->SetScrollPosInfo({});
    settings->SetCallProdID({});
    settings->SetPutProdID({});
    ReloadSeries();
    MarkChanged();
    if (GetPaneFrame())
        GetPaneFrame()->UpdateCaption();
    return true;
}

void COptionPaneWnd::FillProducts()
{
    auto place = FindCatalogPlace(m_feed.GetProduct());
    m_products = place ? GetCatalogItems(place->market, place->group) : std::vector<CatalogEntry>();
    std::vector<CString> names;
    for (auto& product : m_products)
        names.push_back(product.text);
    auto selected = std::ranges::find(m_products, m_feed.GetProduct(), &CatalogEntry::key);
    m_productBox.SetItems(
        std::move(names), selected == m_products.end() ? -1 : static_cast<int>(selected - m_products.begin()));
}

void COptionPaneWnd::OnProductSelected()
{
    auto item = m_productBox.GetCurSel();
    SetFocus();
    if (item >= 0 && item < std::ssize(m_products) && SetProduct(CString(m_products[item].key)))
        SetPageRuleSymbol(); // its futures
}

void COptionPaneWnd::FillFutures()
{
    constexpr UINT NearMonthText = 43456;
    auto* settings = GetOptionData();
    m_futures.clear();
    if (settings->ShowArbitrage && settings->ShowType == COptionModeData::LayoutBoth)
        m_futures = m_feed.GetFuturesChoices();
    std::vector<CString> names;
    for (auto& symbol : m_futures) {
        CString name;
        CStockAttr(symbol).GetName(name);
        auto nearMonth = GetString(NearMonthText);
        if (int place = name.Find(nearMonth); place >= 0)
            name.Delete(place, nearMonth.GetLength());
        names.push_back(name);
    }
    auto selected = std::ranges::find(m_futures, m_feed.GetFutures());
    if (selected == m_futures.end() && !m_futures.empty()) {
        selected = m_futures.begin();
        m_feed.SetFutures(*selected, {});
    }
    m_futuresBox.SetItems(std::move(names), m_futures.empty() ? -1 : static_cast<int>(selected - m_futures.begin()));
}

void COptionPaneWnd::OnFuturesSelected()
{
    auto item = m_futuresBox.GetCurSel();
    SetFocus();
    if (item < 0 || item >= std::ssize(m_futures) || !GetPage())
        return;
    m_feed.SetFutures(CString(m_futures[item]), m_page.calls.front()->month);
    ComputeAllColumns(false);
    ArrangeTitle();
    RedrawAll();
}

// ---- The month or strike ----------------------------------------------------------------------------------------

// Spreads are made of the strikes of one month.
bool COptionPaneWnd::IsByMonth()
{
    auto* settings = GetOptionData();
    return settings
        && (settings->GetType() == COptionModeData::ByMonth || settings->ShowType == COptionModeData::LayoutSpreads);
}

bool COptionPaneWnd::IsTransposed()
{
    auto* settings = GetOptionData();
    return settings && !IsByMonth() && settings->FieldType == COptionModeData::ColumnsAreMonths;
}

void COptionPaneWnd::FillGroups()
{
    constexpr UINT MonthTip = 43403, StrikeTip = 43404;
    bool isByMonth = IsByMonth();
    auto stored = OptionSelection::Parse(GetOptionData()->GetActiveItem());
    bool isSameKind = stored.type == (isByMonth ? COptionModeData::ByMonth : COptionModeData::ByStrike);
    m_group = isSameKind ? m_series.FindGroup(isByMonth, stored.text) : -1;
    if (m_group < 0)
        m_group = m_series.GetDefaultGroup(isByMonth);
    // No strike is better than the one where the market is.
    if (m_group >= 0 && !isByMonth && !isSameKind)
        m_group = FindNearestGroup(m_feed.GetSpotPrice());

    std::vector<CString> texts;
    for (auto& group : m_series.GetGroups(isByMonth))
        texts.push_back(group.GetText());
    if (m_spreads) {
        auto& box = m_spreads->GetMonthBox();
        box.ResetContent();
        for (auto& text : texts)
            box.AddString(text);
        box.SetCurSel(m_group);
        box.SetCurSelString(m_group);
    }
    m_groupBox.SetItems(std::move(texts), m_group);
    m_toolTip.AddWindowTool(&m_groupBox, GetString(isByMonth ? MonthTip : StrikeTip));
}

int COptionPaneWnd::FindNearestGroup(double price)
{
    std::vector<OptionRow*> first;
    for (auto& group : m_series.GetStrikes())
        first.push_back((group.calls.empty() ? group.puts : group.calls).front());
    return std::max(FindNearestStrike(first, price), 0);
}

void COptionPaneWnd::SelectGroup(int group)
{
    if (group < 0 || group == m_group)
        return;
    m_group = group;
    m_groupBox.Select(group);
    m_sort = {};
    GetOptionData()->SetSortInfo(m_sort.isCall, m_sort.field, m_sort.state);
    GetOptionData()->SetActiveItem(GetSelection());
    GetOptionData()->SetScrollPosInfo({});
    BuildPage();
    ShowFirstContracts();
    MarkChanged();
}

CString COptionPaneWnd::GetSelection()
{
    auto& groups = m_series.GetGroups(IsByMonth());
    if (m_group < 0 || m_group >= std::ssize(groups))
        return {};
    auto type = IsByMonth() ? COptionModeData::ByMonth : COptionModeData::ByStrike;
    return OptionSelection { type, groups[m_group].GetText() }.Format();
}

void COptionPaneWnd::OnGroupSelected()
{
    SetFocus();
    SelectGroup(m_groupBox.GetCurSel());
}

void COptionPaneWnd::OnSpreadMonthSelected()
{
    SetFocus();
    if (m_spreads)
        SelectGroup(m_spreads->GetMonthBox().GetCurSel());
}

void COptionPaneWnd::OnSideSelected()
{
    SetFocus();
    if (m_sideBox.GetCurSel() > 0) // the first is the side on show
        OnLayout(GetOptionData()->ShowType == COptionModeData::LayoutCalls ? CmdLayoutBoth + 2 : CmdLayoutBoth + 1);
}

// ---- The rows ---------------------------------------------------------------------------------------------------

void COptionPaneWnd::BuildPage()
{
    auto* settings = GetOptionData();
    bool isAscending = settings->PriceSortType == COptionModeData::SortAscending
        || settings->ShowType == COptionModeData::LayoutSpreads;
    m_page = m_series.MakePage(IsByMonth(), m_group, isAscending);
    m_computed.clear();
    m_top = 0;
    if (GetPage())
        m_feed.SetFutures(CString(m_feed.GetFutures()), m_page.calls.front()->month);
    SetupColumns();
    if (m_spreads)
        m_spreads->Rebuild();
    Layout();
    if (m_sort.state != OptionSort::Unsorted)
        OrderRows();
    RestoreScroll();
}

// One kept from the last time counts before the place where the market is.
void COptionPaneWnd::RestoreScroll()
{
    m_isPositioned = m_isCentred = false;
    auto stored = GetOptionData()->GetScrollPosInfo();
    int comma = stored.ReverseFind(',');
    if (comma > 0 && stored.Left(comma) == GetSelection()) {
        m_isPositioned = true;
        return ScrollTo(std::atoi(stored.Mid(comma + 1)), false);
    }
    ScrollTo(0, false);
    CentreOnAtTheMoney();
}

void COptionPaneWnd::CentreOnAtTheMoney()
{
    if (m_isPositioned || !GetPage() || !IsByMonth() || m_sort.state != OptionSort::Unsorted
        || GetOptionData()->GetCycleMode())
        return;
    auto price = m_feed.GetSpotPrice();
    if (price <= 0)
        return;
    m_isPositioned = m_isCentred = true;
    ScrollTo(FindNearestStrike(m_page.calls, price) - m_visibleRows / 2, false);
}

CString COptionPaneWnd::FindAtTheMoneyStrike()
{
    auto price = m_feed.GetSpotPrice();
    if (!IsByMonth() || !GetPage() || price <= 0)
        return {};
    return m_page.calls[FindNearestStrike(m_page.calls, price)]->strike;
}

int COptionPaneWnd::GetRowCount()
{
    if (!GetPage())
        return 0;
    if (m_spreads)
        return m_spreads->GetRowCount();
    return IsTransposed() ? static_cast<int>(m_columns.size()) : m_page.GetRowCount();
}

std::vector<OptionRow*> COptionPaneWnd::GetShownRows(bool isCall)
{
    auto& rows = m_page.GetSide(isCall);
    int hiddenLayout = isCall ? COptionModeData::LayoutPuts : COptionModeData::LayoutCalls;
    if (GetOptionData()->ShowType == hiddenLayout)
        return {};
    if (IsTransposed())
        return rows;
    auto first = std::min<std::size_t>(static_cast<std::size_t>(m_top), rows.size());
    auto last = std::min(first + static_cast<std::size_t>(m_visibleRows), rows.size());
    return { rows.begin() + first, rows.begin() + last };
}

void COptionPaneWnd::Subscribe(std::span<OptionRow* const> calls, std::span<OptionRow* const> puts)
{
    std::vector<CString> contracts;
    for (auto side : { calls, puts })
        for (auto* row : side)
            if (row->HasContract())
                contracts.push_back(row->symbol);
    m_feed.Show(contracts);
    m_feed.BuildRows(calls, true);
    m_feed.BuildRows(puts, false);
}

void COptionPaneWnd::ShowRows()
{
    if (!m_isShown)
        return m_feed.Suspend();
    if (m_spreads)
        return m_spreads->ShowRows();
    Subscribe(GetShownRows(true), GetShownRows(false));
    ComputeAllColumns(false);
    UpdateDaysLeft();
    m_callGrid.Invalidate();
    m_putGrid.Invalidate();
}

// By the present values; later ones don't move the rows.
void COptionPaneWnd::OrderRows()
{
    if (!GetPage() || m_spreads || IsTransposed() || std::ranges::count(m_columns, m_sort.field) == 0)
        return;
    Subscribe(m_page.calls, m_page.puts);
    std::vector<std::optional<double>> values;
    for (int row = 0; row < m_page.GetRowCount(); ++row) {
        auto& side = m_page.GetSide(m_sort.isCall);
        if (IsComputedColumn(m_sort.field)) {
            ComputeColumns(row, false);
            values.push_back(m_computed[{ row, m_sort.field }].value);
            continue;
        }
        auto* cell = m_feed.GetBuffer(m_sort.isCall).FindCell(side[row]->index, m_sort.field);
        auto isMissing = !cell || cell->value == INT_MIN || cell->text == "--";
        if (isMissing)
            values.push_back(std::nullopt);
        else
            values.push_back(NumbersInText.Has(m_sort.field) ? std::atof(cell->text) : cell->value);
    }
    auto calls = m_page.calls, puts = m_page.puts;
    for (std::size_t place = 0; auto row : SortRowsByValue(values, m_sort.state == OptionSort::Ascending)) {
        m_page.calls[place] = calls[row];
        m_page.puts[place++] = puts[row];
    }
    m_computed.clear();
}

void COptionPaneWnd::SortRows()
{
    if (m_sort.state == OptionSort::Unsorted)
        return BuildPage();
    OrderRows();
    ScrollTo(0, false);
}

void COptionPaneWnd::RebuildSpreads()
{
    m_spreads->Rebuild();
    Layout();
    ScrollTo(m_top, false);
}

void COptionPaneWnd::ScrollTo(int top, bool isSaved)
{
    m_top = std::max(std::min(top, GetRowCount() - m_visibleRows), 0);
    if (isSaved && !IsTransposed()) {
        m_isPositioned = true;
        m_isCentred = false;
        GetOptionData()->SetScrollPosInfo(GetSelection() + FormatText(",%d", m_top));
        MarkDocModified(ViewChange);
    }
    ShowRows();
    UpdateScrollBar();
    ArrangeStrikes();
}
