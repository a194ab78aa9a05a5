/*
 * Drives tab controls, a status bar and a gallery inside the site of BarTest, with real clicks,
 * keys and wheel turns. The tests find their targets by the rectangles the controls report, where
 * an empty rectangle stands for a tab out of sight. Commands sent by the status bar and the
 * gallery are read from the site's log.
 */
#include "platform/toolkit/popup/MenuTracker.h"
#include "platform/toolkit/tests/site.h"

// Tabs, the status bar and galleries.

class StripTest : public BarTest { };

TEST_F(StripTest, TabsShowTheirPageAndTellOfClicksOnly)
{
    struct Tabs : CXTPTabControl {
        // TRUE keeps the click from selecting the item, here the one whose data is 1.
        BOOL OnBeforeItemClick(CXTPTabManagerItem* item) override { return item->GetData() == 1; }
        int told = 0;
        void OnSelectionChanged(CXTPTabManagerItem* previous) override
        {
            ++told;
            CXTPTabControl::OnSelectionChanged(previous);
        }
    } tabs;
    CWnd pages[2];
    tabs.Create(WS_CHILD | WS_VISIBLE, CRect(0, 0, 300, 200), &site.client, 5);
    for (auto& page : pages) {
        // Made without WS_VISIBLE: showing the page of the selected tab is left to the control.
        page.Create(nullptr, "", WS_CHILD, CRect(), &tabs, 1);
        tabs.InsertItem(-1, "Page", page);
    }
    tabs.InsertItem(-1, "Refused")->SetData(1);
    app.Pump();
    EXPECT_TRUE(pages[0].IsWindowVisible());
    user.Click(tabs, tabs.GetItem(1)->GetRect().CenterPoint());
    EXPECT_EQ(tabs.GetCurSel(), 1);
    EXPECT_TRUE(pages[1].IsWindowVisible() && !pages[0].IsWindowVisible());
    user.Click(tabs, tabs.GetItem(2)->GetRect().CenterPoint());
    EXPECT_EQ(tabs.GetCurSel(), 1);
    tabs.SetCurSel(0);
    // Only the click on the second tab counts. The refused click changed nothing, and SetCurSel
    // tells nobody.
    EXPECT_EQ(tabs.told, 1);

    tabs.DeleteItem(0);
    // With the first tab gone, index 0 is the one that was second.
    EXPECT_EQ(tabs.GetCurSel(), 0);
    // The pages are child windows and go too, while their C++ objects still exist.
    tabs.DestroyWindow();
}

TEST_F(StripTest, ManyTabsAreScrolledTo)
{
    CXTPTabControl tabs;
    tabs.Create(WS_CHILD | WS_VISIBLE, CRect(0, 0, 200, 24), &site.client, 5);
    for (int i = 0; i < 20; ++i)
        tabs.InsertItem(-1, CString(FormatText("Tab %d", i)));
    EXPECT_TRUE(tabs.GetItem(19)->GetRect().IsRectEmpty());
    tabs.SetCurSel(19);
    EXPECT_FALSE(tabs.GetItem(19)->GetRect().IsRectEmpty());
    EXPECT_TRUE(tabs.GetItem(0)->GetRect().IsRectEmpty());

    CPoint leftArrow(174, 12);
    auto isShown = [&](int index) { return !tabs.GetItem(index)->GetRect().IsRectEmpty(); };
    int first = 0;
    // Tab 0 is out of sight by now, so this ends at 1 or more and `first - 1` below is a tab.
    while (!isShown(first))
        ++first;
    user.Click(tabs, leftArrow);
    EXPECT_TRUE(isShown(first - 1));
    // The arrow is pressed but gone before the button is let go. The release must do no harm, and
    // the wider strip shows tab 0 again.
    user.Press(tabs, leftArrow);
    tabs.MoveWindow(0, 0, 4000, 24); // which needs no arrows
    user.Release(tabs, leftArrow);
    EXPECT_TRUE(isShown(0));
    tabs.DestroyWindow();
}

TEST_F(StripTest, StatusPanesShareTheRoomAndShowTheirTexts)
{
    CXTPStatusBar status;
    status.Create(&site);
    UINT ids[] = { 0, 501, 502 };
    status.SetIndicators(ids, 3);
    status.SetCommandBars(&Bars());
    status.FindPane(501)->SetWidth(60);
    status.FindPane(502)->SetVisible(FALSE);
    status.SetWindowText("Ready");
    status.SetPaneText(1, "Online");
    app.Pump();
    EXPECT_TRUE(ShowsText(status, "Ready"));
    EXPECT_TRUE(ShowsText(status, "Online"));
    // The hidden third pane takes no room: the second ends at the right edge, and the first has
    // what is left of it.
    EXPECT_EQ(status.GetPane(0)->GetRect().right, status.GetPane(1)->GetRect().left);
    EXPECT_EQ(status.GetPane(1)->GetRect().right, CXTPClientRect(&status).right);
    user.Click(status, status.GetPane(1)->GetRect().CenterPoint());
    EXPECT_EQ(site.Take(), "501");
    // The same text again paints nothing.
    status.SetPaneText(1, "Online");
    EXPECT_FALSE(status.GetUpdateRect(nullptr));
    status.DestroyWindow();
}

TEST_F(StripTest, AGalleryEndsItsPopupWithTheChosenItem)
{
    auto* items = Bars().CreateItems(7005);
    items->SetItemSize({ 40, 24 });
    items->AddLabel("Quantity");
    for (int id = 1; id <= 30; ++id)
        items->AddItem(id)->SetCaption(CString(FormatText("%d", id)));
    auto* bar = AddBar(1000, { 1 });
    auto* popup = new CXTPControlPopup;
    auto* gallery = new CXTPControlGallery;
    gallery->SetItems(items);
    gallery->SetControlSize({ 150, 100 });
    popup->GetPopupBar()->GetControls()->Add(gallery, 7004);
    popup->SetCaption("Gallery");
    bar->GetControls()->Add(popup, 30);
    app.Pump();

    ClickControl(bar, 30);
    // The lines below use the pop-up without asking again, so the test must stop here if there is
    // none.
    ASSERT_TRUE(FindPopup());
    // Taken once the pop-up is open, when the gallery has its place.
    CPoint corner = gallery->GetRect().TopLeft();
    user.Click(*FindPopup(), { corner.x + 60, corner.y + 30 }); // the second item below the label
    // The command is that of the gallery, not of the item; which item it was has to be asked for.
    EXPECT_EQ(site.Take(), "7004");
    EXPECT_EQ(gallery->GetSelectedItem(), 2);

    ClickControl(bar, 30);
    // Scrolling is no choice: after Escape the pop-up is closed and no command has been sent.
    user.Wheel(*FindPopup(), { corner.x + 60, corner.y + 30 }, -1);
    user.Key(VK_ESCAPE);
    EXPECT_FALSE(menu_tracker::IsAnyOpen());
    EXPECT_EQ(site.Take(), "");
}
