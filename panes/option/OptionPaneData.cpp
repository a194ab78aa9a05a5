/*
 * Receives what the rest of the program reports and brings the pane up to date. Changes to
 * exchanges, the option catalogue or symbol groups reload the series, at once if the pane is shown
 * and otherwise by leaving a note. A quote goes to the feed first, and then to the title, the
 * computed lines and either the spreads or the table, depending on the part its symbol plays.
 * Server time drives the count of days left.
 */
#include "panes/option/OptionPaneWnd.h"

#include "libs/market/Fields.h"
#include "panes/option/OptionContracts.h"
#include "panes/option/OptionModeData.h"
#include "platform/text/time.h"
#include "shell/Messages.h"

using enum market::Field;

namespace {

constexpr int OptionGroups = 5; // the kind of symbol group

}

// ---- Notifications ----------------------------------------------------------------------------------------------

int COptionPaneWnd::OnRwDataNotify(const DataNotify& notify)
{
    if (!IsInitialized() || !notify.HasPayload())
        return 0;
    return notify.IsQuote() ? OnQuoteNotify(notify) : CPaneWnd::OnRwDataNotify(notify);
}

void COptionPaneWnd::ReloadWhenShown()
{
    // A hidden pane only notes that a reload is due. The |= keeps an earlier note when the pane is
    // shown.
    m_isReloadDue |= !m_isShown;
    if (!m_isShown)
        return;
    ReloadSeries();
}

void COptionPaneWnd::OnExchangeChanged(int)
{
    ReloadWhenShown();
}

void COptionPaneWnd::OnExchangeSymbolsChanged(const RwExchSymbolChange& change)
{
    CString ids(change.ids[0]);
    // Tokenize moves place behind each token and sets it to -1 when none is left, as after
    // trailing blanks, hence both tests. For "AB CD" it goes from 0 to 3 to 6, past the length of
    // 5.
    for (int place = 0; place >= 0 && place < ids.GetLength();) {
        auto id = ids.Tokenize(" ", place);
        // One hit is enough, as the reload covers the whole series.
        if (!id.IsEmpty() && (m_series.Contains(id) || id.CompareNoCase(m_feed.GetProduct()) == 0))
            return ReloadWhenShown();
    }
}

void COptionPaneWnd::OnInfoTableChanged(int table)
{
    // These two tables bear on which contracts there are, so the series is loaded again; new
    // parameters only change computed values.
    if (table == market::InfoOptionCatalog || table == market::InfoOptionFutures)
        ReloadWhenShown();
    else if (table == market::InfoOptionParameters || table == market::InfoWarrantParameters)
        UpdateAllLines();
}

void COptionPaneWnd::OnGroupKindChanged(int groupKind)
{
    if (groupKind == OptionGroups)
        ReloadWhenShown();
}

void COptionPaneWnd::OnGroupChanged(const RwGroupChange& change)
{
    OnGroupKindChanged(change.kind);
}

LRESULT COptionPaneWnd::OnReloadData(WPARAM, LPARAM)
{
    if (!IsInitialized())
        return 0;
    // The feed comes first, so that the rows shown below are filled from reloaded data.
    m_feed.Reload();
    if (m_contracts)
        m_contracts->Send(WM_PANE_RELOAD);
    if (m_spreads)
        m_spreads->ClearCells();
    ShowRows();
    RedrawAll();
    return 0;
}

// ---- Quotes -----------------------------------------------------------------------------------------------------

// Every pane hears of every symbol; most are no concern of this one.
int COptionPaneWnd::OnQuoteNotify(const DataNotify& notify)
{
    auto* symbol = notify.GetSymbolID();
    // One symbol may play several parts, so the tests don't exclude each other. A symbol with none
    // of them returns 0 and costs no more than these lookups.
    bool isProduct = m_feed.ConcernsProduct(symbol), isContract = m_feed.ConcernsContract(symbol);
    if (!isProduct && !isContract && !m_feed.ConcernsUnderlying(symbol))
        return 0;
    // Has to come before everything below, which reads its prices from the feed.
    m_feed.OnNotify(notify);
    if (isProduct)
        OnProductQuote(symbol);
    // A new price of the underlying moves the computed values of all lines, not just of one. The
    // product itself counts too where it stands for the spot.
    if (m_feed.ConcernsUnderlying(symbol) || (isProduct && m_feed.StandsForSpot(symbol)))
        UpdateAllLines();
    if (!isContract)
        return 1;
    if (m_spreads) {
        m_spreads->OnQuote(symbol);
        return 1;
    }
    // A tick counts as a trade only if it also lists the set of trade fields.
    bool isTrade = notify.GetKind() == RWS_SymbolTick && notify.ListsSet(market::SetTrades);
    m_table.OnQuote(symbol, isTrade);
    return 1;
}

void COptionPaneWnd::OnProductQuote(const char* symbol)
{
    InvalidateRect(m_geometry.title, FALSE);
    if (m_feed.IsMonthFutures(symbol))
        m_table.ComputeColumns(true);
    CentreOnAtTheMoney();
    // The strikes are arranged anew only when the price has moved on to another strike, not at
    // every quote.
    if (FindAtTheMoneyStrike() != m_atTheMoney) {
        ArrangeStrikes();
        if (m_spreads)
            m_spreads->GetGrid().Invalidate(); // it colors that strike
    }
    // An empty label rectangle means that no trial label is shown. Equal values therefore mean a
    // mismatch: trial matching without a label, or a label after trial matching has ended.
    if (IsBeforeMarket() == m_trialLabel.IsRectEmpty())
        Layout();
}

void COptionPaneWnd::UpdateAllLines()
{
    if (!m_spreads && m_isShown)
        m_table.UpdateAll();
}

// ---- The clock --------------------------------------------------------------------------------------------------

void COptionPaneWnd::OnServerTimeNotify()
{
    if (!m_isShown || m_isResizingColumn || !GetPage())
        return;
    if (m_spreads)
        return m_spreads->OnServerTime();
    m_table.OnServerTime();
    UpdateDaysLeft(); // midnight may have passed
}

void COptionPaneWnd::UpdateDaysLeft()
{
    int days = 0;
    auto* frames = GetFrameMgr();
    if (auto rows = m_table.GetShownRows(GetOptionData()->ShowType != COptionModeData::LayoutPuts);
        frames && IsByMonth()) {
        auto contract = std::ranges::find_if(rows, &OptionRow::HasContract);
        // By month, the rows share their last trading date, so the first one with a contract
        // speaks for all. Without one, the count stays 0.
        auto* key = contract == rows.end() ? nullptr : m_feed.GetKey(**contract);
        CTime today(frames->GetServerTime());
        // The date is put together as a number: 15 January 2025 gives 20250000 + 100 + 15 =
        // 20250115. A server time of 0 isn't a usable date.
        if (key && frames->GetServerTime() > 0)
            days = GetDaysLeft(
                today.GetYear() * 10000 + today.GetMonth() * 100 + today.GetDay(), key->GetField(FieldLastTradingDate));
    }
    // Stores the new count and compares the old one, so the pane is redrawn only when the number
    // changes.
    if (std::exchange(m_daysLeft, days) != days)
        Invalidate(FALSE);
}

// While the market only matches on trial.
bool COptionPaneWnd::IsBeforeMarket()
{
    auto price = m_feed.GetSpotPrice();
    auto* page = GetPage();
    if (!page || !IsByMonth() || price <= 0)
        return false;
    // A single contract decides: the call whose strike is nearest to the spot price.
    return m_feed.IsOnTrial(*page->calls[FindNearestStrike(page->calls, price)]);
}
