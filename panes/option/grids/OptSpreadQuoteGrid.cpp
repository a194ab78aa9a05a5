/*
 * Lists vertical spreads of two option contracts, one per row, and opens an order dialog for the
 * one double-clicked. The rows come from a list that the grid only refers to; COptGrid handles the
 * mouse and calls the overrides here for rows, presses and orders. The header has two bands:
 * RecalcLayout lowers the headings from the bought ask onwards into the second, and the first
 * takes the common headings and the month box. Layout therefore has to run after each change of
 * columns or fonts, or the box and headings would no longer match.
 */
#include "panes/option/grids/OptSpreadQuoteGrid.h"

#include "libs/controls/FontRef.h"
#include "libs/market/Fields.h"
#include "libs/quotes/StockKeyPool.h"
#include "panes/option/grids/OptionOrders.h"
#include "panes/option/grids/Spreads.h"
#include "panes/option/OptionModeData.h"
#include "shell/IMainFrame.h"
#include "ui/grid/GridColors.h"
#include "ui/grid/GridLook.h"
#include "ui/grid/QuoteCellDraw.h"

IMPLEMENT_DYNAMIC(COptSpreadQuoteGrid, COptGrid)

namespace {

struct Heading {
    UINT text;
    int characters; // at least as wide as so many ideographs
    int field = 0; // of a leg's quote; 0: computed
    bool isOfBought = false;
};

constexpr UINT LossText = 43411, ProfitText = 43412, RewardText = 43413, BreakEvenText = 43414, ClosingText = 43415,
               OpeningText = 43416, BoughtText = 43417, AskText = 43418, VolumeText = 43419, StrikeText = 43420,
               SoldText = 43421, BidText = 43422;

// Stands in the order of SpreadColumn, which is used as the index. An entry left out at the end
// would compile and become an empty heading.
constexpr std::array<Heading, SpreadColumnCount> Headings { { { LossText, 6 }, { ProfitText, 6 }, { RewardText, 7 },
    { BreakEvenText, 7 }, { ClosingText, 5 }, { OpeningText, 5 }, { AskText, 5, market::FieldAsk, true },
    { VolumeText, 5, market::FieldBestAskVolume, true }, { StrikeText, 5 }, { StrikeText, 5 },
    { BidText, 5, market::FieldBid }, { VolumeText, 5, market::FieldBestBidVolume } } };

constexpr int GroupSize = 2, Bands = 2;
constexpr int ColorAtTheMoney = 466;

const Heading& HeadingOf(int column)
{
    return Headings[column];
}

bool IsStrike(int column)
{
    return column == SpreadBoughtStrike || column == SpreadSoldStrike;
}

}

// The list is kept by reference, so it must outlive the grid, and changes to it show with the next
// painting.
COptSpreadQuoteGrid::COptSpreadQuoteGrid(IOptionPane& pane, const std::vector<SpreadRow>& rows)
    : COptGrid(pane, SpreadGridId)
    , m_rows(rows)
{
}

BOOL COptSpreadQuoteGrid::Create()
{
    constexpr DWORD Style = WS_CHILD | WS_VISIBLE | WS_VSCROLL | CBS_DROPDOWNLIST | CBS_OWNERDRAWFIXED | CBS_HASSTRINGS;
    if (!COptGrid::Create() || !m_monthBox.Create(Style, CRect(), this, SpreadMonthComboId))
        return FALSE;
    // The grid is the parent, but the box is to report its selections to the pane, which is
    // therefore made its owner.
    m_monthBox.SetOwner(&m_pane.GetWnd());
    m_monthBox.SetNotifyToOwner(TRUE);
    // There are no columns yet, so the layout in here returns early. SetSavedColumns then adds
    // them and lays them out in full.
    ApplyLooks();
    SetSavedColumns();
    return TRUE;
}

void COptSpreadQuoteGrid::ApplyLooks()
{
    constexpr int BoxMargins = 4;
    auto* font = GetFontOf(FontDigit);
    if (font) {
        m_monthBox.SetFont(font->GetFont());
        // For a combo box, item -1 is the closed field and item 0 stands for all lines of the
        // list, as they share one height.
        for (auto item : { -1, 0 })
            m_monthBox.SetItemHeight(item, static_cast<UINT>(GetTextHeight() + BoxMargins));
    }
    if (auto* colors = m_pane.GetColors()) {
        m_colorSet = colors;
        m_monthBox.SetComboBackClr(colors->GetColor(ColorHeader));
        m_monthBox.SetComboForeClr(colors->GetColor(ColorHeaderText));
        m_monthBox.SetComboBorderClr(colors->GetColor(ColorHeaderLight));
    }
    RecalcLayout();
    Invalidate();
}

// ---- Columns

void COptSpreadQuoteGrid::SetSavedColumns()
{
    auto* font = GetFontOf(FontText);
    // Having a font also proves that there are settings, which are used below without another
    // check.
    if (!font)
        return;
    auto unit = static_cast<int>(font->CalcTextSizeCached(nullptr, "國").cx);
    std::vector<CString> titles;
    std::vector<UINT> widths;
    for (auto& heading : Headings) {
        titles.push_back(GetString(heading.text));
        auto textWidth = static_cast<int>(font->CalcTextSizeCached(nullptr, titles.back()).cx);
        // With a unit of 15, a heading of 6 characters gets at least 90. If its text is 85 wide,
        // it needs 85 + 12 = 97 and gets that.
        widths.push_back(static_cast<UINT>(std::max(heading.characters * unit, textWidth + unit * 4 / 5)));
    }
    auto& saved = m_pane.GetOptionData()->GetSpreadQuoteGridColWidths();
    // Saved widths count only if there is one for each column; otherwise all of them are dropped
    // for the computed ones.
    SetColumns(titles, saved.size() == widths.size() ? saved : widths);
}

void COptSpreadQuoteGrid::FitColumns()
{
    auto* font = GetFontOf(FontDigit);
    if (!font)
        return;
    auto margin = font->CalcTextSizeCached(nullptr, "國").cx;
    for (int column = 0; column < GetColumnCount(); ++column) {
        // Starts from the present width, so a column can grow here but not shrink.
        int width = m_columns[column].width;
        for (auto& row : m_rows) {
            auto& text = row.cells[column].text;
            width = std::max<int>(width, font->CalcValueSizeCached(nullptr, text).cx + margin);
        }
        SetColumnWidth(column, width);
    }
    RecalcLayout();
    Invalidate();
    m_pane.SaveColumnWidths();
}

// The box with the months has to be readable, so its two columns share what they lack.
void COptSpreadQuoteGrid::RecalcLayout()
{
    constexpr int ArrowAndMargins = 26;
    auto* font = GetFontOf(FontDigit);
    // Columns are added one by one, and the strike columns can be indexed only when all are there.
    if (GetColumnCount() != SpreadColumnCount || !font)
        return;
    auto& first = m_columns[SpreadBoughtStrike];
    auto& second = m_columns[SpreadSoldStrike];
    int needed = font->CalcTextSizeCached(nullptr, "2000/00W00").cx + ArrowAndMargins;
    // If 100 is needed and the columns have 40 and 45, 15 is missing: the first gets 7 and the
    // second 8, so the odd pixel is not lost. The new widths are stored in the columns, so
    // GetWidths returns them too.
    if (auto missing = needed - first.width - second.width; missing > 0) {
        first.width += missing / 2;
        second.width += missing - missing / 2;
    }
    COptGrid::RecalcLayout();
    // Has to follow the base layout, which sets the rectangles. The columns before these keep
    // headings of full height.
    for (int column = SpreadBoughtAsk; column < SpreadColumnCount; ++column)
        m_columns[column].rect.top = GetBandHeight();
    PlaceMonthBox();
}

int COptSpreadQuoteGrid::GetHeaderHeight() const
{
    constexpr int Margins = 6;
    // Text 14 high gives bands of 20 and a header of 40. The factor has to agree with the halving
    // in GetBandHeight.
    return Bands * (GetTextHeight() + Margins);
}

CRect COptSpreadQuoteGrid::GetGroupRect(int firstColumn) const
{
    CRect group;
    for (int column = firstColumn; column < firstColumn + GroupSize; ++column) {
        // Only columns in view count, so a group cut by scrolling shrinks to its visible part.
        // With none in view the result is empty, which callers take as a sign to draw or show
        // nothing.
        if (m_columns[column].inView)
            group = group | m_columns[column].rect;
    }
    group.top = 0;
    group.bottom = group.IsRectEmpty() ? 0 : GetBandHeight();
    return group;
}

void COptSpreadQuoteGrid::PlaceMonthBox()
{
    constexpr int DroppedRows = 10;
    // Layout may run before the box has been created.
    if (!m_monthBox.GetSafeHwnd())
        return;
    auto place = GetGroupRect(SpreadBoughtStrike);
    m_monthBox.ShowWindow(place.IsRectEmpty() ? SW_HIDE : SW_SHOWNA);
    // The height given to a combo box includes its dropped list, so ten bands leave room for the
    // months below the closed field.
    m_monthBox.MoveWindow(place.left, place.top, place.Width(), DroppedRows * GetBandHeight());
}

// ---- Painting

void COptSpreadQuoteGrid::DrawHeader(const CRect& header, CDC* dc, const CRect& clip)
{
    // The common headings go on top of what the base class draws, so they come second. The strikes
    // have none here, as the month box covers their place.
    COptGrid::DrawHeader(header, dc, clip);
    auto* font = GetFontOf(FontText);
    if (!font || !m_colorSet || GetColumnCount() != SpreadColumnCount)
        return;
    for (auto [column, text] : { std::pair(SpreadBoughtAsk, BoughtText), std::pair(SpreadSoldBid, SoldText) }) {
        auto group = GetGroupRect(column);
        if (group.IsRectEmpty())
            continue;
        dc->Draw3dRect(&group, m_colorSet->GetColor(ColorHeaderLight), m_colorSet->GetColor(ColorHeaderShadow));
        DrawGridLabel(dc, font->GetFont(), m_colorSet->GetColor(ColorHeaderText), GetString(text), group, DT_CENTER);
    }
}

void COptSpreadQuoteGrid::DrawHeaderCell(int column, const CRect& cell, CDC* dc)
{
    if (auto* font = GetFontOf(FontText); font && m_colorSet)
        DrawGridHeading(dc, *m_colorSet, cell, { .title = m_columns[column].title, .font = font });
}

const SpreadRow* COptSpreadQuoteGrid::GetRow(int row) const
{
    auto index = std::max(m_pane.GetScrollTop(), 0) + row;
    return row >= 0 && index < std::ssize(m_rows) ? &m_rows[index] : nullptr;
}

void COptSpreadQuoteGrid::DrawGridCell(int line, int column, const CRect& rect, CDC* dc)
{
    auto* row = GetRow(line);
    GridCell cell { line, column, rect };
    if (!row)
        return;
    auto& item = row->cells[column];
    auto& heading = HeadingOf(column);
    // Finds the leg of a quote column. If the strategy buys the lower strike, the ask belongs to
    // the lower leg and the bid to the higher; if it sells the lower one, both comparisons turn
    // round.
    auto isLower = heading.isOfBought == BuysLowerStrike(m_pane.GetOptionData()->SpreadQuoteType);
    auto& leg = isLower ? row->lower : row->higher;
    int color = -1;
    // The strike at the money is found by comparing texts, so both must be formatted alike. Among
    // computed values "-12" gets ColorDown, while "--" and the break-even stay plain. Quotes keep
    // -1, the default of DrawContent.
    if (IsStrike(column))
        color = item.text == m_pane.FindAtTheMoneyStrike() ? ColorAtTheMoney : ColorPlain;
    else if (heading.field == 0)
        color = column != SpreadBreakEven && item.text.Left(1) == "-" && item.text != "--" ? ColorDown : ColorPlain;
    DrawContent(dc, cell,
        { .field = heading.field, .key = m_pane.GetContractPool().GetPoolStockKey(leg.symbol), .item = &item }, color);
}

// ---- Orders

void COptSpreadQuoteGrid::NotePressed(const std::optional<GridCell>& cell)
{
    auto* row = cell ? GetRow(cell->row) : nullptr;
    // A copy of the whole row, so that the order gets the price seen at the first click, even if
    // the list changes before the second.
    m_pressed = row ? std::optional(*row) : std::nullopt;
}

bool COptSpreadQuoteGrid::IsPressed(const GridCell& cell) const
{
    auto* row = GetRow(cell.row);
    // Compares the legs and not the cells: a price that ticks between the clicks does not stop the
    // trade, but another spread on that line does.
    return row && m_pressed && row->lower == m_pressed->lower && row->higher == m_pressed->higher;
}

bool COptSpreadQuoteGrid::OfferToTrade(const GridCell& cell, bool onlyAsks)
{
    // A trade needs a noted press, as an empty optional must not be dereferenced. OnLButtonDblClk
    // makes sure of it by calling IsPressed first.
    auto* row = onlyAsks ? GetRow(cell.row) : &*m_pressed;
    auto* frame = GetMainFrameOf(this);
    if (!row || !frame || cell.column != SpreadOpeningPrice)
        return false;
    auto* key = m_pane.GetContractPool().GetPoolStockKey(row->lower.symbol);
    auto& price = row->cells[SpreadOpeningPrice].text;
    // The frame is only asked, with the lower leg standing for the spread. A row without an
    // opening price, shown as "--", cannot be traded.
    if (!key || price == "--" || !frame->FillTradePaneFromQuote(key, market::FieldPrice, true))
        return false;
    if (!onlyAsks) {
        auto order = MakeSpreadOrder(m_pane.GetOptionData()->SpreadQuoteType, *row, std::atof(price));
        // The order is a local built from the copied row, and nothing of the grid is used once the
        // dialog has been opened.
        frame->OpenOrderDialog(&order);
    }
    return true;
}
