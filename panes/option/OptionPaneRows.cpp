/*
 * Decides which contracts the pane holds and which of their rows are in sight. ReloadSeries()
 * reads the contracts of a product, fills the choosers and ends in BuildPage(), which makes m_page
 * for the group m_group, sets up the columns and lays the pane out. Later changes join that path
 * where they need to: another group at BuildPage(), another place at ScrollTo(). ScrollTo() clamps
 * m_top and refreshes rows, scroll bar and strikes. Group, sort and scroll place are also written
 * to the option data, from where a rebuild restores the group and the place.
 */
#include "panes/option/OptionPaneWnd.h"

#include "libs/market/FieldSet.h"
#include "libs/quotes/StockKey.h"
#include "pages/pane/PaneFrame.h"
#include "panes/option/OptionContracts.h"
#include "panes/option/OptionModeData.h"

// ---- The product ------------------------------------------------------------------------------------------------

// Contracts, months and strikes may be others than before. What the user has chosen stays where it still exists.
void COptionPaneWnd::ReloadSeries()
{
    auto* settings = GetOptionData();
    if (!settings)
        return;
    CString symbol;
    settings->GetActiveSymbol(symbol);
    auto product = COptionModeData::FindProductOf(symbol);
    // The stored product is tried first, then the one in the stored group, and the default group
    // if the stored one cannot be parsed.
    if (!settings->SetActiveSymbol(product, FALSE)) {
        auto place = CatalogPlace::Parse(NormalizeGroupInfo(settings->GetSymbolGroupInfo()));
        if (!place)
            place = CatalogPlace::Parse(GetDefaultGroupInfo());
        if (place && settings->SetActiveSymbol(place->item, FALSE))
            product = place->item;
    }
    if (auto place = FindCatalogPlace(product))
        settings->SetSymbolGroupInfo(place->Format());
    m_feed.Suspend();
    // Read before Open() changes the product; FillFutures() takes them up again if they are still
    // offered.
    auto chosenFutures = m_feed.GetFutures();
    m_feed.Open(product);
    m_series.Build(m_feed.ReadContracts());
    m_chooser.OfferProducts(m_feed.GetProduct());
    FillFutures(chosenFutures);
    FillGroups();
    BuildPage();
    ShowFirstContracts();
}

// True means that the product was changed. The same product in other letter case, or one the
// settings refuse, changes nothing. Before initialization the choice is just stored.
bool COptionPaneWnd::SetProduct(const CString& product)
{
    auto* settings = GetOptionData();
    if (!settings || product.CompareNoCase(m_feed.GetProduct()) == 0 || !settings->SetActiveSymbol(product, FALSE))
        return false;
    if (!IsInitialized())
        return true;
    // Must come before ReloadSeries(), which would otherwise look for the old group and scroll
    // place in the new product.
    ForgetFormerProduct();
    ReloadSeries();
    MarkChanged();
    if (GetPaneFrame())
        GetPaneFrame()->UpdateCaption();
    return true;
}

// Its sort, its group of contracts and the place among them.
void COptionPaneWnd::ForgetFormerProduct()
{
    auto& settings = *GetOptionData();
    SetSort({});
    settings.SetActiveItem({});
    settings.SetScrollPosInfo({});
    settings.SetCallProdID({});
    settings.SetPutProdID({});
}

void COptionPaneWnd::OnProductSelected()
{
    auto product = m_chooser.GetProduct();
    SetFocus();
    if (product && SetProduct(*product))
        SetPageRuleSymbol(); // its futures
}

void COptionPaneWnd::FillFutures(const CString& chosen)
{
    auto* settings = GetOptionData();
    std::vector<CString> choices;
    if (settings->ShowArbitrage && settings->ShowType == COptionModeData::LayoutBoth)
        choices = m_feed.GetFuturesChoices();
    auto isOffered = [&](const CString& futures) { return std::ranges::count(choices, futures) > 0; };
    // The earlier choice wins, then what the feed has if it is offered, then the first on the
    // list. With an empty list the feed keeps its futures. No rows are passed, because during a
    // reload m_page is still that of the former series; BuildPage() hands over the new ones.
    if (isOffered(chosen))
        m_feed.SetFutures(chosen, {});
    else if (!choices.empty() && !isOffered(m_feed.GetFutures()))
        m_feed.SetFutures(choices.front(), {});
    m_chooser.OfferFutures(std::move(choices), m_feed.GetFutures());
}

void COptionPaneWnd::OnFuturesSelected()
{
    auto futures = m_chooser.GetFutures();
    SetFocus();
    if (!futures || !GetPage())
        return;
    // The rows stay the same, so the columns are computed again without BuildPage(), and the
    // scroll place is kept.
    m_feed.SetFutures(*futures, m_page.calls);
    m_table.ComputeColumns(false);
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
    // Each month is then a column and each field a row, which is why GetRowCount() counts
    // m_columns.
    return settings && !IsByMonth() && settings->FieldType == COptionModeData::ColumnsAreMonths;
}

void COptionPaneWnd::FillGroups()
{
    constexpr UINT MonthTip = 43403, StrikeTip = 43404;
    bool isByMonth = IsByMonth();
    auto stored = OptionSelection::Parse(GetOptionData()->GetActiveItem());
    bool isSameKind = stored.type == (isByMonth ? COptionModeData::ByMonth : COptionModeData::ByStrike);
    // A stored group counts just in the kind of view it was stored in. One that no longer exists
    // gives way to the default group. If a month was stored and the view is now by strike, the
    // strike nearest to the spot price replaces the default.
    m_group = isSameKind ? m_series.FindGroup(isByMonth, stored.text) : -1;
    if (m_group < 0)
        m_group = m_series.GetDefaultGroup(isByMonth);
    // No strike is better than the one where the market is.
    if (m_group >= 0 && !isByMonth && !isSameKind)
        m_group = FindNearestGroup(m_feed.GetSpotPrice());

    std::vector<CString> texts;
    for (auto& group : m_series.GetGroups(isByMonth))
        texts.push_back(group.GetText());
    // The box needs the same order as the groups, since OnSpreadMonthSelected() passes its index
    // on as the group.
    if (m_spreads) {
        auto& box = m_spreads->GetMonthBox();
        box.ResetContent();
        for (auto& text : texts)
            box.AddString(text);
        box.SetCurSel(m_group);
        box.SetCurSelString(m_group);
    }
    m_chooser.OfferGroups(std::move(texts), m_group);
    m_toolTip.AddWindowTool(&m_chooser.GetGroupBox(), GetString(isByMonth ? MonthTip : StrikeTip));
}

int COptionPaneWnd::FindNearestGroup(double price)
{
    std::vector<OptionRow*> first;
    // The first call, or the first put where there are no calls, stands for its strike, so the
    // index found is that of the group. This relies on every strike having a row on at least one
    // side.
    for (auto& group : m_series.GetStrikes())
        first.push_back((group.calls.empty() ? group.puts : group.calls).front());
    return std::max(FindNearestStrike(first, price), 0);
}

void COptionPaneWnd::SelectGroup(int group)
{
    // Choosing the same group again keeps its sort and scroll place.
    if (group < 0 || group == m_group)
        return;
    m_group = group;
    m_chooser.ShowGroup(group);
    SetSort({});
    // GetSelection() reads m_group, which must be set by now. The scroll place is dropped before
    // BuildPage() would restore it.
    GetOptionData()->SetActiveItem(GetSelection());
    GetOptionData()->SetScrollPosInfo({});
    BuildPage();
    ShowFirstContracts();
    MarkChanged();
}

CString COptionPaneWnd::GetSelection()
{
    auto& groups = m_series.GetGroups(IsByMonth());
    // An empty result stands for no group. RestoreScroll() compares this text with the stored one
    // to see whether a place belongs to the shown group.
    if (m_group < 0 || m_group >= std::ssize(groups))
        return {};
    auto type = IsByMonth() ? COptionModeData::ByMonth : COptionModeData::ByStrike;
    return OptionSelection { type, groups[m_group].GetText() }.Format();
}

void COptionPaneWnd::OnGroupSelected()
{
    SetFocus();
    SelectGroup(m_chooser.GetGroup());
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
    bool showsCalls = GetOptionData()->ShowType == COptionModeData::LayoutCalls;
    if (m_chooser.HasSwitchedSide())
        m_menu.ChooseLayout(showsCalls ? COptionModeData::LayoutPuts : COptionModeData::LayoutCalls);
}

// ---- The rows ---------------------------------------------------------------------------------------------------

void COptionPaneWnd::BuildPage()
{
    auto* settings = GetOptionData();
    // Spreads take ascending strikes whatever order is set.
    bool isAscending = settings->PriceSortType == COptionModeData::SortAscending
        || settings->ShowType == COptionModeData::LayoutSpreads;
    m_page = m_series.MakePage(IsByMonth(), m_group, isAscending);
    m_table.Clear();
    m_top = 0;
    // The futures stay the same; the call gives the feed the new rows.
    if (GetPage())
        m_feed.SetFutures(CString(m_feed.GetFutures()), m_page.calls);
    // May drop the sort, so m_sort is tested later. Layout() sets m_visibleRows, which
    // RestoreScroll() needs for clamping.
    SetupColumns();
    if (m_spreads)
        m_spreads->Rebuild();
    Layout();
    if (m_sort.state != OptionSort::Unsorted)
        m_table.Sort();
    RestoreScroll();
}

// One kept from the last time counts before the place where the market is.
void COptionPaneWnd::RestoreScroll()
{
    m_isPositioned = m_isCentred = false;
    auto stored = GetOptionData()->GetScrollPosInfo();
    // The place is stored as selection, comma, row. The last comma is the one that counts, in case
    // the selection has some itself.
    int comma = stored.ReverseFind(',');
    if (comma > 0 && stored.Left(comma) == GetSelection()) {
        m_isPositioned = true;
        return ScrollTo(std::atoi(stored.Mid(comma + 1)), false);
    }
    // Centring may do nothing, for example without a price, so the top row is shown first.
    ScrollTo(0, false);
    CentreOnAtTheMoney();
}

void COptionPaneWnd::CentreOnAtTheMoney()
{
    if (m_isPositioned || !GetPage() || !IsByMonth() || m_sort.state != OptionSort::Unsorted
        || GetOptionData()->GetCycleMode())
        return;
    auto price = m_feed.GetSpotPrice();
    // m_isPositioned stays false without a price, so a later call can still centre.
    if (price <= 0)
        return;
    m_isPositioned = m_isCentred = true;
    // With the nearest strike in row 40 and 15 visible rows, the top is 40 - 7 = 33, which leaves
    // seven rows above and seven below. A saved scroll would clear m_isCentred again.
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

void COptionPaneWnd::ShowRows()
{
    if (!m_isShown)
        return m_feed.Suspend();
    if (m_spreads)
        return m_spreads->ShowRows();
    m_table.ShowRows();
    UpdateDaysLeft();
}

void COptionPaneWnd::SetSort(OptionSort sort)
{
    m_sort = sort;
    GetOptionData()->SetSortInfo(sort.isCall, sort.field, sort.state);
}

void COptionPaneWnd::SortRows()
{
    // BuildPage() makes the rows anew in their natural order, which sorting in place has lost.
    if (m_sort.state == OptionSort::Unsorted)
        return BuildPage();
    m_table.Sort();
    ScrollTo(0, false);
}

void COptionPaneWnd::RebuildSpreads()
{
    m_spreads->Rebuild();
    // The number of rows may have changed, so the scroll bar is decided again before m_top is
    // clamped.
    Layout();
    ScrollTo(m_top, false);
}

void COptionPaneWnd::ScrollTo(int top, bool isSaved)
{
    // The limit of 0 is applied last, for pages shorter than the view: with 8 rows and room for
    // 20, min(3, -12) gives -12 and the result is 0.
    m_top = std::max(std::min(top, GetRowCount() - m_visibleRows), 0);
    // A saved scroll is the user's own, so the pane is no longer centred after it. Transposed rows
    // are fields, and their place is not stored.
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
