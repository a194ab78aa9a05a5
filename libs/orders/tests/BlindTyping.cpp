/*
 * Presses keys one at a time into a reader of order forms and checks which step it answers for the
 * field that has the focus. The fixture keeps one order, one form and one typing state, and a test
 * changes these between two presses. The typing state remembers letters, answers and choices, so
 * an answer can depend on the presses before it and the lines of a test can't be reordered. The
 * clock stands still except where a test moves it, which lets the test decide what counts as
 * haste.
 */
#include "libs/orders/forms/BlindTyping.h"

#include "demo/testing/TestDealing.h"
#include "platform/testing/clock.h"
#include "platform/win/hand.h"

#include <gtest/gtest.h>

namespace {

using Typing = BlindTyping;
using Field = Typing::Field;
using Step = Typing::Step;

struct BlindKeys : testing::Test {
    BlindKeys()
    {
        order.market = GX_DEAL_STOCK;
        order.symbol = "2317.TW";
        order.side = GX_BS_SELL;
        HoldClock(GetWallTime());
        NoteInputDelay(0); // that of another test
    }
    ~BlindKeys() override { ReleaseClock(); }

    Step Press(Field field, char key)
    {
        form.field = field;
        // VK_RETURN (13) and VK_DOWN (40) are neither letters nor digits and go with the character
        // 0, while 'S' goes with itself.
        auto typed = static_cast<char32_t>(std::isalnum(key) ? key : 0);
        auto step = typing.Read({ static_cast<UINT>(key), typed }, form);
        // The reader has to be told how the order was before the side was chosen, so that
        // TakeBackLetters can hand it back. The order itself keeps its side here.
        if (step == Step::Buy || step == Step::Sell)
            typing.NoteBeforeSide({ .order = order });
        return step;
    }
    Step Return(Field field) { return Press(field, VK_RETURN); }

    COrder order;
    Typing typing;
    // Built from order and so declared after it; a test that changes order later expects form to
    // follow.
    Typing::Form form { order };
};

}

TEST_F(BlindKeys, AReturnLeadsThroughTheFieldsToTheOrder)
{
    struct {
        Field field;
        Step step;
    } cases[] = { { Field::Code, Step::ToGap }, { Field::Side, Step::ToGap }, { Field::Price, Step::OfField },
        { Field::Quantity, Step::Send }, { Field::Send, Step::OfField }, { Field::Legs, Step::OfField } };
    for (auto& [field, step] : cases) {
        EXPECT_EQ(Return(field), step) << int(field);
        form.field = field;
        // With its third member set the same key leads nowhere in these six fields.
        EXPECT_EQ(typing.Read({ VK_RETURN, 0, true }, form), Step::Stay) << int(field);
    }
    form.isForKeyboard = false;
    EXPECT_EQ(Return(Field::Quantity), Step::ToSend);
    order.symbol.Empty();
    EXPECT_EQ(Return(Field::Code), Step::Search);
}

TEST_F(BlindKeys, AfterAnOrderAReturnTooManyIsNoneAndTextIsTheNextCode)
{
    typing.AwaitCode();
    form.isLastSilent = true;
    // Long enough that haste can't be the reason: the Return is dropped because the last order is
    // still silent.
    MoveClock(HandDelay);
    EXPECT_EQ(Return(Field::Code), Step::Stay);
    typing.NoteAnswer();
    form.isLastSilent = false;
    EXPECT_EQ(Return(Field::Code), Step::Stay) << "he can't have read it";
    MoveClock(HandDelay);
    EXPECT_EQ(Return(Field::Code), Step::ToGap);
    form.hasWarning = true;
    EXPECT_EQ(Return(Field::Code), Step::ToSide);
    EXPECT_EQ(Press(Field::Side, '2'), Step::ToCode);
    typing.BeginOrder();
    EXPECT_EQ(Return(Field::Code), Step::ToGap);
    EXPECT_EQ(Press(Field::Side, '2'), Step::ToNumber) << "he has entered the code";
    EXPECT_EQ(Press(Field::Side, VK_DOWN), Step::OfField) << "it turns the side";
    order.side = GX_BS_NONE;
    EXPECT_EQ(Press(Field::Side, VK_DOWN), Step::ToNumber) << "he takes it for chosen";
    typing.AwaitCode();
    EXPECT_EQ(Press(Field::Side, '2'), Step::ToCode) << "he has come back to the tab of his last order";
    EXPECT_EQ(Press(Field::Quantity, 'F'), Step::ToCode) << "a click on the button has left him there";
}

TEST_F(BlindKeys, LettersOfASideMayBeginACodeOrBeTypedTooMany)
{
    EXPECT_EQ(Press(Field::Send, 'S'), Step::Sell);
    EXPECT_EQ(Press(Field::Send, 'B'), Step::Buy);
    EXPECT_EQ(Press(Field::Send, 'U'), Step::ToCode);
    // S and B were taken for sides until U showed that a code had begun, so both come back as the
    // text SB.
    auto letters = typing.TakeBackLetters();
    EXPECT_EQ(std::pair(letters.text, letters.before.order.side), std::pair(CString("SB"), GX_BS_SELL));
    EXPECT_EQ(Press(Field::Code, 'S'), Step::OfField);

    EXPECT_EQ(Press(Field::Price, 'S'), Step::Sell);
    // The side came from a letter, so the first Return tells it and the second one leads on.
    EXPECT_EQ(Return(Field::Price), Step::TellSide);
    EXPECT_EQ(Return(Field::Price), Step::OfField);
    form.isTyped = true;
    Press(Field::Price, 'S');
    EXPECT_EQ(Return(Field::Price), Step::OfField) << "the side comes last";

    typing.AwaitCode();
    typing.NoteChoice(OrderTicket::Side, true);
    EXPECT_EQ(Return(Field::Send), Step::ToGap) << "its price is that of the last order";
}

TEST_F(BlindKeys, ACodeThatIsTypedAsTheQuantityCountsWhenItIsEnteredAgain)
{
    TestQuotes quotes;
    form.isTyped = true;
    // 00679 and B read as one code, so the letter is given back; 1101 and S are a code and a side,
    // so there is nothing to give back.
    for (auto [code, letter, isOfCode] : { std::tuple("00679", 'B', true), { "1101", 'S', false } }) {
        form.number = code;
        Press(Field::Quantity, letter);
        EXPECT_EQ(Return(Field::Quantity), Step::RefuseCode);
        EXPECT_EQ(!typing.TakeBackLetters().text.IsEmpty(), isOfCode) << code;
        EXPECT_EQ(Return(Field::Quantity), Step::Send);
        typing.BeginOrder();
    }
    // BeginOrder has forgotten that 1101 was entered twice.
    EXPECT_EQ(Return(Field::Quantity), Step::RefuseCode);
}

TEST_F(BlindKeys, ACodeThatIsTypedAsThePriceIsToldFromThePriceOfAWarrant)
{
    form.isTyped = true;
    form.field = Field::Price;
    for (auto [text, isCode] : { std::pair("00878", true), { "0.55", false } }) {
        form.number = text;
        EXPECT_EQ(typing.IsCode(form), isCode) << text;
    }
}
