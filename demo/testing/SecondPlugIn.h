#pragma once

#include <filesystem>
#include <fstream>
#include <sstream>

// Adds the trade plug-in to a folder once more, under another name: it serves another broker there.
inline void AddSecondPlugIn(const std::filesystem::path& installed, const std::filesystem::path& plugIns)
{
    auto copy = [&](const char* from, const char* to, std::string_view names, std::string_view newNames) {
        std::ostringstream content;
        content << std::ifstream(installed / from, std::ios::binary).rdbuf();
        auto text = content.str();
        for (auto at = text.find(names); at != text.npos; at = text.find(names, at))
            text.replace(at, names.size(), newNames);
        std::ofstream(plugIns / to, std::ios::binary) << text;
    };
    copy("libtsOryx.so", "libtsNext.so", "OryxOryx", "NextNext"); // its id, and the name in its logs
    copy("Oryx.xml", "Second.xml", "\"tsOryx\"", "\"tsNext\"");
}
