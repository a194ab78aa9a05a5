// Strings, version data, configuration: what is text and stays text.
#include "tools/rescomp/resources.h"

#include <cctype>

namespace {

constexpr uint32_t MainConfigurationId = 140;
constexpr uint32_t VersionId = 1;
constexpr uint32_t WordsId = 148;
constexpr uint32_t SystemFileListId = 3000;

std::string Capitalise(std::string name)
{
    // Only the first letter changes: the folder "pages" gives the element "Pages".
    name[0] = static_cast<char>(std::toupper(name[0]));
    return name;
}

// The program asks for them by name: they are numbered as they come, behind a list of their numbers and names.
void CompileSystemFiles(const SourceTree& tree, ResourceSet& set)
{
    // An empty extension fits every name, so this takes each loaded file below system/, in the
    // order of the names.
    const auto files = tree.Files("system/", "");
    std::string list;
    // Raised before each use, so 3000 stays free for the list and the first file gets 3001. A new
    // file shifts the numbers of those sorted behind it, so they must be looked up in the list and
    // not be written down elsewhere.
    auto id = SystemFileListId;
    for (auto file : files) {
        set.Add(ResourceKind::File, ++id, file->text, *file, 1);
        list += std::to_string(id) + "\t" + file->path.filename().string() + "\n";
    }
    if (!files.empty())
        set.Add(ResourceKind::File, SystemFileListId, list, *files.front(), 1);
}

}

void CompileStrings(const SourceTree& tree, ResourceSet& set)
{
    for (auto file : tree.Files("strings/", ".tsv")) {
        const auto first = ParseNumber(file->path.stem().string());
        if (!first || *first % 100 != 0)
            file->Fail(1, "the file is named after its first id, a multiple of 100");
        int number = 0;
        int last = 0;
        for (auto line : Split(file->text, '\n')) {
            ++number;
            if (line.empty())
                continue;
            const size_t tab = line.find('\t');
            // Without a tab this takes the whole line, and the test of `tab` below refuses it even
            // if it is a number.
            const auto id = ParseNumber(line.substr(0, tab));
            if (!id || tab == line.npos)
                file->Fail(number, "expected an id, a tab and a text");
            // The name gives the range: 00100.tsv may hold 100 to 199.
            if (*id < *first || *id >= *first + 100)
                file->Fail(number, "id " + std::to_string(*id) + " belongs into another file");
            // An equal id passes this check and goes on to Add.
            if (*id < last)
                file->Fail(number, "ids are not in order");
            last = *id;
            // Only the first tab separates, further ones belong to the text.
            set.Add(ResourceKind::String, *id, Unescape(line.substr(tab + 1)), *file, number);
        }
    }
}

void CompileTexts(const SourceTree& tree, ResourceSet& set)
{
    for (auto file : tree.Files("text/", "version.txt"))
        set.Add(ResourceKind::Version, VersionId, file->text, *file, 1);
    // The folder is given without a slash, so a words.txt directly in the root of the tree fits
    // too.
    for (auto file : tree.Files("words", ".txt"))
        set.Add(ResourceKind::File, WordsId, file->text, *file, 1);
    for (auto file : tree.Files("files/", "")) {
        const auto id = ParseNumber(file->path.stem().string());
        if (!id)
            file->Fail(1, "the file is named after its id");
        set.Add(ResourceKind::File, *id, file->text, *file, 1);
    }
    CompileSystemFiles(tree, set);
}

// Files of config/ are elements of the root; those of a folder stand together in an element named after it.
void CompileConfiguration(const SourceTree& tree, ResourceSet& set)
{
    std::string text = "<?xml version=\"1.0\" encoding=\"UTF-8\"?>\n<Configuration>\n";
    std::string open;
    const SourceFile* first = nullptr;
    // Closes the open element and begins another only when the name changes. This relies on Files
    // being sorted, which puts the files of a folder next to each other: config/pages/a.xml and
    // config/pages/b.xml share one <Pages>. An empty name stands for the root.
    const auto enter = [&](const std::string& element) {
        if (element == open)
            return;
        if (!open.empty())
            text += "</" + open + ">\n";
        if (!element.empty())
            text += "<" + element + ">\n";
        open = element;
    };
    for (auto file : tree.Files("config/", ".xml")) {
        first = first ? first : file;
        const auto folder = file->path.parent_path().filename().string();
        enter(folder == "config" ? "" : Capitalise(folder));
        text += file->text;
    }
    // Closes what the last file left open, or the XML would not be well-formed.
    enter("");
    // A tree without such files adds no configuration at all instead of an empty one.
    if (first)
        set.Add(ResourceKind::Xml, MainConfigurationId, text + "</Configuration>\n", *first, 1);
}
