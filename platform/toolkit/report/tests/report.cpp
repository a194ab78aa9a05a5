/*
 * Drives the grid with a simulated mouse and keyboard and checks what it shows, selects and tells
 * its parent. The tests on grid rows fill the grid, call Populate, act, and compare the names of
 * the rows or the host's log. Handlers that empty, rebuild or destroy the grid in the middle of a
 * click are part of this, as are rows that change between press and release. Where the time of a
 * change matters, the clock is held and moved by hand.
 */
#include "platform/base/clock.h"
#include "platform/toolkit/report/tests/grid.h"
#include "platform/win/hand.h"

TEST(ReportIndexSet, KeepsStretchesApart)
{
    CXTPReportIndexSet set;
    set.Add(0, 99'999);
    set.Remove(10, 19);
    set.Remove(50'000, 200'000);
    // Left so far are 0 to 9 and 20 to 49999, which is 49990. Then 15 and 14, added in falling
    // order, must join into one stretch.
    set.Add(15, 15);
    set.Add(14, 14);
    EXPECT_EQ(set.GetCount(), 50'000 - 10 + 2);
    EXPECT_TRUE(set.Contains(9) && !set.Contains(10) && set.Contains(14) && set.Contains(15) && !set.Contains(50'000));
    EXPECT_EQ(set.GetNext(9), 14);
    EXPECT_EQ(set.GetNext(15), 20);
    EXPECT_EQ(set.GetNext(49'999), -1);
    // Covers 14 to 15 and touches the stretches on both sides, so one stretch must remain; the
    // comparison would see a set with the same indices in two pieces as different.
    set.Add(10, 19);
    CXTPReportIndexSet whole;
    whole.Add(0, 49'999);
    EXPECT_EQ(set, whole);
}

TEST_F(GridTest, SortsByTheHeaderAndKeepsTheChosenRecord)
{
    AddColumns();
    AddStock("Beta", 9);
    AddStock("alpha", 100);
    AddStock("Gamma", 20);
    EXPECT_EQ(Names(), ""); // nothing shows before
    grid.Populate();
    EXPECT_EQ(Names(), "Beta alpha Gamma");
    Click(0, 0);
    EXPECT_EQ(host.Take(), "-2:Beta");

    auto header = [&](int column) { return grid.GetColumns()->GetAt(column)->GetRect().CenterPoint(); };
    // The prices 9, 20 and 100 would come as 100, 20, 9 if compared as texts.
    user.Click(grid, header(1)); // numbers by value, not as texts
    EXPECT_EQ(Names(), "Beta Gamma alpha");
    user.Click(grid, header(1));
    EXPECT_EQ(Names(), "alpha Gamma Beta");
    // Each click on the header sends two codes without an item, hence no names.
    EXPECT_EQ(host.Take(), "-56 -2 -56 -2");
    user.Click(grid, header(0));
    EXPECT_EQ(Names(), "alpha Beta Gamma");
    // The choice and the focus go with the record: Beta was clicked in row 0 and stands in row 1
    // by now.
    ASSERT_EQ(grid.GetSelectedRows()->GetCount(), 1);
    EXPECT_EQ(grid.GetSelectedRows()->GetAt(0)->GetRecord()->GetItem(0)->GetCaption(), "Beta");
    EXPECT_EQ(grid.GetFocusedRow()->GetIndex(), 1);

    // A priority comes before the value.
    grid.GetRecords()->GetAt(1)->GetItem(0)->SetSortPriority(1);
    // Records keep the order in which they were added, so index 1 is alpha, although it was shown
    // first. Its priority now puts it last, against the order of names.
    grid.Populate();
    EXPECT_EQ(Names(), "Beta Gamma alpha");
}

TEST_F(GridTest, SurvivesHandlersThatEmptyIt)
{
    AddColumns();
    for (int i = 0; i < 5; ++i)
        AddStock(CString(FormatText("S%d", i)), i);
    grid.Populate();
    // Removed records show no more, though the rows still stand.
    grid.GetRecords()->RemoveAt(1);
    // Without Populate the row stays in place, but has no record any more.
    EXPECT_EQ(Names(), "S0 - S2 S3 S4");
    EXPECT_EQ(grid.HitTest(CellAt(1, 0)), nullptr);
    EXPECT_TRUE(ShowsText(grid, "S2") && !ShowsText(grid, "S1"));

    host.onNotify = [&](UINT code, XTP_NM_REPORTRECORDITEM& notification) {
        grid.GetRecords()->RemoveAll();
        grid.Populate();
        // The item belongs to a record that this handler has just removed, and must still be
        // readable.
        EXPECT_EQ(notification.item->GetCaption(), "S2"); // lives on until the handler is done
    };
    Click(2, 0);
    EXPECT_EQ(grid.GetRows()->GetCount(), 0);

    host.onNotify = nullptr;
    AddStock("New", 1);
    grid.Populate();
    // Goes one step further: the window itself is destroyed while its click is being handled.
    host.onNotify = [&](UINT, XTP_NM_REPORTRECORDITEM&) { grid.DestroyWindow(); };
    Click(0, 0);
    EXPECT_EQ(grid.GetSafeHwnd(), nullptr);
}

TEST_F(GridTest, MayGoWhenAHandlerHasBuiltItsRowsAnew)
{
    // On the heap, so that the handler can delete the control itself and not just its window. It
    // has number 7 too, as the host passes on nothing from others.
    auto page = std::make_unique<CXTPReportControl>();
    page->Create(WS_CHILD | WS_VISIBLE, CRect(0, 200, 400, 300), &host, 7);
    page->AddColumn(new CXTPReportColumn(0, "名稱", 120));
    page->AddRecord(new CXTPReportRecord)->AddItem(new CXTPReportRecordItemText("S0"));
    page->Populate();
    host.onNotify = [&](UINT, XTP_NM_REPORTRECORDITEM&) {
        // Building the rows anew first leaves former rows behind within the click, and then the
        // whole grid goes.
        page->Populate();
        page.reset();
    };
    user.Click(*page, page->GetRows()->GetAt(0)->GetItemRect(page->GetColumns()->GetAt(0)).CenterPoint());
    EXPECT_FALSE(page);
}

namespace {

// One record for all rows: its cells say what row is asked for.
class VirtualRecord : public CXTPReportRecord {
public:
    VirtualRecord()
    {
        AddItem(new CXTPReportRecordItemText);
        AddItem(new CXTPReportRecordItemText);
    }
    void GetItemMetrics(XTP_REPORTRECORDITEM_DRAWARGS* args, XTP_REPORTRECORDITEM_METRICS* metrics) override
    {
        // The base class fills in the metrics first; after it, only the text is replaced. Row 3,
        // column 1 reads "3/1".
        CXTPReportRecord::GetItemMetrics(args, metrics);
        metrics->text = CString(FormatText("%d/%d", args->row->GetIndex(), args->column->GetItemIndex()));
        ++drawn;
    }
    int drawn = 0;
};

class CountingGrid : public CXTPReportControl {
public:
    // Counts the rows that are really made, which the number of rows in virtual mode doesn't tell.
    CXTPReportRow* CreateRow() override { return ++made, CXTPReportControl::CreateRow(); }
    int made = 0;
};

}

TEST_F(GridTest, AClickIsOnlyOfTheRecordThatWasPressed)
{
    AddColumns();
    // Serves as a change as well: it puts new records with the same names in place of the old
    // ones.
    auto fill = [&] {
        grid.GetRecords()->RemoveAll();
        for (auto* name : { "A", "B", "C" })
            AddStock(name, 1);
        grid.Populate();
    };
    // Press and release are at the same point, so a different outcome can only come from the
    // change between them.
    auto clickWhile = [&](const std::function<void()>& change) {
        fill();
        auto place = CellAt(1, 0);
        user.Press(grid, place);
        change();
        user.Release(grid, place);
        return host.Take();
    };
    // New rows for the same records don't spoil the click, as it is tied to the record.
    EXPECT_EQ(clickWhile([&] { grid.Populate(); }), "-2:B");
    EXPECT_EQ(clickWhile([&] { AddStock("D", 1), grid.Populate(); }), "-2:B");
    EXPECT_EQ(clickWhile([&] { grid.GetRecords()->RemoveAt(0), grid.Populate(); }), "-2:B") << "C is under the mouse";
    EXPECT_EQ(clickWhile([&] { grid.GetColumns()->GetAt(0)->SetWidth(30); }), "-2:B") << "and here its price";
    // The new B looks like the old one, but is another record, so nothing is told.
    EXPECT_EQ(clickWhile(fill), "");
    // Nor does a row of virtual mode take over a press that was made on a record.
    EXPECT_EQ(clickWhile([&] { grid.SetVirtualMode(new CXTPReportRecord, 3); }), "");

    grid.SetVirtualMode(nullptr, 0);
    grid.GetColumns()->GetAt(0)->SetWidth(120);
    fill();
    // Released on the price of the same row, then on another row: neither is a click.
    for (auto [row, column] : { std::pair(1, 1), { 0, 0 } }) {
        user.Press(grid, CellAt(1, 0));
        user.Release(grid, CellAt(row, column));
        EXPECT_EQ(host.Take(), "") << "he has thought better of it";
    }
    // The rest of a double click isn't for what has come there.
    auto place = CellAt(1, 0);
    user.Click(grid, place);
    // After the first click B goes away and C moves up under the mouse. The log must hold the
    // first click only.
    grid.GetRecords()->RemoveAt(1);
    grid.Populate();
    grid.SendMessage(WM_LBUTTONDBLCLK, 0, MAKELPARAM(place.x, place.y));
    user.Release(grid, place);
    EXPECT_EQ(host.Take(), "-2:B");
}

TEST_F(GridTest, APressIsForTheNamedRowThatTheUserHasAimedAt)
{
    static std::string log;
    struct Button : CXTPReportRecordItemText {
        BOOL OnClick(XTP_REPORTRECORDITEM_CLICKARGS* args) override
        {
            // Notes the name of the row that the press was taken for, whatever index it has by
            // then.
            log += args->control->GetRowName(args->row->GetIndex()).Std();
            return TRUE;
        }
        BOOL OnDblClick(XTP_REPORTRECORDITEM_CLICKARGS* args) override { return OnClick(args); }
    };
    struct NamedGrid : CXTPReportControl {
        // One letter names one row: row 1 of "abcd" is b.
        CString GetRowName(int row) const override { return names.substr(static_cast<std::size_t>(row), 1); }
        void Show(const std::string& rows)
        {
            names = rows;
            SetVirtualMode(GetVirtualRecord(), static_cast<int>(names.size()));
            // Paints at once, since rows count as seen from their painting.
            UpdateWindow();
        }
        std::string names;
    };
    // The shared grid lies at the same place and would cover the list.
    grid.ShowWindow(SW_HIDE);
    NamedGrid list;
    list.Create(WS_CHILD | WS_VISIBLE, CRect(0, 0, 400, 200), &host, 8);
    list.AddColumn(new CXTPReportColumn(0, "A", 100));
    auto* record = new CXTPReportRecord;
    record->AddItem(new Button);
    list.SetVirtualMode(record, 0);
    list.Show("abcd");
    app.Pump();
    auto place = list.GetRows()->GetAt(1)->GetItemRect(list.GetColumns()->GetAt(0)).CenterPoint();
    auto clickWhile = [&](const std::string& rows) {
        log.clear();
        user.Press(list, place);
        list.Show(rows);
        user.Release(list, place);
        return log;
    };
    // The press is on b in row 1; by the release b stands in row 2, and the click follows it.
    EXPECT_EQ(clickWhile("xabcd"), "b");
    // The list still shows "xabcd" from the step before, so this press is on a, which "bcd" no
    // longer has.
    EXPECT_EQ(clickWhile("bcd"), "") << "a has gone";

    // From here on time passes only through MoveClock, so the delays don't depend on the speed of
    // the machine.
    HoldClock(GetWallTime());
    auto* beside = list.AddColumn(new CXTPReportColumn(1, "B", 50, FALSE));
    list.GetColumns()->ChangeColumnOrder(0, beside->GetItemIndex());
    auto tip = [] {
        auto* window = CWnd::FindWindow("tooltips_class32", nullptr);
        return window && window->IsWindowVisible();
    };
    user.isHurried = true;
    // The new column of 50 pixels stands before the first one, so the aim moves along with the
    // cell.
    place.x += 50;
    // Shows one list, lets the mouse come to rest on it for a while, changes the list under it and
    // waits ten times as long before the click. Waiting alone must not make the new row the one
    // aimed at; that takes a move of the mouse.
    auto clickAfter = [&](const std::string& before, const std::string& after, int width = 50) {
        beside->SetWidth(50);
        list.Show(before);
        // Goes one pixel aside and back, so that the mouse has moved even if it was at this point
        // already.
        user.Move(list, place + POINT { 1, 0 });
        user.Move(list, place);
        MoveClock(HandDelay);
        beside->SetWidth(width);
        list.Show(after);
        MoveClock(HandDelay * 10);
        return clickWhile(after);
    };
    // Only row 0 changes here; b keeps its name and its place in row 1.
    EXPECT_EQ(clickAfter("abcd", "xbcd"), "b") << "it has been there all the time";
    EXPECT_FALSE(tip());
    EXPECT_EQ(clickAfter("abcd", "xabcd"), "") << "a has come under the resting mouse";
    EXPECT_TRUE(tip()) << "which he is told";
    // The log is still empty from the refused click, so whatever the double click did would show.
    user.DoubleClick(list, place);
    EXPECT_EQ(log, "") << "nor does the rest of a double click mean a";
    user.Move(list, place + POINT { 0, 1 });
    EXPECT_EQ(clickWhile("xabcd"), "a") << "he has moved it";
    // Row 1 doesn't exist in the new list, so there is nothing under the mouse.
    EXPECT_EQ(clickAfter("abcd", "a"), "") << "b has gone";
    EXPECT_EQ(clickAfter("a", "abcd"), "") << "b has come";
    // The row is b before and after, but the wider column pushes its cell 70 pixels aside. Places
    // count across as well as down.
    EXPECT_EQ(clickAfter("abcd", "abcd", 120), "") << "another of its buttons has come";
    // Leaves c in row 1, where it came under a resting mouse and would be refused. The key that
    // follows makes the difference.
    clickAfter("abcd", "acd");
    user.Key(VK_DOWN);
    EXPECT_EQ(clickWhile("acd"), "c") << "by his own keys";
    user.Move(list, { place.x, place.y + 1 });
    list.Show("xacd");
    // The mouse does move after the change, but the clock stands still, so a has been there for no
    // time at all.
    user.Move(list, place);
    EXPECT_EQ(clickWhile("xacd"), "") << "a has come too late for his eyes";
    // The same row at the same place counts once it has been in view for this long.
    MoveClock(HandDelay);
    EXPECT_EQ(clickWhile("xacd"), "a");

    // Hiding starts the time anew, though the list, its rows and the mouse are as before.
    list.ShowWindow(SW_HIDE); // another page was there
    list.ShowWindow(SW_SHOW);
    EXPECT_EQ(clickWhile("xacd"), "");
    MoveClock(HandDelay);
    EXPECT_EQ(clickWhile("xacd"), "a");
    // The clock is shared with the tests that come after.
    ReleaseClock();
}

TEST_F(GridTest, AFigureIsWholeOrNotThere)
{
    AddColumns();
    AddStock("Beta", 872);
    grid.Populate();
    // The columns share the width of the grid, so a narrower window narrows the price as well.
    // Dots must then replace the figure, as one with digits cut off would read as another number.
    for (auto [width, isWhole] : { std::pair(150, false), { 190, true }, { 220, true } }) {
        grid.MoveWindow(0, 0, width, 200);
        EXPECT_EQ(ShowsText(grid, "872.00"), isWhole) << width;
        EXPECT_EQ(ShowsText(grid, "..."), !isWhole) << width;
    }
}

// A press is for what stands there, so the picture must be of that.
TEST_F(GridTest, ShowsItsPartsWhereTheyStand)
{
    AddColumns();
    for (int i = 0; i < 20; ++i)
        AddStock("Beta", 872 + i);
    grid.Populate();
    auto& header = grid.GetHeaderRectangle();
    int row = grid.GetRows()->GetAt(0)->GetRect().Height();
    // Room for five and a half rows: with rows of 20 pixels it would be 110.
    grid.MoveWindow(0, 0, 400, header.Height() + row * 11 / 2); // the edge cuts the last one
    // Lets pending painting finish first, then reads 400 by 200 pixels line by line.
    auto read = [&] {
        app.Pump();
        std::vector<COLORREF> pixels;
        CClientDC dc(&grid);
        for (int i = 0; i < 400 * 200; ++i)
            pixels.push_back(dc.GetPixel(i % 400, i / 400));
        return pixels;
    };
    auto* first = grid.GetColumns()->GetAt(0);
    auto at = [&](int x) { return CPoint(x, header.CenterPoint().y); };
    // The steps build on one another: the column is moved after it was made narrower, and the
    // wheel turns with the columns already changed.
    std::pair<const char*, std::function<void()>> steps[] = {
        { "resized", [&] { user.Drag(grid, at(first->GetRect().right - 1), at(80)); } },
        { "moved", [&] { user.Drag(grid, at(40), at(390)); } },
        { "scrolled", [&] { user.Wheel(grid, { 50, 100 }, -1); } },
    };
    for (auto& [what, act] : steps) {
        auto before = read();
        act();
        auto seen = read();
        EXPECT_FALSE(seen == before) << what;
        // An action may paint only what changed. Painting everything again must give the same
        // pixels, or the action has left something old behind.
        grid.Invalidate(FALSE);
        EXPECT_TRUE(read() == seen) << what;
    }
}

TEST_F(GridTest, VirtualRowsCostOnlyWhatIsSeen)
{
    grid.ShowWindow(SW_HIDE);
    CountingGrid list;
    list.Create(WS_CHILD | WS_VISIBLE, CRect(0, 0, 400, 200), &host, 8);
    list.AddColumn(new CXTPReportColumn(0, "A", 100));
    list.AddColumn(new CXTPReportColumn(1, "B", 100));
    auto* record = new VirtualRecord;
    list.SetVirtualMode(record, 1'000'000);
    app.Pump();
    int page = list.GetPageRows();
    // The bound depends on the height of the page and not on the million rows.
    EXPECT_LT(list.made, 4 * page);
    EXPECT_TRUE(ShowsText(list, "0/1"));

    list.SetFocus();
    list.SetFocusedRow(999'999);
    EXPECT_TRUE(ShowsText(list, "999999/0"));
    // Focus on the last row scrolls just far enough to have it at the bottom.
    EXPECT_EQ(list.GetTopRowIndex(), 1'000'000 - page);
    // A step paints the rows that came, not the page.
    app.Pump();
    record->drawn = 0;
    user.Wheel(list, { 50, 100 }, 1);
    // One notch of the wheel goes three rows up. At most five rows of two cells may be drawn for
    // it.
    EXPECT_EQ(list.GetTopRowIndex(), 1'000'000 - page - 3);
    EXPECT_LE(record->drawn, 2 * 5);

    list.SelectRows(0, 999'999);
    EXPECT_EQ(list.GetSelectedRows()->GetCount(), 1'000'000);
    // Cuts the choice to rows 0 to 9, moves the focus from row 999999 to the new last row and
    // scrolls back as far as needed.
    list.SetVirtualMode(record, 10); // the list became shorter
    EXPECT_EQ(list.GetSelectedRows()->GetCount(), 10);
    EXPECT_EQ(list.GetFocusedRow()->GetIndex(), 9);
    EXPECT_EQ(list.GetTopRowIndex(), std::max(0, 10 - page));
    list.SetVirtualMode(nullptr, 0);
    // The list goes back to rows of records, and it has never been given any.
    EXPECT_EQ(list.GetRows()->GetCount(), 0);
}

TEST_F(GridTest, PaintsOnceForManyChanges)
{
    AddColumns();
    app.Pump();
    struct Look : CXTPReportPaintManager {
        // The header is filled once in a painting, so this counts how often the grid is painted.
        void FillHeader(CDC* dc, const CRect& rect) override { ++paints, CXTPReportPaintManager::FillHeader(dc, rect); }
        int paints = 0;
    };
    auto* look = new Look;
    grid.SetPaintManager(look);
    app.Pump();
    // What was painted for showing the window and changing the look doesn't count.
    look->paints = 0;
    grid.BeginUpdate();
    for (int i = 0; i < 100; ++i) {
        AddStock("S", i);
        grid.Populate();
        // Asks for painting at once, which must wait as well until EndUpdate.
        grid.UpdateWindow();
    }
    EXPECT_EQ(look->paints, 0);
    grid.EndUpdate();
    app.Pump();
    EXPECT_EQ(look->paints, 1);
}

TEST_F(GridTest, EditsCells)
{
    AddColumns();
    grid.AllowEdit(TRUE);
    auto* record = AddStock("Beta", 9.5);
    AddStock("Gamma", 1)->GetItem(0)->SetEditable(FALSE);
    grid.Populate();

    Click(0, 1);
    ASSERT_TRUE(grid.GetEditor()->IsOpen());
    host.Take();
    // The first two are refused and leave the field open, so Ctrl+A is needed to type over them.
    for (auto* typed : { "12x", "1,2", "12" }) {
        EXPECT_TRUE(grid.GetEditor()->IsOpen()); // the one before was no number
        user.Key('A', { VK_CONTROL });
        user.Type(typed);
        user.Key(VK_RETURN);
    }
    EXPECT_FALSE(grid.GetEditor()->IsOpen());
    // One message for three tries, with the value in the format of the item, "%.2f".
    EXPECT_EQ(host.Take(), "-57:12.00");
    EXPECT_EQ(::GetFocus(), grid.m_hWnd);

    // A number that is typed after another click replaces the one before.
    user.DoubleClick(grid, CellAt(0, 1));
    user.Type("34");
    user.Key(VK_RETURN);
    EXPECT_EQ(record->GetItem(1)->GetCaption(), "34.00");
    Click(0, 1);
    user.Type("5");
    // A click into the open field selects its text, so 56 replaces the 5 instead of following it.
    Click(0, 1);
    user.Type("56");
    user.Key(VK_RETURN);
    EXPECT_EQ(record->GetItem(1)->GetCaption(), "56.00");
    Click(0, 1);
    // Four pixels before the right edge is behind the text, where a click sets the caret. From
    // there 56.00 loses its last digit and gets a 5, which makes 56.05.
    auto end = grid.GetRows()->GetAt(0)->GetItemRect(grid.GetColumns()->GetAt(1)).right - 4;
    user.Click(grid, { end, CellAt(0, 1).y }); // behind it
    user.Key(VK_BACK);
    user.Type("5");
    user.Key(VK_RETURN);
    EXPECT_EQ(record->GetItem(1)->GetCaption(), "56.05");

    Click(0, 0);
    user.Type("Other");
    user.Key(VK_ESCAPE);
    EXPECT_EQ(record->GetItem(0)->GetCaption(), "Beta");
    // Gamma was made not editable when it was added, so no field opens.
    Click(1, 0);
    EXPECT_FALSE(grid.GetEditor()->IsOpen());

    // Leaving the field takes the value over; a record that goes away meanwhile ends the editing.
    Click(0, 0);
    user.Type("Del");
    HWND field = ::GetFocus();
    ::SetFocus(nullptr); // he looks at another program
    ::SetFocus(field);
    // The field has lost the focus and got it back, and must go on after "Del" without closing or
    // selecting its text.
    user.Type("ta");
    Click(1, 0);
    EXPECT_EQ(record->GetItem(0)->GetCaption(), "Delta");
    Click(0, 0);
    // The editing ends with the record itself, before Populate takes its row away.
    record->Delete();
    EXPECT_FALSE(grid.GetEditor()->IsOpen());
    grid.Populate();
    EXPECT_EQ(Names(), "Gamma");
}

TEST_F(GridTest, OffersChoices)
{
    AddColumns();
    grid.AllowEdit(TRUE);
    auto* item = AddStock("整股", 0)->GetItem(0);
    item->GetEditOptions()->AddComboButton();
    item->GetEditOptions()->AddConstraint("整股", 0);
    item->GetEditOptions()->AddConstraint("零股", 2);
    grid.Populate();
    Click(0, 0);
    ASSERT_TRUE(grid.GetEditor()->IsOpen());
    host.Take();
    // The arrow goes from the present choice to the one below it, and Enter takes it.
    user.Key(VK_DOWN);
    user.Key(VK_RETURN);
    EXPECT_EQ(item->GetCaption(), "零股");
    // The number given with the choice goes into the item along with its text.
    EXPECT_EQ(item->GetItemData(), 2u);
    EXPECT_EQ(host.Take(), "-57:零股");
}

TEST_F(GridTest, TellsOfBoxesAndLinks)
{
    AddColumns();
    auto fill = [&] {
        grid.GetRecords()->RemoveAll();
        auto* record = AddStock("", 9.5);
        // The text of this cell is empty, which is why nothing follows the colon in the log.
        record->GetItem(0)->SetCheckboxShown(TRUE);
        record->GetItem(1)->AddHyperlink(new CXTPReportHyperlink(0, 2));
        grid.Populate();
        return record;
    };
    auto* record = fill();
    app.Pump();
    Click(0, 0);
    EXPECT_TRUE(record->GetItem(0)->IsChecked());
    EXPECT_EQ(host.Take(), "-53: -2:");
    user.DoubleClick(grid, CellAt(0, 0));
    EXPECT_TRUE(record->GetItem(0)->IsChecked()) << "off and on again";
    // The box is told of at both presses, with -2 for the first click and -3 for the second.
    EXPECT_EQ(host.Take(), "-53: -2: -53: -3:");
    auto link = record->GetItem(1)->GetHyperlinkAt(0)->m_rect;
    ASSERT_FALSE(link.IsRectEmpty());
    user.Click(grid, link.CenterPoint());
    // The link is told of before the click on its cell.
    EXPECT_EQ(host.Take(), "-54:9.50 -2:9.50");
    // Three pixels behind the link is still the same cell, but an ordinary click.
    user.Click(grid, { link.right + 3, link.CenterPoint().y });
    EXPECT_EQ(host.Take(), "-2:9.50");
    fill(); // and a press comes before it is painted
    // Sent directly, so that no painting comes in between. The new record's link must be found
    // without having been drawn.
    for (UINT message : { WM_LBUTTONDOWN, WM_LBUTTONUP })
        grid.SendMessage(message, 0, MAKELPARAM(link.CenterPoint().x, link.CenterPoint().y));
    EXPECT_EQ(host.Take(), "-54:9.50 -2:9.50");
}

TEST_F(GridTest, FoldsGroupsAndChildren)
{
    AddColumns();
    grid.AddColumn(new CXTPReportColumn(2, "市場", 60));
    auto add = [&](const char* name, const char* market) {
        auto* record = AddStock(name, 1);
        record->AddItem(new CXTPReportRecordItemText(market));
        return record;
    };
    add("A", "TW");
    add("B", "HK");
    auto* spread = add("C", "TW");
    auto* leg = spread->GetChilds()->Add(new CXTPReportRecord);
    leg->AddItem(new CXTPReportRecordItemText("C2"));
    grid.Populate();
    // Child records start folded, so C2 isn't there yet.
    EXPECT_EQ(Names(), "A B C");
    // The box that opens it stands before its text.
    auto cell = grid.GetRows()->GetAt(2)->GetItemRect(grid.GetColumns()->GetAt(0));
    // Eight pixels into the cell lies the box and not the text.
    user.Click(grid, { cell.left + 8, cell.CenterPoint().y });
    EXPECT_EQ(Names(), "A B C C2");

    grid.GetColumns()->AddGroupColumn(grid.GetColumns()->GetAt(2));
    grid.Populate();
    // Groups stand by caption, HK before TW, while A and C keep the order in which they were
    // added. C is still open, although its row was made anew.
    EXPECT_EQ(Names(), "[HK] B [TW] A C C2");
    // Row 2 is the heading [TW]; its two records and the child go out of sight with it.
    user.DoubleClick(grid, grid.GetRows()->GetAt(2)->GetRect().CenterPoint());
    EXPECT_EQ(Names(), "[HK] B [TW]");
    // The group rows are new ones now; the folding is known again by the caption.
    grid.Populate(); // stays folded
    EXPECT_EQ(Names(), "[HK] B [TW]");
    grid.ExpandAll();
    EXPECT_EQ(Names(), "[HK] B [TW] A C C2");
}

TEST_F(GridTest, SharesWidthsAndReordersColumns)
{
    AddColumns(); // 120 and 100 in 400
    auto* columns = grid.GetColumns();
    // The given widths add up to 220 and are stretched to fill the 400 of the window.
    EXPECT_EQ(columns->GetAt(0)->GetWidth() + columns->GetAt(1)->GetWidth(), 400);
    columns->GetAt(0)->SetAutoSize(FALSE);
    grid.AdjustLayout();
    EXPECT_EQ(columns->GetAt(0)->GetWidth(), 120);
    // The first column keeps its 120, so the other takes all that is left.
    EXPECT_EQ(columns->GetAt(1)->GetWidth(), 280);

    auto border = columns->GetAt(0)->GetRect();
    // Gripped one pixel before the border and moved by 30, which makes 150 out of 120.
    user.Drag(grid, { border.right - 1, border.CenterPoint().y }, { border.right + 29, border.CenterPoint().y });
    EXPECT_EQ(columns->GetAt(0)->GetWidth(), 150);
    // Dropped near the left edge, the price becomes the first column, so index 0 means the price
    // from here on.
    user.Drag(grid, columns->GetAt(1)->GetRect().CenterPoint(), { 10, border.CenterPoint().y });
    EXPECT_EQ(columns->GetAt(0)->GetItemIndex(), 1);

    // Wider than the window: it scrolls, unless columns may shrink.
    columns->GetAt(0)->SetWidth(600);
    // 600 for the price and the fixed 150 for the name are 750, which is 350 more than the window.
    EXPECT_EQ(grid.GetScrollLimit(SB_HORZ), 350);
    grid.ShowHorizontalScrollBar(FALSE);
    // Without scrolling the price has to shrink to the 250 that the name leaves free.
    EXPECT_EQ(columns->GetAt(0)->GetWidth(), 250);
}

TEST_F(GridTest, MovesRowsByDraggingAndKeys)
{
    AddColumns();
    grid.SetFocus();
    // There is no row yet that the key could go to.
    user.Key(VK_DOWN);
    EXPECT_EQ(grid.GetFocusedRow(), nullptr);
    for (auto* name : { "A", "B", "C", "D" })
        AddStock(name, 1);
    grid.Populate();
    grid.EnableRowDrag(TRUE);
    Click(0, 0);
    // Adds B to A, which the click has chosen, so both are dragged.
    grid.SelectRows(1, 1);
    auto last = grid.GetRows()->GetAt(3)->GetRect();
    // Dropped two pixels above the end of the last row, they land behind D and stay chosen.
    user.Drag(grid, CellAt(1, 0), { 50, last.bottom - 2 });
    EXPECT_EQ(Names(), "C D A B");
    EXPECT_EQ(grid.GetSelectedRows()->GetCount(), 2);

    // The receiver of a key may keep the grid from using it.
    Click(0, 0);
    user.Key(VK_DOWN, { VK_SHIFT });
    EXPECT_EQ(grid.GetSelectedRows()->GetCount(), 2);
    host.onNotify = [](UINT code, XTP_NM_REPORTRECORDITEM& notification) {
        // A key set to 0 is used up by the handler. End would otherwise move the focus from row 1
        // to the last one.
        notification.key = code == NM_KEYDOWN ? 0 : notification.key;
    };
    user.Key(VK_END);
    EXPECT_EQ(grid.GetFocusedRow()->GetIndex(), 1);
}
