/*
 * Collects compiled resources by kind and id and packs them into one container. CompileEdition
 * first compiles the tree that the edition replaces, if there is one, into a base set, then the
 * edition's own tree into a set on top of it. Each added string is compared with the one it
 * replaces, lookups fall back to the base, and the container takes from the base what the edition
 * lacks. NameDialogs stands apart and makes a C++ header from the names of dialog files.
 */
#include "tools/rescomp/resources.h"

#include <algorithm>

namespace {

// Joins the specifiers in their order and leaves out escaped percent signs: "%d of %5.1f%%" gives
// "%d%5.1f". Equal results mean that the same arguments fit both texts.
std::string FormatSpecifiers(std::string_view text)
{
    std::string found;
    for (size_t at = text.find('%'); at != text.npos && at + 1 < text.size(); at = text.find('%', at)) {
        size_t end = text.find_first_not_of("0123456789.+-# lI", at + 1);
        // If the text ends within a specifier, what is there counts as the specifier.
        end = std::min(end, text.size() - 1);
        if (text[end] != '%')
            found += text.substr(at, end - at + 1);
        at = end + 1;
    }
    return found;
}

// The ampersand with the character after it, as "&O" for "&Open", or nothing. The comparison in
// FindTextFault is therefore case-sensitive.
std::string_view Mnemonic(std::string_view text)
{
    const size_t at = text.find('&');
    return at == text.npos ? std::string_view {} : text.substr(at, 2);
}

// A text in another wording must serve the same callers.
const char* FindTextFault(std::string_view text, std::string_view original)
{
    if (FormatSpecifiers(text) != FormatSpecifiers(original))
        return "has other format specifiers than the original text";
    if (std::ranges::count(text, '\n') != std::ranges::count(original, '\n'))
        return "has another number of parts than the original text";
    if (Mnemonic(text) != Mnemonic(original))
        return "has another mnemonic than the original text";
    return nullptr;
}

// CompileToolBars has to run before CompilePictures, which reads the compiled tool bars back from
// the set.
void CompileTree(const SourceTree& tree, ResourceSet& set, const PictureTools& tools)
{
    CompileStrings(tree, set);
    CompileDialogs(tree, set);
    CompileMenus(tree, set);
    CompileToolBars(tree, set);
    CompileKeys(tree, set);
    CompilePictures(tree, set, tools);
    CompileColors(tree, set);
    CompileConfiguration(tree, set);
    CompileSounds(tree, set);
    CompileTexts(tree, set);
}

}

void ResourceSet::Add(ResourceKind kind, uint32_t id, std::string data, const SourceFile& file, int line)
{
    const std::pair key { static_cast<uint32_t>(kind), id };
    const auto origin = file.path.string() + ":" + std::to_string(line);
    // An existing item is kept, and the error names the place where it was added. Ids need to be
    // unique within a kind, not across kinds.
    const auto [item, isNew] = m_items.try_emplace(key, Item { std::move(data), origin });
    if (!isNew)
        file.Fail(line, "id " + std::to_string(id) + " is already taken by " + item->second.origin);

    const std::string* original = m_base ? m_base->Find(kind, id) : nullptr;
    if (kind == ResourceKind::String && original) {
        if (auto fault = FindTextFault(item->second.data, *original))
            file.Fail(line, "text " + std::to_string(id) + " " + fault);
    }
}

const std::string* ResourceSet::Find(ResourceKind kind, uint32_t id) const
{
    const auto item = m_items.find({ static_cast<uint32_t>(kind), id });
    if (item != m_items.end())
        return &item->second.data;
    return m_base ? m_base->Find(kind, id) : nullptr;
}

std::string ResourceSet::MakeContainer() const
{
    Items items = m_items;
    // insert skips keys that are present, so going from this set down to the deepest base lets the
    // nearest one win.
    for (auto base = m_base; base; base = base->m_base)
        items.insert(base->m_items.begin(), base->m_items.end());

    ContainerHeader header;
    header.count = static_cast<uint32_t>(items.size());
    std::string entries;
    std::string data;
    // Offsets count from the start of the container, so the first data follows the header and the
    // whole table of entries. They are stored in 32 bits, which limits the container to 4 GiB.
    const size_t start = sizeof header + items.size() * sizeof(ContainerEntry);
    for (const auto& [key, item] : items) {
        const ContainerEntry entry { key.first, key.second, static_cast<uint32_t>(start + data.size()),
            static_cast<uint32_t>(item.data.size()) };
        entries.append(reinterpret_cast<const char*>(&entry), sizeof entry);
        data += item.data;
    }
    return std::string(reinterpret_cast<const char*>(&header), sizeof header) + entries + data;
}

std::string CompileEdition(const Edition& edition, const PictureTools& tools)
{
    ResourceSet base;
    if (!edition.replaces.empty()) {
        SourceTree original(edition.replaces);
        original.Simplify(edition.tree / "words.txt");
        CompileTree(original, base, tools);
    }

    // The set keeps a pointer to the base, which must therefore outlive it.
    ResourceSet set(&base);
    SourceTree tree(edition.tree);
    if (!edition.words.empty())
        tree.Simplify(edition.words);
    CompileTree(tree, set, tools);
    return set.MakeContainer();
}

std::string NameDialogs(const SourceTree& tree)
{
    std::string header
        = "#pragma once\n\n// Made by the resource compiler from the names of the dialog files.\nenum {\n";
    for (auto file : tree.Files("dialogs/", ".dlg")) {
        const auto name = file->path.stem().string(); // "0250-CWizardPP_Tick_1"
        const auto id = ParseNumber(name.substr(0, name.find('-')));
        if (!id)
            file->Fail(1, "the file name begins with the dialog's id");
        // The id is written as a parsed number because a leading zero would make it octal in C++.
        // What follows the first '-' must suit an identifier; without a '-' the whole name is
        // used.
        header += "    IDD_" + name.substr(name.find('-') + 1) + " = " + std::to_string(*id) + ",\n";
    }
    return header + "};\n";
}
