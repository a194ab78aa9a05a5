/*
 * Builds a whole trading window, with menu, three bars, status bar, docked pane and grid, and
 * works it in one pass to show that the parts get along. The constructor adds the bars and the
 * pane first and pumps messages, and only then fits the grid into what is left. The test goes on
 * from menu and button commands to sorting, a context menu and hiding the pane. Pictures are saved
 * along the way if a folder is named in the environment.
 */
#include "platform/toolkit/docking/PaneManager.h"
#include "platform/toolkit/popup/MenuTracker.h"
#include "platform/toolkit/report/tests/grid.h"
#include "platform/toolkit/tests/site.h"

namespace {

// Names without a value count on from the one before: Open is 12, Save 13, Buy 42. WatchList is
// the grid's window id and no command.
enum : UINT { New = 11, Open, Save, Undo = 21, Cut, Copy, Zoom = 31, Refresh, Sell = 41, Buy, WatchList = 1 };

// A small trading window with everything that the toolkit offers, worked by mouse and keys.
class WholeFrame : public BarTest {
protected:
    WholeFrame()
    {
        site.SetWindowPos(nullptr, 50, 50, 900, 560, SWP_NOZORDER);
        SetMenu();
        AddNamedBar(1000, "檔案", { { New, "新增" }, { Open, "開啟" }, { Save, "儲存" } });
        AddNamedBar(1001, "編輯", { { Undo, "復原" }, { Cut, "剪下" }, { Copy, "複製" } });
        AddNamedBar(1002, "檢視", { { Zoom, "放大" }, { Refresh, "更新" } });
        UINT panes[] = { 0, 501 };
        status.Create(&site);
        status.SetIndicators(panes, 2);
        status.SetCommandBars(&Bars());
        status.FindPane(501)->SetWidth(60);
        status.SetWindowText("就緒");
        status.SetPaneText(1, "已連線");
        docking.InstallDockingPanes(&site);
        news.Create(AfxRegisterWndClass(0, nullptr, GetSysColorBrush(COLOR_WINDOW)), "", WS_CHILD, CRect(), &site, 0);
        auto* pane = docking.CreatePane(2, CRect(0, 0, 200, 0), xtpPaneDockLeft);
        pane->SetTitle("新聞");
        pane->Attach(&news);
        FillGrid();
        app.Pump();
        // Read after pumping, when bars and pane have taken their room; earlier the client window
        // would still have its old size.
        CRect rect;
        site.client.GetClientRect(&rect);
        grid.MoveWindow(rect);
        app.Pump();
    }
    // Runs before the members and the base class are torn down, so the status bar's window goes
    // while the site still exists.
    ~WholeFrame() override { status.DestroyWindow(); }

    void SetMenu()
    {
        CMenu menu, orders, view;
        menu.CreateMenu(), orders.CreatePopupMenu(), view.CreatePopupMenu();
        orders.AppendMenu(0, Buy, "買進(&B)");
        orders.AppendMenu(0, Sell, "賣出(&S)");
        view.AppendMenu(0, Zoom, "放大(&Z)");
        menu.AppendMenu(MF_POPUP, reinterpret_cast<UINT_PTR>(orders.Detach()), "交易(&T)");
        menu.AppendMenu(MF_POPUP, reinterpret_cast<UINT_PTR>(view.Detach()), "檢視(&V)");
        Bars().SetMenu("選單", &menu);
    }
    void AddNamedBar(UINT id, const char* name, const std::vector<std::pair<UINT, const char*>>& commands)
    {
        auto* bar = Bars().Add(name, xtpBarTop, RUNTIME_CLASS(CXTPToolBar), id);
        for (auto& [command, caption] : commands)
            bar->GetControls()->Add(xtpControlButton, command)->SetCaption(caption);
    }
    void FillGrid()
    {
        grid.Create(WS_CHILD | WS_VISIBLE | WS_TABSTOP, CRect(0, 0, 600, 300), &site.client, WatchList);
        grid.AddColumn(new CXTPReportColumn(0, "商品", 160));
        grid.AddColumn(new CXTPReportColumn(1, "成交", 100))->SetAlignment(DT_RIGHT);
        for (auto& [name, price] : { std::pair("台甲電", 590.0), { "代工", 104.5 }, { "晶片科", 921.0 } }) {
            auto* record = grid.AddRecord(new CXTPReportRecord);
            // Items are added in the order of the columns: 0 is the name, 1 the price.
            record->AddItem(new CXTPReportRecordItemText(name));
            record->AddItem(new CXTPReportRecordItemNumber(price, "%.2f"));
        }
        grid.Populate();
    }
    CPoint CellAt(int row)
    {
        // Takes the row by its place on the screen, so after sorting the same number can mean
        // another record.
        return grid.GetRows()->GetAt(row)->GetItemRect(grid.GetColumns()->GetAt(0)).CenterPoint();
    }
    void Picture(const char* name)
    {
        // Without the variable GALLERY nothing is drawn or written, and the test runs the same.
        if (auto* folder = getenv("GALLERY"))
            SavePicture(site, CString(folder) + "/" + name);
    }

    CXTPStatusBar status;
    CXTPDockingPaneManager docking;
    CWnd news;
    CXTPReportControl grid;
    static inline std::function<void()> theStep;
};

}

TEST_F(WholeFrame, IsWorkedByMouseAndKeys)
{
    Picture("frame.png");
    site.SetFocus();
    user.Key('T', { VK_MENU });
    Picture("frame-menu.png");
    user.Key('B');
    EXPECT_EQ(site.Take(), FormatText("%d", Buy));
    auto* files = Bars().GetToolBar(1000);
    ClickControl(files, Save);
    EXPECT_EQ(site.Take(), FormatText("%d", Save));

    auto* price = grid.GetColumns()->GetAt(1);
    user.Click(grid, price->GetRect().CenterPoint());
    // The first click on the price column sorts upwards: 104.5 comes before 590 and 921, so its
    // record moves from second to first.
    EXPECT_EQ(grid.GetRows()->GetAt(0)->GetRecord()->GetItem(0)->GetCaption(), "代工");
    user.Click(grid, CellAt(1));
    user.Key(VK_DOWN);
    EXPECT_EQ(grid.GetFocusedRow()->GetIndex(), 2);

    CMenu menu;
    menu.CreatePopupMenu();
    menu.AppendMenu(0, Buy, "買進");
    menu.AppendMenu(0, Sell, "賣出");
    // Set before the menu opens, because TrackPopupMenu does not return until the step, called by
    // the timer from the menu's loop, has chosen an item.
    theStep = [&] {
        Picture("frame-context.png");
        ClickControl(FindPopup(), Sell);
    };
    site.SetTimer(77, 1, [](HWND window, UINT, UINT_PTR id, DWORD) {
        ::KillTimer(window, id);
        // Takes the step out before running it, so that it cannot run twice.
        std::exchange(theStep, nullptr)();
    });
    EXPECT_EQ(CXTPCommandBars::TrackPopupMenu(&menu, TPM_RETURNCMD, 400, 300, &site), UINT(Sell));

    // A pane makes room for the rest, and gives it back.
    auto width = CXTPWindowRect(&site.client).Width();
    docking.FindPane(2)->Hide();
    app.Pump();
    // The pane was made 200 wide; asking for more than 190 allows for small differences at the
    // edges.
    EXPECT_GT(CXTPWindowRect(&site.client).Width(), width + 190);
}
