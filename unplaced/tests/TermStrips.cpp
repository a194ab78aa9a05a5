/*
 * Checks that both term strips wrap their buttons to the width they get and tell their owner of
 * each choice by command.
 */
#include "unplaced/TermStrips.h"
#include "panes/tick/tests/TickWorld.h"

namespace {

struct TermStrips : testing::Test, TickWorld { };

TEST_F(TermStrips, WrapAndTellTheChosenTerm)
{
    struct Owner : CWnd {
        // Keeps the command ids in order of arrival, so the final comparison also catches extra or
        // repeated ones.
        BOOL OnCommand(WPARAM id, LPARAM) override { return told.push_back(id), TRUE; }
        std::vector<WPARAM> told;
    } owner;
    CbtnWnd cumulative;
    CCtrlWnd bySession;
    owner.Create(nullptr, "", WS_CHILD | WS_VISIBLE, CRect(0, 0, 700, 400), &frame, 1);
    for (int top = 0; CTermStrip * strip : std::initializer_list<CTermStrip*> { &cumulative, &bySession }) {
        strip->Create(nullptr, "", WS_CHILD | WS_VISIBLE, CRect(0, top, 300, top + 200), &owner, 2);
        strip->SetFonts(
            host.settings.GetFontRef(FontText)->GetFont(), host.settings.GetLargerFontRef(FontText)->GetFont());
        // Measured at a width of 300; at 700 fewer rows are needed, so the height must shrink.
        int narrow = strip->GetNeededHeight();
        strip->MoveWindow(0, top, 700, 200);
        EXPECT_LT(strip->GetNeededHeight(), narrow);
        top += 200;
    }
    cumulative.OnColorChanged();
    user.Click(*cumulative.GetDlgItem(CbtnWnd::FirstButton + 4));
    user.Key(VK_TAB);
    EXPECT_EQ(cumulative.GetTerm(), 0);
    user.Click(*bySession.GetDlgItem(CCtrlWnd::FirstButton + 2));
    user.Key(VK_TAB);
    EXPECT_EQ(owner.told, (std::vector<WPARAM> { 11094, 3205, 3206 }));
    SavePictureOf(owner, "strips");
    // Takes the strips' windows along while their objects still exist.
    owner.DestroyWindow();
}

}
