#include "libs/orders/forms/BlindQuantity.h"

#include "platform/base/clock.h"
#include "platform/testing/clock.h"
#include "platform/win/hand.h"

#include <gtest/gtest.h>
#include <sstream>

// Numbers are typed, "-" is a Return alone; "?": the quantity must be entered again. "=": no price reads like it.
TEST(BlindQuantity, CountsWhenItIsEnteredTwiceUntilTheUserKnows)
{
    constexpr const char* cases[] = {
        "code 180? 2? 2 code 180", "code 5? wait 5 code - code 6",
        "code -? wait - code - code 180?", // he knows that a Return sends it, not what a number would be
        "code -? - code -?", // two in haste may be one for the price and one for the quantity
        "code 5= code 5? code 180? 5=? code -? 5=?", "choose code 4 code 4?", "code choose 4 code 4?",
        "choose code code 4?", // he has given up the first one
    };
    HoldClock(GetWallTime());
    NoteInputDelay(0); // that of another test
    for (auto* steps : cases) {
        BlindQuantity quantity;
        quantity.Show(BlindQuantity::Surprise::NoPriceField);
        bool hasCode = false;
        std::istringstream words(steps);
        for (std::string word; words >> word;) {
            if (word == "wait") {
                MoveClock(HandDelay);
            } else if (word == "choose") {
                quantity.NoteChoice(!hasCode);
            } else if (word == "code") {
                hasCode = true;
                for (int digit = 0; digit < 4; ++digit)
                    quantity.BeginOrder();
                quantity.BeginNumbers();
            } else {
                bool isTyped = word[0] != '-';
                EXPECT_EQ(quantity.AsksAgain(isTyped ? atoi(word.c_str()) : 1, isTyped, word.find('=') == word.npos),
                    word.back() == '?')
                    << word << " in " << steps;
            }
        }
        quantity.Show(BlindQuantity::Surprise::None);
        EXPECT_FALSE(quantity.AsksAgain(180, true));
    }
    ReleaseClock();
}
