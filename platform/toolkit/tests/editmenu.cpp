/*
 * Tests the context menu of a plain edit field: what its commands do and which of them it offers.
 * A right click runs the menu's own loop, so WithMenu leaves a step in a static, and a timer runs
 * it once the menu is there. Choose and Possible are built on it: one clicks a command, the other
 * collects the enabled ones.
 */
#include "platform/ctl/edit.h"
#include "platform/toolkit/tests/site.h"
#include "platform/win/clipboard.h"

namespace {

enum Command : UINT { Clear = 57632, Copy = 57634, Cut = 57635, Paste = 57637, SelectAll = 57642, Undo = 57643 };

class EditMenu : public BarTest {
protected:
    void Make(DWORD style = 0)
    {
        edit.Create(
            WS_CHILD | WS_VISIBLE | WS_BORDER | ES_AUTOHSCROLL | style, CRect(20, 20, 220, 44), &site.client, 5);
        app.Pump();
    }

    // Right-clicks the field and runs the step while the menu is open.
    void WithMenu(std::function<void(CXTPPopupBar&)> step)
    {
        theStep = [this, step = std::move(step)] {
            step(*FindPopup());
            // A step that chose a command has already closed the menu; otherwise Escape closes it
            // so that the loop can end.
            if (FindPopup())
                user.Key(VK_ESCAPE);
        };
        site.SetTimer(77, 1, [](HWND window, UINT, UINT_PTR id, DWORD) {
            // The timer may tick before the menu is open. It is left running then and tries again
            // at the next tick.
            if (!FindPopup())
                return;
            ::KillTimer(window, id);
            std::exchange(theStep, nullptr)();
        });
        user.RightClick(edit, { 100, 10 });
        // The step is taken out when it runs, so one still here means that no menu came up.
        EXPECT_FALSE(theStep) << "no menu";
        EXPECT_FALSE(FindPopup());
    }
    void Choose(UINT command)
    {
        WithMenu([&](CXTPPopupBar& popup) { ClickControl(&popup, command); });
    }
    std::vector<UINT> Possible()
    {
        std::vector<UINT> commands;
        WithMenu([&](CXTPPopupBar& popup) {
            for (auto* control : *popup.GetControls()) {
                // Skips entries without an id, which stand for no command.
                if (control->GetEnabled() && control->GetID())
                    commands.push_back(control->GetID());
            }
        });
        return commands;
    }
    CString Text() const
    {
        CString text;
        edit.GetWindowText(text);
        return text;
    }

    CEdit edit;
    static inline std::function<void()> theStep;
};

}

TEST_F(EditMenu, DoesWhatItSays)
{
    Make();
    user.Click(edit);
    user.Type("2330");
    Choose(SelectAll);
    Choose(Cut);
    EXPECT_EQ(Text(), "");
    Choose(Undo);
    EXPECT_EQ(Text(), "2330");
    edit.SetSel(4, 4);
    // Pastes what Cut took, at the end of the text: "2330" becomes "23302330".
    Choose(Paste);
    EXPECT_EQ(Text(), "23302330");
    edit.SetSel(0, 6);
    Choose(Copy);
    // Deletes the six selected characters and leaves "30". The clipboard still holds the copied
    // "233023", so Clear does not touch it.
    Choose(Clear);
    EXPECT_EQ(Text(), "30");
    EXPECT_EQ(GetClipboardData(CF_TEXT), "233023");
    // The field may go while its menu is open.
    WithMenu([&](CXTPPopupBar&) {
        // Closing destroys the field's window in the middle of its own menu loop, which must then
        // end without using it.
        edit.SendMessage(WM_CLOSE);
        EXPECT_FALSE(edit.m_hWnd);
        app.Pump(); // and be forgotten
    });
}

TEST_F(EditMenu, OffersWhatIsPossible)
{
    EmptyClipboard();
    SetClipboardData(CF_TEXT, "x");
    struct {
        DWORD style;
        int selected;
        std::vector<UINT> commands;
    } cases[] = {
        { 0, 0, { Paste, SelectAll } },
        { 0, 2, { Cut, Copy, Paste, Clear, SelectAll } },
        { 0, 4, { Cut, Copy, Paste, Clear } },
        { ES_READONLY, 2, { Copy, SelectAll } },
        { ES_READONLY | ES_MULTILINE, 2, { Copy, SelectAll } },
        { ES_PASSWORD, 2, { Paste, Clear, SelectAll } },
    };
    for (auto& c : cases) {
        Make(c.style);
        // Setting the text also empties the field's undo buffer, which is why Undo is in none of
        // the lists. The text has 4 characters, so with 4 selected, SelectAll has nothing left to
        // do and is missing.
        edit.SetWindowText("2330");
        edit.SetSel(0, c.selected);
        EXPECT_EQ(Possible(), c.commands) << "style " << c.style << ", " << c.selected << " selected";
        // The same object is used for the next style, and Create needs it without a window.
        edit.DestroyWindow();
    }
    EmptyClipboard();
    Make();
    EXPECT_EQ(Possible(), std::vector<UINT>());
}
