/*
 * Keeps the rows of the spread table and fills their cells from live quotes. Rebuild pairs the
 * contracts of the page and leaves the cells blank; ShowRows then asks the pane for the contracts
 * on the screen and computes those rows. After that OnQuote recomputes the rows a contract belongs
 * to and marks what changed, and OnServerTime takes the marks away again. The grid draws from the
 * same m_rows, and each change of a cell is followed by an invalidation.
 */
#include "panes/option/grids/SpreadTable.h"

#include "libs/market/Fields.h"
#include "libs/orders/OrderUtil.h"
#include "libs/quotes/StockKeyPool.h"
#include "panes/option/grids/Spreads.h"
#include "panes/option/OptionModeData.h"
#include "platform/text/time.h"
#include "ui/quote/QuoteFields.h"

namespace {

CQuoteDataItem Show(std::optional<double> number)
{
    CQuoteDataItem item;
    // A missing figure reads as the cells do after ClearCells, so a row without quotes does not
    // look changed when it is computed.
    item.text = number ? CString(FormatText("%.2f", *number)) : CString("--");
    return item;
}

CQuoteDataItem Show(const CString& text)
{
    CQuoteDataItem item;
    item.text = text;
    return item;
}

CQuoteDataItem Show(CStockKey& key, int field)
{
    CQuoteDataItem item;
    FormatQuoteField(&key, nullptr, field, item);
    return item;
}

SpreadLegQuote ReadQuote(CStockKey& key, const CString& strike)
{
    return { COrderUtil::GetFieldPrice(&key, market::FieldBid), COrderUtil::GetFieldPrice(&key, market::FieldAsk),
        std::atof(strike) };
}

}

COptSpreadTable::COptSpreadTable(IOptionPane& pane)
    : m_pane(pane)
    , m_grid(pane, m_rows)
    , m_bar(pane)
{
}

bool COptSpreadTable::Create()
{
    return m_grid.Create() && m_bar.Create();
}

void COptSpreadTable::TakeRoom(CRect& titleLine)
{
    CRect place = titleLine;
    // The bar gets at most the whole line. On a line from 0 to 600 a bar of 250 starts at 350, and
    // the title keeps what is left of that.
    place.left = std::max(titleLine.left, titleLine.right - m_bar.GetWidth());
    m_bar.MoveWindow(&place);
    titleLine.right = place.left;
}

void COptSpreadTable::ApplyLooks()
{
    m_grid.ApplyLooks();
    m_bar.ApplyLooks();
    // Rebuild takes the gap from the box, not from the settings, so the box has to show the stored
    // one.
    m_bar.ShowSettings();
}

// ---- Rows

void COptSpreadTable::Rebuild()
{
    m_rows.clear();
    auto* page = m_pane.GetPage();
    // Static because `contracts` refers to it when there is no page.
    static const std::vector<OptionRow*> none;
    auto& contracts = page ? page->GetSide(IsCallSpread(m_pane.GetOptionData()->SpreadQuoteType)) : none;
    auto gap = static_cast<std::size_t>(m_bar.GetGap());
    // Pairs each contract with the one `gap` places on: five contracts and a gap of 2 give 0-2,
    // 1-3 and 2-4. Adding to i, instead of subtracting from the size, keeps a list shorter than
    // the gap from wrapping around.
    for (std::size_t i = 0; i + gap < contracts.size(); ++i) {
        auto *lower = contracts[i], *higher = contracts[i + gap];
        if (!lower->HasContract() || !higher->HasContract())
            continue;
        // The page may list strikes downwards, but ComputeSpread takes the width as higher minus
        // lower.
        if (std::atof(lower->strike) > std::atof(higher->strike))
            std::swap(lower, higher);
        SpreadRow row { { lower->symbol, lower->strike }, { higher->symbol, higher->strike }, {} };
        m_rows.push_back(std::move(row));
    }
    ClearCells();
}

void COptSpreadTable::ShowRows()
{
    // Clamped at both ends, since the scroll position may be negative or lie beyond a table that
    // has become shorter.
    auto first = std::min<std::size_t>(static_cast<std::size_t>(std::max(m_pane.GetScrollTop(), 0)), m_rows.size());
    auto last = std::min<std::size_t>(first + static_cast<std::size_t>(m_grid.GetVisibleRowCount()), m_rows.size());
    std::vector<CString> contracts;
    for (auto i = first; i < last; ++i) {
        for (auto* leg : { &m_rows[i].lower, &m_rows[i].higher }) {
            // A contract can be the higher leg of one row and the lower leg of another, but is
            // asked for once.
            if (std::ranges::find(contracts, leg->symbol) == contracts.end())
                contracts.push_back(leg->symbol);
        }
    }
    m_pane.ShowContracts(contracts);
    for (auto i = first; i < last; ++i)
        Compute(m_rows[i], false);
    m_grid.Invalidate();
}

void COptSpreadTable::Compute(SpreadRow& row, bool marksChanges)
{
    auto* lower = m_pane.GetContractPool().GetPoolStockKey(row.lower.symbol);
    auto* higher = m_pane.GetContractPool().GetPoolStockKey(row.higher.symbol);
    if (!lower || !higher)
        return;
    auto kind = m_pane.GetOptionData()->SpreadQuoteType;
    auto figures = ComputeSpread(kind, ReadQuote(*lower, row.lower.strike), ReadQuote(*higher, row.higher.strike));
    auto buysLower = BuysLowerStrike(kind);
    auto &bought = buysLower ? *lower : *higher, &sold = buysLower ? *higher : *lower;
    // The order here is that of the grid's columns, since cells are found by their index.
    std::array<CQuoteDataItem, SpreadColumnCount> cells { Show(figures.maximumLoss), Show(figures.maximumProfit),
        Show(figures.reward), Show(figures.breakEven), Show(figures.closing), Show(figures.opening),
        Show(bought, market::FieldAsk), Show(bought, market::FieldBestAskVolume),
        Show(buysLower ? row.lower.strike : row.higher.strike), Show(buysLower ? row.higher.strike : row.lower.strike),
        Show(sold, market::FieldBid), Show(sold, market::FieldBestBidVolume) };
    auto now = CTime::GetCurrentTime().GetTime();
    for (std::size_t column = 0; column < cells.size(); ++column) {
        auto& cell = cells[column];
        auto& before = row.cells[column];
        auto isNew = marksChanges && cell.text != before.text;
        // A mark that is still on stays on when a later quote leaves the text as it was; computing
        // without marks removes it.
        cell.changed = cell.highlight = isNew || (marksChanges && before.changed);
        // OnServerTime compares with the present second less one, so a change in second 100 is
        // stamped 101 and its mark ends at the first call from second 102 on.
        cell.changeStamp = isNew ? now + 1 : before.changeStamp;
        before = std::move(cell);
    }
}

void COptSpreadTable::OnQuote(const CString& contract)
{
    auto top = std::max(m_pane.GetScrollTop(), 0);
    // Goes through all rows, as a contract may be a leg of more than one.
    for (int i = 0; i < GetRowCount(); ++i) {
        auto& row = m_rows[i];
        if (row.lower.symbol.CompareNoCase(contract) != 0 && row.higher.symbol.CompareNoCase(contract) != 0)
            continue;
        auto before = row.cells;
        Compute(row, true);
        for (int column = 0; column < SpreadColumnCount; ++column) {
            if (row.cells[column].text != before[column].text)
                m_grid.InvalidateCell(i - top, column);
        }
    }
}

void COptSpreadTable::OnServerTime()
{
    auto threshold = CTime::GetCurrentTime().GetTime() - 1;
    auto top = std::max(m_pane.GetScrollTop(), 0);
    for (int i = 0; i < GetRowCount(); ++i) {
        for (int column = 0; column < SpreadColumnCount; ++column) {
            auto& cell = m_rows[i].cells[column];
            if (!cell.changed || cell.changeStamp > threshold)
                continue;
            cell.changed = cell.highlight = 0;
            m_grid.InvalidateCell(i - top, column);
        }
    }
}

void COptSpreadTable::ClearCells()
{
    for (auto& row : m_rows)
        row.cells.fill(Show(CString("--")));
    m_grid.Invalidate();
}
