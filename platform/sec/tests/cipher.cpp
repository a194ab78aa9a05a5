/*
 * Compares digests and ciphers with fixed values, reads back what was written, feeds in damaged
 * input, and looks into a secret's memory before and after its end.
 */
#include "platform/sec/secret.h"

#include <gtest/gtest.h>

namespace {

std::string Hex(const std::string& bytes)
{
    std::string text;
    // Unsigned, since a negative char would index before the digits.
    for (unsigned char byte : bytes) {
        text += "0123456789abcdef"[byte >> 4];
        text += "0123456789abcdef"[byte & 15];
    }
    return text;
}

}

// The expected values come from other tools; the broker has the same for its side.
TEST(Cipher, GivesTheValuesOfOtherTools)
{
    EXPECT_EQ(Hex(Md5("abc")), "900150983cd24fb0d6963f7d28e17f72");
    EXPECT_EQ(Hex(Sha1("abc")), "a9993e364706816aba3e25717850c26c9cd0d89d");
    EXPECT_EQ(Hex(Rc4("Key", "Plaintext")), "bbf316e8d940af0ad3");
    EXPECT_EQ(Hex(DeriveRc4Key("abc")), "900150983c0000000000000000000000");
    // The length of 6 takes in the zero byte, which a plain literal would lose.
    EXPECT_EQ(Hex(Rc4(DeriveRc4Key("abc"), std::string("hello\0", 6))), "14b784870458");
    EXPECT_EQ(DecipherAesCbc(
                  Sha256("seed"), std::string(16, '\0'), *DecodeBase64("EOcIGT112cjqsWbGXqwqzY2IZG7NM8aPxK97BPK3+7c="))
                  .value_or("")
                  .substr(16),
        "u0=9800&p0=1");
}

TEST(Cipher, ReadsBackWhatItWrote)
{
    auto key = RandomBytes(32);
    auto vector = RandomBytes(16);
    // Sizes around the 16-byte block, where padding changes: 15 bytes fill one block, 16 need two.
    for (std::size_t size : { 0, 1, 15, 16, 17, 5000 }) {
        auto bytes = RandomBytes(size);
        EXPECT_EQ(DecodeBase64(EncodeBase64(bytes)), bytes);
        EXPECT_EQ(DecipherAesCbc(key, vector, EncipherAesCbc(key, vector, bytes)), bytes);
        auto sealed = EncipherAesGcm(key, bytes, "account");
        EXPECT_EQ(DecipherAesGcm(key, sealed, "account"), bytes);
        EXPECT_FALSE(DecipherAesGcm(key, sealed, "other"));
        // Flips one bit in the middle: for an empty text that is byte 14 of 28, in the tag; for
        // 5000 bytes it lies in the cipher text.
        sealed[sealed.size() / 2] = static_cast<char>(sealed[sealed.size() / 2] ^ 1);
        EXPECT_FALSE(DecipherAesGcm(key, sealed, "account"));
    }
    EXPECT_FALSE(DecipherAesCbc(key, vector, "not a block"));
    // In turn: too few letters, too much filling, filling in front, a foreign character, filling
    // before a letter.
    for (auto* text : { "YW", "Y===", "=WJj", "Y*Jj", "YW=j" })
        EXPECT_FALSE(DecodeBase64(text)) << text;
    EXPECT_EQ(DecodeBase64("YW\r\nJj\n"), "abc");
}

TEST(Secret, LeavesMemoryWithItsOwner)
{
    alignas(CSecret) char place[sizeof(CSecret)];
    auto holds = [&](std::string_view part) {
        return std::string_view(place, sizeof place).find(part) != std::string_view::npos;
    };
    auto* password = new (place) CSecret("pass0001");
    // Proves that the characters lie inside the object; on the heap, the later checks would pass
    // without showing anything.
    ASSERT_TRUE(holds("pass0001"));
    *password = "new1";
    EXPECT_TRUE(holds("new1"));
    EXPECT_FALSE(holds("0001"));
    password->~CSecret();
    EXPECT_FALSE(holds("new1"));
}
