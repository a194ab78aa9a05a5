/*
 * Checks the conversion to and from Big5, and the XML writer that builds on it, with characters
 * whose second byte is an ASCII sign.
 */
#include "demo/broker/Text.h"

#include "demo/broker/Xml.h"

#include <gtest/gtest.h>

using namespace broker;

TEST(Big5, KeepsLongMixedTextsAndMarksWhatItCannotConvert)
{
    // The growing prefix, 0 to 39 letters, shifts the two-byte characters through odd and even
    // offsets.
    for (std::string text; text.size() < 40; text += 'a') {
        auto mixed = "許" + text + "功蓋委託成功，完全成交，部分成交，委託失敗" + text;
        EXPECT_EQ(FromBig5(ToBig5(mixed, Missing::XmlReference)), mixed);
    }
    EXPECT_EQ(ToBig5("a許😀b", Missing::XmlReference), "a\xb3\\&#128512;b");
    EXPECT_EQ(FromBig5("a\xb3"), "a?");
}

TEST(XmlWriter, WritesBig5WithItsEscapesAndReferences)
{
    XmlWriter xml;
    xml.Open("Row",
        { { "Text", "許<😀>" }, { "Price", Decimal::Parse("-0.05") },
            { "At", Time::FromText("20240101 090500") + 7 } });
    // The end mark inside the data must be split over two CDATA sections, or it would close the
    // first.
    xml.AddData("設]>a]]>"); // the first ends in the byte of a bracket
    xml.Close();
    EXPECT_EQ(FromBig5(xml.TakeText()),
        "<Row Text=\"許&lt;&#128512;&gt;\" Price=\"-0.05\" At=\"20240101 090500007\">"
        "<![CDATA[設]>a]]]]><![CDATA[>]]></Row>");
}
