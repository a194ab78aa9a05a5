/*
 * Draws a price ladder from the lines its owner hands to ShowLines, and turns presses, double
 * clicks, scrolling and button clicks into calls on that owner. A press runs from OnMouseActivate
 * through BeginPress, which stores the cell and its price, to EndPress, which reports it if the
 * pointer is still over the same cell. m_lines holds what is to be drawn and m_prices the prices
 * that count as seen; presses go by the latter, so that a moving ladder does not change what the
 * user meant. CreateLadder comes before everything else, since the other methods use the paint
 * manager, columns and buttons that it makes.
 */
#include "trade/ladder/QTQotReportCtrl4.h"

#include "libs/quotes/PriceAge.h"
#include "libs/tradegrid/ActionCells.h"
#include "platform/base/clock.h"
#include "platform/toolkit/core/PaintManager.h"
#include "platform/win/keyboardstays.h"
#include "trade/ladder/QuickTradeRec3.h"

#include <cmath>

IMPLEMENT_DYNCREATE(CQTQotRepPaintMgr4, CQotRepPaintMgr)
IMPLEMENT_DYNCREATE(CQTQotReportCtrl4, CQotReportCtrl)

BEGIN_MESSAGE_MAP(CQTQotReportCtrl4, CQotReportCtrl)
ON_WM_SIZE()
ON_WM_MOUSEACTIVATE()
ON_WM_LBUTTONDOWN()
ON_WM_LBUTTONUP()
ON_WM_LBUTTONDBLCLK()
ON_WM_RBUTTONDOWN()
ON_WM_RBUTTONUP()
ON_WM_RBUTTONDBLCLK()
ON_WM_MOUSEMOVE()
ON_WM_MOUSELEAVE()
ON_WM_CANCELMODE()
ON_WM_VSCROLL()
ON_WM_MOUSEWHEEL()
ON_WM_TIMER()
ON_WM_KEYDOWN()
ON_WM_SETFOCUS()
ON_WM_KILLFOCUS()
END_MESSAGE_MAP()

namespace {

// OnTimer hands every other timer id to the base class, so this one must differ from the ids used
// there.
constexpr UINT_PTR FlashTimer = 1;
constexpr UINT FlashStepMs = 100;
constexpr std::int64_t FlashMicroseconds = 500'000;
constexpr std::int64_t AimMicroseconds = 2'000'000; // so long after its last move the pointer still aims
constexpr int PreferredRows = 13, PreferredMargin = 7;

constexpr UINT BuyText = 60525, SellText = 60526, BuyAtLimitText = 60531, SellAtLimitText = 60532;

struct BarButton {
    UINT id, captionId;
    int lastColumn; // above it; -1: in the line of the price box
};
// The order matters to LayOutBars: in the upper line each button begins where the one before it
// ended, so these entries run from left to right with a growing lastColumn. The entries with -1
// fill the lower line in the same way.
constexpr BarButton BarButtons[] = {
    { CancelMitBuys, 60490, MitBuys },
    { CancelBuys, 60510, OwnBuys },
    { BuyNow, BuyText, BidVolume },
    { ToggleCentre, 59687, PriceCell },
    { SellNow, SellText, AskVolume },
    { CancelSells, 60513, DeleteSells },
    { CancelMitSells, 60491, DeleteMitSells },
    { BuyAtBid, 60527, -1 },
    { BuyAtAsk, 60528, -1 },
    { BuyAtTyped, 60516, -1 },
    { SellAtTyped, 60517, -1 },
    { SellAtAsk, 60530, -1 },
    { SellAtBid, 60529, -1 },
};
// The lower line has seven equal cells: six buttons and, in the middle one (counted from 0), the
// price box.
constexpr int EntryCells = 7, PriceBoxCell = 3;

// The widths are only a starting point: FitColumns adds the same number of pixels to each column
// but the price, which takes the rest.
const ZoltFieldReport Columns[] = {
    { RUNTIME_CLASS(CQotReportCol), DeleteMitBuys, 60500, 38, -1, false },
    { RUNTIME_CLASS(CQotReportCol), MitBuys, 60509, 52, -1, false },
    { RUNTIME_CLASS(CQotReportCol), DeleteBuys, 60500, 38, -1, false },
    { RUNTIME_CLASS(CQotReportCol), OwnBuys, 60501, 52, -1, false },
    { RUNTIME_CLASS(CQotReportCol), BidVolume, 60507, 52, -1, false },
    { RUNTIME_CLASS(CQotReportCol), PriceCell, 60503, 61, -1, false },
    { RUNTIME_CLASS(CQotReportCol), AskVolume, 60508, 52, -1, false },
    { RUNTIME_CLASS(CQotReportCol), OwnSells, 60505, 52, -1, false },
    { RUNTIME_CLASS(CQotReportCol), DeleteSells, 60506, 38, -1, false },
    { RUNTIME_CLASS(CQotReportCol), MitSells, 60509, 52, -1, false },
    { RUNTIME_CLASS(CQotReportCol), DeleteMitSells, 60506, 38, -1, false },
};

}

// As many rows as fit share the whole height; the first of them take the pixels that are left over.
int CQTQotRepPaintMgr4::GetRowHeight(CDC* dc, CXTPReportRow* row, int width)
{
    int least = CQotRepPaintMgr::GetRowHeight(dc, row, width);
    auto* control = row->GetControl();
    int room = control->GetReportRectangle().Height();
    int rows = std::min(std::max(1, room / least), control->GetRows()->GetCount());
    int line = row->GetIndex() - control->GetTopRowIndex();
    // An area lower than a single row keeps the least height rather than squeezing the row. Rows
    // above the top one have a negative line and get no extra pixel.
    return room < least ? least : room / rows + (line >= 0 && line < room % rows);
}

// ---- Making -----------------------------------------------------------------------------------------------------

BOOL CQTQotReportCtrl4::CreateLadder(CWnd* parent, UINT id, ILadderGridOwner* owner)
{
    m_owner = owner;
    auto* look = new CQTQotRepPaintMgr4;
    look->SetBarHeight(22);
    SetPaintManager(look);
    if (!Create(parent, id, {}, WS_CHILD | WS_VISIBLE | WS_TABSTOP))
        return FALSE;
    ShowFooter();
    ShowHorizontalScrollBar(FALSE);
    auto* header = GetReportHeader();
    header->m_allowsResize = header->m_allowsReorder = header->m_allowsSort = FALSE;
    if (!CCustomReportHeader::InitHeader(this, Columns))
        return FALSE;
    // In virtual mode this one record stands for every row, so it keeps no prices; OnPrepareCell
    // fills each cell just before it is drawn.
    SetVirtualMode(new CQuickTradeRec3, 0);

    auto* font = XTPPaintManager()->GetRegularFont();
    // Made at full size in one go, because windows get attached to these objects and they must not
    // move afterwards. Until here the vector is empty, which is how OnSize knows that there is
    // nothing to lay out yet while Create runs.
    m_buttons = std::vector<CXTButton>(std::size(BarButtons));
    for (std::size_t i = 0; i < m_buttons.size(); ++i) {
        auto& button = m_buttons[i];
        constexpr DWORD Style = WS_CHILD | WS_VISIBLE | BS_NOTIFY; // the rest of a double click presses nothing
        if (!button.Create(GetString(BarButtons[i].captionId), Style, CRect(), this, BarButtons[i].id))
            return FALSE;
        button.SetXButtonStyle(xtpButtonUseTheme | (BarButtons[i].id == ToggleCentre ? xtpButtonKeepsPushed : 0));
        button.SetBorderGap(1);
        button.SetFont(font);
    }
    if (!m_priceBox.Create(WS_CHILD | WS_VISIBLE | WS_BORDER | ES_CENTER, CRect(), this, PriceBox))
        return FALSE;
    m_priceBox.SetFont(font);
    return TRUE;
}

// The order of the last steps counts: the font comes first because FitColumns, called by
// ShowColumns, measures the time in it, and LayOutBars comes last because it reads the finished
// column rectangles.
void CQTQotReportCtrl4::ApplySettings(const CQTModeData4& settings)
{
    m_ordersByDoubleClick = settings.ordersByDoubleClick != 0;
    m_cancelsByRightClick = settings.cancelsByRightClick != 0;
    m_isKeyboardOn = settings.isKeyboardOn != 0;
    // Without a spread the count is 1, and IsInSpread then accepts no row but the pressed one,
    // whatever the ticks are.
    m_spreadCount = settings.GetSpreadOrder() ? settings.spreadCount : 1;
    m_spreadTicks = settings.spreadTicks;

    constexpr double Sizes[] = { 1.3, 1, 0.85, 0.75 }; // of the usual font
    LOGFONT font;
    XTPPaintManager()->GetRegularFont()->GetLogFont(&font);
    // A setting outside 0 to 3 takes the nearest size. A height of -12 becomes -16 at 1.3 and -10
    // at 0.85; the sign, which tells Windows how to read the height, is kept.
    font.lfHeight = std::lround(font.lfHeight * Sizes[std::clamp<int>(settings.fontSize, 0, std::size(Sizes) - 1)]);
    GetPaintManager()->SetTextFont(font);
    ShowColumns(settings);
    AdjustLayout();
    LayOutBars();
}

// The height goes for the header and for each of the two button lines, so the room for rows
// changes as well and the buttons must be placed anew.
void CQTQotReportCtrl4::SetBarHeight(int height)
{
    static_cast<CQTQotRepPaintMgr4*>(GetPaintManager())->SetBarHeight(height);
    AdjustLayout();
    LayOutBars();
}

void CQTQotReportCtrl4::SetMarketButtons(bool isStock)
{
    SetDlgItemText(BuyNow, GetString(isStock ? BuyAtLimitText : BuyText));
    SetDlgItemText(SellNow, GetString(isStock ? SellAtLimitText : SellText));
}

// The only place that changes m_isCentred. Scrolling asks the owner to toggle instead of clearing
// the flag, so that the button and the owner stay in step.
void CQTQotReportCtrl4::SetCentred(bool isCentred)
{
    m_isCentred = isCentred;
    m_hasWheel |= !isCentred; // the wheel scrolls once the user has let the price leave the middle
    static_cast<CXTButton*>(GetDlgItem(ToggleCentre))->SetChecked(isCentred);
}

// Adds up the footer, the header, 13 rows of the least height and a margin of 7 pixels.
int CQTQotReportCtrl4::GetPreferredHeight()
{
    CClientDC dc(this);
    auto* look = GetPaintManager();
    // Named with its class to get past the override in CQTQotRepPaintMgr4, which stretches rows to
    // the present height and reads the row, here null.
    return look->GetFooterHeight(this, &dc, 0) + look->GetHeaderHeight(this, &dc, 0)
        + PreferredRows * look->CXTPReportPaintManager::GetRowHeight(&dc, nullptr, 0) + PreferredMargin;
}

// ---- Layout -----------------------------------------------------------------------------------------------------

void CQTQotReportCtrl4::ShowColumns(const CQTModeData4& settings)
{
    bool hasMit = settings.IsMITEnabled(), hasDelete = !settings.cancelsByRightClick;
    BeginUpdate();
    for (int column = 0; column < LadderColumnCount; ++column) {
        // Relies on the MIT columns being numbered at both outer ends: up to MitBuys on the left,
        // from MitSells on the right. A column added there counts as MIT too.
        bool isMit = column <= MitBuys || column >= MitSells;
        GetColumns()->Find(column)->SetVisible((hasMit || !isMit) && (hasDelete || !IsDeleteColumn(column)));
    }
    FitColumns();
    EndUpdate();
}

int CQTQotReportCtrl4::MeasureTime()
{
    constexpr int Margins = 10;
    CClientDC dc(this);
    CContextObjHandler font(&dc, GetPaintManager()->GetTextFont());
    return dc.GetTextExtent("00:00:00").cx + Margins;
}

// All grow or shrink alike, but the price column holds the time, too, which is never cut.
void CQTQotReportCtrl4::FitColumns()
{
    CRect client;
    GetClientRect(client);
    // Room is what the visible columns other than the price leave free at their usual widths; it
    // turns negative in a narrow window.
    int room = client.Width(), others = 0;
    for (auto& column : Columns) {
        bool counts = column.ItemIndex != PriceCell && GetColumns()->Find(column.ItemIndex)->IsVisible();
        room -= counts ? column.Width : 0;
        others += counts;
    }
    if (client.IsRectEmpty() || !others)
        return;
    int usual = Columns[PriceCell].Width;
    int price = std::max(usual + (room - usual) / (others + 1), MeasureTime());
    // Rounded down, not towards zero, so that the price column never gets less than it needs. With
    // room 36, price 60 and 10 others, -2.4 becomes -3 and the price gets 36 + 30 = 66; with -2 it
    // would get 56 and cut the time.
    auto each = static_cast<int>(std::floor(static_cast<double>(room - price) / others));
    BeginUpdate();
    for (auto& column : Columns) {
        bool isPrice = column.ItemIndex == PriceCell;
        // The price column takes what the division leaves over, so the visible widths add up to
        // the client width. With room 136, price 67 and 10 others, each of them grows by 6 and the
        // price gets 136 - 60 = 76.
        GetColumns()->Find(column.ItemIndex)->SetWidth(isPrice ? room - each * others : column.Width + each);
    }
    EndUpdate();
}

// Reads the column rectangles, so it must run after each change of their widths or visibility.
void CQTQotReportCtrl4::LayOutBars()
{
    CRect footer = GetFooterRectangle();
    int middle = footer.CenterPoint().y, left = footer.left, cell = 0;
    for (std::size_t i = 0; i < m_buttons.size(); ++i) {
        CRect place;
        if (BarButtons[i].lastColumn >= 0) {
            // If no visible column lies between the last button and lastColumn, right stays at
            // left and the button is hidden for want of width. Without MIT this happens to
            // CancelMitBuys, and CancelBuys then starts at the left edge.
            int right = left;
            for (int column = 0; column <= BarButtons[i].lastColumn; ++column) {
                if (GetColumns()->Find(column)->IsVisible())
                    right = std::max<int>(right, GetColumns()->Find(column)->GetRect().right);
            }
            place = { left, footer.top, right, middle };
            left = right;
        } else {
            // Leaves out the cell of the price box, so the six buttons get cells 0, 1, 2, 4, 5 and
            // 6.
            cell += cell == PriceBoxCell;
            // Multiplying before dividing makes neighbours share an edge and the last cell end at
            // the footer's right: 703 pixels give edges at 100, 200 and so on up to 703.
            place = { footer.left + footer.Width() * cell / EntryCells, middle,
                footer.left + footer.Width() * (cell + 1) / EntryCells, footer.bottom };
            ++cell;
        }
        m_buttons[i].MoveWindow(place);
        m_buttons[i].ShowWindow(place.Width() > 0 ? SW_SHOWNA : SW_HIDE);
    }
    if (m_priceBox.m_hWnd)
        m_priceBox.MoveWindow(CRect(footer.left + footer.Width() * PriceBoxCell / EntryCells, middle,
            footer.left + footer.Width() * (PriceBoxCell + 1) / EntryCells, footer.bottom));
}

void CQTQotReportCtrl4::OnSize(UINT type, int width, int height)
{
    CQotReportCtrl::OnSize(type, width, height);
    // Also skips a size of zero, as when the window is minimised, which would spoil the widths for
    // nothing.
    if (m_buttons.empty() || !width || !height)
        return;
    m_prices.Forget(); // all of them are elsewhere
    FitColumns();
    LayOutBars();
}

// ---- Lines ------------------------------------------------------------------------------------------------------

void CQTQotReportCtrl4::SetRowCount(int count)
{
    if (count == GetRows()->GetCount())
        return;
    SetVirtualMode(GetVirtualRecord(), count);
    FitColumns(); // the scroll bar may have come or gone
    LayOutBars();
}

// Takes the new lines first and compares afterwards, since InvalidateChanges reads them from
// m_lines.
void CQTQotReportCtrl4::ShowLines(std::vector<LadderLine> lines)
{
    auto old = std::exchange(m_lines, std::move(lines));
    InvalidateChanges(old);
    std::vector<LinePrice> prices;
    for (auto& line : m_lines)
        prices.push_back({ line.price, line.cells[PriceCell].text });
    m_prices.Show(std::move(prices));
    // Painted at once when a price has changed its line, instead of waiting for the next paint
    // message. Changes of volumes or orders alone can wait.
    if (!std::ranges::equal(old, m_lines, {}, &LadderLine::price, &LadderLine::price))
        UpdateWindow(); // a click means the price that is seen
}

void CQTQotReportCtrl4::InvalidateChanges(const std::vector<LadderLine>& old)
{
    // The exchange stands first so that it runs on every call: GetCellRect counts from m_shownTop.
    // After a scroll each line lies on another row, so comparing cells would miss what has to be
    // painted. The initial -1 makes the first call paint everything.
    if (std::exchange(m_shownTop, GetTopRowIndex()) != GetTopRowIndex() || old.size() != m_lines.size()) {
        InvalidateRect(GetReportRectangle(), FALSE);
        return;
    }
    for (std::size_t line = 0; line < m_lines.size(); ++line) {
        for (std::size_t column = 0; column < LadderColumnCount; ++column) {
            if (old[line].cells[column] != m_lines[line].cells[column])
                InvalidateRect(GetCellRect(static_cast<int>(line), static_cast<int>(column)), FALSE);
        }
    }
}

void CQTQotReportCtrl4::OnPrepareCell(XTP_REPORTRECORDITEM_DRAWARGS* args)
{
    // Rows without a line are filled from this empty one. As all rows share one record, leaving
    // the cell alone would show what was drawn before it.
    static const LadderLine Empty;
    int line = args->row->GetIndex() - GetTopRowIndex(), column = args->column->GetItemIndex();
    bool isKnown = line >= 0 && line < std::ssize(m_lines);
    auto& cell = (isKnown ? m_lines[line] : Empty).cells[column];
    if (auto* button = dynamic_cast<CQotRecItemButton*>(args->item))
        button->GetActions().front().isEnabled = cell.isEnabled;
    else if (auto* text = dynamic_cast<CQTReportItemText*>(args->item))
        text->Show(cell, IsHovered(line, column), IsFlashing(line, column));
}

CRect CQTQotReportCtrl4::GetCellRect(int line, int column) const
{
    CRect row = FindRowRect(m_shownTop + line);
    auto place = const_cast<CQTQotReportCtrl4*>(this)->GetColumns()->Find(column)->GetRect();
    return { place.left, row.top, place.right, row.bottom };
}

// Takes the whole height, because hovering or flashing over a spread marks several lines of a
// column. It only invalidates, so callers may still change their state afterwards. -1 stands for
// no column.
void CQTQotReportCtrl4::RedrawColumn(int column)
{
    if (column < 0)
        return;
    auto place = GetColumns()->Find(column)->GetRect();
    InvalidateRect(CRect(place.left, GetReportRectangle().top, place.right, GetReportRectangle().bottom), FALSE);
}

// ---- What the mouse points at -----------------------------------------------------------------------------------

LadderPlace CQTQotReportCtrl4::FindPlace(CPoint point)
{
    auto* row = HitTest(point);
    CXTPReportColumn* column = nullptr;
    if (!row || !row->HitTest(point, nullptr, &column) || !column)
        return {};
    int line = row->GetIndex() - GetTopRowIndex();
    if (line >= std::ssize(m_lines))
        return {};
    auto& shown = m_lines[line];
    return { line, column->GetItemIndex(), shown.row, shown.price, shown.cells[PriceCell].text };
}

// A press means the price that the user saw there.
LadderPlace CQTQotReportCtrl4::FindPressed(CPoint point)
{
    auto place = FindPlace(point);
    if (place.line < 0)
        return {};
    auto& seen = m_prices.GetSeen();
    // The seen lines cannot be matched with the present ones, so the place keeps its cell but gets
    // price 0.
    if (seen.size() != m_lines.size())
        return { place.line, place.column };
    auto& [price, text] = seen[place.line];
    auto line = std::ranges::find(m_lines, price, &LadderLine::price);
    // Row -1 says that the price has left the lines; price and text are still those the user saw.
    return { place.line, place.column, line == m_lines.end() ? -1 : line->row, price, text };
}

// A spread runs to higher rows for buys and to lower rows for sells. With 3 orders 2 ticks apart,
// distances 0, 2 and 4 match: 6 is no longer below 3 * 2, and 3 is no multiple of 2. With 0 ticks
// the second test fails before the division is reached.
bool CQTQotReportCtrl4::IsInSpread(const LadderPlace& from, int row) const
{
    int distance = IsBuyColumn(from.column) ? row - from.row : from.row - row;
    return distance >= 0 && distance < m_spreadCount * m_spreadTicks && distance % m_spreadTicks == 0;
}

bool CQTQotReportCtrl4::IsHovered(int line, int column) const
{
    // The hovered line is checked too, because the lines may have become fewer since the pointer
    // moved. A hover of nothing has column -1 and matches no column.
    if (m_hover.column != column || m_hover.line >= std::ssize(m_lines) || line < 0 || line >= std::ssize(m_lines))
        return false;
    // Read afresh from the lines, as m_hover keeps the price from when the pointer entered the
    // cell, and the ladder may have moved under it since.
    auto& under = m_lines[m_hover.line];
    auto& shown = m_lines[line];
    if (!under.price || !shown.price)
        return false;
    LadderPlace from { m_hover.line, column, under.row, under.price };
    return IsOrderColumn(column) ? IsInSpread(from, shown.row) : line == m_hover.line;
}

bool CQTQotReportCtrl4::IsAiming() const
{
    return GetSteadyTime() < m_pointedAt + AimMicroseconds;
}

// Moves within a cell paint nothing. Otherwise the column that is left is redrawn, and the entered
// one too if it is another.
void CQTQotReportCtrl4::SetHover(const LadderPlace& place)
{
    if (place.IsSameCell(m_hover))
        return;
    int old = std::exchange(m_hover, place).column;
    RedrawColumn(old);
    if (place.column != old)
        RedrawColumn(place.column);
}

void CQTQotReportCtrl4::StartFlash(const LadderPlace& place, LadderClick click)
{
    if (!place.price || place.row < 0 || place.column == PriceCell || IsDeleteColumn(place.column))
        return;
    bool isSpread = click == LadderClick::Order && IsOrderColumn(place.column);
    for (auto& line : m_lines) {
        // Stored by price, not by line, so the flash follows its price when the rows move. Lines
        // without a price are left out, so IsFlashing never matches them.
        if (line.price && (isSpread ? IsInSpread(place, line.row) : line.row == place.row))
            m_flashes.push_back({ line.price, place.column, GetSteadyTime() + FlashMicroseconds });
    }
    RedrawColumn(place.column);
    SetTimer(FlashTimer, FlashStepMs);
}

bool CQTQotReportCtrl4::IsFlashing(int line, int column) const
{
    return !m_flashes.empty() && line >= 0 && line < std::ssize(m_lines)
        && std::ranges::any_of(
            m_flashes, [&](auto& flash) { return flash.column == column && flash.price == m_lines[line].price; });
}

// Runs every 100 ms while something flashes, so a flash of 500 ms ends up to about one step late.
// The redrawing happens after the entry is gone, since RedrawColumn only invalidates.
void CQTQotReportCtrl4::OnTimer(UINT_PTR id)
{
    if (id != FlashTimer)
        return CQotReportCtrl::OnTimer(id);
    std::erase_if(m_flashes, [&](auto& flash) {
        if (flash.end > GetSteadyTime())
            return false;
        RedrawColumn(flash.column);
        return true;
    });
    if (m_flashes.empty())
        KillTimer(FlashTimer);
}

// ---- The mouse --------------------------------------------------------------------------------------------------

int CQTQotReportCtrl4::OnMouseActivate(CWnd* top, UINT hitTest, UINT message)
{
    // Windows sends this before the button message; BeginPress uses the flag up, so it holds for
    // one press only.
    m_isAwakening = IsAwakeningPress();
    return CQotReportCtrl::OnMouseActivate(top, hitTest, message);
}

// Tells what a single press does. A delete cell works at once, even when orders need a double
// click; apart from that such a setting gives a single press no meaning. The right button counts
// only in order columns and only if it is set to cancel.
std::optional<LadderClick> CQTQotReportCtrl4::FindClick(const LadderPlace& place, Button button) const
{
    if (button == LeftButton && IsDeleteColumn(place.column))
        return LadderClick::Delete;
    if (m_ordersByDoubleClick || (button == RightButton && !(m_cancelsByRightClick && IsOrderColumn(place.column))))
        return {};
    return button == LeftButton ? LadderClick::Order : LadderClick::RightButton;
}

// An order needs just a price. A deletion needs the price to be still on the ladder, with its
// delete cell enabled; a right click looks at the delete cell of its side, which is filled even
// when that column is hidden.
bool CQTQotReportCtrl4::HasEffect(const LadderPlace& place, LadderClick click) const
{
    if (!place.price || click == LadderClick::Order)
        return place.price != 0;
    auto line = std::ranges::find(m_lines, place.price, &LadderLine::price);
    int column = click == LadderClick::Delete ? place.column : IsBuyColumn(place.column) ? DeleteBuys : DeleteSells;
    return line != m_lines.end() && line->cells[column].isEnabled;
}

// Also returns false for a press beside the cells and when the window has gone. m_pressed then
// stays as it was, normally empty, so that the release reports nothing.
bool CQTQotReportCtrl4::BeginPress(CPoint point, Button button)
{
    bool isAwakening = std::exchange(m_isAwakening, false);
    // Taking the focus runs handlers of other windows, which may destroy this one; no member may
    // be touched after that.
    WindowGuard alive(this);
    if (::GetFocus() != m_hWnd)
        SetFocus();
    if (!alive)
        return false;
    if (isAwakening)
        GetParent()->Invalidate(FALSE); // its frame shows who takes the keys
    // Kept even if the press only wakes the window, because a double click takes its price from
    // here.
    m_lastPress = FindPressed(point);
    NotePointer(m_lastPress);
    m_hasOnlyWoken = isAwakening && m_isKeyboardOn && m_lastPress.column != PriceCell; // which orders nothing
    if (m_hasOnlyWoken) {
        if (auto click = FindClick(m_lastPress, button); click && HasEffect(m_lastPress, *click))
            m_owner->OnPressLost();
        return false;
    }
    m_pressed = m_lastPress;
    return m_pressed.column >= 0;
}

void CQTQotReportCtrl4::OnLButtonDown(UINT, CPoint point)
{
    if (!BeginPress(point, LeftButton))
        return;
    // Brings the release here even if the pointer has left the window by then.
    SetCapture();
    if (!m_pressed.price || IsDeleteColumn(m_pressed.column))
        return;
    if (AreQuotesLive())
        m_priceBox.SetWindowText(m_pressed.priceText);
    if (!m_ordersByDoubleClick)
        StartFlash(m_pressed, LadderClick::Order);
}

// What was under the press counts.
void CQTQotReportCtrl4::EndPress(CPoint point, Button button)
{
    // Emptied before anything else, so that a press is reported once at most, whatever the calls
    // below set off.
    auto pressed = std::exchange(m_pressed, {});
    if (::GetCapture() == m_hWnd)
        ::ReleaseCapture();
    auto click = FindClick(pressed, button);
    if (click && pressed.column >= 0 && pressed.IsSameCell(FindPlace(point)))
        m_owner->OnLadderClick(pressed, *click);
}

// The first press says which price is meant.
void CQTQotReportCtrl4::OnLButtonDblClk(UINT flags, CPoint point)
{
    if (!m_ordersByDoubleClick && m_hasOnlyWoken)
        return OnLButtonDown(flags, point);
    auto place = m_lastPress;
    // Scrolling and ForgetPrices clear m_lastPress, and its price of 0 then stops the order here.
    if (!m_ordersByDoubleClick || !place.price || !place.IsSameCell(FindPlace(point)) || IsDeleteColumn(place.column))
        return;
    StartFlash(place, LadderClick::Order);
    m_owner->OnLadderClick(place, LadderClick::Order);
}

void CQTQotReportCtrl4::OnRButtonDown(UINT, CPoint point)
{
    if (!BeginPress(point, RightButton))
        return;
    SetCapture();
    if (m_cancelsByRightClick && !m_ordersByDoubleClick && IsOrderColumn(m_pressed.column))
        StartFlash(m_pressed, LadderClick::RightButton);
}

// Works like the left button's double click: a press of its own after one that only woke the
// window, otherwise a cancellation at the price of the first press, if both settings ask for it.
void CQTQotReportCtrl4::OnRButtonDblClk(UINT flags, CPoint point)
{
    if (!m_ordersByDoubleClick && m_hasOnlyWoken)
        return OnRButtonDown(flags, point);
    auto place = m_lastPress;
    if (!m_cancelsByRightClick || !m_ordersByDoubleClick || !place.price || !place.IsSameCell(FindPlace(point)))
        return;
    StartFlash(place, LadderClick::RightButton);
    m_owner->OnLadderClick(place, LadderClick::RightButton);
}

void CQTQotReportCtrl4::OnMouseMove(UINT flags, CPoint point)
{
    CQotReportCtrl::OnMouseMove(flags, point);
    auto place = FindPlace(point);
    // Each move over a price renews the time for IsAiming, also within the same cell, where
    // SetHover does nothing.
    NotePointer(place);
    SetHover(place);
}

void CQTQotReportCtrl4::OnMouseLeave()
{
    CQotReportCtrl::OnMouseLeave();
    NotePointer({});
    SetHover({});
}

void CQTQotReportCtrl4::OnCancelMode()
{
    // Something else, such as a dialog, takes over the mouse, so the release that may still come
    // must not count.
    m_pressed = {};
    CQotReportCtrl::OnCancelMode();
}

// ---- Scrolling, focus and buttons -------------------------------------------------------------------------------

void CQTQotReportCtrl4::OnVScroll(UINT code, UINT position, CScrollBar* bar)
{
    if (m_isCentred)
        m_owner->OnLadderCommand(ToggleCentre);
    CQotReportCtrl::OnVScroll(code, position, bar);
    m_owner->OnLadderScrolled();
    // Comes last so that it also covers lines that the owner shows in answer to the scroll. It
    // also drops the last press, since another price may now lie under the pointer.
    NoteOwnMove();
}

BOOL CQTQotReportCtrl4::OnMouseWheel(UINT flags, short delta, CPoint point)
{
    // TRUE marks the message as handled, so the wheel does not go on to the parent.
    if (!m_hasWheel)
        return TRUE;
    if (m_isCentred)
        m_owner->OnLadderCommand(ToggleCentre);
    CQotReportCtrl::OnMouseWheel(flags, delta, point);
    m_owner->OnLadderScrolled();
    NoteOwnMove();
    return TRUE;
}

void CQTQotReportCtrl4::OnSetFocus(CWnd* old)
{
    CWnd::OnSetFocus(old); // a list would light a row, and here that is the price at which a key orders
    GetParent()->Invalidate(FALSE); // its frame shows the focus
}

void CQTQotReportCtrl4::OnKillFocus(CWnd* next)
{
    CQotReportCtrl::OnKillFocus(next);
    GetParent()->Invalidate(FALSE);
}

CString CQTQotReportCtrl4::GetTypedPrice() const
{
    CString text;
    m_priceBox.GetWindowText(text);
    return text.Trim();
}

// Clicks of the buttons go to the owner by their ids. Without a control handle in lParam the
// command comes from a menu or shortcut and is left to the base class, like everything from the
// price box.
BOOL CQTQotReportCtrl4::OnCommand(WPARAM wParam, LPARAM lParam)
{
    if (!lParam || HIWORD(wParam) != BN_CLICKED || LOWORD(wParam) == PriceBox)
        return CQotReportCtrl::OnCommand(wParam, lParam);
    SetFocus(); // before the command, which may wait for an answer
    m_owner->OnLadderCommand(LOWORD(wParam));
    if (LOWORD(wParam) == ToggleCentre)
        NoteOwnMove();
    return TRUE;
}

BOOL CQTQotReportCtrl4::PreTranslateMessage(MSG* message)
{
    // The keys of the window's owner work from the buttons and the price box too.
    bool isOwnersKey = message->message == WM_KEYDOWN
        && (message->wParam == VK_ESCAPE
            || (message->hwnd != m_priceBox.m_hWnd && (message->wParam == VK_HOME || message->wParam == VK_INSERT)));
    // MFC offers the messages of child windows here too. Home and Insert stay with the price box
    // for editing, while Escape leaves it as well. Returning TRUE keeps the button or box from
    // also handling the key.
    if (isOwnersKey && message->hwnd != m_hWnd) {
        GetParent()->SendMessage(WM_KEYDOWN, message->wParam, message->lParam);
        return TRUE;
    }
    return CQotReportCtrl::PreTranslateMessage(message);
}
