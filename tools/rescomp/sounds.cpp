// Short signals from tones: frequency in Hz, milliseconds and volume in percent on a line.
#include "tools/rescomp/resources.h"

#include <cmath>
#include <numbers>

namespace {

constexpr int SampleRate = 22050;
constexpr int BytesPerSample = 2;
constexpr double Loudest = 32000;
constexpr double AttackSeconds = 0.005;

// Appends the low `size` bytes of `number`, lowest first, which is the byte order of a RIFF file:
// 22050 is 0x5622, so two bytes come out as 22 56.
void Append(std::string& bytes, uint32_t number, int size)
{
    for (int i = 0; i < size; ++i)
        bytes += static_cast<char>(number >> 8 * i);
}

// A struck tone: quick attack, then fading out, so that it ends without a click.
void AppendTone(std::string& samples, int frequency, int milliseconds, int volume)
{
    // Whole samples only: 100 ms give 22050 * 100 / 1000 = 2205 of them.
    const int count = SampleRate * milliseconds / 1000;
    for (int i = 0; i < count; ++i) {
        const double seconds = static_cast<double>(i) / SampleRate;
        const double rest = 1 - static_cast<double>(i) / count;
        // Rises to full strength within the first 5 ms, about 110 samples, while the square of
        // `rest` takes the end down to nothing. Halfway through a longer tone a quarter of the
        // volume is left.
        const double strength = std::min(1.0, seconds / AttackSeconds) * rest * rest * volume / 100;
        const double phase = 2 * std::numbers::pi * frequency * seconds;
        // The overtone adds at most 0.25 to the sine, so dividing by 1.25 keeps the wave between
        // -1 and 1. At a volume of 100 its product with Loudest then still fits into 16 bits.
        const double wave = (std::sin(phase) + 0.25 * std::sin(2 * phase)) / 1.25;
        Append(samples, static_cast<uint32_t>(static_cast<int>(wave * strength * Loudest)), BytesPerSample);
    }
}

}

void CompileSounds(const SourceTree& tree, ResourceSet& set)
{
    for (auto file : tree.Files("sounds/", ".tone")) {
        std::string samples;
        for (const auto& line : SplitLines(*file)) {
            const auto numbers = line.words.size() == 3
                ? ParseNumbers(line.words[0].text + " " + line.words[1].text + " " + line.words[2].text, ' ')
                : std::vector<int> {};
            if (numbers.empty())
                line.Fail("expected frequency, milliseconds and volume");
            AppendTone(samples, numbers[0], numbers[1], numbers[2]);
        }
        std::string wave = "RIFF";
        // The size of what follows this field: 4 bytes for "WAVE", 24 for the format chunk and 8
        // for the head of the data chunk make 36, then come the samples.
        Append(wave, static_cast<uint32_t>(36 + samples.size()), 4);
        wave += "WAVEfmt ";
        Append(wave, 16, 4);
        Append(wave, 1, 2); // PCM
        Append(wave, 1, 2); // mono
        Append(wave, SampleRate, 4);
        Append(wave, SampleRate * BytesPerSample, 4);
        Append(wave, BytesPerSample, 2);
        Append(wave, BytesPerSample * 8, 2);
        wave += "data";
        Append(wave, static_cast<uint32_t>(samples.size()), 4);
        const auto id = ParseNumber(file->path.stem().string());
        if (!id)
            file->Fail(1, "the file is named after its id");
        set.Add(ResourceKind::Wave, *id, wave + samples, *file, 1);
    }
}
