#pragma once

#include "platform/base/types.h"

#include <cstdint>
#include <span>

constexpr UINT SND_SYNC = 0;
constexpr UINT SND_ASYNC = 1;
constexpr UINT SND_NODEFAULT = 2;
constexpr UINT SND_NOSTOP = 0x10;
constexpr UINT SND_NOWAIT = 0x2000;

// Sounds play beside the program, one at a time: a new one ends the last. A device that is busy or missing is no error.

// A WAVE of the resource library. FALSE when there is none of that number, or with SND_NOSTOP while another plays.
BOOL PlaySound(UINT waveId, UINT flags = SND_ASYNC);
// A WAVE file. FALSE also when it holds nothing that can be played.
BOOL PlaySound(const char* path, UINT flags = SND_ASYNC);
void StopSound();

BOOL Beep(UINT frequency, UINT milliseconds);
BOOL MessageBeep(UINT kind);

// The samples of a WAVE file with 8- or 16-bit PCM; none when it is something else or cut off.
struct WaveSamples {
    int channels = 0;
    int rate = 0;
    int bitsPerSample = 0;
    std::span<const std::uint8_t> data;
};
WaveSamples ReadWave(std::span<const std::uint8_t> file);
