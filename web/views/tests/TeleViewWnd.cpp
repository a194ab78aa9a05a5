/*
 * Checks how page numbers are read, how the view moves between pages, and what a grid keeps of a
 * text too long for its row. Open loads an address into the document of the test's page world and
 * returns the view, whose text is then read through GetGrid.
 */
#include "web/views/TeleViewWnd.h"
#include "libs/quotes/RwObj.h"
#include "libs/text/Texts.h"
#include "pages/pane/tests/PageWorld.h"
#include "platform/testing/drawn.h"
#include "platform/testing/modal.h"

namespace {

struct Teletext : testing::Test, PageWorld {
    Teletext() { RwConnect(RwRealTime); }

    CTeleViewWnd& Open(const CString& address)
    {
        EXPECT_TRUE(Show({ { { Tab(ModeUnassigned) } } }) && document.OnOpenDocument(address));
        frame.GetActiveDocView()->OnInitialUpdate();
        app.Pump();
        return *static_cast<CTeleViewWnd*>(document.GetContentWnd());
    }
};

}

TEST(TelePage, IsNamedByUpToFourDigits)
{
    std::pair<const char*, const char*> cases[] = { { "1", "0001.HK" }, { " 1.hk", "0001.HK" }, { "9999", "9999.HK" },
        { "1.TW", "" }, { "12345", "" }, { "", "" }, { ".HK", "" }, { "7a", "" } };
    for (auto& [text, page] : cases)
        EXPECT_EQ(ParseTelePage(text).value_or(""), page) << text;
}

TEST_F(Teletext, ShowsThePageThatTheUserNames)
{
    auto& view = Open("module://3?0700.HK");
    EXPECT_EQ(view.GetGrid().GetRowText(0).Left(7), "0700.HK");
    EXPECT_EQ(view.GetGrid().GetRowText(6).Mid(12, 3), "BID");
    // A picture is written only if the environment names a folder for it.
    if (auto* folder = std::getenv("PICTURES"))
        SavePicture(view, CString(folder) + "/40 teletext.png");

    EXPECT_TRUE(view.GoToPage("9999"));
    EXPECT_TRUE(view.GetGrid().GetRowText(0).Trim().IsEmpty());
    EXPECT_TRUE(view.GoToPage("700"));
    {
        // Answers the message box that GoToPage shows for a number it refuses. The page before it
        // must still be there afterwards.
        ModalUser user;
        user.AnswerNext(IDOK);
        EXPECT_FALSE(view.GoToPage("12345"));
        EXPECT_TRUE(user.IsDone());
    }
    EXPECT_EQ(view.GetGrid().GetRowText(0).Left(7), "0700.HK");
    EXPECT_EQ(Open("module://3?2317.TW").GetGrid().GetRowText(0).Trim(), GetString(texts::NoHongKongPage));
}

TEST_F(Teletext, TextThatIsTooLongEndsWithItsRow)
{
    CTextWnd grid;
    ASSERT_TRUE(grid.Create("", WS_CHILD, CRect(), &frame, 1) && grid.SetFont("Verdana") && grid.SetGridSize(2, 10));
    EXPECT_TRUE(grid.SetText(0, 6, "ABCDEF"));
    // Two characters fill cells 5 to 8. The third would need cells 9 and 10, so it is dropped and
    // cell 9 stays blank.
    EXPECT_TRUE(grid.SetText(1, 5, "國國國"));
    EXPECT_FALSE(grid.SetText(2, 0, "A"));
    EXPECT_EQ(grid.GetRowText(0), "      ABCD");
    EXPECT_EQ(grid.GetRowText(1), "     國國 ");
}
