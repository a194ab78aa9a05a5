// Menus, tool bars and accelerator tables.
#include "tools/rescomp/resources.h"

#include <algorithm>
#include <ranges>
#include <set>

namespace {

// Command ids that come from data; no resource may use them.
constexpr std::pair<int, int> DataCommands[] = { { 2001, 4500 }, { 15001, 16000 }, { 23001, 24000 }, { 24002, 25000 },
    { 25311, 25340 }, { 25360, 25510 }, { 50001, 57343 } };

// Both ends of a range belong to it: 4500 is refused, 4501 passes.
void CheckCommand(const SourceLine& line, int id)
{
    const auto isInside = [id](const std::pair<int, int>& range) { return id >= range.first && id <= range.second; };
    if (std::ranges::any_of(DataCommands, isInside))
        line.Fail("command " + std::to_string(id) + " lies in a range that data uses");
}

// A missing word and one that is no number fail alike. The dereference below relies on Fail not
// returning.
int ReadId(const SourceLine& line, size_t word)
{
    const auto id = word < line.words.size() ? ParseNumber(line.words[word].text) : std::nullopt;
    if (!id)
        line.Fail("expected an id");
    return *id;
}

// Checks only the first word; the callers read the id behind it. The header stays in the result,
// so items start at index 1.
std::vector<SourceLine> ReadHeader(const SourceFile& file, std::string_view kind)
{
    auto lines = SplitLines(file);
    if (lines.empty() || lines[0].words[0].text != kind)
        file.Fail(1, "expected \"" + std::string(kind) + "\" and its id");
    return lines;
}

// Builds the item tree of one menu. It owns the texts the items point to, so it must live until
// the menu is encoded.
class MenuReader {
public:
    MenuReader(const SourceTree& tree, const ResourceSet& set)
        : m_tree(tree)
        , m_set(set)
    {
    }

    // Reads one level and leaves `at` on the first line that is less indented, where the caller
    // goes on. With indents 2, 4, 4, 2 the first popup takes the two middle lines and the last
    // becomes its sibling.
    std::vector<MenuItemTemplate> ReadItems(const std::vector<SourceLine>& lines, size_t& at, int indent)
    {
        std::vector<MenuItemTemplate> items;
        while (at < lines.size() && lines[at].indent >= indent) {
            const SourceLine& line = lines[at++];
            // Catches a deeper line that follows no popup, and a step back to a depth nobody
            // opened, such as 3 after 2 and 4.
            if (line.indent != indent)
                line.Fail("the indentation fits no popup");
            if (line.words[0].text == "include") {
                for (auto& item : Include(line))
                    items.push_back(std::move(item));
                continue;
            }
            MenuItemTemplate item = ReadItem(line);
            // The first line below a popup sets the depth of its items, so any step will do. A
            // popup with none stays empty.
            if (item.isPopup && at < lines.size() && lines[at].indent > indent)
                item.items = ReadItems(lines, at, lines[at].indent);
            items.push_back(std::move(item));
        }
        return items;
    }

private:
    MenuItemTemplate ReadItem(const SourceLine& line)
    {
        MenuItemTemplate item;
        size_t word = 0;
        if (line.words[0].text == "-") {
            item.isSeparator = true;
            return item;
        }
        if (line.words[0].text == "popup") {
            item.isPopup = true;
            ++word;
        }
        // A command must have an id, a popup may have one: an unquoted word after "popup" is read
        // as the id.
        if (!item.isPopup || (word < line.words.size() && !line.words[word].isQuoted)) {
            item.id = ReadId(line, word++);
            CheckCommand(line, item.id);
        }
        if (word < line.words.size() && line.words[word].isQuoted)
            item.text = Keep(line.words[word].text);
        else if (auto text = m_set.Find(ResourceKind::String, item.id))
            item.text = Keep(std::string(Split(*text, '\n').back()));
        else
            line.Fail("command " + std::to_string(item.id) + " has neither a text here nor a string");
        return item;
    }

    // The items join the level of the including line. A part has its own indentation, which must
    // start at 0.
    std::vector<MenuItemTemplate> Include(const SourceLine& line)
    {
        const auto name = line.words.size() > 1 ? line.words[1].text : "";
        const auto files = m_tree.Files("menus/" + name, ".part");
        if (files.size() != 1)
            line.Fail("there is no part \"" + name + "\"");
        const auto lines = SplitLines(*files[0]);
        size_t at = 0;
        return ReadItems(lines, at, 0);
    }

    // The lines of a part are gone when Include returns, so texts are copied here. A set never
    // moves its elements, which keeps earlier views valid; equal texts share one copy.
    std::string_view Keep(std::string text) { return *m_texts.insert(std::move(text)).first; }

    const SourceTree& m_tree;
    const ResourceSet& m_set;
    std::set<std::string> m_texts;
};

struct KeyName {
    std::string_view name;
    int key;
};
constexpr KeyName KeyNames[]
    = { { "Insert", 0x2D }, { "Delete", 0x2E }, { "Esc", 0x1B }, { "Enter", 0x0D }, { "Tab", 0x09 }, { "Space", 0x20 },
          { "Home", 0x24 }, { "End", 0x23 }, { "PageUp", 0x21 }, { "PageDown", 0x22 }, { "Left", 0x25 }, { "Up", 0x26 },
          { "Right", 0x27 }, { "Down", 0x28 }, { "Num*", 0x6A }, { "Num+", 0x6B }, { "Num-", 0x6D }, { "Num/", 0x6F } };
// Tried once each in this order, so "Shift+Ctrl+S" is accepted while "Ctrl+Shift+S" leaves
// "Shift+S" and fails.
constexpr KeyName Modifiers[] = { { "Shift+", 4 }, { "Ctrl+", 8 }, { "Alt+", 16 } };
constexpr int VirtualKey = 1;
constexpr int F1 = 0x70;

AcceleratorTemplate ReadKey(const SourceLine& line)
{
    AcceleratorTemplate result { VirtualKey, 0, static_cast<uint32_t>(ReadId(line, 1)) };
    std::string_view rest = line.words[0].text;
    for (const auto& modifier : Modifiers) {
        if (rest.starts_with(modifier.name)) {
            result.modifiers |= modifier.key;
            rest.remove_prefix(modifier.name.size());
        }
    }
    // Names go first, then single letters and digits, then function keys, so a lone "F" is the
    // letter. F5 becomes 0x70 - 1 + 5 = 0x74.
    const auto named = std::ranges::find(KeyNames, rest, &KeyName::name);
    if (named != std::end(KeyNames))
        result.key = named->key;
    else if (rest.size() == 1 && std::isalnum(static_cast<unsigned char>(rest[0])))
        result.key = std::toupper(rest[0]);
    else if (rest.starts_with('F'))
        result.key = F1 - 1 + ParseNumber(rest.substr(1)).value_or(-F1);
    // 0 means that nothing matched; the upper limit stops numbers such as F145, which would give
    // 0x100.
    if (result.key == 0 || result.key > 0xFF)
        line.Fail("unknown key \"" + line.words[0].text + "\"");
    return result;
}

}

void CompileMenus(const SourceTree& tree, ResourceSet& set)
{
    for (auto file : tree.Files("menus/", ".menu")) {
        const auto lines = ReadHeader(*file, "menu");
        MenuTemplate menu { ReadId(lines[0], 1), {} };
        MenuReader reader(tree, set);
        size_t at = 1;
        if (at < lines.size())
            menu.items = reader.ReadItems(lines, at, lines[at].indent);
        const bool isBar = lines[0].words.size() > 2 && lines[0].words[2].text == "bar";
        // Windows shows a context menu from a popup, not from a menu bar, so other menus are
        // wrapped in a single popup without text.
        if (!isBar) {
            MenuItemTemplate popup { .isPopup = true, .items = std::move(menu.items) };
            menu.items = { std::move(popup) };
        }
        // Encoding happens while `reader` still holds the texts.
        set.Add(ResourceKind::Menu, menu.id, Encode(menu), *file, 1);
    }
}

void CompileToolBars(const SourceTree& tree, ResourceSet& set)
{
    for (auto file : tree.Files("bars/", ".bar")) {
        const auto lines = ReadHeader(*file, "bar");
        ToolBarTemplate bar { .id = ReadId(lines[0], 1) };
        if (lines[0].words.size() > 3 && lines[0].words[2].text == "size") {
            // One number gives a square image, since front and back are then the same; 20x15 gives
            // width 20 and height 15.
            const auto size = ParseNumbers(lines[0].words[3].text, 'x');
            if (size.empty())
                lines[0].Fail("expected a size such as 16 or 20x15");
            bar.imageWidth = size.front();
            bar.imageHeight = size.back();
        }
        for (const auto& line : lines | std::views::drop(1)) {
            if (line.words[0].text == "-") {
                // Command 0 stands for a separator.
                bar.commands.push_back(0);
                continue;
            }
            const int id = ReadId(line, 0);
            CheckCommand(line, id);
            // Requires the strings to be in the set already, as the menus do.
            if (!set.Find(ResourceKind::String, id))
                line.Fail("command " + std::to_string(id) + " has no string");
            bar.commands.push_back(id);
        }
        set.Add(ResourceKind::ToolBar, bar.id, Encode(bar), *file, 1);
    }
}

// Makes one table per file; a file with nothing but its header gives an empty one.
void CompileKeys(const SourceTree& tree, ResourceSet& set)
{
    for (auto file : tree.Files("keys/", ".keys")) {
        const auto lines = ReadHeader(*file, "keys");
        std::vector<AcceleratorTemplate> keys;
        for (const auto& line : lines | std::views::drop(1))
            keys.push_back(ReadKey(line));
        set.Add(ResourceKind::Accelerator, ReadId(lines[0], 1), Encode(keys), *file, 1);
    }
}
