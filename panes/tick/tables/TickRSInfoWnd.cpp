/*
 * Lists the support levels of a symbol by falling price, with the current price or the previous
 * close placed among them. ReadLevels rebuilds the rows from the database item and then calls
 * UpdateCurrentRow, which later ticks call on their own to move that one row. Arrange measures the
 * rows and, while m_keepsCentred is set, scrolls to the current one. Scrolling by the user ends
 * this until the button is pressed, the pane is shown again or the symbol changes.
 */
#include "panes/tick/tables/TickRSInfoWnd.h"

#include "libs/market/SymbolTypes.h"
#include "libs/quotes/StockKey.h"
#include "libs/text/Texts.h"
#include "panes/tick/tables/PriceVolumes.h"
#include "panes/tick/tables/TableColors.h"
#include "shell/IMainFrame.h"

using namespace market;

IMPLEMENT_DYNCREATE(CTickRSInfoWnd, CTickRowsWnd)

BEGIN_MESSAGE_MAP(CTickRSInfoWnd, CTickRowsWnd)
ON_COMMAND(AutoCentreId, OnAutoCentre)
END_MESSAGE_MAP()

namespace {

constexpr UINT RelationsScrollBarId = 7607;
constexpr UINT PriceTitleId = 39002, NameTitleId = 39056, CurrentTextId = 39290, PreviousCloseTextId = 40008;
// MostLevels limits the levels that are read; the rows for the current price and the previous
// close come on top of it.
constexpr int RelationsAutoPicture = 8, MostLevels = 29, NameGap = 14;

ValueCell LevelCell(CStockKey& key, int price, const PriceLimits& limits)
{
    auto cell = PriceCell(key, price, limits);
    // Levels of a market index are written without decimals: 1234567 becomes 12346.
    if (key.GetSymbolType() == TypeMarketIndex)
        cell.text.Format("%.f", price / 100.0);
    return cell;
}

CString GetLevelName(const CString& level)
{
    // These two rows carry their finished text as key. Any other key is looked up, and it has an
    // empty name while the table lacks it.
    if (level == GetString(CurrentTextId) || level == GetString(PreviousCloseTextId))
        return level;
    CStringArray* texts = nullptr;
    return CStockKey::GetInfoStringArray(InfoLevelNames, level, &texts) && texts->GetSize() > 1 ? texts->GetAt(1)
                                                                                                : CString();
}

}

CTickRSInfoWnd::CTickRSInfoWnd()
    : CTickRowsWnd(RelationsScrollBarId, RowView::Fixed)
{
}

bool CTickRSInfoWnd::CreateControls()
{
    return CreateToolButton(m_autoButton, AutoCentreId, RelationsAutoPicture, texts::Automatic);
}

void CTickRSInfoWnd::LoadRows(CStockKey& key, Start start)
{
    // A mere reload keeps the user's choice.
    m_keepsCentred = m_keepsCentred || start == Start::Shown || start == Start::NewSymbol;
    key.UpdateDBData(ItemSupportLevels);
    CStockKey::AddInfoData(InfoLevelNames);
    // Fills the rows with what is already there; data that arrives later comes through TakeChange.
    ReadLevels(key);
}

void CTickRSInfoWnd::ReadLevels(CStockKey& key)
{
    m_rows.clear();
    for (int item = 0; item < key.GetDBItemCount(ItemSupportLevels) && std::ssize(m_rows) < MostLevels; ++item) {
        auto* texts = key.GetDBItemStringArrayAt(ItemSupportLevels, item);
        // The first text is the level's key and the second its price. An item without both, or
        // with a price that is not positive, is left out.
        if (int price = texts && texts->GetSize() > 1 ? ParsePrice(key, texts->GetAt(1)) : 0; price > 0)
            m_rows.push_back({ price, texts->GetAt(0) });
    }
    // UpdateCurrentRow searches with the same falling order, so the rows must be sorted before it
    // runs.
    std::ranges::sort(m_rows, std::greater());
    // Without the reset an unchanged price would count as already listed, and its row would be
    // missing from the rebuilt list.
    m_current = {};
    UpdateCurrentRow(key);
}

// The previous close stands in until the first trade, and stays as a level afterwards.
bool CTickRSInfoWnd::UpdateCurrentRow(CStockKey& key)
{
    bool hasTraded = key.GetField(FieldPrice) > 0;
    CTickRSInfoData current { key.GetField(hasTraded ? FieldPrice : FieldReference),
        GetString(hasTraded ? CurrentTextId : PreviousCloseTextId) };
    // Nothing moves while the price is unknown or the same as before.
    if (current.price <= 0 || current == m_current)
        return false;
    m_current = current;
    // The old row is found by its key, not its price. When the first trade follows the previous
    // close the keys differ, so nothing is erased and both rows remain.
    std::erase_if(m_rows, [&](auto& row) { return row.key == current.key; });
    m_rows.insert(std::ranges::lower_bound(m_rows, current, std::greater()), current);
    return true;
}

void CTickRSInfoWnd::TakeChange(CStockKey& key, const DataNotify& notify)
{
    if (notify.AsItemChange())
        ReadLevels(key);
    // UpdateCurrentRow runs here for ticks alone, as ReadLevels has already called it after an
    // item change.
    if (notify.AsItemChange() || notify.GetInfoTable() || (notify.AsTick() && UpdateCurrentRow(key)))
        Rearrange();
}

void CTickRSInfoWnd::OnUserScrolled(bool)
{
    // Centring would otherwise pull the rows back at the next tick that moves the price.
    m_keepsCentred = false;
    m_autoButton.SetCheck(FALSE);
}

void CTickRSInfoWnd::OnAutoCentre()
{
    m_keepsCentred = true;
    Rearrange();
    ReturnFocus();
}

CRect CTickRSInfoWnd::GetScrollBarRect() const
{
    auto strip = GetInnerRect();
    strip.right -= 2;
    strip.left = strip.right - ControlSize;
    // In this display mode there is no strip, and GetTableRect gives its room to the table.
    return IsMainFrameDispMode2(this) ? CRect() : strip;
}

CRect CTickRSInfoWnd::GetTableRect() const
{
    auto table = GetInnerRect();
    if (auto strip = GetScrollBarRect(); !strip.IsRectEmpty())
        table.right = strip.left - 2;
    return table;
}

void CTickRSInfoWnd::Arrange(CStockKey& key)
{
    auto metrics = GetMetrics();
    m_priceWidth = metrics.GetWidth(LabelCell(PriceTitleId));
    // The added point leaves a little room beside the widest price.
    for (auto& row : m_rows)
        m_priceWidth = std::max(m_priceWidth, metrics.GetWidth({ LevelCell(key, row.price, {}).text + "." }));

    m_view.SetRowCount(static_cast<int>(m_rows.size()));
    // The title line is taken off first: a height of 200 with a title of 16 and lines of 14 leaves
    // 13 rows.
    m_view.SetPageRows((GetTableRect().Height() - metrics.GetTextHeight()) / metrics.GetLineHeight());
    // The row is looked up at each layout, because its index changes as the price passes other
    // levels.
    if (auto current = std::ranges::find(m_rows, m_current); m_keepsCentred && current != m_rows.end())
        m_view.CenterOn(static_cast<int>(current - m_rows.begin()));
    m_autoButton.SetCheck(m_keepsCentred);
    PlaceStrip(GetScrollBarRect(), { &m_autoButton });
}

void CTickRSInfoWnd::DrawContent(CDC* dc, CStockKey& key)
{
    auto painter = GetPainter(dc);
    auto line = GetTableRect();
    // Starts with no height, since drawLine moves the top to the former bottom: heights of 16 and
    // 14 give 0 to 16, then 16 to 30.
    line.bottom = line.top;
    auto drawLine = [&](const ValueCell& price, const ValueCell& name, int height) {
        line.top = std::exchange(line.bottom, line.bottom + height);
        painter.Draw(price, { line.left, line.top, std::min(line.left + m_priceWidth, line.right), line.bottom });
        painter.Draw(name, { line.left + m_priceWidth + NameGap, line.top, line.right, line.bottom });
    };
    drawLine(LabelCell(PriceTitleId, table_color::LevelsTitle),
        LabelCell(NameTitleId, table_color::LevelsTitle, DT_LEFT), painter.GetTextHeight());

    auto limits = PriceLimits::Of(key);
    // The text above starts empty, so the top row in view shows its price even if the row scrolled
    // off above has the same one.
    CString above, current = LevelCell(key, m_current.price, limits).text;
    for (int slot = 0; slot < m_view.GetSlotCount(); ++slot) {
        auto& row = m_rows[m_view.RowAt(slot)];
        auto price = LevelCell(key, row.price, limits);
        // Texts are compared, not prices, so index levels that differ in the hidden decimals count
        // as equal.
        if (price.text == current)
            price = { current, table_color::CurrentLevel };
        else if (price.text == LevelCell(key, limits.reference, limits).text)
            price.color = ColorValue;
        // Of neighbouring rows with the same price, the first shows it and the others just their
        // names. The text is stored before the cell is cleared, so a third such row is recognised
        // as well.
        if (std::exchange(above, price.text) == price.text)
            price = {};
        drawLine(price, LabelCell(GetLevelName(row.key), ColorValue, DT_LEFT), painter.GetLineHeight());
    }
}
