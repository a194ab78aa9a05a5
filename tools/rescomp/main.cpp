// rescomp TREE -o CONTAINER [--replaces TREE] [--simplify WORDS] [--icons FOLDER] [--cache FOLDER] [--names HEADER]
//         [--depfile FILE]
#include "tools/rescomp/resources.h"

#include <iostream>
#include <map>

namespace fs = std::filesystem;

namespace {

// Folders stand in it too, so that a new or removed file builds the container again.
std::string ListInputs(const std::string& output, const Edition& edition)
{
    // Written as a make rule: the output, a colon, then one input per line, joined by backslashes.
    std::string list = output + ":";
    for (const auto& root : { edition.tree, edition.replaces }) {
        if (root.empty())
            continue;
        // The iterator yields what lies below the root but not the root itself.
        list += " \\\n " + root.string();
        for (const auto& entry : fs::recursive_directory_iterator(root))
            list += " \\\n " + entry.path().string();
    }
    if (!edition.words.empty())
        list += " \\\n " + edition.words.string();
    return list + "\n";
}

}

// Returns 0 on success, 2 for wrong usage and 1 when anything throws, with the message on the
// error stream.
int main(int count, char** arguments)
try {
    std::map<std::string, std::string> options;
    // Options come in pairs after the tree. A last one without a value is ignored, and of a
    // repeated one the last counts. Reading an absent option gives an empty string, which switches
    // its feature off.
    for (int i = 2; i + 1 < count; i += 2)
        options[arguments[i]] = arguments[i + 1];
    if (count < 2 || options["-o"].empty()) {
        std::cerr << "usage: rescomp TREE -o CONTAINER [--replaces TREE] [--simplify WORDS] [--icons FOLDER]"
                     " [--cache FOLDER] [--names HEADER] [--depfile FILE]\n";
        return 2;
    }
    const Edition edition { arguments[1], options["--replaces"], options["--simplify"] };
    WriteFile(options["-o"], CompileEdition(edition, { options["--icons"], options["--cache"] }));
    fs::last_write_time(options["-o"], fs::file_time_type::clock::now());
    if (!options["--names"].empty())
        WriteFile(options["--names"], NameDialogs(SourceTree(edition.tree)));
    // Comes last, so a failed compilation writes no new dependency list.
    if (!options["--depfile"].empty())
        WriteFile(options["--depfile"], ListInputs(options["-o"], edition));
    return 0;
} catch (const std::exception& error) {
    std::cerr << error.what() << "\n";
    return 1;
}
