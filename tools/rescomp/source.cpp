/*
 * Loads the text files of a resource tree into memory and offers the tools that take them apart.
 * The constructor of SourceTree fills a map that Simplify rewrites in place and that Find and
 * Files hand out pointers into, so a tree must outlive whatever was taken from it. A compiler cuts
 * a file by SplitLines or Split and turns the pieces into values by Unescape and ParseNumber.
 * Faults in files and programs leave as SourceError, while the number parsers return an empty
 * result and leave the complaint to their caller.
 */
#include "tools/rescomp/source.h"

#include <algorithm>
#include <charconv>
#include <fstream>
#include <sstream>
#include <sys/wait.h>
#include <unistd.h>

namespace fs = std::filesystem;

namespace {

constexpr std::string_view TextExtensions[]
    = { ".tsv", ".dlg", ".menu", ".part", ".bar", ".keys", ".pic", ".tone", ".xml", ".txt", ".svg", ".qop", ".qos" };
constexpr char FileMark = '\x1d'; // separates the files in what goes through the converter

// Pairs work in the order of their lines, so a later one also meets what an earlier one put in.
// Without a file of words Split still gives one empty line, which is no pair and is skipped.
void ReplaceWords(std::string& text, const fs::path& words)
{
    const std::string pairs = fs::exists(words) ? ReadFile(words) : "";
    for (auto line : Split(pairs, '\n')) {
        const auto pair = Split(line, '\t');
        if (pair.size() != 2)
            continue;
        // Goes on behind the inserted text, so a replacement that contains its own search word
        // isn't found again.
        for (size_t at = text.find(pair[0]); at != text.npos; at = text.find(pair[0], at + pair[1].size()))
            text.replace(at, pair[0].size(), pair[1]);
    }
}

}

void SourceFile::Fail(int line, const std::string& message) const
{
    throw SourceError(path.string() + ":" + std::to_string(line) + ": " + message);
}

SourceTree::SourceTree(const fs::path& root)
{
    for (const auto& entry : fs::recursive_directory_iterator(root)) {
        const auto extension = entry.path().extension().string();
        if (std::ranges::find(TextExtensions, extension) != std::end(TextExtensions))
            m_files[fs::relative(entry.path(), root)] = { entry.path(), ReadFile(entry.path()) };
    }
}

void SourceTree::Simplify(const fs::path& words)
{
    std::string joined;
    for (const auto& [name, file] : m_files)
        joined += file.text + FileMark;

    const fs::path folder = fs::temp_directory_path() / ("rescomp-" + std::to_string(getpid()));
    fs::create_directories(folder);
    WriteFile(folder / "in", joined);
    RunProgram({ "opencc", "-c", "tw2s.json", "-i", folder / "in", "-o", folder / "out" });
    std::string converted = ReadFile(folder / "out");
    fs::remove_all(folder);
    ReplaceWords(converted, words);

    const auto parts = Split(converted, FileMark);
    // A mark follows each file, so Split gives one part more than there are files, the last one
    // empty: two files give three parts. Fewer parts than files means that marks were lost.
    if (parts.size() < m_files.size())
        throw SourceError("opencc: lost a part of the texts");
    size_t index = 0;
    // The map has the same order as when the texts were joined, so the parts can be dealt out by
    // counting.
    for (auto& [name, file] : m_files)
        file.text = parts[index++];
}

const SourceFile* SourceTree::Find(const std::string& name) const
{
    const auto found = m_files.find(name);
    return found == m_files.end() ? nullptr : &found->second;
}

std::vector<const SourceFile*> SourceTree::Files(std::string_view folder, std::string_view extension) const
{
    std::vector<const SourceFile*> found;
    for (const auto& [name, file] : m_files) {
        if (name.starts_with(folder) && name.ends_with(extension))
            found.push_back(&file);
    }
    return found;
}

std::string ReadFile(const fs::path& path)
{
    std::ifstream stream(path, std::ios::binary);
    if (!stream)
        throw SourceError(path.string() + ": cannot be read");
    std::ostringstream text;
    text << stream.rdbuf();
    return std::move(text).str();
}

void WriteFile(const fs::path& path, std::string_view content)
{
    if (fs::exists(path) && fs::file_size(path) == content.size() && ReadFile(path) == content)
        return;
    if (path.has_parent_path())
        fs::create_directories(path.parent_path());
    // Beside the target means on the same file system, where a rename replaces the old file in one
    // step and no reader meets half of it.
    const fs::path beside = path.string() + "." + std::to_string(getpid());
    std::ofstream stream(beside, std::ios::binary);
    stream.write(content.data(), static_cast<std::streamsize>(content.size()));
    // Closing writes out what is still buffered, so the check after it also notices a disk that is
    // full only at the end.
    stream.close();
    if (!stream)
        throw SourceError(path.string() + ": cannot be written");
    fs::rename(beside, path);
}

void RunProgram(const std::vector<std::string>& arguments)
{
    std::vector<char*> list;
    for (const auto& argument : arguments)
        list.push_back(const_cast<char*>(argument.c_str()));
    list.push_back(nullptr);

    const pid_t child = fork();
    if (child == 0) {
        execvp(list[0], list.data());
        // Ends the forked copy without running exit handlers or flushing buffers that it shares in
        // content with the parent. The parent sees 127 as a failure.
        _exit(127);
    }
    int status = 0;
    if (child < 0 || waitpid(child, &status, 0) < 0 || !WIFEXITED(status) || WEXITSTATUS(status) != 0)
        throw SourceError(arguments[0] + ": failed or is not installed");
}

std::vector<SourceLine> SplitLines(const SourceFile& file)
{
    std::vector<SourceLine> lines;
    int number = 0;
    for (std::string_view rest : Split(file.text, '\n')) {
        // In a blank line the search gives npos, which the minimum turns into the length, so the
        // loop below finds no word.
        SourceLine line { &file, ++number, static_cast<int>(std::min(rest.find_first_not_of(' '), rest.size())), {} };
        // A '#' counts only where a word would begin: a#b is one word, while in a #b the rest is a
        // comment.
        for (size_t at = line.indent; at < rest.size() && rest[at] != '#';) {
            const bool isQuoted = rest[at] == '"';
            const size_t begin = at + isQuoted;
            size_t end = begin;
            // A backslash takes the next character along, so an escaped quotation mark doesn't end
            // the word. This can carry `end` past the line, which is then reported as not closed.
            while (end < rest.size() && rest[end] != (isQuoted ? '"' : ' '))
                end += isQuoted && rest[end] == '\\' ? 2 : 1;
            if (isQuoted && end >= rest.size())
                line.Fail("the quotation mark is not closed");
            const auto word = rest.substr(begin, end - begin);
            line.words.push_back({ isQuoted ? Unescape(word) : std::string(word), isQuoted });
            at = std::min(rest.find_first_not_of(' ', end + isQuoted), rest.size());
        }
        if (!line.words.empty())
            lines.push_back(std::move(line));
    }
    return lines;
}

// The parts are views into `text` and live no longer than it does. There is one more part than
// separators: "a,,b" gives "a", "" and "b", and an empty text gives one empty part.
std::vector<std::string_view> Split(std::string_view text, char separator)
{
    std::vector<std::string_view> parts;
    while (true) {
        const size_t end = text.find(separator);
        parts.push_back(text.substr(0, end));
        if (end == text.npos)
            return parts;
        text.remove_prefix(end + 1);
    }
}

std::string Unescape(std::string_view text)
{
    std::string result;
    for (size_t i = 0; i < text.size(); ++i) {
        if (text[i] != '\\' || i + 1 == text.size()) {
            result += text[i];
            continue;
        }
        const char code = text[++i];
        result += code == 'n' ? '\n' : code == 'r' ? '\r' : code == 't' ? '\t' : code;
    }
    return result;
}

std::optional<int> ParseNumber(std::string_view text)
{
    int number = 0;
    const auto [end, error] = std::from_chars(text.data(), text.data() + text.size(), number);
    // The number has to fill the whole text: "12a", " 12", "+12" and "" give nothing, nor does a
    // value beyond the range of int, while "-5" is accepted.
    if (error != std::errc {} || end != text.data() + text.size())
        return {};
    return number;
}

std::vector<int> ParseNumbers(std::string_view text, char separator)
{
    std::vector<int> numbers;
    for (auto part : Split(text, separator)) {
        const auto number = ParseNumber(part);
        if (!number)
            return {};
        numbers.push_back(*number);
    }
    return numbers;
}
