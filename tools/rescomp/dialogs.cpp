// Dialogs: one file each, controls in tab order, placed by rectangle or by rows and columns.
#include "tools/rescomp/layout.h"
#include "tools/rescomp/resources.h"

#include <algorithm>
#include <deque>
#include <set>
#include <utility>

namespace {

constexpr uint32_t Child = 0x40000000;
constexpr uint32_t Visible = 0x10000000;
constexpr uint32_t Disabled = 0x08000000;
constexpr uint32_t Border = 0x00800000;
constexpr uint32_t VerticalScroll = 0x00200000;
constexpr uint32_t StartsGroup = 0x00020000;
constexpr uint32_t TabStop = 0x00010000;
constexpr uint32_t DefaultButton = 1;

constexpr int DroppedHeight = 100;

// What a kind word at the start of a line stands for: the window it makes, its basic style and the
// size from which the layout starts. Words further on in the line can change each of these for one
// control.
struct ControlKind {
    std::string_view name;
    std::string_view windowClass;
    uint32_t style;
    int width; // 0 = as wide as its text
    int height;
    int padding; // around the text
    bool hasLabel; // its text is a static beside or above it
    bool isLarge; // takes the room that is left; the label stands above
};

constexpr uint32_t List = TabStop | Border | VerticalScroll;
// "group" is also the name of a container, and ReadChildren looks there first, so its entry here
// serves just for the frame that ReadContainer adds.
constexpr ControlKind ControlKinds[] = {
    { "static", "STATIC", 0, 0, 8, 2, false, false },
    { "line", "STATIC", 0x10, 20, 4, 0, false, false },
    { "etchedline", "STATIC", 0x10, 20, 1, 0, false, false },
    { "picture", "STATIC", 0x0E, 20, 20, 0, false, false },
    { "edit", "EDIT", TabStop | Border | 0x80, 90, 14, 0, true, false },
    { "spinedit", "EDIT", TabStop | Border | 0x2080, 36, 14, 0, true, false },
    { "memo", "EDIT", List | 0x1044, 120, 50, 0, true, true },
    { "updown", "msctls_updown32", 0x36, 11, 14, 0, false, false },
    { "button", "BUTTON", TabStop, 50, 14, 14, false, false },
    { "iconbutton", "BUTTON", TabStop, 15, 14, 22, false, false },
    { "check", "BUTTON", TabStop | 0x3, 0, 10, 14, false, false },
    { "radio", "BUTTON", TabStop | 0x9, 0, 10, 14, false, false },
    { "group", "BUTTON", 0x7, 0, 0, 0, false, false },
    { "combo", "COMBOBOX", TabStop | VerticalScroll | 0x3, 90, 14, 0, true, false },
    { "listbox", "LISTBOX", List | 0x101, 100, 90, 0, true, true },
    { "checklist", "LISTBOX", List | 0x151, 100, 90, 0, true, true },
    { "listctrl", "SysListView32", TabStop | Border | 0x9, 200, 90, 0, true, true },
    { "tree", "SysTreeView32", TabStop | Border | 0x27, 130, 100, 0, true, true },
    { "tab", "SysTabControl32", TabStop, 200, 120, 0, false, true },
    { "progress", "msctls_progress32", Border, 150, 10, 0, true, false },
    { "slider", "msctls_trackbar32", TabStop, 110, 16, 0, true, false },
    { "date", "SysDateTimePick32", TabStop, 60, 14, 0, true, false },
};

// The bits in clear go before those in set are added. "editable" on a combo turns 0x3 into 0x2,
// and "icon" on a picture turns 0x0E into 0x3.
struct StyleWord {
    std::string_view name;
    uint32_t set;
    uint32_t clear = 0;
};

// What a low bit means depends on the window class, so two words may set the same one: "sort" and
// "checks" are both 0x100, for different kinds.
constexpr StyleWord ControlWords[] = {
    { "hidden", 0, Visible }, { "disabled", Disabled }, { "starts", StartsGroup }, { "default", DefaultButton },
    { "password", 0x20 }, { "readonly", 0x800 }, { "number", 0x2000 }, { "decimal", 0x4000 }, { "centre", 0x1 },
    { "right", 0x2 }, { "frame", 0x7 }, { "icon", 0x3, 0x0E }, { "editable", 0x2, 0x3 }, { "sort", 0x100 },
    { "checks", 0x100 }, { "borderless", 0, Border }, { "ownerdraw", 0x0B },
    { "drawn", 0x150 }, // the rows of a list, by its class
};

constexpr uint32_t DialogBase = 0x40; // has a font
// These are added to DialogBase and to each other; clear isn't used for dialogs.
constexpr StyleWord DialogWords[] = {
    { "modal", 0x80C80080 },
    { "frame", 0x80800080 },
    { "sizing", 0x80CC0000 },
    { "minimise", 0x00020000 },
    { "maximise", 0x00010000 },
    { "child", Child | 0x400 },
};

struct Container {
    std::string_view name;
    LayoutKind kind;
};
constexpr Container Containers[]
    = { { "row", LayoutKind::Row }, { "column", LayoutKind::Column }, { "grid", LayoutKind::Grid },
          { "group", LayoutKind::Group }, { "stack", LayoutKind::Stack }, { "buttons", LayoutKind::Buttons } };

// Gives a pointer into the table, or null for an unknown name. The tables are constants of the
// file, so the pointer stays valid.
template <class Table> auto FindNamed(const Table& table, std::string_view name)
{
    const auto found = std::ranges::find(table, name, [](const auto& entry) { return entry.name; });
    return found == std::end(table) ? nullptr : &*found;
}

// Reads one dialog in a single pass: the lines give a flat list of controls, in the order of the
// file, and a tree of layout nodes that refer to them by index. ArrangeDialog then fills in the
// rectangles from the tree. Controls with a rectangle of their own are in the list but not in the
// tree.
class DialogReader {
public:
    explicit DialogReader(const SourceFile& file)
        : m_lines(SplitLines(file))
    {
        // After this the first line has its four words, so ReadHeader can take them without a
        // test.
        if (m_lines.empty() || m_lines[0].words.size() < 4 || m_lines[0].words[0].text != "dialog")
            file.Fail(1, "expected \"dialog\", its id, its class and its title");
    }

    DialogTemplate Read()
    {
        ReadHeader();
        LayoutNode root { .kind = LayoutKind::Column };
        size_t at = 1;
        if (at < m_lines.size())
            ReadChildren(root, at, m_lines[at].indent);
        // ReadChildren stops at a line with another indentation than its own. If the first child
        // is indented by 4 and a later line by 2, that line is left over and fails here, as does a
        // deeper line below a plain control.
        if (at < m_lines.size())
            m_lines[at].Fail("the indentation fits no row, column or group");

        const LayoutSize size = ArrangeDialog(m_dialog, root, m_size, m_left);
        m_dialog.rect = { 0, 0, size.width, size.height };
        // The height of a combo box in a template includes its open list. It is raised to 100 only
        // after arranging, else the layout would leave that much room in the row instead of 14.
        for (auto& control : m_dialog.controls) {
            if (control.windowClass == "COMBOBOX")
                control.rect.height = std::max(control.rect.height, DroppedHeight);
        }
        // Moves the result out, so Read can be called just once for a reader.
        return std::move(m_dialog);
    }

private:
    void ReadHeader()
    {
        const SourceLine& line = m_lines[0];
        const auto& words = line.words;
        // An id that isn't a number becomes 0, which CompileDialogs then compares with the number
        // in the file's name.
        m_dialog.id = ParseNumber(words[1].text).value_or(0);
        m_dialog.className = words[2].text;
        m_dialog.title = words[3].text;
        m_dialog.fontFace = "新細明體";
        m_dialog.style = DialogBase;
        for (size_t i = 4; i < words.size(); ++i) {
            const std::string& word = words[i].text;
            // A word with a value moves i on to that value, and the loop then steps past it: for
            // "size 190,150 left 5" it stops at "size" and at "left".
            if (word == "size")
                m_size = ReadSize(line, ++i);
            else if (word == "left")
                m_left = ReadNumber(line, ++i);
            else if (word == "points")
                m_dialog.fontSize = ReadNumber(line, ++i);
            else if (auto style = FindNamed(DialogWords, word))
                m_dialog.style |= style->set;
            else
                line.Fail("unknown word \"" + word + "\"");
        }
    }

    // Reads the lines of one indentation as children of parent. The nested calls move the same
    // position on, so after a container the loop goes on at the first line that isn't inside it.
    void ReadChildren(LayoutNode& parent, size_t& at, int indent)
    {
        while (at < m_lines.size() && m_lines[at].indent == indent) {
            const SourceLine& line = m_lines[at++];
            if (auto container = FindNamed(Containers, line.words[0].text)) {
                LayoutNode node = ReadContainer(line, container->kind);
                // The first deeper line sets the indentation for its siblings, so the files may
                // indent by whatever width they like.
                if (at < m_lines.size() && m_lines[at].indent > indent)
                    ReadChildren(node, at, m_lines[at].indent);
                // A group with a rectangle has given up its control and is no part of the layout.
                // Its node goes, with the nodes of its children, so controls inside it need
                // rectangles too.
                if (node.kind != LayoutKind::Group || node.control >= 0)
                    parent.children.push_back(std::move(node));
            } else if (auto node = ReadControl(line)) {
                parent.children.push_back(std::move(*node));
            }
        }
    }

    LayoutNode ReadContainer(const SourceLine& line, LayoutKind kind)
    {
        LayoutNode node { .kind = kind };
        size_t word = 1;
        if (kind == LayoutKind::Group) {
            // Both the id and the quoted text may be left out. A group without an id gets -1,
            // which AddControl doesn't test for doubles.
            const auto id
                = word < line.words.size() && !line.words[word].isQuoted ? ParseNumber(line.words[word++].text) : -1;
            const auto text = word < line.words.size() && line.words[word].isQuoted ? line.words[word++].text : "";
            // The frame is added before the lines inside the group are read, so it comes ahead of
            // their controls in the tab order.
            node.control = AddControl(line, *FindNamed(ControlKinds, "group"), id.value_or(-1), text);
            m_startsGroup = true;
            const bool hasRect = word < line.words.size() && ReadRect(line, word, Control(node));
            // Style words have to come first. The loop ends at the first word that is none, and
            // the rest are read as layout words below.
            for (word += hasRect; word < line.words.size() && ReadStyleWord(line.words[word].text, Control(node));
                ++word) { }
            if (hasRect) {
                node.control = -1;
                return node;
            }
        }
        // The number of columns must follow "grid" directly; 0 or less counts as 1.
        if (kind == LayoutKind::Grid)
            node.gridColumns = std::max(1, ReadNumber(line, word++));
        for (; word < line.words.size(); ++word)
            ReadLayoutWord(line, word, node);
        return node;
    }

    // Nothing for controls that have a rectangle.
    std::optional<LayoutNode> ReadControl(const SourceLine& line)
    {
        const ControlKind* kind = FindNamed(ControlKinds, line.words[0].text);
        if (!kind)
            line.Fail("unknown kind \"" + line.words[0].text + "\"");
        size_t word = 1;
        int id = -1;
        // A number that isn't quoted is the id, so a text that consists of digits needs its
        // quotes.
        if (word < line.words.size() && !line.words[word].isQuoted && ParseNumber(line.words[word].text))
            id = ReadNumber(line, word++);
        const std::string text = word < line.words.size() && line.words[word].isQuoted ? line.words[word++].text : "";

        LayoutNode node;
        if (kind->hasLabel && !text.empty()) {
            // The label is added before its control, because the access key of a static leads to
            // the control that follows it in the tab order. The control itself then gets no text.
            node.label = AddControl(line, *FindNamed(ControlKinds, "static"), -1, text);
            node.isLabelAbove = kind->isLarge;
        }
        node.control = AddControl(line, *kind, id, kind->hasLabel ? "" : text);
        node.fillsWidth = kind->isLarge || kind->windowClass == "msctls_progress32" || kind->name == "line"
            || kind->name == "etchedline";
        node.fillsHeight = kind->isLarge;
        node.height = kind->height;
        node.width = kind->width;
        // A "line" keeps its room in the layout but isn't drawn, unlike an "etchedline".
        if (kind->name == "line")
            Control(node).style &= ~Visible;
        // The kind's width is the least. A button whose text measures 60 gets 60 + 14 = 74, while
        // one of 20 stays at 50. A check has no width of its own and gets its text plus 14.
        if (!kind->hasLabel && (!text.empty() || kind->width == 0))
            node.width = std::max(kind->width, MeasureText(text) + kind->padding);
        // A static text of three lines gets 3 * 8 = 24.
        if (kind->windowClass == "STATIC" && !text.empty())
            node.height = kind->height * CountLines(text);
        // The first radio button of the dialog and the first after each group line begin a new
        // set; the exchange makes those that follow join it. Another set within the same group
        // needs the word "starts".
        if (kind->name == "radio" && std::exchange(m_startsGroup, false))
            Control(node).style |= StartsGroup;

        // A rectangle must stand right after the text. The words behind it are still read, since
        // styles apply to a placed control as well.
        const bool hasRect = word < line.words.size() && ReadRect(line, word, Control(node));
        for (word += hasRect; word < line.words.size(); ++word)
            ReadControlWord(line, word, node);
        // The control is in the dialog already; without a node the layout leaves its rectangle
        // alone.
        if (hasRect)
            return {};
        return node;
    }

    void ReadControlWord(const SourceLine& line, size_t& at, LayoutNode& node)
    {
        const std::string& word = line.words[at].text;
        // Style words are tried first, then the words for controls, and last the layout words,
        // which reject what nobody knows. A new style word would thus hide a layout word of the
        // same name.
        if (ReadStyleWord(word, Control(node)))
            return;
        if (word == "updown") {
            // The id of the spinner follows the word and is required. The new control may move the
            // others in memory, so the node keeps its index.
            node.spinner = AddControl(line, *FindNamed(ControlKinds, "updown"), ReadNumber(line, ++at), "");
        } else if (word == "unit") {
            node.unit = AddControl(line, *FindNamed(ControlKinds, "static"), -1, NextWord(line, ++at).text);
        } else if (word == "image") {
            Control(node).picture = ReadNumber(line, ++at);
        } else if (word == "beside") {
            node.isLabelAbove = false;
        } else if (word == "class") {
            // The class outlives this call as a view, so its text goes into m_texts.
            Control(node).windowClass = Keep(NextWord(line, ++at).text);
        } else {
            ReadLayoutWord(line, at, node);
        }
    }

    static bool ReadStyleWord(std::string_view word, ControlTemplate& control)
    {
        const StyleWord* style = FindNamed(ControlWords, word);
        if (style)
            control.style = (control.style & ~style->clear) | style->set;
        return style;
    }

    void ReadLayoutWord(const SourceLine& line, size_t& at, LayoutNode& node)
    {
        const std::string& word = line.words[at].text;
        // A fixed size ends the filling, and a later word wins: "fill width 80" stays at 80, while
        // "width 80 fill" fills.
        if (word == "width") {
            node.width = ReadNumber(line, ++at);
            node.fillsWidth = false;
        } else if (word == "height") {
            node.height = ReadNumber(line, ++at);
            node.fillsHeight = false;
        } else if (word == "fill") {
            node.fillsWidth = true;
        } else if (word == "grow") {
            node.fillsHeight = true;
        } else if (word == "indent") {
            node.isIndented = true;
        } else if (word == "tight") {
            node.isTight = true;
        } else if (word == "middle") {
            node.isCentred = true;
        } else {
            line.Fail("unknown word \"" + word + "\"");
        }
    }

    int AddControl(const SourceLine& line, const ControlKind& kind, int id, const std::string& text)
    {
        // -1 stands for no id and may come as often as needed, as it does for labels and units.
        if (id != -1 && !m_ids.insert(id).second)
            line.Fail("control id " + std::to_string(id) + " is used twice");
        m_dialog.controls.push_back({ .id = id,
            .windowClass = kind.windowClass,
            .text = Keep(text),
            .rect = {},
            .style = Child | Visible | kind.style });
        // An index, because a pointer would dangle once the vector grows.
        return static_cast<int>(m_dialog.controls.size()) - 1;
    }

    // Four numbers are left, top, width and height. Another count leaves the control as it is and
    // gives false, so that the caller can read the word as something else.
    static bool ReadRect(const SourceLine& line, size_t word, ControlTemplate& control)
    {
        const auto numbers = ParseNumbers(line.words[word].text, ',');
        if (numbers.size() != 4)
            return false;
        control.rect = { numbers[0], numbers[1], numbers[2], numbers[3] };
        return true;
    }

    static const Word& NextWord(const SourceLine& line, size_t word)
    {
        // Callers pass the place behind a word that needs a value, which may lie past the end of
        // the line.
        if (word >= line.words.size())
            line.Fail("a word is missing at the end");
        return line.words[word];
    }

    static int ReadNumber(const SourceLine& line, size_t word)
    {
        const auto number = ParseNumber(NextWord(line, word).text);
        if (!number)
            line.Fail("expected a number, not \"" + line.words[word].text + "\"");
        return *number;
    }

    static LayoutSize ReadSize(const SourceLine& line, size_t word)
    {
        const auto numbers = ParseNumbers(NextWord(line, word).text, ',');
        if (numbers.size() != 2)
            line.Fail("expected a size such as 190,150");
        return { numbers[0], numbers[1] };
    }

    // The reference holds until the next AddControl, so callers fetch it anew each time. The node
    // must have a control, as -1 is no index.
    ControlTemplate& Control(const LayoutNode& node) { return m_dialog.controls[node.control]; }
    // Gives a view of a copy. A deque doesn't move its elements when one is added at the end, so
    // earlier views stay valid as long as the reader lives.
    std::string_view Keep(const std::string& text) { return m_texts.emplace_back(text); }

    std::vector<SourceLine> m_lines;
    DialogTemplate m_dialog;
    // Handed to ArrangeDialog as it is when the header has no "size".
    LayoutSize m_size;
    int m_left = 7;
    bool m_startsGroup = true;
    std::set<int> m_ids;
    std::deque<std::string> m_texts;
};

}

void CompileDialogs(const SourceTree& tree, ResourceSet& set)
{
    for (auto file : tree.Files("dialogs/", ".dlg")) {
        // The reader must live until Encode is done, because the dialog's controls were given
        // views into its texts.
        DialogReader reader(*file);
        DialogTemplate dialog = reader.Read();
        const auto name = file->path.stem().string();
        // "130-about.dlg" must hold dialog 130. A name without a dash is taken whole, and one that
        // doesn't begin with a number matches no id and fails.
        if (ParseNumber(name.substr(0, name.find('-'))) != dialog.id)
            file->Fail(1, "the file name begins with another id than the dialog's");
        set.Add(ResourceKind::Dialog, dialog.id, Encode(dialog), *file, 1);
    }
}
