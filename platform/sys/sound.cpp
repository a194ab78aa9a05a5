#include "platform/sys/sound.h"

#include "platform/backend/display.h"
#include "platform/file/file.h"
#include "platform/res/module.h"

#include <alsa/asoundlib.h>

#include <atomic>
#include <cmath>
#include <cstring>
#include <mutex>
#include <numbers>
#include <thread>

namespace {

std::uint32_t ReadNumber(std::span<const std::uint8_t> bytes, std::size_t at, int size)
{
    std::uint32_t number = 0;
    for (int i = size - 1; i >= 0; --i)
        number = number << 8 | bytes[at + i];
    return number;
}

void KeepQuiet(const char*, int, const char*, int, const char*, ...) { }

void PlaySamples(const WaveSamples& wave, const std::atomic<bool>& isStopped)
{
    snd_lib_error_set_handler(&KeepQuiet);
    snd_pcm_t* device = nullptr;
    if (snd_pcm_open(&device, "default", SND_PCM_STREAM_PLAYBACK, SND_PCM_NONBLOCK) < 0)
        return;
    snd_pcm_nonblock(device, 0);
    auto format = wave.bitsPerSample == 8 ? SND_PCM_FORMAT_U8 : SND_PCM_FORMAT_S16_LE;
    if (snd_pcm_set_params(device, format, SND_PCM_ACCESS_RW_INTERLEAVED, static_cast<unsigned>(wave.channels),
            static_cast<unsigned>(wave.rate), 1, 100'000)
        >= 0) {
        auto frameSize = static_cast<std::size_t>(wave.channels * wave.bitsPerSample / 8);
        auto chunk = static_cast<std::size_t>(wave.rate / 20 + 1) * frameSize;
        for (std::size_t at = 0; at + frameSize <= wave.data.size() && !isStopped;) {
            auto frames = std::min(chunk, wave.data.size() - at) / frameSize;
            auto written = snd_pcm_writei(device, wave.data.data() + at, frames);
            if (written < 0 && snd_pcm_recover(device, static_cast<int>(written), 1) < 0)
                break;
            at += static_cast<std::size_t>(std::max<snd_pcm_sframes_t>(written, 0)) * frameSize;
        }
        isStopped ? snd_pcm_drop(device) : snd_pcm_drain(device);
    }
    snd_pcm_close(device);
}

class Player {
public:
    ~Player() { Stop(); }

    bool Play(std::vector<std::uint8_t> file, UINT flags)
    {
        if (ReadWave(file).data.empty())
            return false;
        std::unique_lock lock(m_mutex);
        if (flags & SND_NOSTOP && m_isPlaying)
            return false;
        // The new thread waits for the old one, so that the caller need not.
        m_isStopped->store(true);
        m_isStopped = std::make_shared<std::atomic<bool>>(false);
        ++m_isPlaying;
        m_thread = std::thread([this, last = std::make_shared<std::thread>(std::move(m_thread)), file = std::move(file),
                                   isStopped = m_isStopped] {
            if (last->joinable())
                last->join();
            if (!*isStopped)
                PlaySamples(ReadWave(file), *isStopped);
            --m_isPlaying;
        });
        if (flags & SND_ASYNC)
            return true;
        auto thread = std::move(m_thread);
        lock.unlock();
        thread.join();
        return true;
    }

    void Stop()
    {
        std::unique_lock lock(m_mutex);
        m_isStopped->store(true);
        auto thread = std::move(m_thread);
        lock.unlock();
        if (thread.joinable())
            thread.join();
    }

private:
    std::mutex m_mutex;
    std::thread m_thread;
    std::shared_ptr<std::atomic<bool>> m_isStopped = std::make_shared<std::atomic<bool>>(false);
    std::atomic<int> m_isPlaying = 0;
};

Player& ThePlayer()
{
    static Player player;
    return player;
}

void AppendNumber(std::vector<std::uint8_t>& bytes, std::uint32_t number, int size)
{
    for (int i = 0; i < size; ++i)
        bytes.push_back(static_cast<std::uint8_t>(number >> 8 * i));
}

std::vector<std::uint8_t> MakeTone(UINT frequency, UINT milliseconds)
{
    constexpr std::uint32_t rate = 22050;
    auto count = static_cast<std::uint32_t>(std::uint64_t { rate } * std::min(milliseconds, 10'000u) / 1000);
    std::vector<std::uint8_t> file;
    auto append = [&file](const char* text) { file.insert(file.end(), text, text + 4); };
    append("RIFF"), AppendNumber(file, 36 + count, 4), append("WAVE"), append("fmt "), AppendNumber(file, 16, 4);
    AppendNumber(file, 1, 2), AppendNumber(file, 1, 2), AppendNumber(file, rate, 4), AppendNumber(file, rate, 4);
    AppendNumber(file, 1, 2), AppendNumber(file, 8, 2), append("data"), AppendNumber(file, count, 4);
    for (std::uint32_t i = 0; i < count; ++i)
        file.push_back(static_cast<std::uint8_t>(128 + 60 * std::sin(2 * std::numbers::pi * frequency * i / rate)));
    return file;
}

}

WaveSamples ReadWave(std::span<const std::uint8_t> file)
{
    if (file.size() < 12 || std::memcmp(file.data(), "RIFF", 4) != 0 || std::memcmp(file.data() + 8, "WAVE", 4) != 0)
        return {};
    WaveSamples wave;
    for (std::size_t at = 12; at + 8 <= file.size();) {
        std::size_t size = ReadNumber(file, at + 4, 4);
        auto isFormat = std::memcmp(file.data() + at, "fmt ", 4) == 0;
        auto isData = std::memcmp(file.data() + at, "data", 4) == 0;
        at += 8;
        if (size > file.size() - at)
            return {};
        if (isFormat && size >= 16) {
            if (ReadNumber(file, at, 2) != 1)
                return {};
            wave.channels = static_cast<int>(ReadNumber(file, at + 2, 2));
            wave.rate = static_cast<int>(ReadNumber(file, at + 4, 4));
            wave.bitsPerSample = static_cast<int>(ReadNumber(file, at + 14, 2));
        }
        if (isData) {
            if (wave.channels < 1 || wave.channels > 2 || wave.rate < 1000 || wave.rate > 192'000
                || (wave.bitsPerSample != 8 && wave.bitsPerSample != 16))
                return {};
            wave.data = file.subspan(at, size);
            return wave;
        }
        at += size + size % 2;
    }
    return {};
}

BOOL PlaySound(UINT waveId, UINT flags)
{
    auto* resources = AfxFindResourceHandle(ResourceKind::Wave, waveId);
    if (!resources)
        return FALSE;
    auto bytes = resources->FindResource(ResourceKind::Wave, waveId);
    auto* first = reinterpret_cast<const std::uint8_t*>(bytes.data());
    return ThePlayer().Play({ first, first + bytes.size() }, flags);
}

BOOL PlaySound(const char* path, UINT flags)
{
    CFile file;
    if (!path || !file.Open(path, CFile::modeRead))
        return FALSE;
    std::vector<std::uint8_t> bytes(static_cast<std::size_t>(file.GetLength()));
    bytes.resize(file.Read(bytes.data(), static_cast<UINT>(bytes.size())));
    return !ReadWave(bytes).data.empty() && ThePlayer().Play(std::move(bytes), flags);
}

void StopSound()
{
    ThePlayer().Stop();
}
BOOL Beep(UINT frequency, UINT milliseconds)
{
    return ThePlayer().Play(MakeTone(frequency, milliseconds), SND_ASYNC);
}

BOOL MessageBeep(UINT)
{
    GetDisplay().Beep();
    return TRUE;
}
