#pragma once

#include <cstddef>
#include <filesystem>

// Stands in place of the sound device and takes what the program plays, at once.
class SoundSink {
public:
    SoundSink();
    ~SoundSink();
    SoundSink(const SoundSink&) = delete;
    SoundSink& operator=(const SoundSink&) = delete;

    std::size_t GetHeardBytes() const; // of samples

private:
    std::filesystem::path m_folder;
};
