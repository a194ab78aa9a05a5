/*
 * Draws the odd-lot chart and, above it, a one-line title with quote cells, a status badge and an
 * option button. The event handlers let the base class do its work and then call UpdateTitle,
 * which builds a new title, compares it with the former one and repaints either the differences or
 * the whole window. The options aren't stored here but in the pane's settings: IsOptionOn reads
 * them for the menu, OnChartOption writes them, and GetChartOptions turns them into what the chart
 * shall show.
 */
#include "panes/tick/children/OddTickChart.h"

#include "libs/quotes/StockKey.h"
#include "libs/text/Texts.h"
#include "panes/tick/children/OddLotItems.h"
#include "panes/tick/quotes/OddLotCells.h"
#include "panes/tick/TickModeData.h"
#include "platform/ctl/popup.h"
#include "platform/gdi/guards.h"
#include "platform/win/menu.h"
#include "ui/table/TradeStatusMark.h"
#include "util/FontMgr2.h"
#include "util/Values.h"

using namespace market;

namespace {

constexpr UINT OptionButtonId = 8988, OptionMenu = 26514, OptionPictures = 84;
constexpr int PictureSize = 13, OddLotTitleGap = 8, GapBelowTitle = 6;

// The ids run without a gap from 26515 to 26519, and both the message map and the loop in
// OnOptionButton go from the first to the last. A new option belongs between them, with a branch
// of its own in IsOptionOn and OnChartOption, whose last branch takes any other id for a scale.
enum OptionCommand : UINT { // of the menu
    OptionBoardLots = 26515,
    OptionDifferences,
    OptionMarks,
    OptionAutomaticScale,
    OptionLimitScale,
};

// Of the title: against the board lots' reference. The user gets odd lots as late as board lots, whose price tells it
// by a letter.
MarkedCell ReadTitleValue(CStockKey& key, const CColorSet& colors, int field)
{
    constexpr std::string_view LateMarks = "edc";
    auto cell = ReadOddLotValue(key, colors, field);
    // The other fields, and a price that isn't there yet, keep the cell as it was read.
    if (field != FieldOddLotPrice || !key.HasPrice(key.GetField(field)))
        return cell;
    // The up and down limits stay those of odd lots. Only the reference is replaced, and before
    // the cell is made, since QuotePriceCell takes it from here.
    auto limits = PriceLimits::OfOddLots(key);
    limits.reference = key.GetField(FieldReference);
    cell.value = QuotePriceCell(key, field, limits);
    auto boardLot = ReadOddLotValue(key, colors, FieldPrice);
    // Only the letter and its colour are taken over; the price shown is still that of the odd
    // lots.
    if (LateMarks.find(boardLot.mark) != std::string_view::npos) {
        cell.mark = boardLot.mark;
        cell.markColor = boardLot.markColor;
    }
    return cell;
}

}

IMPLEMENT_DYNCREATE(COddTickChart, CTickChartWnd)

BEGIN_MESSAGE_MAP(COddTickChart, CTickChartWnd)
ON_WM_CREATE()
ON_WM_SIZE()
ON_COMMAND(OptionButtonId, OnOptionButton)
ON_COMMAND_RANGE(OptionBoardLots, OptionLimitScale, OnChartOption)
END_MESSAGE_MAP()

int COddTickChart::OnCreate(const CREATESTRUCT* create)
{
    // A result of -1 makes Windows give up the creation of the window.
    if (CTickChartWnd::OnCreate(create) == -1)
        return -1;
    // Made without WS_VISIBLE and without a size: PlaceOptionButton gives it a place and shows it
    // once there is a title.
    if (!m_optionButton.Create("", WS_CHILD | WS_CLIPSIBLINGS | BS_CENTER, CRect(), this, OptionButtonId))
        return -1;
    m_optionButton.SetXButtonStyle(xtpButtonFlat, FALSE);
    return 0;
}

// ---- The chart ----------------------------------------------------------------------------------------------------

TickChartOptions COddTickChart::GetChartOptions(CTickModeData& settings, CStockKey& key) const
{
    auto options = TickChartOptions::ReadPricesOnly(settings, key);
    options.sessions.MergeOddSessions(key);
    options.tradeSet = SetOddLotTrades;
    options.minutes = SeriesSource::OfBars(key, SetOddLotBars);
    // Has to follow the merging of the sessions above, because the slot is chosen from their joint
    // length.
    options.minutes.slotSeconds = ChooseSlotSeconds(options.sessions.GetLength(), GetWidestScreen());
    options.hasTickAxis = options.prefersSeconds = false;
    options.shape = PriceLine::Closes;
    // With either limit missing the scale follows the data, though the menu still ticks the scale
    // of limits, which it reads from the settings alone.
    bool hasLimits = key.HasPrice(key.GetField(FieldUpLimit)) && key.HasPrice(key.GetField(FieldDownLimit));
    options.scaleMode = IsOptionOn(OptionLimitScale) && hasLimits ? ScaleOfLimits : ScaleOfData;
    options.volume = VolumeLayout::Apart;
    options.otherPriceSet = settings.GetShowTickChartForOdd() ? SetMinutes : 0;
    options.showsOddDifference = settings.GetShowOddPriceDifForOdd();
    options.marksPrices = settings.GetShowHighLowPriceForOdd();
    options.showsStatus = true;
    return options;
}

CRect COddTickChart::GetChartBounds() const
{
    auto bounds = CTickChartWnd::GetChartBounds();
    bounds.top = GetTitleRect().bottom + GapBelowTitle;
    return bounds;
}

void COddTickChart::OnShowChild(bool isShown)
{
    if (isShown)
        Subscribe(SetTrades);
    CTickChartWnd::OnShowChild(isShown);
    UpdateTitle();
}

void COddTickChart::OnSymbolChange()
{
    Subscribe(SetTrades);
    CTickChartWnd::OnSymbolChange();
    UpdateTitle();
}

void COddTickChart::OnReload()
{
    CTickChartWnd::OnReload();
    UpdateTitle();
}

void COddTickChart::OnFontChange()
{
    CTickChartWnd::OnFontChange();
    UpdateTitle();
}

void COddTickChart::OnColorChange()
{
    CTickChartWnd::OnColorChange();
    // Without a former title to compare with, UpdateTitle goes on to PlaceOptionButton, which
    // loads the bitmap for the new colours.
    m_title.reset(); // its button has another picture
    UpdateTitle();
}

void COddTickChart::OnModeDataChanged()
{
    CTickChartWnd::OnModeDataChanged();
    UpdateTitle();
}

void COddTickChart::OnSize(UINT type, int width, int height)
{
    CTickChartWnd::OnSize(type, width, height);
    UpdateTitle();
}

void COddTickChart::OnRwDataNotify(const DataNotify& notify, bool isForPaneSymbol)
{
    CTickChartWnd::OnRwDataNotify(notify, isForPaneSymbol);
    if (isForPaneSymbol)
        UpdateTitle();
}

bool COddTickChart::DrawUnsupportedNotice(CDC* dc)
{
    if (HasOddLotSession(GetStockKey()) && IsChildTypeAvailable())
        return false;
    DrawNotice(dc, FormatText(GetString(texts::PageNotSupported), GetTickChildTitle(ChildOddChart)));
    return true;
}

bool COddTickChart::DrawRealtimeNotice(CDC* dc, CStockKey* key)
{
    return key && DrawEntitlementNotice(dc, *key, GetTickChildTitle(ChildOddChart));
}

void COddTickChart::OnDraw(CDC* dc)
{
    CTickChartWnd::OnDraw(dc);
    // Drawn after the base class, so that nothing it paints covers the title.
    DrawTitle(*dc);
}

void COddTickChart::Print(CDC* dc, int scale)
{
    CTickChartWnd::Print(dc, scale);
    DrawTitle(*dc);
}

// ---- The title ----------------------------------------------------------------------------------------------------

CRect COddTickChart::GetTitleRect() const
{
    constexpr int Margin = 6;
    // Names the base class on purpose: the override in this class calls GetTitleRect, and the two
    // would call each other without end.
    auto title = CTickChartWnd::GetChartBounds();
    // A font 14 pixels high gives a title of 20; a negative height counts as zero.
    title.bottom = title.top + std::max(0, GetFontHeight(nullptr, FontText)) + Margin;
    return title;
}

void COddTickChart::PlaceOptionButton()
{
    auto title = GetTitleRect();
    // About three quarters of a line: a height of 14 gives (42 + 6) / 4 = 12 pixels.
    int side = (3 * GetFontHeight(nullptr, FontText, false, true) + 6) / 4;
    // A title narrower than the button hides it, as does having no title.
    bool isShown = m_title && title.Width() >= side;
    if (isShown) {
        m_optionButton.SetBitmap(OptionPictures, PictureSize, PictureSize, GetColorSet()->GetStyleColumn());
        m_optionButton.MoveWindow(CRect(CPoint(title.left, title.CenterPoint().y - side / 2), CSize(side, side)));
    }
    m_optionButton.ShowWindow(isShown ? SW_SHOWNA : SW_HIDE);
}

void COddTickChart::UpdateTitle()
{
    // A call that comes before OnCreate has made the button, such as from an early change of size,
    // leaves the title alone.
    if (!m_optionButton.GetSafeHwnd())
        return;
    // A null key stands for every reason to have no title: no chart, no colours or no odd-lot
    // session.
    auto* key = GetChart() && GetColorSet() && HasOddLotSession(GetStockKey()) ? GetStockKey() : nullptr;
    auto before = std::exchange(m_title, key ? MakeTitle(*key) : nullptr);
    // With the area unchanged the button can stay where it is, and only the cells that differ are
    // repainted.
    if (m_title && before && m_title->cells.GetArea() == before->cells.GetArea()) {
        for (auto& rect : m_title->cells.FindChanges(before->cells))
            Repaint(&rect);
        // Repainted even if no cell differs, because its state is read from the key while drawing
        // and isn't part of the cells that were compared.
        return Repaint(&m_title->badge);
    }
    PlaceOptionButton();
    Repaint();
}

// What doesn't fit any more is left out, the least important first.
std::unique_ptr<COddTickChart::Title> COddTickChart::MakeTitle(CStockKey& key) const
{
    constexpr int ByImportance[]
        = { FieldOddLotPrice, FieldOddLotChange, FieldOddLotVolume, FieldOddLotChangeRatio, FieldOddLotTime };
    constexpr int ByPlace[]
        = { FieldOddLotTime, FieldOddLotPrice, FieldOddLotChange, FieldOddLotChangeRatio, FieldOddLotVolume };

    auto area = GetTitleRect();
    auto title = std::make_unique<Title>(CellSheet({ *GetFontRef(FontText), *GetFontRef(FontDigit) }, area), CRect());
    auto& cells = title->cells;
    int line = area.Height();
    // Cuts the next piece off the line and moves `left` behind it: from 20, a width of 50 returns
    // 20 to 70 and leaves `left` at 70.
    auto place = [&](int& left, int width) {
        left += width;
        return CRect(left - width, area.top, left, area.bottom);
    };

    CString symbol;
    key.GetID(symbol);
    auto name = LabelCell(
        FormatSymbolTitle(symbol, {}, GetModeData()->GetShowSymbolID()) + " " + GetTickChildTitle(ChildOddChart),
        ColorQuoteTitle, DT_LEFT);
    name.userColor = GetSymbolColor(symbol, GetColorSet());
    // Keeps a square as high as the title free for the option button, which PlaceOptionButton puts
    // at the left edge.
    int left = area.left + line;
    cells.Add(name, place(left, std::min<int>(cells.GetWidth(name), area.right - left)));
    // The square is reserved whether or not there is a mark to paint, so the values don't shift
    // when one appears.
    title->badge = place(left, line);

    std::map<int, MarkedCell> values;
    // With a room of 200 and cells that take 70, 60, 50 and 40 with their gaps, 130, 70, 20 and
    // -20 remain: price, change and volume stay. The ratio ends the loop, so the time goes too,
    // even if it would have fitted alone.
    int room = area.right - left;
    for (int field : ByImportance) {
        auto cell = ReadTitleValue(key, *GetColorSet(), field);
        // The unit is added before the cell is measured, so that its width counts.
        if (field == FieldOddLotVolume)
            cell.value.text += GetString(texts::Shares);
        room -= cells.GetWidth(cell) + OddLotTitleGap;
        if (room < 0)
            break;
        values.emplace(field, cell);
    }
    // The second pass places in reading order what the first has kept. A field left out takes no
    // gap either.
    for (int field : ByPlace) {
        if (auto value = values.find(field); value != values.end()) {
            cells.AddMarked(value->second, place(left, cells.GetWidth(value->second)));
            left += OddLotTitleGap;
        }
    }
    return title;
}

void COddTickChart::DrawTitle(CDC& dc)
{
    if (!m_title || !dc.RectVisible(GetTitleRect()))
        return;
    {
        // The block ends the painter before another font is selected into the same device context.
        CellPainter painter(&dc, *GetColorSet(), CellMetrics(*GetFontRef(FontText), *GetFontRef(FontDigit)));
        m_title->cells.Draw(painter);
    }
    CContextObjHandler<CFont> font(&dc, GetFontRef(FontText)->GetFont());
    auto badge = m_title->badge;
    PaintTradeStatusMark(&dc, &badge, GetStockKey(), GetColorSet());
}

// ---- Options ------------------------------------------------------------------------------------------------------

bool COddTickChart::IsOptionOn(UINT id) const
{
    auto* settings = GetModeData();
    // Without settings the id becomes 0, which no case has, so the pointer isn't used and the
    // answer is false.
    switch (settings ? id : 0) {
    case OptionBoardLots:
        return settings->GetShowTickChartForOdd();
    case OptionDifferences:
        return settings->GetShowOddPriceDifForOdd();
    case OptionMarks:
        return settings->GetShowHighLowPriceForOdd();
    // The two scales are values of one setting, so at most one of them is ticked.
    case OptionAutomaticScale:
        return settings->GetChartCoordTypeForOdd() == 0;
    case OptionLimitScale:
        return settings->GetChartCoordTypeForOdd() == 1;
    default:
        return false;
    }
}

void COddTickChart::OnOptionButton()
{
    CMenu menus;
    if (!menus.LoadMenu(OptionMenu))
        return;
    auto* menu = menus.GetSubMenu(0);
    for (UINT id = OptionBoardLots; id <= OptionLimitScale; ++id)
        menu->CheckMenuItem(id, MF_BYCOMMAND | (IsOptionOn(id) ? MF_CHECKED : MF_UNCHECKED));
    CRect button;
    m_optionButton.GetWindowRect(&button);
    // The menu handles messages while it is open, and one of them may destroy this window. The
    // guard is asked before a member is touched again.
    WindowGuard alive(this);
    UINT chosen = DropPopupMenu(*menu, button, *this);
    if (alive && chosen)
        OnChartOption(chosen);
}

void COddTickChart::OnChartOption(UINT id)
{
    auto* settings = GetModeData();
    if (!settings)
        return;
    // The first three options flip with each choice. The scales are set instead, so choosing the
    // current one again changes nothing.
    if (id == OptionBoardLots)
        settings->SetShowTickChartForOdd(!IsOptionOn(id));
    else if (id == OptionDifferences)
        settings->SetShowOddPriceDifForOdd(!IsOptionOn(id));
    else if (id == OptionMarks)
        settings->SetShowHighLowPriceForOdd(!IsOptionOn(id));
    else
        settings->SetChartCoordTypeForOdd(id == OptionLimitScale ? 1 : 0);
    NotifyPageChanged();
    // Called directly, so the chart and its title follow the new setting at once.
    OnModeDataChanged();
}

// ---- For the tools ------------------------------------------------------------------------------------------------

// Each column of the volume is a minute, however many trades it had.
std::optional<LogicPoint> COddTickChart::SnapPoint(int area, const LogicPoint& from, int bars, int rows)
{
    constexpr int Minute = 60;
    // Stays empty outside the volume area, and then the step goes to the base class as it came.
    auto trades = area == VolumeArea ? GetTickList() : std::nullopt;
    auto shown = GetShownBars();
    int step = bars < 0 ? -1 : 1, to = from.BarIndex + bars;
    // Whole division puts times of one minute together: 34205 and 34230 both give 570, 34262 gives
    // 571.
    auto isSameMinute
        = [&](int bar) { return trades->GetTime(bar) / Minute == trades->GetTime(from.BarIndex) / Minute; };
    // Goes on until the bar lies in another minute or the shown bars end. With those three trades,
    // one step right from the first passes the second and ends at the third, so the base class
    // gets 2 bars instead of 1. `trades` is tested first, as isSameMinute needs it.
    while (trades && bars != 0 && shown.Contains(to + step) && isSameMinute(to))
        to += step;
    return CTickChartWnd::SnapPoint(area, from, to - from.BarIndex, rows);
}

bool COddTickChart::CanUseTool(int tool) const
{
    return HasOddLotSession(GetStockKey()) && CTickChartWnd::CanUseTool(tool);
}

CString COddTickChart::FormatAxisValue(int area, double value) const
{
    // Without a plot the base class formats volumes too, since the key is taken from the chart.
    return GetPlot() && area == VolumeArea ? FormatOddLots(GetChart()->GetKey(), value, FieldLastVolume)
                                           : CTickChartWnd::FormatAxisValue(area, value);
}

CString COddTickChart::GetSymbolInfoText(int, const LogicPoint& point) const
{
    return GetPlot() ? DescribeOddLot(GetChart()->GetTicks(), point.BarIndex) : CString();
}

std::vector<CInspectItem> COddTickChart::GetInspectItems(int area, const LogicPoint& point) const
{
    if (!GetPlot() || !GetColorSet())
        return {};
    auto items = BuildOddLotItems(*GetChart(), *GetColorSet(), point.BarIndex, area, point.Value);
    if (GetModeData() && GetModeData()->GetShowTickChartForOdd() && GetStockKey()) {
        // The board lots have bars of their own, so they are put on this chart's axis and looked
        // up by time, not by the index of the bar.
        TickList boardLots(*GetStockKey(), GetChart()->GetSeries().GetAxis());
        AddBoardLotItems(items, boardLots, *GetColorSet(), point.Time);
    }
    return items;
}
