/*
 * Shows the queued brokers of both sides below two titles, in one of two modes chosen from the
 * button's menu. OnQueueRead turns the parsed queue into the rows of m_sides, and Arrange derives
 * titles, row height, columns and scroll range from their number and the mode. GetCells combines
 * both into rectangles with their rows, which painting, the tip and the comparison in
 * OnQueueChange share. After a change of rows or mode, Arrange therefore has to run before the
 * cells are used.
 */
#include "panes/tick/hk/children/TickBATableHKDataWnd.h"
#include "platform/toolkit/bars/CommandBars.h"
#include "platform/win/menu.h"
#include "shell/IMainFrame.h"
#include "ui/table/StripControls.h"

// The brokers behind the bids and asks of a Hong Kong stock: a grid of their numbers, or a list with their names.
class CTickHKBrokerWnd : public CTickBATableHKDataWnd {
public:
    DECLARE_DYNCREATE(CTickHKBrokerWnd)

    CTickHKBrokerWnd();

protected:
    bool CreateControls() override { return CreateButton(m_modeButton, ModeButtonId); }
    void LoadRows(CStockKey& key, Start start) override;
    void OnQueueRead(CStockKey& key) override;
    void OnQueueChange(CStockKey& key) override;
    void Arrange(CStockKey& key) override;
    void DrawContent(CDC* dc, CStockKey& key) override;

private:
    // The message map takes both as one range and OnModeCommand casts the id unchecked, so the two
    // values must stay adjacent.
    enum Mode : UINT { Numbers = 8901, NumbersAndNames = 8902 }; // the commands that choose them
    static constexpr UINT ModeButtonId = 8998;
    static constexpr int MostRows = 10, MostColumns = 4;

    struct Cell {
        CRect rect;
        // Points into m_sides and is valid only until OnQueueRead replaces the rows there.
        const HKBrokerRow* row = nullptr;
    };
    std::vector<Cell> GetCells(BookSide side) const; // that are in sight
    std::vector<std::pair<CRect, HKBrokerRow>> ListShown() const;
    int CountRows() const;
    void OnModeButton();
    void OnModeCommand(UINT mode);
    void OnMouseMove(UINT flags, CPoint point);

    Mode m_mode = NumbersAndNames;
    std::array<std::vector<HKBrokerRow>, 2> m_sides;
    CQOTwoStateBtn m_modeButton;
    Halves m_titles;
    int m_rowHeight = 1;
    int m_columns = 1;

    DECLARE_MESSAGE_MAP()
};

IMPLEMENT_DYNCREATE(CTickHKBrokerWnd, CTickBATableHKDataWnd)

BEGIN_MESSAGE_MAP(CTickHKBrokerWnd, CTickBATableHKDataWnd)
ON_COMMAND(ModeButtonId, OnModeButton)
ON_COMMAND_RANGE(Numbers, NumbersAndNames, OnModeCommand)
ON_WM_MOUSEMOVE()
END_MESSAGE_MAP()

namespace {

constexpr UINT HKBrokerScrollBarId = 9683, ModeMenu = 8900, HKBrokerButtonPicture = 9564, HKBrokerFirstTitleId = 42155;
constexpr const char* NumberSample = "0000";

}

CTickHKBrokerWnd::CTickHKBrokerWnd()
    : CTickBATableHKDataWnd(HKBrokerScrollBarId)
{
}

void CTickHKBrokerWnd::LoadRows(CStockKey& key, Start start)
{
    m_modeButton.InitBitmap(HKBrokerButtonPicture, { ControlSize, ControlSize }, 0);
    CTickBATableHKDataWnd::LoadRows(key, start);
    // A corrected load keeps the place to which the list is scrolled; other loads start at the
    // top.
    if (start != Start::Corrected)
        m_view.ScrollTo(0);
}

void CTickHKBrokerWnd::OnQueueRead(CStockKey&)
{
    for (auto side : { BidSide, AskSide })
        m_sides[side] = ListBrokers(m_queue, side);
}

std::vector<std::pair<CRect, HKBrokerRow>> CTickHKBrokerWnd::ListShown() const
{
    // The titles come along with empty rows, so that a layout that moves or resizes them shows up
    // as a difference. The rows are copied, because the list must outlive the next OnQueueRead.
    std::vector<std::pair<CRect, HKBrokerRow>> shown { { m_titles.bid, {} }, { m_titles.ask, {} } };
    for (auto side : { BidSide, AskSide }) {
        for (auto& [rect, row] : GetCells(side))
            shown.emplace_back(rect, *row);
    }
    return shown;
}

// Brokers come and go with nearly every tick: only what differs is painted again.
void CTickHKBrokerWnd::OnQueueChange(CStockKey& key)
{
    // What is in sight has to be noted before the rows are replaced and laid out again.
    auto before = ListShown();
    OnQueueRead(key);
    Arrange(key);
    auto after = ListShown();
    auto repaintMissing = [&](auto& cells, auto& others) {
        for (auto& cell : cells) {
            if (std::ranges::find(others, cell) == others.end())
                Repaint(&cell.first);
        }
    };
    // Both directions are needed: the first clears places whose content is gone, the second paints
    // what is new. If a broker moves from the second slot to the third, both places are painted
    // again.
    repaintMissing(before, after);
    repaintMissing(after, before);
}

int CTickHKBrokerWnd::CountRows() const
{
    // Both sides scroll together, so the longer one sets the range.
    return static_cast<int>(std::max(m_sides[BidSide].size(), m_sides[AskSide].size()));
}

// ---- Layout -------------------------------------------------------------------------------------------------------

void CTickHKBrokerWnd::Arrange(CStockKey&)
{
    constexpr int ColumnGap = 5;
    auto metrics = GetMetrics();
    auto inner = GetInnerRect();
    int room = std::max<int>(inner.bottom - inner.top - metrics.GetTextHeight() - 4, 0);
    // Rows grow to fill the height but never get lower than a line of text. With lines of 16, a
    // room of 300 gives 10 rows of 30, and a room of 100 gives 6 rows of 16.
    m_rowHeight = std::max(metrics.GetLineHeight(), room / MostRows);
    int rows = std::min(room / m_rowHeight, MostRows);

    auto fit = [&](bool hasScrollBar) {
        m_titles = GetTitles(metrics.GetTextHeight(), hasScrollBar ? 2 * ControlSize : ControlSize);
        int columnWidth = metrics.GetWidth({ .text = NumberSample }) + ColumnGap;
        // At least one column remains however narrow the pane is, and GetCells divides by this
        // number.
        m_columns = m_mode == Numbers ? std::clamp(m_titles.bid.Width() / columnWidth, 1, MostColumns) : 1;
        m_view.SetRowCount(CountGridLines(CountRows(), rows, m_columns));
        m_view.SetPageRows(rows);
    };
    // The scroll bar narrows the titles, which can cost a column and so add lines. The layout is
    // therefore tried without the bar and, if that doesn't fit, made again with room for bar and
    // button.
    fit(false);
    bool hasScrollBar = m_view.NeedScrollBar();
    if (hasScrollBar)
        fit(true);
    auto strip = inner;
    strip.left = strip.right - ControlSize;
    PlaceStrip(strip, {}, hasScrollBar);
    // The button stands at the right edge, or to the left of the scroll bar when there is one.
    int right = hasScrollBar ? strip.left : strip.right;
    PlaceControl(m_modeButton, { CPoint(right - ControlSize, inner.top + 2), CSize(ControlSize, ControlSize) });
}

std::vector<CTickHKBrokerWnd::Cell> CTickHKBrokerWnd::GetCells(BookSide side) const
{
    auto& title = side == BidSide ? m_titles.bid : m_titles.ask;
    auto& rows = m_sides[side];
    std::vector<Cell> cells;
    int width = title.Width() / m_columns;
    for (int column = 0; column < m_columns; ++column) {
        for (int slot = 0; slot < m_view.GetSlotCount(); ++slot) {
            int index = column * m_view.GetRowCount() + m_view.RowAt(slot);
            CPoint corner(title.left + column * width, title.bottom + slot * m_rowHeight);
            // The shorter side leaves its last places without a cell.
            if (index < std::ssize(rows))
                cells.push_back({ { corner, CSize(width, m_rowHeight) }, &rows[index] });
        }
    }
    return cells;
}

void CTickHKBrokerWnd::DrawContent(CDC* dc, CStockKey&)
{
    auto painter = GetPainter(dc);
    for (auto side : { BidSide, AskSide }) {
        auto& title = side == BidSide ? m_titles.bid : m_titles.ask;
        painter.Fill(title, hk_color::BidTitle + side);
        painter.Draw(LabelCell(HKBrokerFirstTitleId + side, ColorPlain, DT_CENTER), title);
        for (auto& [rect, row] : GetCells(side)) {
            // OnQueueChange invalidates single cells, so most others can be skipped here.
            if (!dc->RectVisible(rect))
                continue;
            int color = row->isStep ? hk_color::BidTitle + side : ColorPlain;
            auto number = rect, name = rect;
            // The number gets the left third: of 90 pixels, 30 for it and 60 for the name.
            if (m_mode == NumbersAndNames)
                number.right = name.left = rect.left + rect.Width() / 3;
            painter.Draw({ .text = row->text, .color = color, .align = DT_LEFT }, number);
            // A step carries its text as its name too, and would otherwise appear twice.
            if (m_mode == NumbersAndNames && !row->isStep)
                painter.Draw(LabelCell(row->name, ColorPlain, DT_LEFT), name);
        }
    }
}

// ---- Mode ---------------------------------------------------------------------------------------------------------

void CTickHKBrokerWnd::OnModeCommand(UINT mode)
{
    m_mode = static_cast<Mode>(mode);
    // The modes differ in columns and so in the number of lines, so the old scroll position would
    // show other brokers.
    m_view.ScrollTo(0);
    Rearrange();
}

void CTickHKBrokerWnd::OnModeButton()
{
    CMenu menus;
    if (!menus.LoadMenu(ModeMenu))
        return;
    auto* menu = menus.GetSubMenu(0);
    menu->CheckMenuItem(m_mode, MF_CHECKED);
    CRect button;
    m_modeButton.GetWindowRect(button);
    // The window can be gone by the time the menu closes, so the guard is asked before the object
    // is used again.
    WindowGuard alive(this);
    CXTPCommandBars::TrackPopupMenu(menu, 0, button.left, button.bottom, this, button);
    if (alive)
        ReturnFocus();
}

// The grid has no room for names.
void CTickHKBrokerWnd::OnMouseMove(UINT flags, CPoint point)
{
    // The cells of both sides are counted in one sequence, so a place stands for one cell of
    // either half; -1 means that there is nothing to tell.
    int place = -1, number = 0;
    Cell under;
    for (auto side : { BidSide, AskSide }) {
        // Without a symbol or in the list with names no cells are searched, and ShowTip gets -1
        // and an empty text.
        for (auto& cell : GetShownKey() && m_mode == Numbers ? GetCells(side) : std::vector<Cell>()) {
            if (cell.rect.PtInRect(point) && !cell.row->isStep && !cell.row->name.IsEmpty()) {
                place = number;
                under = cell;
            }
            ++number;
        }
    }
    ShowTip(place, under.rect, under.row ? under.row->name : CString(), flags, point);
    CTickBATableHKDataWnd::OnMouseMove(flags, point);
}
