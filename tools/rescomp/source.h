#pragma once

#include <filesystem>
#include <map>
#include <optional>
#include <stdexcept>
#include <string>
#include <string_view>
#include <vector>

// What is wrong in a source file, as "path:line: message".
struct SourceError : std::runtime_error {
    using std::runtime_error::runtime_error;
};

struct SourceFile {
    std::filesystem::path path;
    std::string text;

    [[noreturn]] void Fail(int line, const std::string& message) const;
};

struct Word {
    std::string text;
    bool isQuoted = false;
};

struct SourceLine {
    const SourceFile* file = nullptr;
    int number = 0;
    int indent = 0;
    std::vector<Word> words;

    [[noreturn]] void Fail(const std::string& message) const { file->Fail(number, message); }
};

// The text files of one resource tree.
class SourceTree {
public:
    explicit SourceTree(const std::filesystem::path& root);

    // Turns all texts into simplified characters, then replaces words that are usual only in the other edition.
    // `words` has one pair on a line, parted by a tab; it may be missing.
    void Simplify(const std::filesystem::path& words);

    const SourceFile* Find(const std::string& name) const; // "art/app.svg"
    // Files below `folder` in the order of their names.
    std::vector<const SourceFile*> Files(std::string_view folder, std::string_view extension) const;

private:
    std::map<std::string, SourceFile> m_files;
};

std::string ReadFile(const std::filesystem::path& path);
// Writes beside and renames; leaves an equal file untouched, so that nothing is built again because of it.
void WriteFile(const std::filesystem::path& path, std::string_view content);
void RunProgram(const std::vector<std::string>& arguments);

// Words are separated by blanks; quoted ones keep blanks and know the escapes of strings. '#' begins a comment.
std::vector<SourceLine> SplitLines(const SourceFile& file);
std::vector<std::string_view> Split(std::string_view text, char separator);
std::string Unescape(std::string_view text);
std::optional<int> ParseNumber(std::string_view text);
std::vector<int> ParseNumbers(std::string_view text, char separator); // empty unless all are numbers
