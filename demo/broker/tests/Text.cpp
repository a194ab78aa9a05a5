#include "demo/broker/Text.h"

#include <gtest/gtest.h>

using namespace broker;

TEST(Big5, KeepsLongMixedTextsAndMarksWhatItCannotConvert)
{
    for (std::string text; text.size() < 40; text += 'a') {
        auto mixed = "許" + text + "功蓋委託成功，完全成交，部分成交，委託失敗" + text;
        EXPECT_EQ(FromBig5(ToBig5(mixed, Missing::XmlReference)), mixed);
    }
    EXPECT_EQ(ToBig5("a許😀b", Missing::XmlReference), "a\xb3\\&#128512;b");
    EXPECT_EQ(FromBig5("a\xb3"), "a?");
}
