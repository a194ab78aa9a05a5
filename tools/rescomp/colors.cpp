// The color sets, one file for each style: id, value and name on a line.
#include "tools/rescomp/resources.h"

#include <algorithm>

namespace {

constexpr uint32_t ColorSetsId = 141;
// The index is the number of the style. Files beyond the sixth are left out.
constexpr std::string_view StyleNames[] = { "BLACK", "BLUE", "WHITE", "BLACK2", "BLUE2", "WHITE2" };

std::string Attribute(std::string_view name, std::string_view value)
{
    return " " + std::string(name) + "=\"" + std::string(value) + "\"";
}

void CheckColor(const SourceFile& file, int line, std::string_view value)
{
    // Both "255,160" and "255,160,256" fail: the first has two numbers, the second one above 255.
    const auto numbers = ParseNumbers(value, ',');
    if (numbers.size() != 3 || std::ranges::any_of(numbers, [](int number) { return number < 0 || number > 255; }))
        file.Fail(line, "expected a color such as 255,160,0");
}

std::string ReadColors(const SourceFile& file)
{
    std::string xml;
    // Empty lines are counted too, so that an error names the line as an editor shows it.
    int number = 0;
    int last = -1;
    for (auto line : Split(file.text, '\n')) {
        ++number;
        if (line.empty())
            continue;
        const auto parts = Split(line, '\t');
        const auto id = ParseNumber(parts[0]);
        // Fail must not return: the id and the parts are used below without another test.
        if (!id || parts.size() != 3)
            file.Fail(number, "expected an id, a color and a name");
        // Starting from -1 allows 0 as the first id. An equal id fails like a smaller one, so no
        // id comes twice.
        if (*id <= last)
            file.Fail(number, "ids are not in order or double");
        last = *id;
        CheckColor(file, number, parts[1]);
        xml += "<Color" + Attribute("ID", parts[0]) + Attribute("Name", parts[2]) + Attribute("Value", parts[1])
            + "/>\n";
    }
    return xml;
}

// Unlike a style's lines, these hold a bare color; their order is the order of the choice.
std::string ReadChoice(const SourceFile& file)
{
    std::string xml = "<SelectSymbolColor>\n";
    int number = 0;
    for (auto line : Split(file.text, '\n')) {
        ++number;
        if (line.empty())
            continue;
        CheckColor(file, number, line);
        xml += "<Color" + Attribute("Value", line) + "/>\n";
    }
    return xml + "</SelectSymbolColor>\n";
}

}

void CompileColors(const SourceTree& tree, ResourceSet& set)
{
    const auto styles = tree.Files("colors/style", ".tsv");
    if (styles.empty())
        return;
    std::string xml = "<?xml version=\"1.0\" encoding=\"UTF-8\"?>\n<Result>\n";
    for (size_t i = 0; i < styles.size() && i < std::size(StyleNames); ++i) {
        const auto number = std::to_string(i);
        // Style 0 takes its name from string 6401, style 5 from 6406, so the strings must be in
        // the set before this runs. The name is what follows the last line break of the string, or
        // empty without a string.
        const auto* title = set.Find(ResourceKind::String, static_cast<uint32_t>(6401 + i)); // the menu's command
        xml += "<Colorset" + Attribute("ID", number)
            + Attribute("Name", title ? Split(*title, '\n').back() : std::string_view {})
            + Attribute("ShortName", StyleNames[i]) + ">\n" + ReadColors(*styles[i]);
        // The text goes in as it is, so it may hold < and & but not the mark that ends a CDATA
        // section.
        for (auto head : tree.Files("colors/html" + number, ".txt"))
            xml += "<Color ID=\"370\" Name=\"HtmlStyle\"><![CDATA[" + head->text + "]]></Color>\n";
        xml += "</Colorset>\n";
    }
    // The choices follow the styles inside the same Result, one block for each file.
    for (auto file : tree.Files("colors/select", ".tsv"))
        xml += ReadChoice(*file);
    set.Add(ResourceKind::Xml, ColorSetsId, xml + "</Result>\n", *styles.front(), 1);
}
