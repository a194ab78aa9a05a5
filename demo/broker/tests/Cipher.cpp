/*
 * Holds the cipher functions to fixed values, so that a change which would break the exchange with
 * the client shows up here. TestKeys supplies made-up keys, and Hex makes raw bytes comparable as
 * text. EncipherBlocks gives another result at each call, so it is tested by deciphering what it
 * made.
 */
#include "demo/broker/Cipher.h"

#include "demo/broker/Setup.h"

#include <gtest/gtest.h>

using namespace broker;

namespace {

std::string Hex(const std::string& bytes)
{
    std::string text;
    // Unsigned, because a negative char would give an index outside the digits.
    for (unsigned char c : bytes) {
        text += "0123456789abcdef"[c >> 4];
        text += "0123456789abcdef"[c & 15];
    }
    return text;
}

Keys TestKeys()
{
    Keys keys { .fieldKey = "01234567-89AB-CDEF-0123-456789ABCDEF", .checkText = "fourteen chars" };
    for (int i = 0; i < 32; ++i)
        keys.phrases.push_back("the quiet harbour wakes early " + std::to_string(i));
    return keys;
}

}

// The expected values come from other tools. The client's ciphers must give the same.
TEST(Cipher, GivesTheProtocolsValues)
{
    Keys keys = TestKeys();
    // Five letters give twelve hex digits, that is six bytes, one more than the text.
    EXPECT_EQ(Hex(Rc4Text("abc", "hello")), "14b784870458");
    EXPECT_EQ(FoldKey("hello world"), "oUpEY0nUJfUwDJyW");
    EXPECT_EQ(FoldKey("ab"), "=UuxZdd6");
    // The index may exceed the 32 phrases: the client sends minute plus second, which goes up to
    // 118.
    EXPECT_EQ(StreamKey(keys, 20260105, 52), "c6GV4v3Cv2SyPwwp");
    EXPECT_EQ(StreamKey(keys, 7, 0), "Ad/pM4fI/+/ODiNn");
    EXPECT_EQ(EncipherField(keys, "demo0001"), "J3aWZ2CqV1/4");
    EXPECT_EQ(EncipherField(keys, "k", "20260105091500"), "puw=");
    EXPECT_EQ(DecipherField(keys, "J3aWZ2CqV1/4"), "demo0001");
    EXPECT_EQ(CheckValue(keys, "9800-0000017", "202601050915-30"), "XzJ60W1da305Xa33");
    EXPECT_EQ(Hex(BlockKey("seed")), "19b25856e1c150ca834cffc8b59b23adbd0ec0389e58eb22b3b64768098d002b");
    std::string blocks = *FromBase64("EOcIGT112cjqsWbGXqwqzY2IZG7NM8aPxK97BPK3+7c=");
    EXPECT_EQ(DecipherBlocks(BlockKey("seed"), blocks), "u0=9800&p0=1");
    EXPECT_FALSE(DecipherBlocks(BlockKey("other"), blocks));
    std::string enciphered = EncipherBlocks(BlockKey("seed"), "u0=9800");
    EXPECT_NE(enciphered, EncipherBlocks(BlockKey("seed"), "u0=9800"));
    EXPECT_EQ(DecipherBlocks(BlockKey("seed"), enciphered), "u0=9800");
}
