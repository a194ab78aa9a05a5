#include "platform/sys/sound.h"

#include <gtest/gtest.h>

#include <string>
#include <vector>

using namespace std::string_literals;

namespace {

std::vector<std::uint8_t> Bytes(const std::string& text)
{
    return { text.begin(), text.end() };
}

const std::string Format = "fmt \x10\0\0\0\x01\0\x02\0\x22\x56\0\0\x88\x58\x01\0\x04\0\x10\0"s;

}

TEST(Sound, ReadsWholeWavesOnly)
{
    auto file = Bytes("RIFF\0\0\0\0WAVEnote\x03\0\0\0abc\0"s + Format
        + "data\x08\0\0\0"
          "12345678"s);
    auto wave = ReadWave(file);
    EXPECT_EQ(wave.channels, 2);
    EXPECT_EQ(wave.rate, 22050);
    EXPECT_EQ(wave.bitsPerSample, 16);
    EXPECT_EQ(wave.data.size(), 8u);

    // Cut off, without a format, compressed.
    file.pop_back();
    EXPECT_TRUE(ReadWave(file).data.empty());
    EXPECT_TRUE(ReadWave(Bytes("RIFF\0\0\0\0WAVEdata\x01\0\0\0"
                               "1"s))
            .data.empty());
    auto compressed = Format;
    compressed[8] = 2;
    EXPECT_TRUE(ReadWave(Bytes("RIFF\0\0\0\0WAVE"s + compressed
                             + "data\x04\0\0\0"
                               "1234"s))
            .data.empty());
}

TEST(Sound, EndsAtOnceWhenAsked)
{
    // Whether or not this machine has a sound device.
    EXPECT_TRUE(Beep(440, 5000));
    EXPECT_TRUE(Beep(880, 5000));
    StopSound();
    EXPECT_FALSE(PlaySound("no such file.wav"));
}
