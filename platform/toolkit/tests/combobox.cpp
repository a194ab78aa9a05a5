/*
 * Tests combo boxes on a bar with real typing, clicks and focus changes. The fixture puts a box
 * with an edit field on a bar and clicks into it, so its tests start with the keyboard in the
 * field. Typing refills the list and opens it while the focus stays in the field; Return, a click
 * or Escape then settles the text. A chosen or typed text reaches the site as the text followed by
 * the control's id.
 */
#include "platform/toolkit/popup/MenuTracker.h"
#include "platform/toolkit/tests/site.h"

// Fills its list while the user types, as the symbol boxes do.
class SearchBox : public CXTPControlComboBox {
public:
    void OnEditChanged() override
    {
        CXTPControlComboBox::OnEditChanged();
        // Rebuilds the list from the text on each change. "2" keeps 2330.TW and 2317.TW, "233"
        // only the first, and an empty text keeps all three.
        ResetContent();
        for (auto* symbol : { "2330.TW", "2317.TW", "1101.TW" }) {
            if (std::string_view(symbol).starts_with(std::string_view(GetEditText())))
                AddString(symbol);
        }
        // Opens the list only when it is closed, since typing goes on while it is open.
        if (!IsDropped())
            OpenPopup(FALSE);
    }
};

class ComboTest : public BarTest {
protected:
    ComboTest()
    {
        bar = AddBar(1000, { 1 });
        combo = new SearchBox;
        combo->SetDropDownListStyle(TRUE);
        combo->SetWidth(150);
        bar->GetControls()->Add(combo, 300);
        app.Pump();
        user.Click(*combo->GetEditCtrl());
    }
    int CountRows() const { return combo->GetCount(); }

    CXTPToolBar* bar;
    SearchBox* combo;
};

TEST_F(ComboTest, TypingGoesOnWhileTheListIsOpen)
{
    user.Type("2");
    EXPECT_TRUE(combo->IsDropped());
    EXPECT_EQ(CountRows(), 2);
    user.Type("33");
    EXPECT_EQ(combo->GetEditText(), "233");
    EXPECT_EQ(CountRows(), 1);
    EXPECT_EQ(::GetFocus(), combo->GetEditCtrl()->GetSafeHwnd());

    // An input method composes and commits with the list open; its keys are its own.
    user.Compose("台");
    EXPECT_TRUE(combo->GetEditCtrl()->IsComposing());
    EXPECT_TRUE(combo->IsDropped());
    user.Commit("");
    EXPECT_FALSE(combo->GetEditCtrl()->IsComposing());

    // Down only marks the row: the field keeps "233" until Return takes over the row's text and
    // runs the command.
    user.Key(VK_DOWN);
    EXPECT_EQ(combo->GetEditText(), "233");
    user.Key(VK_RETURN);
    EXPECT_EQ(site.Take(), "'2330.TW' 300");
    EXPECT_FALSE(combo->IsDropped());
    EXPECT_EQ(combo->GetEditText(), "2330.TW");
}

TEST_F(ComboTest, EnterWithoutAChoiceExecutesTheTypedText)
{
    user.Type("11");
    user.Key(VK_RETURN);
    EXPECT_EQ(site.Take(), "'11' 300");
    user.Key(VK_RETURN);
    EXPECT_EQ(site.Take(), "'11' 300");
}

TEST_F(ComboTest, AClickChoosesWithoutTakingTheFocus)
{
    user.Type("2");
    auto* list = combo->GetList();
    CRect row;
    // Rows count from 0, so 1 is 2317.TW, the second match for "2".
    list->SendMessage(LB_GETITEMRECT, 1, reinterpret_cast<LPARAM>(static_cast<RECT*>(row)));
    user.Click(*list, row.CenterPoint());
    EXPECT_EQ(site.Take(), "'2317.TW' 300");
    EXPECT_EQ(::GetFocus(), combo->GetEditCtrl()->GetSafeHwnd());
}

TEST_F(ComboTest, ClosesWithTheFocusAndRestoresOnEscape)
{
    // The focus leaves and returns after the text is set, so that "old" is what the field held on
    // getting the focus and what Escape brings back.
    combo->SetEditText("old");
    site.SetFocus();
    combo->GetEditCtrl()->SetFocus();
    combo->GetEditCtrl()->SetSel(0, -1);
    user.Type("2");
    ASSERT_TRUE(combo->IsDropped());
    // Escape works in two steps: the first closes the list and keeps the typed text, the second
    // restores "old" and returns the focus to the site.
    user.Key(VK_ESCAPE);
    EXPECT_FALSE(combo->IsDropped());
    EXPECT_EQ(combo->GetEditText(), "2");
    user.Key(VK_ESCAPE);
    EXPECT_EQ(combo->GetEditText(), "old");
    EXPECT_EQ(::GetFocus(), site.GetSafeHwnd());

    combo->GetEditCtrl()->SetFocus();
    combo->GetEditCtrl()->SetSel(0, -1);
    user.Type("1");
    ASSERT_TRUE(combo->IsDropped());
    site.SetFocus();
    EXPECT_FALSE(combo->IsDropped());
    EXPECT_EQ(site.Take(), "");
}

// With a strip below that the user drags.
class TallerList : public CXTPControlComboBoxList {
public:
    BOOL CreateListBox() override
    {
        return CreateEx(WS_EX_NOACTIVATE | WS_EX_TOOLWINDOW, "LISTBOX", "",
            WS_POPUP | WS_BORDER | WS_THICKFRAME | LBS_HASSTRINGS | LBS_NOINTEGRALHEIGHT, 0, 0, 0, 0, nullptr, nullptr);
    }

protected:
    void OnNcCalcSize(BOOL, RECT* rect)
    {
        Default();
        // Leaves 6 pixels below the client area, a strip that belongs to the window's frame.
        rect->bottom -= 6;
    }
    // Reports the lowest 7 pixels as the bottom border, which lets Windows start sizing there. The
    // point comes in screen coordinates, like the window rectangle.
    UINT OnNcHitTest(CPoint screen) { return screen.y >= CXTPWindowRect(this).bottom - 7 ? HTBOTTOM : HTCLIENT; }
    DECLARE_MESSAGE_MAP()
};
BEGIN_MESSAGE_MAP(TallerList, CXTPControlComboBoxList)
ON_WM_NCCALCSIZE()
ON_WM_NCHITTEST()
END_MESSAGE_MAP()

TEST_F(ComboTest, TheListIsMadeTallerByItsLowerEdge)
{
    auto* list = new TallerList;
    combo->SetList(list);
    user.Type("2");
    ASSERT_TRUE(combo->IsDropped());
    CRect client = CXTPClientRect(list), before = CXTPWindowRect(list);
    ASSERT_GT(before.Height(), client.Height() + 5);
    // 4 pixels below the client area is inside the strip; the check above makes sure that there is
    // one.
    CPoint grip { 20, client.bottom + 4 };
    user.Press(*list, grip);
    EXPECT_TRUE(list->IsSizing());
    user.Move(*list, grip + CPoint(0, 50));
    user.Release(*list, grip + CPoint(0, 50));
    EXPECT_EQ(CXTPWindowRect(list).Height(), before.Height() + 50);
    EXPECT_TRUE(combo->IsDropped());
    EXPECT_FALSE(list->IsSizing());
    user.Type("3");
    EXPECT_EQ(combo->GetEditText(), "23");
}

TEST_F(ComboTest, ABoxWithoutAFieldLeavesTheFocusWhereItIs)
{
    auto* plain = new CXTPControlComboBox;
    for (auto* text : { "Day", "Week", "Month" })
        plain->AddString(text);
    plain->SetCurSel(0);
    bar->GetControls()->Add(plain, 301);
    app.Pump();
    site.SetFocus();
    user.Click(*bar, plain->GetRect().CenterPoint());
    ASSERT_TRUE(plain->IsDropped());
    EXPECT_EQ(::GetFocus(), site.GetSafeHwnd());
    // The letter marks the row "Month" in the open list; the box changes only with Return.
    user.Key('M');
    EXPECT_EQ(plain->GetEditText(), "Day"); // not chosen yet
    user.Key(VK_RETURN);
    EXPECT_EQ(site.Take(), "'Month' 301");

    user.Click(*bar, plain->GetRect().CenterPoint());
    user.Key(VK_UP);
    user.Key(VK_ESCAPE);
    // Up went from Month (2) to Week, and Escape drops that move without a command.
    EXPECT_EQ(plain->GetCurSel(), 2);
    EXPECT_EQ(site.Take(), "");
    // A copy, as for the chevron's menu, has the rows too.
    std::unique_ptr<CXTPControl> copy(plain->Clone(TRUE));
    EXPECT_EQ(static_cast<CXTPControlComboBox*>(copy.get())->GetCount(), 3);
}
