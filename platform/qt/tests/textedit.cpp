/*
 * Tests the native text field inside real windows: Make builds a frame, a holder and the field,
 * then gives the holder the focus. Input comes as characters, mouse messages, clipboard text or
 * compositions of the test user, and the tests compare text, selection and callbacks. Positions
 * are bytes of the UTF-8 text, while the limit counts Big5 units.
 */
#include "platform/backend/control.h"
#include "platform/backend/painter.h"
#include "platform/testing/app.h"
#include "platform/testing/inject.h"
#include "platform/win/record.h"

#include <gtest/gtest.h>

namespace {

class TextField : public testing::Test {
protected:
    void Make(const TextEditOptions& options)
    {
        frame.CreateEx(
            0, AfxRegisterWndClass(0), "", WS_OVERLAPPEDWINDOW | WS_VISIBLE, CRect(0, 0, 300, 200), nullptr, 0);
        holder.Create(AfxRegisterWndClass(0), "", WS_CHILD | WS_VISIBLE, CRect(10, 10, 200, 100), &frame, 1);
        field = CreateTextEdit(*GetDisplayWindow(*FindRecord(holder)), options);
        field->onChanged = [this] { ++changes; };
        holder.SetFocus();
        app.Pump();
    }
    void TearDown() override
    {
        // The field goes before the windows it was made in.
        field.reset();
        frame.DestroyWindow();
    }
    // Hands each character directly to the field as WM_CHAR, past the message queue.
    void Type(std::u32string_view text)
    {
        for (auto character : text)
            field->HandleKey({ .hwnd = holder, .message = WM_CHAR, .wParam = character });
    }
    std::pair<int, int> Selection() const
    {
        std::pair<int, int> range;
        field->GetSelection(range.first, range.second);
        return range;
    }

    // Declared first, so it is made before the windows and destroyed after them.
    TestApp app;
    TestUser user { app };
    CWnd frame;
    CWnd holder;
    std::unique_ptr<NativeTextEdit> field;
    int changes = 0;
};

TEST_F(TextField, CountsItsLimitInBig5Units)
{
    Make({});
    field->SetLimit(8);
    Type(U"台甲電23456");
    // Three Chinese characters take 6 of the 8 units, which leaves room for two digits. The
    // refused keys report no change, hence 5.
    EXPECT_EQ(field->GetText(), "台甲電23");
    EXPECT_EQ(changes, 5);

    // What is selected makes room.
    field->SetSelection(0, 3);
    // Bytes 0 to 3 are the first character. Replacing it frees 2 units, so one of the three pasted
    // characters fits.
    GetDisplay().SetClipboard({ { "text/plain", "晶片科" } });
    field->Paste();
    EXPECT_EQ(field->GetText(), "晶甲電23");
    field->Undo();
    EXPECT_EQ(field->GetText(), "台甲電23");
}

TEST_F(TextField, ReadsNoMarkupAndLeadsToAddresses)
{
    Make({ .isMultiLine = true, .isReadOnly = true, .isRich = true });
    // Taken as markup, the image would vanish from the text and its source would be read without
    // end.
    constexpr auto Text = "http://a.tw/1 <img src='/dev/zero'>";
    field->SetText(Text);
    EXPECT_EQ(field->GetText(), Text);
    CString followed;
    field->onLink = [&](const CString& link) { followed = link; };
    for (auto message : { WM_LBUTTONDOWN, WM_LBUTTONUP })
        field->HandleMouse({ .hwnd = holder, .message = message, .lParam = MAKELPARAM(10, 8) });
    EXPECT_EQ(followed, "http://a.tw/1");

    // The same click again, to see that the new text doesn't inherit the link at its start.
    field->SetText("no address");
    followed = "";
    for (auto message : { WM_LBUTTONDOWN, WM_LBUTTONUP })
        field->HandleMouse({ .hwnd = holder, .message = message, .lParam = MAKELPARAM(10, 8) });
    EXPECT_EQ(followed, "") << "the next text is no link";
}

TEST_F(TextField, AsksBeforeItTakesWhatIsTypedPastedOrComposed)
{
    Make({});
    std::vector<CString> asked;
    field->onInput = [&](CString& input) {
        asked.push_back(input);
        // The handler edits the input in place: emptied, it is refused; otherwise the changed text
        // goes in.
        input = input == "x" ? "" : "[" + input + "]";
    };
    Type(U"x1");
    GetDisplay().SetClipboard({ { "text/plain", "2\n3" } });
    field->Paste();
    user.Commit("４");
    // This field has a single line, so the paste is cut at its line break before the handler is
    // asked.
    EXPECT_EQ(asked, (std::vector<CString> { "x", "1", "2", "４" }));
    EXPECT_EQ(field->GetText(), "[1][2][４]");
}

TEST_F(TextField, TellsOfCompositionsAndKeepsTheirTextWhole)
{
    Make({});
    std::vector<bool> told;
    field->onComposition = [&](bool started) { told.push_back(started); };
    user.Compose("ㄊㄞ");
    EXPECT_TRUE(field->IsComposing());
    // Text still being composed is not part of the field's text.
    EXPECT_EQ(field->GetText(), "");
    user.Compose("台");
    user.Commit("台");
    EXPECT_FALSE(field->IsComposing());
    EXPECT_EQ(field->GetText(), "台");
    // Three steps of one composition tell of one start and one end.
    EXPECT_EQ(told, (std::vector { true, false }));
}

TEST_F(TextField, CountsPositionsInBytesOfItsText)
{
    Make({ .isMultiLine = true });
    field->SetText("第一\r\nab\r\n三");
    EXPECT_EQ(field->GetText(), "第一\r\nab\r\n三");
    EXPECT_EQ(field->GetLineCount(), 3);
    // Setting the text from code is not reported as a change.
    EXPECT_EQ(changes, 0);

    // Two characters of 3 bytes and a line break of 2 come before "ab", so it spans 8 to 10.
    field->SetSelection(8, 10);
    EXPECT_EQ(Selection(), std::pair(8, 10));
    field->ReplaceSelection("二", true);
    EXPECT_EQ(field->GetText(), "第一\r\n二\r\n三");
    // The caret follows the new character: 8 + 3.
    EXPECT_EQ(Selection(), std::pair(11, 11));
}

TEST_F(TextField, KeepsItsSelectionWhileNoWindowHasTheFocus)
{
    Make({});
    field->SetText("2330");
    field->SetSelection(0, 4);
    ::SetFocus(nullptr);
    holder.SetFocus();
    // No other window had the focus in between, so the selection stays.
    EXPECT_EQ(Selection(), std::pair(0, 4));
    frame.SetFocus();
    // Here another window takes it, and the selection shrinks to its end.
    EXPECT_EQ(Selection(), std::pair(4, 4));
}

TEST_F(TextField, MayDieWhileItTellsOfAChange)
{
    Make({});
    // Destroys window and field from within the field's own callback, so the field must not touch
    // itself once this returns. Pumping runs what was queued for them meanwhile.
    field->onChanged = [this] {
        frame.DestroyWindow();
        field.reset();
        app.Pump();
    };
    user.Commit("台");
    EXPECT_FALSE(field);
}

}
