/*
 * Points ALSA at a configuration of its own, whose default device writes raw samples to a file in
 * a temporary folder, so that the file's size tells how much was played.
 */
#include "platform/testing/sound.h"

#include "platform/sys/sound.h"

#include <cstdlib>
#include <fstream>

namespace {

constexpr const char* ConfigVariable = "ALSA_CONFIG_PATH";

}

SoundSink::SoundSink()
{
    auto folder = (std::filesystem::temp_directory_path() / "sound-XXXXXX").string();
    if (mkdtemp(folder.data()))
        m_folder = folder;
    // The temporary stream closes with this statement, so the configuration is complete before the
    // variable names it.
    std::ofstream(m_folder / "config") << "pcm.!default { type file slave.pcm { type null } format \"raw\" file "
                                       << m_folder / "heard" << " }\n";
    setenv(ConfigVariable, (m_folder / "config").c_str(), 1);
}

SoundSink::~SoundSink()
{
    StopSound();
    unsetenv(ConfigVariable);
    std::error_code error;
    std::filesystem::remove_all(m_folder, error);
}

std::size_t SoundSink::GetHeardBytes() const
{
    std::error_code error;
    auto size = std::filesystem::file_size(m_folder / "heard", error);
    return error ? 0 : size;
}
